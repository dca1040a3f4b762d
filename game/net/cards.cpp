/*
 * Sends what the player does with his cards and sets up the special team that a floor lends him.
 * Saving, merging, evolving and selling go through Ask, which applies the answer to the player
 * before the caller hears of it. The special team lives in Player().specialTeam, with its ids in
 * KeyedStore so that it can be set up again from there.
 */
#include "game/net/cards.h"

#include "game/data/requests/cards.h"
#include "game/net/ask.h"
#include "game/net/keyed_store.h"

namespace GameServer {

void SaveTeams(int team, std::vector<int> decks, Done done, Failed failed, bool quiet) {
	request::EndPoint endPoint = request::TeamSave::endPoint;
	// A quiet save differs in this flag alone; the wait mode stays that of the request.
	endPoint.awaited = !quiet;
	Ask(
		request::TeamSave{.team = team, .decks = std::move(decks)},
		[done = std::move(done)](const auto&) { InvokeCallback(done); }, std::move(failed), endPoint);
}

void MergeCards(int card, std::vector<int> materials, Done done, Failed failed) {
	Ask(request::CardMerge{.card = card, .materials = std::move(materials)}, std::move(done),
		std::move(failed));
}

void EvolveCard(int card, std::vector<int> materials, Done done, Failed failed) {
	Ask(request::CardEvolve{.card = card, .materials = std::move(materials)}, std::move(done),
		std::move(failed));
}

void SellCards(std::vector<int> cards, Done done, Failed failed) {
	Ask(request::CardSell{.cards = std::move(cards)}, std::move(done), std::move(failed));
}

void SendCardMessage(Done done, int card, int monster) {
	if (!LocalSettings::Instance().shareCards) return InvokeCallback(done);
	Ask(request::SendCardMessage{.card = card, .monster = monster}, done,
		[done](int) { InvokeCallback(done); });
}

void SetTeamCardIds(const std::vector<int>& lentCards, bool fromCache) {
	// Ids that come from the store needn't be written back to it.
	if (!fromCache) KeyedStore::Put(KeyedStore::teamCards, JoinNumbers(lentCards));
	std::vector<CardPtr> cards;
	for (const int id : lentCards) {
		const auto found = Catalogue().lentCards.find(id);
		// An id that the catalogue lacks takes no slot; the cards after it move up.
		if (found == Catalogue().lentCards.end()) continue;
		const master::LentCard& lent = found->second;
		cards.push_back(std::make_shared<Card>(lent.monster, lent.level, lent.skill));
		cards.back()->uid = id;
	}
	ApplyTeamCards(cards);
}

void ApplyTeamCards(const std::vector<CardPtr>& cards) {
	// Emptied first, so that a shorter team leaves no card of the former one behind.
	TeamCards& team = Player().specialTeam = {};
	// Cards beyond the number of slots are dropped.
	std::copy_n(cards.begin(), std::min(cards.size(), team.slots.size()), team.slots.begin());
}

void ResetTeamCards() {
	// Spares the disk when no team is lent.
	if (Player().specialTeam.IsEmpty()) return;
	KeyedStore::Put(KeyedStore::teamCards, "");
	KeyedStore::Flush(KeyedStore::Group::Game);
	Player().specialTeam = {};
}

} // namespace GameServer
