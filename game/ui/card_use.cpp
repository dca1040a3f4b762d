/*
 * Decides what a card is good for and puts that into words. UseOf makes the decision, and
 * CardProgress turns it into a line for the use and, where there is something to tell, a line for
 * what comes next.
 */
#include "game/ui/card_use.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"

#include <algorithm>

// Looks through the materials of the whole catalogue at each call.
static bool IsNeededToEvolve(int monster) {
	return std::ranges::any_of(GameServer::Catalogue().monsters, [monster](const auto& entry) {
		return std::ranges::find(entry.second.materials, monster) != entry.second.materials.end();
	});
}

// The order counts: a material for evolution is named as such whatever its two values are. Equal
// values give Sale.
CardUse UseOf(const Card& card) {
	if (card.maxLevel > 1) return CardUse::Fighting;
	if (IsNeededToEvolve(card.id)) return CardUse::Evolution;
	return card.ValueA() > card.ValueB() ? CardUse::PowerUp : CardUse::Sale;
}

CardProgress::CardProgress(const Card& card) {
	switch (UseOf(card)) {
	case CardUse::PowerUp:
		stands = GameText::Get("use_power_up");
		next = GameText::Format("use_brings_experience", {{"exp", Common::FormatNumber(card.ValueA())}});
		return;
	case CardUse::Evolution: stands = GameText::Get("use_evolution"); return;
	case CardUse::Sale:
		stands = GameText::Get("use_sale");
		next = GameText::Format("use_brings_coins", {{"coins", Common::FormatNumber(card.ValueB())}});
		return;
	case CardUse::Fighting: break;
	}
	stands = GameText::Format("card_level_of", {{"level", card.Level()}, {"max", card.maxLevel}});
	// At the highest level `next` stays empty. A level that spans 500 with 120 gained leaves 380
	// to go.
	if (card.Level() < card.maxLevel)
		next = GameText::Format(
			"card_next", {{"exp", Common::FormatNumber(card.ExpSpanOfLevel() - card.ExpIntoLevel())}});
}
