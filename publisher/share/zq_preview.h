#pragma once

#include "platform/image.h"
#include "platform/platform.h"
#include "publisher/account/request.h"
#include "publisher/share/zq_content.h"

#include <deque>
#include <functional>
#include <memory>

namespace share {

// Fetches or uploads the preview images of links, one after the other. Every message is sent on, after 5
// seconds at the latest, and without what could not be had.
class ZQPreviewTasks {
public:
	ZQPreviewTasks(Platform& platform, std::function<void(ZQApiMessage)> send)
		: platform(platform), send(std::move(send)) {}
	void Download(ZQApiMessage); // the link names its image and gets the bytes
	void Upload(ZQApiMessage);   // the link has the bytes and gets an address

private:
	struct Task {
		ZQApiMessage message;
		void (ZQPreviewTasks::*main)(ZQApiURLObject&);
	};
	void Post(Task);
	void StartNext();
	void MainDownload(ZQApiURLObject&);
	void MainUpload(ZQApiURLObject&);
	void Ask(const std::string& url, const std::string& method, account::Params,
		std::function<void(const Json&, ByteView)> read);
	void ResendShareMessage();

	Platform& platform;
	const std::function<void(ZQApiMessage)> send;
	std::deque<Task> tasks; // the first one runs
	std::unique_ptr<account::VantrelRequest> request;
	Timer start, timeout;
};

// Upright, with its shorter side brought down to the box and the rest of the longer one cut off.
Image ZQApiFitImage(Image, int boxWidth, int boxHeight);

} // namespace share
