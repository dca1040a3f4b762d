/*
 * Turns the running battle into a text, checks such a text and takes this class's share back from
 * it, and keeps the turn count and the tallies. A request to save goes through WriteSnapshot,
 * which waits for the last input lock, to WriteSnapshotNow, which raises the seed, reseeds and
 * hands the text of Save to the player. On the way back a text has to pass ReadSnapshot before
 * Restore takes it over. Once `ended` is set, nothing is saved any more.
 */
#include "game/battle/rules/battle_state.h"

#include "game/battle/rules/active_skill_lasting.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/floor_attribute.h"
#include "game/battle/rules/skill.h"
#include "game/battle/rules/snapshot.h"
#include "game/battle/rules/status.h"

#include <algorithm>

namespace {

// A null rule gives an empty list, so the lists built from these keep one entry per place.
template <class Rule> std::vector<int> SaveRule(const std::shared_ptr<Rule>& rule) {
	WordWriter words;
	if (rule) rule->SaveState(words);
	return words.words;
}

template <class Effects> std::vector<std::vector<int>> SaveEffects(const Effects& effects) {
	std::vector<std::vector<int>> saved;
	for (const auto& effect : effects) {
		WordWriter words;
		effect->Save(words);
		saved.push_back(words.words);
	}
	return saved;
}

SavedMember SaveMember(const PlayerMonsterInstance& member) {
	const auto& stats = member.stats;
	SavedMember saved{member.isRelief, stats.skillTurnsLeft, stats.attack, stats.recovery,
		stats.recoveryFactor, stats.attackTarget, member.hasSecondHit, member.secondElement,
		SaveRule(member.activeSkill)};
	for (const auto& skill : member.skillSet) {
		saved.setTurnsLeft.push_back(skill.turnsLeft);
		saved.skillSet.push_back(SaveRule(skill.skill));
	}
	return saved;
}

SavedEnemy SaveEnemy(const EnemyInstance& enemy) {
	const auto& stats = enemy.stats;
	// An enemy caught while it changes form is saved as if the change were done: with the full hit
	// points of its second form, and with countdown and statuses left at their defaults.
	if (enemy.changingForm && stats.hasSecondForm) {
		const auto& form = *stats.unit->secondForm;
		return {.slot = stats.slot,
			.inSecondForm = true,
			.hp = form.maxHp,
			.element = form.element,
			.attribute = SaveRule(stats.attribute)};
	}
	return {stats.slot, enemy.inSecondForm, enemy.isHidden, enemy.delayAllowed, stats.hp, stats.element,
		stats.turnsToAttack, SaveRule(stats.attribute), SaveEffects(enemy.statuses)};
}

// In the order of BattleController::members, as the battle began.
std::vector<const MemberCard*> FirstMembers(const BattleSetup& setup) {
	std::vector<const MemberCard*> cards;
	for (const auto& card : setup.team) {
		if (card) cards.push_back(&*card);
	}
	if (setup.helper) cards.push_back(&*setup.helper);
	return cards;
}

} // namespace

BattleState::BattleState(Battle& battle) : battle(battle), lastMark(battle.time.Time().Now()) {}

SavedBattle BattleState::Save() const {
	const auto& board = battle.board;
	const auto& rules = battle.rules;
	SavedBattle saved;
	saved.phase = static_cast<int>(phase);
	saved.actionCount = actionCount;
	// The last gems of the board fill saved.gems, and those before them go to upperGems. The board
	// must hold at least as many as saved.gems, or this unsigned difference wraps.
	const auto firstCell = board.gems.size() - saved.gems.size();
	for (std::size_t i = 0; i < firstCell; ++i)
		saved.upperGems.push_back({board.gems[i]->kind, board.gems[i]->level});
	for (std::size_t i = 0; i < saved.gems.size(); ++i) {
		const auto& gem = *board.gems[firstCell + i];
		saved.gems[i] = {gem.kind, gem.level};
		// Bit i stands for gem i: hidden gems 0 and 2 give 1 + 4 = 5.
		if (gem.hidden) saved.hiddenGems |= 1 << i;
	}
	saved.seed = seed;
	saved.turnCount = turnCount;
	saved.waveIndex = rules.waveIndex;
	saved.teamSignature = TeamSignature();
	saved.teamHp = battle.team.hp;
	saved.turnRecovery = rules.turnRecovery;
	saved.moveTime = board.moveTime;
	saved.skipAttackOnce = board.skipAttackOnce;
	saved.resumeDrag = board.resumeDrag;
	saved.refillPosition = board.refillPosition;
	saved.enhancedQueue = board.enhancedQueue;
	saved.normalQueue = board.normalQueue;
	saved.attackingElements = board.attackingElements;
	saved.extraElements = board.extraElements;
	saved.hitsAllByAttribute = rules.hitsAllByAttribute;
	saved.hitsAllBySkill = rules.hitsAllBySkill;

	for (const auto& member : rules.members) saved.members.push_back(SaveMember(*member));
	for (const auto& skill : battle.team.partySkills) saved.partySkills.push_back(SaveRule(skill));
	for (const auto& entry : rules.combineTable) saved.combineSkills.push_back(SaveRule(entry.skill));
	saved.leaderSkill = SaveRule(rules.leaderSkill);
	saved.helperSkill = SaveRule(rules.helperSkill);
	saved.teamEffects = SaveEffects(rules.teamEffects);
	saved.fieldEffects = SaveEffects(rules.fieldEffects);
	WordWriter lasting;
	ActiveSkillLasting::SaveActive(battle, lasting);
	saved.lastingSkills = lasting.words;
	saved.floorAttribute = SaveRule(battle.floorAttribute);

	for (const auto* enemy : rules.enemies) {
		if (!enemy->hasFallen) saved.enemies.push_back(SaveEnemy(*enemy));
	}
	if (rules.targetEnemy) saved.targetSlot = rules.targetEnemy->stats.slot;
	saved.turnRunning = board.actionPending && (phase == Phase::TeamDown || phase == Phase::Running);
	saved.dropsCollected = rules.dropsCollected;
	saved.coinTotal = rules.coinTotal;
	saved.dropCount = rules.dropCount;
	saved.tallies = tallies;
	return saved;
}

