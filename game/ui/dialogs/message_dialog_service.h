#pragma once

#include "game/data/requests/gifts.h"
#include "game/ui/effects/pop_effect.h"

// Tells the player what he has got, over whatever is up. A new message takes the place of the one before;
// both callbacks run when it is closed.
namespace MessageDialogService {

using enum GameJSON::Rewards::Reward;

// Cards and draws show themselves elsewhere. The title tells what it is for.
void ShowReward(int reward, int amount, Fn onClose = {}, std::string title = {});
void ShowError(Fn onClose = {}); // there is nothing left to give
// `picture` is one of ui/common, in place of the kind's own.
void Open(
	PopEffect::Kind, std::string title, std::string message, Fn onClose = {}, const char* picture = nullptr);

} // namespace MessageDialogService
