/*
 * Plays the platform for tests on a clock that moves only when told to. Parts owns the pieces and
 * the temporary folder, and FakePlatform hands out references to them. Worker jobs wait in a list
 * with their due times, while HTTP answers and opened URLs go through the loop. Advance moves the
 * clock from one due moment to the next, and at each of them Turn runs the workers before the
 * loop, so what a job posts can be seen in the same turn.
 */
#include "platform/fake.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

namespace fs = std::filesystem;

void FakeWorkers::Run(Fn fn, double delay) {
	std::scoped_lock lock(mutex);
	jobs.push_back({clock.Steady() + delay, std::move(fn)});
}

bool FakeWorkers::RunOne() {
	// The job is moved out and erased under the lock but called after it is released, because it
	// may call Run, which takes the same mutex and changes the list.
	Fn fn;
	{
		std::scoped_lock lock(mutex);
		// Takes the first due job in the order of adding, not the one with the earliest time: with
		// jobs due at 5 and then 3, both waiting at 6, the one due at 5 runs first.
		const auto job =
			std::ranges::find_if(jobs, [&](const Job& job) { return job.due <= clock.Steady(); });
		if (job == jobs.end()) return false;
		fn = std::move(job->fn);
		jobs.erase(job);
	}
	fn();
	return true;
}

// Jobs that a running job adds without delay are run in this same call.
void FakeWorkers::RunAll() {
	while (RunOne()) {}
}

std::optional<double> FakeWorkers::NextDue() const {
	std::scoped_lock lock(mutex);
	if (jobs.empty()) return {};
	return std::ranges::min_element(jobs, {}, &Job::due)->due;
}

std::optional<std::string> FakeNetwork::Resolve(const std::string& host) {
	const auto known = hosts.find(host);
	return known == hosts.end() ? std::nullopt : std::optional(known->second);
}

bool FakeUrlOpens::Open(const std::string& url) {
	urls.push_back(url);
	const auto peer = peers.find(SchemeOf(url));
	if (peer == peers.end()) return false;
	// Opening is only posted, so the peer runs after the caller has returned, with its own copies
	// of the URL and the function.
	loop.Post([url, open = peer->second] { open(url); });
	return true;
}

void FakeUrlOpens::Deliver(std::string url) {
	loop.Post([this, url = std::move(url)] {
		if (IsFitToOpen(url)) opened.Raise(url);
	});
}

bool FakeWebView::Go(const std::string& url) {
	// A handler may destroy this view. The weak pointer expires with it, and after that no member
	// may be touched; so it is asked again after each call out that is followed by more work.
	const std::weak_ptr watch = alive;
	const bool isWanted = !shouldStart || shouldStart(url);
	if (watch.expired()) return isWanted;
	if (!isWanted) {
		failed.Raise({webErrorDomain, 102, "Frame load interrupted"});
		return false;
	}
	this->url = url;
	started.Raise();
	if (!watch.expired()) finished.Raise();
	return true;
}

void FakeHttp::On(std::string method, std::string url, Answerer answer) {
	rules.push_back({std::move(method), std::move(url), std::move(answer)});
}

void FakeHttp::On(std::string method, std::string url, FakeAnswer answer) {
	On(std::move(method), std::move(url),
		[answer = std::move(answer)](const HttpRequest&) { return answer; });
}

FakeAnswer FakeHttp::Answer(const HttpRequest& request) {
	requests.push_back(request);
	const std::string path = request.url.substr(0, request.url.find('?'));
	for (auto rule = rules.rbegin(); rule != rules.rend(); ++rule) {
		if (rule->method == request.method && (rule->url == request.url || rule->url == path))
			return rule->answer(request);
	}
	return {
		.status = 0, .error = Error{httpErrorDomain, HttpError::NotConnected, "No rule for " + request.url}};
}

namespace {

struct FakeTransfer {
	HttpEvents events;
	// Shared with FakeHttp, whose IsBusy reads it.
	std::shared_ptr<int> underWay;
	bool isOver = false;

	void End() {
		// Both the normal end and a cancel come here; the exchange lets only the first of them
		// lower the count.
		if (!std::exchange(isOver, true)) --*underWay;
	}
	void Play(const HttpRequest& request, const FakeAnswer& answer) {
		// Saved before any event goes out, so that the handlers already find the file. Only an
		// answer from 200 to 299 without an error is written.
		const bool isSaved =
			!request.saveTo.empty() && answer.status >= 200 && answer.status < 300 && !answer.error;
		if (isSaved) WriteFile(request.saveTo, AsBytes(answer.body));
		if (answer.status != 0 && events.onHead) events.onHead({answer.status, request.url, answer.headers});
		// The head handler may have cancelled the transfer, and the data handler may do so too,
		// hence the second look at isOver below.
		if (!isOver && !answer.body.empty() && events.onData) events.onData(AsBytes(answer.body));
		if (isOver) return;
		// Counted down before the handler runs, so that this request no longer makes Http busy
		// when onEnd asks.
		End();
		if (events.onEnd) events.onEnd(answer.error);
	}
};

} // namespace

