/*
 * Checks the building blocks of the interface on a fresh stage by what can be measured: sizes,
 * positions, texts and colours. A test puts a widget under root or takes one from the header,
 * changes its data or touches it, lets time run where something moves and reads the result. The
 * header tests change the player's record and then raise the refresh notice, which makes the
 * header take up the new values.
 */
#include "engine/texture.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/prefs_store.h"
#include "game/core/server_clock.h"
#include "game/net/game_server.h"
#include "game/ui/effects/screen_capture.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/placing.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/dim_text_button.h"
#include "game/ui/widgets/drag_scroller.h"
#include "game/ui/widgets/orbit_ring.h"
#include "game/ui/widgets/percent_gauge.h"
#include "game/ui/widgets/recycling_grid_list.h"
#include "game/ui/widgets/scroll_indicator.h"
#include "game/ui/widgets/slide_panel.h"
#include "game/ui/widgets/status_header.h"
#include "game/ui/widgets/tint_button.h"
#include "platform/image.h"
#include "tests/ui/ui_stage.h"

#include <gmock/gmock.h>

namespace {

class Widgets : public testing::Test {
protected:
	UiStage stage;
	// Must stay below stage, which puts up the interface that this refers to.
	GameObject& root = *UiCamera::RootTransform();
};

} // namespace

TEST_F(Widgets, LabelsKeepTheirTextInItsPlace) {
	TextLabel& label = AddLabel(root, "", 0, 0, 0, {.width = 200});
	const auto width = [&] { return label.Mesh().WorldBounds().size.x; };
	label.SetText("short");
	EXPECT_EQ(label.Mesh().text, "short");
	label.SetText("Bartholomew the Unreasonably Long");
	EXPECT_TRUE(label.Mesh().text.ends_with("…"));
	EXPECT_LE(width(), 200);

	label.ellipsis = false;
	label.wordWrap = true;
	label.SetText("one <color=#ff0000ff>two three</color> four five six seven\nlast");
	EXPECT_EQ(label.LineCount(), 3);
	EXPECT_NE(label.Mesh().text.find("<color=#ff0000ff>"), std::string::npos);
	EXPECT_LE(width(), 200);
	// Just wide enough for "attack 1.", yet the line must not break inside 1.5, so the whole
	// number moves down.
	label.maxWidth = label.MeasureWidth("attack 1.") + 1;
	label.SetText("attack 1.5 seconds");
	EXPECT_EQ(label.Mesh().text, "attack \n1.5 \nseconds");

	label.autoFit = false;
	label.fitScaleWidth = 50;
	label.SetText("much wider than fifty");
	EXPECT_NEAR(width(), 50, 0.5f);
}

TEST_F(Widgets, ThingsStandInARowAsWideAsTheyAre) {
	std::vector<Renderer*> row;
	for (const float width : {10, 99, 30}) row.push_back(&AddWhite(root, {500, 5, width, 8}, 0, Look::text));
	row[1]->Object().SetActive(false);
	row[2]->Object().SetLocalScale(row[2]->Object().LocalScale() * Vec3(2, 1, 1));
	// The hidden 99 doesn't count and the third is doubled to 60, so the row is 10 + 4 + 60 = 74
	// wide. Placed at 100 it begins at 100, at 100 - 37 = 63 or at 100 - 74 = 26. The hidden one
	// stays at 500.
	const struct {
		Anchor anchor;
		float left;
	} cases[] = {{Anchor::Left, 100}, {Anchor::Centre, 63}, {Anchor::Right, 26}};
	for (const auto& [anchor, left] : cases) {
		EXPECT_FLOAT_EQ(PlaceInRow(row, 100, 4, anchor), 74);
		const auto edge = [&](int thing) {
			const Bounds bounds = row[thing]->WorldBounds();
			return bounds.centre.x - bounds.size.x / 2 - root.Position().x;
		};
		EXPECT_NEAR(edge(0), left, 1e-3f);
		EXPECT_NEAR(edge(2), left + 14, 1e-3f);
		EXPECT_NEAR(edge(1), 500, 1e-3f);
	}

	const std::vector<RowText> texts{{"HP", {.size = 20}}, {"1,234", {.size = 40}}};
	const auto labels = AddLabelRow(root, texts, {100, 200, 300, 50}, 0, 6, Anchor::Right);
	const Bounds first = labels[0]->Mesh().WorldBounds(), last = labels[1]->Mesh().WorldBounds();
	EXPECT_NEAR(last.centre.x + last.size.x / 2 - root.Position().x, 400, 0.1f);
	EXPECT_NEAR(last.centre.x - last.size.x / 2 - first.centre.x - first.size.x / 2, 6, 0.1f);
}

