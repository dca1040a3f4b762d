/*
 * Sets up the members and their skills, brings them back from a saved battle, and exchanges a
 * member for its relief. Members, party skills and combine skills are matched with their records
 * by position, so their order must not change between setup and restoring. An exchange works like
 * a small save and load: the state is saved, effects and passive skills are taken off, the member
 * is replaced, and everything is put on again from the cards and the saved values. Both ways share
 * RestoreCharges and RestoreWhatLasts.
 */
#include "game/battle/rules/active_skill_lasting.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/restore.h"
#include "game/battle/rules/status.h"

#include <algorithm>
#include <utility>

void BattleController::CreateTeam(const SavedBattle* saved) {
	const auto add = [&](const MemberCard& first, int slot) {
		// Goes by place in the list and not by slot, since empty slots are skipped: members in
		// slots 0, 2 and 5 are saved as 0, 1 and 2. Has to be read before the new member is added.
		const bool isRelief = saved && saved->members[members.size()].isRelief;
		auto& member =
			members.emplace_back(std::make_shared<PlayerMonsterInstance>(battle, first, slot, isRelief));
		member->listIndex = static_cast<int>(members.size()) - 1;
	};
	const auto& team = battle.setup.team;
	for (std::size_t slot = 0; slot < team.size(); ++slot) {
		if (team[slot]) add(*team[slot], static_cast<int>(slot));
	}
	if (battle.setup.helper) add(*battle.setup.helper, 5);
	battle.state.tallies.members.resize(members.size());

	for (const auto& record : battle.setup.combineSkills)
		combineTable.push_back({record, ActiveSkill::Create(battle, record.skillId)});
	// An empty result keeps its place too, because AttachPassiveSkills finds the record by the
	// same index.
	for (const auto& record : battle.setup.partySkills)
		battle.team.partySkills.push_back(PartySkill::Create(battle, record.id));
	LookOverTeam();
}

// Who leads, and with which skill.
void BattleController::LookOverTeam() {
	battle.team.hasAttribute.fill(false);
	for (const auto& member : members) battle.team.hasAttribute[member->stats.element] = true;
	const auto appoint = [this](auto*& place, PlayerMonsterInstance& member, auto& skill, bool leads) {
		// An unchanged member keeps its skill object. Only a newcomer gets a new one, or none if
		// it does not lead.
		if (std::exchange(place, &member) == &member) return;
		skill = leads ? PassiveSkill2::Create(battle, member.stats.leaderSkillId) : nullptr;
	};
	const bool helperLeads = battle.setup.helper && battle.setup.helperLeads;
	// Needs at least one member; with a single one, both places point to it.
	appoint(leaderMember, *members.front(), leaderSkill, true);
	appoint(helperMember, *members.back(), helperSkill, helperLeads);
}

void BattleController::AttachPassiveSkills() {
	for (std::size_t i = 0; i < battle.team.partySkills.size(); ++i) {
		const auto& record = battle.setup.partySkills[i];
		if (const auto& skill = battle.team.partySkills[i]) skill->Attach(record.count, record.monsterIds);
	}
	if (battle.skills.leaderSeals == 0) PassiveSkill2::AttachBoth(battle);
}

void BattleController::DetachPassiveSkills() {
	// The same condition as in AttachPassiveSkills, so leader skills that were held back by a seal
	// are not taken off.
	if (battle.skills.leaderSeals == 0) PassiveSkill2::DetachBoth(battle);
	for (const auto& skill : battle.team.partySkills) {
		if (skill) skill->Detach();
	}
}

void BattleController::RestoreTeam(const SavedBattle& saved) {
	// The upper limit must be final by now, or the saved hit points would be cut to the wrong one.
	battle.team.hp = std::min(saved.teamHp, battle.team.maxHp);
	turnRecovery = saved.turnRecovery;
	hitsAllByAttribute = saved.hitsAllByAttribute;
	hitsAllBySkill = saved.hitsAllBySkill;
	for (std::size_t i = 0; i < members.size(); ++i) {
		auto& member = *members[i];
		const auto& numbers = saved.members[i];
		RestoreCharges(member, numbers);
		RestoreRule(member.activeSkill, numbers.skill);
		for (std::size_t k = 0; k < std::min(member.skillSet.size(), numbers.skillSet.size()); ++k) {
			member.skillSet[k].turnsLeft = numbers.setTurnsLeft[k];
			RestoreRule(member.skillSet[k].skill, numbers.skillSet[k]);
		}
		member.FinishSkillUse();
	}
	// If the lists differ in length, the surplus skills simply stay as they were created.
	for (std::size_t i = 0; i < std::min(saved.partySkills.size(), battle.team.partySkills.size()); ++i) {
		RestoreRule(battle.team.partySkills[i], saved.partySkills[i]);
	}
	for (std::size_t i = 0; i < std::min(saved.combineSkills.size(), combineTable.size()); ++i) {
		RestoreRule(combineTable[i].skill, saved.combineSkills[i]);
	}
	RestoreWhatLasts(saved);
	// Only here and not in RestoreWhatLasts, because an exchange of members leaves the enemies'
	// effects in place.
	RestorePanel(saved.fieldEffects, &BattleController::AddFieldEffect);
}

