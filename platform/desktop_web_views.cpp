/*
 * Shows web pages that a separate program draws. Each view has a number in a shared PageProgram,
 * which sends orders as JSON packets over a socket pair and every 5 ms hands the packets that came
 * back to the views they name. Pixels go another way: Resize makes a shared picture and sends its
 * descriptor, "drawn" names the changed rows, and Take passes them on and reports "taken". When
 * the channel closes, the remaining views fail, and the next Make starts a new program. Handlers
 * raised along this path may destroy a view.
 */
#include "platform/desktop_web_views.h"

#include "platform/application.h"
#include "platform/http.h"
#include "platform/log.h"
#include "platform/loop.h"
#include "platform/page_channel.h"
#include "platform/queue.h"
#include "platform/url_opens.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr int pageHandle = 3; // of the page program's end

class DesktopWebView;

bool IsOfTheWeb(const std::string& url) {
	constexpr std::string_view schemes[] = {"http", "https", "about", "data", "blob"};
	return std::ranges::find(schemes, SchemeOf(url)) != std::end(schemes);
}

std::string Quoted(std::string_view text) { // in a regular expression
	std::string quoted;
	for (const char c : text) {
		if (std::string_view(R"(\.+*?()[]{}^$|)").find(c) != std::string_view::npos) quoted += '\\';
		quoted += c;
	}
	return quoted;
}

// "http://host:port/folder/", and without the folder.
std::string FolderOf(const std::string& url) {
	const std::string whole = url.substr(0, url.find_first_of("?#"));
	const std::size_t end = whole.rfind('/');
	return end == whole.npos || end < whole.find("://") + 3 ? whole + '/' : whole.substr(0, end + 1);
}
std::string SiteOf(const std::string& url) {
	const std::size_t host = url.find("://");
	return host == url.npos ? "" : url.substr(0, url.find('/', host + 3)) + '/';
}

// Pixels that the page program writes and the game reads.
class SharedPicture {
public:
	SharedPicture() = default;
	SharedPicture(int width, int height) : width(width), height(height) {
		file = memfd_create("page", MFD_CLOEXEC | MFD_ALLOW_SEALING);
		if (file < 0 || ftruncate(file, off_t(Size())) != 0) return;
		// The seals come after the size is set, as they forbid changing it. Writing stays allowed,
		// since the page program draws into the same memory.
		fcntl(file, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL); // or reading could crash
		void* mapped = mmap(nullptr, Size(), PROT_READ, MAP_SHARED, file, 0);
		if (mapped != MAP_FAILED) pixels = static_cast<const std::uint32_t*>(mapped);
	}
	~SharedPicture() {
		if (pixels) munmap(const_cast<std::uint32_t*>(pixels), Size());
		if (file >= 0) close(file);
	}
	SharedPicture(const SharedPicture&) = delete;

	// Four bytes a pixel. The cast comes first so that the product isn't computed in int.
	std::size_t Size() const { return std::size_t(width) * height * 4; }

	int width = 0, height = 0, file = -1;
	const std::uint32_t* pixels = nullptr;
};

} // namespace

// One page program and the channel to it. The views own it together, so it goes with the last of
// them; the map holds plain pointers, which each view takes out in its destructor.
class PageProgram : public std::enable_shared_from_this<PageProgram> {
public:
	PageProgram(Loop& loop, Workers& workers, const fs::path& storage);
	~PageProgram();

	bool IsRunning() const { return channel.IsOpen(); }
	int Add(DesktopWebView&);
	void Remove(int page);
	void Tell(int page, const char* order, Json details = Json::object(), int file = -1);

private:
	void Start(const fs::path& storage, int handle);
	void Hear();
	void End(); // it is gone, or will not listen any more

	Workers& workers;
	PageChannel channel;
	pid_t process = -1;
	bool isReady = false;
	int last = 0;
	std::map<int, DesktopWebView*> pages;
	Timer ear;
};

namespace {

class DesktopWebView : public WebView {
public:
	DesktopWebView(Loop& loop, std::shared_ptr<PageProgram> program, const Application& application,
		Signal<std::shared_ptr<WebSurface>>& shown)
		: loop(loop), program(std::move(program)), application(application), shown(shown),
		  number(this->program->Add(*this)), surface(std::make_shared<Surface>(*this)) {}
	~DesktopWebView() {
		surface->view = nullptr;
		surface->isGone = true;
		program->Remove(number);
	}