TEST_F(Widgets, VerticalScrollersSpringBackIntoTheirBounds) {
	GameObject& content = GameObject::Create("content");
	const auto y = [&] { return content.LocalPosition().y; };
	DragScroller scroller;
	scroller.Init(content, 1000, 400, {});

	scroller.BeginDrag({100, 300});
	scroller.Drag({180, 301}); // sideways, and less than it takes
	EXPECT_FALSE(scroller.Moved());
	scroller.Drag({100, 250});
	EXPECT_TRUE(scroller.Moved());
	// The whole way from 300 to 250, including the part it took to count as a drag.
	EXPECT_EQ(y(), 50);
	scroller.EndDrag();
	for (int i = 0; i < 200; ++i) scroller.Update();
	EXPECT_FALSE(scroller.IsMoving());
	EXPECT_GT(y(), 200); // it ran on

	content.SetLocalPosition({0, -10, 0});
	scroller.Stop();
	scroller.SetMoving(true);
	// A distance of 10 shrinks to 3 and then ends exactly on the bound, rather than coming ever
	// nearer to it.
	for (const float expected : {-3, 0}) {
		scroller.Update();
		EXPECT_EQ(y(), expected);
	}
	content.SetLocalPosition({0, 900, 0});
	scroller.SettleInBounds();
	// The content is 1000 high and 400 of it is seen, so 600 is as far as it goes.
	EXPECT_EQ(y(), 600);
}

TEST_F(Widgets, PagedScrollersStandExactlyOnAPage) {
	GameObject& content = GameObject::Create("content");
	PagedDragScroller scroller;
	scroller.Init(content, 1920, 640, {});
	scroller.BeginDrag({500, 300});
	scroller.Drag({200, 300});
	EXPECT_EQ(content.LocalPosition().x, -300);
	scroller.EndDrag();
	// Step is told where the page stands. The limit of 100 keeps a scroller that doesn't settle
	// from hanging the test.
	for (int i = 0; i < 100 && scroller.IsMoving(); ++i) scroller.Step(-640);
	EXPECT_FALSE(scroller.IsMoving());
	EXPECT_EQ(content.LocalPosition().x, -640);
}

