/*
 * Reveals one drawn card: a ball of light climbs through the colours up to the card's rarity,
 * breaks, and gives way to the picture, its words and its stars. The same set of objects serves
 * for each card, so every reveal begins by clearing them and filling in the new card. Play does
 * this over time in two coroutines that run one after the other, while ShowAtOnce puts the parts
 * straight into their final state. Play's waits depend on the pace asked for, but high rarities
 * are slow at either pace.
 */
#include "game/cards/draw_reveal.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/ui/card_use.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/shake_effect.h"
#include "game/ui/effects/shards.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"

#include <cmath>
#include <fmt/format.h>
#include <numbers>

namespace {

constexpr Vec2 pictureBox{500, 360};
constexpr int rayCount = 14;
constexpr float rayAlpha = 0.34f, glowAlpha = 0.75f;
constexpr int rareFrom = 4; // these take their time, however many cards there are

std::string Describe(const Card& card) {
	if (UseOf(card) == CardUse::Fighting)
		return GameText::Format(
			"card_kind", {{"race", card.RacialTypeText()}, {"rarity", card.rarity}, {"cost", card.cost}});
	// Other cards tell how far their use has come, with the next step added only if there is one.
	const CardProgress use(card);
	return use.next.empty() ? use.stands : use.stands + " · " + use.next;
}

// Three waves a third of a turn apart, each between 0.24 and 1. A share of 0 gives red 1 and green
// and blue 0.43; a share of 1 gives the same again, so the circle of rays closes without a seam.
Colour Rainbow(float share) {
	constexpr float turn = 2 * std::numbers::pi_v<float>;
	const auto wave = [=](float shift) { return 0.62f + 0.38f * std::cos(turn * (share - shift)); };
	return {wave(0), wave(1 / 3.0f), wave(2 / 3.0f), 1};
}

} // namespace

void DrawReveal::Clear() {
	// Tweens go first, as one still running would overwrite the values set below.
	StopTweens(Object(), true);
	for (const Ref<Sprite>& part : {ball, picture}) part->SetEnabled(false);
	for (const Ref<GameObject>& part : {light, words, newMark}) part->SetActive(false);
	flash->colour.a = 0;
}

void DrawReveal::SetLight(int rarity) {
	const Colour colour = LightOfRarity(rarity);
	for (std::size_t i = 0; i < rays.size(); ++i) {
		rays[i]->colour = rarity >= highestRarity ? Rainbow(float(i) / float(rays.size())) : colour;
		// The alpha is set after the colour, since assigning a colour replaces the alpha too.
		rays[i]->colour.a = rayAlpha;
	}
	glow->colour = colour;
	glow->colour.a = glowAlpha;
	ball->colour = colour;
	// The light grows with the rarity, from 0.72 at 1 to 1.12 at 5.
	light->SetLocalScale(Vec3(0.62f + 0.1f * float(rarity)));
}

void DrawReveal::SetCard(const DrawnCard& drawn) {
	const Card& card = *drawn.card;
	// Without a texture the picture keeps what it showed before.
	if (const auto texture = TextureLoader::Get(fmt::format("monster_{}", card.id))) picture->Show(texture);
	// The size is measured at scale 1, so that the last card's scale doesn't enter into it. A
	// picture of 250 by 240 then gets the smaller of 2 and 1.5 and becomes 375 by 360.
	picture->scale = Vec2(1);
	const Vec2 size = picture->Size();
	picture->scale = Vec2(std::min(pictureBox.x / size.x, pictureBox.y / size.y));
	picture->OwnMaterial().amount = 0;
	name->SetText(card.Name());
	kind->SetText(Describe(card));
	constexpr float step = 44;
	for (int i = 0; i < int(stars.size()); ++i) {
		stars[i]->SetEnabled(i < card.rarity);
		GameObject& star = stars[i]->Object();
		// Centres the visible stars: with a rarity of 3 they stand at -44, 0 and 44.
		star.SetLocalPosition({step * (i - (card.rarity - 1) / 2.0f), star.LocalPosition().y, 0});
		star.SetLocalScale(Vec3(1));
	}
}

