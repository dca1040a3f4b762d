/*
 * Plays the end of a floor as one long coroutine: gains are counted, levels celebrated, notices,
 * new cards and drops shown, and then the player chooses where to go. The profile already holds
 * the outcome, so "shown" is a copy from before the floor that is counted up towards it. Touches
 * reach the coroutine through the flag "touched", and the choice through "onward" and
 * "goesToDraws", which Finish turns into the next screen. The ways on appear early but stay
 * disabled until the hand has rested.
 */
#include "game/road/floor_result_screen.h"

#include "engine/engine.h"
#include "engine/prefab.h"
#include "game/core/event_hub.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/data/player_level.h"
#include "game/net/cards.h"
#include "game/net/game_server.h"
#include "game/net/progress_step.h"
#include "game/road/next_floor.h"
#include "game/road/team_parade.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/screen_space.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/game_main.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/item_revealer.h"
#include "game/ui/widgets/status_bar.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

constexpr float hurry = 2.5f; // how much faster a touch makes the counting
constexpr float paradeGround = 896;
constexpr float waysTop = 780; // above the next screen's menu: whoever touches on opens nothing there

// Cuts the fraction off, and at a share of 1 gives exactly the whole. The detour through double
// matters for big sums: a float holds whole numbers exactly only up to 16,777,216.
int Part(int whole, float share) { return int(double(whole) * share); }

bool IsAtFair() { return GameServer::Player().area == GameCatalogue::eventArea; }

// To which he may go at once.
FloorPtr FindNext() {
	const auto& floors = GameServer::Catalogue().floors;
	const FloorPtr& before = GameServer::Player().before.floor;
	// Looked up again by id, so that NextFloor gets the catalogue's present floor and not the one
	// remembered from before the battle. Null if none was played or it is no longer listed.
	const auto played = before ? floors.find(before->id) : floors.end();
	return played != floors.end() ? NextFloor::After(*played->second) : nullptr;
}

} // namespace

bool FloorResultScreen::Prepare() {
	PlayerState& player = GameServer::Player();
	if (!player.floorResult || !player.before.profile) {
		GameMain::GoHome();
		return true;
	}
	// Taken out of the player's state, so a result is shown once: the next Prepare without a new
	// one goes home.
	result = *std::exchange(player.floorResult, {});
	// A copy, because counting changes its experience and level, and "before" must stay as it was.
	shown = std::make_shared<OwnPlayerRecord>(*player.before.profile);
	// A tower pays for the finished waves also when the team falls.
	const int finished = player.waveIndex, all = int(player.waves.size());
	isFinished = finished >= all;
	if (!isFinished) titleKey = GameText::Format("result_waves", {{"finished", finished}, {"all", all}});
	return ScreenBase::Prepare();
}

void FloorResultScreen::OnEnter() {
	SoundManager::Bgm().ChangeClip(2);
	touch->onClick = [this] {
		touched = true;
		// Outside the counting a touch only sets the flag; the scale must not stay raised over the
		// celebrations.
		if (counting) Time().scale = hurry;
	};
	const FloorPtr floor = GameServer::Player().before.floor;
	panel->floorName->SetText(floor ? floor->Name() : "");
	panel->ShowRewards(0, 0);
	panel->ShowExperienceGain(0);
	panel->ShowPlayer(*shown);
	panel->PlaceAtStart();
	drops->PlaceAtStart();

	std::vector<DropEntry> entries;
	for (const GameJSON::DropRecord& drop : result.drops) {
		DropEntry& entry = entries.emplace_back(drop);
		const CardPtr own =
			entry.card ? GameServer::Player().profile->cards.GetCard(entry.card->uid) : nullptr;
		// A card that is no longer in the box keeps the data of the drop record.
		if (own) entry.card = own; // with its boosts
	}
	drops->SetDrops(std::move(entries));
	hint->SetVisible(false);
	if (const StagePtr stage = GameServer::Player().before.stage) AddBackground(Object(), stage->scene);
	parade = AddPart(Object(), "parade");
	AddTeamParade(*parade, paradeGround, 100, isFinished ? ParadeStyle::Victory : ParadeStyle::Retreat);

	StatusBar& bar = *UiCamera::GetStatusBar();
	// The bar starts from the old values, or it would give away the sums before they are counted.
	bar.SetLevel(shown->level);
	bar.SetExperience(shown->ExperienceIntoLevel(), shown->ExperienceForLevel());
	bar.ShowCoins(shown->user.coins);
	bar.SetCountNow(shown->Diamonds());
}

