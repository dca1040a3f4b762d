/*
 * Turns screens, battles and achievements into requests to a statistics server. TrackPage only
 * writes the address into a queue, and Tick lets SendQueued send them together every 10 seconds,
 * ignoring the answers. ReportStart adds the start of the run, under an account of its own.
 */
#include "game/bridge/page_view_tracker.h"

#include "engine/engine.h"
#include "game/bridge/device_games.h"
#include "game/bridge/native_entry_points.h"
#include "game/bridge/publisher_service.h"
#include "game/bridge/system_information.h"
#include "game/core/event_hub.h"
#include "game/core/game_constants.h"
#include "game/core/local_settings.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <fmt/format.h>

PageViewTracker::PageViewTracker()
	: server(Engine::Get().platform.application.Setting("track.server", "")),
	  account(Engine::Get().platform.application.Setting("track.account", "")),
	  shown(EventHub::screenShown.Connect(
		  [this](ScreenBase&, int id) { TrackPage(fmt::format("/screen/{}", id)); })),
	  battle(EventHub::battleLoading.Connect([this] { TrackScene("battle"); })),
	  achieved(DeviceGames::Instance().achieved.Connect([this](int number) {
		  TrackPage("/achievement", {}, {.category = "player", .action = "achieved", .value = number});
	  })) {}

void PageViewTracker::TrackPage(const std::string& name, const std::string& other, const Event& event) {
	constexpr std::size_t most = 50;
	// What happens while measuring is off is dropped, not kept for later.
	if (server.empty() || !PublisherService::Instance().IsMeasuring()) return;
	if (queue.size() == most) queue.pop_front(); // the oldest matter least
	const unsigned random = unsigned(Engine::Get().random.Range(1, 1'000'000'000));
	// The reference stays valid for the additions below, as the queue isn't changed in between.
	// The name serves as both title and page.
	std::string& url = queue.emplace_back(
		fmt::format("{}?n={}&host={}&lang={}&title={}&page={}&account={}&domain={}", server, random,
			PercentEscapeAll(HostOf(server)), PercentEscapeAll(Native::SystemInformation::GetLocale()),
			PercentEscapeAll(name), PercentEscapeAll(name), PercentEscapeAll(other.empty() ? account : other),
			DomainHash(HostOf(server))));
	for (const auto& [key, text] :
		{std::pair("category", &event.category), {"action", &event.action}, {"label", &event.label}})
		if (!text->empty()) url += fmt::format("&{}={}", key, PercentEscapeAll(*text));
	// A value of 0 is left out, just as the empty texts are.
	if (event.value) url += fmt::format("&value={}", *event.value);
}

void PageViewTracker::Tick(float seconds) {
	constexpr float together = 10;
	waited += seconds;
	if (waited < together) return;
	// The surplus is dropped, so a long pause leads to one sending and not to several in a row.
	waited = 0;
	SendQueued();
}

void PageViewTracker::SendQueued() {
	if (queue.empty()) return;
	transfers.clear(); // those of the last time have had theirs
	for (std::string& url : queue)
		transfers.push_back(Engine::Get().platform.http.Fetch(
			{.url = std::move(url), .silence = 8, .maxBytes = 4096}, [](const HttpAnswer&) {}));
	// The addresses were moved out, so what remains in the queue is of no more use.
	queue.clear();
}

unsigned PageViewTracker::DomainHash(std::string_view domain) {
	unsigned hash = 0;
	for (auto c = domain.rbegin(); c != domain.rend(); ++c) {
		// Without the cast, bytes above 127 could count as negative where char is signed.
		const auto code = static_cast<unsigned char>(*c);
		// The text is read from its end. For "a", code 97, this gives 97 + 97 * 16384 = 1589345,
		// which has no high bits to fold; "ab" ends at 104356048 after folding in 49.
		hash = ((hash << 6) & 0x0FFFFFFF) + code + (code << 14);
		if (const unsigned high = hash & 0x0FE00000; high != 0) hash ^= high >> 21;
	}
	return hash;
}

void ReportStart() {
	static bool isTold = false; // to the statistics, once in a run
	if (!PublisherService::Instance().IsMeasuring()) return;
	// Name and label lie next to each other: 66 with 67, and 68 with 69.
	for (const int id : {66, 68}) {
		const std::string &name = GameConstants::Text(id), &label = GameConstants::Text(id + 1);
		if (!name.empty() && !label.empty())
			NativeEntryPoints::Call("_googleConversionPing", {name, label, "1"});
	}
	const std::string& account = GameConstants::Text(70);
	// The order matters: an empty account returns before the exchange, so it doesn't use up the
	// one report of this run.
	if (account.empty() || std::exchange(isTold, true)) return;
	LocalSettings& settings = LocalSettings::Instance();
	// The first run is asked about before it is marked as done. The other way round, no start
	// would count as the first.
	PageViewTracker::Instance().TrackPage(settings.IsFirstRun() ? "/first_start" : "/start", account);
	settings.SetFirstRunDone();
}
