/*
 * Runs one battle from its setup to the way out, and stands between the rules and the windows that
 * ask the player. Start opens the battle, which is given this scene for its offers, its records
 * and its result. Answers from the windows return to the rules through InBattle, which drops them
 * once the battle is over. LeaveBattle then starts a coroutine that fades out, hands the result to
 * the player's state, closes everything and chooses the next scene.
 */
#include "game/road/battle_scene.h"

#include "engine/engine.h"
#include "game/battle/rules/floor_attribute.h"
#include "game/battle/views/board_touch.h"
#include "game/bridge/publisher_service.h"
#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/watchdog.h"
#include "game/net/floors.h"
#include "game/net/progress_counters.h"
#include "game/net/progress_step.h"
#include "game/road/battle_figures.h"
#include "game/road/defeat_advice.h"
#include "game/road/prepare_battle.h"
#include "game/road/scene_exit.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/notice_window.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/game_main.h"
#include "game/ui/look.h"
#include "game/ui/requests.h"
#include "platform/log.h"

namespace {

Ref<BattleScene> current;

// The interface is seen in a battle only while it has something to say.
void ShowInterface(bool on) {
	// Under the shade nothing is switched, or a window closing there would turn off the camera
	// while the shade is still in use.
	if (!GameServer::Player().inBattle || ScreenShade::IsShown()) return;
	UiCamera::SetEnabled(on);
	UiCamera::SetShadeShown(!on);
}

// Some floors pay for what was finished, also when the team falls in this wave.
bool IsPaid(int wave) {
	const FloorPtr floor = GameServer::Player().floor;
	// In the first wave nothing has been finished yet, so even a special floor pays only from wave
	// 2 on.
	return wave > 1 && floor && floor->IsSpecial();
}

bool HasFound(const BattleController& rules) {
	return rules.coinTotal > 0 || !rules.found.empty() || !rules.fieldObjects.empty();
}

} // namespace

BattleScene* BattleScene::Current() { return current.Get(); }

void BattleScene::Awake() {
	current = this;
	Own(ScreenManager::modalChanged.Connect(ShowInterface));
	if (NoticeWindow::Current()) ShowInterface(true); // it opened while the battle was loading
	Own(Engine::Get().input.back.Connect([this] {
		// The back key belongs first to an open screen, then to a text in the view, and only then
		// opens the menu.
		if (!ScreenManager::CurrentScreen() && !(view && view->CloseText())) OpenMenu();
	}));
}

void BattleScene::Start() {
	try {
		Open();
	} catch (const BattleError& error) {
		Log(error.what());
		// Clears away whatever Open had built before it failed; with no battle yet, the reset does
		// nothing.
		Close();
		ScreenManager::ChangeScreenTo140001(
			[] { DialogBuilder::Show(DialogPresets::Notice("battle_broken", [] { GameMain::GoHome(); })); });
	}
}

BattleSetup BattleScene::Prepare() const { return PrepareBattle(GameServer::Player()); }

void BattleScene::Open() {
	BattleSetup setup = Prepare();
	// The lesson changes the setup before it is moved into the battle; afterwards it would be too
	// late.
	if (tutorial) tutorial->Prepare(setup);
	battle = std::make_unique<Battle>(Time(), std::move(setup), *this, *view);
	view->menuAsked = OpenMenu;
	view->Show(*battle);
	battle->Start();
	Watchdog::LogElapsed(GameMain::battleEntry);
}

void BattleScene::Update() {
	const bool goesOn = battle && !battle->state.ended;
	// The shade or a question about leaving stops the scene's whole time, while a covered board
	// pauses only the stage. Once the battle has ended, the pause is lifted.
	Time().paused = goesOn && (ScreenShade::IsShown() || isLeaving);
	if (goesOn) battle->stage.SetPaused(BoardTouchDispatcher::IsCovered());
}

void BattleScene::OnDestroy() { battle.reset(); }

void BattleScene::KeepBattleRecord(const std::string& text) {
	GameServer::Player().KeepBattleRecord(text);
	// The battle is still null while its constructor runs, so a record kept then must not look at
	// its phase.
	if (battle && battle->state.phase == Phase::Cleared) GameServer::SetBattleWon();
}

void BattleScene::KeepProgressText(const std::string& text) { GameServer::Player().KeepProgressText(text); }

void BattleScene::SetWaveIndex(int wave) { GameServer::Player().SetWaveIndex(wave); }

// Asking the player

Fn BattleScene::InBattle(std::function<void(Battle&)> act) {
	// Wraps an answer that may come much later. If the battle has ended or been closed by then,
	// the answer does nothing, so the acts can use it without checks of their own.
	return [self = Keep(this), act = std::move(act)] {
		if (self->battle && !self->battle->state.ended) act(*self->battle);
	};
}

