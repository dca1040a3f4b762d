#pragma once

#include "game/core/service.h"
#include "game/data/fields.h"
#include "platform/http.h"
#include "platform/loop.h"

#include <array>
#include <deque>

struct Platform;

// In milliseconds; min and max are -1 before the first.
struct RequestTimes {
	int count = 0;
	double total = 0, last = 0, min = -1, max = -1;

	double Average() const { return count > 0 ? total / count : 0; }
	void Record(double ms);
};

// One request to an HTTP server, sent as often as it takes. Retry dialogs may keep it longer than its sender.
class URLRequest : public std::enable_shared_from_this<URLRequest> {
public:
	using Callback = std::function<void(URLRequest&)>;

	URLRequest(std::string baseUrl, Callback onSuccess, Callback onFailure, Fn onWaiting = {});

	// With form fields it is posted, else it is a plain GET.
	URLRequest& SetPostData(Params query, Params form = {});
	// waitMode: -1 quiet, sent once more by itself; 1 to 3 quiet; 4 nobody waits, no callback; else
	// milliseconds until onWaiting tells that it takes long.
	void Send(int waitMode, int timeoutMs);
	void Send() { Send(waitMode, timeoutMs); }

	bool IsQuiet() const { return waitMode == -1 || (waitMode >= 1 && waitMode <= 3); }
	bool IsBackground() const { return waitMode == 4; }
	bool IsModeTwo() const { return waitMode == 2; }
	bool IsModeZeroOrThree() const { return waitMode == 0 || waitMode == 3; }

	SendingProgress onSent; // of much that is posted
	const std::string baseUrl;
	std::string url; // sent last
	std::string text;
	HttpHeaders responseHeaders;
	std::string error; // empty after a time-out
	int waitMode = 1000, timeoutMs = 30000;
	int attempts = 0;
	int status = 0; // 200, or -1 after a failure

	static inline RequestTimes times; // of all requests

private:
	friend class RequestQueue;
	void Finish(const HttpAnswer* answer); // null: out of time

	Params query, form;
	Callback onSuccess, onFailure;
	Fn onWaiting;
	Timer waiting;
	double started = 0;
};

// Runs one transfer at a time: what the player waits for first, then quiet ones, then those nobody waits for.
class RequestQueue : public Service<RequestQueue> {
public:
	explicit RequestQueue(Platform& platform) : platform(platform) {}

	// Answers larger than this fail.
	static constexpr std::size_t maxAnswer = 32 << 20;

	Platform& platform;

	// It isn't sent, or not listened to any more, and tells nobody that it takes long.
	void Remove(const std::shared_ptr<URLRequest>&);
	void Reset(); // removes all

private:
	friend URLRequest;
	using RequestPtr = std::shared_ptr<URLRequest>;
	void Enqueue(RequestPtr request);
	void Pump();
	void Begin(RequestPtr request);
	void End(const HttpAnswer* answer);

	std::array<std::deque<RequestPtr>, 3> waiting; // normal, quiet, background
	RequestPtr current;
	HttpTransfer transfer;
	Timer timeout;
	std::vector<std::shared_ptr<HttpTransfer>> unattended;
};
