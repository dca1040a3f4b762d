/*
 * Writes a report as JSON, posts it and tells the caller whether the server took it; the transfer
 * is kept in the poster while it runs.
 */
#include "game/bridge/report_poster.h"

#include "platform/log.h"

void ReportPoster::PostJson(
	std::string url, const Json& data, std::function<void(bool, std::string)> done, SendingProgress onSent) {
	const std::string text = WriteJson(data);
	const ByteView bytes = AsBytes(text);
	HttpRequest request{.url = std::move(url), .method = "POST"};
	request.headers = {{"Content-Type", "application/json"}};
	request.body = {bytes.begin(), bytes.end()};
	const auto end = [done = std::move(done)](const HttpAnswer& answer) {
		// Whole division leaves the first digit: 204 gives 2 and has arrived, 404 gives 4 and has
		// not.
		const bool arrived = !answer.error && answer.head.status / 100 == 2;
		if (!arrived) Log("A report did not arrive");
		if (done) done(arrived, std::string(answer.Text()));
	};
	transfers.push_back(http.Fetch(std::move(request), end, std::move(onSent)));
}
