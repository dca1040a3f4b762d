/*
 * Turns a saved battle into text and back. One Exchange walks the fields in a single order for
 * both directions, so writing and reading can't drift apart. The numbers begin with
 * snapshotFormat, and FromText gives nothing unless the text decodes, that format matches and the
 * fields use up exactly the numbers there are.
 */
#include "game/battle/rules/saved_battle.h"

#include "game/battle/rules/battle_state.h"
#include "game/battle/rules/number_text.h"
#include "game/battle/rules/snapshot.h"

#include <type_traits>

namespace {

// Changes whenever the order or the meaning of the numbers does.
constexpr int snapshotFormat = -7;

// Goes through a snapshot's numbers in one order, whether they are written or read.
class Exchange {
public:
	// The constructor fixes the direction: the other pointer stays null, and the operators test
	// only reader to choose between them.
	explicit Exchange(WordWriter& writer) : writer(&writer) {}
	explicit Exchange(WordReader& reader) : reader(&reader) {}

	void operator()(int& value) { reader ? void(value = reader->Next()) : writer->Add(value); }
	void operator()(float& value) { reader ? void(value = reader->NextFloat()) : writer->AddFloat(value); }
	void operator()(bool& value) { reader ? void(value = reader->Next() != 0) : writer->Add(value); }

	// No count is stored, as the type fixes the size. Going from 7 to 8 elements would shift all
	// that follows, so it needs a new snapshotFormat.
	template <class T, std::size_t size> void operator()(std::array<T, size>& values) {
		for (auto& value : values) (*this)(value);
	}
	// The count goes first, then the elements: {4, 9} is written as 2, 4, 9. In nested vectors
	// each inner one has its own count, and an empty one is just 0.
	template <class T> void operator()(std::vector<T>& values) {
		if (reader) {
			values.resize(reader->NextCount());
		} else {
			writer->Add(static_cast<int>(values.size()));
		}
		for (auto& value : values) (*this)(value);
	}

	void operator()(GemFace& gem) { All(gem.kind, gem.level); }
	void operator()(Span& span) { All(span.lowest, span.highest); }
	void operator()(SavedMember& member) {
		All(member.isRelief, member.turnsLeft, member.attack, member.recovery, member.recoveryFactor);
		All(member.attackTarget, member.hasSecondHit, member.secondElement);
		All(member.skill, member.setTurnsLeft, member.skillSet);
	}
	void operator()(SavedEnemy& enemy) {
		All(enemy.slot, enemy.inSecondForm, enemy.isHidden, enemy.delayAllowed, enemy.hp, enemy.element);
		All(enemy.turnsToAttack, enemy.attribute, enemy.statuses);
	}
	void operator()(BattleTallies::Member& member) {
		All(member.damage, member.skillDamage, member.attackHits, member.hits, member.skillHits);
		All(member.strikes, member.strikesOnAll, member.skillUses);
	}
	void operator()(BattleTallies::Wave& wave) {
		All(wave.startHp, wave.lowestHp, wave.highestAttack, wave.bestCombo, wave.highestHurt,
			wave.enemyAttacks);
	}
	void operator()(BattleTallies& tallies) {
		All(tallies.members, tallies.waves, tallies.damage, tallies.hitCount, tallies.hits);
		All(tallies.turnDamage, tallies.bestTurnDamage, tallies.lastWaveDamage);
		All(tallies.healed, tallies.healCount, tallies.heals, tallies.hurt, tallies.hurtCount, tallies.hurts);
		All(tallies.lowestHp, tallies.highestAttack, tallies.bestMultiplier);
		All(tallies.enemiesMet, tallies.enemiesDefeated, tallies.coinsOffered, tallies.enemyAttacks);
		All(tallies.cellSteps, tallies.wavesFinished, tallies.defeats, tallies.continues, tallies.playTime);
	}
	// This order is that of the text, not that of the struct. A field missing here would come back
	// with its default value.
	void operator()(SavedBattle& battle) {
		All(battle.phase, battle.actionCount, battle.gems, battle.seed, battle.turnCount, battle.waveIndex);
		All(battle.teamSignature, battle.teamHp, battle.turnRecovery, battle.hiddenGems, battle.upperGems,
			battle.moveTime);
		All(battle.skipAttackOnce, battle.resumeDrag, battle.refillPosition);
		All(battle.enhancedQueue, battle.normalQueue, battle.attackingElements, battle.extraElements);
		All(battle.hitsAllByAttribute, battle.hitsAllBySkill);
		All(battle.members, battle.partySkills, battle.combineSkills, battle.leaderSkill, battle.helperSkill);
		All(battle.teamEffects, battle.fieldEffects, battle.lastingSkills, battle.floorAttribute);
		All(battle.turnRunning, battle.dropsCollected);
		All(battle.enemies, battle.targetSlot, battle.coinTotal, battle.dropCount, battle.tallies);
	}

private:
	// The comma fold runs strictly from left to right, which keeps the numbers in the order of the
	// arguments.
	template <class... Values> void All(Values&... values) { ((*this)(values), ...); }

	WordWriter* writer = nullptr;
	WordReader* reader = nullptr;
};

} // namespace

// Phase is saved as its number, so renumbering the enum changes what older texts mean.
bool SavedBattle::IsTimeUp() const { return phase == static_cast<int>(Phase::LimitReached); }

std::string SavedBattle::ToText() const {
	WordWriter words;
	words.Add(snapshotFormat);
	// Exchange takes its values by non-const reference because it may also fill them, so a const
	// battle has to be copied first.
	auto copy = *this;
	Exchange{words}(copy);
	return NumberText::EncodeChecked(words.words);
}

std::optional<SavedBattle> SavedBattle::FromText(const std::string& text) {
	const auto numbers = NumberText::DecodeChecked(text);
	if (!numbers) return {};
	try {
		WordReader words(*numbers);
		// Checked before any field is read, since in another format the same numbers would land in
		// the wrong fields.
		if (words.Next() != snapshotFormat) return {};
		SavedBattle saved;
		Exchange{words}(saved);
		// Numbers left over mean that the text doesn't fit this list of fields, even if each read
		// succeeded.
		if (!words.AtEnd()) return {};
		return saved;
	} catch (const std::out_of_range&) {
		// Other kinds of exception aren't caught here and reach the caller.
		return {};
	}
}
