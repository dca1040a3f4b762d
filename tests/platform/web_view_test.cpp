/*
 * Runs the real page engine against small servers on this machine and checks what a page may do to
 * the game and the player. Site joins the server, the platform and one view; tests act through
 * scripts and clicks, then turn the loop until the surface names a trouble or the server has
 * logged a request. The engine runs in a process of its own, which is watched through /proc.
 * Without a display or that program the tests are skipped.
 */
#include "platform/desktop_web_views.h"
#include "platform/platform.h"
#include "tests/own_display.h"
#include "tests/temporary_folder.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <httplib.h>
#include <map>
#include <mutex>
#include <openssl/x509.h>

// Pages by the real engine, on a display of their own.

namespace {

// A site, the pages that it serves, and a look at them without a game around it.
class Site {
public:
	Site() : platform(folder.path / "data"), web(*platform.web) {
		for (const auto& [path, page] :
			std::map<std::string, const char*>{{"/a/page", "<title>A</title>Hello"},
				{"/a/thief", "<img src='/game/img'><iframe src='file:///etc/passwd'></iframe>"
							 "<script>fetch('/game/fetch', {method: 'POST'})</script>"},
				{"/a/upload", "<input type=file style='position:fixed;left:0;top:0;font-size:99px'>"},
				{"/a/tall", "<body style='height:9999px'>"},
				{"/a/download", "<a download href=page style='font-size:99px'>Here</a>"}})
			http.Get(
				path, [this, page](const auto&, auto& answer) { answer.set_content(page, "text/html"); });
		http.Get(
			"/a/archive", [](const auto&, auto& answer) { answer.set_content("PK", "application/zip"); });
		// The logger runs on the server's threads, hence the lock. It also notes requests that no
		// handler serves, so a path that isn't listed was never asked for.
		http.set_logger([this](const httplib::Request& request, const auto&) {
			const std::scoped_lock lock(mutex);
			asked.push_back(request.target);
		});
		// The port is bound here, before the thread listens, so the address is complete when the
		// first page is loaded.
		address = "http://127.0.0.1:" + std::to_string(http.bind_to_any_port("127.0.0.1"));
		thread = Thread("site", [this] { http.listen_after_bind(); });
		Open();
	}
	~Site() {
		view.reset();
		http.stop();
	}

	void Open() {
		view = web.Make();
		view->Place(0);
		surface->Resize(300, 300, 1);
		// Drops the connection to the previous view, so that only the present one counts loads.
		connections.clear();
		connections.push_back(view->finished.Connect([this] { ++loads; }));
	}
	bool Until(const std::function<bool()>& holds) {
		constexpr double patience = 40; // for busy machines
		for (const double end = platform.clock.Steady() + patience; platform.clock.Steady() < end;) {
			platform.loop.Turn();
			if (holds()) return true;
			usleep(1000);
		}
		return false;
	}
	// Waits for a load beyond those already counted, as an earlier one would otherwise pass for
	// this.
	bool Load(const std::string& path) {
		const int before = loads;
		view->Load(address + path);
		return Until([&] { return loads > before; });
	}
	bool WasAsked(const std::string& path) {
		const std::scoped_lock lock(mutex);
		return std::ranges::find(asked, path) != asked.end();
	}

	const TemporaryFolder folder;
	DesktopPlatform platform;
	WebViews& web;
	std::shared_ptr<WebSurface> surface;
	// Stands after web and surface because it uses both; members are made in the order of their
	// declaration. Open relies on it for the surface that it resizes.
	const Connection shown =
		web.shown.Connect([this](const std::shared_ptr<WebSurface>& shown) { surface = shown; });
	std::unique_ptr<WebView> view;
	int loads = 0;

private:
	std::vector<Connection> connections;
	httplib::Server http;
	std::string address;
	Thread thread;
	std::mutex mutex;
	std::vector<std::string> asked;
};

struct Process {
	pid_t id = 0, parent = 0, group = 0;
	std::string name;
};

std::vector<Process> Running() {
	std::vector<Process> running;
	for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
		std::ifstream file(entry.path() / "stat"); // "id (name) state parent group …"
		Process process;
		char state = 'Z';
		// A process that has ended but wasn't yet collected has the state Z and doesn't count as
		// running. Entries of /proc that are no process, or that vanish meanwhile, fail to read
		// and are left out.
		if (file >> process.id >> process.name >> state >> process.parent >> process.group && state != 'Z')
			running.push_back(process);
	}
	return running;
}

// The one that this program has started; 0: none.
pid_t OurPageProgram() {
	for (const Process& process : Running())
		if (process.name == "(pages)" && process.parent == getpid()) return process.id;
	return 0;
}

// Looks for the group and not just the id, so helpers that the page program started must have
// ended too.
bool HasGone(pid_t program) {
	return std::ranges::none_of(Running(), [&](const Process& process) { return process.group == program; });
}

// A server for whom nobody vouches.
struct Stranger {
	// The certificate is signed with its own key and valid for an hour from now, so its date gives
	// no reason to refuse it; only the missing voucher does.
	Stranger() {
		X509_gmtime_adj(X509_getm_notBefore(certificate), 0);
		X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
		X509_set_pubkey(certificate, key);
		X509_sign(certificate, key, EVP_sha256());
		http.emplace(certificate, key);
		port = http->bind_to_any_port("127.0.0.1");
		thread = Thread("stranger", [this] { http->listen_after_bind(); });
	}
	// The thread must have ended before the key and the certificate that its server uses are
	// released.
	~Stranger() {
		http->stop();
		thread.Join();
		X509_free(certificate);
		EVP_PKEY_free(key);
	}

