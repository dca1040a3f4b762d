/*
 * Plays the game with random touches and checks that it never gets stuck. A round lets the player
 * get somewhere by himself, then touches blindly while the server drops or loses some requests,
 * and at last clears the faults and demands that the map be reached within a few sensible touches.
 * The number of the test seeds both the hand and the faults, and the notes tell in a failure what
 * was touched.
 */
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <optional>

// A hand that reads nothing touches whatever there is, while answers get lost and the game is killed.

namespace {

constexpr int touchesEach = 1000, most = 10; // the longest way home

// More of them: TOUCHES=100000 test_road --gtest_filter='*AHand*'
int Hands() {
	const char* wanted = std::getenv("TOUCHES");
	// 100000 touches make 100 hands. Less than a thousand, or no number at all, still gives one;
	// without the variable there are three.
	return wanted ? std::max(1, std::atoi(wanted) / touchesEach) : 3;
}

// Nobody's browser is to open.
const bool hasNoBrowser = [] {
	for (const char* name : {"XDG_DATA_HOME", "XDG_DATA_DIRS", "XDG_CONFIG_HOME", "XDG_CONFIG_DIRS"})
		setenv(name, "/nonexistent", true);
	return true;
}();

class AHand : public testing::TestWithParam<int> {
protected:
	AHand() : random(GetParam() + 1), server(GetParam() % 3 == 2) { // every third begins with the lessons
		server->faults.Seed(GetParam());
		Start();
	}

	// The folder and the server stay, so the new run finds what the last one stored.
	void Start() {
		player.reset();
		player.emplace(data.path, server->Address());
		player->isNewcomer = server.settings.newPlayers;
		notes.push_back("start");
	}

	// Whatever it comes to think of.
	void Touch() {
		// Out of 100 touches about 4 go back, 6 are held, 12 are drags and the rest taps, of which
		// the 23 below 45 are double.
		const int what = random.Range(0, 100);
		const Vec2 at = random.Value() < 0.6f ? SomeButton() : Anywhere();
		notes.push_back(fmt::format("{} {:.0f},{:.0f}", what, at.x, at.y));
		if (what < 4) {
			player->Back();
		} else if (what < 10) {
			player->Press(at);
			player->Run(0.7f);
			player->Release(at);
		} else if (what < 22) {
			player->Press(at);
			for (int i = 0; i < 5; ++i) {
				player->Run(0.06f);
				player->Drag(Anywhere());
			}
			player->Release(Anywhere());
		} else {
			player->Tap(at);
			if (what < 45) player->Tap(at);
		}
		// Four pauses in five are below 0.3 seconds, so that many touches fall into the change
		// from one screen to the next.
		player->Run(random.Range(0, 5) == 0 ? random.Range(0.5f, 2.5f) : random.Range(0.0f, 0.3f));
		ExpectSomethingToSee();
	}

	Vec2 Anywhere() { return {random.Range(1.0f, screenSize.x), random.Range(1.0f, screenSize.y)}; }
	Vec2 SomeButton() {
		std::vector<Vec2> places;
		// In the world y runs downwards from 0 to minus the height of the screen, while touches
		// count it positive, hence the changed sign.
		for (const BoxCollider* box : player->engine.world.colliders) {
			const Vec3 middle = box->WorldBounds().centre;
			const bool isInView =
				middle.x > 0 && middle.x < screenSize.x && middle.y < 0 && middle.y > -screenSize.y;
			if (isInView && box->Object().IsActiveInTree() && box->Object().Get<TapButton>())
				places.push_back({middle.x, -middle.y});
		}
		return places.empty() ? Anywhere() : places[random.Range(0, int(places.size()))];
	}

	// A battle that is covered shows by what.
	void ExpectSomethingToSee() {
		const auto isBlind = [] {
			const bool isCovered = ScreenManager::IsModal() || ScreenShade::IsShown();
			return BattleScene::Current() && isCovered &&
				   (UiCamera::IsShadeShown() || !UiCamera::GetCamera()->IsEnabled() ||
					   (!ScreenManager::IsModal() && !ScreenManager::CurrentScreen()));
		};
		// A change of screens may hide things for a moment, so two seconds are granted before it
		// counts as a failure.
		for (int i = 0; i < 20 && isBlind(); ++i) player->Run(0.1f);
		ASSERT_FALSE(isBlind()) << "a battle behind something that nobody sees" << Story();
	}

