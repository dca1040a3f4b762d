#pragma once

#include "platform/web_view.h"

#include <optional>

// A web page over the game that may hand something back: it does so by going to a certain address. Where no
// page can be shown inside the game, the browser opens it, and nothing comes back.
namespace WebPage {

using Result = std::function<void(const std::string&)>;

// False: neither the game nor a browser can show it.
bool Open(const std::string& url, Result result = {}, Fn closed = {});
bool IsShowing();
void Close();

// What an address means: nothing; the page is done; or it is done and gives this.
struct Outcome {
	bool isDone = false;
	std::optional<std::string> result;
};
Outcome Read(const std::string& url);

} // namespace WebPage
