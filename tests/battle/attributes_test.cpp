#include "game/battle/attributes/enemy_attribute.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>

namespace {

BattleSetup LimitFloor(int turnLimit, float enemyHp) {
	BattleSetup setup;
	setup.team = {Member(1)};
	setup.waves = {{Enemy(2, enemyHp, 1, 0, 99)}};
	setup.turnLimit = turnLimit;
	for (int cell = 0; cell < 30; ++cell) setup.board.push_back({cell % 2 ? 1 : 2, 1});
	return setup;
}

// A turn without any match.
void PassTurn(Play& play) {
	ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn(); }));
	for (int cell = 0; cell < 30; ++cell) play.battle->board.gems[cell]->SetFace(cell % 5 + 1, 1);
	play.Drag({0, 1});
	ASSERT_TRUE(play.WaitForPlayer());
}

} // namespace

TEST(TurnLimit, EndsAnUnfinishedFloor) {
	Play play(LimitFloor(3, 1000));
	PassTurn(play);
	PassTurn(play);
	EXPECT_EQ(play.battle->state.phase, Phase::Running);

	// A resumed battle goes on counting.
	auto setup = LimitFloor(3, 1000);
	setup.battleRecord = play.player.record;
	Play resumed(setup);
	PassTurn(resumed);
	EXPECT_TRUE(resumed.battle->state.limitReached);
	EXPECT_EQ(resumed.battle->state.phase, Phase::LimitReached);
	EXPECT_EQ(resumed.player.offer, ContinueOffer::RetreatOnly);
}

TEST(TurnLimit, SparesAFloorThatIsClearedInTheLastTurn) {
	Play play(LimitFloor(1, 1));
	ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn(); }));
	for (int cell = 0; cell < 30; ++cell)
		play.battle->board.gems[cell]->SetFace(cell < 3 ? 1 : cell % 4 + 2, 1);
	play.Drag({29, 28});
	ASSERT_TRUE(play.RunUntil([&] { return play.player.result.has_value(); }));
	EXPECT_TRUE(play.player.result->cleared);
	EXPECT_FALSE(play.battle->state.limitReached);
}

TEST(EnemyAttributes, ComeFromTheirIds) {
	Play play(LimitFloor(0, 1));
	auto& battle = *play.battle;
	for (int id = 0; id < 183; ++id) EXPECT_EQ(EnemyAttribute::Create(battle, id) == nullptr, id == 0) << id;
	EXPECT_EQ(battle.state.errorBits, 0u);
	EXPECT_EQ(EnemyAttribute::Create(battle, 183), nullptr);
	EXPECT_NE(battle.state.errorBits, 0u);
}
