#include "game/ui/dialogs/request_errors.h"

#include "game/bridge/publisher_service.h"
#include "game/core/local_settings.h"
#include "game/data/result_code.h"
#include "game/ui/dialogs/dialog_presets.h"

namespace {

// Which notice says it; null: the one that only names the code.
const char* NoticeFor(int code) {
	switch (code) {
	case 14: return "client_old";
	case 15: return "maintenance";
	case ResultCode::FloorClosed: return "floor_closed";
	case ResultCode::RequirementMissing: return "requirement_missing";
	case ResultCode::NotEnoughStamina: return "stamina_missing";
	case 1000:
	case 1002:
	case 2004: return "account_expired";
	case 1004:
	case 1005:
	case 2000:
	case 2001: return "account_refused";
	default: return nullptr;
	}
}

} // namespace

void RequestErrors::ShowErrorForCode(Fn onOk, int code) {
	const char* name = NoticeFor(code);
	if (!name) return DialogBuilder::Show(DialogPresets::Error(std::move(onOk), code));

	const bool expired = std::string_view(name) == "account_expired";
	DialogBuilder::Show(DialogPresets::Notice(name, [expired, onOk = std::move(onOk)] {
		if (expired) PublisherService::Instance().Login(LocalSettings::Instance().loginType.Get());
		if (onOk) onOk();
	}));
}
