/*
 * Measures a target by going through a network exchange step by step and timing each one. An
 * address is connected to and, with protocol 1, sent a probe that should come back unchanged;
 * domains and hosts share Load, which fetches a page over plain HTTP. Results are filled in along
 * the way, so after a failure the steps that weren't reached keep their -1. A run changes nothing
 * in the object, and the shared cancel flag ends every run that uses it.
 */
#include "publisher/analytics/speed_test.h"

#include "platform/socket.h"
#include "publisher/analytics/url.h"

#include <algorithm>
#include <cerrno>
#include <fmt/format.h>

namespace analytics {

namespace {

constexpr double longestConnect = 30, longestSilence = 40; // seconds
constexpr std::size_t largestPage = 16 << 20;
constexpr std::uint32_t usualCommand = 20121115;

// The server sends these bytes back: size, command, nothing, and two texts with their lengths.
Bytes Probe(std::uint32_t command) {
	Bytes probe;
	const auto add = [&](std::uint32_t number) {
		// Highest byte first, as is usual on the network: 22 becomes 00 00 00 16 in hexadecimal.
		for (const int shift : {24, 16, 8, 0}) probe.push_back(std::byte(number >> shift));
	};
	// The size is fixed, not computed: 12 bytes for the numbers and 4 for "KLX" leave 6, which
	// suits a version of five characters. A change to the texts must change it too.
	add(22);
	add(command == 0 ? usualCommand : command);
	add(0);
	for (const std::string_view text : {"KLX", sdkVersion}) {
		// The length counts its own byte, so "KLX" is preceded by 4.
		probe.push_back(std::byte(text.size() + 1));
		std::ranges::copy(AsBytes(text), std::back_inserter(probe));
	}
	return probe;
}

// Milliseconds since it was last asked.
class StopWatch {
public:
	explicit StopWatch(const Clock& clock) : clock(clock), last(clock.Steady()) {}
	// Each lap begins where the last one ended, so no time is lost between steps. The steady clock
	// keeps a change of the system time out of it; 0.25 seconds give 250.
	std::int64_t Lap() {
		const double before = std::exchange(last, clock.Steady());
		return std::int64_t((last - before) * 1000);
	}

private:
	const Clock& clock;
	double last;
};

} // namespace

std::shared_ptr<IpResult> SpeedTest::Run(const IpTarget& target) const {
	const auto result = std::make_shared<IpResult>();
	result->address = target.address;
	result->port = target.port;
	result->protocol = target.protocol;
	const auto fail = [&](int code, const char* trouble) {
		result->result = code;
		result->trouble = trouble;
		return result;
	};

	StopWatch watch(clock);
	Socket socket;
	socket.isCancelled = &isCancelled;
	if (!socket.Connect(target.address, std::uint16_t(target.port), longestConnect)) {
		// The process or the system has run out of file descriptors, which says nothing about the
		// target, so it has a code of its own.
		if (socket.error == EMFILE || socket.error == ENFILE)
			return fail(IpResult::NoSocket, "no socket is left");
		return fail(socket.error == ETIMEDOUT ? IpResult::TimedOut : IpResult::NotConnected, "no connection");
	}
	result->connecting = watch.Lap();
	// Success for now: without protocol 1 a connection is all that is wanted, and with it each
	// later failure overwrites this.
	result->result = 0;
	if (target.protocol != 1) return result;

	const Bytes probe = Probe(target.command);
	result->sent = int(probe.size());
	if (!socket.Send(probe, longestSilence)) return fail(IpResult::NotSent, "the probe could not be sent");
	result->sending = watch.Lap();
	// One byte first, so that waiting is the time until the answer begins and reading the time for
	// the rest of it.
	Bytes answer = socket.ReceiveAll(1, longestSilence);
	result->waiting = watch.Lap();
	if (!answer.empty()) {
		std::ranges::copy(socket.ReceiveAll(probe.size() - 1, longestSilence), std::back_inserter(answer));
		result->reading = watch.Lap();
	}
	result->received = int(answer.size());
	if (answer == probe) return result;
	result->wrongAnswer = answer;
	// Too few bytes, or none, count as no answer, and the reading time is taken back. Enough bytes
	// with other content are a wrong answer. Both keep what came.
	if (answer.size() < probe.size()) {
		result->reading = -1;
		return fail(IpResult::NotAnswered, "the probe did not come back");
	}
	return fail(IpResult::WrongAnswer, "something else than the probe came back");
}

std::shared_ptr<PageResult> SpeedTest::Run(const DomainTarget& target) const {
	const auto result = std::make_shared<PageResult>();
	result->url = target.url;
	result->protocol = target.protocol;
	if (const auto url = ParseUrl(target.url))
		Load(*result, *url, {}, url->port, url->target);
	else
		result->trouble = "the address can't be read";
	return result;
}

std::shared_ptr<PageResult> SpeedTest::Run(const HostTarget& target) const {
	const auto result = std::make_shared<PageResult>(HostResultType);
	result->url = target.host;
	result->address = target.address;
	result->port = target.port;
	result->page = target.page;
	const auto url = ParseUrl(target.host);
	// The page is put into the request line as it is, where a space or line break would end it
	// early. The unsigned type lets bytes from 128 up pass, which could otherwise be negative and
	// count as blanks.
	const bool isPlain = std::ranges::none_of(target.page, [](unsigned char c) { return c <= ' '; });
	if (url && isPlain)
		Load(*result, *url, target.address, std::uint16_t(target.port), target.page);
	else
		result->trouble = "the address can't be read";
	return result;
}

// The page comes from the given address, or from the one that the host has.
void SpeedTest::Load(PageResult& result, const Url& url, const std::string& address, std::uint16_t port,
	const std::string& page) const {
	StopWatch watch(clock);
	// The name is looked up even when an address is given, since the result reports both the time
	// and the outcome. An unknown host therefore ends the test in either case.
	const auto resolved = network.Resolve(url.host);
	if (!resolved) {
		result.trouble = "the host is unknown";
		return;
	}
	result.resolving = watch.Lap();
	result.resolved = *resolved;

	Socket socket;
	socket.isCancelled = &isCancelled;
	if (!socket.Connect(address.empty() ? *resolved : address, port, longestConnect)) {
		result.trouble = "no connection";
		return;
	}
	result.connecting = watch.Lap();
	// The host's name is sent even if the connection goes to a given address, so the server can
	// pick the right site. "Connection: close" makes it end the stream, which the reading loop
	// below relies on.
	const std::string request =
		fmt::format("GET {} HTTP/1.1\r\nHost: {}\r\nConnection: close\r\n\r\n", page, url.host);
	if (!socket.Send(AsBytes(request), longestSilence)) {
		result.trouble = "the request could not be sent";
		return;
	}
	result.sent = int(request.size());
	// A short request may be handed over in less than a millisecond; that counts as 1, not 0.
	result.sending = std::max<std::int64_t>(watch.Lap(), 1);
	std::size_t size = socket.Receive(1, longestSilence).size();
	if (size == 0) {
		result.trouble = "there was no answer";
		return;
	}
	result.waiting = watch.Lap();
	// Only the size is kept. Beyond 16 MiB reading stops, and the test still succeeds with what
	// was counted.
	while (const std::size_t more = socket.Receive(4096, longestSilence).size()) {
		size += more;
		if (size > largestPage) break;
	}
	result.received = int(size);
	result.reading = watch.Lap();
	// Set last, so each earlier return leaves -1. The answer isn't parsed, so an HTTP error page
	// is a success too.
	result.result = 0;
}

} // namespace analytics
