/*
 * Drives a running game by touch and wheel: it looks up buttons among the world's colliders by
 * name or label, turns their place into a touch point, and lets frames run in between. Plays is
 * the main loop: it checks the goal, lets Act do one thing, runs 0.2 seconds of game time and
 * starts again. Act asks ownWay first, then an open message box, the guiding hand and a battle,
 * and falls back on a usual button for the screen. Frames count game time, while patience is
 * measured on the real clock.
 */
#include "tests/road/somebody.h"

#include "game/battle/views/battle_layout.h"
#include "game/battle/views/member_place.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/framework/screen_manager.h"
#include "tests/battle/average_player.h"

#include <chrono>
#include <thread>

namespace {

constexpr double patience = 60;  // seconds of the real clock, on a busy machine too
constexpr Vec2 middle{320, 700}; // where nothing else is touched

// Called in the initializer list of Somebody, because the engine is built from this platform and
// must find the settings changed. The platform is declared before the engine, so it exists by
// then.
Platform& Talking(Platform& platform, const std::string& server) {
	platform.application.content["settings"]["game.server"] = server + "/game/";
	platform.application.content["settings"]["game.patch"] = server + "/patch";
	platform.application.content["settings"]["pay.sandbox"] = server; // it sells for pretend money
	platform.sdkLoop = &platform.loop; // nobody writes while a test copies the player's files
	return platform;
}

bool Says(const GameObject& object, std::string_view text) {
	return std::ranges::any_of(
		object.GetInTree<TextLabel>(), [&](const TextLabel* label) { return label->Text() == text; });
}

// How far it lies above the list that it belongs to, or below it (negative).
float BeyondItsList(const BoxCollider& box) {
	const ClipArea* list = nullptr;
	for (const GameObject* above = &box.Object(); above && !list; above = above->Parent())
		list = above->Get<ClipArea>();
	if (!list) return 0;
	const float y = box.WorldBounds().centre.y, low = list->Object().Position().y + list->area.y;
	// The result aims a little inside the edge. In a list from 100 to 500, a button at 560 gives
	// 560 - 500 + 20 = 80, and one at 50 gives 50 - 100 - 20 = -70. Half the height is the limit,
	// so that a low list isn't overshot.
	const float high = low + list->area.height, inside = std::min(20.0f, list->area.height / 2);
	return y < low ? y - low - inside : y > high ? y - high + inside : 0;
}

} // namespace

Somebody::Somebody(const std::filesystem::path& data, const std::string& server, Display display)
	: Finger("road_"), platform(data), engine(Talking(platform, server), display), game(engine) {
	auto& limits = game.services.calls.limits;
	limits.pause = 0.05;
	limits.repetition = 0.05;     // this game runs faster than the clock
	limits.localTimeoutMs = 5000; // a slow server is not gone
	platform.lifecycle.Start();
}

Somebody::~Somebody() = default;

bool Somebody::Until(const std::function<bool()>& holds) {
	// A frame runs before the first check, so even a condition that holds already costs one frame.
	// The short sleep leaves the processor to the server and other threads.
	for (const double end = platform.clock.Steady() + patience; platform.clock.Steady() < end;) {
		engine.Step(frameLength, false);
		if (holds()) return true;
		std::this_thread::sleep_for(std::chrono::microseconds(200));
	}
	return false;
}

bool Somebody::Reaches(int screen) {
	return Until([this, screen] {
		if (Screen() == 0) Answer(); // notices stand before the map
		return ScreenManager::CurrentScreenKind() == screen &&
			   ScreenManager::CurrentPhase() == ScreenManager::Phase::Idle;
	});
}

const BoxCollider* Somebody::Find(std::string_view text, bool isWaiting) const {
	const BoxCollider* nearest = nullptr;
	for (const BoxCollider* box : engine.world.colliders) {
		const GameObject& object = box->Object();
		const auto* button = object.Get<TapButton>();
		// With isWaiting it finds the disabled buttons instead of the enabled ones; Tap uses that
		// to tell a button that rests from one that isn't there.
		if (!button || button->enabled == isWaiting || !box->IsEnabled() || !object.IsActiveInTree())
			continue;
		if (object.Name() != text && !Says(object, text)) continue;
		if (!nearest || object.Position().z < nearest->Object().Position().z) nearest = box;
	}
	return nearest;
}

