/*
 * Checks that the stage above the board shows the enemies, their signs, numbers and drops as the
 * rules have them, and that the rules don't wait for it. Small builders make the floors: Unit
 * gives one enemy, FloorOf puts waves of them on the trial floor. Many tests then act on the rules
 * directly, with TakeHit, Defeat or ChangeTeamHp, let frames run, and look at the views found in
 * the tree. ExpectRowAsInRules is the shared comparison of the whole row. The tests that take
 * pictures go through a battle in order, each step relying on where the one before left it.
 */
#include "game/battle/board/cell_marks.h"
#include "game/battle/skills/enemy_effects.h"
#include "game/battle/views/count_labels.h"
#include "game/battle/views/gauge_bar.h"
#include "game/battle/views/member_place.h"
#include "game/battle/views/stage/drop_token.h"
#include "game/battle/views/stage/enemy_view.h"
#include "game/battle/views/stage/stage_header.h"
#include "game/battle/views/stage/stage_view.h"
#include "game/battle/views/stage/unit_info_popup.h"
#include "game/battle/views/stage/wish_ring.h"
#include "game/battle/views/stage/wish_view.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/scenery.h"
#include "tests/battle/battle_play.h"
#include "tests/views/view_stage.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

// An enemy with 60 coins and a card of its own monster as the drop, which the tests of counters
// and tokens count on: one defeat gives one token and 60 coins.
EnemyUnit Unit(int monster, int element, Vec2 size, float hp = 300) {
	EnemyUnit unit = Enemy(element, hp, 60, 0, 3);
	unit.monsterId = monster;
	unit.width = size.x;
	unit.height = size.y;
	unit.coins = 60;
	unit.drop = {Drop::Card, monster, 1};
	return unit;
}

BattleSetup FloorOf(std::vector<std::vector<EnemyUnit>> waves) {
	BattleSetup setup = TrialFloor();
	setup.waves = std::move(waves);
	return setup;
}

std::vector<EnemyView*> Row(ViewStage& stage) { return stage.trial->view->Object().GetInTree<EnemyView>(); }

Vec2 PlaceOf(const EnemyView& view) {
	const Vec3 place = view.Object().Position();
	// Gives a place to touch: y is turned round, as touches count it downwards, and lifted from
	// the feet to the middle. An enemy at y = -400 with a middle of 50 is touched at 350.
	return {place.x, -place.y - view.Middle()};
}

// Parts with this picture.
int Count(const Component& view, const char* picture) {
	return int(std::ranges::count(view.Object().Children(), picture, &GameObject::Name));
}

