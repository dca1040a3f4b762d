#include "game/ui/game_main.h"

#include "engine/engine.h"
#include "game/battle/rules/saved_battle.h"
#include "game/bridge/publisher_service.h"
#include "game/bridge/system_information.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/core/server_clock.h"
#include "game/core/value_parse.h"
#include "game/core/watchdog.h"
#include "game/net/account.h"
#include "game/net/floors.h"
#include "game/net/progress_step.h"
#include "game/net/server_call.h"
#include "game/net/shop.h"
#include "game/net/sync_value_manager.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/notice_window.h"
#include "game/ui/effects/screen_capture.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/framework/popup_gate.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/requests.h"
#include "game/ui/texture_loader.h"
#include "game/ui/widgets/login_bonus_calendar.h"
#include "game/ui/widgets/popup_toast.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <fmt/format.h>

namespace {

Ref<GameMain> instance;
bool beginsAnew = false; // he has just said so

// Each calls what comes next, also when there was nothing to do or it failed: only the player can be stopped
// by a check, never the game.

// What an earlier run asked for and never heard of.
void LearnFates(Fn next) {
	if (!ServerCall::Instance().OwesNews()) return next();
	SendAwaited(GameServer::LookAgain, next, [next](int) { next(); });
}

void FinishClear(Fn next) {
	struct Delivery {
		bool isUnderWay = false;
	};
	bool& isUnderWay = GameServer::Player().Of<Delivery>().isUnderWay;
	if (!GameServer::ClearPending() || isUnderWay) return next();
	isUnderWay = true;
	const auto end = [next] {
		GameServer::Player().Of<Delivery>().isUnderWay = false;
		next();
	};
	const auto found = std::make_shared<GameJSON::FloorClearData>();
	const auto send = [found](GameServer::Done done, GameServer::Failed failed) {
		const auto keep = [=](const GameJSON::FloorClearData& cleared) {
			*found = cleared;
			done();
		};
		GameServer::ResumeClear(keep, failed);
	};
	const auto tell = [found, end] {
		const auto cards =
			std::ranges::count_if(found->drops, [](const auto& drop) { return bool(drop.card); });
		const GameText::Values gains{{"coins", Common::FormatNumber(found->result.firstGain)},
			{"cards", GameText::FormatCount(int(cards), "unit_card")}};
		HeaderBanner::Show(
			"star", GameText::Format(cards > 0 ? "victory_arrived" : "victory_arrived_coins", gains));
		end();
	};
	SendAwaited(send, tell, [end](int) { end(); });
}

// They show what was just told to be gone or new. Any other screen may hold what he has yet to save.
void ShowAnew() {
	using namespace ScreenId;
	static constexpr int kinds[] = {CardList, CardSelect, CardPick, CardChoice, PowerUp, Evolution, Shop,
		Offers, DrawMachine, Presents, Rewards};
	const int screen = ScreenManager::CurrentScreenKind();
	if (std::ranges::count(kinds, screen) && !ScreenManager::IsChanging())
		ScreenManager::ChangeScreen(screen);
}

DialogBuilder BoxOf(const GameJSON::Notice& notice, Fn next) {
	DialogBuilder box;
	box.title = notice.title;
	box.centerMessage = true;
	box.SetMessage(notice.text).AddButton({}, [notice, next = std::move(next)] {
		GameServer::NoteRead(notice);
		if (next) next();
	});
	return box;
}

// He reads it before the next of the main screens.
void FetchNotice() {
	const auto keep = [](const std::optional<GameJSON::Notice>& notice) {
		if (notice) PopupGate::SetNotice(BoxOf(*notice, {}), notice->end);
	};
	GameServer::GetEmergencyNotice(keep, {}, request::Quiet);
}

void ShowCalendar(Fn next) {
	const auto calendar = std::exchange(GameServer::Player().calendar, {});
	if (!calendar || calendar->days.empty()) return next();
	DialogBuilder box;
	box.title = calendar->title;
	box.SetContent(LoginBonusCalendar::Create(*calendar).Object());
	box.AddButton({}, std::move(next));
	DialogBuilder::Show(std::move(box));
}

bool IsOnMap() { return GameMain::MayRead() && ScreenManager::CurrentScreenKind() == ScreenId::AreaMap; }

// Only a login tells of a day's events and presents.
void FollowDay() {
	constexpr double pause = 60; // between two tries
	struct NextTry {
		double time = 0;
	};
	const int day = GameServer::Player().loginDay;
	const double now = instance->Time().Now();
	double& nextTry = GameServer::Player().Of<NextTry>().time;
	if (day == 0 || day == ServerClock::Instance().Today() || now < nextTry || !IsOnMap() ||
		GameServer::TutorialActive())
		return;
	nextTry = now + pause;
	const auto show = [] {
		if (IsOnMap()) ShowCalendar([] {}); // else as soon as he is back
	};
	GameServer::Login(show, {}, true);
}

// What he gave up a moment ago may have been done, and there may be something urgent: he needn't ask for
// anything else to hear of it.
void LookForNews() {
	if (!GameMain::MayRead()) return;
	if (ServerCall::Instance().OwesNews()) return ServerCall::Instance().LookAfterLost(ShowAnew);
	if (GameServer::ClearPending()) return FinishClear(ShowAnew); // the server answers again
	if (GameServer::IsGateOpen()) FetchNotice();
	FollowDay();
}

// What an update has brought; empty for whoever knows it, or has just begun to play.
std::string WhatIsNew() {
	const auto file = Engine::Get().platform.folders.documents / "whats_new.txt";
	const auto read = [&file] {
		std::vector<std::string> lines = Split(ReadTextFile(file).value_or(""), '\n');
		lines.resize(3);
		return lines;
	};
	const auto known = read();
	const int version = ValueParse::IntAt(known, 0), revision = ValueParse::IntAt(known, 1);
	const bool isUpdate = GameServer::InstallResourceText(file, version, revision) && version > 0;
	return isUpdate ? read()[2] : "";
}

void TellWhatIsNew(const std::string& text, Fn next) {
	if (text.empty()) return next();
	DialogBuilder box;
	box.title = GameText::Get("whats_new_title");
	box.SetMessage(text).AddButton({}, std::move(next));
	DialogBuilder::Show(std::move(box));
}

// A greeting is news only once.
void ShowNews(Fn next) {
	constexpr const char* told = "told_greeting";
	const std::string& text = SyncValueManager::Instance().text;
	if (text.empty() || text == PrefsStore::GetString(told, "")) return next();
	PrefsStore::SetString(told, text);
	const std::size_t end = text.find('|');
	DialogBuilder box;
	if (end != std::string::npos) box.title = text.substr(0, end);
	box.SetMessage(end == std::string::npos ? text : text.substr(end + 1));
	box.centerMessage = true;
	box.AddButton({}, std::move(next));
	DialogBuilder::Show(std::move(box));
}

void ShowEmergencyNotice(Fn next) {
	const auto show = [next](const std::optional<GameJSON::Notice>& notice) {
		if (!notice) return next();
		DialogBuilder::Show(BoxOf(*notice, next));
	};
	GameServer::GetEmergencyNotice(show, [next](int) { next(); });
}

// A newcomer sees the land, touches the first place on it and finds out what it is all about.
void Welcome() {
	const int step = ProgressStep::Get();
	if (step > ProgressStep::firstBattle) return GameMain::GoHome();
	if (step < ProgressStep::firstBattle) return ScreenManager::SetWaiting(false);
	ScreenManager::ChangeScreenTo140001([] { GameMain::StartBattleScene(); });
}

// Somebody else may play here already, and have come this far by mistake.
void AskWhoPlays() {
	const std::string former = GameServer::FormerPlayer();
	if (std::exchange(beginsAnew, false) || former.empty()) return Welcome();
	DialogBuilder box = DialogPresets::Plain("newcomer", {{"name", former}});
	box.AddButton(GameText::Get("newcomer_begin"), Welcome);
	box.AddButton(GameText::Get("newcomer_return"), GameMain::PlayAsBefore); // also what Back does
	box.hasGolden = false;
	DialogBuilder::Show(std::move(box));
}

// As soon as nothing else has to be read: a battle would hide it.
void ResumeBattle() {
	if (DialogBuilder::IsOpen()) return GameMain::Delay(0.05f, ResumeBattle);
	ScreenManager::ChangeScreenTo140001([] { GameMain::StartBattleScene(); });
}

void OfferBattle(Fn next) {
	if (!GameServer::BattlePending()) return next();
	if (GameServer::IsBattleWon()) return ResumeBattle(); // there is nothing to ask
	const auto fail = [next] {
		GameServer::SetBattleLost();
		SendAwaited(GameServer::FloorFail, next, [next](int) { next(); });
	};
	if (GameServer::IsBattleLost()) return fail();
	const PlayerState& player = GameServer::Player();
	const auto saved = SavedBattle::FromText(player.battleRecord);
	// Where waves are paid, only the battle itself can be given up without a loss.
	const bool isPaid = player.floor && player.floor->IsSpecial() && player.waveIndex > 1;
	const bool mayRise = player.floor && player.floor->endRule == 0 && saved && !saved->IsTimeUp();
	if (saved && saved->IsTeamDown() && !mayRise && !isPaid)
		return DialogBuilder::Show(DialogPresets::Notice("floor_resume_over", fail));
	const bool hasFound = saved && (saved->coinTotal > 0 || saved->dropCount > 0);
	const auto giveUp = [=] {
		const char* warning = hasFound ? "retreat" : "retreat_early";
		DialogBuilder::Show(DialogPresets::GiveUp(warning, fail, [next] { OfferBattle(next); }));
	};
	std::string question = isPaid ? "floor_resume_paid" : "floor_resume";
	if (saved && saved->IsTeamDown()) question += "_down";
	const auto diamonds = [](int amount) { return GameText::FormatCount(amount, "unit_diamond"); };
	DialogBuilder box = DialogPresets::Question(question,
		{{"price", diamonds(player.prices.retry)}, {"balance", diamonds(player.profile->Diamonds())}});
	if (!isPaid) box.AddButton(GameText::Get("floor_resume_give_up"), giveUp);
	box.AddButton(
		{.text = GameText::Get("floor_resume_go_on"), .onClick = ResumeBattle, .highlighted = true});
	DialogBuilder::Show(std::move(box));
}

// While nothing else happens, so that the first list of cards opens at once.
void MakeCellsReady() {
	constexpr float pause = 0.05f;
	const bool isIdle = ScreenManager::CurrentScreenKind() == ScreenId::AreaMap;
	if (isIdle && GridListScreen::MakeCellReady()) GameMain::Delay(pause, MakeCellsReady);
}

} // namespace

