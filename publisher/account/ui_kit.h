#pragma once

#include "publisher/account/head_image.h"
#include "publisher/account/web_view_kit.h"

#include <memory>

namespace account {

// The open SDK's own screens. The game draws them: it is told when there is one to draw.
class KZUiKit {
public:
	using Show = std::function<bool(SetHeadImageViewController*)>; // null: it has gone
	KZUiKit(Platform& platform, KZDataReport& report, Show show)
		: webViewKit(platform), platform(platform), report(report), show(std::move(show)) {}

	// False without a picture, while one is up, or when nobody can draw it.
	bool PopSetHeadImageViewWnd(
		SetHeadImageViewController::Events, Image, std::string fileName, std::string nick);
	// The same for the caller to draw, in place of the one before. Null without a picture.
	SetHeadImageViewController* GetHeadImageViewController(
		SetHeadImageViewController::Events, Image, std::string fileName, std::string nick);
	bool SetViewControllerData(const std::string& nick); // false when there is no screen
	bool SetViewControllerResponse(const APIResponse&);
	void DoClose();

	KZWebViewKit webViewKit;

private:
	void Prepare(SetHeadImageViewController::Events, std::string fileName);
	void HandOver(double delay, Image, std::string nick);

	Platform& platform;
	KZDataReport& report;
	const Show show;
	std::unique_ptr<SetHeadImageViewController> screen;
	bool hasWindow = false;
	Timer timer;
};

} // namespace account
