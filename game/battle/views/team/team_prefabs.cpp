/*
 * Puts together the team's side of a battle: TeamView sits on the root and gets its row, gauge,
 * combos and signs here, while the members' icons follow in TeamView::Build, once there is a
 * battle.
 */
#include "game/battle/views/team/team_prefabs.h"

#include "engine/engine.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/team/combo_view.h"
#include "game/battle/views/team/sign_row.h"
#include "game/battle/views/team/team_gauge.h"
#include "game/battle/views/team/team_view.h"
#include "game/ui/ui_parts.h"

static void BuildTeam(GameObject& root) {
	using namespace BattleLayout;
	auto& view = root.Add<TeamView>();

	constexpr float shelfTop = memberTop - 4; // below the enemies' gauges
	view.row = AddPart(root, "row", 0, 0, BattleDepth::team);
	auto& shelf = AddPart(*view.row, "shelf", 0, shelfTop).Add<SlicedSprite>();
	shelf.Show(Engine::Get().resources.Load<Atlas>("battle/sprites"), "shelf");
	shelf.anchor = Anchor::UpperLeft;
	// The height follows from the layout, so the shelf always ends where the board begins.
	shelf.size = {screenSize.x, boardTop - shelfTop};
	for (int column = 0; column < 6; ++column) AddFrame(*view.row, "cell", MemberColumns(column), -1);

	view.gauge = TeamGauge::Create(root);
	view.combos = AddPart(root, "combos", 0, 0, BattleDepth::labels).Add<ComboView>();
	view.signs = SignRow::Create(root);
}

// This has to run before the prefab is spawned by its name.
void RegisterTeamPrefabs() { Prefab::Register("battle/team", BuildTeam); }