TEST_F(Widgets, ListsShowAnyNumberOfEntriesWithAFewObjects) {
	Prefab::Register("test/item", [](GameObject& item) {
		item.Add<BoxCollider>().SetSize({120, 150, 0}, {60, -75, 0});
		item.Add<TapButton>();
	});
	RecyclingGridList& list = RecyclingGridList::Create(root);
	std::vector<int> tapped;
	int bound = 0;
	const auto bind = [&](GameObject& item, int index) {
		++bound;
		item.Get<TapButton>()->onClick = [&tapped, index] { tapped.push_back(index); };
	};
	list.Build({501, bind}, "test/item", 5);
	// 501 entries in rows of five make 101 rows, of which the pool holds seven. Object 7 is in row
	// 1, column 2: 2 * 122.5 = 245 across and 152 down.
	EXPECT_EQ(list.Pool().size(), 35u);
	EXPECT_EQ(list.Pool()[7]->LocalPosition(), Vec3(245, -152, 0));

	// The list starts at (15, 210); a touch that trembles still taps, one that drags scrolls.
	const auto touch = [&](Vec2 from, Vec2 to) {
		stage.Press(from);
		stage.Run(0.1f);
		stage.Drag(to);
		stage.Run(0.1f);
		stage.Release(to);
		stage.Run(2);
	};
	touch({75, 285}, {75, 280});
	EXPECT_THAT(tapped, testing::ElementsAre(0));
	touch({40, 285}, {110, 285}); // nor does one that wipes over it
	touch({75, 600}, {75, 300});
	EXPECT_EQ(tapped.size(), 1u);
	EXPECT_GT(list.Position(), 250);

	bound = 0;
	list.ResetScroll(1e6f);
	EXPECT_FLOAT_EQ(list.Position(), 101 * 152 - 550);
	// The jump skips many rows, and those must not be bound on the way.
	EXPECT_LE(bound, 2 * 35);
	// The view ends at 210 + 550 = 760 and the last row takes 152 of it, from 608 on. Entry 500
	// stands there alone, in the first column.
	stage.Tap({75, 700});
	EXPECT_EQ(tapped.back(), 500);

	const auto kept = list.DetachItems();
	RecyclingGridList& next = RecyclingGridList::Create(root);
	// The objects are bound anew for the next list. It has three entries, so the fourth object is
	// kept but hidden.
	next.Build({3, bind}, "test/item", 5, 0, kept);
	EXPECT_EQ(next.Pool(), kept);
	EXPECT_FALSE(next.Pool()[3]->IsActive());
}

TEST_F(Widgets, CutTheLastRowInViewWhenThereAreMore) {
	constexpr float height = 5 * 106; // five rows and their gaps
	const auto seenOfTheFifth = [&](int count) {
		RecyclingGridList& list = RecyclingGridList::Create(root);
		list.viewRect.height = height;
		list.Build({count, [](GameObject&, int) {}}, "ui/row", 1);
		return height + list.Pool()[4]->LocalPosition().y;
	};
	// Here the fifth row starts at -424 and 106 of it is in view. With a sixth below, the rows
	// stand about 115 apart, so the fifth starts near -460 and about 70 is left in view.
	EXPECT_EQ(seenOfTheFifth(5), 106);
	EXPECT_NEAR(seenOfTheFifth(6), 70, 20);
}

TEST_F(Widgets, ScrollWithTheWheel) {
	RecyclingGridList& list = RecyclingGridList::Create(root);
	list.Build({100, [](GameObject&, int) {}}, "ui/row", 1);
	stage.engine.input.wheel.Raise({300, 400}, -1);
	stage.Run(2);
	const float position = list.Position();
	EXPECT_NEAR(position, 100, 30);                // about a row
	stage.engine.input.wheel.Raise({300, 40}, -1); // not over the list
	stage.Run(1);
	EXPECT_EQ(list.Position(), position);
}

TEST_F(Widgets, CardIconsForgetTheCardBefore) {
	CardIcon& icon = CardIcon::Spawn(std::make_shared<Card>(1), root);
	icon.SetDarkened(true);
	icon.SetBadge(2);
	icon.SetOverlay(true, Look::good);
	icon.SetCard(std::make_shared<Card>(2));
	EXPECT_EQ(icon.frame->colour, Colour(1));
	EXPECT_FALSE(icon.overlay->IsEnabled() || icon.badge->IsEnabled());

	icon.SetOverlay(true, Look::good);
	// An empty icon shows nothing and has nothing to call on a click, so no part of the earlier
	// card may stay on.
	icon.SetCard(nullptr);
	for (const Renderer* part : icon.Object().GetInTree<Renderer>()) EXPECT_FALSE(part->IsEnabled());
	EXPECT_FALSE(icon.onClick);
}

TEST_F(Widgets, CardIconsSqueezePicturesIntoTheirSquare) {
	CardIcon& icon = CardIcon::Spawn(std::make_shared<Card>(1), root);
	const auto wide = std::make_shared<Texture>(Image{4, 2, std::vector<std::uint8_t>(4 * 2 * 4)});
	icon.SetPicture(wide, false);
	EXPECT_EQ(icon.picture->Size(), Vec2(100));
	icon.SetPicture(wide, true);
	EXPECT_EQ(icon.picture->Size(), Vec2(100, 50));
}