void BattleController::RestoreCharges(PlayerMonsterInstance& member, const SavedMember& numbers) {
	member.stats.skillTurnsLeft = numbers.turnsLeft;
	member.stats.attackTarget = numbers.attackTarget;
	member.hasSecondHit = numbers.hasSecondHit;
	member.secondElement = numbers.secondElement;
}

void BattleController::RestoreWhatLasts(const SavedBattle& saved) {
	if (battle.skills.leaderSeals == 0) {
		RestoreRule(leaderSkill, saved.leaderSkill);
		RestoreRule(helperSkill, saved.helperSkill);
	}
	TryRestore(
		saved.lastingSkills, [this](WordReader& words) { ActiveSkillLasting::LoadActive(battle, words); });
	RestorePanel(saved.teamEffects, &BattleController::AddTeamEffect);
}

void BattleController::RestorePanel(const std::vector<std::vector<int>>& effects, EffectAdder add) {
	for (const auto& effect : effects) {
		TryRestore(effect, [&](WordReader& words) {
			// An effect that cannot be made again is left out, and the others still come back.
			if (auto status = CountdownStatus::Restore(battle, words)) (this->*add)(std::move(status), false);
		});
	}
}

// --- A change of the team

void BattleController::Relieve(PlayerMonsterInstance& leaving) {
	if (leaving.isRelief || !leaving.first.relief) return;
	const int position = leaving.listIndex;
	// Before the state is saved, so that the leaving member's effects are not brought back with
	// the rest.
	EndEffectsOf(leaving);

	auto kept = battle.state.Save();
	// The newcomer gets a skill object of its own, which must not take over the progress of the
	// old one.
	if (&leaving == leaderMember) kept.leaderSkill.clear();
	if (&leaving == helperMember) kept.helperSkill.clear();
	const bool wasRebuilding = std::exchange(battle.state.resumePending, true);
	ActiveSkillLasting::EndAll(battle);
	ClearPanel(teamEffects);
	// Has to come before LookOverTeam, which may replace the very leader skills that are to be
	// taken off.
	DetachPassiveSkills();

	auto& place = members[position];
	// Keeps the old member alive, so that `leaving` stays valid to the end of this method and
	// beyond.
	relieved.push_back(std::exchange(
		place, std::make_shared<PlayerMonsterInstance>(battle, leaving.first, leaving.slotIndex, true)));
	place->listIndex = position;
	Dismiss(leaving, *place);
	LookOverTeam();

	// Back to the card's values, so that the passive skills are not put on top of what they had
	// already changed. This loses the charges, which are restored below for all but the newcomer.
	for (const auto& member : members) member->stats = StatTable(member->Card());
	battle.board.moveTime = battle.board.usualMoveTime = battle.board.baseMoveTime;
	AttachPassiveSkills();
	for (const auto& member : members)
		if (member != place) RestoreCharges(*member, kept.members[member->listIndex]);
	RestoreWhatLasts(kept);
	battle.board.moveTime = kept.moveTime; // the coming move is as it was promised
	battle.state.resumePending = wasRebuilding;

	battle.observer.MemberRelieved(leaving, *place);
	place->FillCharge();
	battle.team.RefreshHp();
	ChangeTeamHp(0, false); // tells whoever goes by them
}

void BattleController::EndEffectsOf(const PlayerMonsterInstance& member) {
	ActiveSkillLasting::EndThoseOf(member, battle);
	// Goes through a copy, because the list shrinks meanwhile; the copy also keeps the effect
	// alive until End has run.
	for (const auto& effect : std::vector(teamEffects)) {
		if (effect->user != &member) continue;
		std::erase(teamEffects, effect);
		effect->End();
	}
}

// What it has left on enemies works on, as if it were the other's.
void BattleController::Dismiss(PlayerMonsterInstance& leaving, PlayerMonsterInstance& coming) {
	for (auto* enemy : enemies) {
		for (const auto& status : enemy->statuses)
			if (status->user == &leaving) status->user = &coming;
	}
	// Relieve has noted the position beforehand, as it can no longer be read from here.
	leaving.listIndex = -1;
	leaving.activeSkill.reset();
	leaving.skillSet.clear();
	// A combination may count on the one who left, so it is dropped for the whole team, the
	// newcomer included.
	for (const auto& member : members) {
		member->combineSkill.reset();
		member->combineMembers.clear();
	}
}
