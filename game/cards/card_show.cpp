/*
 * Plays the change of a card from CardWork's before to the focus card. Prepare sets the stage with
 * the old form, OnShown starts the coroutine Play, and at its brightest moment Change lets a
 * subclass swap the picture. Then the numbers count up, and their callback reaches Finish, which
 * brings the buttons. The field part moves from Show to Numbers to Over and decides what a touch
 * or the way back does. Timing runs on the root's own clock, which the sequence player speeds up.
 */
#include "game/cards/card_show.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/cards/card_work.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/net/game_server.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/letters.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/pop_effect.h"
#include "game/ui/effects/ribbon.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/texture_loader.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/item_revealer.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

constexpr Vec2 heroPlace{320, 322};
constexpr float heroHeight = 230, heroWidth = 360;
// gatherStep is shorter than gatherSeconds, so guests overlap in flight. Of five, the last sets
// off 1.12 s after the first and lands at 1.47 s, while the light begins to gather at 1.4 s.
constexpr float gatherSeconds = 0.35f, gatherStep = 0.28f, lightSeconds = 0.7f, breakSeconds = 0.5f;

CardWork& Work() { return GameServer::Player().Of<CardWork>(); }

} // namespace

bool CardShow::Prepare() {
	after = GameServer::Player().focusCard;
	if (!after || !Work().before) { // nothing has happened
		ScreenManager::ChangeScreen(ScreenId::CardList);
		return true;
	}
	ShowMonster(Work().before->id);
	numbers->Show(*Work().before, *after);
	numbers->onLevelUp = [this] {
		Burst(14, 260);
		// Level-ups can follow one another faster than a punch ends. Stopping the old tween and
		// going back to scale 1 keeps a half-finished punch from becoming the size that the next
		// one starts from.
		StopTweens(hero->Object());
		hero->Object().SetLocalScale(Vec3(1));
		Tween(hero->Object()).Punch(1.08f, 0.2f);
		Motion::LightUp(*hero, 0.04f, 0.04f, 0.2f, 0.6f);
	};

	AddGuests();
	return ScreenBase::Prepare();
}

void CardShow::AddGuests() {
	constexpr Vec2 ringReach{238, 118};
	guests = OrbitRing::Create(Object(), {heroPlace, 0}, ringReach);
	guests->speed = 70;
	// Both a touch on a guest and the call of Hit in Play come through here. The guest is released
	// from the ring first, so that the ring and the flight do not both move it.
	guests->onHit = [this](int index, GameObject& guest) {
		guests->Release(index);
		TakeIn(guest);
	};
	const auto& used = Work().used;
	for (int i = 0; i < int(used.size()); ++i) {
		GameObject& guest = CardIcon::CreateForMonster(used[i]->id, guests->Object()).Object();
		guest.Get<BoxCollider>()->SetSize({100, 100, 0}, {0, 0, -100}); // before what hurries the show
		guests->Join(guest, i, int(used.size()));
	}
}

void CardShow::TakeIn(GameObject& guest) {
	CardPace::PlaySound(SoundId::CardJoins);
	// The ring stands at heroPlace, so the local origin is the middle of the hero. With InCubic,
	// half of the time gives a share of 0.125: the guest has hardly moved and keeps 87.5% of its
	// size, then rushes in.
	const auto fly = [&guest, from = guest.LocalPosition(), size = guest.LocalScale().x](float share) {
		guest.SetLocalPosition(glm::mix(from, Vec3(0, 0, -10), share));
		guest.SetLocalScale(Vec3(size * (1 - share)));
	};
	Tween(guest).Value(0, 1, gatherSeconds, fly).Ease(Ease::InCubic).Then([this] {
		PlayEffect("flash", Object(), {heroPlace, -29}, Look::accent, 0.5f);
	});
	Trail::Follow(guest, {.width = 60, .colours = {Look::accent, {1, 0.4f, 0.2f, 0}}});
}

float CardShow::TransitionIn() {
	numbers->SlideIn();
	const float seconds = ScreenBase::TransitionIn();
	// Hidden after the base transition has run, so that nothing it does to the buttons can bring
	// them back before Finish.
	for (const Ref<SideButton>& button : {sideButton1, sideButton2}) button->SetActive(false); // at the end
	return seconds;
}

void CardShow::OnShown() {
	if (!after) return;
	hint->SetVisible(false);
	player->Begin();
	SoundManager::Bgm().FadeOut();
	show = StartCoroutine(Play());
}

void CardShow::OnLeave() {
	// Needed for whoever leaves before Finish: the clock goes back to its normal scale and the
	// music returns.
	player->End();
	SoundManager::Bgm().FadeIn();
}

