#include "game/ui/framework/popup_gate.h"

#include "game/net/game_server.h"

#include <optional>

namespace {

struct Waiting {
	std::optional<DialogBuilder> notice;
};

} // namespace

void PopupGate::SetNotice(DialogBuilder builder) {
	GameServer::Player().Of<Waiting>().notice = std::move(builder);
}

bool PopupGate::Check() {
	auto& notice = GameServer::Player().Of<Waiting>().notice;
	if (!notice) return false;
	DialogBuilder::Show(*std::exchange(notice, {}));
	return true;
}
