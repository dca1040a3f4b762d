/*
 * Requests about gifts, which answer later through their callbacks: done takes the result, failed
 * a code. GetRewardList fills the player's own list, from which RewardListPaid strikes what it
 * claimed; GetRewardListPage gives its page to the caller alone.
 */
#pragma once

#include "game/net/game_server.h"

namespace GameServer {

using Lines = std::function<void(const GameJSON::LinesData&)>;
using Ids = std::function<void(std::vector<std::string>)>;
void GetInboxList(Lines done, Failed failed, bool quiet = false);
void ClaimStamina(const std::vector<std::string>& ids, Ids done, Failed failed);
void SendStamina(int user, Ids done, Failed failed);

using Rewards = std::function<void(std::vector<GameJSON::RewardRecord>)>;
void GetRewardList(int a, int b, int c, Done done, Failed failed);
void GetRewardListPage(int page, Rewards done, Failed failed);
void RewardListPaid(int id, Done done, Failed failed);     // claims it
void WishForPresent(int option, Done done, Failed failed); // for every day; as in request::SendOption

void SubmitCode(std::string code, Text done, Failed failed);

} // namespace GameServer
