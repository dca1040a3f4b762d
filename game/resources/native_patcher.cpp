/*
 * Fetches queued archives, checks them on a worker thread and reports back on the main loop.
 * ProcessQueue moves items from the queue to Fetch, Check compares the hash of the unpacked
 * bundle, and End frees the place and raises one of the two signals. End starts nothing further:
 * whoever owns the patcher calls ProcessQueue again.
 */
#include "game/resources/native_patcher.h"

#include "platform/digest.h"
#include "platform/files.h"
#include "platform/log.h"
#include "platform/platform.h"

#include <fmt/format.h>

NativePatcher::NativePatcher(Platform& platform, BundleManager& bundles)
	: platform(platform), bundles(bundles) {}

void NativePatcher::Download(std::string base, bundles::ListedFile file) {
	queue.push_back(std::make_shared<Item>(std::move(base), std::move(file)));
}

void NativePatcher::ProcessQueue() {
	const std::size_t width = isBackgroundDownload ? 1 : 5;
	while (!queue.empty() && running.size() < width) {
		const ItemPtr item = queue.back();
		queue.pop_back();
		// An item whose key is already being fetched is dropped here, not put back.
		if (!running.contains(item->file.name)) Fetch(item);
	}
}

void NativePatcher::Clear() {
	// Checks still on a worker hold the old session weakly; it expires here, and their results are
	// ignored.
	session = std::make_shared<int>();
	queue.clear();
	running.clear();
}

void NativePatcher::Fetch(ItemPtr item) {
	HttpRequest request;
	request.url = fmt::format(
		"{}/{}.zip?t={}", item->base, item->file.name, static_cast<std::int64_t>(platform.clock.Now()));
	request.silence = patience;
	running[item->file.name] = platform.http.Fetch(std::move(request), [this, item](HttpAnswer answer) {
		if (answer.error || answer.head.status != 200)
			End(item, false);
		else
			Check(item, std::move(answer.body));
	});
}

// Unpacking and writing take a moment: not on the main thread.
void NativePatcher::Check(ItemPtr item, Bytes archive) {
	const auto path = bundles.ArchivePath(item->file.name);
	// The worker only passes this on; it is used on the loop, once the session shows that the
	// patcher still stands and was not cleared.
	platform.workers.Run([this, item, path, archive = std::move(archive), &loop = platform.loop,
							 session = std::weak_ptr(session)] {
		const auto content = BundleManager::UnpackArchive(archive, item->file.name);
		const bool genuine = content && Sha256(*content) == item->file.hash;
		if (!genuine) Log("The download " + item->file.name + " is not what was listed");
		const bool stored = genuine && WriteFile(path, archive);
		loop.Post([this, item, stored, session] {
			if (!session.expired()) End(item, stored);
		});
	});
}

void NativePatcher::End(ItemPtr item, bool succeeded) {
	running.erase(item->file.name);
	if (succeeded) {
		// An older bundle of that name gives way to the new one, unless that has been unpacked already.
		std::error_code error;
		if (std::filesystem::exists(bundles.ArchivePath(item->file.name), error))
			std::filesystem::remove(bundles.BundlePath(item->file.name), error);
		bundles.records.SetHash(item->file.name, item->file.hash);
		downloaded.Raise(item->file.name);
	} else {
		// Items are taken from the back, so a failed one waits behind all the others.
		queue.insert(queue.begin(), item);
		failed.Raise(item->file.name);
	}
}
