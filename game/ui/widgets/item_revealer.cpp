/*
 * Shows one card in full size over the screen and takes it away again. The ItemRevealer functions
 * spawn the prefab that BuildItemReveal lays out, Setup fills it, and then OpenBetween, Reveal or
 * RevealSettled sets it moving. These ways all end in Settle, which does its work once and sets
 * `open`. Before that a touch only cuts the opening short; after it, Close may shrink the window
 * and destroy the view. Setup has to come first, since the later steps use the card and the
 * picture's place that it stores.
 */
#include "game/ui/widgets/item_revealer.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/leaf.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/page_flipper.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/texture_loader.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/team_panels.h"

#include <array>
#include <fmt/format.h>

namespace {

const Vec2 middle = screenSize / 2.0f;
constexpr Vec2 pictureBox{420, 330};
constexpr float bookMargin = 40, bookHeading = 44;
constexpr float openSeconds = 0.6f, closeSeconds = 0.2f;

// Design space counts y downwards, hence the sign. With no object it is the middle of the screen,
// so ShowAt without a placeholder lets the card grow on the spot.
Vec2 PlaceOf(const Ref<GameObject>& object) {
	if (!object) return middle;
	const Vec3 place = object->Position();
	return {place.x, -place.y};
}

ItemRevealView& Create(CardPtr card) {
	auto& view = Prefab("ui/reveal").Spawn<ItemRevealView>();
	ScreenManager::AttachToRoot(view);
	constexpr float beforeDialogs = -3700;
	if (DialogBuilder::IsOpen()) view.Object().Move({0, 0, beforeDialogs}); // it was asked for there
	view.Setup(std::move(card));
	return view;
}

} // namespace

void ItemRevealer::ShowAt(CardPtr card, Ref<GameObject> placeholder) {
	const auto sound = [] { SoundManager::Se().Play(SoundId::PanelOpens); };
	Create(std::move(card)).OpenBetween(PlaceOf(placeholder), middle, {.opening = sound});
}

void ItemRevealer::Show(CardPtr card, Ref<GameObject> egg, RevealSteps steps) {
	Create(std::move(card)).Reveal(egg, std::move(steps));
}

void ItemRevealer::ShowCard(CardPtr card, RevealSteps steps) {
	Create(std::move(card)).RevealSettled(std::move(steps));
}

void ItemRevealView::Setup(CardPtr shown) {
	card = std::move(shown);
	details->Show(card);
	// With no texture for this id, the prefab's own sprite stays.
	if (const auto texture = TextureLoader::Get(fmt::format("monster_{}", card->id))) picture->Show(texture);
	const Vec2 size = picture->Size();
	// The smaller ratio wins, so the picture fits the box both ways and keeps its proportions: a
	// size of 840 by 330 gives 0.5 and 1, hence a scale of 0.5.
	picture->scale = Vec2(std::min(pictureBox.x / size.x, pictureBox.y / size.y));
	bookName->SetText(card->Name());
	bookText->SetText(GameText::Get(card->text));
	// Has to follow SetText, as it measures the laid out text: 200 high, it gives 44 + 200 + 80 =
	// 324.
	bookFrame->size.y = bookHeading + bookText->Mesh().LocalBounds().size.y + 2 * bookMargin;
	bookButton->SetActive(false);
	picturePlace = picture->Object().LocalPosition();
	closeButton->SetActive(false);
	ShowBook(false);
}

// Share 0 is at `from` with no size, 1 at `place` in full size. From x 100 to x 320, a share of
// 0.5 stands at 210, half as large, over a half dark screen.
void ItemRevealView::SetOpen(float share, Vec2 from) {
	const Vec2 now = glm::mix(from, place, share);
	window->SetLocalPosition({now.x, -now.y, window->LocalPosition().z});
	window->SetLocalScale({share, share, 1});
	dim->colour.a = share;
}

// The board of a battle rests, and nothing below takes touches.
void ItemRevealView::Begin(RevealSteps others) {
	steps = std::move(others);
	if (steps.opening) steps.opening();
	ScreenManager::SetModal(true, ScreenManager::Modal::Details);
	ListenToBack();
}

// From its story it leads back to its numbers.
void ItemRevealView::ListenToBack() {
	// Holds a Ref and tests it, as the view may be gone when the handler is called. It is set anew
	// before the page turns, so that a further press is answered too; showsBook is false by then,
	// and that press closes.
	ScreenManager::SetBackHandler2([self = Ref(*this)] {
		if (!self) return;
		if (!self->showsBook) return self->Close();
		self->ListenToBack();
		self->TurnPage();
	});
}

void ItemRevealView::OpenBetween(Vec2 from, Vec2 to, RevealSteps others) {
	// Set before the tween, because SetOpen reads it as the goal.
	place = to;
	Begin(std::move(others));
	Tween(*window)
		.Value(0, 1, openSeconds, [this, from](float share) { SetOpen(share, from); })
		.Ease(Ease::OutExpo)
		.Then([this] { Settle(); });
}

