/*
 * Shows the event zones as a row of cards that is dragged sideways, and leads on to the stages of
 * the chosen one. OnEnter builds a card and a dot per zone and places the row. While a finger
 * drags, Follow picks the index from the row's position, and Update lets the scroller pull the row
 * towards that index. Centre changes the index together with the title, the dots and the stored
 * position. A tap on a card at the side brings it to the middle; a tap on the middle one enters
 * its zone or tells why it is closed.
 */
#include "game/road/area_carousel_screen.h"

#include "engine/tween.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/net/game_server.h"
#include "game/net/sync_value_manager.h"
#include "game/road/area_rules.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/monster_picture.h"
#include "game/ui/scenery.h"
#include "game/ui/server_message.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <map>
#include <numeric>

namespace {

constexpr float cardHeight = 490, viewWidth = 640;

// Who stands at the entrance.
int HostOf(const EventZone& zone) {
	static const std::map<int, int> hosts{{1, 58}, {2, 129}, {3, 138}, {4, 139}, {5, 81}};
	const auto host = hosts.find(zone.id);
	return host == hosts.end() ? 0 : host->second;
}

bool IsOpen(const EventZone& zone) { return zone.IsRunning() && !zone.openStages.empty(); }

// Empty: whoever hasn't come far enough reads the way to it instead.
std::string WhenOpen(const EventZone& zone) {
	if (zone.openStages.empty()) return {};
	if (!zone.IsRunning()) {
		// Not running although the start has passed means that it is over; otherwise it is still
		// to come.
		const bool isOver = zone.start <= Common::GetServerUnixTime();
		return isOver ? GameText::Get("event_over")
					  : GameText::Format("event_opens", {{"time", GameText::FormatWaitUntil(zone.start)}});
	}
	if (zone.end == 0) return GameText::Get("event_always");
	return GameText::Format("event_days_left", {{"time", GameText::FormatTimeUntil(zone.end)}});
}

void TellClosed(const EventZone& zone) {
	SoundManager::Se().Play(SoundId::Refused);
	const char* reason = zone.openStages.empty() ? "event_far" : "event_closed";
	DialogBuilder::Show(DialogPresets::Notice(reason, {},
		{{"name", zone.Name()}, {"when", WhenOpen(zone)}, {"way", GameText::Get(zone.name + "_way")}}));
}

// Those that are open, then the next ones.
std::vector<EventZonePtr> Zones() {
	std::vector<EventZonePtr> zones;
	for (const auto& [id, zone] : GameServer::Catalogue().eventZones) zones.push_back(zone);
	// False sorts before true: open zones with orders 2 and 5 come first, in that order, then the
	// closed ones by their start. Equal ones keep the order of the catalogue.
	std::ranges::stable_sort(zones, {}, [](const EventZonePtr& zone) {
		return std::tuple(!IsOpen(*zone), IsOpen(*zone) ? zone->order : zone->start);
	});
	return zones;
}

} // namespace

// A card

void EventCard::Show(EventZonePtr shown) {
	zone = std::move(shown);
	const bool isOpen = IsOpen(*zone);
	const StagePtr stage = zone->openStages.empty() ? nullptr : zone->openStages.begin()->second;
	const auto& stages = GameServer::Catalogue().allStages;
	// A zone without stages looks up 0; if nothing is found, scene 1 is used.
	const auto first = stages.find(zone->stages.empty() ? 0 : zone->stages.front());
	AddScenery(*view, {0, 0, AreaCarouselScreen::itemWidth - 24, 300}, 0,
		first == stages.end() ? 1 : first->second.scene);
	Sprite& host = AddMonster(*view, (AreaCarouselScreen::itemWidth - 24) / 2, 178, -6, 220, HostOf(*zone));
	if (!isOpen) host.colour = {0.35f, 0.35f, 0.45f, 1};

	name->SetText(zone->Name());
	time->SetText(WhenOpen(*zone), isOpen ? Look::accent : Look::quiet);

	int cleared = 0, total = 0;
	bool isNew = false;
	// Two open stages at 3 of 5 and 0 of 10 add up to 3 of 15.
	for (const auto& [id, open] : zone->openStages) {
		cleared += open->GetProgress();
		total += open->progressTotal;
		isNew |= AreaRules::HasNew(*open);
	}
	const bool isFar = zone->openStages.empty();
	progress->SetText(isFar       ? GameText::Get(zone->name + "_way")
					  : total > 0 ? GameText::Format("event_floors", {{"cleared", cleared}, {"total", total}})
								  : "");
	newMark->SetEnabled(isOpen && isNew);
	lock->SetEnabled(!isOpen);
}

