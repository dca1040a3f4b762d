/*
 * Fetches a second list of bundles piece by piece while the game runs. Begin sets a timer and asks
 * for the map; its answer fills pending, and each tick hands one bundle to a patcher of its own if
 * CanFetch agrees. The patcher's signals clear fetching, which lets the next tick go on.
 */
#include "game/resources/trickle_loader.h"

#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/watchdog.h"
#include "platform/platform.h"

#include <fmt/format.h>

BundleTrickleLoader::BundleTrickleLoader(
	Platform& platform, BundleManager& bundles, const PatchManager& patches)
	: platform(platform), bundles(bundles), patches(patches), patcher(platform, bundles) {
	connections.push_back(patcher.downloaded.Connect([this](const std::string&) { fetching = false; }));
	connections.push_back(patcher.failed.Connect([this](const std::string&) {
		fetching = false;
		// The patcher has queued the failed archive again and would otherwise fetch it beside the
		// next one.
		patcher.Clear(); // the next start tries it again
	}));
}

void BundleTrickleLoader::Begin() {
	constexpr double interval = 10;
	timer = platform.loop.Every(interval, [this] { Tick(); });

	HttpRequest request;
	request.url = fmt::format("{}/map?t={}&v={}", GameConstants::PatchBaseUrl(), Common::GetServerUnixTime(),
		GameConstants::ClientVersion());
	request.maxBytes = 4 << 20;
	map = platform.http.Fetch(std::move(request), [this](const HttpAnswer& answer) {
		const auto json = answer.error ? std::nullopt : ParseJson(answer.Text());
		if (!json || !json->is_object()) return Watchdog::Log("The map of later downloads did not arrive");
		BundleList listed;
		for (const auto& [key, hash] : json->items())
			if (hash.is_string() && BundleManager::IsPlainKey(key)) listed.push_back({key, hash});
		pending = bundles.records.SelectMissing(listed);
	});
}

void BundleTrickleLoader::Tick() {
	if (!CanFetch()) return;
	fetching = true;
	patcher.Download(GameConstants::PatchBaseUrl(), pending.front());
	// It leaves the list before its outcome is known, so a failure isn't repeated until Begin asks
	// again.
	pending.erase(pending.begin());
	patcher.ProcessQueue();
}

bool BundleTrickleLoader::CanFetch() const {
	if (pending.empty() || fetching || patches.IsRunning() || (isBusy && isBusy())) return false;
	const double free = platform.device.Measure().freeDisk / (1 << 20);
	// A negative figure lets the fetch go ahead.
	return free < 0 || free >= GameConstants::MinFreeDiskMb();
}
