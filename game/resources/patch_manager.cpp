/*
 * Runs one update at a time: Begin checks the free space, RequestList asks for the list, OnList
 * compares it with the records and queues what is missing, and the patcher's signals lead through
 * OnDownloaded or OnFailed until nothing is pending. Failed requests go through Ask, which offers
 * another try in the foreground and ends the run in the background. A run finishes in End, which
 * drops what is under way and calls the waiting callbacks later. The token run tells delayed
 * callbacks whether their run still lasts.
 */
#include "game/resources/patch_manager.h"

#include "game/bridge/system_information.h"
#include "game/core/game_constants.h"
#include "game/core/watchdog.h"
#include "platform/platform.h"

#include <fmt/format.h>

static constexpr std::size_t largestList = 4 << 20;
static constexpr double moment = 1; // that a player waits without being told

PatchManager::PatchManager(Platform& platform, RequestDialogs& dialogs, BundleManager& bundles)
	: platform(platform), dialogs(dialogs), bundles(bundles), patcher(platform, bundles) {
	connections.push_back(patcher.downloaded.Connect([this](const std::string& key) { OnDownloaded(key); }));
	connections.push_back(patcher.failed.Connect([this](const std::string& key) { OnFailed(key); }));
}

void PatchManager::Start(Fn next, Mode newMode) {
	waiting.push_back(std::move(next));
	// The mode of a run under way stays as it is; the one given here counts only when a new run
	// starts.
	if (IsRunning()) return;
	run = std::make_shared<int>();
	SetState(newMode, Status::Checking);
	patcher.isBackgroundDownload = newMode == Mode::Background;
	patcher.patience = patience;
	Begin();
}

void PatchManager::Abort() {
	if (IsRunning()) End(Status::Failed);
}

void PatchManager::SetState(Mode newMode, Status newStatus) {
	if (mode == newMode && status == newStatus) return;
	mode = newMode;
	status = newStatus;
	stateChanged.Raise(mode, status);
}

void PatchManager::Begin() {
	SetState(mode, Status::Checking);
	const int needed = GameConstants::MinFreeDiskMb();
	const double free = platform.device.Measure().freeDisk / (1 << 20);
	// A negative figure skips the check; otherwise 80 free against 100 needed stops here.
	if (free >= 0 && free < needed) {
		Watchdog::Log(fmt::format("{} MB are free, {} are needed", static_cast<int>(free), needed));
		SetState(mode, Status::Requesting);
		const bool asked = mode == Mode::Foreground && diskSpaceLow.Raise(needed, static_cast<int>(free),
														   DuringThisRun([this] { Begin(); }));
		if (!asked) End(Status::Failed);
		return;
	}
	RequestList();
}

void PatchManager::RequestList() {
	SetState(mode, Status::Requesting);
	HttpRequest request;
	request.url = GameConstants::BuildVersionQuery();
	request.maxBytes = largestList;
	list = platform.http.Fetch(std::move(request), [this](const HttpAnswer& answer) { OnList(answer); });
	TellIfSlow();
	// This limits the whole request for the list, even if bytes keep arriving; OnList cancels it.
	pause = platform.loop.After(patience, [this] {
		list.Cancel();
		OnList({.error = Error{httpErrorDomain, HttpError::TimedOut, "out of time"}});
	});
}

void PatchManager::TellIfSlow() {
	if (mode == Mode::Foreground) slow = platform.loop.After(moment, [this] { dialogs.ShowWaiting(); });
}

