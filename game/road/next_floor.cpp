/*
 * Finds the floor that follows another and leads the player on, back into the same floor or to his
 * team. MayEnterAtOnce decides between the short way and the floor list, where Choose asks what is
 * still open. It reads the player's stage and floor, so GoTo sets both before calling it.
 */
#include "game/road/next_floor.h"

#include "game/core/game_text.h"
#include "game/net/floors.h"
#include "game/road/area_rules.h"
#include "game/road/floor_select_screen.h"
#include "game/road/support_select_screen.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "game/ui/widgets/popup_toast.h"

#include <algorithm>

namespace {

bool IsOnRoad(const Stage& stage) {
	return stage.kind == int(master::StageKind::Normal) && stage.area != GameCatalogue::eventArea;
}

// Keeps the lowest order above the current one, whatever the sequence of the map. From order 1,
// with 3 closed and 5 open, it gives 5.
StagePtr StageAfter(const Stage& stage) {
	StagePtr next;
	for (const auto& [id, other] : GameServer::Catalogue().areas[stage.area].stages) {
		const bool isLater = other->order > stage.order && (!next || other->order < next->order);
		if (isLater && other->IsOpen() && IsOnRoad(*other)) next = other;
	}
	return next;
}

} // namespace

FloorPtr NextFloor::After(const Floor& floor) {
	const StagePtr stage = floor.GetStage();
	if (!stage) return {};
	// The first slot above this one, so slots may have gaps. If that floor is locked the answer is
	// null; no later one is tried.
	auto next = stage->floors.upper_bound(floor.slot);
	if (next == stage->floors.end()) {
		const StagePtr later = IsOnRoad(*stage) ? StageAfter(*stage) : nullptr;
		if (!later || later->floors.empty()) return {};
		next = later->floors.begin();
	}
	return next->second->IsLocked() ? nullptr : next->second;
}

bool NextFloor::MayEnterAtOnce() {
	const PlayerState& player = GameServer::Player();
	if (!player.floor || !player.stage || !player.stage->IsOpen()) return false;
	const CardCollection& box = player.profile->cards;
	return player.floor->itemsNeeded == 0 && box.limit - box.Count() >= player.floor->boxesNeeded &&
		   player.profile->StaminaNow() >= player.FloorCost(*player.floor);
}

void NextFloor::GoTo(const Floor& floor) {
	PlayerState& player = GameServer::Player();
	const StagePtr before = player.stage;
	player.SetStage(floor.stage);
	// TellOnce comes last, so it isn't called for an unchanged or already seen stage.
	if (player.stage && player.stage != before && !player.stage->seen && AreaRules::TellOnce(*player.stage))
		HeaderBanner::Show("star", GameText::Format("new_stage_reached", {{"name", player.stage->Name()}}));
	player.SetFloor(floor.id);
	MayEnterAtOnce() ? SupportSelectScreen::Open() : FloorSelectScreen::Open(player.floor);
}

// Who would rather take another helper finds them, also after a restart.
static void AskForHelpers(Fn then) {
	const auto ask = [floor = GameServer::Player().floor->id](auto done, auto failed) {
		GameServer::GetFloorHelpers(floor, std::move(done), std::move(failed));
	};
	// Serves for success and failure alike and ignores what it is given, so a failed request
	// doesn't hold him up.
	const auto goOn = [then = std::move(then)](auto...) { then(); };
	SendAwaited(ask, goOn, goOn);
}

// With the same team and helper.
void NextFloor::TryAgain() {
	if (!MayEnterAtOnce()) return FloorSelectScreen::Open(GameServer::Player().floor);
	AskForHelpers([] { ScreenManager::ChangeScreen(ScreenId::TeamConfirm); });
}

// If a question is still open the team screen comes without new helpers and without TeamConfirm as
// the place he came from.
void NextFloor::ChangeTeam() {
	if (!MayEnterAtOnce()) return ScreenManager::ChangeScreen(ScreenId::Team);
	AskForHelpers([] {
		ScreenManager::ComeFrom(ScreenId::TeamConfirm);
		ScreenManager::ChangeScreen(ScreenId::Team);
	});
}