void CardShow::ShowMonster(int id) {
	if (const auto texture = TextureLoader::Get(fmt::format("monster_{}", id))) hero->Show(texture);
	hero->OwnMaterial().shader = Shader::Flash;
	// The scale goes back to 1 before Size is read, so that the fit for the new form does not
	// build on that of the old one. A picture of 600 by 460 gets min(0.6, 0.5) = 0.5 and is shown
	// as 300 by 230. This is the sprite's scale; the tweens work on that of its object, and the
	// two do not disturb each other.
	hero->scale = Vec2(1);
	hero->scale = Vec2(std::min(heroWidth / hero->Size().x, heroHeight / hero->Size().y));
}

// One amount drives the flash on the hero and the glow behind it, so they stay in step. At 0.5 the
// glow is half opaque at scale 5.5; at 0 it cannot be seen.
void CardShow::SetFlash(float amount) {
	hero->OwnMaterial().amount = amount;
	glow->colour.a = amount;
	glow->scale = Vec2(4 + 3 * amount);
}

// With five guests it takes 0.6 + 5 * 0.28 + 0.7 + 0.5 = 3.2 s at normal speed, well within the 10
// s that Hurry may skip.
Coroutine CardShow::Play() {
	constexpr float greeting = 0.6f;
	co_await Seconds(greeting);
	for (int i = 0; i < guests->Count(); ++i) {
		guests->Hit(i);
		co_await Seconds(gatherStep);
	}
	CardPace::PlaySound(SoundId::LightGathers);
	const Vec3 place{heroPlace, -30};
	PlayEffect("gather", Object(), place, Look::accent, 1.6f);
	const auto brighten = [this](float amount) { SetFlash(amount); };
	Tween(glow->Object()).Value(0, 1, lightSeconds, brighten).Ease(Ease::InCubic);
	Tween(hero->Object()).Scale(Vec3(0.82f), lightSeconds).Ease(Ease::InCubic);
	co_await Seconds(lightSeconds);

	guests->Finish();
	// The hero is fully lit and shrunk to 0.82 now, which covers the swap of the picture. The new
	// headline comes after it, once the change can be seen.
	Change();
	headline->SetText(Headline());
	SpellOut(*headline);
	CardPace::PlaySound(SoundId::LightBreaks);
	Burst(60, 420);
	PlayEffect("ring", Object(), place, Look::accent, 2);
	Tween(glow->Object()).Value(1, 0, breakSeconds, brighten).Ease(Ease::OutCubic);
	Tween(hero->Object()).Scale(Vec3(1), breakSeconds).Ease(Ease::OutBack);
	co_await Seconds(breakSeconds);
	StartCounting();
}

void CardShow::StartCounting() {
	// Hurry may have asked for a skip of 10 s, more than the show had left. Setting it to 0 keeps
	// the rest from running into the counting, which has a Skip of its own.
	Time().Skip(0);
	part = Part::Numbers;
	hint->SetVisible(true);
	numbers->Play([this] { Finish(); });
}

// The way back ends the show, then the counting.
void CardShow::Hurry() {
	if (part == Part::Numbers) return numbers->Skip();
	constexpr float longest = 10;
	// show.id is set once OnShown has started the coroutine; until then the way back has nothing
	// to hurry.
	if (part == Part::Show && show.id) Time().Skip(longest);
}

void CardShow::OnTouch() {
	// During the show a touch is the business of the sequence player, which raises the speed while
	// the finger is down.
	if (part == Part::Numbers) Hurry();
}

void CardShow::Finish() {
	// From here on OnBack leaves the screen instead of hurrying.
	part = Part::Over;
	player->End();
	SoundManager::Bgm().FadeIn();
	TouchRouter::Rest();
	Celebrate();
	hint->SetVisible(false);
	// The touch box lies over the screen, so it has to give way before the buttons and the monster
	// can be touched.
	touch->Object().Get<BoxCollider>()->SetEnabled(false);
	for (const Ref<SideButton>& button : {sideButton1, sideButton2}) {
		button->SetActive(true);
		button->SlideIn();
	}
}

// Who has nothing more to learn gets a bow.
void CardShow::Celebrate() {
	const Card& before = *Work().before;
	const auto show = [&](const char* title, const char* text) {
		PopEffect::Show(Object(), PopEffect::Maximum, GameText::Get(title),
			GameText::Format(text, {{"name", after->Name()}}), after);
	};
	// The limit must have been crossed just now: a card that came with the most boosts gets no bow
	// for them again. Boosts go before levels, and one bow at most is shown. Levels count only for
	// the same monster, as an evolution brings another maxLevel.
	if (before.boosts < master::mostBoosts && after->boosts >= master::mostBoosts)
		show("max_boosts_title", "max_boosts_text");
	else if (before.id == after->id && before.Level() < before.maxLevel && after->Level() >= after->maxLevel)
		show("max_level_title", "max_level_text");
}

