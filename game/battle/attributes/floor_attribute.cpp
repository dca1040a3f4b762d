/*
 * Limits a floor to a number of turns and brings the team down when they run out with the floor
 * uncleared. The count drops at turn starts and is shown after each change. Loading restores it
 * and then calls Begin itself, so that listening and display start with the saved number.
 */
#include "game/battle/rules/floor_attribute.h"

#include "game/battle/rules/battle.h"
#include "game/battle/rules/snapshot.h"

#include <algorithm>

namespace {

// The floor must be cleared within so many turns.
class FloorAttributeTurnLimit : public FloorAttribute {
public:
	FloorAttributeTurnLimit(Battle& battle, int turns) : FloorAttribute(battle), turnsLeft(turns) {}

	void Begin() override;
	int TurnsLeft() const override { return turnsLeft; }
	void SaveState(WordWriter& words) const override { words.Add(turnsLeft); }
	void LoadState(WordReader&) override;

private:
	void OnTurnStarted();
	bool IsFloorCleared() const;
	void EndBattle();
	void Show() const;

	int turnsLeft;
};

void FloorAttributeTurnLimit::Begin() {
	Listen(battle.events.turnStarted, &FloorAttributeTurnLimit::OnTurnStarted);
	Show();
}

void FloorAttributeTurnLimit::LoadState(WordReader& words) {
	turnsLeft = words.Next();
	Begin();
	// The team fell in its last turn.
	if (turnsLeft <= 0 && !IsFloorCleared()) battle.state.limitReached = true;
}

void FloorAttributeTurnLimit::OnTurnStarted() {
	// A turn start with no turn played costs nothing, except for the first after a resume.
	if (!battle.board.turnPlayed && !battle.state.firstTurnAfterResume) return;
	--turnsLeft;
	Show();
	if (turnsLeft <= 0 && !IsFloorCleared()) EndBattle();
}

bool FloorAttributeTurnLimit::IsFloorCleared() const {
	// An enemy at 0 hit points that is changing its form still counts as standing.
	return battle.rules.waveIndex >= battle.rules.waveCount &&
		   std::ranges::all_of(battle.rules.enemies,
			   [](const EnemyInstance* enemy) { return enemy->stats.hp <= 0 && !enemy->changingForm; });
}

void FloorAttributeTurnLimit::EndBattle() {
	// Set before the hit points go, so that whatever reacts to the team's fall can already see the
	// cause.
	battle.state.limitReached = true;
	battle.observer.ShowEffect({.name = "limit"});
	battle.rules.ChangeTeamHp(-battle.team.hp, false);
}

void FloorAttributeTurnLimit::Show() const {
	battle.observer.ShowEffect({.name = "turnsLeft", .amount = float(turnsLeft)});
}

} // namespace

std::shared_ptr<FloorAttribute> FloorAttribute::Create(Battle& battle, int id, int value) {
	// Other ids give null, so the caller must check the result.
	if (id == 1) return std::make_shared<FloorAttributeTurnLimit>(battle, value);
	return nullptr;
}