// There is no way back from here, only on.
void FloorResultScreen::SetupTitleBar() {
	ScreenBase::SetupTitleBar();
	titleBar->back->SetActive(false);
	titleBar->SetGolden(isFinished);
}

void FloorResultScreen::OnShown() { StartCoroutine(Play()); }

void FloorResultScreen::OnBack() {
	// Set here as well, since OfferWays takes onClick away. Back then still ends the wait, and
	// with "onward" empty it leads to the usual screen.
	touched = true;
	touch->Click();
}

void FloorResultScreen::OnLeave() {
	Time().scale = 1;
	GameServer::ResetTeamCards();
}

Coroutine FloorResultScreen::Play() {
	const float header = UiCamera::ShowStatusBar();
	co_await Seconds(header);
	SoundManager::Se().Play(SoundId::ResultOpens);
	if (isFinished) {
		for (const float x : {120.0f, 520.0f})
			PlayEffect("confetti", Object(), {x, 150, -30}, Look::accent, 1.2f);
	}
	const StagePtr stage = GameServer::Player().before.stage;
	const bool isTower = stage && stage->kind == int(master::StageKind::Tower);
	if (isTower) ShowGainsAtOnce();
	const float slide = panel->SlideIn();
	co_await Seconds(slide);

	if (!isTower) {
		co_await CountRewards();
		co_await CountExperience();
	}
	// CountExperience has already raised "shown" on other floors, so there this finds work only if
	// the level still lags behind the profile.
	while (shown->level < GameServer::Player().profile->level) { // a tower's counts only now
		++shown->level;
		co_await CelebrateLevel();
	}
	co_await ShowNotices();
	co_await ShowNewCards();
	if (drops->Count() > 0) co_await RevealDrops();
	co_await WaitForChoice();
	// Whoever has picked a way with an action of its own isn't held up by the offer; the plain way
	// home leaves "onward" empty and still gets it.
	if (result.result.offer && !onward) co_await ShowOffer();
	Finish();
}

// Counting

// A tower's waves were counted on the way up.
void FloorResultScreen::ShowGainsAtOnce() {
	const OwnPlayerRecord& now = *GameServer::Player().profile;
	panel->ShowRewards(result.result.firstGain, result.result.secondGain, result.result.secondFlag);
	panel->ShowExperienceGain(result.result.exp);
	panel->ShowPlayer(now);
	StatusBar& bar = *UiCamera::GetStatusBar();
	bar.SetLevel(now.level);
	bar.SetExperience(now.ExperienceIntoLevel(), now.ExperienceForLevel());
	bar.ShowCoins(now.user.coins);
}

// After a moment to read what stands there. A touch hurries both.
Coroutine FloorResultScreen::Count(Update show, int sound) {
	constexpr float moment = 0.5f, seconds = 0.4f;
	constexpr int framesPerTick = 3;
	counting = true;
	co_await Seconds(moment);
	int frame = 0;
	for (float time = 0; time < seconds;) {
		co_await NextFrame();
		time += Time().Delta();
		// Capped at 1, so the last call shows the exact sum even when a long frame overshoots:
		// 0.43 of 0.4 seconds still gives a share of 1.
		show(std::min(time / seconds, 1.0f));
		if (frame++ % framesPerTick == 0) SoundManager::Se().Play(sound);
	}
	counting = false;
	// Every count ends at normal speed, so a touch hurries only the one that is running.
	Time().scale = 1;
}

Coroutine FloorResultScreen::CountRewards() {
	const Update show = [this](float share) {
		const int coins = Part(result.result.firstGain, share);
		panel->ShowRewards(coins, Part(result.result.secondGain, share), result.result.secondFlag);
		UiCamera::GetStatusBar()->ShowCoins(shown->user.coins + coins);
	};
	co_await Count(show, SoundId::Coins);
}

