/*
 * Builds the home map and runs it while the player picks an area. BuildAreaMapScreen creates the
 * nodes, the bird, the lantern and the plate once, and OnEnter fills them from the catalogue and
 * the hour. A finger coming down goes through Touch, which chooses an area and shows the plate;
 * the click that follows goes through Click, which enters an area only if it was chosen before
 * that touch. The lantern's animator reads the same choice as it swings. A node's place in the
 * table is also its index into the catalogue's areas, so both must keep the same order.
 */
#include "game/road/area_map_screen.h"

#include "engine/engine.h"
#include "engine/filled_area.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/data/fields.h"
#include "game/net/floors.h"
#include "game/net/progress_step.h"
#include "game/net/sync_value_manager.h"
#include "game/road/area_rules.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/motions.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/game_main.h"
#include "game/ui/server_message.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/popup_toast.h"
#include "platform/platform.h"

#include <algorithm>
#include <ctime>
#include <fmt/format.h>
#include <iterator>

namespace {

constexpr const char* life = "map/life";
// Peak of the pulse in SetSelected. KeepNameInside reserves room for the same factor, so a larger
// pulse needs no other change there.
constexpr float chosenSize = 1.15f;

// Of areas 0 to 8, along the road on the map. Where they lie close, a name makes room for the
// neighbour.
constexpr struct {
	Vec2 at;
	// Sideways shift of the name from the node. Area 0 stands at x 150 with -30, so its tag is
	// centred at 120 unless KeepNameInside moves it.
	float nameX = 0;
} places[] = {{{150, 710}, -30}, {{308, 745}, 8}, {{440, 660}, 62}, {{250, 560}}, {{500, 500}},
	{{140, 440}, -24}, {{360, 360}}, {{520, 260}}, {{240, 220}}};

// What has opened since he looked at the map last; one at a time.
Coroutine TellOfNewArea() {
	while (!HeaderBanner::IsFree()) co_await NextFrame();
	constexpr const char* key = "known_areas";
	std::vector<int> known = SplitNumbers(PrefsStore::GetString(key, ""));
	// With no list saved yet, the areas already open are noted without a banner, or a newcomer
	// would be told of them as news.
	const bool isFirstLook = known.empty();
	for (const Area& area : GameServer::Catalogue().areas) {
		if (!AreaRules::Exists(area) || !AreaRules::IsOpen(area) || std::ranges::count(known, area.number))
			continue;
		known.push_back(area.number);
		if (isFirstLook) continue;
		HeaderBanner::Show("star", GameText::Format("area_opened", {{"name", AreaRules::Name(area)}}));
		// Leaving the loop here keeps later new areas out of the list, so the next showing of the
		// map tells of the next one. If 3 and 4 opened together, 3 is told now and 4 next time.
		break;
	}
	PrefsStore::SetString(key, JoinNumbers(known));
}

// The corner of a square that stands on it, with the plate's rim and face.
GameObject& AddPlateTip(GameObject& plate) {
	// Two squares turned by 45 degrees make the corner: the rim with side 20 and, nearer to the
	// eye, the face with side 13. Half the diagonal of 20 is about 14, which is how far the tip
	// sticks out of the plate's edge.
	GameObject& tip = AddPart(plate, "tip");
	for (const auto& [size, y, z, colour] : {std::tuple(20, 0, 1, 0x1d1b3a), {13, 1, -1, 0x262339}}) {
		// The shift binds tighter than the mask, so each channel is cut out before it is scaled:
		// 0x1d1b3a gives 29, 27 and 58 of 255.
		const Colour shade = Colour(colour >> 16, colour >> 8 & 255, colour & 255, 255) / 255.0f;
		Sprite& square = AddWhite(tip, {0, float(-y), float(size), float(size)}, float(z), shade);
		square.anchor = Anchor::Centre;
		square.Object().SetLocalAngles({0, 0, 45});
	}
	return tip;
}

} // namespace

// Nodes