void PatchManager::OnList(const HttpAnswer& answer) {
	pause.Cancel();
	const auto json = answer.error || answer.head.status != 200 ? std::nullopt : ParseJson(answer.Text());
	if (!json) {
		Watchdog::Log("The patch list did not arrive");
		return Ask([this] { Begin(); });
	}

	auto [listed, version] = FromJson<bundles::PatchList>(*json);
	if (!GameConstants::IsVersionAtLeastClient(version)) {
		Watchdog::Log("The downloads are those of an older game");
		return End(Status::Completed);
	}
	// The names become file names in the bundle folder, so others are dropped before anything is
	// compared or fetched.
	std::erase_if(listed, [](const bundles::ListedFile& file) {
		if (BundleManager::IsPlainKey(file.name)) return false;
		Watchdog::Log("Ignored a download with a strange name");
		return true;
	});
	GameConstants::resourceNumber = int(listed.size());
	arrived = 0;
	pending = bundles.records.SelectMissing(listed);
	Watchdog::Log(fmt::format("{} bundles listed, {} to fetch", listed.size(), pending.size()));
	if (pending.empty()) return End(Status::Completed);
	for (const bundles::ListedFile& file : pending) patcher.Download(GameConstants::PatchBaseUrl(), file);
	ProcessQueue();
}

// While the player is asked, only what is under way goes on.
void PatchManager::ProcessQueue() {
	if (!asking) patcher.ProcessQueue();
}

void PatchManager::OnDownloaded(const std::string& key) {
	std::erase_if(pending, [&](const bundles::ListedFile& file) { return file.name == key; });
	++arrived;
	SetState(mode, Status::Downloading);
	// With three pending, the first arrival gives 1 of 1 + 2, so the total stays 3.
	const int total = arrived + static_cast<int>(pending.size());
	if (mode == Mode::Foreground) dialogs.ShowProgress(arrived, total);
	progressChanged.Raise(arrived, total, key);
	if (pending.empty()) return End(Status::Completed);

	// In the background the game comes first.
	const double delay = mode == Mode::Foreground                             ? 0
						 : platform.network.Kind() == NetworkKind::Cellular   ? 0.1
						 : Native::SystemInformation::CheckDeviceGeneration() ? 1.5
																			  : 0.5;
	if (delay == 0)
		ProcessQueue();
	else
		pause = platform.loop.After(delay, [this] { ProcessQueue(); });
}

void PatchManager::OnFailed(const std::string& key) {
	Watchdog::Log("The download " + key + " failed");
	Ask([this] { ProcessQueue(); });
}

Fn PatchManager::DuringThisRun(Fn action) {
	// Holding the token weakly lets it expire when End resets run.
	return [action = std::move(action), run = std::weak_ptr(run)] {
		if (!run.expired()) action();
	};
}

namespace {

// A dialog that vanishes unanswered means no.
struct Question {
	Fn yes, no;
	bool answered = false;

	void Answer(const Fn& then) {
		// The flag is set before the call, so the destructor or a second tap finds it answered and
		// does nothing.
		if (!std::exchange(answered, true)) then();
	}
	~Question() { Answer(no); }
};

} // namespace

void PatchManager::Ask(Fn retry) {
	if (mode == Mode::Background) return End(Status::Failed);
	// The failed archive is already back in the patcher's queue, so the retry of the first
	// question covers it too.
	if (std::exchange(asking, true)) return; // one question stands for all that fail meanwhile
	slow.Cancel();

	const auto question = std::make_shared<Question>();
	question->yes = DuringThisRun([this, retry = std::move(retry)] {
		// This must come before the retry, as ProcessQueue starts nothing while asking is set.
		asking = false;
		TellIfSlow();
		retry();
	});
	question->no = DuringThisRun([this] { End(Status::Failed); });
	dialogs.AskRetry(
		RequestDialogs::Trouble::NoAnswer, [question] { question->Answer(question->yes); },
		[question] { question->Answer(question->no); });
}

void PatchManager::End(Status result) {
	// First of all, so that a dialog dropped from here on can't end the run a second time.
	run.reset();
	patcher.Clear();
	pending.clear();
	asking = false;
	list.Cancel();
	pause.Cancel();
	slow.Cancel();
	if (mode == Mode::Foreground) dialogs.HideWaiting();

	std::ranges::move(std::exchange(waiting, {}), std::back_inserter(ended));
	// A run that ends within this half second replaces the timer; ended then holds the callbacks
	// of both, and the later timer calls them all.
	ending = platform.loop.After(0.5, [this] {
		for (const Fn& next : std::exchange(ended, {}))
			if (next) next();
	});
	// Last, so that a listener which starts a new run finds this one cleared away.
	SetState(mode, result);
}
