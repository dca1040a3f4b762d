/*
 * Fills the menu's number plates and runs the stamina countdown from the player's record. What
 * counts as new comes from comparing that record with marks kept in PrefsStore; looking at draws
 * or cards moves the marks and then refreshes the header. TickTimer picks the stamina that suits
 * the level in the bar, and AnimateStamina hands changes on to the StatusBar. The counting methods
 * need a loaded profile; ShowPlayerValues and TickTimer return early without one.
 */
#include "game/ui/widgets/status_header.h"

#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/prefs_store.h"
#include "game/data/player_level.h"
#include "game/net/game_server.h"
#include "game/ui/effects/motions.h"
#include "game/ui/framework/ui_camera.h"

#include <fmt/format.h>

namespace {

constexpr const char *seenDraws = "seen_draws", *boxOpened = "box_opened", // by the server's clock
													*oldUntil = "last_battle";

// What a clock that was ahead has left counts as now, once and for all.
int TimeOf(const char* key, int unset) {
	const int now = Common::GetServerUnixTime(), time = PrefsStore::GetInt(key, unset);
	if (time > now) PrefsStore::SetInt(key, now);
	return std::min(time, now);
}

// Whoever logs in here for the first time knows what he has.
int CardsNotYetLookedAt(const CardCollection& box) {
	// Writing the time back fixes the starting point at the first call. Otherwise an unset mark
	// would move along with the clock and no later card could come after it.
	const int opened = TimeOf(boxOpened, Common::GetServerUnixTime());
	PrefsStore::SetInt(boxOpened, opened);
	return int(std::ranges::count_if(box.cards, [opened](const auto& entry) {
		const Card& card = *entry.second;
		return card.acquiredTime > opened && StatusHeader::IsNew(card) && !card.IsInTeamSet();
	}));
}

struct Stamina {
	int now, max, countedAt;
};

// Of the level in the bar: while a result counts up to a new one, its stamina waits, too. Each level fills
// it.
Stamina ShownStamina(const StatusBar& bar) {
	// Going from level 10 to 12, a bar at 10 gets the old record, at 11 the old record with the
	// maximum of level 11 and at least that many points, and at 12 the current record.
	const PlayerState& player = GameServer::Player();
	const auto of = [](const OwnPlayerRecord& one) {
		return Stamina{one.StaminaNow(), one.user.staminaMax, one.user.staminaTime};
	};
	const auto& before = player.before.profile;
	if (!before || bar.Level() < before->level || bar.Level() >= player.profile->level)
		return of(*player.profile);
	Stamina shown = of(*before);
	if (bar.Level() > before->level) {
		shown.max = PlayerLevel{bar.Level()}.Stamina();
		shown.now = std::max(shown.now, shown.max);
	}
	return shown;
}

} // namespace

std::string NumberPlate::Text(int value) {
	constexpr int most = 99;
	return value == news ? "!" : value > most ? fmt::format("{}+", most) : std::to_string(value);
}

void NumberPlate::SetValue(int value) {
	SetActive(value != 0);
	if (value == 0) return;
	// Compared as text and before the label changes, so going from 120 to 130 doesn't spring: both
	// read "99+".
	if (Text(value) != label->Text()) Motion::Spring(Object());
	label->SetText(Text(value));
}

void StatusHeader::ShowPlayerValues() {
	const PlayerState& player = GameServer::Player();
	if (!player.profile) return;
	const GameJSON::UserRecord& user = player.profile->user;
	numbers[0]->SetValue(CardsNotYetLookedAt(player.profile->cards));
	numbers[1]->SetValue(CountNewDraws());
	numbers[2]->SetValue(user.newsMenu ? NumberPlate::news : 0);
	// News takes the place of the friends' count; the two are not added up.
	const bool news = user.news1 || user.news2 || user.news3;
	numbers[3]->SetValue(news ? NumberPlate::news : user.unreadFriends + user.unreadRequests);
}

int StatusHeader::CountNewDraws() {
	const int draws = GameServer::Player().profile->DrawPoints();
	// The mark follows the points down. With 5 seen and 2 left it becomes 2, so a third point
	// counts as new again, and the result is then 3, the whole count.
	const int seen = std::min(PrefsStore::GetInt(seenDraws, draws), draws);
	PrefsStore::SetInt(seenDraws, seen);
	return draws > seen ? draws : 0;
}

void StatusHeader::MarkDrawsSeen() {
	PrefsStore::SetInt(seenDraws, GameServer::Player().profile->DrawPoints());
	UiCamera::RefreshHeader();
}

void StatusHeader::MarkCardsSeen() {
	// This must read the old opening time before the next step overwrites it. With the box opened
	// at 100, a card from 150 and a look at 200, the card leaves the count but stays new, as 150
	// is after 100. The next battle moves that mark to 200 and ends it.
	if (CardsNotYetLookedAt(GameServer::Player().profile->cards) > 0)
		PrefsStore::SetInt(oldUntil, PrefsStore::GetInt(boxOpened, 0)); // they alone are new
	PrefsStore::SetInt(boxOpened, Common::GetServerUnixTime());
	UiCamera::RefreshHeader();
}

bool StatusHeader::IsNew(const Card& card) {
	const int old = TimeOf(oldUntil, TimeOf(boxOpened, 0));
	return card.IsNew() && card.acquiredTime > old && card.Exp() == 0;
}

void StatusHeader::Start() {
	Own(EventHub::battleLoading.Connect(
		[] { PrefsStore::SetInt(oldUntil, PrefsStore::GetInt(boxOpened, 0)); }));
	// The stamina shown depends on the bar's level, so it is worked out again at once and not at
	// the next tick.
	statusBar->onLevelChanged = [this] { TickTimer(); };
}

void StatusHeader::RestartTimer() {
	// Without this a second call would leave two timers ticking.
	Stop(timer);
	timer = Every(0, 1, [this] { TickTimer(); });
}

void StatusHeader::TickTimer() {
	const PlayerState& player = GameServer::Player();
	if (!player.profile) return;
	const Stamina stamina = ShownStamina(*statusBar);
	AnimateStamina(stamina.max, stamina.now);

	const bool full = stamina.now >= stamina.max;
	timerLabel->SetVisible(!full);
	fullMark->SetEnabled(full);
	if (full) return;
	// At least 1, as it divides below.
	const int interval = std::max(player.secondsPerPoint, 1);
	const std::int64_t waited = std::int64_t{Common::GetServerUnixTime()} - stamina.countedAt;
	// A start that lies ahead of the clock counts as no wait. With an interval of 300 and 650
	// seconds waited, 50 have gone towards the next point and 250 are left: "4:10".
	const int elapsed = int(std::max<std::int64_t>(waited, 0) % interval);
	const int left = interval - elapsed;
	timerLabel->SetText(fmt::format("{}:{:02}", left / 60, left % 60));
	statusBar->SetWaited(elapsed);
}

void StatusHeader::AnimateStamina(int max, int current) {
	if (max == shownMaxStamina && current == shownStamina) return;
	const int before = std::exchange(shownStamina, current);
	// Counting needs the same maximum as before and a value within it, because AddStamina stops at
	// the maximum. The first call finds -1 there and so sets the numbers outright.
	if (std::exchange(shownMaxStamina, max) == max && current <= max)
		statusBar->AddStamina(float(current - before));
	else
		statusBar->SetStamina(float(max), float(current));
}
