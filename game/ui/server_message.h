#pragma once

#include <functional>

// What the server answers to a question of the player.
namespace ServerMessage {

enum Mode { About, Codes, Events, Trouble };
void Show(Mode);
void OpenRewards(); // with what lies there now

} // namespace ServerMessage