void Defeat(EnemyInstance& enemy) {
	// The hit takes the hit points and Defeat lets the enemy fall at once, without waiting for the
	// battle to get to it.
	enemy.TakeHit({.amount = 100'000, .element = 3});
	enemy.Defeat();
}

void ExpectRowAsInRules(ViewStage& stage) {
	const auto& rules = stage.Rules().rules;
	const auto row = Row(stage);
	ASSERT_EQ(row.size(), rules.enemies.size());
	for (std::size_t i = 0; i < row.size(); ++i) {
		const EnemyInstance& enemy = *rules.enemies[i];
		SCOPED_TRACE(fmt::format("wave {} enemy {}", rules.waveIndex, i));
		ASSERT_EQ(&row[i]->Enemy(), &enemy);
		const GaugeBar& gauge = *row[i]->gauge;
		EXPECT_NEAR(gauge.bar->size.x / gauge.frame->size.x, enemy.stats.HpRatio(), 0.1f);
		EXPECT_EQ(row[i]->turnsLabel->Text(), std::to_string(enemy.stats.turnsToAttack));
		EXPECT_EQ(bool(row[i]->danger), enemy.danger != Danger::None);
		EXPECT_EQ(bool(row[i]->pick), &enemy == rules.targetEnemy);
		// The first slots are on, one for each status. With five statuses on four slots k < 5
		// holds for all four, and the fifth is simply not shown.
		for (std::size_t k = 0; k < row[i]->slots.size(); ++k) {
			EXPECT_EQ(row[i]->slots[k].icon->Object().IsActive(), k < enemy.statuses.size());
		}
	}
}

} // namespace

TEST(Stage, ShowsTheEnemiesAsTheyAre) {
	ViewStage stage(TrialFloor(), Display::None);
	Battle& battle = stage.Rules();
	const auto isOver = [&] { return battle.state.phase != Phase::Running; };
	for (int turn = 0; turn < 30 && !isOver(); ++turn) {
		ASSERT_TRUE(stage.RunUntil([&] { return isOver() || battle.stage.IsInputFree(); }));
		if (turn == 1) {
			for (int kind = 1; kind <= 5; ++kind) { // one more than there is room for
				const auto status = std::make_shared<StoredDamageStatus>(battle, Numbers{3, 0.5});
				status->kind = kind;
				battle.rules.enemies[0]->AddStatus(status);
			}
		}
		if (isOver()) break;
		stage.Run(0.5f);
		ExpectRowAsInRules(stage);
		stage.MoveWell();
	}
	// Makes sure that the comparison had the chance to see a change of wave.
	EXPECT_GT(battle.rules.waveIndex, 1);
}

TEST(Stage, ShowsAResumedWaveAtOnce) {
	const BattleSetup floor =
		FloorOf({{Unit(16, 1, {1.4f, 1.2f}), Unit(18, 2, {1.4f, 1.2f}), Unit(20, 3, {1.4f, 1.2f})}});
	Play play(floor);
	play.WaitForPlayer();
	auto& enemies = play.battle->rules.enemies;
	enemies[0]->TakeHit({.amount = 120, .element = Element::none});
	Defeat(*enemies[1]);
	play.battle->rules.PressEnemy(*enemies[2]);
	// The fall is over when the snapshot is written, so the resumed row has two enemies and the
	// fallen one's drop lies on the ground.
	play.Run(2);
	play.battle->state.WriteSnapshotNow();

	BattleSetup resumed = floor;
	resumed.battleRecord = play.player.record;
	ViewStage stage(resumed, Display::None);
	ASSERT_EQ(stage.Rules().rules.enemies.size(), 2u);
	// Nothing has been run since the stage was made: gauges, target and turns have to be right
	// from the start.
	ExpectRowAsInRules(stage);
	EXPECT_GT(PlaceOf(*Row(stage)[1]).x, 400) << "the gap stays";
	stage.Run(0.5f);
	const auto drops = stage.trial->view->Object().GetInTree<DropToken>();
	ASSERT_EQ(drops.size(), 1u);
	EXPECT_NEAR(drops[0]->Object().Position().x, 320, 1);
}

TEST(Stage, TapPicksTheTargetAndAHeldFingerAsksWhoItIs) {
	ViewStage stage(TrialFloor(), Display::None);
	const auto& rules = stage.Rules().rules;
	stage.WaitForTurn();
	const Vec2 first = PlaceOf(*Row(stage)[0]), second = PlaceOf(*Row(stage)[1]);
	const auto expectPicked = [&](const EnemyInstance* enemy) {
		EXPECT_EQ(rules.targetEnemy, enemy);
		ExpectRowAsInRules(stage);
	};
	stage.Tap(first);
	expectPicked(rules.enemies[0]);
	stage.Tap(second);
	expectPicked(rules.enemies[1]);
	stage.Tap(second); // a double click picks it
	expectPicked(rules.enemies[1]);
	// After half a second the tap no longer counts as part of the double click, so it takes the
	// target away.
	stage.Run(0.5f);
	stage.Tap(second);
	expectPicked(nullptr);

	stage.Press(first);
	stage.Run(0.7f);
	EXPECT_TRUE(stage.Find<UnitInfoPopup>().IsOpen());
	stage.Release(first);
	stage.Run(1.5f);
	EXPECT_FALSE(stage.Find<UnitInfoPopup>().IsOpen());
	expectPicked(nullptr);

	// Once more, but this time the popup is still open when another place is touched. That touch
	// closes it and must not reach the member under it as well.
	stage.Press(first);
	stage.Run(0.7f);
	stage.Release(first);
	stage.Run(0.1f);
	stage.Tap(MemberPlace(stage.Rules(), *rules.members[1]));
	EXPECT_FALSE(stage.Find<UnitInfoPopup>().IsOpen()) << "whoever touches it has read it";
	stage.Run(0.5f);
	EXPECT_FALSE(DialogWindow::Current()) << "and means nobody below it";

	stage.Rules().stage.LockInput(); // the next one may be chosen while gems burst
	stage.Tap(first);
	expectPicked(rules.enemies[0]);
}

TEST(Stage, TellsWhatAnEnemyAsksFor) {
	constexpr int bothElements = 76; // 4 and 5
	BattleSetup floor = FloorOf({{Unit(16, 1, {1.4f, 1.2f}, 1e9f)}});
	floor.waves[0][0].attributeId = bothElements;
	// Fills each row with one element, from 1 in cells 0 to 5 up to 5 in cells 24 to 29. A move
	// from 0 to 1 swaps two equal gems, so the rows stay and burst, among them 4 and 5.
	for (int cell = 0; cell < 30; ++cell) floor.board.push_back({1 + cell / 6, 1});
	ViewStage stage(floor, Display::None);
	stage.WaitForTurn();
	stage.Run(0.4f);
	auto& wish = stage.Find<WishView>();
	const auto expect = [&](int gems, int lights, int met) {
		EXPECT_EQ(Count(*wish.ring, "gem_4") + Count(*wish.ring, "gem_5"), gems);
		EXPECT_EQ(Count(*wish.ring, "pip"), lights);
		EXPECT_EQ(Count(wish, "met"), met);
	};
	expect(2, 0, 0);
	stage.Move({0, 1});
	// Both elements are met: the two gems give way to two lit pips and the mark. The hit then
	// clears the ring, and the next turn asks anew.
	EXPECT_TRUE(stage.RunUntil([&] { return Count(wish, "met") == 1; }));
	expect(0, 2, 1);
	EXPECT_TRUE(stage.RunUntil([&] { return wish.ring->Count() == 0; })) << "a hit breaks it";
	stage.WaitForTurn();
	stage.Run(0.4f);
	expect(2, 0, 0);
}

TEST(Stage, ShowsWhenAMoveWentPastWhatAnEnemyAsksFor) {
	ViewStage stage(FloorOf({{Unit(16, 1, {1.4f, 1.2f})}}), Display::None);
	stage.WaitForTurn();
	auto& wish = stage.Find<WishView>();
	using enum EnemyDemand::Measure;
	using enum EnemyDemand::State;
	// Exactly lights the combos made: 1 of 4 gives 1 lit and 3 open. AtMost lights those still to
	// spare: 3 allowed and 1 made give 2 lit and 1 open. The two missed cases expect all pips lit
	// and none open.
	const struct {
		EnemyDemand demand;
		int lights, open;
		bool isMissed;
	} cases[] = {
		{{.combos = 4, .measure = Exactly, .combosMade = 1}, 1, 3, false},
		{{.combos = 4, .measure = Exactly, .combosMade = 5, .state = Missed}, 4, 0, true},
		{{.combos = 3, .measure = AtMost, .combosMade = 1}, 2, 1, false},
		{{.combos = 3, .measure = AtMost, .combosMade = 4, .state = Missed}, 3, 0, true},
	};
	for (const auto& [demand, lights, open, isMissed] : cases) {
		wish.Show(demand, {}, 67);
		stage.Run(0.4f);
		// The plate is found as the last child, so a part added after it would break this lookup,
		// here and in the tests further down.
		const auto* plate = wish.Object().Children().back()->Get<SlicedSprite>();
		EXPECT_NEAR(plate->WorldBounds().centre.x, wish.Object().Position().x, 0.1f);
		EXPECT_EQ(Count(*wish.ring, "pip"), lights);
		EXPECT_EQ(Count(*wish.ring, "pip_open"), open);
		EXPECT_EQ(Count(wish, "missed"), isMissed);
	}
}

TEST(Stage, SumsUpTheHitsOfAVolley) {
	ViewStage stage(FloorOf({{Unit(16, 1, {1.4f, 1.2f}, 10'000)}}), Display::None);
	stage.WaitForTurn();
	auto& rules = stage.Rules().rules;
	EnemyInstance& enemy = *rules.enemies[0];
	const float before = enemy.stats.hp;
	// Five hits 0.15 seconds apart have to end in one label. It is compared with the hit points
	// really lost, not with 5 * 100, as a hit may be changed on its way.
	for (int i = 0; i < 5; ++i) {
		enemy.TakeHit({.amount = 100, .attacker = rules.members[0].get(), .kind = skillHit});
		stage.Run(0.15f);
	}
	stage.Run(0.5f);
	const auto sums = stage.Find<EnemyView>().Object().GetInTree<RisingCountLabel>();
	ASSERT_EQ(sums.size(), 1u);
	EXPECT_EQ(sums[0]->digits->Text(), std::to_string(int(before - enemy.stats.hp)));
}

TEST(Stage, ShowsShieldsOnlyWhileTheyHold) {
	constexpr int shining = 1, beating = 19, own = 70; // whose hits come through
	for (const int attribute : {shining, beating, own}) {
		SCOPED_TRACE(attribute);
		BattleSetup floor = FloorOf({{Unit(16, 1, {1.4f, 1.2f}, 1e9f)}});
		floor.waves[0][0].attributeId = attribute;
		for (int cell = 0; cell < 30; ++cell) floor.board.push_back({1 + cell / 6, 2});
		ViewStage stage(floor, Display::None);
		const auto isCovered = [&] {
			const auto parts = stage.trial->view->Object().GetInTree<GameObject>();
			return std::ranges::count(parts, "bubble", &GameObject::Name) > 0;
		};
		stage.WaitForTurn();
		stage.Run(0.4f);
		EXPECT_TRUE(isCovered());
		stage.Move({0, 1});
		// The bubble may go at any moment of the turn, but must be back when the player's next
		// turn comes.
		EXPECT_TRUE(stage.RunUntil([&] { return !isCovered(); }));
		stage.WaitForTurn();
		stage.Run(0.1f);
		EXPECT_TRUE(isCovered());
	}
}

TEST(Stage, KeepsNeighboursNumbersApart) {
	constexpr float gap = 8;
	ViewStage stage(FloorOf({std::vector<EnemyUnit>(7, Unit(16, 1, {1.2f, 1.1f}, 1e9f))}), Display::None);
	stage.WaitForTurn();
	// Two hits of different elements on seven enemies make the 14 numbers expected below.
	for (int hit = 0; hit < 2; ++hit) {
		for (EnemyInstance* enemy : stage.Rules().rules.enemies)
			enemy->TakeHit({.amount = 234'567, .element = 1 + hit});
	}
	stage.Run(0.9f);
	std::vector<Bounds> numbers;
	for (const auto* number : stage.trial->view->Object().GetInTree<DamageCounter>())
		if (number->Object().IsActiveInTree()) numbers.push_back(number->digits->WorldBounds());
	ASSERT_EQ(numbers.size(), 14u);
	for (std::size_t i = 0; i < numbers.size(); ++i)
		for (std::size_t k = 0; k < i; ++k) {
			// The free space on each axis: centres 90 apart and widths of 50 and 30 leave 90 - 40
			// = 50. Two boxes are apart if one of the axes is above zero, hence the max below.
			const Vec2 apart = glm::abs(Vec2(numbers[i].centre - numbers[k].centre)) -
							   Vec2(numbers[i].size + numbers[k].size) / 2.0f;
			// Numbers 0 to 6 and 7 to 13 are two groups: within a group more than 8 must be free,
			// between them any space will do.
			EXPECT_GT(std::max(apart.x, apart.y), i / 7 == k / 7 ? gap : 0) << i << " " << k;
		}
}

TEST(Stage, KeepsASignAndTheLastHitPointsInSight) {
	constexpr int fewCombos = 173;
	BattleSetup floor = FloorOf({{Unit(112, 4, {2.3f, 2.1f}, 10'000)}});
	floor.waves[0][0].attributeId = fewCombos;
	ViewStage stage(floor);
	ASSERT_TRUE(stage.WaitForTurn());
	EnemyInstance& enemy = *stage.Rules().rules.enemies[0];
	const EnemyView& view = *Row(stage)[0];
	enemy.TakeHit({.amount = 9'950, .element = Element::none, .direct = true});
	// Long enough for the first number to go, so that one is left to compare with the sign.
	stage.Run(2);
	enemy.TakeHit({.amount = 500, .element = 3});
	stage.Run(1);
	stage.Shoot("stage_one");
	const Bounds sign = view.wish->Object().Children().back()->Get<SlicedSprite>()->WorldBounds();
	int numbers = 0;
	for (const auto* number : stage.trial->view->Object().GetInTree<DamageCounter>()) {
		if (!number->Object().IsActiveInTree()) continue;
		const Bounds place = number->digits->WorldBounds();
		const Vec2 apart = glm::abs(Vec2(place.centre - sign.centre)) - Vec2(place.size + sign.size) / 2.0f;
		EXPECT_GT(std::max(apart.x, apart.y), 0);
		++numbers;
	}
	// Without it the test would also pass if the loop found no number at all.
	EXPECT_EQ(numbers, 1);
	constexpr float plate = 27; // of the turns, at the gauge's end
	const Bounds left = view.gauge->bar->WorldBounds();
	// The right end of what is left of the bar has to reach past the plate of the turns, by more
	// than 27 / 2 + 4 = 17.5 from its centre.
	EXPECT_GT(left.centre.x + left.size.x / 2, view.turnsLabel->Object().Position().x + plate / 2 + 4);
}

TEST(Stage, ShattersWhoeverStrikesAsItFalls) {
	constexpr int lastBlow = 78;
	for (const int attribute : {0, lastBlow}) {
		BattleSetup floor = FloorOf({{Unit(16, 1, {1.4f, 1.2f})}});
		floor.waves[0][0].attributeId = attribute;
		ViewStage stage(floor, Display::None);
		stage.WaitForTurn();
		Defeat(*stage.Rules().rules.enemies[0]);
		// So soon after the defeat an ordinary enemy is still whole, while this attribute has it
		// broken already.
		stage.Run(0.05f);
		EXPECT_EQ(stage.Find<EnemyBody>().IsBroken(), attribute == lastBlow);
	}
}

// Two of one element each show their own figure.
TEST(Stage, TellsWhoWantsWhichCells) {
	constexpr int figure = 66;
	BattleSetup floor = FloorOf({{Unit(16, 1, {1.4f, 1.2f}), Unit(18, 1, {1.4f, 1.2f})}});
	for (EnemyUnit& enemy : floor.waves[0]) enemy.attributeId = figure;
	ViewStage stage(floor, Display::None);
	stage.WaitForTurn();
	stage.Run(0.1f);
	EXPECT_EQ(Count(stage.Find<CellMarks>(), "face"), 2);
	Defeat(*stage.Rules().rules.enemies[0]);
	stage.Run(2);
	EXPECT_EQ(Count(stage.Find<CellMarks>(), "face"), 1);
}

TEST(Stage, KeepsArrowsOffWhatAnEnemyAsksFor) {
	constexpr int fourCombos = 56, water = 1;
	for (const float height : {0.7f, 1.2f, 2.6f}) {
		SCOPED_TRACE(height);
		BattleSetup floor = FloorOf({{Unit(16, water, {1.4f, height})}});
		floor.waves[0][0].attributeId = fourCombos;
		ViewStage stage(floor, Display::None);
		stage.WaitForTurn();
		stage.Run(1);
		EnemyView& enemy = *Row(stage)[0];
		// Asks for the element that beats the enemy's own, so that there is an arrow to look at.
		enemy.ShowArrow(Element::GetBeatingElement(water));
		ASSERT_TRUE(enemy.arrow);
		const Bounds plate = enemy.wish->Object().Children().back()->Get<SlicedSprite>()->WorldBounds();
		for (int i = 0; i < 5; ++i) {
			const Bounds arrow = enemy.arrow->WorldBounds();
			EXPECT_GT(std::abs(arrow.centre.y - plate.centre.y), (arrow.size.y + plate.size.y) / 2);
			EXPECT_LT(-arrow.centre.y, BattleLayout::enemyGround);
			stage.Run(0.1f);
		}
	}
}

// Nothing of the stage moves, lands or ends, and still the wave is won and the next one stands there.
TEST(Stage, NeverHoldsTheBattleUp) {
	BattleSetup setup = TrialFloor();
	for (auto& member : setup.team) member->attack = 4000;
	ViewStage stage(setup, Display::None);
	stage.WaitForTurn();
	auto& view = stage.Find<StageView>();
	// Switched off, the stage brings none of its animations to an end; if the battle waited for
	// one, the turns below would not come.
	view.SetActive(false);
	for (int turn = 0; turn < 5 && stage.Rules().rules.waveIndex == 1; ++turn) {
		stage.MoveWell();
		ASSERT_TRUE(stage.WaitForTurn());
	}
	EXPECT_EQ(stage.Rules().rules.waveIndex, 2);
	view.SetActive(true);
	stage.Run(1);
	ExpectRowAsInRules(stage);
}

TEST(Stage, BringsWhatIsFoundToItsCounter) {
	ViewStage stage(FloorOf({{Unit(16, 1, {1.4f, 1.2f})}, {Unit(18, 2, {1.4f, 1.2f})}}), Display::None);
	stage.WaitForTurn();
	Defeat(*stage.Rules().rules.enemies[0]);
	stage.Run(1);
	EXPECT_EQ(stage.trial->view->Object().GetInTree<DropToken>().size(), 1u);
	ASSERT_TRUE(stage.RunUntil([&] { return stage.Rules().rules.waveIndex == 2; }));
	stage.Run(0.1f);
	EXPECT_TRUE(stage.trial->view->Object().GetInTree<DropToken>().empty());
	EXPECT_EQ(stage.Find<StageHeader>().drops->Text(), "1");
	// The value the counter is heading for, as it may still be counting up to Unit's 60 coins.
	EXPECT_EQ(stage.Find<StageHeader>().coins->Target(), 60);
}

// The game was closed as the wave's last enemy faded.
TEST(Stage, LeavesNothingLyingAfterAResume) {
	BattleSetup floor = FloorOf({{Unit(16, 1, {1.4f, 1.2f})}, {Unit(18, 2, {1.4f, 1.2f})}});
	Play play(floor);
	play.WaitForPlayer();
	Defeat(*play.battle->rules.enemies[0]);
	// Written with no frame in between, so the record catches the first wave with its enemy down
	// and the second not yet begun.
	play.battle->state.WriteSnapshotNow();

	floor.battleRecord = play.player.record;
	ViewStage stage(floor, Display::None);
	ASSERT_TRUE(stage.RunUntil([&] { return stage.Rules().rules.waveIndex == 2; }));
	stage.Run(1);
	EXPECT_TRUE(stage.trial->view->Object().GetInTree<DropToken>().empty());
}

TEST(Stage, TellsOfACloseCallOnTheLastWaveOnly) {
	// The edge lies between a loss of 850 and one of 950. A loss of 1000 is no close call any
	// more, nor is 950 with another wave to come.
	const struct {
		std::size_t waves;
		float change;
		bool isClose;
	} cases[] = {{1, -950, true}, {1, -850, false}, {1, -1000, false}, {2, -950, false}};
	for (const auto& [waves, change, isClose] : cases) {
		SCOPED_TRACE(fmt::format("{} of {}", change, waves));
		// A number and a wave in braces make that many copies of the wave, so a 2 here is a floor
		// of two waves with one enemy each.
		ViewStage stage(FloorOf({waves, {Unit(16, 1, {1.4f, 1.2f})}}), Display::None);
		stage.WaitForTurn();
		stage.Rules().rules.ChangeTeamHp(change, true);
		const auto labels = stage.trial->view->Object().GetInTree<TextLabel>();
		EXPECT_EQ(std::ranges::count(labels, "Close call!", &TextLabel::Text), isClose);
	}
}

// Pictures to look at.
TEST(Stage, ShowsItsMoments) {
	std::vector<EnemyUnit> seven;
	for (int i = 0; i < 7; ++i) seven.push_back(Unit(16 + 2 * (i % 5), 1 + i % 5, {1.2f, 1.1f}));
	seven[1].attributeId = 56; // asks for four combos,
	seven[4].attributeId = 75; // for three elements,
	seven[6].attributeId = 66; // for gems in certain cells
	EnemyUnit boss = Unit(38, 2, {3, 2.6f}, 2500);
	boss.secondForm = std::make_shared<EnemyUnit>(Unit(39, 2, {3.4f, 3}, 4000));
	ViewStage stage(FloorOf({seven, {boss}}));
	auto& rules = stage.Rules().rules;
	const auto shoot = [&](float wait, std::string_view name) {
		stage.Run(wait);
		stage.Shoot(fmt::format("stage_{}", name));
	};

	shoot(0.7f, "enter");
	stage.WaitForTurn();
	stage.Run(1);
	rules.enemies[2]->ShowAttributeMark(66);
	rules.enemies[4]->AddStatus(std::make_shared<StoredDamageStatus>(stage.Rules(), Numbers{3, 0.5}));
	stage.Tap(PlaceOf(*Row(stage)[3]));
	shoot(0.4f, "seven");
	stage.Find<StageView>().ShowEffect({.name = "turnsLeft", .amount = 2});
	stage.Press(PlaceOf(*Row(stage)[4]));
	shoot(0.8f, "told");
	stage.Release(PlaceOf(*Row(stage)[4]));
	stage.Run(1.5f);
	// Elements 1 to 5 go with members 0 to 4 and enemies 1 to 5, so enemies 0 and 6 are left out.
	for (int element = 1; element <= 5; ++element) {
		const auto& member = rules.members[element - 1];
		rules.enemies[element]->ArmFirstHit();
		rules.ShootEnemyWith(
			*rules.enemies[element], {.amount = 60, .element = element, .attacker = member.get()});
		shoot(0.2f, fmt::format("shot_{}", element));
		shoot(0.17f, fmt::format("hit_{}", element));
		stage.Run(0.4f);
	}
	// Goes over a copy, so that a defeat may change the list meanwhile.
	for (auto* enemy : std::vector(rules.enemies)) Defeat(*enemy);
	shoot(0.55f, "defeat");
	shoot(0.15f, "breaking");
	shoot(0.2f, "broken");
	stage.RunUntil([&] { return !rules.waveActive; });
	shoot(1.3f, "collect");
	stage.RunUntil([&] { return rules.waveIndex == 2; });
	shoot(0.7f, "last_wave");
	stage.RunUntil([&] { return rules.waveActive; });
	shoot(0.1f, "ride");
	shoot(0.4f, "boss");
	stage.Run(2);
	stage.PressCell(10);
	stage.DragTo(4);
	shoot(0.2f, "arrow");
	stage.engine.input.CancelTouches();
	stage.WaitForTurn();
	rules.EnemyShootsTeam(*rules.enemies[0]);
	shoot(0.25f, "enemy_shot");
	shoot(0.2f, "team_hit");
	stage.Run(1);
	Defeat(*rules.enemies[0]);
	shoot(1, "form_goes");
	stage.RunUntil([&] { return rules.enemies[0]->inSecondForm; });
	shoot(0.4f, "form_comes");
	stage.Run(2);
	rules.ChangeTeamHp(-100'000, true);
	shoot(3, "team_down");
	stage.Answer(0);
	stage.Run(2);
	Defeat(*rules.enemies[0]);
	stage.RunUntil([&] { return stage.Rules().state.phase == Phase::Cleared; });
	shoot(1.4f, "cleared");

	for (int scene = 1; scene <= landscapeCount; ++scene) {
		const auto place = std::make_shared<::Stage>();
		place->scene = scene;
		// Set before the load, so that the battle opened next finds the landscape in the player's
		// stage.
		GameServer::Player().stage = place;
		stage.engine.LoadScene("trial");
		shoot(1.2f, fmt::format("scene_{}", scene));
	}
}

TEST(Stage, WalksThroughACaveToItsEnd) {
	constexpr int waves = 5; // long enough for a gate
	ViewStage stage(FloorOf(std::vector(waves, std::vector{Unit(16, 1, {1.2f, 1.1f})})));
	const auto cave = std::make_shared<::Stage>();
	cave->scene = 3;
	GameServer::Player().stage = cave;
	// The ViewStage has already opened a battle without the cave; loading the scene again brings
	// it in.
	stage.engine.LoadScene("trial");
	stage.Run(0.1f);
	for (int wave = 1; wave <= waves; ++wave) {
		ASSERT_TRUE(stage.RunUntil(
			[&] { return stage.Rules().rules.waveIndex == wave && stage.Rules().stage.IsInputFree(); }));
		stage.Shoot(fmt::format("stage_cave_{}", wave));
		Defeat(*stage.Rules().rules.enemies[0]);
		stage.Run(0.1f);
	}
	EXPECT_TRUE(stage.RunUntil([&] { return stage.Rules().state.phase == Phase::Cleared; }));
}

TEST(StageView, CountsTheWavesOfATowerOn) {
	BattleSetup setup = TrialFloor();
	// Ten waves went before, so the first shows as 10 + 1 = 11 and the total as 10 + 3 = 13.
	setup.wavesBefore = 10;
	ViewStage stage(setup, Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	const auto labels = stage.Find<StageHeader>().Object().GetInTree<TextLabel>();
	EXPECT_TRUE(std::ranges::any_of(labels, [](auto* label) { return label->Text() == "Wave 11 / 13"; }));
}
