#include "game/battle/views/team/member_icon.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/particles.h"
#include "engine/texture.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/team/member_skills.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/press_effect.h"

#include <fmt/format.h>

namespace {

constexpr const char* sprites = "battle/sprites";
constexpr float side = BattleLayout::memberSize;
constexpr float readyHeight = 8; // a member with a ready skill stands out of the row
constexpr float shadeSeconds = 0.15f, dimmed = 0.5f;
constexpr Colour readyColour = Look::accent;

std::shared_ptr<Atlas> LoadAtlas(const char* path) { return Engine::Get().resources.Load<Atlas>(path); }

} // namespace

MemberIcon& MemberIcon::Create(GameObject& row, const PlayerMonsterInstance& member, Rect area) {
	const float x = area.x + area.width / 2, y = area.y + area.height / 2;
	GameObject& object = AddPart(row, "member", x, y, -10);
	object.Add<BoxCollider>().SetSize({area.width, area.height, 0});
	auto& icon = object.Add<MemberIcon>();
	icon.button = object.Add<BoardButton>();
	icon.body = AddPart(object, "body");

	icon.halo = AddPart(*icon.body, "halo", 0, 0, 1).Add<SlicedSprite>();
	icon.halo->Show(LoadAtlas(sprites), "halo");
	icon.halo->size = Vec2(area.width, area.height) + (icon.halo->Size() - Vec2(side));
	icon.halo->colour = readyColour;
	icon.halo->colour.a = 0;

	icon.AddPicture(member, area.width);
	const auto skills = SkillsOf(member);
	for (std::size_t i = 0; i < skills.size(); ++i) {
		icon.AddCharge({-area.width / 2 + 35 + 60 * float(i), side / 2 - 12});
	}
	icon.seal = AddSprite(*icon.body, Look::common, "lock", 0, 0, -9).Object();
	icon.seal->SetActive(false);
	icon.AddAura(member.stats.element);

	icon.attack = AddCountLabel<PulsingCountLabel>(object, 0, -34, -20, 34, member.stats.element);
	icon.attack->digits->maxWidth = area.width + 4;
	icon.ShowSkills(member);
	icon.SetMarked(member.marked);
	icon.SetDown(false);
	return icon;
}

void MemberIcon::AddPicture(const PlayerMonsterInstance& member, float width) {
	const int monster = member.stats.monsterId, element = member.stats.element;
	if (width == side) {
		CardIcon& card = CardIcon::CreateForMonster(monster, body);
		card.Object().SetLayer(Layer::Board);
		pictures = {card.face, card.frame};
		return;
	}
	// As wide as its place: the upper part of the body between the same rims.
	const Rect window{-width / 2 + 6, -side / 2 + 6, width - 12, side - 12};
	Sprite& ground = AddWhite(*body, window, 0.5f, Element::colours[element] * Colour(0.3f, 0.3f, 0.45f, 1));
	GameObject& cut = AddPart(*body, "picture");
	cut.Add<ClipArea>().area = window;
	auto& picture = AddPart(cut, "monster", 0, width * 0.14f).Add<Sprite>();
	picture.Show(Engine::Get().resources.Load<Texture>(fmt::format("pictures/monster_{}", monster)));
	picture.scale = Vec2(width / picture.Size().x);
	auto& frame = AddPart(*body, "frame", 0, 0, -1).Add<SlicedSprite>();
	frame.Show(LoadAtlas(sprites), "member_frame");
	frame.size = {width + 4, side + 4};
	frame.colour = Element::colours[element];
	Sprite& sign =
		AddSprite(*body, Look::common, fmt::format("element_{}", element), width / 2 - 16, side / 2 - 16, -2);
	pictures = {ground, picture, frame, sign};
}

void MemberIcon::AddCharge(Vec2 place) {
	Charge charge;
	charge.bar = AddGaugeBar(*body, {place.x - 28, place.y - 7, 56, 14}, -6, readyColour);
	Sprite& star = AddSprite(*body, sprites, "ready", place.x - 10, place.y - 2, -7);
	star.scale = Vec2(0.6f);
	charge.ready = star.Object();
	charges.push_back(charge);
}

// Sparks that come out from behind the picture.
void MemberIcon::AddAura(int element) {
	aura = AddPart(*body, "aura", 0, 0, 2).Add<Particles>();
	aura->SetMaterial(LoadAtlas(Look::shapes)->Cut("spark", Shader::Additive));
	aura->colour = Element::colours[element];
	aura->lifetime = {1, 1.6f};
	aura->speed = {40, 60};
	aura->size = {10, 24};
	aura->spin = {-90, 90};
	aura->rate = 14;
	aura->playsAtOnce = false;
}

void MemberIcon::ShowSkills(const PlayerMonsterInstance& member) {
	const auto skills = SkillsOf(member);
	for (std::size_t i = 0; i < skills.size(); ++i) {
		const bool isCharged = skills[i].turnsLeft == 0;
		charges[i].bar->SetActive(!isCharged);
		charges[i].ready->SetActive(isCharged);
		if (isCharged) continue;
		charges[i].bar->SetValue(1 - float(skills[i].turnsLeft) / float(skills[i].turns), 0.3f);
	}
	SetReady(member.skillReady && !skills.empty());
}

void MemberIcon::SetReady(bool on) {
	if (on == isReady) return;
	isReady = on;
	Tween(*body).MoveY(on ? readyHeight : 0, 0.3f).Ease(Ease::OutBack);
	StopTweens(halo->Object());
	if (on) {
		halo->colour.a = 1;
		Tween(halo->Object()).Fade(0.45f, 0.9f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	} else {
		Tween(halo->Object()).Fade(0, 0.2f);
	}
}

void MemberIcon::SetBright(bool on) {
	if (on == isBright) return;
	isBright = on;
	const auto tint = [this](float value) { Tint(value); };
	Tween(Object()).Value(brightness, on ? 1 : dimmed, shadeSeconds, tint);
}

void MemberIcon::Tint(float value) {
	brightness = value;
	for (const auto& picture : pictures) picture->OwnMaterial().colour = Colour(Vec3(value), 1);
}

void MemberIcon::SetSealed(bool on) {
	if (on == isSealed) return;
	isSealed = on;
	seal->SetActive(on);
	if (on) PressEffect::Pop(*seal);
}

void MemberIcon::SetMarked(bool on) { on ? aura->Play() : aura->Stop(); }

void MemberIcon::Flash() {
	PressEffect::Pop(*body);
	const auto shine = [this](float amount) {
		for (const auto& picture : pictures) picture->OwnMaterial().amount = amount;
	};
	Tween(Object()).Value(0.7f, 0, 0.3f, shine);
}

void MemberIcon::Hop() {
	const float rest = isReady ? readyHeight : 0;
	const auto land = [this, rest] { Tween(*body).MoveY(rest, 0.2f).Ease(Ease::InOutBounce); };
	Tween(*body).MoveY(rest + 16, 0.1f).Ease(Ease::OutCubic).Then(land);
}

void MemberIcon::SetDown(bool on) {
	for (const auto& picture : pictures) picture->OwnMaterial().shader = on ? Shader::Greyed : Shader::Flash;
	halo->SetEnabled(!on);
	if (!on) Flash();
}
