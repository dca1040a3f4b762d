/*
 * Checks a battle's setup, starts the battle from it and hands out the holds that make a turn or
 * the player wait. The constructor passes the setup through Prepare, which throws BattleError on
 * impossible data before the other parts of the battle are built. Start then seeds the random
 * numbers, builds the board, lays a saved battle over it if one can be read, and gives control to
 * the rules. Rules that the data name but nobody knows are merely logged.
 */
#include "game/battle/rules/battle.h"

#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/floor_attribute.h"
#include "game/battle/rules/skill.h"
#include "platform/log.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

void Require(bool holds, const std::string& reason) {
	if (!holds) throw BattleError("This battle can't begin: " + reason + ".");
}

// Zero passes; negative, infinite and NaN values don't. Where zero is forbidden too, callers add
// their own check.
bool IsAmount(float value) { return std::isfinite(value) && value >= 0; }

void CheckMember(const MemberCard& card) {
	const auto name = fmt::format("team member {}", card.monsterId);
	Require(card.element >= 1 && card.element <= 5, name + " has no element");
	Require(IsAmount(card.hp) && card.hp > 0, name + " has no hit points");
	Require(IsAmount(card.attack) && IsAmount(card.recovery), name + " has impossible numbers");
	// A skill that calls a relief needs a card to call.
	Require(card.relief || ActiveSkill::GetRelief(card.activeSkill.id) == 0, name + " calls nobody");
	if (!card.relief) return;
	// Refused before the recursion, which therefore goes one level deep.
	Require(!card.relief->relief, name + " is relieved twice");
	CheckMember(*card.relief);
}

void CheckEnemy(const EnemyUnit& unit, int wave) {
	const auto name = fmt::format("enemy {} of wave {}", unit.monsterId, wave);
	// An enemy may have element 0, unlike a team member, and its defence may be negative.
	Require(unit.element >= 0 && unit.element <= 5, name + " has an unknown element");
	Require(IsAmount(unit.maxHp) && unit.maxHp > 0, name + " has no hit points");
	Require(IsAmount(unit.attack) && std::isfinite(unit.defence), name + " has impossible numbers");
	Require(unit.attackInterval >= 1, name + " never waits");
	if (!unit.secondForm) return;
	Require(!unit.secondForm->secondForm, name + " has a third form");
	CheckEnemy(*unit.secondForm, wave);
}

void Complete(EnemyUnit& unit) {
	constexpr int lowMonster = 129; // its picture has more air than monster
	if (unit.monsterId == lowMonster) unit.height = 3.6f;
	if (!unit.secondForm) return;
	// The form is held by a shared pointer, so a copy is completed and put in its place; whoever
	// else holds the old one sees no change.
	EnemyUnit form = *unit.secondForm;
	Complete(form);
	unit.secondForm = std::make_shared<EnemyUnit>(std::move(form));
}

BattleSetup Prepare(BattleSetup setup) {
	// Later places in the team may be empty, but the first may not.
	Require(!setup.team.empty() && setup.team.front(), "the team has no leader");
	Require(setup.team.size() <= 5, "the team is too large");
	for (const auto& card : setup.team) {
		if (card) CheckMember(*card);
	}
	if (setup.helper) CheckMember(*setup.helper);

	Require(!setup.waves.empty(), "the floor has no enemies");
	for (std::size_t i = 0; i < setup.waves.size(); ++i) {
		const auto& wave = setup.waves[i];
		const int number = static_cast<int>(i) + 1;
		Require(!wave.empty(), fmt::format("wave {} has no enemies", number));
		Require(wave.size() <= BattleController::enemySlotCount,
			fmt::format("wave {} has too many enemies", number));
		for (const auto& unit : wave) CheckEnemy(unit, number);
	}

	const auto isKind = [](int kind) { return kind >= 1 && kind <= Element::heal; };
	const auto isFace = [&](const GemFace& gem) {
		return isKind(gem.kind) && (gem.level == 1 || gem.level == 2);
	};
	// An empty board is allowed; a given one must have exactly normalCells gems.
	Require(setup.board.empty() || setup.board.size() == PuzzleBoard::normalCells, "its board has holes");
	Require(std::ranges::all_of(setup.board, isFace), "its board has unknown gems");
	// An empty list passes too, since all_of holds for no elements.
	Require(std::ranges::all_of(setup.refillKinds, isKind), "its new gems are unknown");

	// This follows the checks, which have limited each enemy to two forms, so Complete's recursion
	// ends.
	for (auto& wave : setup.waves) {
		for (auto& unit : wave) Complete(unit);
	}
	return setup;
}

