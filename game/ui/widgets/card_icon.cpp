/*
 * Shows the face and frame of a card or a bare monster, with a badge, overlay, replacement picture
 * and countdown on top. The static makers spawn the prefab and fill it through SetCard,
 * SetMonsterId or Clear. Showing another monster resets these additions, so they have to be set
 * afterwards. A tap on a card goes through ShowDetails to one callback that all icons share.
 */
#include "game/ui/widgets/card_icon.h"

#include "engine/engine.h"
#include "engine/texture.h"
#include "engine/tween.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr float pictureSide = 100;

// Pictures lie a hundred to an atlas, the special ones in the last.
int AtlasOf(int monster) { return monster >= 5000 ? 6 : std::max(0, (monster - 1) / 100); }

} // namespace

CardIcon& CardIcon::Create(Ref<GameObject> parent) {
	// Made at the first call and shared by all icons after that.
	static const Prefab prefab = "ui/card_icon";
	return parent ? prefab.Spawn<CardIcon>(*parent) : prefab.Spawn<CardIcon>();
}

CardIcon& CardIcon::CreateEmpty(Ref<GameObject> parent) {
	CardIcon& icon = Create(parent);
	icon.Clear();
	return icon;
}

CardIcon& CardIcon::Spawn(CardPtr card, Ref<GameObject> parent) {
	CardIcon& icon = Create(parent);
	icon.SetCard(std::move(card));
	return icon;
}

CardIcon& CardIcon::CreateForMonster(int id, Ref<GameObject> parent) {
	CardIcon& icon = Create(parent);
	icon.SetMonsterId(id);
	return icon;
}

void CardIcon::Clear() {
	card = {};
	onClick = nullptr;
	// CountDownTo makes the label if there is none, so the check spares icons that never counted
	// down. The same goes for ShowMonster.
	if (timeLabel) CountDownTo(0);
	for (const Ref<Sprite>& part : {face, frame, picture, badge}) part->SetEnabled(false);
	SetOverlay(false, {});
	Object().Get<BoxCollider>()->SetEnabled(false);
}

void CardIcon::SetCard(CardPtr next) {
	card = std::move(next);
	if (!card) return Clear();
	ShowMonster(card->id, card->element);
	onClick = [this] { ShowDetails(*this); };
}

void CardIcon::ShowDetails(CardIcon& icon) {
	// A tap does nothing without a card, before the callback is set, or while the screen is
	// changing.
	if (!icon.card || !showDetails || ScreenManager::IsChanging()) return;
	SoundManager::Se().Play(SoundId::Confirm);
	showDetails(icon);
}

void CardIcon::SetMonsterId(int id) {
	card = {};
	ShowMonster(id, Monster(id).element);
	// The collider stays on; it is the missing action that keeps details from opening.
	onClick = nullptr;
}

void CardIcon::ShowMonster(int id, int element) {
	Object().Get<BoxCollider>()->SetEnabled(true);
	face->SetEnabled(true);
	// Monster 100 lies in atlas 0, 101 in atlas 1, and from 5000 on they lie in atlas 6.
	face->Show(Engine::Get().resources.Load<Atlas>(fmt::format("monsters/{}", AtlasOf(id))),
		fmt::format("monster_{}", id));
	SetBrightness(1);
	frame->SetEnabled(element >= 1 && element <= 5);
	if (frame->IsEnabled()) frame->Show(fmt::format("frame_{}", element));
	SetOverlay(false, {});
	if (timeLabel) CountDownTo(0);
	SetPicture({}, false);
	SetBadge(0);
}

// Writes the whole colour, as SetBrightness does, so the two don't add up: the later call wins.
void CardIcon::SetTranslucent(bool on) { face->colour = frame->colour = Colour(1, 1, 1, on ? 0.6f : 1); }

void CardIcon::SetDarkened(bool on) { SetBrightness(on ? 0.282f : 1); }

void CardIcon::SetBrightness(float value) {
	const float grey = std::clamp(value, 0.0f, 1.0f);
	face->colour = frame->colour = Colour(grey, grey, grey, 1);
}

// Fading in leaves the flash standing at full alpha. After fading out, `done` runs first and then
// the sprite is switched off.
void CardIcon::Flash(bool fadeIn, float seconds, Fn done) {
	flash->SetEnabled(true);
	flash->colour.a = fadeIn ? 0 : 1;
	const auto end = [this, fadeIn, done = std::move(done)] {
		if (done) done();
		if (!fadeIn) flash->SetEnabled(false);
	};
	Tween(flash->Object()).Fade(fadeIn ? 1 : 0, seconds).Ease(Ease::Linear).Then(end);
}

void CardIcon::SetOverlay(bool visible, Colour colour) {
	overlay->SetEnabled(visible);
	overlay->colour = colour;
}

void CardIcon::CountDownTo(int time) {
	// The former countdown has to end first, or two routines would write to the same label.
	Stop(countdown);
	stay.end = time;
	if (!timeLabel)
		timeLabel =
			AddLabel(Object(), "", 0, pictureSide / 2 - 12, -6, {.size = Look::small, .shadow = true});
	ShowTimeLeft();
	// An end that has already passed gets its text once, but no routine.
	if (stay.Remaining() > 0) countdown = Every(1, 1, [this] { ShowTimeLeft(); });
}

void CardIcon::ShowTimeLeft() {
	timeLabel->SetText(stay.RemainingText());
	// The routine ends itself here when the time has run out.
	if (stay.Remaining() == 0) Stop(countdown);
}

void CardIcon::SetBadge(int kind) {
	const bool known = kind >= 1 && kind <= 5;
	badge->SetEnabled(known);
	if (known) badge->Show(fmt::format("badge_{}", kind));
}

void CardIcon::SetPicture(std::shared_ptr<Texture> texture, bool keepsShape) {
	picture->SetEnabled(bool(texture));
	if (!texture) return;
	picture->Show(std::move(texture));
	picture->FitTo(Vec2(pictureSide), keepsShape ? Fit::Inside : Fit::Stretch);
}
