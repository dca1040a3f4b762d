/*
 * Turns the targets that hosts write as text into structures, test results into the parameters of
 * events, and stored results into the lists of an upload package. The parsers return nothing for
 * malformed text, so callers must check before they use a target.
 */
#include "publisher/analytics/speed.h"

#include "platform/text.h"

#include <cstdlib>

namespace analytics {

std::optional<SpeedTarget> ParseIpTarget(const std::string& text) {
	const auto parts = Split(text, ':');
	if (parts.size() != 2 || std::atoi(parts[1].c_str()) <= 0) return {};
	return IpTarget{parts[0], std::atoi(parts[1].c_str())};
}

std::optional<SpeedTarget> ParseHostTarget(const std::string& text) {
	const auto parts = Split(text, ';');
	if (parts.size() != 4 || std::atoi(parts[2].c_str()) <= 0) return {};
	// The text begins with the host, but the structure ends with it. Only host and page are
	// unescaped, after the split, so they may contain an escaped semicolon.
	return HostTarget{
		parts[1], std::atoi(parts[2].c_str()), PercentUnescape(parts[3]), PercentUnescape(parts[0])};
}

Params SpeedResult::EventParams(const Facts& facts) const {
	Params params{
		{"A25", std::int64_t(result == 0)}, {"A26", Elapse()}, {"A27", std::int64_t(sent + received)}};
	const auto add = [&](const char* key, const std::string& text) {
		if (!text.empty()) params[key] = text;
	};
	add("A1", facts.userId);
	add("A2", facts.guid);
	add("A19", facts.networkName);
	return params;
}

Params IpResult::EventParams(const Facts& facts) const {
	Params params = SpeedResult::EventParams(facts);
	params["A29"] = address;
	return params;
}

Params PageResult::EventParams(const Facts& facts) const {
	Params params = SpeedResult::EventParams(facts);
	params["A34"] = nameServer;
	params["A35"] = resolving;
	params["A36"] = sending;
	params["A37"] = waiting;
	params["A38"] = reading;
	if (!resolved.empty()) params["A39"] = resolved;
	params["A40"] = connecting;
	return params;
}

SpeedResultList::SpeedResultList(const Records& records) {
	for (const auto& record : records) {
		if (const auto* address = dynamic_cast<const IpResult*>(record.get())) addresses.push_back(*address);
		if (const auto* page = dynamic_cast<const PageResult*>(record.get())) {
			// A host's result goes into both lists. The copy among the domains changes its type,
			// because Fields writes address, page and port only for HostResultType.
			if (page->type == HostResultType) hosts.push_back(*page);
			domains.push_back(*page);
			domains.back().type = DomainResultType;
		}
	}
}

} // namespace analytics
