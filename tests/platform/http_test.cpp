#include "platform/curl_http.h"
#include "platform/fake.h"
#include "tests/loopback_listener.h"

#include <gtest/gtest.h>
#include <httplib.h>
#include <thread>

namespace {

class HttpTest : public testing::Test {
protected:
	HttpTest() {
		server.Get("/hello", [](const httplib::Request&, httplib::Response& response) {
			response.set_header("Content-Encoding", "rc4,gzip");
			response.set_content("hello", "text/plain");
		});
		server.Post("/echo", [](const httplib::Request& request, httplib::Response& response) {
			response.set_content(request.get_header_value("Content-Type") + "|" + request.body, "text/plain");
		});
		server.Post("/moved", [](const httplib::Request&, httplib::Response& response) {
			response.set_redirect("/method", 302);
		});
		const auto method = [](const httplib::Request& request, httplib::Response& response) {
			response.set_content(request.method, "text/plain");
		};
		server.Get("/method", method);
		server.Post("/method", method);
		server.Get("/loop",
			[](const httplib::Request&, httplib::Response& response) { response.set_redirect("/loop"); });
		server.Get("/file-link", [](const httplib::Request&, httplib::Response& response) {
			response.set_redirect("file:///etc/hostname");
		});
		server.Get("/slow", [this](const httplib::Request& request, httplib::Response& response) {
			++slowRequests;
			const std::chrono::milliseconds pause(request.has_param("slower") ? 1500 : 200);
			response.set_content_provider("text/plain", [pause](std::size_t offset, httplib::DataSink& sink) {
				std::this_thread::sleep_for(pause);
				offset < 4 ? sink.write("x", 1) : (sink.done(), true);
				return true;
			});
		});
		server.set_keep_alive_max_count(1); // else it lingers when it stops
		port = server.bind_to_any_port("127.0.0.1");
		thread = std::thread([this] { server.listen_after_bind(); });
	}
	~HttpTest() override {
		server.stop();
		thread.join();
	}

	std::string Url(const std::string& path) const {
		return "http://127.0.0.1:" + std::to_string(port) + path;
	}

	void TurnUntil(const std::function<bool()>& isDone) {
		for (const double end = clock.Steady() + 10; !isDone();) {
			ASSERT_LT(clock.Steady(), end);
			loop.Turn();
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
		}
	}
	HttpAnswer Get(HttpRequest request) {
		std::optional<HttpAnswer> answer;
		const HttpTransfer transfer =
			http.Fetch(std::move(request), [&](HttpAnswer got) { answer = std::move(got); });
		TurnUntil([&] { return answer.has_value(); });
		return answer.value_or(HttpAnswer());
	}
	int Code(HttpRequest request) {
		const HttpAnswer answer = Get(std::move(request));
		return answer.error ? answer.error->code : 0;
	}

	std::atomic<int> slowRequests = 0;
	httplib::Server server;
	int port = 0;
	std::thread thread;
	Clock clock;
	Loop loop{clock};
	FakeNetwork network;
	CurlHttp http{loop, clock, network};
};

// Accepts one connection, reads a little, answers with the given bytes and closes.
struct RawServer {
	explicit RawServer(std::string answer) {
		thread = std::thread([this, answer = std::move(answer)] {
			const int peer = listener.Accept();
			char request[4096];
			if (read(peer, request, sizeof request) > 0)
				send(peer, answer.data(), answer.size(), MSG_NOSIGNAL);
			close(peer);
		});
	}
	~RawServer() { thread.join(); }
	const LoopbackListener listener;
	const std::string url = "http://127.0.0.1:" + std::to_string(listener.port) + "/";
	std::thread thread;
};

} // namespace

TEST_F(HttpTest, AnswersAsTheServerSentThem) {
	const HttpAnswer hello = Get({.url = Url("/hello")});
	EXPECT_FALSE(hello.error);
	EXPECT_EQ(hello.Text(), "hello");
	EXPECT_EQ(hello.head.headers.Get("content-encoding"), "rc4,gzip");

	const HttpAnswer missing = Get({.url = Url("/missing")});
	EXPECT_FALSE(missing.error);
	EXPECT_EQ(missing.head.status, 404);

	const HttpAnswer echo = Get({.url = Url("/echo"), .method = "POST", .body = ToBytes("a=1")});
	EXPECT_EQ(echo.Text(), "application/x-www-form-urlencoded|a=1");
	EXPECT_EQ(Get({.url = Url("/echo"), .method = "POST"}).Text(), "application/x-www-form-urlencoded|");

	HttpRequest moved{.url = Url("/moved"), .method = "POST", .body = ToBytes("a")};
	EXPECT_EQ(Get(moved).Text(), "GET");
	moved.postOnRedirect = true;
	EXPECT_EQ(Get(moved).Text(), "POST");
	EXPECT_EQ(Get(moved).head.url, Url("/method"));
}

