/*
 * Lists the stages of the chosen area and leads into the one that is tapped. Prepare gathers and
 * sorts them, makes a row of each and remembers at most one stage that is news to the player.
 * OnShown then tells of it, or else may warn the weak of the last area, so that the two notices
 * never come together. A tap ends in Enter, which either explains why a stage is closed or stores
 * the choice and changes the screen.
 */
#include "game/road/floor_list_screen.h"

#include "game/core/prefs_store.h"
#include "game/net/game_server.h"
#include "game/road/area_rules.h"
#include "game/road/floor_select_screen.h"
#include "game/road/road_rows.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

// The last area is no place for the weak. Each is told once.
void WarnOfLastArea() {
	constexpr int lastArea = 7, fittingLevel = 50;
	// The user's id is part of the key, so another account on the same device is warned for
	// itself.
	const std::string told = fmt::format("told_last_area_{}", GameServer::UserId());
	const PlayerState& player = GameServer::Player();
	if (player.area != lastArea || player.profile->level >= fittingLevel || PrefsStore::GetBool(told, false))
		return;
	PrefsStore::SetBool(told, true);
	DialogBuilder::Show(DialogPresets::Notice("last_area", {}, {{"level", fittingLevel}}));
}

// Those that are open; on the road also what still lies ahead.
std::vector<StagePtr> StagesInOrder(const PlayerState& player) {
	const GameCatalogue& catalogue = GameServer::Catalogue();
	const bool isEvent = player.area == GameCatalogue::eventArea;
	const auto& all =
		isEvent && player.eventZone ? player.eventZone->openStages : catalogue.areas[*player.area].stages;
	const auto isHidden = [](const master::Stage& stage) {
		return stage.kind == int(master::StageKind::Hidden);
	};
	std::vector<StagePtr> stages;
	for (const auto& [id, stage] : all)
		if (stage->IsOpen() && !isHidden(*stage)) stages.push_back(stage);
	// Closed stages are known only from the catalogue's plain data, so each gets a Stage made for
	// this list. Whatever stands in "all" is passed over, or it would be listed twice.
	for (const auto& [id, stage] : catalogue.allStages)
		if (!isEvent && stage.area == player.area && !isHidden(stage) && !all.contains(id))
			stages.push_back(std::make_shared<Stage>(Stage{stage}));
	// False sorts before true, so open stages come first and "order" decides within each half: an
	// open one of order 5 stands above a closed one of order 2.
	std::ranges::stable_sort(
		stages, {}, [](const StagePtr& stage) { return std::pair(!stage->IsOpen(), stage->order); });
	return stages;
}

void Enter(const Stage& stage) {
	if (!stage.IsOpen()) {
		SoundManager::Se().Play(SoundId::Refused);
		DialogBuilder notice = DialogPresets::Notice("stage_closed", {}, {{"name", stage.Name()}});
		const std::string way = stage.name + "_way"; // to those that lie beside the road
		if (TextTable::Has(way)) notice.SetMessage(GameText::Get(way));
		return DialogBuilder::Show(std::move(notice));
	}
	SoundManager::Se().Play(SoundId::Confirm);
	GameServer::Player().SetStage(stage.id);
	// The floor list of another stage may have been left scrolled down; this one begins at its
	// top.
	ListPlaces::Of(ScreenId::FloorSelect) = 0;
	ScreenManager::ChangeScreen(ScreenId::FloorSelect);
}

} // namespace

bool FloorListScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	if (!player.area) {
		GameMain::GoHome();
		return true;
	}
	if (CardBox::SendIfNeeded(screenId)) return true;

	const bool isEvent = player.area == GameCatalogue::eventArea && player.eventZone;
	backScreen = player.area == GameCatalogue::eventArea ? ScreenId::AreaCarousel : ScreenId::AreaMap;
	titleKey =
		isEvent ? player.eventZone->Name() : AreaRules::Name(GameServer::Catalogue().areas[*player.area]);
	const std::vector<StagePtr> stages = StagesInOrder(player);
	if (!stages.empty()) AddBackground(Object(), stages.front()->scene);
	std::vector<RowPointer> rows;
	for (const StagePtr& stage : stages) {
		auto row = std::make_shared<StageRecord>();
		row->stage = stage;
		row->onTap = [stage] { Enter(*stage); };
		rows.push_back(std::move(row));
		// The first one of all was never closed, and "Next floor" leads into others before this list.
		const bool isKnown = GameServer::Catalogue().stages.size() == 1 || stage == player.stage;
		// The order matters: once newStage is set, TellOnce is no longer called for the rows that
		// follow, while for a known stage it is still called before isKnown rules the notice out.
		if (!isEvent && stage->IsOpen() && !stage->seen && !newStage && AreaRules::TellOnce(*stage) &&
			!isKnown)
			newStage = stage;
	}
	BuildListInPlace(std::move(rows));
	return MenuListScreen::Prepare();
}

void FloorListScreen::OnShown() {
	// The exchange empties newStage, so showing the screen again doesn't repeat the notice.
	if (const StagePtr stage = std::exchange(newStage, {}))
		DialogBuilder::Show(DialogPresets::Notice("new_stage", {}, {{"name", stage->Name()}}));
	else
		WarnOfLastArea();
}

void BuildFloorListScreen(GameObject& root) {
	auto& screen = root.Add<FloorListScreen>();
	screen.rowPrefab = "row/stage";
	screen.SetListRect(15, 190, 625, 640);
}