HttpTransfer FakeHttp::Send(HttpRequest request, HttpEvents events, Loop& loop) {
	// The rule is chosen and called at once; the delay only holds back the events. A rule added
	// after sending doesn't change this answer.
	const FakeAnswer answer = Answer(request);
	const auto transfer = std::make_shared<FakeTransfer>(FakeTransfer{std::move(events), underWay});
	++*underWay;
	const auto timer = std::make_shared<Timer>();
	*timer = loop.After(answer.delay, [=] { transfer->Play(request, answer); });
	return HttpTransfer([=] {
		transfer->End();
		timer->Cancel();
	});
}

HttpAnswer FakeHttp::SendAndWait(HttpRequest request) {
	HttpAnswer whole;
	// Plays the answer at once on the calling thread, whatever its delay, so the reference to the
	// local variable holds until the handler has run.
	FakeTransfer transfer{Collect([&](HttpAnswer answer) { whole = std::move(answer); }), underWay};
	++*underWay;
	transfer.Play(request, Answer(request));
	return whole;
}

// Members are built in the order of their declaration, and later ones use earlier ones: folders
// need root, the loop needs the clock, and the store needs the loop, the application and the
// folders. Keep that order when adding one.
struct FakePlatform::Parts {
	explicit Parts(Json content)
		: root(MakeFolder()), folders{ResourceFolder(), root / "documents", root / "sdk"},
		  preferences(root / "preferences.json"), sdkPreferences(root / "sdk/preferences.json"),
		  credentials(root / "credentials.json", Preferences::Reader::OwnerOnly),
		  identity(root / "identity.json", Preferences::Reader::OwnerOnly), application(std::move(content)) {
		fs::create_directories(folders.documents);
		fs::create_directories(folders.sdk);
		device.installationId = "installation";
		device.vendorId = "vendor";
		device.advertisingId = "advertising";
		device.hardwareAddress = "020000000001";
	}
	~Parts() {
		std::error_code ignored;
		fs::remove_all(root, ignored);
	}
	static fs::path MakeFolder() {
		// In memory where there is such a folder: tests should not wait for a disk.
		std::string name = (fs::exists("/dev/shm") ? "/dev/shm" : fs::temp_directory_path()) / "test.XXXXXX";
		// mkdtemp writes the real name over the six X in place, so name is the new folder
		// afterwards.
		if (!mkdtemp(name.data())) throw std::runtime_error("No temporary folder");
		return name;
	}

	const fs::path root;
	FakeClock clock;
	Loop loop{clock};
	Folders folders;
	Preferences preferences, sdkPreferences, credentials, identity;
	Application application;
	FakeNetwork network;
	FakeDevice device;
	Lifecycle lifecycle;
	FakeCrash crash{folders.sdk};
	FakeWorkers workers{clock};
	FakeHttp http{loop};
	FakeStore store{loop, application.ListSetting("store.products"), folders.sdk / "store.json"};
	FakeUrlOpens urls{loop};
	Pasteboards pasteboards{root / "pasteboards"};
	FakeWebViews webViews;
};

FakePlatform::FakePlatform(Json application)
	: FakePlatform(std::make_unique<Parts>(std::move(application))) {}

// The base class needs the pieces before any member of this class exists, so they are made first
// and passed in. Moving the pointer into parts afterwards doesn't move the pieces, and the
// references stay valid.
FakePlatform::FakePlatform(std::unique_ptr<Parts> made)
	: Platform{made->clock, made->loop, made->workers, made->network, made->http, made->device,
		  made->application, made->lifecycle, made->crash, made->store, made->folders, made->urls,
		  made->pasteboards, made->preferences, made->sdkPreferences, made->credentials, made->identity,
		  nullptr, &made->loop},
	  parts(std::move(made)), clock(parts->clock), workers(parts->workers), network(parts->network),
	  http(parts->http), device(parts->device), crash(parts->crash), store(parts->store), urls(parts->urls),
	  webViews(parts->webViews) {}

// Stands here because deleting Parts needs its full definition.
FakePlatform::~FakePlatform() = default;

void FakePlatform::Turn() {
	workers.RunAll();
	loop.Turn();
}

// With work due after 3 and 7 seconds, Advance(10) stops at 3, 7 and 10. Both clocks move by the
// same amount before each turn, and work due exactly at the end is left to the last step.
void FakePlatform::Advance(double seconds) {
	const double end = clock.steady + seconds;
	const auto moveTo = [&](double moment) {
		clock.now += moment - clock.steady;
		clock.steady = moment;
		Turn();
	};
	while (true) {
		const double next = std::min(loop.NextDue().value_or(end), workers.NextDue().value_or(end));
		if (next >= end) break;
		// Work that is overdue has a moment in the past; it runs now, for the steady clock must
		// not go back.
		moveTo(std::max(next, clock.steady));
	}
	moveTo(end);
}
