#pragma once

#include "platform/platform.h"
#include "publisher/pay/wire.h"

#include <deque>
#include <map>

namespace pay {

// Sends what records ask for to the payment server. Each request ends in exactly one of the last three
// signals.
class HttpClientHelper {
public:
	HttpClientHelper(Platform&, const APGlobalInfoManager&);

	void StartRequest(Record);
	// One after the other. Whoever waits already isn't added again.
	void StartFailureProvide(Record);
	void PauseRequest(RequestKey); // the newest of its kind

	Signal<Record> ready, started;
	Signal<const Answer&> finished;
	Signal<Record> paused, failed; // failed: no answer came

	Signal<std::string> logged;
	void AppleLog(const std::string&);

private:
	struct Running {
		Record info;
		bool isQueued = false;
		HttpTransfer transfer;
	};
	void Send(Record, bool isQueued);
	Running End(int number);
	void Finish(int number, const HttpAnswer&);

	Platform& platform;
	const APGlobalInfoManager& settings;
	std::map<int, Running> running; // by number, in the order of their start
	int lastNumber = 0;
	std::deque<Record> queue; // its first is under way
};

} // namespace pay
