#pragma once

#include "game/data/requests/gifts.h"
#include "game/ui/widgets/reward_icon.h"

// Everything that the player fetches by a touch: rewards of the list and of a running event.
namespace RewardClaim {

std::string NameOf(int kind, int param);       // "3,000 coins"
std::string ReasonOf(const std::string& text); // what a reward is for
BonusDayRecord ToPicture(const GameJSON::RewardRecord&);

// What stands for a reward where none has come from the server.
inline GameJSON::RewardRecord FixedReward() { return {.id = 10600, .kind = 0, .param = 123}; }

// Fetches it and shows what it is. `ended` hears whether it is gone from the player's list; a reward for
// which there is no room now stays.
void Claim(const GameJSON::RewardRecord&, std::function<void(bool isGone)> ended);

// All that the player has room for, told in one message.
void ClaimAll(Fn ended);

} // namespace RewardClaim
