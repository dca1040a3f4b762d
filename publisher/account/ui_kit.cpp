#include "publisher/account/ui_kit.h"

namespace account {

bool KZUiKit::PopSetHeadImageViewWnd(
	SetHeadImageViewController::Events events, Image image, std::string fileName, std::string nick) {
	if (hasWindow || image.pixels.empty()) return false;
	Prepare(std::move(events), std::move(fileName));
	hasWindow = show(screen.get());
	if (hasWindow)
		HandOver(0.01, std::move(image), std::move(nick));
	else
		screen.reset();
	return hasWindow;
}

SetHeadImageViewController* KZUiKit::GetHeadImageViewController(
	SetHeadImageViewController::Events events, Image image, std::string fileName, std::string nick) {
	if (image.pixels.empty()) return nullptr;
	DoClose();
	Prepare(std::move(events), std::move(fileName));
	HandOver(0.1, std::move(image), std::move(nick));
	return screen.get();
}

void KZUiKit::Prepare(SetHeadImageViewController::Events events, std::string fileName) {
	screen = std::make_unique<SetHeadImageViewController>(
		platform, report, std::move(fileName), std::move(events));
}

// The screen comes first: a large picture takes a moment.
void KZUiKit::HandOver(double delay, Image image, std::string nick) {
	report.ReportData("10653");
	timer = platform.loop.After(delay, [this, nick = std::move(nick), image = std::move(image)] {
		if (!nick.empty()) screen->SetNick(nick);
		screen->SetImage(image);
	});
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
	if (std::exchange(hasWindow, false)) {
		report.ReportData(screen->Nick().empty() ? "10661" : "10659");
		show(nullptr);
	}
	screen.reset();
}

} // namespace account
