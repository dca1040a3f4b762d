/*
 * Sends packages to the server, at most three at a time. Send queues an Exchange, StartNext moves
 * it from waiting to running, and the Exchange then tries, waits and retries by itself. Every path
 * finishes in End, which frees its place, tells the sender the outcome, reports the traffic and
 * starts the next one. Stop cancels whatever waits or runs.
 */
#include "publisher/analytics/transport.h"

#include "platform/log.h"
#include "publisher/analytics/analytics.h"

#include <fmt/format.h>

namespace analytics {

namespace {

constexpr std::size_t mostAtOnce = 3;
constexpr int mostRetries = 3;
constexpr double firstRetryDelay = 30;
constexpr std::size_t largestAnswer = 4 << 20;
constexpr int requestOverhead = 430, answerOverhead = 66; // bytes, estimated

// Only failures that may pass by themselves. An empty answer counts as NoAnswer, so it is tried
// again too.
bool IsWorthARetry(const Error& error) {
	return error.code == ErrorCode::NoNetwork || error.code == ErrorCode::NoAnswer ||
		   error.code == HttpError::ConnectionLost;
}

} // namespace

class Transport::Exchange : public std::enable_shared_from_this<Transport::Exchange> {
public:
	Exchange(Analytics& analytics, Upload upload) : analytics(analytics), upload(std::move(upload)) {}

	void Start() {
		const bool isWiFi = analytics.platform.network.Kind() == NetworkKind::WiFi;
		// Seconds. Each retry doubles it, so on Wi-Fi the tries have 30, 60, 120 and 240.
		timeout = isWiFi ? 30 : 60;
		Try();
	}

	void Cancel() {
		transfer = {};
		timer = {};
		End(Outcome::Declined);
	}

private:
	void Try() {
		const auto& confirm = analytics.options.confirmUpload;
		// Asked before each try, so a retry also ends here when consent or measuring has ended in
		// the meantime.
		if (!analytics.IsMeasuring() || (confirm && !confirm())) return End(Outcome::Declined);
		// While sent is 0 there is nothing to report, so a try that fails before sending costs
		// nothing.
		cost = {};
		if (upload.url.empty()) return Fail({errorDomain, ErrorCode::NoServer, "There is no server"});
		if (!analytics.IsOnline()) return Fail({errorDomain, ErrorCode::NoNetwork, "There is no network"});
		// Packed anew for each try, which gives a retry its own request number and the key now in
		// force.
		auto packet = analytics.transport.Pack(upload.request);
		if (packet.error) return Fail(*packet.error);

		cost.isWiFi = analytics.platform.network.Kind() != NetworkKind::Cellular;
		cost.sent = int(packet.value->size()) + requestOverhead;
		cost.time = analytics.platform.clock.Now();
		body.clear();
		HttpRequest request{.url = upload.url, .method = "POST", .body = std::move(*packet.value)};
		request.silence = 2 * timeout; // the timer is stricter
		request.postOnRedirect = true;
		request.maxBytes = largestAnswer;
		transfer = analytics.platform.http.Send(std::move(request),
			{
				.onHead = [this](const HttpHead& head) { OnHead(head); },
				.onData = [this](ByteView data) { OnData(data); },
				.onEnd = [this](std::optional<Error> error) { OnEnd(std::move(error)); },
			},
			analytics.loop);
		// The first sign may take half as long again: 45 seconds with a timeout of 30.
		Watch(timeout * 1.5);
	}

	// Every sign of life starts the wait anew.
	void Watch(double seconds) {
		timer = analytics.loop.After(seconds, [this] {
			// Drops the transfer before Fail, which may start another try with the same body and
			// cost.
			transfer = {};
			Fail({errorDomain, HttpError::ConnectionLost, "The server fell silent"});
		});
	}

	void OnHead(const HttpHead& head) {
		Watch(timeout);
		// A retry goes straight to the address that answered.
		upload.url = head.url;
		cost.received = answerOverhead;
		body.clear();
	}

	void OnData(ByteView data) {
		Watch(timeout);
		body.insert(body.end(), data.begin(), data.end());
		cost.received += int(data.size());
	}

	void OnEnd(std::optional<Error> error) {
		// Otherwise the watch could still fire and fail an exchange that has ended.
		timer = {};
		if (error) return Fail(*error);
		if (body.empty()) return Fail({errorDomain, ErrorCode::NoAnswer, "The answer is empty"});
		const auto answer = Unpack(body, analytics.AnswerKey());
		if (answer.error) return Fail(*answer.error);
		if (answer.value->result != 0) {
			Log(fmt::format(
				"The analytics server refused request {}: {}", upload.request.command, answer.value->result));
		}
		End(answer.value->result == 0 ? Outcome::Delivered : Outcome::Refused, *answer.value);
	}

	void Fail(const Error& error) {
		if (IsWorthARetry(error) && retries < mostRetries) {
			// The next Try clears cost, so it has to be reported before.
			if (error.code == HttpError::ConnectionLost) ReportCost();
			// Waits 30, 60 and 120 seconds. The exchange stays in running meanwhile and keeps one
			// of the three places.
			timer = analytics.loop.After(firstRetryDelay * (1 << retries), [this] { Try(); });
			++retries;
			timeout *= 2;
			return;
		}
		Log(fmt::format("Analytics request {} failed: {}", upload.request.command, error.text));
		End(Outcome::Failed);
	}

	void End(Outcome outcome, const ResponsePackage& answer = {}) {
		// running may hold the last reference, and the lines after erase still use the members.
		const auto self = shared_from_this();
		analytics.transport.running.erase(self);
		upload.onEnd(outcome, answer);
		ReportCost(); // once what was sent is settled
		analytics.transport.StartNext();
	}

	void ReportCost() {
		// Leaves cost empty, so the same traffic isn't reported twice.
		if (cost.sent > 0) analytics.transport.traffic.Raise(std::exchange(cost, {}));
	}

	Analytics& analytics;
	Upload upload;
	double timeout = 0; // seconds
	int retries = 0;
	HttpTransfer transfer;
	Timer timer;
	Bytes body;
	Traffic cost;
};

// Defined here because Exchange is complete only in this file.
Transport::~Transport() = default;

void Transport::Send(Upload upload) {
	if (upload.url.empty()) upload.url = analytics.StrategyUrl();
	// Read before upload is moved into the Exchange.
	const Priority priority = upload.priority;
	waiting.emplace(priority, std::make_shared<Exchange>(analytics, std::move(upload)));
	analytics.Post([this] { StartNext(); });
}

void Transport::StartNext() {
	while (!isStopped && running.size() < mostAtOnce && !waiting.empty()) {
		const auto next = waiting.extract(waiting.begin()).mapped();
		// Inserted before Start, which can end at once and then has to find itself there to be
		// erased. Such an end calls StartNext from within this loop, so the conditions are checked
		// anew each time round.
		running.insert(next);
		next->Start();
	}
}

void Transport::Stop() {
	// Set first, since each Cancel ends in StartNext, which would otherwise start what still
	// waits.
	isStopped = true;
	// A copy, because End erases from running while the loop below goes on.
	std::vector<std::shared_ptr<Exchange>> all(running.begin(), running.end());
	for (const auto& [priority, exchange] : std::exchange(waiting, {})) all.push_back(exchange);
	for (const auto& exchange : all) exchange->Cancel();
}

Result<Bytes> Transport::Pack(RequestPackage request) {
	return analytics::Pack(std::move(request), nextRequestId++, analytics.RequestKey());
}

} // namespace analytics
