/*
 * Checks speed measuring over real loopback sockets, from reading URLs and target texts to probing
 * addresses, loading pages and the module that does this after server answers. A Peer accepts
 * connections on a thread of its own and treats each in the same way, so a test can compare what a
 * measurement reports with what was really sent. Names, clock and the analytics server are fakes.
 * Text heard by a Peer may be read once the Peer is gone, as its destructor joins the thread that
 * writes it.
 */
#include "platform/text.h"
#include "platform/thread.h"
#include "publisher/analytics/analytics.h"
#include "publisher/analytics/speed_module.h"
#include "publisher/analytics/url.h"
#include "tests/loopback_listener.h"
#include "tests/publisher/analytics/test_server.h"

#include <gmock/gmock.h>

using namespace analytics;

namespace {

// Answers every connection in one way.
class Peer {
public:
	using Talk = std::function<void(int client)>;
	static Talk Hear(std::string& heard, std::string answer) {
		return [&heard, answer](int client) {
			char bytes[200];
			// A failed recv gives -1, which is raised to 0 so that it never becomes a huge length.
			heard.assign(bytes, std::size_t(std::max<ssize_t>(recv(client, bytes, sizeof bytes, 0), 0)));
			send(client, answer.data(), answer.size(), 0);
		};
	}
	explicit Peer(Talk talk) {
		thread = Thread("peer", [this, talk = std::move(talk)] {
			// Accept gives a negative number once the listener is stopped, which ends the loop;
			// every client is closed after its talk.
			for (int client; (client = listener.Accept()) >= 0; ::close(client)) talk(client);
		});
	}
	~Peer() {
		// Without the stop the thread would wait in Accept and the join would never return.
		listener.Stop();
		thread.Join();
	}

	// Declared before port, which is read from it.
	const LoopbackListener listener;
	const int port = listener.port;

private:
	Thread thread;
};

void Echo(int client, std::size_t count, char change = 0) {
	char bytes[22];
	// Waits for the whole probe of 22 bytes, as TCP may deliver it in pieces.
	if (recv(client, bytes, sizeof bytes, MSG_WAITALL) != sizeof bytes) return;
	// Spoils the last byte alone; a change of 0 leaves the echo exact.
	bytes[21] = char(bytes[21] ^ change);
	send(client, bytes, count, 0);
}

} // namespace

TEST(Url, IsReadInItsParts) {
	const auto read = [](const char* text) {
		const auto url = ParseUrl(text);
		return url ? url->host + " " + std::to_string(url->port) + " " + url->target : "none";
	};
	EXPECT_EQ(read("http://host"), "host 80 /");
	// User and fragment are dropped. In the next case the brackets stay with the address, and a
	// query without a path gets its slash.
	EXPECT_EQ(read("http://me@host:8080/p?x=1#here"), "host 8080 /p?x=1");
	EXPECT_EQ(read("http://[::1]?x"), "[::1] 80 /?x");
	// 99999 is over the highest port, 65535. Blanks and line breaks are refused because they would
	// break up the request line.
	for (const char* wrong :
		{"host/p", "http:///p", "http://host:99999/", "http://host/a b", "http://host/a\r\nb"})
		EXPECT_EQ(read(wrong), "none") << wrong;
}

TEST(SpeedTest, ProbesAddresses) {
	FakePlatform platform;
	const SpeedTest test(platform.network, platform.clock);
	// With protocol 0 a connection is enough. With 1 the probe has to come back: 10 of 22 bytes
	// give -10005, and 22 bytes with one changed give -10006.
	const struct {
		Peer::Talk talk;
		int protocol, result, received;
	} cases[] = {
		{[](int) {}, 0, 0, 0},
		{[](int client) { Echo(client, 22); }, 1, 0, 22},
		{[](int client) { Echo(client, 10); }, 1, -10005, 10},
		{[](int client) { Echo(client, 22, 1); }, 1, -10006, 22},
	};
	for (const auto& [talk, protocol, code, received] : cases) {
		const Peer peer(talk);
		const auto result = test.Run(IpTarget{"127.0.0.1", peer.port, protocol});
		EXPECT_EQ(result->result, code);
		EXPECT_EQ(result->received, received);
		// The bytes received are kept when the answer was wrong and left out when it was right.
		EXPECT_EQ(result->wrongAnswer.size(), std::size_t(code == 0 ? 0 : received));
		EXPECT_GE(result->connecting, 0);
		// A negative time marks a step that did not take place; with protocol 0 nothing is sent.
		EXPECT_EQ(result->sending >= 0, protocol == 1);
	}
	EXPECT_EQ(test.Run(IpTarget{"127.0.0.1", 1})->result, -10002);
	std::string probe;
	{
		// The inner block ends the Peer, so the probe is complete before it is read.
		const Peer peer(Peer::Hear(probe, ""));
		test.Run(IpTarget{"127.0.0.1", peer.port, 1});
	}
	EXPECT_EQ(ToHex(AsBytes(probe)), "000000160133061b00000000044b4c5806312e362e32");
}

