#include "publisher/stats/dispatcher.h"

#include "platform/digest.h"
#include "platform/gzip.h"
#include "platform/log.h"
#include "platform/text.h"

#include <fmt/format.h>

namespace stats {

namespace {

constexpr std::size_t smallestZipped = 256; // bytes
constexpr double longestSilence = 10;       // seconds

} // namespace

Dispatcher::Dispatcher(Platform& platform, Loop& loop, const Config& config)
	: platform(platform), loop(loop), config(config),
	  url(platform.application.Address("stats.host", "/mstat/report")),
	  key(ToBytes(platform.application.Setting("stats.rc4Key", "vantrel-statistics-rc4-key-00001"))) {}

std::string Dispatcher::Url() const { return config.statReportURL.empty() ? url : config.statReportURL; }

bool Dispatcher::IsReachable() const { return platform.network.Reachable(HostOf(Url())); }

HttpRequest Dispatcher::Request(const std::vector<std::string>& events) const {
	Bytes body = ToBytes(fmt::format("[{}]", fmt::join(events, ",")));
	const bool isZipped = body.size() >= smallestZipped;
	if (isZipped) {
		const Bytes zipped = Gzip(body);
		const auto length = std::uint32_t(body.size());
		body = {std::byte(length >> 24), std::byte(length >> 16), std::byte(length >> 8), std::byte(length)};
		body.insert(body.end(), zipped.begin(), zipped.end());
	}
	HttpRequest request{.url = Url(), .method = "POST", .body = Rc4(body, key), .silence = longestSilence};
	request.headers = {{"Connection", "keep-alive"}, {"Content-Type", "json"},
		{"Content-Encoding", isZipped ? "rc4,gzip" : "rc4"}};
	return request;
}

void Dispatcher::Send(std::vector<std::string> events, Done done) {
	uploads.push_back({std::move(events), std::move(done)});
	if (uploads.size() == 1) SendNext();
}

void Dispatcher::SendNext() {
	if (uploads.empty()) return;
	transfer = platform.http.Fetch(
		Request(uploads.front().events),
		[this](HttpAnswer answer) {
			const Outcome outcome = OutcomeOf(answer);
			if (outcome == Lost) return EndAll(Lost);
			uploads.front().done(outcome);
			if (outcome == Delivered) Read(std::move(answer));
			uploads.pop_front();
			SendNext();
		},
		loop);
}

Dispatcher::Outcome Dispatcher::OutcomeOf(const HttpAnswer& answer) {
	if (answer.error) {
		Log("Statistics could not be sent: " + answer.error->text);
		return Lost;
	}
	if (answer.head.status == 200) return Delivered;
	Log(fmt::format("The statistics server answered with status {}", answer.head.status));
	return Refused;
}

void Dispatcher::Read(HttpAnswer answer) const {
	if (answer.body.empty()) return;
	const std::string encoding = Lower(answer.head.headers.Get("Content-Encoding").value_or(""));
	if (encoding.find("rc4") != encoding.npos) answer.body = Rc4(answer.body, key);
	const auto json = ParseJson(answer.Text());
	if (!json || !json->is_object()) return Log("The statistics server's answer can't be read");
	onAnswer(*json);
}

void Dispatcher::Interrupt() {
	transfer.Cancel();
	EndAll(Interrupted);
}

void Dispatcher::EndAll(Outcome outcome) {
	for (const Upload& upload : std::exchange(uploads, {})) upload.done(outcome);
}

} // namespace stats
