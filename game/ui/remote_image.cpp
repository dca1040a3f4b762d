/*
 * Fetches a picture over HTTP and hands on the decoded texture; any answer but an error-free 200
 * that can be decoded is only logged, and onLoaded isn't called.
 */
#include "game/ui/remote_image.h"

#include "engine/engine.h"
#include "engine/texture.h"
#include "game/core/watchdog.h"
#include "platform/platform.h"

HttpTransfer RemoteImage::Load(std::string url, std::function<void(std::shared_ptr<Texture>)> onLoaded) {
	if (url.empty()) return {};
	const auto arrived = [onLoaded = std::move(onLoaded)](const HttpAnswer& answer) {
		const bool isGood = !answer.error && answer.head.status == 200;
		auto texture = isGood ? Engine::Get().resources.Decode<Texture>(answer.body) : nullptr;
		if (texture)
			onLoaded(std::move(texture));
		else
			Watchdog::Log("a picture did not come");
	};
	// The limit, 1 << 20, is 1,048,576 bytes.
	return Engine::Get().platform.http.Fetch(
		{.url = std::move(url), .silence = 10, .maxBytes = 1 << 20}, arrived);
}
