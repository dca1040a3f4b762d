#pragma once

#include "game/resources/trickle_loader.h"

// All that brings pictures and sounds from the patch server. The program makes one beside its GameServices.
struct Downloads {
	Downloads(Platform& platform, RequestDialogs& dialogs);

	BundleManager bundles;
	PatchManager patches;
	BundleTrickleLoader later;

private:
	void FetchAgain();

	Connection wiped;
};
