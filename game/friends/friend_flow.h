#pragma once

#include "game/net/player_records.h"
#include "game/ui/requests.h"

// What a player can do with another one, from whatever screen. Each tells him how it ended.
namespace FriendFlow {

// Asks the server between two screens, then opens the other one.
void Open(int screen, Request);
void OpenRanking(), OpenInbox(), OpenFriendList(), OpenRequests();

void Search(int userId);                                             // and shows him
void Ask(RemotePlayerPtr);                                           // to become a friend
void SendGift(int userId, const std::string& name, Fn changed = {}); // stamina
void ShowMenu(RemotePlayerPtr, int rank = 0, Fn giftChanged = {});   // all that can be done with him
const std::vector<RemotePlayerPtr>& FriendsOfSomebody();             // those that ShowMenu asked for last
std::string WhoseFriends();

bool IsFriend(int userId);

} // namespace FriendFlow
