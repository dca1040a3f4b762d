#pragma once

#include "game/ui/dialogs/dialog_builder.h"

// The game's standard message boxes. A builder that is returned is shown by the caller.
namespace DialogPresets {

DialogBuilder Notice(std::string_view titleKey, std::string_view messageKey, Fn onOk = {});
DialogBuilder Confirm(std::string_view titleKey, std::string_view messageKey, Fn onYes, Fn onNo = {});

DialogBuilder Waiting(), ModeTwoNotice();
DialogBuilder NetworkError(Fn retry, Fn back = {}), NoNetwork(Fn retry, Fn back = {});
DialogBuilder Error(Fn onOk, int code);
DialogBuilder LeaveConfirm(Fn onYes);

// Before a floor.
DialogBuilder CardBoxFull(Fn onOk), CostLimit(Fn onOk = {}), LockedFloor(), StaminaTooLow(), StaminaFull();
DialogBuilder ItemNotice(int needed), ItemDialog(int needed, Fn onYes), BoxDialog(int needed, Fn onYes);
DialogBuilder StaminaOffer(int screenId, Fn onYes, Fn onNo);

DialogBuilder FriendListFull(int count), OtherListFull(int count), OwnId(), NothingLeft();
DialogBuilder LoginSucceeded(Fn onOk = {}), LoginFailed(Fn onOk = {});
void ShowNoticeThenScreen(std::string_view titleKey, std::string_view messageKey, int screenId);

} // namespace DialogPresets