TEST_F(Widgets, CardIconsTellHowLongTheirCardStays) {
	CardIcon& icon = CardIcon::Spawn(std::make_shared<Card>(1), root);
	const auto told = [&] { return icon.Object().GetInTree<TextLabel>().front()->Mesh().text; };
	const int now = Common::GetServerUnixTime();
	icon.CountDownTo(now + 2 * 3600 + 1);
	EXPECT_EQ(told(), "2 h");
	// 7201 - 3602 = 3599 seconds are left, and whole minutes are told, rounded down: 59.
	ServerClock::Instance().Set(now + 3600 + 2);
	stage.Run(1.1f);
	EXPECT_EQ(told(), "59 min");
	ServerClock::Instance().Set(now + 3 * 3600);
	stage.Run(1.1f);
	EXPECT_EQ(told(), "");
	icon.CountDownTo(now + 4 * 3600);
	icon.SetCard(std::make_shared<Card>(2));
	EXPECT_EQ(told(), "");
}

TEST_F(Widgets, PanelsSlideAndGaugesFill) {
	auto& panel = AddPart(root, "panel").Add<SlidePanel>();
	panel.startX = -300;
	panel.endX = 20;
	int done = 0;
	panel.SlideIn(0.5f, 0, 0, 0, [&] { ++done; });
	stage.Run(0.4f);
	EXPECT_EQ(panel.Object().LocalPosition().x, -300);
	// Comes before the delay of 0.5 s is over and calls the slide off: at 0.8 s the panel is still
	// outside, and done is 10 and not 11.
	panel.Hide([&] { done += 10; });
	stage.Run(0.4f);
	EXPECT_EQ(panel.Object().LocalPosition().x, -300);
	EXPECT_EQ(done, 10);
}

TEST_F(Widgets, TheHeaderCountsWhatIsGained) {
	const auto shows = [&](const char* text) {
		const auto labels = UiCamera::Instance()->header->GetInTree<TextLabel>();
		return std::ranges::count(labels, text, &TextLabel::Text);
	};
	int& coins = GameServer::Player().profile->user.coins;
	coins -= 100;
	GameServer::RaiseRefreshNotice();
	coins += 100; // in a battle, where the header isn't in view
	GameServer::RaiseRefreshNotice();
	EXPECT_EQ(shows("+100"), 0);

	UiCamera::OpenBoth();
	stage.Run(0.5f);
	coins += 500;
	// At 0.15 s and 0.3 s the number is still on its way, so neither the old nor the new one
	// shows. The second notice must not begin the count again, or the total might not stand at 0.6
	// s, nor add another +500.
	for (int answer = 0; answer < 2; ++answer) { // the second one says nothing new
		GameServer::RaiseRefreshNotice();
		stage.Run(0.15f);
		EXPECT_EQ(shows("12,345,678") + shows("12,346,178"), 0);
		EXPECT_EQ(shows("+500"), 1);
	}
	stage.Run(0.3f);
	EXPECT_EQ(shows("12,346,178"), 1);
}

