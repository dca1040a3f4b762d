/*
 * Plays small battles on a stage and checks that the team's part of the screen agrees with the
 * rules. A test typically alters a BattleSetup, builds the stage from it, waits for the player's
 * turn, then either changes the rules directly or taps the screen, and lets time run so that the
 * view catches up. What it then reads are label texts, digits, icons and the open dialog. The last
 * test but one takes pictures instead.
 */
#include "engine/particles.h"
#include "game/battle/rules/skill.h"
#include "game/battle/rules/status.h"
#include "game/battle/views/team/combo_view.h"
#include "game/battle/views/team/member_icon.h"
#include "game/battle/views/team/sign_row.h"
#include "game/battle/views/team/skill_info.h"
#include "game/battle/views/team/team_gauge.h"
#include "game/battle/views/team/team_view.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/widgets/text_label.h"
#include "tests/battle/battle_play.h"
#include "tests/views/view_stage.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

// Seconds several tests let pass once the first turn is open, before they touch a member.
constexpr float entrance = 2;

// Enemies that last, and hurt every turn.
BattleSetup LongFloor() {
	BattleSetup setup = TrialFloor();
	for (EnemyUnit& enemy : setup.waves[0]) {
		enemy.maxHp = 1e6f;
		enemy.attackInterval = 1;
	}
	return setup;
}

std::vector<std::string> TextsIn(GameObject& object) {
	std::vector<std::string> texts;
	for (const auto* label : object.GetInTree<TextLabel>()) texts.push_back(label->Text());
	return texts;
}

// Gives the centre of a column, not of a member: one that is two columns wide answers at either,
// so MemberAt(1) may be the right half of member 0.
Vec2 MemberAt(int column) {
	const Rect place = BattleLayout::MemberColumns(column);
	return {place.x + place.width / 2, place.y + place.height / 2};
}

// Fully transparent digits count as nothing shown, since they may still hold their last text; the
// faintest alpha above 0 counts as shown.
std::string Read(const Digits& digits) { return digits.colour.a > 0 ? digits.Text() : ""; }

} // namespace

TEST(TeamView, SaysWhatTheRulesSay) {
	ViewStage stage(LongFloor(), Display::None);
	const Battle& battle = stage.Rules();
	const auto& view = stage.Find<TeamView>();
	// Counts the comparisons really made, so the test can't pass on moves that gave nobody an
	// attack.
	int attacks = 0;
	for (int turn = 0; turn < 4; ++turn) {
		ASSERT_TRUE(stage.WaitForTurn());
		stage.Run(1);
		EXPECT_EQ(view.gauge->number->Text(),
			Common::FormatNumber(int(battle.team.hp)) + " / " + Common::FormatNumber(int(battle.team.maxHp)));
		for (const auto& icon : view.icons) EXPECT_EQ(Read(*icon->attack->digits), "");

		stage.MoveWell();
		// A move need not lead to a shot; the free input ends the wait in that case.
		ASSERT_TRUE(stage.RunUntil([&] { return battle.rules.teamShots > 0 || battle.stage.IsInputFree(); }));
		for (const auto& member : battle.rules.members) {
			// Cut to a whole number before comparing: 0.8 counts as no attack and is skipped,
			// 120.7 must read as 120.
			const int attack = int(member->stats.attackTarget);
			if (attack == 0) continue;
			EXPECT_EQ(Read(*view.icons[member->listIndex]->attack->digits), std::to_string(attack));
			++attacks;
		}
	}
	EXPECT_GT(attacks, 0);
	EXPECT_LT(battle.team.hp, battle.team.maxHp);
}

