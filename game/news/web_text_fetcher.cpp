/*
 * Serves news texts by page: a cached one at once, within Request itself, others when the server's
 * answer arrives.
 */
#include "game/news/web_text_fetcher.h"

#include "engine/engine.h"
#include "game/net/account.h"
#include "platform/platform.h"

void WebTextFetcher::Request(int page, Fetched done) {
	const std::string address = GameServer::NewsAddress(std::to_string(page));
	if (const auto known = cache.find(address); known != cache.end()) return done(page, known->second);
	const auto arrived = [this, page, address, done = std::move(done)](const HttpAnswer& answer) {
		const bool isGood = !answer.error && answer.head.status == 200;
		const std::string text(isGood ? answer.Text() : "");
		ParseNumber(answer.head.headers.Get("Pages").value_or(""), GameServer::Player().news.pages); // by now
		// A failed answer stays out of the cache, so the next request for that page goes to the
		// network again.
		if (isGood) cache[address] = text;
		done(page, text);
	};
	transfers[address] =
		Engine::Get().platform.http.Fetch({.url = address, .silence = 10, .maxBytes = 64 << 10}, arrived);
}