void GameMain::Awake() {
	instance = this;
	constexpr float pause = 1;
	Every(pause, pause, LookForNews);
	Own(EventHub::homeShown.Connect([](ScreenBase&) {
		GameMain::Delay(1, MakeCellsReady);
		// It came during the lessons, or when he had just left.
		if (GameServer::HasPlayer() && !GameServer::TutorialActive()) ShowCalendar([] {});
	}));
	Own(GameServer::AllDataReset().Connect(GoToTitle));
	Own(Engine::Get().platform.lifecycle.memoryWarning.Connect([] {
		TextureLoader::ReleaseAll();
		ScreenManager::CleanUp(true);
	}));
	const auto tell = [](std::string title, std::string text, std::string button) {
		NoticeWindow::Show({std::move(title), std::move(text), std::move(button)});
	};
	Own(PublisherService::Instance().notice.Connect(tell));
}

// Whoever has no player yet makes one first.
void GameMain::GoHome() {
	ScreenManager::ChangeScreen(GameServer::HasPlayer() ? ScreenId::AreaMap : ScreenId::NameEntry);
}

void GameMain::GoToTitle() { ScreenManager::ChangeScreen(ScreenId::TitleLogin); }

void GameMain::RestartGame() {
	GameServer::Reset();
	ScreenCover::SetActive(true);
	Engine::Get().LoadScene("boot");
}