TEST(TeamView, TellsLongSkillsLineByLine) {
	BattleSetup floor = LongFloor();
	floor.team[0]->monsterId = 152; // his leader skill takes four lines
	floor.team[0]->attack = 2000;
	floor.team[0]->recovery = 300;
	ViewStage stage(floor, Display::None);
	stage.WaitForTurn();
	PlayerMonsterInstance& member = *stage.Rules().rules.members[0];
	member.boundTurns = 3;
	// These two give the expected line: 3000 - 2000 = +1000 attack, and 300 * 0.5 - 300 = -150
	// recovery.
	member.stats.attack = 3000;
	member.stats.recoveryFactor = 0.5f;
	GameObject& panel = AddSkillInfo(stage.trial->view->Object(), member);
	EXPECT_THAT(TextsIn(panel), Contains("Attack 2000 +1000   Recovery 300 -150"));
	std::vector<Bounds> lines;
	for (const auto* label : panel.GetInTree<TextLabel>()) lines.push_back(label->Mesh().WorldBounds());
	const Bounds frame = panel.GetInTree<SlicedSprite>().front()->WorldBounds();
	for (const Bounds& a : lines) {
		// Half the text's width plus its distance from the middle must stay within half the frame;
		// the sides are checked, not top and bottom.
		EXPECT_LT(std::abs(a.centre.x - frame.centre.x) + a.size.x / 2, frame.size.x / 2);
		for (const Bounds& b : lines) {
			// Gap between two boxes on each axis, negative where they overlap. Boxes 20 high with
			// centres 30 apart leave 30 - 20 = 10, which is clear even if they overlap sideways:
			// one clear axis is enough, with 0.1 of overlap allowed.
			const Vec2 apart = glm::abs(a.centre - b.centre) - (a.size + b.size) / 2.0f;
			EXPECT_TRUE(&a == &b || std::max(apart.x, apart.y) > -0.1f);
		}
	}
}

TEST(TeamView, TellsALeaderSkillOnlyWhereItCounts) {
	for (const bool isFriend : {true, false}) {
		BattleSetup floor = LongFloor();
		floor.helper = floor.team[1];
		floor.helper->leaderSkillId = 172;
		floor.helperLeads = isFriend;
		ViewStage stage(floor, Display::None);
		stage.WaitForTurn();
		const auto textsOf = [&](const PlayerMonsterInstance& member) {
			return TextsIn(AddSkillInfo(stage.trial->view->Object(), member));
		};
		const auto& members = stage.Rules().rules.members;
		const std::string caption = GameText::Get("leader_caption");
		EXPECT_THAT(textsOf(*members.front()), Contains(caption));
		EXPECT_THAT(textsOf(*members[1]), Not(Contains(caption)));
		// The helper stands last. The count is compared with a bool, so a leading helper must show
		// the caption exactly once and another not at all.
		EXPECT_EQ(std::ranges::count(textsOf(*members.back()), caption), isFriend);
	}
}

TEST(TeamView, ClearsTheBoardAfterAMoveThatCostsNoTurn) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	auto& view = stage.Find<TeamView>();
	view.ComboFinished(3);
	EXPECT_THAT(TextsIn(view.combos->Object()), Contains("combos"));
	stage.Rules().board.skipAttackOnce = true;
	stage.Rules().rules.BeginTeamAttack();
	stage.Run(1.5f);
	EXPECT_THAT(TextsIn(view.combos->Object()), ElementsAre());
}

TEST(TeamView, ShowsHealingOnlyWhereItHelps) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	stage.Run(1);
	auto& rules = stage.Rules().rules;
	const auto effects = [&] { return stage.Find<TeamGauge>().Object().GetInTree<Particles>().size(); };
	rules.ChangeTeamHp(100, false);
	EXPECT_EQ(effects(), 0);
	rules.ChangeTeamHp(-200, false);
	rules.ChangeTeamHp(100, false);
	EXPECT_GT(effects(), 0);

	auto& gauge = stage.Find<TeamGauge>();
	// Lets the number from the healing above go, or it could be counted into the sums below.
	stage.Run(2);
	gauge.ShowRecovery(75);
	stage.Run(0.2f);
	// A gain of 0 neither adds to the number nor takes it away: it still reads +75 after 0.4 s.
	gauge.ShowRecovery(0);
	stage.Run(0.4f);
	EXPECT_EQ(Read(*gauge.recovery->digits), "+75") << "paid out, and read to the end";
	rules.ChangeTeamHp(-200, false);
	// Comes while +75 is still shown and joins it: 75 + 30 = 105.
	rules.ChangeTeamHp(30, false);
	stage.Run(0.5f);
	EXPECT_EQ(Read(*gauge.recovery->digits), "+105") << "more comes after it";
}

