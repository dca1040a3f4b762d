#pragma once

#include "game/net/game_server.h"

namespace GameServer {

void GetFloorHelpers(int floor, Done done, Failed failed);
void EnterFloor(Done done, Failed failed); // the chosen one
void FloorRetry(Done done, Failed failed); // 7: not enough diamonds
void FloorFail(Done done, Failed failed);
// With all that the battle has counted, as JSON. Kept until the server has acknowledged it; 7: the server
// doesn't know the run.
void ClearFloor(std::string battle, Done done, Failed failed);
using Cleared = std::function<void(const GameJSON::FloorClearData&)>;
void ResumeClear(Cleared done, Failed failed); // the kept one, of which he has seen no result
void SendFloorNumber(int number);
// The first tower that he hasn't climbed yet. Below 0: nobody is logged in.
int FirstMissingKindSixId();
constexpr int noKindSixMissing = 94743509;

// An entered floor is unfinished; a cleared one is not acknowledged yet. Never both.
bool BattlePending();
void SetBattlePending(bool on);
bool IsBattleWon(); // the unfinished one: only its end is still to be seen
void SetBattleWon();
bool IsBattleLost(); // only the server doesn't know yet
void SetBattleLost();
bool ClearPending();
void SetClearPending(bool on);

} // namespace GameServer