// The card is taken by value, so the coroutine has its own copy through all its waits.
Coroutine DrawReveal::Play(DrawnCard drawn, Pace pace) {
	Clear();
	SetCard(drawn);
	co_await Brighten(drawn.card->rarity, pace);
	co_await Open(drawn, pace);
}

Coroutine DrawReveal::Brighten(int rarity, Pace pace) {
	// Each card begins in the lowest light, so the ball doesn't give away its rarity at once. A
	// card of rarity 1 skips the loop.
	SetLight(1);
	light->SetActive(true);
	Motion::Spin(*light, 26);
	ball->SetEnabled(true);
	GameObject& object = ball->Object();
	object.SetLocalScale({0, 0, 1});
	Tween(object).Scale(Vec3(1), 0.25f).Ease(Ease::OutBack);
	player->PlaySound(SoundId::CardTurns);
	co_await Seconds(pace == Pace::Slow ? 0.6f : 0.25f);

	for (int step = 2; step <= rarity; ++step) {
		// At the brief pace a card of rarity 5 takes 0.25 s, then 0.1 s for each of steps 2 and 3
		// and 0.75 s for each of 4 and 5: 1.95 s in all.
		const bool slow = pace == Pace::Slow || step >= rareFrom;
		if (slow) {
			player->PlaySound(SoundId::LightGathers, 0.8f + 0.1f * float(step));
			ShakeEffect::Begin(object, 3 + 2 * float(step), 9, 0.5f);
			Tween(object).Scale(0.86f, 0.5f).Ease(Ease::InSine);
			// The bolts still have the colour of the step before; the new one comes with SetLight.
			PlayEffect("bolts", Object(), {0, 0, -29}, LightOfRarity(step - 1), 1.4f);
			co_await Seconds(0.5f);
		}
		SetLight(step);
		player->PlaySound(SoundId::StarAppears, 0.8f + 0.12f * float(step));
		ThrowSparks(Object(), {0, 0, -30}, 8 * step, 240 + 60 * float(step), LightOfRarity(step));
		object.SetLocalScale(Vec3(1.18f));
		Tween(object).Scale(Vec3(1), 0.2f).Ease(Ease::OutCubic);
		co_await Seconds(slow ? 0.25f : 0.1f);
	}
}

Coroutine DrawReveal::Open(DrawnCard drawn, Pace pace) {
	const int rarity = drawn.card->rarity;
	const bool slow = pace == Pace::Slow || rarity >= rareFrom;
	player->PlaySound(SoundId::LightBreaks);
	if (rarity >= highestRarity) player->PlaySound(SoundId::Evolution);
	auto& shards = AddPart(Object(), "shards", 0, 0, -25).Add<Shards>();
	// The shards are made from the ball, so it is hidden only after this.
	shards.Break(*ball);
	Destroy(shards.Object(), 1);
	ball->SetEnabled(false);
	ThrowSparks(Object(), {0, 0, -30}, 16 + 16 * rarity, 300 + 60 * float(rarity), LightOfRarity(rarity));
	PlayEffect("ring", Object(), {0, 0, -29}, LightOfRarity(rarity), 2.5f);
	// From 0.4 for a rarity of 1 up to full white for 5.
	flash->colour.a = 0.25f + 0.15f * float(rarity);
	Tween(flash->Object()).Fade(0, 0.35f);

	// First its outline, all white.
	GameObject& hero = picture->Object();
	picture->SetEnabled(true);
	picture->OwnMaterial().amount = 1;
	hero.SetLocalScale(Vec3(0.55f));
	Tween(hero).Scale(Vec3(1), 0.35f).Ease(Ease::OutBack);
	co_await Seconds(slow ? 0.45f : 0.2f);
	const auto colourIn = [this](float amount) { picture->OwnMaterial().amount = amount; };
	Tween(hero).Value(1, 0, 0.3f, colourIn);
	// The slow wait lasts as long as the colours take to come in; at the brief pace the words
	// appear halfway through.
	co_await Seconds(slow ? 0.3f : 0.15f);

	words->SetActive(true);
	// SetCard left the stars at full size for ShowAtOnce; here they shrink to nothing first and
	// pop up in turn.
	for (const Ref<Sprite>& star : stars) star->Object().SetLocalScale({0, 0, 1});
	for (int i = 0; i < rarity && i < int(stars.size()); ++i) {
		player->PlaySound(SoundId::StarAppears, 0.9f + 0.1f * float(i));
		Tween(stars[i]->Object()).Scale(Vec3(1), 0.2f).Ease(Ease::OutBack);
		co_await Seconds(slow ? 0.12f : 0.05f);
	}
	if (!drawn.isNew) co_return;
	player->PlaySound(SoundId::NewCard);
	newMark->SetActive(true);
	newMark->SetLocalScale(Vec3(2.4f));
	Tween(*newMark).Scale(Vec3(1), 0.18f).Ease(Ease::InCubic);
	co_await Seconds(0.2f);
}

