#pragma once

#include "platform/platform.h"
#include "publisher/stats/config.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

namespace stats {

// Sends events to the server, one upload after the other.
class Dispatcher {
public:
	enum Outcome {
		Delivered,
		Refused,     // by the server
		Lost,        // nobody answered, so that what waits behind it isn't tried either
		Interrupted, // when the game ends first
	};
	using Done = std::function<void(Outcome)>;

	Dispatcher(Platform& platform, Loop& loop, const Config& config);

	// Events are JSON texts.
	void Send(std::vector<std::string> events, Done done);
	void Interrupt(); // all that is under way or waits

	bool IsReachable() const; // never without a server
	std::function<void(const Json&)> onAnswer;

private:
	struct Upload {
		std::vector<std::string> events;
		Done done;
	};

	std::string Url() const;
	HttpRequest Request(const std::vector<std::string>& events) const;
	void SendNext();
	void EndAll(Outcome outcome);
	static Outcome OutcomeOf(const HttpAnswer& answer);
	void Read(HttpAnswer answer) const;

	Platform& platform;
	Loop& loop;
	const Config& config;
	const std::string url; // of the configured host
	const Bytes key;
	std::deque<Upload> uploads; // the first one is under way
	HttpTransfer transfer;
};

} // namespace stats