// What the data name and no rule knows; the battle goes on without it.
std::string FindUnknownRules(const BattleSetup& setup) {
	std::string unknown;
	const auto look = [&](bool exists, const char* what, int id, int monster) {
		// Id 0 means that there is no such rule. Otherwise the text grows to something like "skill
		// 12 of monster 7, party skill 3".
		if (exists || id == 0) return;
		unknown += fmt::format("{}{} {}", unknown.empty() ? "" : ", ", what, id);
		if (monster != 0) unknown += fmt::format(" of monster {}", monster);
	};
	const auto lookAtCard = [&](const MemberCard& card) {
		look(PassiveSkill2::Exists(card.leaderSkillId), "leader skill", card.leaderSkillId, card.monsterId);
		look(ActiveSkill::Exists(card.activeSkill.id), "skill", card.activeSkill.id, card.monsterId);
		for (const auto& skill : card.skillSet)
			look(ActiveSkill::Exists(skill.id), "skill", skill.id, card.monsterId);
	};
	const auto lookAtMember = [&](const MemberCard& card) {
		lookAtCard(card);
		// One step is enough, because Prepare refuses a relief that has its own.
		if (card.relief) lookAtCard(*card.relief);
	};
	for (const auto& card : setup.team) {
		if (card) lookAtMember(*card);
	}
	if (setup.helper) lookAtMember(*setup.helper);
	for (const auto& skill : setup.partySkills)
		look(PartySkill::Exists(skill.id), "party skill", skill.id, 0);
	for (const auto& skill : setup.combineSkills)
		look(ActiveSkill::Exists(skill.skillId), "combined skill", skill.skillId, 0);
	for (const auto& wave : setup.waves) {
		for (const auto& enemy : wave)
			look(EnemyAttribute::Exists(enemy.attributeId), "attribute", enemy.attributeId, enemy.monsterId);
	}
	return unknown;
}

} // namespace

Battle::Battle(Scheduler& clock, BattleSetup setup, BattlePlayer& player, BattleObserver& observer)
	: setup(Prepare(std::move(setup))), player(player), observer(observer), time(clock), state(*this),
	  events(*this), stage(*this), team(*this), board(*this), rules(*this) {}

Battle::~Battle() {
	// Set first, so that whatever runs while the sequences end finds the battle over.
	state.ended = true;
	EndSequences();
}

// Sequences and the rules that run them hold counts of the battle: they go while it is whole.
void Battle::EndSequences() {
	time.Time().scale = 1;
	time.EndAll();
	for (const auto& enemy : rules.enemySlots) {
		// The slots are empty until BeginBattle fills them, and a battle may go before that.
		if (enemy) enemy->StopCoroutines();
	}
}

void Battle::Start() {
	if (const auto unknown = FindUnknownRules(setup); !unknown.empty())
		Log("This battle has rules that nobody knows: " + unknown);
	state.seed = setup.seed;
	// Reseed needs the seed, and both come before the board is built.
	state.Reseed();
	stage.LockInput();
	state.tallies.waves.resize(setup.waves.size());
	board.Build(setup.board);

	// A record that can't be read gives nullopt, just as an empty one does, and the battle begins
	// anew.
	auto saved = setup.battleRecord.empty() ? std::nullopt : state.ReadSnapshot(setup.battleRecord);
	if (saved) {
		state.Restore(*saved);
		// The board is built in either case, and the saved one is laid over it.
		board.Restore(*saved);
	}
	if (setup.turnLimit > 0) floorAttribute = FloorAttribute::Create(*this, 1, setup.turnLimit);
	// A saved battle has its floor rule created again but not begun again.
	if (floorAttribute && !saved) floorAttribute->Begin();
	// The saved battle is moved away here, so its contents must not be read from this variable
	// afterwards.
	rules.BeginBattle(saved ? std::make_unique<SavedBattle>(std::move(*saved)) : nullptr);
	state.KeepProgressText(state.WasMoving());
}

BattleHold Battle::TakeHold() {
	if (!board.actionPending) return TakeInputHold();
	BattleHold hold;
	hold.battle = this;
	hold.what = BattleHold::Turn;
	// ForgetTurn zeroes busyCount and raises busyAge; the age tells which count this hold belongs
	// to. FinishTeamAttack and EndEnemyPhase wait until the count is back at 0.
	hold.age = rules.busyAge;
	++rules.busyCount;
	return hold;
}

BattleHold Battle::TakeInputHold() {
	BattleHold hold;
	hold.battle = this;
	hold.what = BattleHold::Input;
	// The age is noted before the lock is taken.
	hold.age = stage.lockAge;
	stage.LockInput();
	return hold;
}
