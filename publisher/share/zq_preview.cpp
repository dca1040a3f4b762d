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
	if (tasks.size() == 1) StartNext();
}

void ZQPreviewTasks::StartNext() {
	start = platform.loop.After(0, [this] {
		timeout = platform.loop.After(5, [this] {
			download.Cancel();
			if (upload) upload->Cancel();
			ResendShareMessage();
		});
		(this->*tasks.front().main)(*ContentAs<ZQApiURLObject>(tasks.front().message.object));
	});
}

void ZQPreviewTasks::MainDownload(ZQApiURLObject& link) {
	HttpRequest picture{.url = link.previewImageURL.value_or(""), .maxBytes = 1 << 20};
	download = platform.http.Fetch(std::move(picture), [this, &link](HttpAnswer answer) {
		if (!answer.error && DecodeImage(answer.body)) link.previewImageData = std::move(answer.body);
		ResendShareMessage();
	});
}

void ZQPreviewTasks::MainUpload(ZQApiURLObject& link) {
	auto image = DecodeImage(link.previewImageData.value_or(Bytes()));
	if (!image) {
		link.previewImageData.reset();
		return ResendShareMessage();
	}
	account::RequestEvents events;
	events.onError = [this](const Error&) { ResendShareMessage(); };
	events.onLoad = [this, &link](const Json& answer, ByteView) {
		const auto result = answer.is_object() ? answer.find("result") : answer.end();
		const std::string url = result == answer.end() ? "" : JsonText(*result, "url");
		if (!url.empty()) link.previewImageURL = url;
		ResendShareMessage();
	};
	upload = std::make_unique<account::VantrelRequest>(platform,
		account::AddressOf(platform.application, "openSdk.connect", "/zqconnectopen/upload_share_image"),
		"POST", account::Params{{"share_image", EncodeJpeg(ZQApiFitImage(*std::move(image), 140, 140), 0.8)}},
		std::move(events));
	upload->Connect();
}

void ZQPreviewTasks::ResendShareMessage() {
	timeout.Cancel();
	ZQApiMessage message = std::move(tasks.front().message);
	tasks.pop_front();
	if (!tasks.empty()) StartNext();
	send(std::move(message));
}

Image ZQApiFitImage(Image image, int boxWidth, int boxHeight) {
	image = Upright(std::move(image));
	if (image.width <= boxWidth && image.height <= boxHeight) return image;
	const double factor = image.width < image.height ? (boxWidth + 0.01) / (image.width + 0.01)
													 : (boxHeight + 0.01) / (image.height + 0.01);
	if (factor < 1)
		image =
			Scaled(image, std::max(1, int(image.width * factor)), std::max(1, int(image.height * factor)));
	const int width = std::min(image.width, boxWidth), height = std::min(image.height, boxHeight);
	return Cropped(image, (image.width - width) / 2, (image.height - height) / 2, width, height);
}

} // namespace share
