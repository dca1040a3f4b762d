#pragma once

#include "platform/signal.h"

#include <string>
#include <string_view>

// Text before the colon in lower case, as desktops compare it; empty when the URL has no scheme.
std::string SchemeOf(std::string_view url);

// The way to other applications and back: each answers to URLs with a scheme of its own, the browser to web
// addresses.
class UrlOpens {
public:
	virtual ~UrlOpens() = default;

	virtual bool CanOpen(std::string_view url) const = 0; // whether somebody answers to its scheme
	virtual bool Open(const std::string& url) = 0;        // false when nobody was started

	// On the main loop: somebody opened the game with this URL. Anybody can, so trust nothing in it.
	Signal<std::string> opened;
	// Raises it in a later turn, if the URL is fit and its scheme the game's own.
	virtual void Deliver(std::string url) = 0;
};

// What may reach the game from outside: at most 64 KiB of UTF-8 without control characters.
bool IsFitToOpen(std::string_view url);