// Play may have been stopped at any point, so nothing it left behind is relied on: the parts are
// cleared and then each one needed is set again.
void DrawReveal::ShowAtOnce(const DrawnCard& drawn) {
	Clear();
	SetCard(drawn);
	SetLight(drawn.card->rarity);
	light->SetActive(true);
	Motion::Spin(*light, 26);
	picture->SetEnabled(true);
	picture->Object().SetLocalScale(Vec3(1));
	words->SetActive(true);
	newMark->SetActive(drawn.isNew);
	newMark->SetLocalScale(Vec3(1));
}

DrawReveal& AddReveal(GameObject& parent, Vec2 middle, CardSequencePlayer& player) {
	GameObject& root = AddPart(parent, "reveal", middle.x, middle.y, -40);
	auto& reveal = root.Add<DrawReveal>();
	reveal.player = player;

	GameObject& light = AddPart(root, "light", 0, 0, 20);
	reveal.light = light;
	reveal.glow = AddSprite(light, Look::shapes, "dot", 0, 0, 1);
	reveal.glow->scale = Vec2(9);
	for (int i = 0; i < rayCount; ++i) {
		// Anchored at its lower end, each ray turns about the middle of the light; 14 of them
		// stand about 25.7 degrees apart.
		Sprite& ray = AddSprite(light, Look::shapes, "ray", 0, 0, 0, Anchor::Lower);
		ray.scale = Vec2(2.6f, 7);
		ray.OwnMaterial().shader = Shader::Additive;
		ray.Object().SetLocalAngles({0, 0, 360.0f / rayCount * float(i)});
		reveal.rays.push_back(ray);
	}
	reveal.ball = AddSprite(root, "draw", "orb", 0, 0, 0);
	// The star only fills the place until SetCard shows a monster. The anchor at the lower edge
	// lets pictures of any height stand on the same line, 180 below the middle.
	reveal.picture = AddSprite(root, Look::common, "star", 0, pictureBox.y / 2, -2, Anchor::Lower);
	// This shader goes with the material's amount, which Open takes from 1, all white, to 0.
	reveal.picture->OwnMaterial().shader = Shader::Flash;

	GameObject& words = AddPart(root, "words", 0, pictureBox.y / 2, -6);
	reveal.words = words;
	reveal.name = AddLabel(words, "", 0, 38, 0, {.size = Look::title + 8, .width = 600, .shadow = true});
	for (int i = 0; i < highestRarity; ++i)
		reveal.stars.push_back(AddSprite(words, Look::common, "star", 0, 88, 0));
	for (const Ref<Sprite>& star : reveal.stars) star->scale = Vec2(1.5f);
	reveal.kind = AddLabel(words, "", 0, 130, 0, {.size = Look::small + 2, .width = 600, .shadow = true});

	GameObject& mark = AddPart(root, "new", -190, -150, -8);
	mark.SetLocalAngles({0, 0, 12});
	AddSprite(mark, "draw", "ribbon", 0, 0).scale = Vec2(1.3f);
	AddLabel(mark, "draw_new", 0, -1, -1, {.size = Look::title, .shadow = true});
	reveal.newMark = mark;

	// The root stands at the middle of the reveal, so the offset is taken back to cover the whole
	// screen.
	reveal.flash = AddWhite(root, {-middle.x, -middle.y, screenSize.x, screenSize.y}, -60, {1, 1, 1, 0});
	// Comes last because it touches the parts made above.
	reveal.Clear();
	return reveal;
}
