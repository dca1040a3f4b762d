#pragma once

#include "platform/platform.h"

#include <map>
#include <mutex>
#include <string>
#include <vector>

// For tests: real preferences and files in a temporary folder, everything else by hand.

class FakeClock : public Clock {
public:
	double now = 1'380'000'000, steady = 0;
	double Now() const override { return now; }
	double Steady() const override { return steady; }
};

class FakeWorkers : public Workers {
public:
	explicit FakeWorkers(const Clock& clock) : clock(clock) {}
	void Run(Fn, double delay = 0) override;
	bool RunOne(); // on the calling thread; false when nothing is due
	void RunAll();
	std::optional<double> NextDue() const;

private:
	struct Job {
		double due;
		Fn fn;
	};
	const Clock& clock;
	mutable std::mutex mutex;
	std::vector<Job> jobs;
};

class FakeNetwork : public Network {
public:
	NetworkKind kind = NetworkKind::WiFi;
	std::optional<std::string> address = "192.0.2.1";
	std::map<std::string, std::string> hosts;
	NetworkKind Kind() const override { return kind; }
	std::optional<std::string> Address() const override { return address; }
	std::optional<std::string> Resolve(const std::string& host) override;
};

class FakeDevice : public Device {
public:
	DeviceUsage usage;
	DeviceUsage Measure() override { return usage; }
};

// Tests set the last record themselves.
class FakeCrash : public CrashCapture {
public:
	using CrashCapture::CrashCapture;
	bool isInstalled = false;
	bool Install() override { return !std::exchange(isInstalled, true); }
	bool Uninstall() override { return std::exchange(isInstalled, false); }
};

// Payments wait until the test decides.
class FakeStore : public PretendStore {
public:
	using PretendStore::PretendStore;
	bool canPay = true;
	std::string waiting; // the newest payment
	void Complete() { Pay(waiting); }
	void Fail(Error error) { Refuse(waiting, std::move(error)); }
	void Restart() { Load(); } // as with the game
	bool CanPay() const override { return canPay; }

protected:
	void Ask(const std::string& transaction) override { waiting = transaction; }
};

// Other applications are functions by their scheme in lower case.
class FakeUrlOpens : public UrlOpens {
public:
	explicit FakeUrlOpens(Loop& loop) : loop(loop) {}
	std::map<std::string, std::function<void(const std::string& url)>> peers;
	std::vector<std::string> urls; // all that were opened

	bool CanOpen(std::string_view url) const override { return peers.contains(SchemeOf(url)); }
	bool Open(const std::string& url) override;
	void Deliver(std::string url) override; // of any scheme

private:
	Loop& loop;
};

// A page that is only what the test lets it do.
class FakeWebView : public WebView {
public:
	explicit FakeWebView(FakeWebView*& newest) : newest(newest) { newest = this; }
	~FakeWebView() { newest = newest == this ? nullptr : newest; }
	std::vector<std::string> loads, scripts;
	std::string title, url, html;
	WebBar bar;
	WebFrame frame;
	double x = -1;

	void Load(const std::string& url, double) override { loads.push_back(url); }
	void LoadHtml(const std::string& text) override { html = text; }
	void Stop() override {}
	void RunScript(const std::string& script) override { scripts.push_back(script); }
	std::string Title() const override { return title; }
	std::string Url() const override { return url; }
	void SetBar(const WebBar& value) override { bar = value; }
	void SetFrame(const WebFrame& value) override { frame = value; }
	void Place(double left) override { x = left; }

	bool Go(const std::string& url); // the page wants to go there: false when it was refused

private:
	FakeWebView*& newest;
	const std::shared_ptr<bool> alive = std::make_shared<bool>();
};

class FakeWebViews : public WebViews {
public:
	FakeWebView* newest = nullptr; // while it is alive
	std::unique_ptr<WebView> Make() override { return std::make_unique<FakeWebView>(newest); }
};

struct FakeAnswer {
	int status = 200;
	std::string body;
	HttpHeaders headers;
	double delay = 0;
	std::optional<Error> error; // after head and body, if the status isn't 0
};

class FakeHttp : public Http {
public:
	using Http::Http;
	using Http::Send;
	using Answerer = std::function<FakeAnswer(const HttpRequest&)>;

	// The newest fitting rule answers; an address without "?" fits every query. Without a rule: not
	// connected.
	void On(std::string method, std::string url, Answerer);
	void On(std::string method, std::string url, FakeAnswer);
	std::vector<HttpRequest> requests;

	HttpTransfer Send(HttpRequest, HttpEvents, Loop&) override;
	HttpAnswer SendAndWait(HttpRequest) override;
	bool IsBusy() const override { return *underWay > 0; }

private:
	struct Rule {
		std::string method, url;
		Answerer answer;
	};
	FakeAnswer Answer(const HttpRequest&);
	std::vector<Rule> rules;
	const std::shared_ptr<int> underWay = std::make_shared<int>(0);
};

class FakePlatform : public Platform {
	struct Parts;
	explicit FakePlatform(std::unique_ptr<Parts>);
	std::unique_ptr<Parts> parts;

public:
	// Settings as in application.json: {"info": {...}, "settings": {...}}.
	explicit FakePlatform(Json application = Json::object());
	~FakePlatform();

	FakeClock& clock;
	FakeWorkers& workers;
	FakeNetwork& network;
	FakeHttp& http;
	FakeDevice& device;
	FakeCrash& crash;
	FakeStore& store;
	FakeUrlOpens& urls;
	FakeWebViews& webViews; // take effect once a test sets web

	void Turn();                  // work that is due, then one turn of the main loop
	void Advance(double seconds); // the same at every moment at which something is due
};