TEST(TeamView, TellsOfEveryLossOnce) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	auto& rules = stage.Rules().rules;
	rules.ChangeTeamHp(-100, true); // by nobody's hit
	stage.Run(0.1f);
	// A second loss, by another route and 0.1 s after the first, joins the number shown: -100 - 50
	// = -150. A loss reported twice would make it larger.
	rules.DamageTeamDirect(-50);
	stage.Run(0.6f);
	EXPECT_EQ(stage.Find<TeamGauge>().damage->digits->Text(), "-150");
}

TEST(TeamView, UsesASkillOnlyWhenItIsReadyAndWanted) {
	// Serves both as column and as index into members, which agree as long as no member before it
	// is wide or missing.
	constexpr int position = 4;
	const Vec2 place = MemberAt(position);
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	stage.Run(entrance);
	auto& member = *stage.Rules().rules.members[position];
	const auto& effects = stage.Rules().rules.teamEffects;

	stage.Tap(place);
	stage.Answer(0); // greyed
	stage.Answer(1);
	EXPECT_TRUE(effects.empty());

	// Answer 0 uses the skill and 1 cancels. 0 turns left means it is still charged; use sets the
	// count back to skillTurns.
	member.FillCharge();
	stage.Tap(place);
	stage.Answer(1);
	EXPECT_EQ(member.stats.skillTurnsLeft, 0) << "cancelled";
	stage.Tap(place);
	stage.Answer(0);
	ASSERT_TRUE(stage.WaitForTurn());
	EXPECT_EQ(effects.size(), 1);
	EXPECT_EQ(member.stats.skillTurnsLeft, member.stats.skillTurns);

	LocalSettings::Instance().confirmSkillUse = false;
	auto& other = *stage.Rules().rules.members[0];
	other.FillCharge();
	stage.Tap(MemberAt(0));
	EXPECT_EQ(other.stats.skillTurnsLeft, other.stats.skillTurns) << "used at once";
}

TEST(TeamView, WarnsOfASkillThatNobodyWouldFeel) {
	constexpr int fewCombos = 173, strike = 6;
	BattleSetup setup = LongFloor();
	setup.team[0]->activeSkill.id = strike;
	for (const bool isShielded : {false, true}) {
		for (EnemyUnit& enemy : setup.waves[0]) enemy.attributeId = isShielded ? fewCombos : 0;
		ViewStage stage(setup, Display::None);
		ASSERT_TRUE(stage.WaitForTurn());
		stage.Run(entrance);
		LocalSettings::Instance().confirmSkillUse = false;
		auto& member = *stage.Rules().rules.members[0];
		member.FillCharge();
		constexpr float hesitation = 7;
		stage.Run(hesitation);
		// Both are bools, so NE says the pointer is there exactly when the enemies have no shield.
		EXPECT_NE(bool(GuidePointer::current), isShielded) << "the hand recommends it";
		stage.Tap(MemberAt(0));
		// Confirmation is off, yet a skill in vain must still open the dialog and stay charged;
		// otherwise the tap uses it straight away.
		EXPECT_EQ(DialogWindow::Current() != nullptr, isShielded);
		EXPECT_EQ(member.stats.skillTurnsLeft == 0, isShielded) << "used at once where it hurts";
	}
}

