#include "game/ui/framework/popup_gate.h"

#include <optional>

namespace {

std::optional<DialogBuilder> notice;

} // namespace

void PopupGate::SetNotice(DialogBuilder builder) { notice = std::move(builder); }

bool PopupGate::Check() {
	if (!notice) return false;
	DialogBuilder::Show(*std::exchange(notice, {}));
	return true;
}
