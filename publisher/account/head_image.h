#pragma once

#include "platform/image.h"
#include "publisher/account/data_report.h"
#include "publisher/account/errors.h"
#include "publisher/account/notify_view.h"

#include <functional>
#include <optional>
#include <string>

namespace account {

// The screen on which players cut their head image out of a picture: it lies under a square frame and can be
// moved and zoomed. Who draws it asks for what is seen and passes on what is touched. The view is 320 points
// wide; a point of the picture lies at its pixel times the zoom, less the offset.
class SetHeadImageViewController {
public:
	struct Events {
		std::function<int(const Image&, const std::string& fileName)> didFinish; // the upload's number, or -1
		std::function<void(int seq)> didCancel;
	};
	static constexpr double width = 320;

	SetHeadImageViewController(Platform&, KZDataReport&, std::string fileName, Events);

	void SetImage(Image);
	void SetNick(std::string_view text);
	void SetUserHeadPicResponse(const std::optional<APIResponse>&);

	// What is seen
	void SetHeight(double points); // of the view; the frame lies in its middle
	double BandHeight() const { return band; }
	const std::optional<Image>& Picture() const { return image; }
	double Zoom() const { return zoom; }
	double OffsetX() const { return offsetX; }
	double OffsetY() const { return offsetY; } // of the view's upper edge
	const std::string& Nick() const { return nick; }
	const char* SelectTitle() const { return isRetry ? "重试" : "选取"; }
	bool CanSelect() const { return canSelect; }
	bool IsBusy() const { return isBusy; }
	const UINotifyView* Notice() const { return notice ? &*notice : nullptr; }

	// What the player does
	void BeginDragging();
	void MoveBy(double x, double y);
	void ZoomTo(double value); // keeps the middle of the frame where it is
	void SelectBtnClick();
	void CancelBtnClick();

private:
	void ResetImage();
	void Clamp();
	Image Crop() const;
	Image FallbackCrop() const;
	void HandOver();
	void Fail(const char* text);
	void ShowNotify(NotifyImage, std::string text);
	void RemoveNotifyView();
	void OnActive();

	Platform& platform;
	KZDataReport& report;
	const std::string fileName;
	const Events events;
	const double enterTime;
	std::optional<Image> image;
	std::string nick;
	double band = 80, zoom = 1, minimumZoom = 1, maximumZoom = 1, offsetX = 0, offsetY = 0;
	bool isRetry = false, canSelect = true, isBusy = true, isSetUserPic = false, closesWithNotice = false;
	int seq = -1;
	std::optional<UINotifyView> notice;
	Timer timer, noticeTimer;
	const Connection active, warned;
};

// As much as fits: a Latin letter counts 1, any other 2. The last one makes room for "…".
std::string TruncateWithDot(std::string_view text, int limit);

} // namespace account
