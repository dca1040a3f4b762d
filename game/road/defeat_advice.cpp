#include "game/road/defeat_advice.h"

#include "game/battle/rules/battle.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

// Not once in all the battle, in the wave that felled him, or in his last turns.
bool HasMovedInVain(const Battle& battle) {
	const auto& waves = battle.state.tallies.waves;
	const auto& last = waves[battle.rules.waveIndex - 1];
	return std::ranges::all_of(waves, [](const auto& wave) { return wave.bestCombo == 0; }) ||
		   (last.bestCombo == 0 && last.enemyAttacks > 1) || battle.state.TurnsInVain() >= 2;
}

bool HasForgottenSkills(const Battle& battle) {
	const auto hasUsed = [](const auto& member) { return member.skillUses > 0; };
	const auto isReady = [&](const auto& member) { // since before the turn that felled him
		return member->skillReady && member->canAct && member->stats.skillTurns <= battle.state.turnCount;
	};
	return battle.rules.skillBlockCount == 0 && std::ranges::none_of(battle.state.tallies.members, hasUsed) &&
		   std::ranges::any_of(battle.rules.members, isReady);
}

// He could have taken somebody of it along.
bool IsMissing(const Battle& battle, int element) {
	if (element == Element::none || battle.team.hasAttribute[element]) return false;
	return std::ranges::any_of(GameServer::Player().profile->cards.cards, [element](const auto& entry) {
		return entry.second->element == element && entry.second->maxLevel > 1;
	});
}

// One that beats an enemy.
int MissingElement(const Battle& battle) {
	for (const EnemyInstance* enemy : battle.rules.enemies) {
		const int beating = enemy->GetWeakness();
		if (enemy->IsActive() && IsMissing(battle, beating)) return beating;
	}
	return Element::none;
}

// Some gems burst for nobody.
bool LacksAnElement(const Battle& battle) {
	for (int element = 1; element < Element::heal; ++element)
		if (IsMissing(battle, element)) return true;
	return false;
}

// Somebody in his box who would fit into the team in place of a far weaker one; empty: nobody.
std::string AdviceToSwap(const PlayerState& player) {
	constexpr float farStronger = 1.5f;
	const TeamCards& team = player.ActiveTeam();
	const int room = player.profile->user.cost - team.TotalCost();
	for (const CardPtr& member : team.Cards())
		for (const auto& [uid, card] : player.profile->cards.cards)
			if (card->element == member->element && card->id != member->id &&
				float(card->Stat2()) >= farStronger * float(member->Stat2()) &&
				card->cost - member->cost <= room && !std::ranges::count(team.Uids(), uid))
				return GameText::Format("defeat_swap", {{"name", card->Name()}, {"member", member->Name()}});
	return {};
}

// What he owns makes somebody in his team stronger at once.
std::string AdviceToGrow(const PlayerState& player) {
	const CardCollection& box = player.profile->cards;
	const int coins = player.profile->user.coins;
	const bool hasFood = std::ranges::any_of(
		box.cards, [](const auto& entry) { return !entry.second->IsInUse() && !entry.second->IsMarked1(); });
	for (const CardPtr& card : player.ActiveTeam().Cards()) {
		const bool isGrown = card->Level() >= card->maxLevel;
		if (!isGrown && hasFood && coins >= card->Level100())
			return GameText::Format("defeat_power_up", {{"name", card->Name()}});
		if (isGrown && card->HasEvolveMaterials() && coins >= card->EvolveValue())
			return GameText::Format("defeat_evolve", {{"name", card->Name()}});
	}
	const bool hasCleared = player.profile->user.exp > 0;
	return GameText::Get(hasCleared ? "defeat_gather" : "defeat_combo");
}

} // namespace

DefeatAdvice AdviceAfter(const Battle& battle) {
	const PlayerState& player = GameServer::Player();
	if (HasMovedInVain(battle)) return {GameText::Get("defeat_nothing_burst")};
	const bool isLent = !player.specialTeam.IsEmpty(); // he can't choose or change it
	if (!isLent && player.HasRoomInTeam()) return {GameText::Get("defeat_room"), true};
	if (HasForgottenSkills(battle)) return {GameText::Get("defeat_no_skill")};
	if (isLent) return {GameText::Get("defeat_combo")};
	if (const int missing = MissingElement(battle); missing != Element::none)
		return {GameText::Get(fmt::format("defeat_lacks_{}", missing)), true};
	if (LacksAnElement(battle)) return {GameText::Get("defeat_lacks_any"), true};
	if (std::string swap = AdviceToSwap(player); !swap.empty()) return {std::move(swap), true};
	return {AdviceToGrow(player)};
}
