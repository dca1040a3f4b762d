#pragma once

#include "platform/http.h"
#include "platform/json.h"

#include <functional>

// Sends a report as JSON to a web address. It is given up when this dies.
class ReportPoster {
public:
	explicit ReportPoster(Http& http) : http(http) {}

	// Told once whether it arrived, and what came back; before that, how much is on its way.
	void PostJson(std::string url, const Json& data,
		std::function<void(bool arrived, std::string text)> done = {}, SendingProgress onSent = {});

private:
	Http& http;
	std::vector<HttpTransfer> transfers;
};
