#include "publisher/share/zq_preview.h"

#include "platform/image.h"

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

} // namespace share