	EVP_PKEY* key = EVP_RSA_gen(2048);
	X509* certificate = X509_new();
	std::optional<httplib::SSLServer> http;
	int port = 0;
	Thread thread;
};

} // namespace

TEST(WebPages, HarmNeitherGameNorPlayer) {
	const OwnDisplay display;
	if (!display.isOpen || !std::filesystem::exists(DesktopWebViews::Program())) GTEST_SKIP();
	Site site;
	ASSERT_TRUE(site.Load("/a/page"));
	EXPECT_EQ(site.view->Title(), "A");

	const auto isTold = [&](const char* trouble) {
		return site.Until([&] { return site.surface->trouble == trouble; });
	};

	// It stays in its folder, and away from files.
	ASSERT_TRUE(site.Load("/a/thief"));
	// The frame's file address raised the same trouble. Unless it is cleared, the wait below would
	// end before the script's own attempt was judged.
	site.surface->trouble.clear(); // the frame's
	site.view->RunScript("location = '/game/page'");
	ASSERT_TRUE(isTold("address"));
	for (const char* path : {"/game/img", "/game/fetch", "/game/page"})
		EXPECT_FALSE(site.WasAsked(path)) << path;

	for (const char* path : {"/a/upload", "/a/download"}) {
		ASSERT_TRUE(site.Load(path));
		// The input and the link are drawn so large that this point hits them.
		site.surface->Click(50, 50);
		EXPECT_TRUE(isTold("file")) << path;
	}
	ASSERT_TRUE(site.Load("/a/page"));
	site.view->RunScript("location = '/a/archive'");
	EXPECT_TRUE(isTold("file"));
	ASSERT_TRUE(site.Load("/a/page"));
	site.view->RunScript("alert('Boo')");
	EXPECT_TRUE(isTold("says"));
	site.view->RunScript("location = 'strange:x'");
	EXPECT_TRUE(isTold("address"));

	{
		const Stranger stranger;
		site.view->Load("https://127.0.0.1:" + std::to_string(stranger.port) + "/");
		EXPECT_TRUE(isTold("certificate"));
	}

	// What it stores is there again later, unless somebody else has come.
	ASSERT_TRUE(site.Load("/a/page"));
	site.view->RunScript("localStorage.a = 'kept'");
	// Closes the view and waits for its whole process group to end, so the value can't come from
	// the old program's memory. The new page then puts what it finds into a path, and the server's
	// log shows it: "/a/kept", or "/a/undefined" once Forget has emptied the storage.
	const auto tells = [&](const std::string& expected) {
		const pid_t program = OurPageProgram();
		site.view.reset();
		if (!site.Until([&] { return HasGone(program); })) return false;
		if (expected == "undefined") site.web.Forget();
		site.Open();
		if (!site.Load("/a/page")) return false;
		site.view->RunScript("fetch('/a/' + localStorage.a)");
		return site.Until([&] { return site.WasAsked("/a/" + expected); });
	};
	EXPECT_TRUE(tells("kept"));
	EXPECT_TRUE(tells("undefined"));

	site.view->RunScript("for (;;);");
	// The page is stuck in its loop and can't answer this click.
	site.surface->Click(1, 1);
	EXPECT_TRUE(isTold("hangs"));
	const pid_t program = OurPageProgram();
	ASSERT_GT(program, 0);
	kill(program, SIGKILL);
	EXPECT_TRUE(isTold("crashed"));
	EXPECT_TRUE(site.Until([&] { return HasGone(program); }));
	site.Open();
	EXPECT_TRUE(site.Load("/a/page"));
}

TEST(WebPages, FollowTheFinger) {
	const OwnDisplay display;
	if (!display.isOpen || !std::filesystem::exists(DesktopWebViews::Program())) GTEST_SKIP();
	Site site;
	ASSERT_TRUE(site.Load("/a/tall"));
	// The page reports each position it passes; the test waits only for the one that equals the
	// 100 scrolled. Rounding removes fractions of a pixel.
	site.view->RunScript("onscroll = () => fetch('/a/' + Math.round(scrollY))");
	site.surface->Scroll(150, 150, 0, 100);
	EXPECT_TRUE(site.Until([&] { return site.WasAsked("/a/100"); }));
}

// Else the browser serves.
TEST(WebPages, NeedASandbox) {
	const OwnDisplay display;
	if (!display.isOpen || !std::filesystem::exists(DesktopWebViews::Program())) GTEST_SKIP();
	// Inside this bwrap no further user namespaces can be made, so the page program can't build
	// its own sandbox and has to quit with 1 instead of showing pages without one.
	const std::string somebodyWithout = "bwrap --unshare-user --uid 1000 --disable-userns --dev-bind / / ";
	const int end =
		std::system((somebodyWithout + DesktopWebViews::Program().string() + " / 3</dev/null").c_str());
	EXPECT_EQ(WEXITSTATUS(end), 1);
}
