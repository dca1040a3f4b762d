/*
 * Opens one Sharing object with URLs made of a start, picked by the first byte, and the remaining
 * bytes. The object lives across calls, so state left by one URL can meet the next.
 */
#include "platform/fake.h"
#include "publisher/sdk/sharing.h"

namespace {

struct Game {
	FakePlatform platform{
		{{"info", {{"ZQAppID", "42"}, {"PXAppID", "px"}}}, {"settings", {{"openSdk.authCallback", "auth"}}}}};
	Signal<> succeeded;
	Signal<ShareFailure> failed;
	Signal<ShareTarget> wokenUp;
	Sharing sharing{platform, {succeeded, failed, wokenUp}};
};

} // namespace

// URLs with which any application can open the game.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	static Game game;
	// The empty start leaves the whole URL to the input.
	static constexpr const char* starts[] = {"",
		"zq://request_from_zq/view?file_type=", "zq://response_from_zq?",
		"vantrel42://auth?#action=shareToZQ&result=complete&response=", "px://oauth?", "px://pay/?"};
	if (size == 0) return 0;
	const std::string url(reinterpret_cast<const char*>(data) + 1, size - 1);
	game.sharing.HandleOpenURL(starts[data[0] % std::size(starts)] + url);
	game.platform.Turn();
	return 0;
}