void BattleScene::OpenMenu() {
	if (!current || !current->battle || current->battle->state.ended) return;
	if (ScreenShade::IsShown() || ScreenManager::IsModal()) return;
	if (current->battle->state.phase != Phase::Running) return; // its end has questions of its own
	if (current->battle->board.IsDragging()) return;            // it would end his move
	ScreenShade::Show({});
}

void BattleScene::GiveUp() {
	ScreenShade::Close([] {
		if (!current) return;
		// The shade is closed by now and no longer holds time still, so this flag does until the
		// player decides to stay.
		current->isLeaving = true;
		current->AskRetreat();
	});
}

void BattleScene::OfferContinue(ContinueOffer offer) {
	const int price = GameServer::Player().prices.retry, diamonds = GameServer::Player().profile->Diamonds();
	const Fn leave = InBattle([this](Battle&) { AskWhereTo(); });
	if (offer != ContinueOffer::Payable) {
		const char* reason = offer == ContinueOffer::TooLate ? "battle_too_late" : "battle_lost";
		return DialogBuilder::Show(DialogPresets::Notice(reason, leave));
	}
	// At a price of 5, a player with 5 diamonds may go on; with 3 he is led to the shop, or only
	// told of the defeat if paying is not possible on this device.
	const bool canPay = diamonds >= price;
	GameText::Values values{{"price", GameText::FormatCount(price, "unit_diamond")},
		{"diamonds", Common::FormatNumber(diamonds)}};
	if (!canPay && !PublisherService::Instance().CanPay())
		return DialogBuilder::Show(DialogPresets::Notice("battle_lost_poor", leave, values));
	const FloorAttribute* limit = battle->floorAttribute.get();
	// Only a floor with a limit has turns to tell, and only its own text is given the number.
	if (limit) values.emplace_back("turns", GameText::FormatCount(limit->TurnsLeft(), "battle_turn_left"));
	const char* offered = limit ? "continue_limited" : "continue_offer";
	DialogBuilder box = DialogPresets::Question(canPay ? offered : "battle_lost_poor", values);
	box.hasGolden = false;
	box.AddButton({.text = GameText::Get("pause_give_up"),
		.onClick = InBattle([this](Battle&) { AskRetreat(); }),
		.answersBack = true});
	const auto pay = [](Battle& battle) { battle.rules.PayContinue(); };
	const auto shop = [this](Battle&) { OpenShop(); };
	if (canPay) // it opens under a hand that may still be playing
		box.AddButton(
			{.text = GameText::Get("pause_go_on"), .onClick = InBattle(pay), .countdownSeconds = 2});
	else
		box.AddButton(GameText::Get("battle_lost_shop"), InBattle(shop));
	DialogBuilder::Show(std::move(box));
}

// The first lessons cost nothing.
void BattleScene::OfferRevival() {
	ScreenShade::Confirm(DialogPresets::Plain("lesson_revival"),
		InBattle([](Battle& battle) { battle.rules.ReviveInTutorial(); }));
}

void BattleScene::OpenShop() {
	// Set before the shop opens, so that it leads back here. Afterwards the rules put their
	// question again, and the diamonds are counted anew.
	GameServer::Player().returnAction = ScreenShade::Hide;
	ScreenShade::Show(InBattle([](Battle& battle) { battle.rules.OnContinueFailed(); }), ScreenId::Diamonds);
}

void BattleScene::AskRetreat() {
	const Fn stay = InBattle([this](Battle& battle) {
		// The flag tells where the question came from. From the menu, clearing it lets time run
		// on; from the offer to continue, the rules have to ask that again.
		const bool isFromMenu = std::exchange(isLeaving, false);
		if (!isFromMenu) battle.rules.OnContinueFailed(); // back to its question
	});
	// The first lesson leaves at once, without asking where to go.
	if (battle->setup.lesson == Lesson::First) {
		return DialogBuilder::Show(DialogPresets::Warning(
			"lesson_leave_first", InBattle([](Battle& battle) { battle.rules.Retreat(0); }), stay));
	}
	// The weightiest loss decides the wording: pay for finished waves first, then coins or other
	// finds, and else the early retreat.
	const char* question = IsPaid(battle->rules.waveIndex) ? "retreat_paid"
						   : HasFound(battle->rules)       ? "retreat"
														   : "retreat_early";
	DialogBuilder::Show(DialogPresets::GiveUp(question, InBattle([this](Battle&) { AskWhereTo(); }), stay));
}

