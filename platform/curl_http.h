#pragma once

#include "platform/http.h"
#include "platform/loop.h"
#include "platform/thread.h"

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

class Network;

// All transfers run on one thread of their own.
class CurlHttp : public Http {
public:
	CurlHttp(Loop& main, const Clock& clock, const Network& network);
	~CurlHttp() override;

	using Http::Send;
	HttpTransfer Send(HttpRequest, HttpEvents, Loop&) override;
	HttpAnswer SendAndWait(HttpRequest) override;
	bool IsBusy() const override { return *receivers > 0; }
	void Stop(); // ends whatever is under way or comes later with an error

private:
	struct Transfer;
	void Run();
	void Begin(const std::shared_ptr<Transfer>&);
	void End(const std::shared_ptr<Transfer>&, int result);
	void Sweep(); // ends those that were cancelled or are silent
	Error ErrorOf(const Transfer&, int result) const;

	const Clock& clock;
	const Network& network;
	void* const multi;
	const std::shared_ptr<std::atomic<int>> receivers = std::make_shared<std::atomic<int>>(0);
	std::mutex mutex;
	std::vector<std::shared_ptr<Transfer>> added;
	bool stopped = false;
	std::map<void*, std::shared_ptr<Transfer>> active; // on the thread only
	Thread thread;
};