TEST_F(HttpTest, TellsWhatWentWrong) {
	RawServer silent(""), cut("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nabc");
	const std::string closedPort = "http://127.0.0.1:1/";
	const struct {
		HttpRequest request;
		int code;
	} cases[] = {
		{{.url = ""}, HttpError::BadUrl},
		{{.url = "http:///v1/path"}, HttpError::BadUrl},
		{{.url = "http://host/a b"}, HttpError::BadUrl},
		{{.url = Url("/hello"), .headers = {{"X-A", "1\r\nX-B: 2"}}}, HttpError::BadUrl},
		{{.url = "file:///etc/hostname"}, HttpError::UnsupportedUrl},
		{{.url = Url("/file-link")}, HttpError::UnsupportedUrl},
		{{.url = closedPort}, HttpError::NotConnected},
		{{.url = silent.url}, HttpError::ConnectionLost},
		{{.url = cut.url}, HttpError::ConnectionLost},
		{{.url = Url("/loop")}, HttpError::TooManyRedirects},
		{{.url = Url("/hello"), .maxBytes = 4}, HttpError::TooLarge},
		{{.url = "https://127.0.0.1:" + std::to_string(port) + "/"}, HttpError::NotSecure},
	};
	for (const auto& [request, code] : cases) EXPECT_EQ(Code(request), code) << request.url;

	network.kind = NetworkKind::None;
	EXPECT_EQ(Code({.url = "http://nowhere.invalid/"}), HttpError::NoNetwork);
	EXPECT_EQ(Code({.url = closedPort}), HttpError::NotConnected);
}

TEST_F(HttpTest, TimesOutOnSilenceOnly) {
	EXPECT_EQ(Get({.url = Url("/slow"), .silence = 0.75}).Text(), "xxxx"); // longer than that in all
	slowRequests = 0;
	EXPECT_EQ(Code({.url = Url("/slow?slower=1"), .silence = 0.5, .timeoutRetries = 1}), HttpError::TimedOut);
	TurnUntil([&] { return slowRequests == 2; });
}

TEST_F(HttpTest, SavesCompleteFilesOnly) {
	FakePlatform platform;
	const auto file = platform.folders.documents / "bundles/one.zip";
	EXPECT_EQ(Code({.url = Url("/missing"), .saveTo = file}), 0);
	EXPECT_EQ(Code({.url = Url("/hello"), .maxBytes = 4, .saveTo = file}), HttpError::TooLarge);
	EXPECT_FALSE(std::filesystem::exists(file));
	EXPECT_EQ(Code({.url = Url("/hello"), .saveTo = file}), 0);
	EXPECT_EQ(ReadTextFile(file), "hello");
	EXPECT_EQ(Code({.url = Url("/hello"), .saveTo = file / "below"}), HttpError::Other);
}

TEST_F(HttpTest, IsSilentAfterCancel) {
	int heads = 0;
	HttpTransfer transfer;
	HttpEvents events;
	events.onHead = [&](const HttpHead&) {
		++heads;
		transfer.Cancel();
	};
	events.onData = [](ByteView) { ADD_FAILURE(); };
	events.onEnd = [](std::optional<Error>) { ADD_FAILURE(); };
	transfer = http.Send({.url = Url("/hello")}, std::move(events));
	EXPECT_TRUE(http.IsBusy());
	TurnUntil([&] { return heads == 1 && !http.IsBusy(); });
	Get({.url = Url("/hello")}); // whatever was still to come has come by now
	EXPECT_EQ(heads, 1);
}

TEST_F(HttpTest, WaitsOnWorkersUntilItIsStopped) {
	EXPECT_EQ(http.SendAndWait({.url = Url("/hello")}).Text(), "hello");
	std::thread worker([&] { EXPECT_TRUE(http.SendAndWait({.url = Url("/slow")}).error); });
	while (slowRequests == 0) std::this_thread::yield();
	http.Stop();
	worker.join();
	EXPECT_EQ(Code({.url = Url("/hello")}), HttpError::Other);
}
