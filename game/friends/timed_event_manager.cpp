/*
 * Keeps the event last announced by the server and shows it on the home screen's banner, with a
 * countdown to its start and then to its end. Logins and refreshes bring events in through
 * SetEvent. Tick redraws the banner about once a second and, when the event is claimed or over,
 * asks the server for another. The banner is held only between homeShown and homeHidden, so it is
 * tested before use.
 */
#include "game/friends/timed_event_manager.h"

#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/core/notification_manager.h"
#include "game/friends/reward_claim.h"
#include "game/net/game_server.h"
#include "game/net/shop.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/sound/sound_manager.h"

#include <ctime>
#include <fmt/format.h>

TimedEventManager::TimedEventManager() {
	connections.push_back(EventHub::loggedIn.Connect([this] {
		if (const auto& announced = GameServer::Player().event) SetEvent(*announced);
	}));
	connections.push_back(GameServer::RefreshNotice().Connect([this] { TakeNext(); }));
	connections.push_back(EventHub::homeShown.Connect([this](ScreenBase& home) {
		banner = EventBannerWidget::Create(home.Object());
		banner->SetActive(false);
		banner->onClick = [] { Instance().Claim(); };
		RefreshBanner();
	}));
	connections.push_back(EventHub::homeHidden.Connect([this](ScreenBase&) { banner = {}; }));
}

void TimedEventManager::Tick(float seconds) {
	elapsed += seconds;
	if (elapsed < 1) return;
	// The rest is carried over: 1.03 leaves 0.03, so the seconds don't drift.
	elapsed -= 1;
	constexpr int day = 24 * 3600; // no event is further away, unless the clock was ahead when it was told
	if (banner && HasEvent() && (isClaimed || IsOver() || SecondsToStart() > day)) AskForNext();
	RefreshBanner();
}

void TimedEventManager::TakeNext() {
	const auto& announced = GameServer::Player().event;
	if (!announced) return;
	// The same event told again must not reset isClaimed, or the banner would offer it once more.
	if (announced->id != event.id) SetEvent(*announced);
	Remind();
}

void TimedEventManager::Remind() const {
	if (SecondsToStart() == 0) return;
	NotificationManager& notifications = NotificationManager::Instance();
	notifications.Add(GameText::Get("event_waits"), event.start, NotificationKind::Server, event.end);
	notifications.Reschedule();
}

// Whoever stays for hours finds the day's other ones, too.
void TimedEventManager::AskForNext() {
	constexpr int pause = 60;
	// From 0 it asks at once; then 60 is counted down, one for each call, and the 60th call asks
	// again.
	if (--quietSeconds > 0) return;
	quietSeconds = pause;
	GameServer::RefreshPlayer({}, {});
}

void TimedEventManager::SetEvent(const GameJSON::TimedEvent& next) {
	event = next;
	isClaimed = false;
	quietSeconds = 0;
	const auto clock = [](int time) {
		const std::time_t seconds = time;
		// Copied at once, because localtime may return a shared buffer that the next call
		// overwrites.
		const std::tm local = *std::localtime(&seconds);
		return fmt::format("{}:{:02}", local.tm_hour, local.tm_min);
	};
	description =
		GameText::Format("event_text", {{"start", clock(event.start)}, {"end", clock(event.end)},
										   {"reward", RewardClaim::NameOf(event.kind, event.param)}});
}

bool TimedEventManager::IsRunning() const { return !isClaimed && SecondsToStart() == 0 && !IsOver(); }

bool TimedEventManager::IsOver() const { return Common::HasTimePassed(event.end); }

int TimedEventManager::SecondsToStart() const {
	// 0 means that it has begun, even if it has ended since; IsOver tells the two apart.
	return std::max(event.start - Common::GetServerUnixTime(), 0);
}

int TimedEventManager::SecondsToEnd() const { return std::max(event.end - Common::GetServerUnixTime(), 0); }

void TimedEventManager::RefreshBanner() {
	if (!banner) return;
	const bool isShown = HasEvent() && !isClaimed && !IsOver() && !GameServer::TutorialActive();
	banner->SetActive(isShown);
	if (!isShown) return;
	banner->SetState(IsRunning() ? EventBannerWidget::Running : EventBannerWidget::NotStarted);
	const int seconds = IsRunning() ? SecondsToEnd() : SecondsToStart();
	// 3725 seconds give 1:02:05: one hour, 62 minutes less a full hour, and 5 seconds.
	const std::string time = fmt::format("{}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
	banner->SetCountdown(IsRunning() ? GameText::Format("gift_time", {{"time", time}}) : time);
}

void TimedEventManager::Claim() {
	SoundManager::Se().Play(SoundId::Confirm);
	if (!IsRunning()) {
		DialogBuilder box(GameText::Get("event_title"), description);
		box.centerMessage = true;
		return DialogBuilder::Show(std::move(box));
	}
	RewardClaim::Claim({.id = event.id, .kind = event.kind, .param = event.param}, [](bool isGone) {
		// Also true if the server refused it, and then the banner goes. Without an answer or
		// without room it stays and can be touched again.
		Instance().isClaimed = isGone;
		Instance().RefreshBanner();
	});
}
