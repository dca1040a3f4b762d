/*
 * Turns request parameters into query text, signs that text with HMAC-SHA256 and decides which
 * parameters go into the body. Sign builds on BuildQuery, so any change to the escaping there
 * changes the signatures, too.
 */
#include "game/data/signing.h"

#include "platform/digest.h"
#include "platform/text.h"

namespace signing {

std::string BuildQuery(const Params& params) {
	std::string query;
	for (const auto& [key, value] : params) {
		// After one pair the query holds at least "=", so even an empty key and value are followed
		// by a separator.
		if (!query.empty()) query += '&';
		query += key + "=" + PercentEscapeAll(value);
	}
	return query;
}

std::string Sign(std::string_view path, Params query, std::string_view key) {
	std::erase_if(query, [](const auto& param) { return param.first == "sig"; });
	// Stable, so that repeated keys keep the order they were given in: b=2, a=1 and a=0 are signed
	// as a=1&a=0&b=2.
	std::ranges::stable_sort(query, {}, &Params::value_type::first);
	return HmacSha256(key, "game-1\n" + std::string(path) + "\n" + BuildQuery(query));
}

bool IsFormName(std::string_view name) {
	static constexpr std::string_view names[] = {"r21", "r22", "r23", "r24", "r25", "r26", "r27", "r28",
		"r29", "r30", "r31", "r32", "r33", "r34", "r35", "e1", "e2", "e3", "e4", "report", "report_sig",
		"pay_mode", "openid", "access_token", "pf", "pfkey", "pay_token", "session_id", "channel_id",
		"session_type", "pay_id", "push_token", "secret", "extra", "text"};
	static_assert(std::size(names) == 35);
	return name == "facts" || std::ranges::find(names, name) != std::end(names);
}

} // namespace signing
