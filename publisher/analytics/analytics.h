#pragma once

#include "platform/work_thread.h"
#include "publisher/analytics/mix_uploader.h"
#include "publisher/analytics/model.h"
#include "publisher/analytics/module.h"
#include "publisher/analytics/record_buffer.h"
#include "publisher/analytics/store.h"
#include "publisher/analytics/strategies.h"
#include "publisher/analytics/transport.h"

#include <atomic>
#include <memory>
#include <string>
#include <vector>

namespace analytics {

enum class WorkType {
	None = -1,
	Uploads = 0,     // as the server's strategies say
	HostUploads = 1, // without network: the host may fetch packets and send them
};

enum class Status { Off, Starting, Running, Answered, Failed };

struct Settings {
	explicit Settings(const Application& application);

	std::string url; // of the server; empty without one, and then nothing is ever sent
	std::string requestKey, answerKey;
};

// The core of the SDK. It works on a thread of its own, so that no caller waits for disk or network. What
// belongs to it is used on that thread only, unless it says otherwise.
class Analytics {
public:
	explicit Analytics(Platform& platform);
	~Analytics();

	// Free for any thread.
	bool Enable(WorkType workType, std::string userId, std::string gateway, std::vector<Module*> modules);
	bool IsEnabled() const { return workType != WorkType::None; }
	WorkType GetWorkType() const { return workType; }
	Status GetStatus() const { return status; }
	// Off, nothing is measured, asked or sent until it is on again. Crashes are captured all the same.
	void SetMeasuring(bool on);
	bool IsMeasuring() const { return isMeasuring; }
	void Post(Fn fn) { thread.Post(std::move(fn)); }

	// Stores what is buffered; nothing happens afterwards. Comes before any module dies.
	void Stop();

	struct {
		double firstQueryDelay = 0; // seconds
		bool enableBeforeAnswer = true;
		std::string testUrl;
		std::function<bool()> confirmUpload; // asked before every request
	} options;

	// What the modules do for the core.
	Signal<> launched; // or back after more than a minute
	Signal<> left;     // minimised or quit
	Signal<> flushing; // to the store, now
	std::function<bool()> didLastRunCrash = [] { return false; };

	UseTimes times;

	bool IsOnline() const; // never without a server
	std::string StrategyUrl() const;
	std::string RequestKey() const;
	std::string AnswerKey() const;
	void SetStatus(Status next) { status = next; }
	void RunTests(); // of the speed module, if it runs

	Platform& platform;
	const Settings settings;
	WorkThread thread;
	Loop& loop = thread.loop;
	Model model{platform};           // free for any thread
	Shared<CommonStrategy> strategy; // the same
	Store store{platform.folders.sdk, settings.answerKey};
	Transport transport{*this};
	Strategies strategies{*this};
	MixUploader uploader{*this};
	RecordBuffer buffer{*this}; // free for any thread
	std::vector<Module*> modules;

private:
	void Start();
	void AskServer(double delay);
	void OnResume();
	void OnLeave();
	void Flush();

	std::atomic<WorkType> workType = WorkType::None;
	std::atomic<Status> status = Status::Off;
	std::atomic<bool> isMeasuring = true;
	Timer launch, firstQuery;
	bool isStarted = false, hasResumed = false;
	std::vector<Connection> lifecycle;
};

} // namespace analytics
