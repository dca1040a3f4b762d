/*
 * Keeps a team member's attack for the turn and the charge of its skills. Each ChargeTurn brings
 * the skills nearer, and MarkReady announces the member once IsCharged holds. UseSkill checks the
 * wish, spends the charge and starts RunSkillSequence, which holds the input, activates the skill
 * and lets FinishSkillUse work out the readiness anew. A wide member counts the turns of each
 * skill in skillSet; the others use stats.skillTurnsLeft.
 */
#include "game/battle/rules/battle.h"
#include "game/battle/rules/skill.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float skillPause = 0.5f; // the member's element flashes
constexpr float cutInTime = 1.8f;

} // namespace

// Card() already reads first and isRelief while stats is being set up, so those two must stay
// declared ahead of it. IsCharged needs the skills and therefore comes last.
PlayerMonsterInstance::PlayerMonsterInstance(
	Battle& battle, const MemberCard& first, int slotIndex, bool isRelief)
	: first(first), isRelief(isRelief), stats(Card()), slotIndex(slotIndex),
	  specialModel(Card().specialModel), battle(battle) {
	const MemberCard& card = Card();
	for (const auto& skill : card.skillSet) {
		const int turns = ChargeTurns(skill);
		skillSet.push_back({skill.id, turns, turns, ActiveSkill::Create(battle, skill.id)});
	}
	if (!IsWide()) activeSkill = ActiveSkill::Create(battle, card.activeSkill.id);
	skillReady = IsCharged();
}

// Works through the loans on a list of the whole team's attacks, because an earlier loan changes
// what a later one finds. If the user has 100 and a lender of type 4 has 300 with a keptShare of
// 0.5, they end with 400 and 150; without addsOwn, a user of another type gets 300. listIndex must
// be a place in members, so this can't be asked of a relieved member.
float PlayerMonsterInstance::Attack() const {
	const auto& members = battle.rules.members;
	std::vector<float> attacks;
	for (const auto& member : members) attacks.push_back(member->stats.attack);
	for (const auto& [start, loan] : battle.skills.attackLoans) {
		if (!loan.addsOwn && loan.user->stats.type != 4) attacks[loan.user->listIndex] = 0;
		for (const auto& lender : members) {
			if (lender->stats.type != 4 || lender.get() == loan.user) continue;
			float& attack = attacks[lender->listIndex];
			attacks[loan.user->listIndex] += attack;
			attack *= loan.keptShare;
		}
	}
	return attacks[listIndex];
}

// A power of 1.5 with an attack of 200 adds 300.
void PlayerMonsterInstance::AddAttack(float power) {
	stats.attackTarget = static_cast<float>(stats.attackTarget + static_cast<double>(power) * Attack());
	StartCountUp();
}

void PlayerMonsterInstance::ScaleAttack(float factor) {
	stats.attackTarget =
		static_cast<float>(stats.attackTarget + static_cast<double>(stats.attackTarget) * factor);
	StartCountUp();
}

float PlayerMonsterInstance::TakeAttack() {
	// The observer is told while the attack is still there to be read, and not at all when there
	// is none.
	if (stats.attackTarget != 0) battle.observer.AttackTaken(*this);
	return std::exchange(stats.attackTarget, 0.f);
}

void PlayerMonsterInstance::StartCountUp() {
	battle.observer.AttackChanged(*this, BattleController::countUpDuration);
}

void PlayerMonsterInstance::Bounce() { battle.observer.MemberTouched(*this); }

// Counts the skills that show the aura. With two of them the observer hears of the first that
// comes and the last that goes.
void PlayerMonsterInstance::Mark(bool on) {
	const bool wasMarked = marks > 0;
	marks += on ? 1 : -1;
	if (wasMarked != (marks > 0)) battle.observer.MemberMarked(*this, on);
}

bool PlayerMonsterInstance::Leads() const {
	const auto& rules = battle.rules;
	return this == rules.leaderMember || (this == rules.helperMember && rules.helperSkill);
}

// A wide member is charged as soon as one of its skills is. Others also need a skill that isn't
// locked.
bool PlayerMonsterInstance::IsCharged() const {
	if (!IsWide()) return activeSkill && !activeSkill->IsLocked() && stats.skillTurnsLeft == 0;
	return std::ranges::any_of(skillSet, [](auto& skill) { return skill.turnsLeft == 0; });
}

void PlayerMonsterInstance::ChargeTurn() {
	if (!IsWide()) {
		if (stats.skillTurnsLeft > 0 && --stats.skillTurnsLeft == 0) MarkReady();
		battle.observer.SkillChargeChanged(*this);
		return;
	}
	const bool wasReady = IsCharged();
	bool isReady = false;
	for (auto& skill : skillSet) {
		if (skill.turnsLeft > 0 && --skill.turnsLeft == 0) isReady = true;
	}
	// With 1 and 3 turns left the member is announced after the first turn; the second skill adds
	// no announcement while the first is still unused.
	if (isReady && !wasReady) MarkReady();
	battle.observer.SkillChargeChanged(*this);
}

