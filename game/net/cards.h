#pragma once

#include "game/core/sort_key.h"
#include "game/net/game_server.h"

namespace GameServer {

// 25 uids. The leader of `team`, which is in use, stands for the player.
void SaveTeams(int team, std::vector<int> decks, Done done, Failed failed, bool quiet = false);
void MergeCards(int card, std::vector<int> materials, Done done, Failed failed);
void EvolveCard(int card, std::vector<int> materials, Done done, Failed failed);
void SellCards(std::vector<int> cards, Done done, Failed failed);
// Tells his friends of a card; only with the player's consent, else done at once.
void SendCardMessage(Done done, int card, int monster);

// Whose list it is: the box shows teams and leader first, the selling and merging lists only what is free.
enum class CardOrder {
	TeamFirst = 1,
	Plain = 2,
	LeaderFirst = 3,
	Free = 4, // ends the work on a card, too
	FreeOfFocus = 5,
};

std::vector<CardPtr> SortCards(SortKey key, CardOrder order); // the player's
// Whoever looks for his favourites, or for cards to evolve, sees those before his teams. 0: teams come first.
int RanksBeforeTeams(SortKey);
std::vector<CardPtr> SortCatalogueCards(SortKey key); // one of every kind in the book
// Bits 0 to 4 choose elements, 5 to 13 racial types; none of a kind chooses all.
std::vector<CardPtr> FilterCards(const std::vector<CardPtr>& cards, int mask);

// Those that the team has, together with its helper.
std::vector<TeamSkill> FindTeamSkills(std::vector<CardPtr> team, const RemotePlayerPtr& helper = {});

// The special team, of a floor that lends one: from the last look at it until the run has ended.
void SetTeamCardIds(const std::vector<int>& lentCards, bool fromCache = false);
void ApplyTeamCards(const std::vector<CardPtr>& cards);
void ResetTeamCards(); // the own team counts again

} // namespace GameServer