	void Load(const std::string& url, double silence) override;
	void LoadHtml(const std::string& html) override { Load({{"html", html}}, "", 30); }
	void Stop() override { Tell("stop"); }
	void RunScript(const std::string& script) override { Tell("run", {{"script", script}}); }
	std::string Title() const override { return title; }
	std::string Url() const override { return url; }
	void SetBar(const WebBar& bar) override { surface->bar = bar; }
	void SetFrame(const WebFrame& frame) override { surface->frame = frame; }
	void Place(double x) override {
		surface->x = x;
		if (!std::exchange(isPlaced, true)) shown.Raise(surface);
	}

	void Hear(const std::string& what, const Json& details);
	void Fail(const Error&);

private:
	// Kept apart from the view because whoever got it through shown may hold it longer than the
	// view lives; its orders then go nowhere.
	struct Surface : WebSurface {
		explicit Surface(DesktopWebView& view) : view(&view) {}
		void Tell(const char* order, const Json& details = Json::object(), int file = -1) {
			if (view) view->Tell(order, details, file);
		}
		void Take(const std::function<void(const Picture&)>& take) override;
		void Resize(int width, int height, double zoom) override;
		void Click(double x, double y) override { Tell("click", {{"x", x}, {"y", y}}); }
		void Scroll(double x, double y, double right, double down) override {
			Tell("scroll", {{"x", x}, {"y", y}, {"right", right}, {"down", down}});
		}
		void Type(const std::string& text) override { Tell("type", {{"text", text}}); }
		void Press(const Key& key) override {
			Tell("press", {{"key", key.name}, {"shift", key.shift}, {"control", key.control}});
		}
		void PressButton() override {
			if (view) view->buttonPressed.Raise();
		}

		DesktopWebView* view; // null: it has gone
		std::unique_ptr<SharedPicture> picture;
		// The version counts pictures; top and bottom bound the rows not yet taken, and equal ones
		// mean none.
		int version = 0, top = 0, bottom = 0;
	};

	void Tell(const char* order, const Json& details = Json::object(), int file = -1) {
		program->Tell(number, order, details, file);
	}
	void Load(Json what, const std::string& address, double silence);
	void Answer(const Json& question);