void AreaNode::Show(const Area& record) {
	// Runs again whenever a notice arrives, so each mark is switched both on and off here and
	// nothing may rely on a fresh node.
	const bool isOpen = AreaRules::IsOpen(record);
	lock->SetEnabled(!isOpen);
	face->colour = isOpen ? Colour(1) : Colour(0.45f, 0.45f, 0.55f, 1);
	const bool hasNewEvents =
		record.number == GameCatalogue::eventArea && SyncValueManager::Instance().Second() > 0;
	// The count of new events lights the mark only on an open area, while HasNew does its own
	// check of what is open.
	newMark->SetEnabled(AreaRules::HasNew(record) || (isOpen && hasNewEvents));
	// Both marks sit on the same spot, so the cleared one gives way. The new mark must be set
	// first, since its state is read here.
	clearedMark->SetEnabled(AreaRules::HasMark(record) && !newMark->IsEnabled());
	name->SetText(AreaRules::Name(record));
	// The tag follows the name with 18 units on either side: a name 120 wide gets a tag of 156.
	// KeepNameInside reads this size and has to come after it.
	tag->size = {name->MeasureWidth(name->Text()) + 36, 36};
	KeepNameInside();
}

// Also while it is chosen.
void AreaNode::KeepNameInside() {
	constexpr float edge = 4;
	// Half the tag at its largest, plus the margin to the screen's edge. A tag 236 wide gives 1.15
	// * 118 + 4 = 139.7.
	const float x = Object().LocalPosition().x, reach = chosenSize * tag->size.x / 2 + edge;
	for (GameObject* part : {&tag->Object(), &name->Object()}) {
		Vec3 place = part->LocalPosition();
		// The offset is scaled along with the node, hence the division. At x 150 with a reach of
		// 139.7 the lower bound is about -9, so an offset of -30 becomes -9 and the swollen tag
		// ends 4 units from the edge. The tag must fit the screen at that size, because std::clamp
		// needs its lower bound not to exceed the upper one.
		place.x = std::clamp(place.x, (reach - x) / chosenSize, (screenSize.x - reach - x) / chosenSize);
		part->SetLocalPosition(place);
	}
}