// One level after the other, each with its celebration.
Coroutine FloorResultScreen::CountExperience() {
	int paid = 0;
	for (int left = result.result.exp; left > 0;) {
		// Say 250 are to be paid, and the levels span 100, 120 and 150, with 60 already in the
		// first. The rounds then pay 40, 120 and 90, and the third falls short of its level and
		// ends the loop. If the sum meets the level exactly, the level is still celebrated.
		// Without a next level the span is 0 and all that is left is paid in one round.
		const int span = shown->ExperienceForLevel(), missing = span - shown->ExperienceIntoLevel();
		const bool reachesLevel = span > 0 && left >= missing;
		const int gain = reachesLevel ? missing : left, before = shown->user.exp;
		const Update show = [this, gain, paid, before](float share) {
			shown->user.exp = before + Part(gain, share);
			panel->ShowExperienceGain(paid + Part(gain, share));
			panel->ShowPlayer(*shown);
			UiCamera::GetStatusBar()->SetExperience(
				shown->ExperienceIntoLevel(), shown->ExperienceForLevel());
		};
		co_await Count(show, SoundId::Experience);
		paid += gain;
		left -= gain;
		if (!reachesLevel) break;

		// Raised only after the bar has been seen full, and before the celebration, which reads
		// its number and its gains from shown->level.
		++shown->level;
		panel->ShowPlayer(*shown);
		UiCamera::GetStatusBar()->SetLevel(shown->level);
		UiCamera::GetStatusBar()->SetExperience(shown->ExperienceIntoLevel(), shown->ExperienceForLevel());
		co_await CelebrateLevel();
	}
}

Coroutine FloorResultScreen::CelebrateLevel() {
	std::string title = GameText::Format("level_up_title", {{"level", shown->level}});
	std::string gains = LevelGains();
	co_await Celebrate(PopEffect::LevelUp, title, gains, nullptr);
}

std::string FloorResultScreen::LevelGains() const {
	const OwnPlayerRecord& player = *GameServer::Player().profile;
	const PlayerLevel now{shown->level}, before{shown->level - 1};
	// Friend places beyond what the level gives. With a limit of 60 where the level gives 50,
	// these 10 are added to both sides below, so the text names the true limit while the
	// comparison still depends on the level alone.
	const int placesWon = player.friendLimit - PlayerLevel{player.level}.Friends();
	std::string text;
	const auto add = [&](const char* key, int value, int old) {
		// Only what has grown gets a line, so the text may stay empty.
		if (value <= old) return;
		if (!text.empty()) text += '\n';
		text += GameText::Format(key, {{"value", value}});
	};
	add("level_up_stamina", now.Stamina(), before.Stamina());
	add("level_up_cost", now.TeamCost(), before.TeamCost());
	add("level_up_friends", now.Friends() + placesWon, before.Friends() + placesWon);
	add("level_up_teams", now.Teams(), before.Teams());
	return text;
}

// Notices

Coroutine FloorResultScreen::Celebrate(
	PopEffect::Kind kind, std::string title, std::string message, CardPtr card) {
	// The coroutine goes on when this reference turns null, that is, when the effect has gone. The
	// texts are taken by value because they must last as long as the coroutine does.
	const Ref<PopEffect> effect = PopEffect::Show(Object(), kind, title, message, card);
	if (kind == PopEffect::LevelUp) effect->ShowNumber(shown->level);
	while (effect) co_await NextFrame();
}

Coroutine FloorResultScreen::ShowNotices() {
	const StagePtr stage = GameServer::Player().before.stage;
	if (result.result.notice) {
		std::string title = GameText::Format("stage_cleared_title", {{"name", stage ? stage->Name() : ""}});
		std::string text = GameText::Format("stage_cleared_text", {{"count", result.result.noticeValue}});
		co_await Celebrate(PopEffect::Reward, title, text, nullptr);
		// Counts from the old number, which OnEnter has put there, to the one in the profile.
		UiCamera::GetStatusBar()->CountTo(GameServer::Player().profile->Diamonds());
		const std::string diamonds = GameText::FormatCount(result.result.noticeValue, "unit_diamond");
		panel->diamonds->SetText(GameText::Format("gain_diamonds", {{"diamonds", diamonds}}));
	}
	if (result.result.special) {
		constexpr int lastArea = 7;
		const auto isLeft = [](const auto& entry) {
			return entry.second->IsOpen() && !entry.second->IsCleared();
		};
		const bool hasMore =
			stage && std::ranges::any_of(GameServer::Catalogue().areas[stage->area].stages, isLeft);
		// The last area wins over the rest, even if stages are left in it. Without a stage it is
		// told as a plain cleared area.
		const char* what = stage && stage->area == lastArea ? "world_cleared"
						   : hasMore                        ? "area_hidden"
															: "area_cleared";
		std::string title = GameText::Get(fmt::format("{}_title", what));
		std::string text = GameText::Get(fmt::format("{}_text", what));
		co_await Celebrate(PopEffect::Area, title, text, nullptr);
	}
}