TEST(SpeedTest, LoadsPages) {
	FakePlatform platform;
	platform.network.hosts["named"] = "127.0.0.1";
	const SpeedTest test(platform.network, platform.clock);
	std::string request;
	const auto load = [&](const std::function<SpeedTarget(int port)>& target) {
		// Emptied first, so that a target refused before connecting leaves an empty text.
		request.clear();
		const Peer peer(Peer::Hear(request, std::string(1000, 'x')));
		return std::visit(
			[&](const auto& known) {
				return std::dynamic_pointer_cast<PageResult>(std::shared_ptr<SpeedResult>(test.Run(known)));
			},
			target(peer.port));
	};
	auto result =
		load([](int port) { return DomainTarget{"http://named:" + std::to_string(port) + "/p?x=1"}; });
	EXPECT_EQ(request, "GET /p?x=1 HTTP/1.1\r\nHost: named\r\nConnection: close\r\n\r\n");
	EXPECT_EQ(result->result, 0);
	EXPECT_EQ(result->received, 1000);
	EXPECT_EQ(result->sent, int(request.size()));
	EXPECT_EQ(result->resolved, "127.0.0.1");

	// The name now points elsewhere, yet the page still loads: a HostTarget connects to its own
	// address and uses the name for the Host line and for what it reports as resolved.
	platform.network.hosts["named"] = "192.0.2.1";
	result = load([](int port) { return HostTarget{"127.0.0.1", port, "/x", "http://named"}; });
	EXPECT_EQ(request, "GET /x HTTP/1.1\r\nHost: named\r\nConnection: close\r\n\r\n");
	EXPECT_EQ(result->resolved, "192.0.2.1");
	EXPECT_EQ(result->result, 0);

	result = load([](int port) { return HostTarget{"127.0.0.1", port, "/x\r\nEvil: 1", "http://named"}; });
	// An empty request followed by the result -1: a page with a line break is refused before
	// anything is sent.
	EXPECT_EQ(request + std::to_string(result->result), "-1");
	EXPECT_EQ(test.Run(DomainTarget{"http://nobody/"})->result, -1);
}

TEST(SpeedModule, MeasuresAfterGoodAnswers) {
	const Peer peer([](int) {});
	FakePlatform platform(TestSettings());
	SpeedTargets targets;
	targets.addresses = {{"127.0.0.1", peer.port}, {"127.0.0.1", peer.port}};
	// A text that is no URL does not keep this target from being measured and counted.
	targets.hosts = {{"127.0.0.1", peer.port, "/", "no url"}};
	CommonStrategy strategy;
	strategy.modules = {{SpeedModuleKey}};
	Bytes results;
	platform.http.On("POST", testUrl, [&](const HttpRequest& request) -> FakeAnswer {
		const auto package = ReadRequest(request.body);
		if (package.command == 200) return {.body = Answer(CommonAnswer, ToTlv(strategy))};
		if (package.command == 203) return {.body = Answer(SpeedAnswer, ToTlv(targets))};
		// Overwritten by each package, so the results of the last delivery are the ones checked.
		results = FromTlv<MixedPackage>(package.body).parts.at(SpeedModuleKey);
		return {.body = Answer()};
	});
	for (int start = 0; start < 2; ++start) {
		Analytics core(platform);
		EventModule events(core);
		SpeedModule speed(core, events);
		speed.isWanted = true;
		speed.SetDayLimit(2);
		core.Enable(WorkType::Uploads, "", "", {&speed});
		for (int i = 0; i < 6; ++i) platform.Turn();
		platform.Advance(31);
		EXPECT_EQ(core.store.Count({.types = {IpResultType}}), 2);
		EXPECT_EQ(core.store.Count({.types = {HostResultType}}), 1);
		// Stopped while the modules still exist, since they are destroyed before the core.
		core.Stop();
	}
	// The first start measured when the targets came, the second when their results were delivered.
	const auto list = FromTlv<SpeedResultList>(results);
	EXPECT_EQ(list.addresses.size(), 2u);
	EXPECT_EQ(list.addresses.at(0).result, 0);
	EXPECT_EQ(list.domains.size(), 1u);
	EXPECT_EQ(list.hosts.size(), 1u);
	// One measurement for each of the two starts, which is just what the day's limit of 2 allows.
	EXPECT_EQ(platform.sdkPreferences.Number("AnaSpeedTrackCountDayVal"), 2);
}

TEST(SpeedTargets, AreReadAsHostsWriteThem) {
	const auto host = ParseHostTarget("http%3A//h;1.2.3.4;80;/a%20b");
	// The fields are split at semicolons and the escapes undone: %3A gives the colon and %20 the
	// blank.
	EXPECT_EQ(std::get<HostTarget>(*host).host + std::get<HostTarget>(*host).page, "http://h/a b");
	EXPECT_EQ(std::get<IpTarget>(*ParseIpTarget("1.2.3.4:80")).port, 80);
	// A missing port, port 0 and a second colon are all refused.
	for (const char* wrong : {"1.2.3.4", "1.2.3.4:0", "a:b:1"}) EXPECT_FALSE(ParseIpTarget(wrong));
	for (const char* wrong : {"h;a;1", "h;a;0;/"}) EXPECT_FALSE(ParseHostTarget(wrong));
}