// Who is paid sees that first, and is asked below it.
void BattleScene::AskWhereTo() {
	const bool isPaid = IsPaid(battle->rules.waveIndex), isDown = battle->state.phase == Phase::TeamDown;
	// Paid and still standing, he leaves at once. Paid but fallen, he gets the advice with a
	// single button. Unpaid, the loss is recorded before he chooses among three ways.
	if (isPaid && !isDown) return battle->rules.Retreat(0);
	if (!isPaid) GameServer::SetBattleLost();
	DialogBuilder box = DialogPresets::Question("retreat_where");
	bool leadsToTeams = false;
	if (isDown) {
		DefeatAdvice advice = AdviceAfter(*battle);
		leadsToTeams = advice.isAboutTeam;
		box.title = GameText::Get("defeat_advice");
		box.SetMessage(std::move(advice.text));
	}
	// Reads leadsToTeams by reference when called, so the advice must have set it before the first
	// button is added.
	const auto add = [&](const char* text, int screen) {
		box.AddButton({.text = GameText::Get(text),
			.onClick = InBattle([screen](Battle& battle) { battle.rules.Retreat(screen); }),
			.highlighted = leadsToTeams && screen == ScreenId::Team});
	};
	if (isPaid) {
		add("button_ok", 0);
	} else {
		add("retreat_again", ScreenId::TeamConfirm);
		leadsToTeams ? add("retreat_teams", ScreenId::Team) : add("retreat_cards", ScreenId::CardList);
		add("retreat_home", ScreenId::AreaMap);
	}
	DialogBuilder::Show(std::move(box));
}

void BattleScene::PayForContinue() {
	// A failure already told to the player leads straight back to the offer; any other opens a
	// question of its own.
	SendAwaited(GameServer::FloorRetry, InBattle([](Battle& battle) { battle.rules.OnContinuePaid(); }),
		[askAgain = InBattle([](Battle& battle) { battle.rules.OnContinueFailed(); }),
			payAgain = InBattle([this](Battle&) { AskToPayAgain(); })](
			int code) { IsFailureTold(code) ? askAgain() : payAgain(); });
}

// The server says whether the same payment may go out again at once, or he is asked as before.
void BattleScene::AskToPayAgain() {
	DialogBuilder box = DialogPresets::Plain("continue_refused");
	const auto pay = [](Battle& battle) {
		// Asked when the button is pressed and not when the window opens, as the permission may
		// have changed in between.
		GameConstants::MayPayAgain() ? battle.rules.PayContinue() : battle.rules.OnContinueFailed();
	};
	box.AddButton(GameText::Get("button_retry"), InBattle(pay));
	box.AddButton(
		GameText::Get("button_back"), InBattle([](Battle& battle) { battle.rules.OnContinueFailed(); }));
	DialogBuilder::Show(std::move(box));
}

// Leaving

void BattleScene::LeaveBattle(const BattleResult& result) { StartCoroutine(Leave(result)); }

Coroutine BattleScene::Leave(BattleResult result) {
	constexpr float moment = 0.7f;
	co_await Seconds(moment);
	ShowInterface(true);
	ScreenCover::FadeIn();
	co_await Seconds(Look::slideSeconds);
	PlayerState& player = GameServer::Player();
	player.bonusA = result.coins;
	player.bonusB = result.dropCount;
	player.nextScreenId = result.nextScreen;
	// The running wave, too, if nobody is left of it.
	const int finished =
		result.cleared ? result.waveIndex : std::max(result.waveIndex - 1, result.tallies.wavesFinished);
	if (player.stage && player.stage->kind == int(master::StageKind::Tower))
		ProgressCounters::Set(ProgressCounters::TowerWaves, finished);
	for (const BattleTallies::Wave& wave : result.tallies.waves)
		ProgressCounters::Set(ProgressCounters::Combo, wave.bestCombo);
	ProgressCounters::Set(ProgressCounters::Attack, result.tallies.hits.highest);
	// Where the waves count, a lost battle pays for those that were finished.
	const bool counts = result.cleared || IsPaid(result.waveIndex);
	// Falling in wave 3 normally leaves 2 finished, but 3 if the tallies count that wave as
	// finished too.
	if (!result.cleared && counts) player.SetWaveIndex(finished);
	// Read before Close, which frees the battle. After that only local values and the player's
	// state are used.
	const bool isPractice = battle->setup.lesson == Lesson::First;
	Close();
	if (!result.navigate) co_return;
	if (isPractice) ProgressStep::Set(ProgressStep::homecoming);
	if (counts || isPractice)
		SceneExit::ReturnFromBattle(WriteJson(CountBattle(result.tallies)));
	else
		SceneExit::LeaveBattleAlternative();
}

// The battle goes first: it still shows its end to the views.
void BattleScene::Close() {
	battle.reset();
	Engine& engine = Engine::Get();
	engine.fog.on = false;
	// Has to come after the reset, as the end of the battle may still reach the views, and before
	// the camera is set for the screens that follow.
	GameServer::Player().inBattle = false;
	ScreenManager::beginsWay = true;
	ScreenShade::Drop();
	ScreenCover::SetActive(true);
	UiCamera::SetEnabled(true);
	UiCamera::SetShadeShown(false);
	// Last, since the scene goes with it.
	engine.RemoveScene("battle");
}