Coroutine FloorResultScreen::ShowNewCards() {
	auto& cards = GameServer::Player().newCards;
	while (!cards.empty()) {
		const CardPtr card = cards.front();
		// Removed before it is celebrated: the queue belongs to the player and outlasts this
		// screen, so a card once begun doesn't come again.
		cards.pop_front();
		std::string title = GameText::Format("new_card_title", {{"name", card->Name()}});
		std::string text = GameText::Format(
			"new_card_text", {{"race", card->RacialTypeText()}, {"number", card->bookOrder}});
		co_await Celebrate(PopEffect::NewCard, title, text, card);
	}
}

// Drops

Coroutine FloorResultScreen::RevealDrops() {
	Tween(panel->Object()).MoveY(-182, Look::slideSeconds).Ease(Ease::OutCubic);
	co_await Seconds(0.5f);
	SoundManager::Se().Play(SoundId::RewardShows);
	const float slide = drops->SlideIn();
	co_await Seconds(slide);
	hint->SetText(GameText::Get("touch_to_open"));
	co_await WaitForTouch();
	hint->SetText(GameText::Get("touch_to_go_on"));

	// What he owned before the floor, as a copy that grows with each find: of two equal new
	// monsters only the first is announced.
	std::vector<int> known = GameServer::Player().before.ownedKinds;
	// The first new card rises from its place, and so does each rare one. With a common, another
	// common and a rare one, the first and third rise and the second is simply shown.
	bool hasRisen = false;
	for (int i = 0; i < drops->Count(); ++i) {
		const CardPtr card = drops->CardOf(i);
		if (card && !std::ranges::count(known, card->id)) {
			known.push_back(card->id);
			const float announcement = drops->Announce(i);
			co_await Seconds(announcement);
			const auto closed = std::make_shared<bool>(false);
			const bool isRare = card->rarity >= GameConstants::rarityToWarnAbout;
			const auto tell = [card] { GameServer::SendCardMessage({}, card->uid, card->id); };
			const RevealSteps steps{.opened = isRare ? Fn(tell) : Fn(), // his friends hear of the best finds
				.closed = [closed] { *closed = true; }};
			// Common ones that follow are there at once.
			if (std::exchange(hasRisen, true) && !isRare)
				ItemRevealer::ShowCard(card, steps);
			else
				ItemRevealer::Show(card, drops->PlaceOf(i), steps);
			while (!*closed) co_await NextFrame();
		}
		// The place is turned over only now, as both the announcement and the rising card need the
		// closed icon.
		drops->Reveal(i);
		co_await Seconds(0.35f);
	}
	SoundManager::Se().Play(SoundId::ListEnds);
}

// Some of the monsters that wait in the draw machine, and the way there.
Coroutine FloorResultScreen::ShowOffer() {
	const GameJSON::FloorResult& offer = result.result;
	const CardCollection& box = GameServer::Player().profile->cards;
	if (box.Count() >= box.limit) co_return; // nobody more fits in
	const auto answered = std::make_shared<bool>(false);
	const auto go = [this, answered] { goesToDraws = *answered = true; };
	const auto stay = [answered] { *answered = true; };
	std::vector<int> monsters{offer.offer1};
	monsters.insert(monsters.end(), offer.offers.begin(), offer.offers.end());
	const auto isNew = [](int monster) {
		return !std::ranges::count(GameServer::Player().ownedKinds, monster);
	};
	// New monsters move to the front and otherwise keep their order. This must come before the cut
	// to five, which would else drop new ones in favour of known ones. If even the first is known,
	// there is no new one, and the question uses a general word for the name.
	std::ranges::stable_partition(monsters, isNew);
	const int first = monsters.front();
	const GameText::Values values{
		{"name", isNew(first) ? Monster(first).Name() : GameText::Get("draw_offer_known")}};
	DialogBuilder question = DialogPresets::Confirm("draw_offer", go, stay, values);
	question.hasGolden = false; // nobody has asked for it
	constexpr std::size_t most = 5;
	monsters.resize(std::min(monsters.size(), most));
	for (const int monster : monsters)
		question.AddIcon(CardIcon::CreateForMonster(monster, *UiCamera::RootTransform()).Object());
	DialogBuilder::Show(std::move(question));
	while (!*answered && DialogBuilder::IsOpen()) co_await NextFrame();
}