bool Somebody::Tap(std::string_view text) {
	constexpr int mostTurns = 40;
	for (int turns = 0; turns < mostTurns; ++turns) {
		// Looked up anew in each turn, since the list may have moved or the button gone while the
		// game ran.
		const BoxCollider* button = Find(text);
		const bool awaitsRest = DialogWindow::Current() || Screen() == ScreenId::FloorResult;
		if (!button && turns == 0 && awaitsRest && Find(text, true)) {
			Run(1.1f); // it answers only to a hand at rest
			continue;
		}
		if (!button) return false;
		const Vec3 place = button->WorldBounds().centre;
		const BoxCollider* toast = Find("toast");
		if (toast &&
			std::abs(toast->WorldBounds().centre.y - place.y) < 60) { // it covers the button, and goes
			Run(0.3f);
			continue;
		}
		const float beyond = BeyondItsList(*button);
		if (beyond == 0) {
			Tap(Vec2(place.x, -place.y));
			return true;
		}
		// The wheel turns over a point within the list, not over the hidden button. For the button
		// at 560 that is 560 - 80 = 480 in the world, and the touch has the opposite sign: -480.
		engine.input.wheel.Raise({place.x, -place.y + beyond}, beyond < 0 ? -1 : 1);
		Run(0.3f);
	}
	return false;
}

std::string Somebody::Dialog() const {
	std::string text;
	if (const DialogWindow* window = DialogWindow::Current()) {
		// A line break follows each label, so a window without labels reads like no window at all.
		// Answer relies on the title being the first line.
		for (const TextLabel* label : window->Object().GetInTree<TextLabel>()) text += label->Text() + "\n";
	}
	return text;
}

int Somebody::Screen() const { return ScreenManager::CurrentScreenKind(); }

// Playing

bool Somebody::IsHomeWithAVictory() const {
	const OwnPlayerRecord* player = GameServer::Player().profile.get();
	return Screen() == ScreenId::AreaMap && player && player->user.exp > 0;
}

const Battle* Somebody::FreeBattle() const {
	const BattleScene* scene = BattleScene::Current();
	return scene && scene->battle && scene->battle->stage.IsInputFree() ? scene->battle.get() : nullptr;
}

bool Somebody::Plays(const std::function<bool()>& goal) {
	for (const double end = platform.clock.Steady() + patience; platform.clock.Steady() < end;) {
		// Counts a battle when a scene stands and the one remembered from the turn before is gone.
		if (BattleScene::Current() && !battle) ++battles;
		battle = BattleScene::Current();
		if (goal()) return true;
		Act();
		Run(0.2f);
		// Game time outruns the clock, so a short sleep gives the server time to answer before
		// many more turns are spent.
		if (platform.http.IsBusy() || Screen() == 0)
			std::this_thread::sleep_for(std::chrono::milliseconds(2));
	}
	return false;
}

bool Somebody::Answer() {
	const DialogWindow* window = DialogWindow::Current();
	if (!window) return false;
	if (beforeAnswer) beforeAnswer();
	if (Tap(GameText::Get("battle_skill_use"))) return true; // which one comes before it
	if (Dialog().find(GameText::Get("retreat_title")) != std::string::npos)
		return Tap(GameText::Get("pause_give_up")); // as he wanted
	if (Tap(GameText::Get("floor_resume_go_on")) || Tap(GameText::Get("pause_go_on"))) return true;
	window = DialogWindow::Current(); // he may have waited
	if (!window) return true;
	auto buttons = window->Object().GetInTree<LabelButton>();
	// The offer to go on gets no touch while any of its buttons is disabled, even if the first one
	// would take it. True still ends this turn, and Plays comes back to it.
	const bool mayNotPayYet = Dialog().starts_with(GameText::Get("continue_offer_title")) &&
							  std::ranges::any_of(buttons, &LabelButton::IsDisabled);
	const bool isResting = !buttons.empty() && buttons.front()->IsDisabled();
	if (mayNotPayYet || isResting) return true;
	std::erase_if(buttons, [](const LabelButton* button) { return button->IsDisabled(); });
	const Vec3 place = buttons.empty() ? Vec3(0) : buttons.front()->Object().Position();
	Tap(buttons.empty() ? middle : Vec2(place.x, -place.y));
	return true;
}

