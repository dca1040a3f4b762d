#pragma once

#include "game/ui/look.h"
#include "game/ui/widgets/label_button.h"

// What a dialog lets the player choose: the target of a DialogBuilderChoice. It waits out of view until the
// dialog takes it in.
namespace ConfirmRow {

LabelButton& Create(std::string text, Vec2 size, int fontSize = Look::body);

}