void BattleState::WriteSnapshot() {
	// While a lock is held this is all that happens; UnlockInput writes the snapshot when the
	// count reaches 0.
	snapshotDue = true;
	if (battle.stage.lockCount == 0) WriteSnapshotNow();
}

void BattleState::WriteSnapshotNow() {
	// Leaving here doesn't touch snapshotDue, so a postponed snapshot stays due for a later
	// unlock.
	if (ended || resumePending || (battle.board.actionPending && phase == Phase::Running)) return;
	snapshotDue = false;
	battle.rules.SyncShownHitPoints();
	++actionCount;
	const double now = battle.time.Time().Now();
	tallies.playTime += static_cast<float>(now - lastMark);
	lastMark = now;
	// Raised before Save, so the saved seed is the one the generators start from now, and Restore
	// sets them to the same point.
	++seed;
	Reseed();
	battle.player.KeepBattleRecord(Save().ToText());
}

// Unlike WriteSnapshotNow this also saves while an action is pending, and it leaves seed,
// actionCount and play time alone.
void BattleState::WriteMove() {
	if (ended || resumePending || phase != Phase::Running) return;
	Reseed();
	battle.player.KeepBattleRecord(Save().ToText());
}

std::optional<SavedBattle> BattleState::ReadSnapshot(const std::string& text) const {
	auto saved = SavedBattle::FromText(text);
	if (!saved) return {};

	const auto& waves = battle.setup.waves;
	const auto isGem = [](const GemFace& gem) {
		return gem.kind >= 1 && gem.kind <= Element::heal && (gem.level == 1 || gem.level == 2);
	};
	if (saved->teamSignature != TeamSignature() || saved->phase < 0 || saved->phase > 3) return {};
	if (saved->waveIndex < 1 || saved->waveIndex > static_cast<int>(waves.size())) return {};
	// CurrentWave indexes the tallies by wave, so their number must match the floor's.
	if (!std::ranges::all_of(saved->gems, isGem) || !std::ranges::all_of(saved->upperGems, isGem) ||
		saved->tallies.waves.size() != waves.size())
		return {};

	const auto canBe = [](const SavedMember& member, const MemberCard* card) {
		return !member.isRelief || card->relief;
	};
	// This fails also when the numbers of members differ. A relief is accepted only where the card
	// has one.
	if (!std::ranges::equal(saved->members, FirstMembers(battle.setup), canBe)) return {};

	const auto& wave = waves[saved->waveIndex - 1];
	// A slot holds one enemy at most; a second one with the same slot voids the whole text.
	std::vector<bool> isTaken(wave.size());
	for (const auto& enemy : saved->enemies) {
		if (enemy.slot < 0 || enemy.slot >= static_cast<int>(wave.size()) || isTaken[enemy.slot]) return {};
		if (enemy.inSecondForm && !wave[enemy.slot].secondForm) return {};
		isTaken[enemy.slot] = true;
	}
	return saved;
}

