#include "publisher/share/zq_preview.h"

#include <algorithm>

namespace share {

void ZQPreviewTasks::Post(ZQApiMessage message) {
	message.isAssociatedWithTask = true;
	messages.push_back(std::move(message));
	if (messages.size() == 1) start = platform.loop.After(0, [this] { Main(); });
}

void ZQPreviewTasks::Main() {
	const auto& link = *ContentAs<ZQApiURLObject>(messages.front().object);
	timeout = platform.loop.After(5, [this] {
		request.Cancel();
		ResendShareMessage();
	});
	HttpRequest picture{.url = link.previewImageURL.value_or(""), .maxBytes = 1 << 20};
	request = platform.http.Fetch(std::move(picture), [this](HttpAnswer answer) {
		if (!answer.error && DecodeImage(answer.body))
			ContentAs<ZQApiURLObject>(messages.front().object)->previewImageData = std::move(answer.body);
		ResendShareMessage();
	});
}

void ZQPreviewTasks::ResendShareMessage() {
	timeout.Cancel();
	ZQApiMessage message = std::move(messages.front());
	messages.pop_front();
	if (!messages.empty()) start = platform.loop.After(0, [this] { Main(); });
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
