/*
 * Holds one notice for the player, together with its end. Check takes it out in either case, so
 * one whose time has passed is dropped unseen.
 */
#include "game/ui/framework/popup_gate.h"

#include "game/core/common.h"
#include "game/net/game_server.h"

#include <optional>

namespace {

struct Waiting {
	std::optional<DialogBuilder> notice;
	int end = 0;
};

} // namespace

void PopupGate::SetNotice(DialogBuilder builder, int end) {
	GameServer::Player().Of<Waiting>() = {std::move(builder), end};
}

bool PopupGate::Check() {
	auto [notice, end] = std::exchange(GameServer::Player().Of<Waiting>(), {});
	if (!notice || Common::HasTimePassed(end)) return false;
	DialogBuilder::Show(std::move(*notice));
	return true;
}
