#pragma once

#include "platform/image.h"
#include "platform/platform.h"
#include "publisher/share/zq_content.h"

#include <deque>
#include <functional>

namespace share {

// Fetches the preview images that links name by their address, one after the other. Every message is sent on,
// after 5 seconds at the latest, and without its image when that can't be had.
class ZQPreviewTasks {
public:
	ZQPreviewTasks(Platform& platform, std::function<void(ZQApiMessage)> send)
		: platform(platform), send(std::move(send)) {}
	void Post(ZQApiMessage);

private:
	void Main();
	void ResendShareMessage();

	Platform& platform;
	const std::function<void(ZQApiMessage)> send;
	std::deque<ZQApiMessage> messages; // the first one's image is under way
	HttpTransfer request;
	Timer start, timeout;
};

// Upright, with its shorter side brought down to the box and the rest of the longer one cut off.
Image ZQApiFitImage(Image, int boxWidth, int boxHeight);

} // namespace share