static EventCard& AddCard(GameObject& parent, int place) {
	constexpr float width = AreaCarouselScreen::itemWidth;
	GameObject& root = AddPart(parent, "event", AreaCarouselScreen::step * float(place) + 110, 0);
	AddTouchBox(root, {0, 0, width, cardHeight});
	auto& card = root.Add<EventCard>();
	GameObject& body = AddPart(root, "body");
	card.body = body;
	AddFrame(body, "dialog", {0, 0, width, cardHeight});
	card.view = AddPart(body, "view", 12, 12, -2);
	card.newMark = AddSprite(body, Look::common, "new", width - 40, 40, -14);
	card.lock = AddSprite(body, Look::common, "lock", width / 2, 170, -14);
	card.lock->scale = Vec2(1.6f);
	card.name = AddLabel(body, "", width / 2, 346, -4, {.size = Look::title - 2});
	card.name->fitScaleWidth = width - 40;
	card.time = AddLabel(body, "", width / 2, 394, -4, {.colour = Look::accent, .width = width - 40});
	card.progress = AddLabel(body, "", width / 2, 430, -4,
		{.size = Look::small, .colour = Look::quiet, .width = width - 40, .wraps = true});
	return card;
}

// The row

int AreaCarouselScreen::IndexAt(float x, bool movingForward, int count) {
	const float length = float(count) * step + 2 * edgeMargin;
	const float scrolled = std::max(-x, 0.0f), rest = std::max(length - scrolled - viewWidth, 0.0f);
	// The next card is chosen well before it reaches the middle, and the way back is measured from
	// the right end. With, say, a step of 400, a margin of 100 and three cards, the threshold is
	// 200 and the length 1400: going forward, card 1 takes over at 200 scrolled; going back, card
	// 0 does at 160, where the rest is 600. In between the index stays, so a trembling finger
	// doesn't make it flicker. The clamp catches both ends.
	const float threshold = step * 0.75f - edgeMargin;
	const int found =
		movingForward ? int((scrolled + threshold) / step) : count - int((rest + threshold) / step) - 1;
	return std::clamp(found, 0, count - 1);
}

void AreaCarouselScreen::OnEnter() {
	const std::vector<EventZonePtr> zones = Zones();
	const int count = int(zones.size());
	none->SetActive(count == 0);
	if (count == 0) return;
	for (int i = 0; i < count; ++i) {
		EventCard& card = AddCard(*content, i);
		card.Show(zones[i]);
		card.onClick = [this, i] {
			// The end of a drag over a card doesn't count as a tap.
			if (!scroller.Moved()) Choose(i);
		};
		cards.push_back(card);
		constexpr float dot = 14;
		// Three dots have their middles at 294, 320 and 346, two at 307 and 333.
		const float x = viewWidth / 2 + 26 * (float(i) - float(count - 1) / 2);
		dots.push_back(AddFrame(Object(), "soft", {x - dot / 2, 730 - dot / 2, dot, dot}, -4));
	}
	// Stored from 1, so 0 becomes -1 and, like a place beyond the row or a closed zone, leads to
	// the first card.
	const int stored = LocalSettings::Instance().carouselPosition - 1;
	// Centre reads cards and dots, so both must be filled by now.
	Centre(stored < 0 || stored >= count || !IsOpen(*zones[stored]) ? 0 : stored);
	previousX = -step * float(index);
	content->SetLocalPosition({previousX, -200, 0});
	// A single card stays put; Update leaves the scroller alone on the same condition.
	if (count < 2) return;

	scroller.Init(content, float(count) * step + 2 * edgeMargin, viewWidth, [this] { Follow(); });
	touchArea->onTouchDown = [this](Vec2 at) { scroller.BeginDrag(at); };
	Own(TouchRouter::touchMoved.Connect([this](float x, float y) {
		if (scroller.IsDragging()) scroller.Drag({x, y});
	}));
	Own(TouchRouter::touchEnded.Connect([this] { scroller.EndDrag(); }));
}

