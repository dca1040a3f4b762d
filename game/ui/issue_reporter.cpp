/*
 * Gathers a snapshot of the running game as text and a picture, and sends it once the player
 * agrees. The constructor reads everything at once, so a report describes the moment it was made,
 * not the moment of sending. Send chooses between a separate address and the game's own server,
 * and both ways end in the same callbacks. OfferReport ties this to a dialog and keeps the report
 * alive through shared ownership until the answer has come.
 */
#include "game/ui/issue_reporter.h"

#include "engine/engine.h"
#include "game/bridge/publisher_service.h"
#include "game/bridge/system_information.h"
#include "game/core/game_constants.h"
#include "game/core/manager_root.h"
#include "game/core/watchdog.h"
#include "game/net/account.h"
#include "game/net/client_report.h"
#include "game/net/url_request.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "game/ui/sound/sound_manager.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <fmt/format.h>

// Together they stay below what the server takes, though on the way a sign may become three.
constexpr std::size_t mostLog = 60'000, mostPicture = 700'000;

// What fills the graphics card.
static std::string TextureReport() {
	constexpr std::size_t most = 60;
	auto pictures = Engine::Get().resources.Pictures();
	// Pictures whose shorter side is 32 or less are left out, so a strip of 512 by 32 isn't listed
	// either.
	std::erase_if(pictures, [](const auto& each) { return std::min(each.width, each.height) <= 32; });
	// Counted before the list is cut: with 200 textures the report says 200 and names the first
	// 60.
	std::string report = fmt::format("\n{} textures", pictures.size());
	if (pictures.size() > most) pictures.resize(most);
	for (const auto& [path, width, height] : pictures)
		report += fmt::format("\n{} {} {}", width, height, path);
	return report;
}

// What may trouble this player: a slow server, and what the publisher knows of.
static std::string Trouble() {
	const PublisherService& publisher = PublisherService::Instance();
	const RequestTimes& times = URLRequest::times;
	std::string text = fmt::format("\n{} requests, {:.0f} ms on average, {:.0f} ms at most", times.count,
		times.Average(), std::max(times.max, 0.0));
	for (const std::string& number : publisher.RefusedPurchases()) text += "\nrefused purchase " + number;
	if (const std::string path = GameServer::PendingRequest(); !path.empty()) text += "\nwaits for " + path;
	if (const std::string crash = publisher.LastCrash(); !crash.empty()) text += "\nlast crash " + crash;
	return text;
}

IssueReporter::IssueReporter(bool withPicture)
	: log(Watchdog::GetLog(false).substr(0, mostLog)),
	  place(fmt::format("screen {}, {} renderers, {} emitters, music {}, after {:.0f} s",
				ScreenManager::CurrentScreenKind(), World::Get().renderers.size(),
				World::Get().particles.size(), SoundManager::Bgm().CurrentName(),
				ManagerRoot::Instance().Elapsed()) +
			TextureReport()),
	  device(fmt::format("{}, version {}, {} bundles", Native::SystemInformation::GetDeviceInfo(),
				 Native::SystemInformation::GetApplicationVersion(), GameConstants::resourceNumber) +
			 Trouble()),
	  poster(Engine::Get().platform.http) {
	if (withPicture) picture = ToBase64(Engine::Get().Screenshot());
	// Base64 makes four signs of three bytes, so about 525,000 bytes of picture fit. A longer one
	// is dropped whole, since a cut one would be a broken file.
	if (picture.size() > mostPicture) picture.clear();
}

void IssueReporter::Send(GameServer::Done told, GameServer::Failed failed) {
	// Only the first line of the place goes into the event; the texture list begins with a line
	// break and stays out.
	const auto done = [told = std::move(told), place = place.substr(0, place.find('\n'))] {
		GameServer::ReportHandler().Raise("problem", place);
		GameServer::SignalHandler().Raise();
		GameServer::InvokeCallback(told);
	};
	const std::string address = Engine::Get().platform.application.Setting("report.server");
	if (address.empty())
		return GameServer::ReportClientError(log, place, picture, device, done, std::move(failed));
	Json report = BuildClientReport();
	report.update({{"log", log}, {"place", place}, {"picture", picture}, {"device", device}});
	// Captures copies, because the answer comes after Send has returned.
	const auto end = [=](bool arrived, const std::string&) {
		arrived ? done() : GameServer::InvokeCallback(failed, ResultCode::Refused);
	};
	poster.PostJson(address, report, end, DialogWindow::ForwardToAlternate);
}

void OfferReport() {
	// Made before the dialog is shown, so the picture holds the screen the player was looking at.
	// Each callback shares the report, because its poster must outlive the request.
	const auto send = [report = std::make_shared<IssueReporter>(true)] {
		const auto request = [report](auto done, auto failed) { report->Send(done, failed); };
		const auto thank = [report] { DialogBuilder::Show(DialogPresets::Notice("report_sent")); };
		SendAwaited(request, thank, [report](int code) { TellRefusal(code, "report_failed", {}); });
	};
	DialogBuilder::Show(DialogPresets::Confirm("report", send));
}
