/*
 * Declares the requests about friends, rankings and chat, and the sorting and filtering of players
 * for the lists that show them. Some fill the player's state and call a plain Done; the others
 * hand their result to the callback and store nothing.
 */
#pragma once

#include "game/core/sort_key.h"
#include "game/data/requests/friends.h"
#include "game/net/game_server.h"

namespace GameServer {

// Quiet is for a refresh in the background; friendListStored passes the flag on.
void GetFriends(Done done, Failed failed, bool quiet = false);
void GetFriendRequests(Done done, Failed failed);
// The player's own list stays untouched.
void GetFriendsOf(int user, std::function<void(std::vector<RemotePlayerPtr>)> done, Failed failed);
void SearchUser(int user, std::function<void(RemotePlayerPtr)> done, Failed failed); // 7: none
void SendFriendRequest(int user, Done done, Failed failed);
void AcceptFriendRequest(int user, Done done, Failed failed);
void RemoveFriendRequest(int user, Done done, Failed failed);
// Requests whose sender isn't among the friends afterwards are kept.
void AcceptAllFriendRequests(Done done, Failed failed);
void RemoveAllFriendRequests(Done done, Failed failed);
void RemoveFriend(int user, Done done, Failed failed);

using Lines = std::function<void(const GameJSON::LinesData&)>;
// Also raises rankingLoaded or rankingFailed, after the callback.
void GetRankingList(Lines done, Failed failed, bool quiet = false);
void GetRanking(std::function<void(const GameJSON::RankingData&)> done, Failed failed); // of all players
void SendChat(int user, std::string text, Text done, Failed failed);

// Friends or helpers, by their leader cards.
std::vector<RemotePlayerPtr> SortPlayers(std::vector<RemotePlayerPtr> players, SortKey key);
std::vector<RemotePlayerPtr> FilterPlayers(const std::vector<RemotePlayerPtr>& players, int mask); // as cards

} // namespace GameServer