TEST_F(Widgets, TheMenuCountsNewCardsUntilTheBoxIsOpened) {
	CardCollection& box = GameServer::Player().profile->cards;
	const NumberPlate& plate = *UiCamera::Instance()->statusHeader->numbers[0];
	for (const int uid : {2, 3, 4}) {
		box.cards[uid] = std::make_shared<Card>(uid);
		box.cards[uid]->acquiredTime = Common::GetServerUnixTime();
	}
	box.cards[4]->acquiredTime += 9999; // by a clock that was ahead
	GameServer::RaiseRefreshNotice();
	EXPECT_FALSE(plate.Object().IsActive()) << "what he had before he logged in here";
	// Cards later than this moment count. 2 and 3 do, but 4 lies ahead of the server's clock,
	// which leaves two.
	PrefsStore::SetInt("box_opened", 1);
	GameServer::RaiseRefreshNotice();
	EXPECT_TRUE(plate.Object().IsActive());
	EXPECT_EQ(plate.label->Text(), "2");
	EventHub::battleLoading.Raise();
	EXPECT_TRUE(StatusHeader::IsNew(*box.cards[2])) << "as the menu counts it";
	// Two marks are kept: this one empties the number in the menu, but a card stays new until the
	// next battle is loaded.
	StatusHeader::MarkCardsSeen();
	EXPECT_FALSE(plate.Object().IsActive());
	EXPECT_TRUE(StatusHeader::IsNew(*box.cards[2]));
	EventHub::battleLoading.Raise();
	EXPECT_FALSE(StatusHeader::IsNew(*box.cards[2])) << "he has been on a floor since";

	for (const char* seen : {"box_opened", "last_battle"}) // by a clock that was ahead
		PrefsStore::SetInt(seen, Common::GetServerUnixTime() + 9999);
	GameServer::RaiseRefreshNotice();
	EXPECT_FALSE(StatusHeader::IsNew(*box.cards[2]));
	ServerClock::Instance().Set(Common::GetServerUnixTime() + 60);
	// Got 60 seconds later, still long before the 9999 that were stored. It counts as new because
	// those marks no longer hold it back.
	box.cards[2]->acquiredTime = Common::GetServerUnixTime();
	EXPECT_TRUE(StatusHeader::IsNew(*box.cards[2]));
	GameServer::RaiseRefreshNotice();
	EXPECT_EQ(plate.label->Text(), "1");
}

TEST_F(Widgets, TheHeaderCutsNamesBetweenWords) {
	StatusBar& bar = *UiCamera::GetStatusBar();
	bar.SetPlayerName("Marie-Luise the Brave");
	EXPECT_EQ(bar.nameLabel->Text(), "Marie-Luise the…");
}

TEST_F(Widgets, TheStaminaOfANewLevelWaitsForIt) {
	PlayerState& player = GameServer::Player();
	player.profile->user.staminaTime = Common::GetServerUnixTime();
	player.RememberBefore();
	// A copy, so that the record of before keeps level 12 and 45/62, which the header goes on
	// showing until SetLevel tells it of a higher level.
	player.profile = std::make_shared<OwnPlayerRecord>(*player.profile);
	player.profile->level = 14;
	player.profile->user.stamina = player.profile->user.staminaMax = 64;
	GameServer::RaiseRefreshNotice();
	StatusBar& bar = *UiCamera::GetStatusBar();
	bar.SetLevel(12);
	EXPECT_EQ(bar.staminaText->Text(), "45/62");
	bar.SetLevel(13);
	EXPECT_EQ(bar.staminaText->Text(), "63/63") << "each level on the way fills it";
	bar.SetLevel(14);
	EXPECT_EQ(bar.staminaText->Text(), "64/64");
}

TEST_F(Widgets, StaminaCountsToWhatIsLeft) {
	const TextLabel& text = *UiCamera::GetStatusBar()->staminaText;
	GameJSON::UserRecord& user = GameServer::Player().profile->user;
	user.staminaTime = Common::GetServerUnixTime();
	const auto change = [&](int stamina) {
		user.stamina = stamina;
		GameServer::RaiseRefreshNotice();
		stage.Run(0.1f);
	};
	change(45);
	stage.Run(0.5f);
	change(5);
	// A loss is counted down: it takes longer than 0.1 s but is done by 0.5 s. The gain to 80
	// below stands within 0.1 s.
	EXPECT_NE(text.Text(), "5/62");
	stage.Run(0.4f);
	EXPECT_EQ(text.Text(), "5/62");
	change(80); // a present goes beyond the maximum
	EXPECT_EQ(text.Text(), "80/62");
}

