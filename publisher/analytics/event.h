#pragma once

#include "publisher/analytics/model.h"
#include "publisher/analytics/store.h"

#include <string>
#include <vector>

namespace analytics {

// Something that happened, as the host tells it.
struct Action {
	std::string name;
	bool isSucceeded = true;
	int elapse = 0; // milliseconds
	int size = 0;   // bytes
	Params params = {};
};

// What the server gets to know of it. Events of one name may be folded into one while they wait.
struct Event : TlvStoredRecord<Event> {
	Event() : TlvStoredRecord(EventType, 2) {}
	Event(const Action& action, const Facts& facts, std::int64_t time);

	void StandForAll(Params own, const Facts& facts);   // of its name that come while it waits
	bool TakeIn(const Event& next, const Facts& facts); // false unless it stands for that one

	std::string networkName, gatewayIp, name;
	bool isSucceeded = true;
	std::int64_t size = 0, elapse = 0;
	std::string value; // its parameters, "key=value&" each
	int isMerged = 0;

	void Fields(auto& field) {
		field(0, networkName);
		field(1, gatewayIp);
		field(2, name);
		field(3, isSucceeded);
		field(4, size);
		field(5, elapse);
		field(6, value);
		field(7, time);
		field.Optional(8, isMerged);
	}

private:
	void Count(const Event& event);

	Params params; // of one that stands for others, until it is stored
};

struct EventList {
	EventList() = default;
	explicit EventList(const Records& records); // those that are events

	std::vector<Event> events;
	void Fields(auto& field) { field(0, events); }
};

} // namespace analytics
