/*
 * Gives the input as the fake server's answer to a statistics report, then tracks an event and
 * moves the clock on. The same objects serve all calls, so each call sets the configuration again
 * and clears the recorded requests.
 */
#include "platform/fake.h"
#include "publisher/stats/kpq.h"

namespace {

struct Statistics {
	Statistics() {
		// Copies answer when a request arrives, so changing its body is enough.
		platform.http.On("POST", "http://server/mstat/report", [this](const HttpRequest&) { return answer; });
	}
	FakePlatform platform{Json{{"settings", {{"stats.host", "server"}}}}};
	FakeAnswer answer;
	stats::KPQ kpq{platform};
};

} // namespace

// What the server answers to an upload.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	static Statistics statistics;
	statistics.answer.body.assign(reinterpret_cast<const char*>(data), size);
	statistics.kpq.Configure([](stats::Config& config) {
		config.statEnable = true; // whatever the last answer said
		config.autoExceptionCaught = false;
		config.reportStrategy = stats::ReportStrategy::WifiOnly;
	});
	statistics.kpq.TrackCustomEvent("tap");
	statistics.platform.Advance(0.1);
	statistics.platform.http.requests.clear();
	return 0;
}
