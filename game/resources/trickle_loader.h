#pragma once

#include "game/resources/patch_manager.h"

// Fetches what the game can do without for now, one archive at a time while it runs.
class BundleTrickleLoader : public Service<BundleTrickleLoader> {
public:
	BundleTrickleLoader(Platform& platform, BundleManager& bundles, const PatchManager& patches);

	void Begin(); // asks what there is; the first archive follows ten seconds later
	// Nothing is fetched while this answers true: in a battle, for instance.
	std::function<bool()> isBusy;

private:
	void Tick();
	bool CanFetch() const;

	Platform& platform;
	BundleManager& bundles;
	const PatchManager& patches;
	NativePatcher patcher;
	std::vector<Connection> connections;
	BundleList pending;
	bool fetching = false;
	HttpTransfer map;
	Timer timer;
};