void AreaNode::SetSelected(bool on) {
	// The old pulse has to stop first, or it would go on changing the scale that is set next.
	StopTweens(Object());
	Object().SetLocalScale(Vec3(on ? 1.08f : 1));
	// Swings between 1.08, set just above, and the peak of 1.15.
	if (on) Tween(Object()).Scale(chosenSize, 0.45f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}

void AreaNode::ShowName(bool on) {
	tag->SetEnabled(on);
	name->SetVisible(on);
}

void AreaNode::FadeIn() {
	for (Renderer* part : Object().GetInTree<Renderer>()) {
		// The part's present alpha becomes the goal and is replaced by 0, so a lamp at 0.55
		// returns to 0.55 and not to 1. It must therefore be called while the parts hold their
		// full alpha; in the middle of a fade it would take the half-faded value for the goal.
		const float full = std::exchange(TintOf(*part).a, 0);
		Tween(part->Object()).Fade(full, Look::slideSeconds).Ease(Ease::Linear);
	}
}

void AreaNode::FadeOut() {
	for (Renderer* part : Object().GetInTree<Renderer>()) {
		Tween(part->Object()).Fade(0, Look::slideSeconds).Ease(Ease::Linear);
	}
}

// The lantern

void AreaAnchorAnimator::Start() { StartCoroutine(PlayFrame()); }

// Runs through the frames 0 to 6 and back without end. The end frames are shown once a round and
// the others twice, which makes 0.32 + 2 * 0.48 = 1.28 seconds for a full swing. The longer stay
// at both ends makes it slow down there like a pendulum.
Coroutine AreaAnchorAnimator::PlayFrame() {
	constexpr struct {
		float seconds;
		Vec2 offset;
	} frames[] = {{0.16f, {8, 1}}, {0.11f, {7, 1}}, {0.09f, {4, 0}}, {0.08f, {0, 0}}, {0.09f, {-4, 0}},
		{0.11f, {-7, 1}}, {0.16f, {-8, 1}}};
	for (int frame = 0, step = 1;; frame += step) {
		const std::string name = fmt::format("lantern_{}", frame);
		sprite->Show(name);
		badgeSprite->Show(name + "_lit");
		// Asked anew at each frame of the swing, so a changed choice shows at the next one without
		// any signal from the screen.
		badgeSprite->SetEnabled(linkedScreen && linkedScreen->SelectedArea() == GameCatalogue::eventArea);
		follower->SetLocalPosition({frames[frame].offset, follower->LocalPosition().z});
		co_await Seconds(frames[frame].seconds);
		if (frame == 0) step = 1;
		// The direction turns before the loop adds the step: after frame 6 comes 5, and after
		// frame 0 comes 1, so the index stays inside the table.
		if (frame == int(std::size(frames)) - 1) step = -1;
	}
}

// The map

bool AreaMapScreen::IsNight(int hour) { return hour >= 18 || hour <= 5; }

// With too many cards nothing can be won, so that comes first.
bool AreaMapScreen::Prepare() {
	const bool comesInVain = ScreenManager::PreviousScreenKind() == ScreenId::CardBoxFull;
	// If the card box takes over, the base is not asked at all, and true is returned at once.
	return CardBox::SendIfNeeded(screenId, comesInVain) || ScreenBase::Prepare();
}

void AreaMapScreen::OnEnter() {
	SoundManager::Bgm().ChangeClip(2);
	if (!GameServer::HasPlayer()) usesHeader = usesMenu = false;
	const std::time_t now = Engine::Get().platform.clock.Now();
	// The local hour decides: 17:59 is still day, 18:00 is night, and so is 5:59.
	const bool isNight = IsNight(std::localtime(&now)->tm_hour);
	// Both atlases need the same sprite names, since the ground and the areas are drawn from
	// whichever is chosen.
	const auto atlas = Engine::Get().resources.Load<Atlas>(isNight ? "map/night" : "map/day");
	dayOnly->SetActive(!isNight);
	nightOnly->SetActive(isNight);
	ground->Show(atlas, "ground");

	const auto& areas = GameServer::Catalogue().areas;
	for (const Ref<AreaNode>& node : nodes) {
		const Area& area = areas[node->area];
		node->SetActive(AreaRules::Exists(area));
		node->face->Show(atlas, fmt::format("area_{}", node->area));
		// Show asks for the area's name, and Exists is what tells that there is a text for it.
		if (AreaRules::Exists(area)) node->Show(area);
		node->lamp->SetEnabled(isNight && AreaRules::IsOpen(area));
		if (node->area == GameCatalogue::eventArea) lantern->SetActive(AreaRules::IsOpen(area));
		// The capture binds to the node itself and not to the loop's variable. The point is stored
		// before Touch, because the movement handler measures from it.
		node->onTouchDown = [this, &node = *node](Vec2 at) {
			touched = at;
			Touch(node);
		};
		node->onClick = [this, &node = *node] { Click(node); };
	}
	// A notice may change locks, names and marks, so those are filled in again; lamp, lantern and
	// atlas stay as they were on entering.
	Own(GameServer::RefreshNotice().Connect([this] {
		for (const Ref<AreaNode>& node : nodes) {
			const Area& area = GameServer::Catalogue().areas[node->area];
			if (AreaRules::Exists(area)) node->Show(area);
		}
	}));
	HidePlate();
	messenger->ShowAtRandomPlace();

	// The plate can be read after the finger has gone; drawing it away chooses nothing. A mouse always moves
	// a little.
	Own(TouchRouter::touchEnded.Connect([this] {
		// Each lifted finger starts the six seconds afresh, so an earlier countdown cannot take
		// away a plate that was just opened.
		Stop(reading);
		reading = After(6, [this] { HidePlate(); });
	}));
	Own(TouchRouter::touchMoved.Connect([this](float x, float y) {
		constexpr float stillness = 10;
		// From a touch at (300, 400), a move to (306, 407) is about 9.2 away and changes nothing,
		// while (306, 408) is exactly 10 and takes the plate away.
		if (!plate->IsActive() || glm::distance(touched, {x, y}) < stillness) return;
		HidePlate();
		for (const Ref<AreaNode>& node : nodes) node->SetSelected(false);
		// Forgetting the choice makes the next touch of the same area a first one again.
		selected = nowhere;
	}));
}

void AreaMapScreen::Touch(AreaNode& node) {
	// Kept for Click, before the choice changes below. On the first touch of area 3 this is -1, so
	// the click does not enter; on the second it is 3, and it does.
	selectedBefore = selected;
	const bool isOpen = AreaRules::IsOpen(GameServer::Catalogue().areas[node.area]);
	// Without a player an open area gets no plate, as its click leads straight to the first
	// battle; a closed one still explains itself.
	if (GameServer::HasPlayer() || !isOpen) ShowPlate(node);
	// A repeated touch brings the plate back, but plays no sound or ripple and does not restart
	// the pulse.
	if (selected == node.area) return;
	SoundManager::Se().Play(isOpen ? SoundId::AreaChosen : SoundId::Refused);
	selected = node.area;
	for (const Ref<AreaNode>& other : nodes) other->SetSelected(&*other == &node);
	PlayEffect("ripple", node.Object(), {0, 20, 1}, Look::accent, 0.9f);
}

void AreaMapScreen::Click(AreaNode& node) {
	const bool isOpen = AreaRules::IsOpen(GameServer::Catalogue().areas[node.area]);
	if (!isOpen) return;
	if (!GameServer::HasPlayer()) return GuideFirstStep(); // there is nowhere else to go
	if (selectedBefore == node.area) Enter(node.area);
}

// Right above the area, which keeps its name in view.
void AreaMapScreen::ShowPlate(const AreaNode& node) {
	// No countdown runs while the finger is down; the end of the touch starts a new one.
	Stop(reading);
	const Area& area = GameServer::Catalogue().areas[node.area];
	if (AreaRules::IsOpen(area)) {
		const std::string stages = GameText::FormatCount(AreaRules::OpenStages(area), "area_stages");
		plateText->SetText(GameText::Format("area_enter", {{"stages", stages}}));
	} else {
		// The closed text names the furthest open area, where the road goes on, and not the one
		// touched.
		plateText->SetText(
			GameText::Format("area_closed", {{"name", AreaRules::Name(AreaRules::Frontier())}}));
	}
	constexpr float height = 36, above = 70, margin = 14, edge = 4;
	const float width = plateText->MeasureWidth(plateText->Text()) + 2 * margin, reach = width / 2 + edge;
	plateFrame->size = {width, height};
	const Vec3 place = node.Object().LocalPosition();
	// The plate is centred over the area unless that would push it past an edge. For the area at x
	// 150, a plate 400 wide has a reach of 204 and moves to x 204.
	plate->SetLocalPosition({std::clamp(place.x, reach, screenSize.x - reach), place.y + above, 300});
	// Takes back the shift made by the clamp, so it must follow it: 150 - 204 = -54 puts the tip
	// over the area again, on the plate's lower edge.
	plateTip->SetLocalPosition({place.x - plate->LocalPosition().x, -height / 2, 0});
	plate->SetActive(true);
	for (const Ref<AreaNode>& other : nodes) { // no name sticks out behind it
		const Vec3 name = other->Object().LocalPosition() + other->tag->Object().LocalPosition();
		const Vec2 away = glm::abs(Vec2(name - plate->LocalPosition()));
		// A name stays if it is clear of the plate sideways or in height. Tag and plate are both
		// 36 high, so centres more than 36 apart do not overlap. The touched area's own tag is
		// only 8 units from the plate in height and gives way too, unless it is clear sideways.
		other->ShowName(away.x > (width + other->tag->size.x) / 2 || away.y > height);
	}
}

void AreaMapScreen::HidePlate() {
	plate->SetActive(false);
	for (const Ref<AreaNode>& node : nodes) node->ShowName(true);
}

void AreaMapScreen::Enter(int area) {
	SoundManager::Se().Play(SoundId::Confirm);
	// The area is set before the change of screen, so that the next screen finds it in the
	// player's state.
	GameServer::Player().SetArea(area);
	ScreenManager::ChangeScreen(
		area == GameCatalogue::eventArea ? ScreenId::AreaCarousel : ScreenId::FloorList);
}

void AreaMapScreen::GuideFirstStep() {
	SoundManager::Se().Play(SoundId::Confirm);
	ProgressStep::Set(ProgressStep::firstBattle);
	ScreenManager::ChangeScreenTo140001([] { GameMain::StartBattleScene(); });
}

// It leads to what it brings, else it flies on.
void AreaMapScreen::AskMessenger() {
	if (!GameServer::HasPlayer()) return;
	const GameJSON::UserRecord& user = GameServer::Player().profile->user;
	SoundManager::Se().Play(SoundId::Confirm);
	// One touch leads to one place only: rewards come before the other menu, and the bird flies on
	// only if neither has news.
	if (user.news1 || user.news3) return ServerMessage::OpenRewards();
	if (user.news2) return ScreenManager::ChangeScreen(ScreenId::OtherMenu);
	const StagePtr tower = GameServer::Catalogue().GetStage(GameServer::FirstMissingKindSixId());
	if (tower && tower->IsOpen())
		HeaderBanner::Show("star", GameText::Format("messenger_tower", {{"name", tower->Name()}}));
	// The bird moves whether or not a tower was announced, and fades in at its new place.
	messenger->ShowAtRandomPlace();
	messenger->FadeIn(Look::slideSeconds);
}

void AreaMapScreen::OnBack() {
	SoundManager::Se().Play(SoundId::Confirm);
	DialogBuilder::Show(DialogPresets::LeaveConfirm());
}

float AreaMapScreen::TransitionIn() {
	for (const Ref<AreaNode>& node : nodes) node->FadeIn();
	messenger->FadeIn(Look::slideSeconds);
	return ScreenBase::TransitionIn();
}

void AreaMapScreen::OnShown() {
	EventHub::homeShown.Raise(*this);
	if (GameServer::HasPlayer()) StartCoroutine(TellOfNewArea());
}

float AreaMapScreen::TransitionOut() {
	for (const Ref<AreaNode>& node : nodes) {
		// Ends the pulse, which would otherwise go on during the fade.
		node->SetSelected(false);
		node->FadeOut();
	}
	messenger->FadeOut(Look::slideSeconds);
	return ScreenBase::TransitionOut();
}

void AreaMapScreen::OnHidden() { EventHub::homeHidden.Raise(*this); }

// They pass over the land, below everything that can be touched.
static void AddClouds(GameObject& root) {
	constexpr struct {
		float y, size, seconds, start;
	} clouds[] = {{210, 6, 70, 0.1f}, {430, 8, 95, 0.6f}, {690, 5, 60, 0.35f}};
	for (const auto& [y, size, seconds, start] : clouds) {
		// The layer starts half a cloud outside the left edge and travels the screen's width plus
		// a whole cloud. At size 6, half is 192, so the way is the screen plus 384 and the clouds
		// can leave the view entirely before the round closes.
		const float half = 32 * size, way = screenSize.x + 2 * half;
		GameObject& layer = AddPart(root, "clouds", -half, y, 900);
		Motion::Drift(layer, {way, 0}, seconds);
		for (const float shift : {0.0f, -way}) { // the second one is where the first began
			Sprite& cloud = AddSprite(layer, Look::shapes, "smoke", way * start + shift, 0);
			cloud.scale = {size, 0.6f * size};
			cloud.colour = {1, 1, 1, 0.13f};
		}
	}
}

// Fireflies over the land.
static void AddNight(GameObject& root) {
	constexpr Vec2 places[] = {{120, 640}, {215, 470}, {300, 600}, {395, 590}, {310, 300}, {420, 440},
		{205, 345}, {455, 350}, {540, 590}, {90, 530}, {330, 190}, {430, 215}};
	float seconds = 1.3f;
	for (const Vec2 at : places) {
		Sprite& light = AddSprite(root, Look::shapes, "dot", at.x, at.y, 700);
		light.scale = Vec2(0.1f);
		light.colour = {1, 0.93f, 0.5f, 0.9f};
		// Time and width both grow from light to light, so they do not swing in step. The first
		// takes 1.3 seconds and sways by -6.3 sideways, the last 3.83 seconds and about 16.5; the
		// sign turns after the fourth.
		Motion::Sway(light.Object(), {seconds * 9 - 18, 14}, seconds);
		seconds += 0.23f;
	}
}

// Built only for the events' node, and OnEnter switches it through that same node, so the number
// of the events' area must lie within the table of places.
static void AddLantern(AreaMapScreen& screen, AreaNode& node) {
	GameObject& lantern = AddPart(node.Object(), "lantern", -66, -12, -1);
	auto& animator = lantern.Add<AreaAnchorAnimator>();
	animator.linkedScreen = screen;
	screen.lantern = lantern;
	animator.sprite = AddSprite(lantern, life, "lantern_0", 0, 0);
	animator.badgeSprite = AddSprite(lantern, life, "lantern_0_lit", 0, 0, -1);
	animator.follower = AddPart(lantern, "light", 0, 0, 0.5f);
	Sprite& light = AddSprite(*animator.follower, Look::shapes, "smoke", -4, 52);
	light.scale = {1, 0.4f};
	light.colour = {1, 0.8f, 0.4f, 0.5f};
}

// A bird that brings the player's news.
static void AddMessenger(AreaMapScreen& screen) {
	GameObject& object = AddPart(screen.Object(), "messenger");
	auto& badge = object.Add<AnimatedBadge>();
	badge.places = {{{350, 165}}, {{62, 350}, {-1, 1}}, {{592, 420}}, {{585, 668}}, {{60, 615}, {-1, 1}}};
	badge.depth = 450;
	screen.messenger = badge;
	for (int i = 0; i < 5; ++i) badge.frameNames.push_back(fmt::format("bird_{}", i));
	object.Add<BoxCollider>().SetSize({80, 80, 0}, {0, -10, 0});
	object.Add<TapButton>().onClick = [&screen] { screen.AskMessenger(); };
	GameObject& body = AddPart(object, "body");
	// The sway moves this inner part, while button and collider stay on the outer one; the spot to
	// touch does not swing with the bird.
	Motion::Sway(body, {0, 10}, 0.8f);
	badge.frame = AddSprite(body, life, "bird_0", 0, 0);
	badge.companion = AddSprite(body, life, "bird_0_letter", 0, 0, -1);
	Sprite& shine = AddSprite(body, Look::shapes, "smoke", -2, 38, 1);
	shine.colour = Look::accent;
	badge.mark = shine.Object();
	Motion::Pulse(shine.Object());
}

void BuildAreaMapScreen(GameObject& root) {
	auto& screen = root.Add<AreaMapScreen>();
	screen.usesTitleBar = false;
	// The day's picture only fills the sprite until OnEnter chooses the atlas by the hour, as with
	// the faces below.
	screen.ground = AddSprite(root, "map/day", "ground", 0, 0, 1000, Anchor::UpperLeft);
	screen.ground->Object().Add<FilledArea>().area = {0, -screenSize.y, screenSize.x, screenSize.y};

	screen.dayOnly = AddPart(root, "day");
	AddClouds(*screen.dayOnly);
	screen.nightOnly = AddPart(root, "night");
	AddNight(*screen.nightOnly);

	for (std::size_t i = 0; i < std::size(places); ++i) {
		const auto& [at, nameX] = places[i];
		GameObject& object = AddPart(root, fmt::format("area {}", i), at.x, at.y, 500);
		auto& node = object.Add<AreaNode>();
		node.area = int(i);
		node.face = AddSprite(object, "map/day", fmt::format("area_{}", i), 0, 0);
		object.Add<BoxCollider>().SetSize({140, 156, 0}, {0, -20, 0}); // with its name
		node.lamp = AddSprite(object, Look::shapes, "smoke", 0, -6, 2);
		node.lamp->scale = Vec2(2.4f);
		node.lamp->colour = {1, 0.8f, 0.42f, 0.55f};
		// On the isle, beside all roads.
		node.newMark = AddSprite(object, Look::common, "new", 46, 24, -5);
		Motion::Flash(*node.newMark, {1, 0.8f, 0.6f, 1});
		node.clearedMark = AddSprite(object, Look::common, "check_on", 46, 24, -5);
		node.lock = AddSprite(object, Look::common, "lock", 0, -6, -3);
		// The width of 36 holds only until Show has measured the name.
		node.tag = AddFrame(object, "row", {nameX, 78, 36, 36}, -3);
		node.tag->anchor = Anchor::Centre;
		node.name = AddLabel(object, "", nameX, 77, -4, {.size = Look::small, .width = 260});
		if (node.area == GameCatalogue::eventArea) AddLantern(screen, node);
		screen.nodes.push_back(node);
	}

	AddMessenger(screen);

	screen.plate = AddPart(root, "plate");
	// Without a size at first: ShowPlate measures the text and sets it before the plate is seen.
	screen.plateFrame = AddFrame(*screen.plate, "dialog", {});
	screen.plateFrame->anchor = Anchor::Centre;
	screen.plateTip = AddPlateTip(*screen.plate);
	screen.plateText =
		AddLabel(*screen.plate, "", 0, 0, -2, {.size = Look::small, .colour = Look::accent, .width = 560});
}
