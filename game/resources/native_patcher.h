#pragma once

#include "game/resources/bundle_manager.h"
#include "platform/http.h"
#include "platform/loop.h"
#include "platform/signal.h"

// Downloads archives, several at once, and keeps only those that hold what the patch server listed.
class NativePatcher {
public:
	NativePatcher(Platform& platform, BundleManager& bundles);

	// Puts it on the queue; the newest is fetched first.
	void Download(std::string base, bundles::ListedFile file);
	void ProcessQueue(); // starts as many as may run at once
	void Clear();        // forgets the queue and what is under way

	bool isBackgroundDownload = false; // one at a time
	double patience = 30;              // seconds without a byte

	Signal<std::string> downloaded; // its key; the archive is in place
	Signal<std::string> failed;     // it is on the queue again

private:
	struct Item {
		std::string base;
		bundles::ListedFile file;
	};
	using ItemPtr = std::shared_ptr<const Item>;
	void Fetch(ItemPtr item);
	void Check(ItemPtr item, Bytes archive);
	void End(ItemPtr item, bool succeeded);

	Platform& platform;
	BundleManager& bundles;
	std::vector<ItemPtr> queue;
	std::map<std::string, HttpTransfer> running;            // by key
	std::shared_ptr<int> session = std::make_shared<int>(); // replaced by Clear: older results are dropped
};
