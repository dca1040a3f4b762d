#include "game/battle/views/team/member_icon.h"

#include "engine/atlas.h"
#include "engine/engine.h"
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
constexpr float readyHeight = 6; // a member with a ready skill stands out of the row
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

	icon.readyGlow = icon.AddGlow(area.width, readyColour);
	icon.markGlow = icon.AddGlow(area.width, Element::colours[member.stats.element]);
	icon.markGlow->OwnMaterial().shader = Shader::Additive;
	icon.AddPicture(member, area.width);
	const auto skills = SkillsOf(member);
	for (std::size_t i = 0; i < skills.size(); ++i) {
		icon.AddCharge({-area.width / 2 + 35 + 60 * float(i), side / 2 - 12});
	}
	icon.seal = AddSprite(*icon.body, Look::common, "lock", 0, 0, -9).Object();
	icon.seal->SetActive(false);

	icon.attack = AddCountLabel<PulsingCountLabel>(object, 0, -34, -20, 34, member.stats.element);
	icon.attack->digits->maxWidth = area.width + 4;
	icon.ShowSkills(member);
	icon.SetMarked(member.marked);
	icon.Paint(Shader::Flash);
	return icon;
}

Ref<Sprite> MemberIcon::AddGlow(float width, Colour colour) {
	auto& glow = AddPart(*body, "glow", 0, 0, 1).Add<SlicedSprite>();
	glow.Show(LoadAtlas(sprites), "halo");
	glow.size = Vec2(width, side) + (glow.Size() - Vec2(side));
	glow.colour = colour;
	glow.colour.a = 0;
	return glow;
}

// It breathes while it is on.
static void SetGlowing(Sprite& glow, bool on, float seconds) {
	StopTweens(glow.Object());
	if (on) {
		glow.colour.a = 1;
		Tween(glow.Object()).Fade(0.4f, seconds).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	} else {
		Tween(glow.Object()).Fade(0, 0.2f);
	}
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
	Hop();
	SetGlowing(*readyGlow, on, 0.9f);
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

void MemberIcon::SetMarked(bool on) { SetGlowing(*markGlow, on, 0.45f); }

void MemberIcon::Flash() {
	PressEffect::Pop(*body);
	const auto shine = [this](float amount) {
		for (const auto& picture : pictures) picture->OwnMaterial().amount = amount;
	};
	Tween(Object()).Value(0.7f, 0, 0.3f, shine);
}

void MemberIcon::Hop() {
	const auto land = [this] { Tween(*body).MoveY(isReady ? readyHeight : 0, 0.2f).Ease(Ease::InOutBounce); };
	Tween(*body).MoveY(20, 0.1f).Ease(Ease::OutCubic).Then(land);
}

void MemberIcon::Paint(Shader shader) {
	for (const auto& picture : pictures) picture->OwnMaterial().shader = shader;
}

void MemberIcon::SetDown(bool on) {
	Paint(on ? Shader::Greyed : Shader::Flash);
	readyGlow->SetEnabled(!on);
	if (!on) Flash();
}
