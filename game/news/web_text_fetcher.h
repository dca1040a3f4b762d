#pragma once

#include "game/core/manager_root.h"
#include "platform/http.h"

#include <map>

// Texts from the news server by their page, each fetched once until the cache is cleared.
class WebTextFetcher : public Manager<WebTextFetcher> {
public:
	using Fetched = std::function<void(int page, const std::string& text)>; // empty: it could not be had

	void Request(int page, Fetched);
	void ClearCache() { cache.clear(), transfers.clear(); } // what is under way never comes

private:
	std::map<std::string, std::string> cache; // by address
	std::map<std::string, HttpTransfer> transfers;
};
