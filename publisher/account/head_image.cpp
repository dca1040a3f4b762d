#include "publisher/account/head_image.h"

#include "platform/text.h"

#include <algorithm>
#include <cmath>

namespace account {

namespace {

constexpr double frame = SetHeadImageViewController::width;
constexpr int largestSide = 2048, largestCrop = 640;

Image AtMost(Image image, int side) {
	return std::max(image.width, image.height) > side ? Scaled(image, side, side) : image;
}

} // namespace

std::string TruncateWithDot(std::string_view text, int limit) {
	const auto cost = [](char16_t unit) { return unit < 256 ? 1 : 2; };
	const std::u16string units = ToUtf16(text);
	int sum = 0;
	std::size_t fitting = 0;
	while (fitting < units.size() && sum + cost(units[fitting]) <= limit) sum += cost(units[fitting++]);
	if (fitting == units.size()) return std::string(text);
	return Utf16Prefix(text, std::max<std::size_t>(fitting, 1) - 1) + "…";
}

SetHeadImageViewController::SetHeadImageViewController(
	Platform& platform, KZDataReport& report, std::string name, Events events)
	: platform(platform), report(report), fileName(name.empty() ? "zqPic" : std::move(name)),
	  events(std::move(events)), enterTime(platform.clock.Now()),
	  active(platform.lifecycle.didBecomeActive.Connect([this] { OnActive(); })),
	  warned(platform.lifecycle.memoryWarning.Connect([this] { CancelBtnClick(); })) {}

void SetHeadImageViewController::SetImage(Image picture) {
	picture = Upright(std::move(picture));
	const int side = std::max(picture.width, picture.height);
	if (double(picture.width) * picture.height > double(largestSide) * largestSide) {
		const double scale = double(largestSide) / side;
		picture = Scaled(
			picture, std::max(1, int(picture.width * scale)), std::max(1, int(picture.height * scale)));
	}
	image = std::move(picture);
	isBusy = false;
	ResetImage();
}

// The shorter side fills the frame, and the middle lies in it.
void SetHeadImageViewController::ResetImage() {
	if (!image || image->width == 0 || image->height == 0) return;
	zoom = minimumZoom = frame / std::min(image->width, image->height);
	maximumZoom = zoom > 0.5 ? 2 * zoom : 1;
	offsetX = (image->width * zoom - frame) / 2;
	offsetY = (image->height * zoom - frame) / 2 - band;
}

void SetHeadImageViewController::SetHeight(double points) {
	const double next = std::max((points - frame) / 2, 0.0);
	offsetY += band - next;
	band = next;
}

void SetHeadImageViewController::Clamp() {
	if (!image) return;
	offsetX = std::clamp(offsetX, 0.0, std::max(image->width * zoom - frame + 1, 0.0));
	offsetY = std::clamp(offsetY, -band, std::max(image->height * zoom - frame + 1, 0.0) - band);
}

void SetHeadImageViewController::BeginDragging() { report.ReportData("10654"); }

void SetHeadImageViewController::MoveBy(double x, double y) {
	offsetX -= x;
	offsetY -= y;
	Clamp();
}

void SetHeadImageViewController::ZoomTo(double value) {
	value = std::clamp(value, minimumZoom, maximumZoom);
	const double half = frame / 2, change = value / zoom;
	offsetX = (offsetX + half) * change - half;
	offsetY = (offsetY + band + half) * change - half - band;
	zoom = value;
	Clamp();
}

void SetHeadImageViewController::SetNick(std::string_view text) { nick = TruncateWithDot(text, 24); }

// The inside of the frame, without its line.
Image SetHeadImageViewController::Crop() const {
	const int side = int(std::lround((frame - 2) / zoom));
	const int x = int(std::lround((offsetX + 1) / zoom)), y = int(std::lround((offsetY + band + 1) / zoom));
	return AtMost(Cropped(*image, x, y, side, side), largestCrop);
}

Image SetHeadImageViewController::FallbackCrop() const {
	const int side = std::min(image->width, image->height) / 2;
	return AtMost(Cropped(*image, image->width / 4, image->height / 4, side, side), largestCrop);
}

void SetHeadImageViewController::SelectBtnClick() {
	if (!image || !canSelect) return;
	canSelect = false;
	if (isRetry)
		report.ReportData("10657");
	else
		report.ReportData("10655", platform.clock.Now() - enterTime);
	timer = platform.loop.After(0.01, [this] { HandOver(); });
}

void SetHeadImageViewController::HandOver() {
	isSetUserPic = true;
	if (!platform.network.Reachable(HostOf(AddressOf(platform.application, "openSdk.reachTest", "")))) {
		canSelect = true;
		isSetUserPic = false;
		return Fail("网络有问题，检查一下网络再重试:)");
	}
	if (!events.didFinish) return;
	seq = events.didFinish(Crop(), fileName);
	if (seq == -1) seq = events.didFinish(FallbackCrop(), fileName);
	canSelect = seq == -1;
	isBusy = !canSelect;
	isSetUserPic = isBusy;
}

void SetHeadImageViewController::SetUserHeadPicResponse(const std::optional<APIResponse>& response) {
	canSelect = true;
	seq = -1;
	isSetUserPic = isBusy = false;
	closesWithNotice = true;
	if (!response) return;
	if (response->retCode != 0 || !response->jsonResponse.is_object()) {
		report.ReportData("10660");
		return Fail("网络有问题，检查一下网络再重试:)");
	}
	const auto ret = response->jsonResponse.find("ret");
	if (ret == response->jsonResponse.end() || !ret->is_number()) return ShowNotify(NotifyImage::None, "");
	if (*ret != 0) {
		report.ReportData("10660");
		return Fail("设置出错了，请重新登录再尝试下呢:)");
	}
	report.ReportData("10658");
	ShowNotify(NotifyImage::Success, "设置成功");
}

void SetHeadImageViewController::Fail(const char* text) {
	closesWithNotice = false;
	isRetry = true;
	ShowNotify(NotifyImage::Error, text);
}

void SetHeadImageViewController::ShowNotify(NotifyImage picture, std::string text) {
	notice.emplace(platform, picture, std::move(text));
	notice->Present(1, 0.5);
	noticeTimer = platform.loop.After(1.1, [this] { RemoveNotifyView(); });
}

void SetHeadImageViewController::RemoveNotifyView() {
	notice.reset();
	if (closesWithNotice && events.didCancel) events.didCancel(seq);
}

void SetHeadImageViewController::CancelBtnClick() {
	report.ReportData("10656", platform.clock.Now() - enterTime);
	if (events.didCancel) events.didCancel(seq);
}

// An upload may have died while the game was away.
void SetHeadImageViewController::OnActive() {
	if (isSetUserPic) {
		isBusy = false;
		canSelect = true;
		SelectBtnClick();
	} else if (notice && notice->IsAnimating()) {
		notice->Present(1, 0.5, [this] { RemoveNotifyView(); });
		noticeTimer = {};
	}
}

} // namespace account
