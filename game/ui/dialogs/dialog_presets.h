#pragma once

#include "game/core/game_text.h"
#include "game/ui/dialogs/dialog_builder.h"

// The game's standard message boxes. The texts of a box are "<name>_title" and "<name>_text". What is
// returned is shown by the caller.
namespace DialogPresets {

DialogBuilder Notice(std::string_view name, Fn onOk = {}, const GameText::Values& = {});
DialogBuilder Confirm(std::string_view name, Fn onYes, Fn onNo = {}, const GameText::Values& = {});
// Before something is lost for good: the golden button is the one that keeps it.
DialogBuilder Warning(std::string_view name, Fn onYes, Fn onNo = {}, const GameText::Values& = {});
// Before a floor is given up: "retreat" or "retreat_paid".
DialogBuilder GiveUp(std::string_view name, Fn onGiveUp, Fn onBack);
// Without buttons yet. What a question leads to counts: it waits until a busy hand has come to rest.
DialogBuilder Plain(std::string_view name, const GameText::Values& = {});
DialogBuilder Question(std::string_view name, const GameText::Values& = {});

// Requests.
DialogBuilder Waiting(), ModeTwoNotice();
DialogBuilder NetworkError(Fn retry, Fn back), NoNetwork(Fn retry, Fn back);
DialogBuilder ServerTrouble(std::string_view reason, Fn retry, Fn back); // of the game's own server
DialogBuilder Error(Fn onOk, int code);

// Before a floor.
DialogBuilder CardBoxFull(Fn onOk), CostLimit(int limit), LockedFloor(), StaminaTooLow(), StaminaFull();
DialogBuilder ItemNotice(int needed), ItemDialog(int needed, Fn onYes), BoxDialog(int needed, Fn onYes);
DialogBuilder StaminaOffer(Fn onYes, Fn onNo);

// Friends and login.
DialogBuilder FriendListFull(), OtherListFull(int count), OwnId(), NothingLeft();
DialogBuilder LoginSucceeded(Fn onOk = {}), LoginFailed(Fn onOk = {});

DialogBuilder LeaveConfirm(Fn onNo = {}); // quits the game
void ShowNoticeThenScreen(std::string_view name, int screenId);
// Asks how many places the card box is to grow by; each choice tells its price. So many are
// missing: the first that is enough is chosen.
void AskBoxPlaces(std::function<void(int places)> onYes, int missing = 0);

} // namespace DialogPresets
