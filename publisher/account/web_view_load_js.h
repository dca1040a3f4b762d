#pragma once

#include "platform/platform.h"

#include <memory>
#include <string>
#include <vector>

namespace account {

// Leaves the player's enciphered token in the storage of the publisher's pages, by way of a page nobody sees.
class KZWebViewLoadJs {
public:
	explicit KZWebViewLoadJs(Platform& platform) : platform(platform) {}
	~KZWebViewLoadJs() { Drop(); }
	KZWebViewLoadJs(const KZWebViewLoadJs&) = delete;

	void LoadJS(const std::string& appId, const std::string& openId, const std::string& key);

private:
	void Drop();

	Platform& platform;
	std::shared_ptr<WebView> webView;
	std::vector<Connection> connections;
};

} // namespace account
