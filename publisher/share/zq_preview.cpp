/*
 * Completes the preview image of a link before the message goes out. Post queues a task, StartNext
 * runs the front one from the loop, and its main function asks the network through Ask. Answer,
 * error and timeout all end in ResendShareMessage, which takes the task off the queue, starts the
 * next and hands the message to send.
 */
#include "publisher/share/zq_preview.h"

#include <algorithm>

namespace share {

void ZQPreviewTasks::Download(ZQApiMessage message) {
	Post({std::move(message), &ZQPreviewTasks::MainDownload});
}

void ZQPreviewTasks::Upload(ZQApiMessage message) { Post({std::move(message), &ZQPreviewTasks::MainUpload}); }

void ZQPreviewTasks::Post(Task task) {
	if (!ContentAs<ZQApiURLObject>(task.message.object)) return;
	task.message.isAssociatedWithTask = true;
	tasks.push_back(std::move(task));
	// A size of 1 means that nothing was running; otherwise ResendShareMessage starts this task
	// when its turn comes.
	if (tasks.size() == 1) StartNext();
}

void ZQPreviewTasks::StartNext() {
	start = platform.loop.After(0, [this] {
		timeout = platform.loop.After(5, [this] { ResendShareMessage(); });
		(this->*tasks.front().main)(*ContentAs<ZQApiURLObject>(tasks.front().message.object));
	});
}

void ZQPreviewTasks::Ask(const std::string& url, const std::string& method, account::Params params,
	std::function<void(const Json&, ByteView)> read) {
	account::RequestEvents events;
	events.onError = [this](const Error&) { ResendShareMessage(); };
	events.onLoad = [this, read = std::move(read)](const Json& answer, ByteView bytes) {
		// Must come before ResendShareMessage: read writes into the link, which lives in the front
		// task and is moved away there.
		read(answer, bytes);
		ResendShareMessage();
	};
	request = std::make_unique<account::VantrelRequest>(
		platform, url, method, std::move(params), std::move(events));
	request->Connect();
}

void ZQPreviewTasks::MainDownload(ZQApiURLObject& link) {
	// The reference stays valid while others are queued, as push_back on a deque doesn't move its
	// elements.
	Ask(link.previewImageURL.value_or(""), "GET", {}, [&link](const Json&, ByteView bytes) {
		constexpr std::size_t mostThatIsSent = 1 << 20;
		if (bytes.size() <= mostThatIsSent && DecodeImage(bytes))
			link.previewImageData = Bytes(bytes.begin(), bytes.end());
	});
}

void ZQPreviewTasks::MainUpload(ZQApiURLObject& link) {
	auto image = DecodeImage(link.previewImageData.value_or(Bytes()));
	if (!image) {
		link.previewImageData.reset();
		return ResendShareMessage();
	}
	Ask(account::AddressOf(platform.application, "openSdk.connect", "/zqconnectopen/upload_share_image"),
		"POST", {{"share_image", EncodeJpeg(ZQApiFitImage(*std::move(image), 140, 140), 0.8)}},
		[&link](const Json& answer, ByteView) {
			// Anything but an object counts as having no result, and the link then keeps the
			// address it had.
			const auto result = answer.is_object() ? answer.find("result") : answer.end();
			const std::string url = result == answer.end() ? "" : JsonText(*result, "url");
			if (!url.empty()) link.previewImageURL = url;
		});
}

void ZQPreviewTasks::ResendShareMessage() {
	// Both are stopped first, so that neither can end the task that follows.
	timeout.Cancel();
	if (request) request->Cancel();
	ZQApiMessage message = std::move(tasks.front().message);
	tasks.pop_front();
	if (!tasks.empty()) StartNext();
	// Comes last, when the queue is already in order, so send may post new tasks.
	send(std::move(message));
}

Image ZQApiFitImage(Image image, int boxWidth, int boxHeight) {
	image = Upright(std::move(image));
	if (image.width <= boxWidth && image.height <= boxHeight) return image;
	// For 300x200 in a 140x140 box the factor is 140.01 / 200.01, about 0.7. That gives 210x140,
	// and 35 columns go on either side. The added 0.01 keeps the truncation to int from ending one
	// pixel short.
	const double factor = image.width < image.height ? (boxWidth + 0.01) / (image.width + 0.01)
													 : (boxHeight + 0.01) / (image.height + 0.01);
	// A shorter side already within the box is not enlarged: 300x100 is just cropped to 140x100.
	if (factor < 1)
		image =
			Scaled(image, std::max(1, int(image.width * factor)), std::max(1, int(image.height * factor)));
	const int width = std::min(image.width, boxWidth), height = std::min(image.height, boxHeight);
	return Cropped(image, (image.width - width) / 2, (image.height - height) / 2, width, height);
}

} // namespace share
