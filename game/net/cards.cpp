#include "game/net/cards.h"

#include "game/data/requests/cards.h"
#include "game/net/ask.h"

namespace GameServer {

void SaveTeams(int team, std::vector<int> decks, Done done, Failed failed) {
	Ask(request::TeamSave{.team = team, .decks = std::move(decks)}, std::move(done), std::move(failed));
}

void MergeCards(int card, std::vector<int> materials, Done done, Failed failed) {
	Ask(
		request::CardMerge{.card = card, .materials = std::move(materials)},
		[done = std::move(done)](const GameJSON::CardMerge& answer) {
			Player().mergeGain = answer.data ? answer.data->gain : 0;
			InvokeCallback(done);
		},
		std::move(failed));
}

void EvolveCard(int card, std::vector<int> materials, Done done, Failed failed) {
	Ask(
		request::CardEvolve{.card = card, .materials = std::move(materials)},
		[done = std::move(done)](const GameJSON::CardEvolve& answer) {
			Player().evolved = answer.data;
			InvokeCallback(done);
		},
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

} // namespace GameServer