// It stands, whether its opening was seen to the end or not.
void ItemRevealView::Settle() {
	// The end of the tween, the show, a touch and Close all lead here; whoever comes second finds
	// it done, so steps.opened runs once.
	if (std::exchange(open, true)) return;
	openSince = Time().Now();
	// The routine goes first, or it could start new tweens after the old ones are stopped.
	Stop(rise);
	StopTweens(*window, true);
	// A tween stopped halfway leaves window and picture anywhere in between, so their final state
	// is written out.
	SetOpen(1, place);
	picture->Object().SetLocalPosition(picturePlace);
	picture->Object().SetLocalScale(Vec3(1));
	glow->SetEnabled(false);
	details->SetActive(!showsBook);
	closeButton->SetActive(true);
	bookButton->SetActive(!card->text.empty() && !GameServer::TutorialActive());
	if (steps.opened) steps.opened();
	// Only BeginShow sets this; the rest undoes its fading of the music and brings the picture to
	// life.
	if (!isNew) return;
	SoundManager::Bgm().FadeIn();
	// The flash hangs on the root, not on the window, so its tween is stopped separately.
	StopTweens(flash->Object());
	Tween(flash->Object()).Fade(0, 0.5f);
	Motion::Sway(picture->Object(), {0, 8}, 1.4f);
}

void ItemRevealView::Close() {
	if (std::exchange(closing, true)) return;
	// Closed while still opening, it first jumps to its full size, so steps.opened comes before
	// steps.closing in this case too.
	Settle();
	if (steps.closing) steps.closing();
	SoundManager::Se().Play(SoundId::Back);
	ScreenManager::SetBackHandler2({});
	closeButton->SetActive(false);
	Tween(*window)
		.Value(1, 0, closeSeconds, [this](float share) { SetOpen(share, place); })
		.Ease(Ease::Linear)
		.Then([this] {
			// Lifted before steps.closed runs, so that something opened there can set it again and
			// keep it.
			ScreenManager::SetModal(false, ScreenManager::Modal::Details);
			TouchRouter::Rest(TouchRouter::doubleClick); // its button lies over the menu
			Destroy(Object());
			if (steps.closed) steps.closed();
		});
}

// One that was meant to end the show must not take away what it has led to.
void ItemRevealView::Touch() {
	// Counted from Settle: if it stood at 10.0 s, a touch at 10.3 does nothing and one at 10.5
	// closes.
	constexpr double moment = 0.4;
	if (!open) return Settle();
	if (Time().Now() - openSince >= moment) Close();
}

// After a battle a touch anywhere goes on, once there was time to see who has come.
void ItemRevealView::TouchPaper() {
	constexpr double toSee = 1.2;
	// For a card that isn't new, touches here never close: Settle ends the opening and later does
	// nothing.
	if (isNew && open && Time().Now() - openSince >= toSee) return Close();
	Settle();
}

void ItemRevealView::TurnPage() {
	// The book button stays active while the window shrinks, so `closing` has to be tested as
	// well.
	if (!open || closing) return;
	SoundManager::Se().Play(SoundId::CardTurns);
	ShowBook(!showsBook);
	Leaf::TurnAround(*picture, 0.45f);
}

// What the book says of the monster, in place of its numbers.
void ItemRevealView::ShowBook(bool on) {
	showsBook = on;
	pages->Show(on, open);
	bookButton->SetLabel(GameText::Get(on ? "card_numbers" : "card_book"));
}

// The show for a new card

void ItemRevealView::BeginShow(RevealSteps others) {
	Begin(std::move(others));
	isNew = true;
	SoundManager::Bgm().FadeOut();
	// The window doesn't grow in a show; it is at full size from the start, and only the picture
	// moves.
	SetOpen(1, place);
	details->SetActive(false);
	glow->SetEnabled(true);
	risesFrom = picturePlace - Vec3(0, 420, 0);
}

void ItemRevealView::Reveal(Ref<GameObject> egg, RevealSteps others) {
	BeginShow(std::move(others));
	if (egg) {
		const Vec2 from = PlaceOf(egg) - middle;
		// The window stands in the middle at scale 1, so the distance from there is a place within
		// it: an egg 100 to the right and 50 below gives x 100, y -50.
		risesFrom = {from.x, -from.y, picturePlace.z};
	}
	rise = StartCoroutine(PlayRise());
}

void ItemRevealView::RevealSettled(RevealSteps others) {
	BeginShow(std::move(others));
	rise = StartCoroutine(PlaySettled());
}

// From its egg, 0, to where it stands, 1.
void ItemRevealView::Lift(float share) {
	GameObject& hero = picture->Object();
	hero.SetLocalPosition(glm::mix(risesFrom, picturePlace, share));
	hero.SetLocalScale(Vec3(glm::mix(0.15f, 1.0f, share)));
	glow->colour.a = share;
	// The glow narrows as it brightens: 7 and unseen at share 0, 5 and half seen at 0.5, 3 and
	// full at 1.
	glow->scale = Vec2(3 + 4 * (1 - share));
}

