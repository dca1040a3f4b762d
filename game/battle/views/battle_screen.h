/*
 * Fans the events of a battle out to the views that show it. Each observer method here hands its
 * own name and arguments to Tell, which calls the same method on the parts one after the other and
 * logs what they throw. Show and CloseText go round the parts themselves, since one hands over the
 * battle and the other needs an answer. The list of parts has to be filled before the first event,
 * for nothing is kept for a part that joins later.
 */
#pragma once

#include "game/battle/views/battle_view.h"
#include "platform/log.h"

#include <algorithm>
#include <vector>

// The battle as it is seen and touched: passes all that happens on to its parts.
class BattleScreen : public BattleView {
public:
	// They hear of everything in this order.
	std::vector<Ref<BattleView>> parts;

	// This goes round without Tell's guard: an exception from a part leaves the method, and the
	// parts after it are not shown the battle.
	void Show(Battle& battle) override {
		for (const auto& part : parts) part->Show(battle);
	}
	// Stops at the first part that has closed something, so a single call closes the text of one
	// part at most and leaves the later ones unasked. Without parts the answer is false.
	bool CloseText() override {
		return std::ranges::any_of(parts, [](const auto& part) { return part->CloseText(); });
	}

	// The pointer names the method of BattleObserver, but a call through it is still virtual, so
	// the part's own override runs. The methods below work the same way; an event that has no
	// override here does not reach the parts.
	void InputChanged(bool free) override { Tell(&BattleObserver::InputChanged, free); }
	void BoardRevealed(float seconds) override { Tell(&BattleObserver::BoardRevealed, seconds); }
	void GemPicked(const PuzzleGem& gem) override { Tell(&BattleObserver::GemPicked, gem); }
	void MoveStarted(float seconds) override { Tell(&BattleObserver::MoveStarted, seconds); }
	void GemSwapped(const GemSwap& swap) override { Tell(&BattleObserver::GemSwapped, swap); }
	void GemDropped(const PuzzleGem& gem) override { Tell(&BattleObserver::GemDropped, gem); }
	// With no arguments both of Tell's packs are empty, and the parts are called with nothing.
	void MoveEnded() override { Tell(&BattleObserver::MoveEnded); }
	void GroupCleared(const GroupClear& group) override { Tell(&BattleObserver::GroupCleared, group); }
	// The span only points at the caller's falls. A part that animates them after this call has to
	// copy what it needs.
	void GemsFalling(std::span<const GemFall> falls, float seconds) override {
		Tell(&BattleObserver::GemsFalling, falls, seconds);
	}
	void GemConverted(const GemChange& change) override { Tell(&BattleObserver::GemConverted, change); }
	void GemChanged(const PuzzleGem& gem) override { Tell(&BattleObserver::GemChanged, gem); }
	void BoardDimmed() override { Tell(&BattleObserver::BoardDimmed); }
	void BoardBrightened() override { Tell(&BattleObserver::BoardBrightened); }
	void DimReset() override { Tell(&BattleObserver::DimReset); }
	void BoardCollapsed() override { Tell(&BattleObserver::BoardCollapsed); }
	void BoardRestored(float seconds) override { Tell(&BattleObserver::BoardRestored, seconds); }
	void RowsChanged(int rowCount) override { Tell(&BattleObserver::RowsChanged, rowCount); }
	void MemberCharged(const PlayerMonsterInstance& member, int element, Vec2 centre) override {
		Tell(&BattleObserver::MemberCharged, member, element, centre);
	}
	// Amount and element convert into each other, so a wrong order would still compile: an amount
	// of 12.5 would arrive as element 12.
	void RecoveryCharged(float amount, int element, Vec2 centre) override {
		Tell(&BattleObserver::RecoveryCharged, amount, element, centre);
	}
	void TurnRecoveryChanged(float total) override { Tell(&BattleObserver::TurnRecoveryChanged, total); }
	void AttackChanged(const PlayerMonsterInstance& member, float seconds) override {
		Tell(&BattleObserver::AttackChanged, member, seconds);
	}
	void AttackTaken(const PlayerMonsterInstance& member) override {
		Tell(&BattleObserver::AttackTaken, member);
	}
	void MemberTouched(const PlayerMonsterInstance& member) override {
		Tell(&BattleObserver::MemberTouched, member);
	}
	void MemberMarked(const PlayerMonsterInstance& member, bool on) override {
		Tell(&BattleObserver::MemberMarked, member, on);
	}
	void SkillChargeChanged(const PlayerMonsterInstance& member) override {
		Tell(&BattleObserver::SkillChargeChanged, member);
	}
	void SkillReady(const PlayerMonsterInstance& member) override {
		Tell(&BattleObserver::SkillReady, member);
	}
	void SkillStarted(const PlayerMonsterInstance& member, const ActiveSkill& skill, float seconds) override {
		Tell(&BattleObserver::SkillStarted, member, skill, seconds);
	}
	// Both members have the same type, so the compiler cannot notice if they are exchanged: the
	// one who leaves comes first.
	void MemberRelieved(const PlayerMonsterInstance& leaving, const PlayerMonsterInstance& coming) override {
		Tell(&BattleObserver::MemberRelieved, leaving, coming);
	}
	void SkillFinished(const PlayerMonsterInstance& member) override {
		Tell(&BattleObserver::SkillFinished, member);
	}
	void TeamHpChanged(float change) override { Tell(&BattleObserver::TeamHpChanged, change); }
	void TeamDodged() override { Tell(&BattleObserver::TeamDodged); }
	void ComboFinished(int comboCount) override { Tell(&BattleObserver::ComboFinished, comboCount); }
	void TeamShot(const ShotAtEnemy& shot) override { Tell(&BattleObserver::TeamShot, shot); }
	void EnemyHit(const HitOnEnemy& hit) override { Tell(&BattleObserver::EnemyHit, hit); }
	void TeamAttackFinished() override { Tell(&BattleObserver::TeamAttackFinished); }
	void EnemyActing(const EnemyInstance& enemy) override { Tell(&BattleObserver::EnemyActing, enemy); }
	void EnemyShot(const ShotAtTeam& shot) override { Tell(&BattleObserver::EnemyShot, shot); }
	// The enemy is a pointer here and is handed on unchecked, so a part must look for null before
	// it uses it.
	void TeamHit(float damage, const EnemyInstance* enemy, int element) override {
		Tell(&BattleObserver::TeamHit, damage, enemy, element);
	}
	void HitsShown() override { Tell(&BattleObserver::HitsShown); }
	void PlayerTurnStarted() override { Tell(&BattleObserver::PlayerTurnStarted); }
	void EnemyHealed(const EnemyInstance& enemy, float amount) override {
		Tell(&BattleObserver::EnemyHealed, enemy, amount);
	}
	void CountdownChanged(const EnemyInstance& enemy, int turns) override {
		Tell(&BattleObserver::CountdownChanged, enemy, turns);
	}
	void EnemyDefeated(const EnemyInstance& enemy, DefeatManner manner) override {
		Tell(&BattleObserver::EnemyDefeated, enemy, manner);
	}
	void EnemyRemoved(const EnemyInstance& enemy) override { Tell(&BattleObserver::EnemyRemoved, enemy); }
	void EnemyReplaced(const EnemyInstance& enemy, float seconds) override {
		Tell(&BattleObserver::EnemyReplaced, enemy, seconds);
	}
	void EnemyRevived(const EnemyInstance& enemy, float seconds) override {
		Tell(&BattleObserver::EnemyRevived, enemy, seconds);
	}
	void EnemyChanged(const EnemyInstance& enemy) override { Tell(&BattleObserver::EnemyChanged, enemy); }
	void EnemyStatusesChanged(const EnemyInstance& enemy) override {
		Tell(&BattleObserver::EnemyStatusesChanged, enemy);
	}
	void DangerChanged(const EnemyInstance& enemy) override { Tell(&BattleObserver::DangerChanged, enemy); }
	void AttributeMarkChanged(const EnemyInstance& enemy) override {
		Tell(&BattleObserver::AttributeMarkChanged, enemy);
	}
	// Null is passed on like any other target, and the parts have to cope with it.
	void TargetChanged(const EnemyInstance* enemy) override { Tell(&BattleObserver::TargetChanged, enemy); }
	void SignsChanged() override { Tell(&BattleObserver::SignsChanged); }
	void PanelsChanged() override { Tell(&BattleObserver::PanelsChanged); }
	void WaveBuilt() override { Tell(&BattleObserver::WaveBuilt); }
	void EnemyAppearing(const EnemyInstance& enemy, float seconds) override {
		Tell(&BattleObserver::EnemyAppearing, enemy, seconds);
	}
	void EntranceFinished() override { Tell(&BattleObserver::EntranceFinished); }
	void LastWaveStarted(bool resumed) override { Tell(&BattleObserver::LastWaveStarted, resumed); }
	void DropSpawned(const FieldDrop& drop) override { Tell(&BattleObserver::DropSpawned, drop); }
	void DropCollected(const FieldDrop& drop) override { Tell(&BattleObserver::DropCollected, drop); }
	void CoinsChanged() override { Tell(&BattleObserver::CoinsChanged); }
	// A bool and a float also convert silently: exchanged, 1.5 seconds would become true and the
	// flag would become 0 or 1 second.
	void WaveAdvancing(bool boss, float seconds) override {
		Tell(&BattleObserver::WaveAdvancing, boss, seconds);
	}
	void FloorCleared() override { Tell(&BattleObserver::FloorCleared); }
	void TeamDefeated() override { Tell(&BattleObserver::TeamDefeated); }
	void TeamRevived() override { Tell(&BattleObserver::TeamRevived); }
	// The name is a view into the caller's text and is heard by each part. One that wants it later
	// must make a string of it.
	void PlaySound(std::string_view name) override { Tell(&BattleObserver::PlaySound, name); }
	// Tell takes its arguments by reference, so the effect is neither copied nor cut down to a
	// base class on its way to the parts.
	void ShowEffect(const BattleEffect& effect) override { Tell(&BattleObserver::ShowEffect, effect); }

private:
	// A part that fails shows less; the rules go on.
	template <class... P, class... A> void Tell(void (BattleObserver::*what)(P...), const A&... arguments) {
		// The try stands inside the loop, so that a part that throws does not keep the next ones
		// from hearing. The parameters and the arguments have separate packs because their types
		// differ: for GemPicked one holds `const PuzzleGem&`, the other `PuzzleGem`, and a shared
		// pack could not be deduced. No part may add to or remove from the list during an event,
		// as that can invalidate the loop's iterators.
		for (const auto& part : parts) {
			try {
				((*part).*what)(arguments...);
			} catch (const std::exception& error) {
				// The caller does not learn of the failure. What is not a std::exception passes
				// through and ends the round.
				Log(error.what());
			}
		}
	}
};