	Loop& loop;
	// Must stand before number, which is got from it while the members are initialised in this
	// order.
	const std::shared_ptr<PageProgram> program;
	const Application& application;
	Signal<std::shared_ptr<WebSurface>>& shown;
	const int number;
	const std::shared_ptr<Surface> surface;
	std::string title, url;
	bool isPlaced = false;
	Timer patience;
};

void DesktopWebView::Load(const std::string& url, double silence) { Load({{"url", url}}, url, silence); }

void DesktopWebView::Load(Json what, const std::string& address, double silence) {
	surface->isLoading = true;
	surface->trouble.clear();
	what["rules"] = PageRules(address, application.Setting("game.server"));
	Tell("load", what);
	// A new load replaces the timer of the one before. "arrived" or a failure ends it, so a page
	// that has begun to come may take longer than this.
	patience = loop.After(silence, [this] {
		Stop();
		Fail({httpErrorDomain, HttpError::TimedOut, "The page doesn't come"});
	});
}

// The words exclude each other and each signal is raised last, so a handler may destroy the view:
// afterwards only "what" is compared, and that belongs to the caller.
void DesktopWebView::Hear(const std::string& what, const Json& details) {
	if (what == "asks") return Answer(details);
	// Rows reported for an earlier size belong to a picture that is no longer here.
	if (what == "drawn" && JsonInteger(details, "picture") == surface->version) {
		surface->top = int(JsonInteger(details, "top"));
		surface->bottom = int(JsonInteger(details, "bottom"));
	}
	if (what == "finished") title = JsonText(details, "title");
	if (what == "trouble") {
		surface->trouble = JsonText(details, "what");
		surface->words = JsonText(details, "words");
	}
	if (what == "failed")
		Fail({JsonText(details, "domain"), int(JsonInteger(details, "code")), JsonText(details, "text")});
	if (what == "leaves") buttonPressed.Raise();
	if (what == "arrived" || what == "finished") url = JsonText(details, "url");
	if (what == "arrived") patience = {};
	if (what == "started") {
		surface->isLoading = true;
		surface->trouble.clear();
		started.Raise();
	}
	if (what == "finished") {
		surface->isLoading = false;
		finished.Raise();
	}
}

// Whoever is asked may end this page.
void DesktopWebView::Answer(const Json& details) {
	const std::string url = JsonText(details, "url");
	const std::weak_ptr stays = surface;
	// If the view goes, this keeps the program long enough to be told the answer; the page number
	// is copied for the same reason.
	const std::shared_ptr<PageProgram> host = program;
	const int page = number;
	bool isWanted = !shouldStart || shouldStart(url);
	// The game is asked about addresses of other schemes too, so it can act on them, but the page
	// never goes there: its yes becomes a no for the engine.
	if (isWanted && !IsOfTheWeb(url) && !stays.expired()) {
		surface->trouble = "address";
		isWanted = false;
	}
	host->Tell(page, "answer", {{"question", JsonInteger(details, "question")}, {"yes", isWanted}});
}

void DesktopWebView::Fail(const Error& error) {
	constexpr int cancelled = -999;
	surface->isLoading = false;
	patience = {};
	// A cancelled or refused load shows no trouble, yet failed is raised for it as for the others.
	const bool isWrong = error.code != cancelled && error.code != WebError::Refused;
	if (isWrong) {
		const bool isDistrusted =
			error.code == HttpError::BadCertificate || error.code == HttpError::NotSecure;
		const bool isBroken = error.code == WebError::Crashed || error.code == WebError::NoEngine;
		surface->trouble = error.domain == webErrorDomain ? (isBroken ? "crashed" : "address")
						   : isDistrusted                 ? "certificate"
														  : "network";
	}
	failed.Raise(error);
}

void DesktopWebView::Surface::Take(const std::function<void(const Picture&)>& take) {
	if (!picture || top >= bottom) return;
	// The rows come from another process, so they are held within the picture: a bottom of 900 in
	// a height of 600 becomes 600.
	take({picture->pixels, picture->width, picture->height, std::clamp(top, 0, picture->height),
		std::clamp(bottom, 0, picture->height)});
	top = bottom = 0;
	Tell("taken");
}

void DesktopWebView::Surface::Resize(int width, int height, double zoom) {
	if (width < 1 || height < 1) return;
	// The old picture is given up only when the new one has its memory, so a failure leaves the
	// page at its old size.
	auto made = std::make_unique<SharedPicture>(width, height);
	if (!made->pixels) return Log("There is no memory for a web page");
	picture = std::move(made);
	top = bottom = 0;
	Tell("resize", {{"width", width}, {"height", height}, {"zoom", zoom}, {"picture", ++version}},
		picture->file);
}

} // namespace

// The program

PageProgram::PageProgram(Loop& loop, Workers& workers, const fs::path& storage) : workers(workers) {
	int ends[2];
	if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0) return;
	channel = PageChannel(ends[0]);
	Start(storage, ends[1]);
	// While this copy of the far end stayed open, the channel would not notice that the program
	// has gone.
	close(ends[1]);
	ear = loop.Every(0.005, [this] {
		// A handler may release the last view, and with it this object, while Hear still runs.
		const auto stays = shared_from_this();
		Hear();
	});
}

void PageProgram::Start(const fs::path& storage, int handle) {
	posix_spawn_file_actions_t actions;
	posix_spawn_file_actions_init(&actions);
	// Both ends close on exec; the copy made here does not, so it is the one the program gets.
	posix_spawn_file_actions_adddup2(&actions, handle, pageHandle);
	posix_spawn_file_actions_addopen(
		&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0); // the engine talks much
	posix_spawnattr_t attributes;
	posix_spawnattr_init(&attributes);
	posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP); // it ends with all that it started
	std::string program = DesktopWebViews::Program(), folder = storage;
	char* arguments[] = {program.data(), folder.data(), nullptr};
	if (posix_spawn(&process, program.c_str(), &actions, &attributes, arguments, environ) != 0) process = -1;
	posix_spawnattr_destroy(&attributes);
	posix_spawn_file_actions_destroy(&actions);
}

// It ends by itself when nobody listens.
PageProgram::~PageProgram() {
	// Waiting clears the ended process away but blocks until then, so a worker does it, with a
	// copy of the id as this object goes.
	if (process > 0) workers.Run([process = process] { waitpid(process, nullptr, 0); });
}

