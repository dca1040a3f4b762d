#include "game/bridge/share_service.h"

#include "engine/engine.h"

namespace {

// Waits until what the player has just touched is gone from the screen.
class ScreenCapture : public Component {
public:
	Coroutine Take(std::function<void(ByteView)> done) {
		co_await Seconds(0.5f);
		co_await EndOfFrame();
		const std::vector<std::byte> png = Engine::Get().Screenshot();
		co_await Seconds(1);
		done(png);
		Destroy(Object());
	}
};

} // namespace

void ShareService::CaptureForShare(std::function<void(ByteView)> done) {
	auto& capture = GameObject::Create("screen capture").Add<ScreenCapture>();
	capture.StartCoroutine(capture.Take(std::move(done)));
}