void Somebody::Act() {
	if (ownWay && ownWay()) return;
	if (Answer()) return;
	if (const GuidePointer* hand = GuidePointer::current.Get()) return Follow(*hand);
	if (BattleScene::Current()) return Fight();
	if (isNewcomer && Screen() != 0 && Screen() != ScreenId::TitleLogin) {
		constexpr float moment = 1.5f;
		// The hand may appear later than its screen, so a newcomer gives it 1.5 seconds in steps
		// of 0.1 before he touches anything else.
		for (float time = 0; time < moment && !GuidePointer::current; time += 0.1f) Run(0.1f);
		if (GuidePointer::current || DialogWindow::Current() || BattleScene::Current()) return;
		if (!Tap("Close")) Tap(middle);
		return;
	}
	if (Tap("Close")) return;
	switch (Screen()) {
	case 0: return;
	case ScreenId::TitleLogin:
		if (!Tap("Play with ZQ")) Tap("Play");
		return;
	case ScreenId::AreaMap: Tap("area 1"); return;
	case 10002: Tap("row/stage"); return;
	case 10003: Tap("next floor"); return;
	case 10004: Tap("row/helper"); return;
	case 10005: Tap("Start"); return;
	case ScreenId::FloorResult:
		if (!Tap("Map")) Tap(Vec2(320, 300)); // above what he has won
		return;
	default: Tap(middle);
	}
}

// Watches what the hand does, then does the same.
void Somebody::Follow(const GuidePointer& hand) {
	if (!hand.Drags()) return Tap(hand.Tip());
	const Ref<GuidePointer> watched = const_cast<GuidePointer&>(hand);
	constexpr float whole = 15;
	const auto waitWhile = [&](bool isDown, std::vector<Vec2>* way) {
		for (float time = 0; watched && watched->IsDown() == isDown && time < whole; time += frameLength) {
			if (way) way->push_back(watched->Tip());
			Run(frameLength);
		}
	};
	std::vector<Vec2> way;
	// The hand may be in the middle of a stroke when he starts to look. So that one is waited out,
	// then the lifted hand, and the next stroke is recorded from its beginning.
	waitWhile(true, nullptr);
	waitWhile(false, nullptr);
	waitWhile(true, &way);
	if (!watched || way.empty()) return;
	Press(way.front());
	Run(0.06f);
	// Takes every second point, about twice as fast as the hand. Of five points he presses 0,
	// drags over 1 and 3, and ends on 4, which the loop may skip and the line after it adds.
	for (std::size_t i = 1; i < way.size(); i += 2) {
		Drag(way[i]);
		Run(frameLength);
	}
	Drag(way.back());
	Run(frameLength);
	Release(way.back());
	Run(0.1f);
}

void Somebody::Fight() {
	const Battle* battle = FreeBattle();
	if (!battle) return Run(0.5f);
	if (IsTimeForSkills(*battle) && battle->state.phase == Phase::Running) {
		const auto& members = battle->rules.members;
		// The first member who is ready gets the touch; the question that follows is for Answer,
		// in the next turn.
		const auto ready =
			std::ranges::find_if(members, [](const auto& member) { return member->CanUseSkill(); });
		if (ready != members.end()) return Tap(MemberPlace(*battle, **ready)); // and is asked
	}
	Vec2 at{0};
	bool isDown = false;
	for (const int cell : MoveReader(*battle).Choose(random)) {
		at = BattleLayout::CellCentre(
			PuzzleGem::ColumnOf(cell), PuzzleGem::RowOf(cell), battle->board.rowCount);
		std::exchange(isDown, true) ? Drag(at) : Press(at);
		Run(0.06f);
		// Checked before the next cell, which reads the board of this battle again.
		if (!BattleScene::Current()) return; // it went on elsewhere
	}
	Release(at);
	Run(0.1f);
}
