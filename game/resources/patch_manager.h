#pragma once

#include "game/net/request_dialogs.h"
#include "game/resources/native_patcher.h"

// Brings the downloaded content up to date before the game starts: asks what there is, fetches what is
// missing or has changed. However that ends, the game goes on.
class PatchManager : public Service<PatchManager> {
public:
	enum class Mode { None, Foreground, Background }; // in the background nothing is ever shown
	enum class Status { Idle, Checking, Requesting, Downloading, Failed, Completed };

	PatchManager(Platform& platform, RequestDialogs& dialogs, BundleManager& bundles);

	// `next` is called half a second after the end. Started during a run, it joins that run.
	void Start(Fn next, Mode mode = Mode::Foreground);
	void Abort(); // ends it as failed

	double patience = 30; // seconds for the list, and for an archive that stands still

	Status CurrentStatus() const { return status; }
	bool IsRunning() const { return status >= Status::Checking && status <= Status::Downloading; }

	Signal<Mode, Status> stateChanged;
	Signal<int, int, std::string> progressChanged; // how many arrived, of how many, the last one
	// Too little space: megabytes needed and free. Calling the function starts again; without a listener the
	// run fails.
	Signal<int, int, Fn> diskSpaceLow;

private:
	void SetState(Mode newMode, Status newStatus);
	void Begin();
	void RequestList();
	void TellIfSlow();
	void OnList(const HttpAnswer& answer);
	void OnDownloaded(const std::string& key);
	void OnFailed(const std::string& key);
	void ProcessQueue();
	void Ask(Fn retry);
	void End(Status result);
	Fn DuringThisRun(Fn action); // does nothing once the run has ended

	Platform& platform;
	RequestDialogs& dialogs;
	BundleManager& bundles;
	NativePatcher patcher;
	std::vector<Connection> connections;

	Mode mode = Mode::None;
	Status status = Status::Idle;
	BundleList pending;
	int arrived = 0;
	bool asking = false; // whether to try again
	HttpTransfer list;
	Timer pause, slow;
	std::shared_ptr<int> run; // lives as long as the run

	std::vector<Fn> waiting, ended; // callbacks of this run; of runs that are over
	Timer ending;
};
