#include "game/ui/issue_reporter.h"

#include "engine/engine.h"
#include "game/bridge/system_information.h"
#include "game/core/game_constants.h"
#include "game/core/watchdog.h"
#include "game/net/account.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "platform/text.h"

#include <fmt/format.h>

// Together they stay below what the server takes, though on the way a sign may become three.
constexpr std::size_t mostLog = 60'000, mostPicture = 700'000;

IssueReporter::IssueReporter(bool withPicture)
	: log(Watchdog::GetLog(false).substr(0, mostLog)),
	  place(fmt::format("screen {}, {} renderers, {} emitters", ScreenManager::CurrentScreenKind(),
		  World::Get().renderers.size(), World::Get().particles.size())),
	  device(fmt::format("{}, version {}, {} bundles", Native::SystemInformation::GetDeviceInfo(),
		  Native::SystemInformation::GetApplicationVersion(), GameConstants::resourceNumber)) {
	if (withPicture) picture = ToBase64(Engine::Get().Screenshot());
	if (picture.size() > mostPicture) picture.clear();
}

void IssueReporter::Send(GameServer::Done done, GameServer::Failed failed) const {
	GameServer::ReportClientError(log, place, picture, device, std::move(done), std::move(failed));
}

void OfferReport() {
	const auto send = [report = std::make_shared<IssueReporter>(true)] {
		const auto request = [report](auto done, auto failed) { report->Send(done, failed); };
		const auto thank = [] { DialogBuilder::Show(DialogPresets::Notice("report_sent")); };
		SendAwaited(request, thank, [](int code) { TellRefusal(code, "report_failed", {}); });
	};
	DialogBuilder::Show(DialogPresets::Confirm("report", send));
}
