#pragma once

#include "game/core/game_text.h"
#include "game/net/game_server.h"

using Request = std::function<void(GameServer::Done, GameServer::Failed)>;

// Sends a request that the player waits for, and tells him so when it takes longer than a moment. One that
// comes too soon after the same one waits its turn.
void SendAwaited(const Request&, GameServer::Done, GameServer::Failed);

// The same between two screens: `change` names the next one. After a failure the one that asked comes back.
void SendThenChangeScreen(Request, std::string refusalNotice, Fn change);

// Most failures are told before the sender hears of them, if the request is one that is `awaited`.
bool IsFailureTold(int code);
// Of the others this shows the notice, then goes on.
void TellRefusal(int code, std::string_view notice, Fn then, const GameText::Values& = {});
