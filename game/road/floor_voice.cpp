/*
 * Shows a floor's texts as dialogs, one at a time, while the battle is free for input.
 * EntranceFinished picks the key for the first or last wave, and Update counts through its
 * numbered texts until one is missing.
 */
#include "game/road/floor_voice.h"

#include "game/battle/views/board_touch.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/road/battle_scene.h"
#include "game/ui/dialogs/dialog_builder.h"

#include <fmt/format.h>

void FloorVoice::EntranceFinished() {
	const FloorPtr floor = GameServer::Player().floor;
	const BattleScene* scene = BattleScene::Current();
	if (!floor || !scene) return;
	const BattleController& rules = scene->battle->rules;
	const bool isFirst = rules.waveIndex == 1;
	// A single wave counts as the first, so its "ends" texts aren't used.
	if (!isFirst && rules.waveIndex != rules.waveCount) return;
	texts = fmt::format("floor_{}_{}", isFirst ? "says" : "ends", floor->id);
	said = 0;
}

// Not into a menu or a move.
void FloorVoice::Update() {
	const BattleScene* scene = texts.empty() ? nullptr : BattleScene::Current();
	if (!scene || !scene->battle || !scene->battle->stage.IsInputFree() || BoardTouchDispatcher::IsCovered())
		return;
	// Floor 7 starts with "floor_says_7_1"; a gap in the numbers ends the talk.
	const std::string key = fmt::format("{}_{}", texts, ++said);
	if (!TextTable::Has(key)) return texts.clear();
	DialogBuilder box(GameText::Get(GameServer::Player().floor->name), GameText::Get(key));
	box.centerMessage = true;
	DialogBuilder::Show(std::move(box));
}