void AreaCarouselScreen::Update() {
	if (cards.size() > 1) scroller.Step(-step * float(index));
}

void AreaCarouselScreen::Follow() {
	const float x = content->LocalPosition().x;
	const bool forward = previousX > x;
	// The position is remembered even without a drag, so that the direction is right when the next
	// one starts. Outside a drag the index stays: otherwise the row, gliding to a tapped card,
	// could choose others on its way.
	if (std::exchange(previousX, x) == x || !scroller.IsDragging()) return;
	const int found = IndexAt(x, forward, int(cards.size()));
	if (found != index) Centre(found);
}

void AreaCarouselScreen::Centre(int place) {
	index = place;
	LocalSettings::Instance().carouselPosition = place + 1;
	titleBar->SetTitle(cards[place]->zone->Name());
	for (int i = 0; i < int(dots.size()); ++i) dots[i]->colour = i == place ? Look::accent : Look::quiet;
}

void AreaCarouselScreen::Choose(int place) {
	if (place != index) { // it comes to the middle first
		Centre(place);
		return scroller.SetMoving(true);
	}
	const EventZone& zone = *cards[place]->zone;
	// Asked anew: the card shows what held when the screen was entered, and the zone may have
	// closed since.
	if (!IsOpen(zone)) return TellClosed(zone);
	SoundManager::Se().Play(SoundId::Confirm);
	GameServer::Player().SetEventZone(zone.id);
	const bool isOne = zone.openStages.size() == 1; // then there is nothing to choose
	if (isOne) GameServer::Player().SetStage(zone.openStages.begin()->first);
	const int next = isOne ? ScreenId::FloorSelect : ScreenId::FloorList;
	ListPlaces::Of(next) = 0;
	ScreenManager::ChangeScreen(next);
}

float AreaCarouselScreen::TransitionIn() {
	// The parent slides, not content, whose own position belongs to the scroller and is what
	// Follow reads.
	GameObject& row = *content->Parent();
	row.SetLocalPosition({viewWidth, 0, 0});
	Tween(row).MoveX(0, Look::slideSeconds).Ease(Ease::OutSine);
	return ScreenBase::TransitionIn();
}

float AreaCarouselScreen::TransitionOut() {
	Tween(*content->Parent()).MoveX(viewWidth, Look::slideSeconds).Ease(Ease::InSine);
	return ScreenBase::TransitionOut();
}

void AreaCarouselScreen::OnShown() {
	SyncValueManager::Instance().SetSecond(0);
	SyncValueManager::Instance().SendChanges();
	PlayerState& player = GameServer::Player();
	// With fewer than two cards TryCountPrompt isn't called, so no prompt is counted.
	if (cards.size() < 2 || !player.TryCountPrompt()) return;
	player.SetPromptAccepted(false); // tomorrow again at the earliest, however he closes it
	DialogBuilder::Show(DialogPresets::Notice(
		"event_notice_1", [] { DialogBuilder::Show(DialogPresets::Notice("event_notice_2")); }));
}

void AreaCarouselScreen::OnSideButton2() { ServerMessage::Show(ServerMessage::Events); }

void BuildAreaCarouselScreen(GameObject& root) {
	auto& screen = root.Add<AreaCarouselScreen>();
	screen.titleKey = "area_name_8";
	screen.backScreen = ScreenId::AreaMap;
	screen.usesSideButton2 = true;
	screen.sideKey2 = "event_about";
	AddBackground(root, 9);
	// OnEnter uses content, none and touchArea, so they must be set before the screen is entered.
	// The extra row around content is what the transitions move.
	screen.content = AddPart(AddPart(root, "row"), "content", 0, 200);
	screen.none = AddLabel(
		root, "event_none_text", viewWidth / 2, 440, 0, {.colour = Look::quiet, .width = 500, .wraps = true});
	GameObject& touch = AddPart(root, "touch", 0, 180, -60);
	AddTouchBox(touch, {0, 0, viewWidth, 580});
	screen.touchArea = touch.Add<TapButton>();
	screen.touchArea->passThrough = true;
	screen.touchArea->autoPress = false;
}