void PlayerMonsterInstance::FillCharge() {
	stats.skillTurnsLeft = 0;
	for (auto& skill : skillSet) skill.turnsLeft = 0;
	MarkReady();
	battle.observer.SkillChargeChanged(*this);
}

void PlayerMonsterInstance::ResetCharge() {
	stats.skillTurnsLeft = stats.skillTurns;
	for (auto& skill : skillSet) skill.turnsLeft = skill.turns;
	skillReady = IsCharged();
	battle.observer.SkillChargeChanged(*this);
}

// A locked skill may reach 0 turns and still not be ready, hence the new test. The sound plays for
// the first member alone until readyWasHeard is cleared.
void PlayerMonsterInstance::MarkReady() {
	skillReady = IsCharged();
	if (!skillReady) return;
	if (!std::exchange(battle.skills.readyWasHeard, true)) battle.observer.PlaySound("ready");
	battle.observer.SkillReady(*this);
}

// A wide member goes by index and ignores the choice; an index outside the set or a skill still
// charging gives none.
std::shared_ptr<ActiveSkill> PlayerMonsterInstance::FindSkill(SkillChoice choice, int index) const {
	if (IsWide()) {
		if (index < 0 || index >= static_cast<int>(skillSet.size()) || skillSet[index].turnsLeft > 0)
			return {};
		return skillSet[index].skill;
	}
	return choice == SkillChoice::Combined ? combineSkill : activeSkill;
}

bool PlayerMonsterInstance::CanUseSkill(SkillChoice choice, int index) const {
	// A member may have nothing but its part in a combined skill.
	const bool isReady = choice == SkillChoice::Combined ? stats.skillTurnsLeft == 0 : skillReady;
	if (!isReady || !canAct || battle.rules.skillBlockCount > 0) return false;
	if (battle.board.actionPending || battle.state.phase != Phase::Running) return false;
	const auto skill = FindSkill(choice, index);
	return skill && skill->CanUse();
}

// The charge is spent before the sequence starts, so a second wish during the pause is refused. A
// combined skill costs every member in combineMembers its charge, while a wide member pays with
// the chosen skill alone.
bool PlayerMonsterInstance::UseSkill(SkillChoice choice, int index) {
	if (battle.stage.lockCount > 0 || !CanUseSkill(choice, index)) return false;

	std::vector<PlayerMonsterInstance*> users{this};
	if (choice == SkillChoice::Combined) users = combineMembers;
	const auto skill = FindSkill(choice, index);
	if (IsWide()) {
		skillSet[index].turnsLeft = skillSet[index].turns;
	} else {
		for (auto* user : users) user->stats.skillTurnsLeft = user->stats.skillTurns;
	}
	for (auto* user : users) user->skillReady = false;
	++battle.state.tallies.members[listIndex].skillUses;
	battle.time.StartCoroutine(RunSkillSequence(skill, std::move(users)));
	return true;
}

// Takes its arguments by value, since they must outlive the waits. The pause is 0.5 seconds, or
// 2.3 with the cut-in.
Coroutine PlayerMonsterInstance::RunSkillSequence(
	std::shared_ptr<ActiveSkill> skill, std::vector<PlayerMonsterInstance*> users) {
	BattleHold hold = battle.TakeInputHold();
	const float pause = specialModel ? skillPause + cutInTime : skillPause;
	battle.observer.SkillStarted(*this, *skill, pause);
	co_await NextFrame();
	co_await Seconds(pause);

	battle.events.activeSkillUsed.Raise(*skill);
	skill->Activate(*this);
	battle.rules.UpdateDangerMarks();
	battle.observer.SignsChanged();
	co_await NextFrame();

	for (auto* user : users) user->FinishSkillUse();
	skillDone.Raise();
	hold.Release();
	battle.state.WriteSnapshot();
}

void PlayerMonsterInstance::FinishSkillUse() {
	skillReady = IsCharged();
	battle.observer.SkillFinished(*this);
}

// The first of equal scores wins, and a score of 0 is enough. When nothing matches, combineMembers
// keeps its old content, so it means something only while combineSkill is set.
bool PlayerMonsterInstance::ChooseCombineSkill() {
	double best = -1;
	for (auto& entry : battle.rules.combineTable) {
		double score = 0;
		auto chosen = entry.Match(*this, battle.rules.members, score);
		if (chosen.empty() || score <= best) continue;
		best = score;
		combineSkill = entry.skill;
		combineMembers = std::move(chosen);
	}
	if (best < 0) combineSkill.reset();
	return best >= 0;
}
