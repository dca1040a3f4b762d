/*
 * Builds the events that go to the server and folds several of one name into one. StandForAll
 * makes an event the collector of its name, and TakeIn then adds later ones to it. Both keep the
 * sums in params and write value anew from them through Join, so value matches params after each
 * call.
 */
#include "publisher/analytics/event.h"

#include "platform/text.h"

#include <algorithm>
#include <fmt/format.h>

namespace analytics {

namespace {

// The device's parameters come along unless the event has its own.
std::string Join(const Params& params, const Facts& facts) {
	std::string text;
	const auto add = [&](std::string_view key, std::string_view value) {
		if (value.empty() || params.contains(key)) return;
		text.append(key).append("=").append(value).append("&");
	};
	add("A8", PercentEscape(facts.userId));
	add("A19", facts.networkName);
	add("A23", facts.channel);
	add("A5", facts.openUdid);
	add("A6", facts.hardwareAddress);
	add("A50", facts.vendorId);
	add("A51", facts.advertisingId);
	for (const auto& [key, value] : params)
		text += PercentEscape(key) + "=" + PercentEscape(TextOf(value)) + "&";
	add("prod_ver", facts.appVersion);
	return text;
}

// The last time, then numbers of events, and elapse and size of those that succeeded and failed.
constexpr const char* countKeys[] = {"plvUT", "plvEC", "plvFC", "plvTE", "plvTS", "plvFE", "plvFS"};

bool IsCount(std::string_view key) { return std::ranges::find(countKeys, key) != std::end(countKeys); }

// std::get throws on text, so callers have to ask IsNumber first.
double NumberOf(const Param& param) {
	if (const auto* number = std::get_if<std::int64_t>(&param)) return double(*number);
	return std::get<double>(param);
}

bool IsNumber(const Param& param) { return !std::holds_alternative<std::string>(param); }

} // namespace

Event::Event(const Action& action, const Facts& facts, std::int64_t now) : Event() {
	time = now;
	networkName = facts.networkName;
	gatewayIp = facts.gatewayIp;
	name = action.name;
	isSucceeded = action.isSucceeded;
	size = action.size;
	elapse = action.elapse;
	value = Join(action.params, facts);
}

void Event::Count(const Event& event) {
	const auto add = [&](const char* key, std::int64_t amount) {
		std::get<std::int64_t>(params[key]) += amount;
	};
	params["plvUT"] = event.time;
	add("plvEC", 1);
	add("plvFC", !event.isSucceeded);
	add(event.isSucceeded ? "plvTE" : "plvFE", event.elapse);
	add(event.isSucceeded ? "plvTS" : "plvFS", event.size);
}

void Event::StandForAll(Params own, const Facts& facts) {
	priority = 1;
	isMerged = 1;
	params = std::move(own);
	// Count reads these with std::get as std::int64_t, which throws on another type, so the zeros
	// must be in place first. They replace values the host gave under the same keys.
	for (const char* key : countKeys) params[key] = std::int64_t(0);
	Count(*this);
	value = Join(params, facts);
}

bool Event::TakeIn(const Event& next, const Facts& facts) {
	if (!isMerged || name != next.name) return false;
	elapse += next.elapse;
	size += next.size;
	for (const auto& [key, param] : next.params) {
		// Counters are skipped because Count adds next as one event below. Sums become doubles, so
		// 2 and 3 give 5.0, and a number replaces a text held under its key. Texts of next are
		// ignored.
		if (IsCount(key) || !IsNumber(param)) continue;
		Param& held = params[key];
		held = IsNumber(held) ? NumberOf(held) + NumberOf(param) : param;
	}
	// This moves plvUT to the time of next, while the event's own time stays that of the first.
	Count(next);
	value = Join(params, facts);
	return true;
}

EventList::EventList(const Records& records) {
	for (const auto& record : records) {
		if (const auto* event = dynamic_cast<const Event*>(record.get())) events.push_back(*event);
	}
}

} // namespace analytics
