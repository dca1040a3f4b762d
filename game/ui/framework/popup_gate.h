#pragma once

#include "game/ui/dialogs/dialog_builder.h"

// A notice that must be read before the next of the main screens comes up.
namespace PopupGate {

void SetNotice(DialogBuilder, int end); // until then; replaces the one that waits
bool Check();                           // shows it; false: nothing waits

} // namespace PopupGate
