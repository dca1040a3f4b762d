/*
 * Changes the speed of the battle's clock after a delay.
 */
#include "game/battle/rules/battle_time_keeper.h"

Coroutine BattleTimeKeeper::SetTimeScaleAfter(float delay, float scale) {
	co_await Seconds(delay);
	Time().scale = scale;
}
