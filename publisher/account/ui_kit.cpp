#include "publisher/account/ui_kit.h"

namespace account {

bool KZUiKit::PopSetHeadImageViewWnd(
	SetHeadImageViewController::Events events, Image image, std::string fileName, std::string nick) {
	if (screen || image.pixels.empty()) return false;
	screen = std::make_unique<SetHeadImageViewController>(
		platform, report, std::move(fileName), std::move(events));
	if (!show(screen.get())) {
		screen.reset();
		return false;
	}
	report.ReportData("10653");
	// The screen comes first: a large picture takes a moment.
	timer = platform.loop.After(0.01, [this, nick = std::move(nick), image = std::move(image)] {
		if (!nick.empty()) screen->SetNick(nick);
		screen->SetImage(image);
	});
	return true;
}

bool KZUiKit::SetViewControllerData(const std::string& nick) {
	if (!screen || nick.empty()) return false;
	screen->SetNick(nick);
	return true;
}

bool KZUiKit::SetViewControllerResponse(const APIResponse& response) {
	if (screen) screen->SetUserHeadPicResponse(response);
	return screen != nullptr;
}

void KZUiKit::DoClose() {
	if (!screen) return;
	timer = {};
	report.ReportData(screen->Nick().empty() ? "10661" : "10659");
	show(nullptr);
	screen.reset();
}

} // namespace account