int PageProgram::Add(DesktopWebView& page) {
	// Numbers count up from 1 and aren't used again, so a late packet for a closed page reaches no
	// other one.
	pages[++last] = &page;
	return last;
}

void PageProgram::Remove(int page) {
	pages.erase(page);
	Tell(page, "close");
}

void PageProgram::Tell(int page, const char* order, Json details, int file) {
	details["page"] = page;
	details["do"] = order;
	// A failed order only closes the channel. Failing the views from here could destroy one in the
	// middle of its own call.
	if (channel.IsOpen() && !channel.Send(details, file)) channel = PageChannel(); // told by the next Hear
}

void PageProgram::Hear() {
	while (const auto packet = channel.Receive()) {
		// No descriptor from the page program is used here, and each would stay open in the game.
		if (packet->file >= 0) close(packet->file);
		const std::string what = JsonText(packet->content, "is");
		if (what == "ready") isReady = true;
		// Looked up anew for each packet, as the handler of the last one may have ended views.
		const auto page = pages.find(int(JsonInteger(packet->content, "page")));
		if (page != pages.end()) page->second->Hear(what, packet->content);
	}
	if (!channel.IsOpen()) End();
}

void PageProgram::End() {
	ear = {};
	const Error error = isReady ? Error{webErrorDomain, WebError::Crashed, "The page program has ended"}
								: Error{webErrorDomain, WebError::NoEngine, "The page program doesn't start"};
	Log(error.text);
	// A negative id means the whole process group, which Start made. The id can't have passed to
	// another process yet, as only the destructor waits for this one.
	if (process > 0) kill(-process, SIGKILL); // what it left behind
	// Fail may make the game drop or open views, so a copy is walked and each number is looked up
	// before its view is used.
	for (const auto& [number, page] : std::map(pages)) {
		if (pages.contains(number)) page->Fail(error);
	}
}

// The views

DesktopWebViews::DesktopWebViews(
	Loop& loop, Workers& workers, const Application& application, fs::path storage)
	: loop(loop), workers(workers), application(application), storage(std::move(storage)) {}

fs::path DesktopWebViews::Program() {
	std::error_code error;
	fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path();
	// From "/a/b/c/test" it tries /a/b/c, /a/b and /a in turn. It stops at the root, and then the
	// result may name no file; CanShow tests that.
	while (folder.has_relative_path() && !fs::is_regular_file(folder / "pages", error))
		folder = folder.parent_path(); // tests lie deeper
	return folder / "pages";
}

bool DesktopWebViews::CanShow() const {
	const auto isSet = [](const char* name) {
		const char* value = std::getenv(name);
		return value && *value;
	};
	return (isSet("DISPLAY") || isSet("WAYLAND_DISPLAY")) && access(Program().c_str(), X_OK) == 0;
}

std::unique_ptr<WebView> DesktopWebViews::Make() {
	auto running = program.lock();
	// Views of a program that has ended keep it until they go, while new ones get a fresh one. The
	// member is weak, so running holds the program until the view does.
	if (!running || !running->IsRunning())
		program = running = std::make_shared<PageProgram>(loop, workers, storage);
	return std::make_unique<DesktopWebView>(loop, std::move(running), application, shown);
}

void DesktopWebViews::Forget() {
	std::error_code error;
	fs::remove_all(storage, error);
	if (error) Log("What web pages have stored could not be deleted: " + error.message());
}

std::string PageRules(const std::string& url, const std::string& server) {
	Json rules = Json::array();
	const auto add = [&](const std::string& pattern, const char* action) {
		rules.push_back({{"trigger", {{"url-filter", pattern}}}, {"action", {{"type", action}}}});
	};
	const std::string anyUser = "^[a-z]+://([^/]*@)?";
	for (const char* host : {R"(127\.)", R"(0\.)", R"(\[::)", R"([^/]*localhost)"})
		add(anyUser + host, "block");
	if (const std::string site = SiteOf(server); !site.empty())
		add(anyUser + Quoted(site.substr(site.find("://") + 3)), "block");
	if (IsOfTheWeb(url)) add('^' + Quoted(FolderOf(url)), "ignore-previous-rules");
	return WriteJson(rules);
}
