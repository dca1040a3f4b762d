/*
 * Registers the prefabs of a battle and builds the root one, "battle/view". BuildView puts the
 * screen, the cameras and the touch dispatcher on one root, then spawns the three parts and lists
 * them in the screen, which passes events on in that order.
 */
#include "game/battle/views/battle_prefabs.h"

#include "engine/engine.h"
#include "game/battle/board/board_prefabs.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_screen.h"
#include "game/battle/views/board_touch.h"
#include "game/battle/views/stage/stage_prefabs.h"
#include "game/battle/views/team/team_prefabs.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/press_effect.h"

// The handlers keep references to the view and the face, so both must live as long as the button.
// `menuAsked` is looked up at the tap and may be set after building.
static void AddPauseButton(GameObject& root, const BattleView& view) {
	Sprite& face = AddSprite(
		root, "battle/sprites", "pause", 576, BattleLayout::headerHeight / 2, BattleDepth::header - 50);
	// The dispatcher finds buttons through the colliders its ray hits, so the button needs one on
	// the same object.
	face.Object().Add<BoxCollider>();
	auto& button = face.Object().Add<BoardButton>();
	button.pressed = [&face] { PressEffect::Press(face.Object()); };
	button.released = [&face] { PressEffect::Release(face.Object()); };
	button.tapped = [&view] {
		SoundManager::Se().Play(SoundId::Confirm);
		if (view.menuAsked) view.menuAsked();
	};
}

static void BuildView(GameObject& root) {
	root.SetLayer(Layer::Board);
	auto& screen = root.Add<BattleScreen>();
	screen.cameras = BattleCameras::Build(root);
	root.Add<BoardTouchDispatcher>().camera = screen.cameras->board;
	AddPauseButton(root, screen);
	for (const char* part : {"battle/stage", "battle/team", "battle/board"}) {
		screen.parts.push_back(Prefab(part).Spawn<BattleView>(root));
		// A part gets its cameras after Spawn has returned; its own builder cannot use them yet.
		screen.parts.back()->cameras = screen.cameras;
	}
}

void RegisterBattlePrefabs() {
	Prefab::Register("battle/view", BuildView);
	RegisterStagePrefabs();
	RegisterTeamPrefabs();
	RegisterBoardPrefabs();
}
