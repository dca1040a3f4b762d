/*
 * Leads out of a battle, won or lost, to the next screen. Both ways first change to screen 140001
 * and pass on what follows: Claim reports a win and shows the result, GiveUp reports a loss and
 * picks where to go.
 */
#include "game/road/scene_exit.h"

#include "game/net/cards.h"
#include "game/net/floors.h"
#include "game/net/progress_step.h"
#include "game/road/next_floor.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/requests.h"

namespace {

void Claim(const std::string& figures) {
	const auto show = [] { ScreenManager::ChangeScreen(ScreenId::FloorResult); };
	// A clear that the server could not take is kept, and sent again before anything else counts.
	const auto clear = [figures](auto done, auto failed) {
		GameServer::ClearFloor(figures, std::move(done), std::move(failed));
	};
	SendAwaited(clear, show, [](int code) {
		// A refused win shows no result, so the team cards are reset here before the player is
		// told and sent home.
		GameServer::ResetTeamCards();
		TellRefusal(code, "floor_run_lost", [] { GameMain::GoHome(); });
	});
}

void GiveUp() {
	const auto leave = [](auto...) {
		// Read and cleared in one step, so that a later loss does not follow the same wish. An id
		// unknown to ScreenManager leads to the area map.
		const int next = std::exchange(GameServer::Player().nextScreenId, 0);
		GameServer::Player().returnAction = {};
		if (next == ScreenId::TeamConfirm) return NextFloor::TryAgain();
		if (next == ScreenId::Team) return NextFloor::ChangeTeam();
		ScreenManager::ChangeScreen(ScreenManager::IsKnown(next) ? next : ScreenId::AreaMap);
	};
	// The same function serves success and failure, so a refused report does not hold the player
	// back.
	SendAwaited(GameServer::FloorFail, leave, leave);
}

} // namespace

void SceneExit::ReturnFromBattle(const std::string& figures) {
	// In this step the player goes straight home: Claim is not called and the figures are dropped.
	if (ProgressStep::IsActive() && ProgressStep::Get() == ProgressStep::homecoming) {
		ProgressStep::Advance();
		return GameMain::GoHome();
	}
	ScreenManager::ChangeScreenTo140001([figures] { Claim(figures); });
}

void SceneExit::LeaveBattleAlternative() { ScreenManager::ChangeScreenTo140001(GiveUp); }