TEST(TeamView, SaysHowToChooseWhomASkillStrikes) {
	constexpr int strikesOne = 21, fewCombos = 173;
	BattleSetup setup = LongFloor();
	setup.team[0]->activeSkill.id = strikesOne;
	setup.waves[0][0].attributeId = fewCombos;
	ViewStage stage(setup, Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	stage.Run(entrance);
	auto& rules = stage.Rules().rules;
	rules.members[0]->FillCharge();
	// The cast gives both entries one type, without which the list could not be deduced. First a
	// target is chosen that feels nothing, then none.
	for (EnemyInstance* chosen : {rules.enemies[0], (EnemyInstance*)nullptr}) {
		rules.targetEnemy = chosen;
		stage.Tap(MemberAt(0));
		const auto texts = TextsIn(DialogWindow::Current()->Object());
		DialogWindow::CloseAll();
		stage.Run(1);
		const auto isTold = [&](const char* key) {
			return std::ranges::any_of(
				texts, [&](const std::string& text) { return text.find(GameText::Get(key)) != text.npos; });
		};
		EXPECT_EQ(isTold("battle_skill_aimless"), !chosen);
		EXPECT_EQ(isTold("battle_skill_in_vain"), bool(chosen)) << "that one feels nothing now";
	}
}

TEST(TeamView, SaysWhatASkillTakesWithIt) {
	BattleSetup setup = LongFloor();
	setup.combineSkills = {{.skillId = 210, .monsterIds = {2, 5, 8}}};
	ViewStage stage(setup, Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	stage.Run(entrance);
	auto& rules = stage.Rules().rules;
	for (const auto& member : rules.members) member->FillCharge();
	const auto askFor = [&](int position) {
		stage.Tap(MemberAt(position));
		const auto texts = TextsIn(DialogWindow::Current()->Object());
		DialogWindow::CloseAll();
		stage.Run(1);
		return texts;
	};
	EXPECT_THAT(askFor(0), Contains(HasSubstr("Torrentail, Flarebrush, Branchhart")));

	const std::string first = NormalSkill(258).Name();
	// Asks before each of the four effects is added, so with 0 to 3 of them present nothing is
	// said of the first. With four the place is full, and the last question must name the one that
	// would go.
	for (const int skill : {258, 187, 264, 268}) {
		EXPECT_THAT(askFor(4), Not(Contains(HasSubstr(first)))) << "there is room";
		const auto effect = ActiveSkill::Create(stage.Rules(), skill)->MakeStatus(*rules.members[0]);
		rules.AddTeamEffect(std::dynamic_pointer_cast<CountdownStatus>(effect), false);
	}
	LocalSettings::Instance().confirmSkillUse = false; // he is asked all the same
	EXPECT_THAT(askFor(4), Contains(HasSubstr(first)));
}

TEST(TeamView, LetsAWideMemberChooseItsSkill) {
	BattleSetup setup = TrialFloor();
	setup.team.resize(2);
	setup.team[0]->columns = 2;
	setup.team[0]->skillSet = {
		{.id = 31, .baseTurns = 3, .minTurns = 3}, {.id = 6, .baseTurns = 4, .minTurns = 4}};
	ViewStage stage(setup, Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	stage.Run(entrance);
	auto& member = *stage.Rules().rules.members[0];
	member.FillCharge();
	member.skillSet[1].turnsLeft = 1;

	stage.Tap(MemberAt(1)); // its right half
	stage.Answer(1);
	// Answer 1 turned to the second skill and 2 asks to use it. It is one turn short, so nothing
	// may be used, least of all the first, which stays at 0.
	stage.Answer(2);
	EXPECT_EQ(member.skillSet[0].turnsLeft, 0) << "used while he read of the other";
	stage.Answer(3);
	member.FillCharge();

	stage.Tap(MemberAt(1));
	stage.Answer(1); // the second skill
	stage.Answer(2);
	ASSERT_TRUE(stage.WaitForTurn());
	EXPECT_EQ(member.skillSet[0].turnsLeft, 0);
	// The skill he had turned to goes back to its baseTurns of 4, while the first keeps its
	// charge.
	EXPECT_EQ(member.skillSet[1].turnsLeft, 4);
}

TEST(TeamView, ShowsAResumedBattleAsItWas) {
	BattleSetup setup = TrialFloor();
	Play before(setup);
	ASSERT_TRUE(before.WaitForPlayer());
	before.Run(entrance);
	auto& rules = before.battle->rules;
	rules.members[4]->FillCharge();
	ASSERT_TRUE(rules.members[4]->UseSkill());
	before.Run(1);
	rules.DamageTeamDirect(-321);
	// Written after the skill and the loss, since the record holds the battle as it is at this
	// moment and the stage below starts from it.
	before.battle->state.WriteSnapshotNow();
	setup.battleRecord = before.player.record;

	ViewStage stage(setup, Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	const auto& view = stage.Find<TeamView>();
	// 1,000 - 321 = 679; the single Digits is the turn count of the effect that member 4's skill
	// left.
	EXPECT_EQ(view.gauge->number->Text(), "679 / 1,000");
	EXPECT_EQ(view.signs->Object().GetInTree<Digits>().size(), 1);
}

TEST(TeamView, TellsOfAMemberWhileAFingerRestsOnIt) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	GameObject& view = stage.Find<TeamView>().Object();
	stage.Press(MemberAt(1));
	stage.Run(0.7f);
	EXPECT_THAT(TextsIn(view), Contains("Firestorm"));
	stage.Release(MemberAt(1));
	stage.Run(0.2f);
	EXPECT_THAT(TextsIn(view), Not(Contains("Firestorm")));
	EXPECT_FALSE(DialogWindow::Current()) << "it was no tap";
}

TEST(SignRow, ClosesItsGaps) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	Battle& battle = stage.Rules();
	// There is room for four: adding the 7 pushes out the 9, the oldest, and leaves 1, 5, 1, 7.
	for (const int turns : {9, 1, 5, 1, 7}) {
		auto effect = ActiveSkill::Create(battle, 31)->MakeStatus(*battle.rules.members[0]);
		effect->turns = turns;
		battle.rules.AddTeamEffect(std::dynamic_pointer_cast<CountdownStatus>(effect), false);
	}
	const auto read = [&] {
		stage.Run(1.2f);
		// Sorted by x, so the texts come out in the order seen. Two signs at one x would leave a
		// single entry and fail the count.
		std::map<float, std::string> texts; // by place, from the left
		for (const auto* digits : stage.Find<SignRow>().Object().GetInTree<Digits>())
			texts[digits->Object().Position().x] = digits->Text();
		return texts;
	};
	using testing::_;
	using testing::Pair;
	EXPECT_THAT(read(), ElementsAre(Pair(_, "1"), Pair(_, "5"), Pair(_, "1"), Pair(_, "7")))
		<< "the oldest went";
	// Counts each effect down by one: both 1s run out and go, 5 and 7 become 4 and 6.
	battle.rules.UpdateStatusPanels();
	EXPECT_THAT(read(), ElementsAre(Pair(_, "4"), Pair(_, "6")));

	GameObject& view = stage.Find<TeamView>().Object();
	stage.Tap({BattleLayout::firstSign, BattleLayout::signsY});
	stage.Run(5);
	EXPECT_THAT(TextsIn(view), Contains("What is going on"));
	stage.Tap({320, 180});
	EXPECT_THAT(TextsIn(view), Not(Contains("What is going on")));
}

// Pictures to look at.
TEST(TeamView, ShowsItsMoments) {
	BattleSetup setup = LongFloor();
	setup.team[0]->specialModel = true;
	// With slot 2 empty the wide member moves up: below it is members[2] and begins at column 2.
	setup.team[2].reset();
	setup.team[3]->columns = 2;
	setup.team[3]->skillSet = {
		{.id = 31, .baseTurns = 3, .minTurns = 3}, {.id = 6, .baseTurns = 5, .minTurns = 5}};
	setup.helper = setup.team[1];
	ViewStage stage(setup);
	ASSERT_TRUE(stage.WaitForTurn());
	stage.Run(entrance);
	Battle& battle = stage.Rules();
	const auto& members = battle.rules.members;
	const Vec2 leader = MemberAt(0), wide = MemberAt(2);
	const auto shootAfter = [&](float seconds, const std::string& name) {
		stage.Run(seconds);
		stage.Shoot("team_" + name);
	};

	for (const int position : {0, 2}) members[position]->FillCharge();
	members[1]->ChargeTurn();
	shootAfter(0.6f, "ready");
	stage.Press(wide);
	shootAfter(0.7f, "info");
	stage.Release(wide);
	stage.Tap(wide);
	shootAfter(0.6f, "choice");
	stage.Answer(2);
	shootAfter(0.1f, "skill");
	stage.WaitForTurn();
	stage.Tap(leader);
	stage.Answer(0);
	shootAfter(0.9f, "cut_in");
	stage.WaitForTurn();

	Random random(3);
	stage.Move(GoodWalk(battle.board, random, 20000));
	shootAfter(0.9f, "charge");
	stage.RunUntil([&] { return battle.rules.teamShots > 0; });
	stage.Shoot("team_total");
	shootAfter(0.4f, "attack");
	stage.RunUntil([&] { return battle.team.hp < battle.team.maxHp; });
	shootAfter(0.15f, "hit");
	stage.WaitForTurn();

	for (const int skill : {48, 31, 20, 165}) {
		const auto status = ActiveSkill::Create(battle, skill)->MakeStatus(*members[0]);
		if (status) battle.rules.AddTeamEffect(std::dynamic_pointer_cast<CountdownStatus>(status), false);
	}
	shootAfter(1.2f, "signs");
	stage.Press({40, BattleLayout::signsY});
	shootAfter(0.7f, "signs_told");
	stage.Release({40, BattleLayout::signsY});
	members[0]->canAct = false;
	members[0]->boundTurns = 3;
	stage.Find<TeamView>().MemberMarked(*members[1], true);
	shootAfter(0.3f, "seal_and_mark");
	// Leaves exactly 1 hp: from 700 the change is 1 - 700 = -699. The next loss of 100 then brings
	// the team down, so the low picture has to come first.
	battle.rules.ChangeTeamHp(1 - battle.team.hp, true);
	shootAfter(1, "low");
	battle.rules.ChangeTeamHp(-100, true);
	shootAfter(1, "down");
}

TEST(TeamView, ShowsWhoHasComeInAnothersPlace) {
	BattleSetup floor = LongFloor();
	floor.team[1]->activeSkill = {.id = 436};
	floor.team[1]->relief = std::make_shared<MemberCard>(*TrialFloor().team[3]);
	ViewStage stage(floor, Display::None);
	const auto& view = stage.Find<TeamView>();
	ASSERT_TRUE(stage.WaitForTurn());
	stage.Run(entrance);
	// The reference turns false once the old icon is destroyed, which is how the wait below knows
	// that it has left.
	const Ref<MemberIcon> leaving = view.icons[1];
	stage.Tap(MemberAt(1));
	stage.Answer(0);
	ASSERT_TRUE(stage.RunUntil([&] { return !leaving; }));
	ASSERT_TRUE(stage.WaitForTurn());
	// The new icon must have ended at full size, and five icons in the row mean that it replaced
	// the old one.
	EXPECT_EQ(view.icons[1]->Object().LocalScale(), Vec3(1));
	EXPECT_EQ(view.row->GetInTree<MemberIcon>().size(), 5u);

	stage.Press(MemberAt(1));
	stage.Run(1);
	const auto told = TextsIn(stage.trial->view->Object());
	EXPECT_THAT(told, Contains(Monster(floor.team[1]->relief->monsterId).Name()));
}
