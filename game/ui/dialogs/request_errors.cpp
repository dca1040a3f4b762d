/*
 * Turns the code of a failed request into a dialog. NoticeFor sorts the code first: one without a
 * notice gets the preset that names the number, an old client or maintenance goes to ShowClosed,
 * and the rest get a plain notice, which for an expired account also leads to a new login.
 */
#include "game/ui/dialogs/request_errors.h"

#include "engine/engine.h"
#include "game/bridge/publisher_service.h"
#include "game/core/local_settings.h"
#include "game/data/result_code.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "platform/lifecycle.h"
#include "platform/platform.h"

namespace {

constexpr int maintenance = 15;

// Which notice says it; null: the one that only names the code.
const char* NoticeFor(int code) {
	switch (code) {
	case ResultCode::ClientOld: return "client_old";
	case maintenance: return "maintenance";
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

// Nobody gets in. He may read elsewhere what is going on or get the new version, or leave.
void ShowClosed(int code, std::string_view name, Fn onOk) {
	Platform& platform = Engine::Get().platform;
	DialogBuilder box = DialogPresets::Plain(name);
	box.AddButton(GameText::Get("button_quit"), [&platform] { platform.lifecycle.Quit(); });
	const bool isOld = code == ResultCode::ClientOld;
	// For an old client either setting is enough to give him a page, as the update page falls back
	// to this one. With neither there is no such button.
	const std::string news = platform.application.Setting("game.web", "");
	const std::string page = isOld ? platform.application.Setting("game.update", news) : news;
	if (!page.empty()) {
		// The callback holds its own copy of the page, because this function has returned long
		// before he presses. The dialog stays open, so he can still quit afterwards.
		box.AddButton({.text = GameText::Get(isOld ? "button_update" : "button_web"),
			.onClick = [&platform, page] { platform.urls.Open(page); },
			.closesDialog = false});
	}
	box.AddButton({.onClick = std::move(onOk), .highlighted = true});
	DialogBuilder::Show(std::move(box));
}

} // namespace

void RequestErrors::ShowErrorForCode(Fn onOk, int code) {
	const char* name = NoticeFor(code);
	if (!name) return DialogBuilder::Show(DialogPresets::Error(std::move(onOk), code));
	if (code == ResultCode::ClientOld || code == maintenance) return ShowClosed(code, name, std::move(onOk));

	// Going by the notice's name keeps the list of expired codes in one place, the switch in
	// NoticeFor.
	const bool expired = std::string_view(name) == "account_expired";
	DialogBuilder::Show(DialogPresets::Notice(name, [expired, onOk = std::move(onOk)] {
		// The login starts before onOk runs, and onOk may be empty.
		if (expired) PublisherService::Instance().Login(LocalSettings::Instance().loginType.Get());
		if (onOk) onOk();
	}));
}