Coroutine ItemRevealView::PlayRise() {
	constexpr float seconds = 0.5f;
	SoundManager::Se().Play(SoundId::RewardShows);
	Lift(0);
	// The rarer, the more goes with it.
	constexpr std::array<const char*, 3> company{"embers", "orbit", "fountain"};
	// Rarity 1 gets none, 2 the embers, 3 the orbit as well, 4 and above all three.
	for (int i = 0; i < int(company.size()) && card->rarity >= i + 2; ++i)
		PlayEffect(company[i], Object(), {middle + Vec2(0, -200), -20}, KindTint(card->racialType), 1.4f);
	const auto lift = [this](float share) { Lift(share); };
	Tween(picture->Object()).Value(0, 1, seconds, lift).Ease(Ease::OutCircle);
	// As long as the tween, so that the bobbing in Float takes over at share 1, where the rise
	// ended.
	co_await Seconds(seconds);
	co_await Float(0.6f);
}

Coroutine ItemRevealView::PlaySettled() {
	Lift(1);
	co_await Float(1.2f);
}

// It bobs in its light, until a flash brings its numbers.
Coroutine ItemRevealView::Float(float seconds) {
	constexpr float sinks = 0.04f, bobSeconds = 0.5f, flashSeconds = 0.3f;
	SoundManager::Se().Play(SoundId::ResultOpens);
	Burst(20 + 20 * card->rarity, 340);
	const auto bob = [this](float share) { Lift(share); };
	// Bobs 4 percent of the way back to where it came from, until Settle puts it in its exact
	// place.
	Tween(picture->Object()).Value(1, 1 - sinks, bobSeconds, bob).Repeat(Repeat::BackAndForth);
	co_await Seconds(seconds);
	// Settle comes when the white is at its strongest; the numbers appear behind it, and Settle
	// fades it out.
	Tween(flash->Object()).Fade(0.8f, flashSeconds).Ease(Ease::Linear);
	co_await Seconds(flashSeconds);
	Settle();
}

void ItemRevealView::Burst(int sparks, float speed) {
	ThrowSparks(*window, {0, -250, -30}, sparks, speed, Look::accent);
}

void BuildItemReveal(GameObject& root) {
	root.SetLayer(Layer::Interface);
	auto& view = root.Add<ItemRevealView>();
	view.dim = AddWhite(root, {0, 0, screenSize.x, screenSize.y}, 60, {0.15f, 0.14f, 0.27f, 0});
	view.dim->Object().Add<BoxCollider>();
	auto& around = view.dim->Object().Add<TapButton>();
	around.needsStillFinger = true;
	around.onClick = [&view] { view.Touch(); };

	// Everything counts from the middle, from where the window grows.
	GameObject& window = AddPart(root, "window", middle.x, middle.y);
	view.window = window;
	view.glow = AddSprite(window, Look::shapes, "dot", 0, -250, 20);
	view.glow->colour = Look::accent;
	view.glow->SetEnabled(false);
	view.flash = AddWhite(root, {0, 0, screenSize.x, screenSize.y}, -60, {1, 1, 1, 0});
	view.picture = AddSprite(window, Look::common, "star", 0, -80, 10);
	// Anchored at its foot, it keeps standing on the same line whatever scale Setup gives it.
	view.picture->anchor = Anchor::Lower;
	view.details = Prefab("ui/card_detail").Spawn<CardDetailPanel>(window, {-305, 60, 0});

	// Whoever follows the lines with a finger goes on reading.
	GameObject& paper = AddPart(window, "paper", 0, 0, 2);
	AddTouchBox(paper, {-305, -60, 610, 420});
	paper.Add<TapButton>().onClick = [&view] { view.TouchPaper(); };

	GameObject& book = AddPart(window, "book", -305, -60);
	view.pages = window.Add<PageFlipper>();
	view.pages->Add(view.details->Object());
	view.pages->Add(book);
	view.bookFrame = AddFrame(book, "panel", {0, 0, 610, 420});
	view.bookName = AddLabel(book, "", bookMargin, bookMargin, -2,
		{.size = Look::title - 4, .anchor = Anchor::UpperLeft, .width = 530});
	// 530 is the frame's 610 less a margin of 40 on both sides.
	view.bookText = AddLabel(book, "", bookMargin, bookMargin + bookHeading, -2,
		{.anchor = Anchor::UpperLeft, .width = 530, .wraps = true});
	view.bookButton =
		AddButton(window, "", {-290, 380, 280, 64}, -4, ButtonStyle::Quiet, [&view] { view.TurnPage(); });
	// Goes through Touch rather than Close, so the short wait after opening holds for the button
	// too.
	view.closeButton = AddButton(
		window, "button_close", {10, 380, 280, 64}, -4, ButtonStyle::Main, [&view] { view.Touch(); });
}
