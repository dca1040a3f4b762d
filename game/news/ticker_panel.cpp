/*
 * Runs notices across a strip on the home screen and gathers what they say. TickerPanel moves its
 * labels and asks its feeds in turn for the next notice, sliding the strip away when there is
 * nothing to tell. Ticker fills one feed with the server's lines and another with successes of the
 * player and of friends, and fetches the lines again from time to time while there is a panel.
 */
#include "game/news/ticker_panel.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/bridge/device_games.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/net/account.h"
#include "game/net/game_server.h"
#include "game/news/achievement_news.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/ui_parts.h"
#include "platform/platform.h"

namespace {

constexpr float width = 640, height = 34, top = 74, hiddenBy = 100;
constexpr float velocity = 70, distance = 70; // of the text in a second; between two notices

} // namespace

TickerPanel& TickerPanel::Create(GameObject& home, std::vector<TickerFeed*> feeds) {
	GameObject& root = AddPart(home, "news line", 0, top, 320);
	auto& panel = root.Add<TickerPanel>();
	panel.feeds = std::move(feeds);
	panel.strip = AddPart(root, "strip", 0, -hiddenBy);
	AddWhite(*panel.strip, {0, 0, width, height}, 0, {0.11f, 0.1f, 0.2f, 0.86f});
	AddWhite(*panel.strip, {0, height - 2, width, 2}, -1, Look::accent);
	return panel;
}

void TickerPanel::Update() {
	const float way = velocity * Engine::Get().time.Delta();
	for (const Ref<TextLabel>& label : running) label->Object().Move({-way, 0, 0});
	const auto endOf = [](const Ref<TextLabel>& label) {
		return label->Object().LocalPosition().x + label->MeasureWidth(label->Text());
	};
	// All labels move at one speed, so the front one leaves first and the others need no check.
	if (!running.empty() && endOf(running.front()) < 0) {
		Destroy(running.front()->Object());
		running.erase(running.begin());
	}
	pause -= Engine::Get().time.Delta();
	// A text 210 wide starts at 640 and ends at 850; the next may follow once that end is below
	// 570, after 280 units or 4 seconds.
	if (pause <= 0 && (running.empty() || endOf(running.back()) < width - distance)) Append();
}

void TickerPanel::Append() {
	const SyncEntry* message = nullptr;
	// The turn lives on between calls, so the feeds alternate; each is asked once at most.
	for (std::size_t asked = 0; asked < feeds.size() && !message; ++asked)
		message = feeds[turn++ % feeds.size()]->NextValid();
	if (!message) {
		// Asks again in a second, not every frame. The strip stays until the last text has run
		// out.
		pause = 1;
		if (running.empty()) Pause();
		return;
	}
	Resume();
	running.push_back(
		AddLabel(*strip, "", width, height / 2 - 1, -2, {.size = Look::small, .anchor = Anchor::Left}));
	running.back()->SetText(message->name);
}

std::string TickerPanel::Text() const {
	std::string text;
	for (const Ref<TextLabel>& label : running) text += label->Text() + '\n';
	return text;
}

void TickerPanel::Slide(float from, float to) {
	// An older slide that is still running would pull against this one.
	StopTweens(*strip);
	strip->SetLocalPosition({0, from, 0});
	Tween(*strip).MoveY(to, 1).Ease(to == 0 ? Ease::InSine : Ease::OutSine);
}

void TickerPanel::Resume() {
	if (!std::exchange(isShown, true)) Slide(hiddenBy, 0);
}

void TickerPanel::Pause() {
	if (std::exchange(isShown, false)) Slide(0, hiddenBy);
}

// The line's keeper

Ticker::Ticker() {
	connections.push_back(EventHub::loggedIn.Connect([this] {
		FollowPlayer();
		feed.SetMessages(SyncValueManager::Instance().entries);
	}));
	connections.push_back(EventHub::friendListStored.Connect([this](bool) { TellOfFriends(); }));
	connections.push_back(DeviceGames::Instance().achieved.Connect([this](int number) {
		TellSuccess(GameText::Format("line_own_success", {{"what", AchievementNews::NameOf(number)}}));
	}));
	connections.push_back(EventHub::homeShown.Connect([this](ScreenBase& home) {
		if (GameServer::TutorialActive()) return;
		// The panel keeps pointers to these feeds, so they must outlive it.
		panel = TickerPanel::Create(home.Object(), {&feed, &successes});
		Refresh();
	}));
	connections.push_back(EventHub::homeHidden.Connect([this](ScreenBase&) { panel = {}; }));
}

void Ticker::FollowPlayer() {
	// The same player logging in again keeps the successes; for another one they and the record of
	// what was told are dropped.
	if (std::exchange(owner, GameServer::UserId()) == GameServer::UserId()) return;
	successes.SetMessages({});
	told.clear();
}

void Ticker::TellSuccess(std::string text) {
	FollowPlayer(); // the login itself may bring one
	constexpr int holdsFor = 600, passes = 2;
	constexpr std::size_t most = 3;
	const int now = Common::GetServerUnixTime();
	if (successes.Repeats() == 0) successes.SetMessages({}); // they have run
	if (successes.Messages().size() >= most) return;         // many at once are told elsewhere
	successes.TellNext({std::move(text), now - 1, now + holdsFor});
	// A new success gives those already in the list two passes again as well.
	successes.SetRepeats(passes);
}

void Ticker::TellOfFriends() {
	FollowPlayer();
	for (const RemotePlayerPtr& one : GameServer::Player().friends) {
		const std::string& find = one->record.text;
		// Marked as told before TellSuccess, which may turn it down: of five new finds with an
		// empty list, three get a line and the other two do not come up again for this player.
		if (find.empty() || !told.insert(one->name + find).second) continue;
		TellSuccess(
			GameText::Format("line_friend_success", {{"player", one->name}, {"what", GameText::Get(find)}}));
	}
}

void Ticker::Refresh() {
	// Counted from the request, not the answer, so a failed one is not repeated at once.
	age = 0;
	const auto& platform = Engine::Get().platform;
	feed.Download(GameServer::NewsAddress("line"), platform.folders.documents / "news_line.txt", [] {});
}

void Ticker::Tick(float seconds) {
	constexpr float fresh = 60, whileEmpty = 15;
	age += seconds;
	// With no notice on, new lines are looked for four times as often.
	if (panel && age > (feed.IsOpen() ? fresh : whileEmpty)) Refresh();
}