void GameMain::BeginAnew() {
	beginsAnew = true;
	RestartGame();
}

void GameMain::PlayAsBefore() {
	GameServer::RememberFormer();
	RestartGame();
}

void GameMain::LogIn() {
	ScreenManager::beginsWay = true;
	const auto refused = [](const char* notice) {
		return [notice](int code) { TellRefusal(code, notice, GoToTitle); };
	};
	const auto enter = [refused] {
		const auto check = [] {
			if (!GameServer::HasPlayer()) return AskWhoPlays();
			RunStartupChecks([] { ScreenManager::SetWaiting(false); });
		};
		GameServer::NewLogin(check, refused("login_failed"));
	};
	SendAwaited(GameServer::VerifyAccount, enter, refused("account_refused"));
}

void GameMain::RunStartupChecks(Fn done) {
	const auto finish = [done = std::move(done)] {
		LearnFates([done] { FinishClear([done] { OfferBattle(done); }); });
	};
	if (GameServer::TutorialActive()) return finish(); // news can wait until the lessons are over
	const auto showNews = [finish] {
		ShowNews([finish] { ShowCalendar([finish] { ShowEmergencyNotice(finish); }); });
	};
	TellWhatIsNew(WhatIsNew(), showNews);
}

void GameMain::StartBattleScene() {
	Watchdog::StartTimer(battleEntry);
	EventHub::battleLoading.Raise();
	GameServer::Player().inBattle = true;
	FreezeScreen(0.5f);
	UiCamera::CloseBoth();
	UiCamera::SetEnabled(false);
	UiCamera::SetShadeShown(true);
	Engine::Get().resources.Trim();
	Engine::Get().AddScene("battle");
}

bool GameMain::MayRead() {
	const int screen = ScreenManager::CurrentScreenKind();
	return screen != 0 && screen != ScreenId::TitleLogin && !ScreenManager::IsChanging() &&
		   !ScreenManager::IsWaiting() && !ScreenManager::IsModal() && GameServer::HasPlayer() &&
		   !GameServer::Player().inBattle;
}

void GameMain::Delay(float seconds, Fn action) {
	if (!instance) return action();
	instance->After(seconds, std::move(action));
}

std::string GameMain::VersionText() {
	return GameText::Format("version", {{"version", Native::SystemInformation::GetApplicationVersion()},
										   {"data", fmt::format("{}", GameConstants::ClientVersion())}});
}
