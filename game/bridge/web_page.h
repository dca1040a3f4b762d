#pragma once

#include "platform/web_view.h"

#include <array>
#include <optional>

// Web pages over the game: two, each by itself. One may hand something back, by going to a certain address.
// Where no page can be shown inside the game, the browser opens it, and nothing comes back.
namespace WebPage {

enum Which { First, Second };

struct Order {
	std::string url, html; // html stands there until the address is loaded
	WebFrame frame;
	double buttonAfter = 1, buttonWhenLoaded = 0; // seconds until the player can close it: the earlier counts
	std::function<void(const std::string&)> result;
	Fn closed; // without a result
};

// False: neither the game nor a browser can show it.
bool Show(Which, Order);
bool IsShowing(Which);
void Close(Which); // without a word
std::string Url(Which);
void SetHtml(Which, const std::string& html);
void SetFrame(Which, const WebFrame&);

// What an address means: nothing; the page is done; or it is done and gives this.
struct Outcome {
	bool isDone = false;
	std::optional<std::string> result;
};
Outcome Read(const std::string& url);

} // namespace WebPage
