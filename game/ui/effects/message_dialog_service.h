#pragma once

#include "game/ui/effects/pop_effect.h"

// Tells the player what he has got, over whatever is up. A new message takes the place of the one before,
// whose callback does not run.
namespace MessageDialogService {

// What can be given, as the server numbers it.
enum Reward {
	Diamonds = 1,
	Coins,
	OneCard,
	FriendPoints,
	Stamina,
	Draw,
	BoxPlaces = 13,
	Friends,
	Boost = 105
};

void ShowReward(int reward, int amount, Fn onClose = {}); // cards and draws show themselves elsewhere
void ShowError(Fn onClose = {});                          // it could not be given
void Open(PopEffect::Kind, std::string title, std::string message, Fn onClose = {});

} // namespace MessageDialogService