Coroutine FloorResultScreen::WaitForTouch() {
	hint->SetVisible(true);
	// Touches from before the hint don't count; only one made from here on ends the wait.
	touched = false;
	while (!touched) co_await NextFrame();
	hint->SetVisible(false);
}

// A hand that has hurried the show along would touch the ways on in the same place: they wait until it has
// rested, but not for ever: whoever goes on touching means it.
Coroutine FloorResultScreen::LetHandRest() {
	constexpr float seconds = 1, longest = 2, top = 640;
	const double end = Time().Now() + longest;
	float left = seconds;
	// The handler writes to a local of this coroutine, so the connection is declared after it and
	// ends before it. Only touches lifted low on the screen, where the ways lie, start the second
	// anew: with one every half second the wait ends at 2.
	const Connection lifted = Engine::Get().input.gestures.up.Connect([&left](int, Vec2 at) {
		if (ScreenSpace::ScreenToDesign(at).y > top) left = seconds;
	});
	while (left > 0 && Time().Now() < end) {
		co_await NextFrame();
		left -= Time().Delta();
	}
}

// Where it goes from here
Coroutine FloorResultScreen::WaitForChoice() {
	constexpr float aboveButtons = waysTop - 10;
	if (ProgressStep::IsActive()) {
		// During such a step no ways are offered: one touch goes on, and Finish takes the usual
		// screen.
		After(TouchRouter::unread, [this] { drops->LetTouch(); });
		co_await WaitForTouch();
		co_return;
	}
	StepBack(aboveButtons, 0.55f);
	OfferWays();
	OfferFriendship();
	co_await LetHandRest();
	// Enabled together, after the rest. Clearing "touched" below forgets a Back pressed in the
	// meantime, so only a later one or a chosen way ends the wait.
	for (const Ref<LabelButton>& choice : choices) choice->SetDisabled(false);
	drops->LetTouch();
	touched = false;
	while (!touched) co_await NextFrame();
}

LabelButton& FloorResultScreen::AddChoice(
	GameObject& parent, const char* text, Rect place, float z, ButtonStyle style) {
	LabelButton& button = AddButton(parent, text, place, z, style);
	// Every choice starts disabled and is listed, so that WaitForChoice can enable them all at
	// once.
	button.SetDisabled(true);
	choices.push_back(button);
	return button;
}

// Nobody is hidden by what lies below this.
void FloorResultScreen::StepBack(float ground, float size) {
	StopTweens(*parade);
	Tween(*parade).Scale({size, size, 1}, Look::slideSeconds);
	// Shrinking pulls the ground up, and the move sets it down again. At 0.55 the ground of 896
	// comes to 492.8, and 492.8 - 770 = -277.2 moves it to 770, just above the buttons at 780.
	// Sideways, half of the width that was freed keeps the team centred.
	Tween(*parade).Move({screenSize.x * (1 - size) / 2, size * paradeGround - ground, 0}, Look::slideSeconds);
}

void FloorResultScreen::OfferWays() {
	// From here on a tap beside the buttons does nothing; only a way or Back ends the screen.
	touch->onClick = nullptr;
	struct Way {
		const char* text;
		Fn go;
	};
	// The way home has no action: Finish then falls through to its last line.
	std::vector<Way> ways{{IsAtFair() ? "screen_10003" : "retreat_home", {}}};
	if (!isFinished) { // whoever touches on in the middle goes home, as ever
		ways.insert(ways.begin(), {"retreat_cards", [] { ScreenManager::ChangeScreen(ScreenId::CardList); }});
		ways.push_back({"retreat_again", NextFloor::TryAgain});
	} else if (const FloorPtr next = FindNext()) {
		// before.floor can be read without a check here, since FindNext gives a floor only when
		// there was one.
		const bool isSameStage = next->stage == GameServer::Player().before.floor->stage;
		const char* text = isSameStage             ? "result_next"
						   : result.result.special ? "result_next_hidden"
												   : "result_next_stage";
		ways.push_back({text, [next] { NextFloor::GoTo(*next); }});
	}
	constexpr float gap = 10;
	const int count = int(ways.size());
	// Two buttons of 300 with their gap take 610, three of 196 with two gaps 608.
	const float width = count < 3 ? 300 : 196;
	float x = (screenSize.x - count * width - (count - 1) * gap) / 2;
	for (const Way& way : ways) {
		// The last way is the main one: on to the next floor or trying again, and home only when
		// it stands alone.
		const ButtonStyle style = &way == &ways.back() ? ButtonStyle::Main : ButtonStyle::Quiet;
		AddChoice(Object(), way.text, {x, waysTop, width, 62}, -20, style).onClick = [this, go = way.go] {
			SoundManager::Se().Play(SoundId::Confirm);
			onward = go;
			touched = true;
		};
		x += width + gap;
	}
}