void BattleState::Restore(const SavedBattle& saved) {
	phase = static_cast<Phase>(saved.phase);
	limitReached = phase == Phase::LimitReached;
	resumePending = firstTurnAfterResume = true;
	seed = saved.seed;
	Reseed();
	// lastBurst isn't saved, so the turns in vain start afresh: at turn 7 TurnsInVain gives 7 - 7
	// - 1 = -1, and 0 once the next turn is counted.
	turnCount = lastBurst = saved.turnCount;
	actionCount = saved.actionCount;
	tallies = saved.tallies;
}

// The weights 1, 1001, 2001 and so on make the order matter: ids 5 and 7 give 5 + 7007 = 7012,
// swapped they give 5012. Empty slots are skipped, and the helper comes last. The sum is unsigned,
// so a large one wraps with a defined result.
int BattleState::TeamSignature() const {
	unsigned sum = 0, place = 0;
	for (const auto* card : FirstMembers(battle.setup)) sum += (place++ * 1000 + 1) * card->monsterId;
	return static_cast<int>(sum);
}

// A team signature of 7012 and 3 actions give "1|12|3|" while gems are being moved.
std::string BattleState::ProgressText(bool moving) const {
	return std::to_string(moving) + "|" + std::to_string(TeamSignature() % 1000) + "|" +
		   std::to_string(actionCount) + "|";
}

void BattleState::KeepProgressText(bool moving) { battle.player.KeepProgressText(ProgressText(moving)); }

// Compares with the current actionCount, so it has to be asked after Restore and before another
// snapshot raises that count.
bool BattleState::WasMoving() const { return battle.setup.progressText == ProgressText(true); }

void BattleState::Reseed() {
	battle.random.SeedRandom(seed);
	battle.gemRandom = Random(static_cast<std::uint32_t>(seed));
}

// The turn's damage is taken and set back to 0 on each call, even when no turn is counted. The
// seed stays as it is here; reseeding puts the generators back to its start, whatever was drawn
// before.
void BattleState::CountTurn() {
	tallies.bestTurnDamage = std::max(tallies.bestTurnDamage, std::exchange(tallies.turnDamage, 0));
	if (!battle.board.turnPlayed && !firstTurnAfterResume) return;
	++turnCount;
	Reseed();
	if (firstTurnAfterResume) battle.time.StartCoroutine(ClearOpeningFlag());
}

Coroutine BattleState::ClearOpeningFlag() {
	co_await EndOfFrame();
	firstTurnAfterResume = false;
}

void BattleState::EndBattle(bool cleared, int nextScreen, bool navigate) {
	if (ended) return;
	auto& rules = battle.rules;
	// Raised whatever `cleared` says, and before ClearEvents.
	battle.events.battleCleared.Raise();
	battle.events.ClearEvents();
	PassiveSkill2::DetachBoth(battle);
	rules.ClearStatusPanels();
	rules.ClearLocks();
	battle.floorAttribute.reset();
	// Set before the player is told: from here on input changes aren't reported, snapshots are
	// refused, and another EndBattle returns at once.
	ended = true;
	battle.EndSequences();

	battle.player.LeaveBattle(
		{cleared, navigate, nextScreen, rules.waveIndex, rules.coinTotal, rules.dropCount, tallies});
}

// waveIndex counts from 1, so this must not be called while it is 0.
BattleTallies::Wave& BattleState::CurrentWave() { return tallies.waves[battle.rules.waveIndex - 1]; }

void BattleState::NoteStrike(const PlayerMonsterInstance& member) {
	const int attack = WholePart(member.stats.attackTarget);
	auto& counts = tallies.members[member.listIndex];
	++counts.strikes;
	if (battle.rules.hitsAllByAttribute[member.stats.element]) ++counts.strikesOnAll;
	tallies.highestAttack = std::max(tallies.highestAttack, attack);
	CurrentWave().highestAttack = std::max(CurrentWave().highestAttack, attack);
}

// Adds as double and lets WholePart stop the sum: 2147483000 healed and 1000 more end at
// 2147483647. A change of less than one point adds 0 but still raises the count; a change of 0
// counts nothing.
void BattleState::NoteTeamChange(float change) {
	const int whole = WholePart(std::abs(change));
	if (change > 0) {
		tallies.healed = WholePart(static_cast<double>(tallies.healed) + whole);
		++tallies.healCount;
		tallies.heals.Add(whole);
	} else if (change < 0) {
		tallies.hurt = WholePart(static_cast<double>(tallies.hurt) + whole);
		++tallies.hurtCount;
		tallies.hurts.Add(whole);
		CurrentWave().highestHurt = std::max(CurrentWave().highestHurt, whole);
	}
}

void BattleState::NoteTeamHp() {
	const int hp = WholePart(battle.team.hp);
	tallies.lowestHp = std::min(tallies.lowestHp, hp);
	CurrentWave().lowestHp = std::min(CurrentWave().lowestHp, hp);
}