void CardShow::OnBack() {
	if (part != Part::Over) return Hurry();
	ScreenBase::OnBack();
}

void CardShow::OnSideButton1() { ScreenManager::ChangeScreen(ScreenId::CardList); }

void CardShow::Burst(int sparks, float speed) {
	ThrowSparks(Object(), {heroPlace.x, heroPlace.y, -30}, sparks, speed, Look::accent);
}

// After a merge

std::string PowerUpResultScreen::Headline() const {
	const Card& before = *Work().before;
	const int levels = after->Level() - before.Level();
	// Levels alone would not do: experience can grow within a level, and a merge may raise just
	// the boosts or the skill.
	if (after->Exp() == before.Exp() && after->boosts == before.boosts &&
		after->skillLevel == before.skillLevel)
		return GameText::Get("merge_in_vain");
	return levels > 0 ? GameText::FormatCount(levels, "merge_level_up") : GameText::Get("merge_done");
}

void PowerUpResultScreen::OnEnter() {
	PrefsStore::SetBool(seenKey, true);
	CardShow::OnEnter();
}

void PowerUpResultScreen::OnSideButton2() { ScreenManager::ChangeScreen(ScreenId::PowerUp); }

// After an evolution

bool EvolutionResultScreen::Prepare() {
	const bool ready = CardShow::Prepare();
	// The base returns true even when it has turned away, so both cards are checked again. This
	// headline stands until Play replaces it with Headline().
	if (after && Work().before)
		headline->SetText(GameText::Format("evolving", {{"name", Work().before->Name()}}));
	return ready;
}

void EvolutionResultScreen::Change() {
	CardPace::PlaySound(SoundId::Evolution);
	ShowMonster(after->id);
	PlayEffect("embers", Object(), {heroPlace, -30}, Look::accent, 1.6f);
}

std::string EvolutionResultScreen::Headline() const {
	return GameText::Format("evolved", {{"old", Work().before->Name()}, {"new", after->Name()}});
}

void EvolutionResultScreen::OnSideButton2() { ItemRevealer::ShowAt(after, hero->Object()); }

namespace {

// Both result screens share this stage and differ in title and second button. Smaller z is nearer:
// the glow at 4 lies behind the hero at 0, the touch box at -60 before both, and the colliders of
// the guests at -100 before that, so a guest can still be touched. The star merely fills the
// sprite until ShowMonster runs.
template <class Screen> void BuildShow(GameObject& root, const char* title, const char* next) {
	root.OwnTime(); // which runs ahead at a touch
	auto& screen = root.Add<Screen>();
	screen.titleKey = title;
	screen.backScreen = ScreenId::CardList;
	screen.isPassing = true;
	screen.usesSideButton1 = screen.usesSideButton2 = true;
	screen.sideKey1 = "show_to_box";
	screen.sideKey2 = next;
	screen.mainSideButton = 2;

	screen.glow = AddSprite(root, Look::shapes, "dot", heroPlace.x, heroPlace.y, 4);
	screen.glow->colour = Look::accent;
	screen.glow->colour.a = 0;
	screen.hero = AddSprite(root, Look::common, "star", heroPlace.x, heroPlace.y, 0);
	screen.headline = AddLabel(root, "", screenSize.x / 2, 458, -12,
		{.size = Look::title - 2, .colour = Look::accent, .shadow = true});
	screen.headline->fitScaleWidth = 600;
	screen.numbers = Prefab("cards/power_up").template Spawn<PowerUpResultPanel>(root, {15, -486, 0});
	screen.numbers->endX = 15;
	screen.hint = AddLabel(
		root, "touch_to_go_on", screenSize.x / 2, 806, -12, {.size = Look::small, .colour = Look::quiet});

	GameObject& touch = AddPart(root, "touch", 0, 175, -60);
	AddTouchBox(touch, {0, 0, screenSize.x, screenSize.y});
	screen.touch = touch.Add<TapButton>();
	screen.touch->onClick = [&screen] { screen.OnTouch(); };
	screen.player = touch.Add<CardSequencePlayer>();
	screen.player->touch = screen.touch;
}

} // namespace

void BuildPowerUpResultScreen(GameObject& root) {
	BuildShow<PowerUpResultScreen>(root, "screen_100009", "merge_again");
}

void BuildEvolutionResultScreen(GameObject& root) {
	BuildShow<EvolutionResultScreen>(root, "screen_100011", "card_details");
}