TEST_F(Widgets, ThingsOnARingAreHitOnce) {
	OrbitRing& ring = OrbitRing::Create(root, {320, 480, 0}, {200, 100});
	std::vector<int> hits;
	ring.onHit = [&](int index, GameObject&) { hits.push_back(index); };
	for (int i = 0; i < 3; ++i)
		ring.Join(AddWhite(ring.Object(), {0, 0, 60, 60}, 0, Colour(1)).Object(), i, 3);
	stage.Run(1);
	// The first tap hits 1. The second tap and the call of Hit find it spent, while 2 can still be
	// hit by a call alone.
	for (int touch = 0; touch < 2; ++touch) stage.Tap(ring.ItemAt(1));
	ring.Hit(1);
	ring.Hit(2);
	EXPECT_THAT(hits, testing::ElementsAre(1, 2));
}

TEST_F(Widgets, APageKeepsItsScrollBarInSight) {
	GameObject& area = AddPart(root, "area");
	area.Add<BoxCollider>().SetSize({200, 400, 1});
	ScrollIndicator& bar = ScrollIndicator::Create(area, 1600, true);
	// 400 of 1600 are in view, so the thumb takes a quarter of 400. At the far end, 1600 - 400 =
	// 1200, it stands 400 - 100 = 300 down.
	EXPECT_EQ(bar.thumb->size.y, 100);
	bar.Follow(1200);
	stage.Run(1);
	EXPECT_EQ(bar.thumb->colour.a, 1);
	EXPECT_NEAR(bar.thumb->Object().LocalPosition().y, -300, 3);
	bar.Follow(-360); // pulled past its top
	EXPECT_EQ(bar.thumb->size.y, 12);
	// 300 fits into 400, so there is nothing to scroll and the bar stays unseen.
	EXPECT_EQ(ScrollIndicator::Create(area, 300, true).thumb->colour.a, 0);
}

TEST_F(Widgets, DarkenUnderTheFinger) {
	GameObject& row = AddPart(root, "row", 100, 400);
	Sprite& face = AddFrame(row, "row", {0, 0, 200, 80});
	AddTouchBox(row, {0, 0, 200, 80});
	int clicks = 0;
	row.Add<TintButton>().onClick = [&] { ++clicks; };
	stage.Run(0.1f);
	stage.Press({150, 430});
	stage.Run(0.1f);
	EXPECT_LT(face.colour.r, 0.8f);
	stage.Release({150, 430});
	stage.Run(0.1f);
	EXPECT_EQ(face.colour, Colour(1));
	EXPECT_EQ(clicks, 1);
}

TEST_F(Widgets, TextsAreThereAgainWhenTheFingerIsLifted) {
	GameObject& place = AddPart(root, "way", 100, 400);
	AddTouchBox(place, {0, 0, 200, 80});
	auto& way = place.Add<DimTextButton>();
	way.label = AddLabel(place, "back", 0, 40, 0);
	stage.Run(0.1f);
	stage.Press({150, 430});
	stage.Run(0.1f);
	EXPECT_EQ(way.label->Mesh().colour.a, 0.5f);
	stage.Release({150, 430});
	stage.Run(0.1f);
	EXPECT_EQ(way.label->Mesh().colour.a, 1);
}

TEST(StillPicture, CoversWhatChangesBehindIt) {
	// The picture is judged by its pixels, so this stage has to draw.
	UiStage stage(Display::Offscreen);
	Sprite& wall = AddWhite(*UiCamera::RootTransform(), {0, 0, 640, 960}, -3500, {1, 0, 0, 1});
	stage.Run(0.1f);
	const auto red = [&] {
		const auto picture = DecodeImage(stage.engine.Screenshot());
		return picture->pixels[(picture->height / 2 * picture->width + picture->width / 2) * 4];
	};
	FreezeScreen(0.5f);
	// Behind the frozen picture the wall is already blue. Halfway through the 0.5 s the picture
	// has half faded, so about 128 of the red is left, and after 0.75 s it is gone.
	wall.colour = {0, 0, 1, 1};
	EXPECT_EQ(red(), 255);
	stage.Run(0.25f);
	EXPECT_NEAR(red(), 128, 40);
	stage.Run(0.5f);
	EXPECT_EQ(red(), 0);
}