// Whoever came along and is no friend yet may be asked.
void FloorResultScreen::OfferFriendship() {
	const PlayerState& player = GameServer::Player();
	const RemotePlayerPtr helper = player.support;
	const auto isHe = [&](const RemotePlayerPtr& one) { return one->userId == helper->userId; };
	// The helper is checked first, because isHe and the checks after it read from him.
	if (!helper || helper->record.kind == RemotePlayerRecord::Friend || player.profile->IsFriendListFull() ||
		std::ranges::any_of(player.friends, isHe))
		return;
	GameObject& row = AddPart(Object(), "helper", 15, waysTop + 72, -20);
	AddFrame(row, "dialog", {0, 0, 610, 66});
	AddLabel(row, "", 232, 32, -2, {.size = Look::small + 2, .anchor = Anchor::Left, .width = 350})
		.SetText(GameText::Format("result_helped", {{"name", helper->name}}));
	// At the left: "Close" of what was found lies at the right.
	LabelButton& ask = AddChoice(row, "friend_ask", {10, 8, 200, 50}, -2, ButtonStyle::Quiet);
	// Unlike the ways, this leaves "touched" alone, so the screen stays while the request runs.
	ask.onClick = [&ask, helper] {
		ask.SetDisabled(true); // once is enough, however long the answer takes
		SoundManager::Se().Play(SoundId::Confirm);
		EventHub::friendWanted.Raise(helper);
	};
	Own(EventHub::friendAsked.Connect([&ask, id = helper->userId](int asked) {
		// The event may concern somebody asked elsewhere; only this helper's id changes the
		// button.
		if (asked != id) return;
		ask.SetLabel(GameText::Get("friend_asked_short"));
		ask.SetDisabled(true);
	}));
}

void FloorResultScreen::Finish() {
	touch->onClick = nullptr;
	TouchRouter::Rest(TouchRouter::unread, TouchRouter::longestRest); // a hand that drums means no menu
	// The draw machine comes first, then the chosen way, then the usual screen.
	if (goesToDraws) return ScreenManager::ChangeScreen(ScreenId::DrawMachine);
	if (onward) return onward();
	ScreenManager::ChangeScreen(IsAtFair() ? ScreenId::FloorSelect : ScreenId::AreaMap);
}

void BuildFloorResultScreen(GameObject& root) {
	root.OwnTime(); // which a touch hurries
	auto& screen = root.Add<FloorResultScreen>();
	screen.titleKey = "screen_10007";
	screen.isPassing = true;
	screen.usesHeader = screen.usesMenu = false;

	// Invisible and as large as the screen, at depth 900 behind everything else, so buttons and
	// cards that take touches get them first.
	Sprite& area = AddWhite(root, {0, 0, screenSize.x, screenSize.y}, 900, {0, 0, 0, 0});
	area.Object().Add<BoxCollider>();
	screen.touch = area.Object().Add<TapButton>();
	screen.panel = Prefab("result/panel").Spawn<FloorResultPanel>(root, {640, -260, 0});
	screen.drops = Prefab("result/drops").Spawn<FloorDropPanel>(root, {640, -490, 0});
	for (SlidePanel* panel :
		{static_cast<SlidePanel*>(&*screen.panel), static_cast<SlidePanel*>(&*screen.drops)}) {
		panel->endX = 15;
	}
	screen.hint = AddLabel(root, "touch_to_go_on", screenSize.x / 2, 922, -4, {.shadow = true});
	Tween(screen.hint->Object()).Fade(0.7f, 0.7f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}
