#include "game/battle/views/stage/stage_view.h"

#include "engine/engine.h"
#include "game/battle/views/stage/backdrop.h"
#include "game/net/game_server.h"

#include <fmt/format.h>

void StageView::Show(Battle&) {
	const auto& stage = GameServer::Player().stage;
	backdrop = Prefab(fmt::format("backdrop/{}", stage ? stage->scene : 7)).Spawn<Backdrop>(Object());
	backdrop->Build(*cameras);
}
