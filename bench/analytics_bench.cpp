/*
 * Measures what it costs a caller to hand over one event, by three ways: a plain and a merged
 * action through the analytics interface, and a custom event through KPQ. The first two share
 * Recording, which is ready to accept events once it is constructed; the third runs on a
 * FakePlatform.
 */
#include "platform/fake.h"
#include "publisher/analytics/analytics_interface.h"
#include "publisher/stats/kpq.h"
#include "tests/temporary_folder.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <thread>

namespace {

// Records into a real store, as the game would without a server.
struct Recording {
	// Tries until a first event is accepted, so the start-up stays out of the measurement.
	Recording() {
		sdk.EnableAnalyticsWithoutNetwork("10001");
		while (!sdk.OnUserAction({.name = "ready"}))
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
	}
	// The order matters: the platform needs the folder and the interface needs the platform. They
	// are destroyed in reverse, so the folder outlives both.
	const TemporaryFolder folder;
	DesktopPlatform platform{folder.path};
	analytics::AnalyticsInterface sdk{platform};
};

analytics::Action FloorCleared() {
	return {.name = "floor cleared",
		.elapse = 93'000,
		.params = {{"floor", std::int64_t(12)}, {"team", "water"}}};
}

} // namespace

// What one event costs its caller; the goal is under 10 microseconds. Those that find no room don't count.
static void RecordedEvent(benchmark::State& state) {
	Recording recording;
	const auto record = [&] {
		// The action is built inside the timed span, so its strings and parameters count too.
		const auto start = std::chrono::steady_clock::now();
		const bool isRecorded = recording.sdk.OnUserAction(FloorCleared());
		const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
		if (isRecorded) state.SetIterationTime(took.count());
		return isRecorded;
	};
	for (auto _ : state) {
		while (!record()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
	}
}
BENCHMARK(RecordedEvent)->UseManualTime()->Unit(benchmark::kMicrosecond);

static void RecordedMergedEvent(benchmark::State& state) {
	Recording recording;
	// Unlike above, the result isn't looked at, so a refused event counts like a recorded one.
	for (auto _ : state) benchmark::DoNotOptimize(recording.sdk.OnMergeUserAction(FloorCleared()));
}
BENCHMARK(RecordedMergedEvent)->Unit(benchmark::kMicrosecond);

static void TrackedEvent(benchmark::State& state) {
	FakePlatform platform;
	stats::KPQ statistics(platform);
	for (auto _ : state) statistics.TrackCustomEvent("floor cleared", {"12", "water"});
}
BENCHMARK(TrackedEvent)->Iterations(100'000)->Unit(benchmark::kMicrosecond);