	// Until something waits for him.
	bool Settle() {
		return player->Until([this] {
			if (player->engine.platform.http.IsBusy()) return false;
			if (!player->Dialog().empty()) return true;
			if (DialogWindow::IsWaiting()) return false;
			if (player->Screen() == 0) return player->FreeBattle() != nullptr && !ScreenShade::IsShown();
			return ScreenManager::CurrentPhase() == ScreenManager::Phase::Idle;
		});
	}

	bool IsHome() {
		return player->Screen() == ScreenId::AreaMap && player->Dialog().empty() && !ScreenManager::IsModal();
	}

	// Reads what stands there, and wants home.
	void TouchTheWayHome() {
		const std::string question = player->Dialog();
		const auto isAsked = [&](const char* title) {
			// A title counts only with the line break behind it, so one that merely begins like
			// another isn't taken for it.
			return question.starts_with(GameText::Get(title) + "\n");
		};
		notes.push_back(
			fmt::format("home from {} {}", player->Screen(), question.substr(0, question.find('\n'))));
		const auto press = [this](const char* text) { return player->Tap(GameText::Get(text)); };
		const int screen = player->Screen();
		// These are the questions where "yes" leads on towards home. Elsewhere he retries, or goes
		// back if there is nothing to retry.
		const bool isSure = isAsked("team_unsaved_title") || isAsked("lesson_leave_title") ||
							isAsked("lesson_leave_first_title") ||
							(screen == ScreenId::NameEntry && !isAsked("leave_confirm_title"));
		if (!question.empty()) {
			const bool isLeft =
				((isAsked("floor_resume_title") || isAsked("retreat_title")) && press("pause_give_up")) ||
				(isAsked("team_edited_title") && press("team_discard"));
			if (!isLeft && !(isSure && press("button_yes")) && !press("button_retry")) player->Back();
		} else if (screen == ScreenId::Pause) {
			press("pause_give_up");
		} else if (screen == ScreenId::TitleLogin) {
			if (!press("login_play")) player->Tap(Vec2(320, 700));
		} else if (screen == ScreenId::NameEntry) {
			press("button_ok");
		} else if (screen == ScreenId::StarterChoice) {
			player->Tap("starter");
		} else if (screen == ScreenId::StarterConfirm) {
			press("starter_take");
		} else if (ScreenManager::IsModal() || !UiCamera::IsHeaderShown() || screen == triedFrom ||
				   !player->Tap("menu 1")) {
			player->Back(); // a lesson may lie over the menu
		}
		triedFrom = screen;
		player->Run(0.5f);
	}

	void GoHome() {
		server->faults.Clear();
		const std::size_t start = notes.size();
		for (int touches = 0;; ++touches) {
			ASSERT_TRUE(Settle()) << "nothing reacts" << Story();
			if (IsHome()) return;
			// Ten touches are allowed, for being home is checked before the count.
			ASSERT_LT(touches, most) << "home is far" << Story(notes.size() - start + 20);
			TouchTheWayHome();
		}
	}

	std::string Story(std::size_t count = 40) const {
		std::string story = fmt::format(
			"\non {} phase {}: {}\n", player->Screen(), int(ScreenManager::CurrentPhase()), player->Dialog());
		for (std::size_t i = notes.size() - std::min(count, notes.size()); i < notes.size(); ++i)
			story += notes[i] + "; ";
		return story;
	}

	Random random;
	TestServer server;
	TemporaryFolder data;
	int triedFrom = -1; // where the last touch was to lead home from
	std::optional<Somebody> player;
	std::vector<std::string> notes;
};

} // namespace

TEST_P(AHand, IsNeverFarFromHome) {
	GoHome();
	// The count rises in the inner loop, touch by touch, since the rounds differ in length.
	for (int touches = 0; touches < touchesEach && !HasFatalFailure();) {
		constexpr int often = 1'000'000;
		// The high number of times keeps the faults from running out; they last until GoHome()
		// clears them.
		server->faults.Add({.kind = Fault::Drop, .times = often, .percent = 5});
		server->faults.Add({.kind = Fault::Lose, .times = often, .percent = 5});
		// Somewhere on the way to a victory.
		int steps = random.Range(0, 15);
		// The condition counts down at each call and so stops him after a random number of steps.
		player->Plays([&] { return steps-- <= 0; });
		for (int left = random.Range(10, 60); left > 0 && !HasFatalFailure(); --left, ++touches) Touch();
		// A failed ASSERT leaves just the function it stands in, so the test has to look for
		// itself.
		if (HasFatalFailure()) return;
		if (random.Range(0, 4) == 0) Start();
		GoHome();
	}
}

INSTANTIATE_TEST_SUITE_P(Road, AHand, testing::Range(0, Hands()));
