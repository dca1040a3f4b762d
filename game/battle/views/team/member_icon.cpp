/*
 * Builds and animates the icon of one team member: a picture, two glows, a gauge and a star for
 * each skill, a seal and an attack count. Create assembles the parts and then calls ShowSkills,
 * SetMarked and Paint, which need them in place. Later calls start tweens on the same parts. Tint,
 * Flash and Paint work on one shared list of pictures, and SetReady leaves the state that decides
 * where Hop lands.
 */
#include "game/battle/views/team/member_icon.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/team/member_skills.h"
#include "game/net/monster.h"
#include "game/ui/effects/shards.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/press_effect.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr const char* sprites = "battle/sprites";
constexpr float side = BattleLayout::memberSize;
constexpr float readyHeight = 6; // a member with a ready skill stands out of the row
constexpr float shadeSeconds = 0.15f, dimmed = 0.5f;
constexpr float turnSeconds = 0.3f;
constexpr Vec3 edgeOn{0.01f, 1, 1};
constexpr Colour readyColour = Look::accent;

std::shared_ptr<Atlas> LoadAtlas(const char* path) { return Engine::Get().resources.Load<Atlas>(path); }

} // namespace

MemberIcon& MemberIcon::Create(GameObject& row, const PlayerMonsterInstance& member, Rect area) {
	const float x = area.x + area.width / 2, y = area.y + area.height / 2;
	GameObject& object = AddPart(row, "member", x, y, -10);
	object.Add<BoxCollider>().SetSize({area.width, area.height, 0});
	auto& icon = object.Add<MemberIcon>();
	icon.button = object.Add<BoardButton>();
	// Hop moves the body alone. The collider, the button and the attack count hang on the object
	// itself and keep their place.
	icon.body = AddPart(object, "body");

	icon.readyGlow = icon.AddGlow(area.width, readyColour);
	icon.markGlow = icon.AddGlow(area.width, Element::colours[member.stats.element]);
	icon.markGlow->OwnMaterial().shader = Shader::Additive;
	// A wide area has its picture at the left end: three sides wide gives -side, one side gives 0.
	const float pictureX = (side - area.width) / 2;
	icon.AddPicture(member, pictureX, area.width);
	// A single skill is told on the picture, several beside it.
	const auto skills = SkillsOf(member);
	const int count = int(skills.size());
	const float plateX = pictureX + side - 2, step = side / float(std::max(count, 1));
	for (int i = 0; i < count; ++i) {
		// The rows are centred on the icon: three skills lie at -step, 0 and step, two at half a
		// step either way.
		const float y = step * (float(i) - float(count - 1) / 2);
		icon.AddCharge(count == 1 ? Vec2(pictureX - 15, side / 2 - 12) : Vec2(plateX, y + 9));
		if (count == 1) continue;
		TextLabel& name = AddLabel(*icon.body, "", plateX, y - 11, -7, {.size = 17, .shadow = true});
		name.fitScaleWidth = side - 8;
		name.SetText(NormalSkill(skills[i].id).Name());
	}
	icon.seal = AddSprite(*icon.body, Look::common, "lock", pictureX, 0, -9).Object();
	icon.sealTurns = AddDigits(*icon.seal, 16, 16, -1, 28, 5);
	icon.seal->SetActive(false);
	icon.shards = AddPart(*icon.body, "shards", 0, 0, -10).Add<Shards>();

	icon.attack = AddCountLabel<PulsingCountLabel>(object, pictureX, -34, -20, 34, member.stats.element);
	icon.attack->digits->maxWidth = side - 24; // apart from its neighbours while it pulses
	icon.ShowSkills(member);
	icon.SetMarked(member.marks > 0);
	icon.Paint(Shader::Flash);
	return icon;
}

Ref<Sprite> MemberIcon::AddGlow(float width, Colour colour) {
	auto& glow = AddPart(*body, "glow", 0, 0, 1).Add<SlicedSprite>();
	glow.Show(LoadAtlas(sprites), "halo");
	// The halo's margin around a single icon is kept at any width: if the halo is 20 larger than
	// side, the glow becomes width + 20 by side + 20.
	glow.size = Vec2(width, side) + (glow.Size() - Vec2(side));
	glow.colour = colour;
	glow.colour.a = 0;
	return glow;
}

// It breathes while it is on.
static void SetGlowing(Sprite& glow, bool on, float seconds) {
	// An earlier breathing would otherwise go on and fight the new fade.
	StopTweens(glow.Object());
	if (on) {
		glow.colour.a = 1;
		Tween(glow.Object()).Fade(0.4f, seconds).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	} else {
		Tween(glow.Object()).Fade(0, 0.2f);
	}
}

// A wide member has its skills beside its picture, on a plate of their own.
void MemberIcon::AddPicture(const PlayerMonsterInstance& member, float pictureX, float width) {
	CardIcon& card = CardIcon::CreateForMonster(member.stats.monsterId, body);
	card.Object().SetLayer(Layer::Board);
	card.Object().SetLocalPosition({pictureX, 0, 0});
	pictures = {card.face, card.frame};
	// The comparison is exact, so a member without a plate needs an area of precisely memberSize.
	if (width == side) return;
	pictures.push_back(AddFrame(*body, "row", {-width / 2, -side / 2, width, side}, 0.5f));
}

void MemberIcon::AddCharge(Vec2 place) {
	Charge charge;
	charge.bar = AddGaugeBar(*body, {place.x - 28, place.y - 7, 56, 14}, -6, readyColour);
	Sprite& star = AddSprite(*body, sprites, "ready", place.x - 10, place.y - 2, -7);
	star.scale = Vec2(0.6f);
	// It turns over once a second.
	const auto turn = [&star](float second) {
		// Half a turn in the first quarter of the second, then rest: -90 degrees at 0.125, -180
		// from 0.25 on.
		star.Object().SetLocalAngles({0, 0, -180 * std::min(4 * second, 1.0f)});
	};
	Tween(star).Value(0, 1, 1, turn).Repeat(Repeat::Restart);
	charge.ready = star.Object();
	charges.push_back(charge);
}

void MemberIcon::ShowSkills(const PlayerMonsterInstance& member) {
	const auto skills = SkillsOf(member);
	// The charges were made once in Create, in the order of the skills, so there may be no more
	// skills now than there were then.
	for (std::size_t i = 0; i < skills.size(); ++i) {
		const bool isCharged = skills[i].turnsLeft == 0, isLocked = IsLocked(skills[i]);
		charges[i].bar->SetActive(!isCharged && !isLocked);
		charges[i].ready->SetActive(isCharged && !isLocked);
		if (isCharged) continue;
		// Five turns with two left fill the bar to 0.6.
		charges[i].bar->SetValue(1 - float(skills[i].turnsLeft) / float(skills[i].turns), 0.3f);
	}
	SetReady(member.skillReady && !skills.empty());
}

void MemberIcon::SetReady(bool on) {
	// ShowSkills comes here each time; without this check the member would hop and restart its
	// glow though nothing changed.
	if (on == isReady) return;
	isReady = on;
	Hop();
	SetGlowing(*readyGlow, on, 0.9f);
}

void MemberIcon::SetBright(bool on) {
	if (on == isBright) return;
	isBright = on;
	const auto tint = [this](float value) { Tint(value); };
	// It starts from the brightness reached so far, so a change halfway through does not jump.
	Tween(Object()).Value(brightness, on ? 1 : dimmed, shadeSeconds, tint);
}

void MemberIcon::Tint(float value) {
	brightness = value;
	for (const auto& picture : pictures) picture->OwnMaterial().colour = Colour(Vec3(value), 1);
}

void MemberIcon::SetSealed(bool on, int turnsLeft) {
	// Written before the check below, so that the count goes on while the seal stays.
	sealTurns->Write(turnsLeft > 0 ? std::to_string(turnsLeft) : "");
	if (on == seal->IsActive()) return;
	// The seal breaks while it is still active. The shards hang on the body, so hiding the seal
	// does not hide them.
	if (!on) shards->Break(*seal->Get<Sprite>());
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
	// isReady is read on landing, so a state that changes during the hop still decides the height.
	const auto land = [this] { Tween(*body).MoveY(isReady ? readyHeight : 0, 0.2f).Ease(Ease::InOutBounce); };
	Tween(*body).MoveY(20, 0.1f).Ease(Ease::OutCubic).Then(land);
}

void MemberIcon::Paint(Shader shader) {
	for (const auto& picture : pictures) picture->OwnMaterial().shader = shader;
}

void MemberIcon::Remove() {
	button->SetEnabled(false);
	Tween(Object()).Scale(edgeOn, turnSeconds).Ease(Ease::InSine).Then([this] { Destroy(Object()); });
}

void MemberIcon::ShowPortraitFrame() {
	Object().SetLocalScale(edgeOn);
	const auto shine = [this] { Flash(); };
	// The delay is as long as the turn in Remove, so the new icon opens just when an old one
	// removed at the same moment is gone.
	Tween(Object()).Scale(1, turnSeconds).Delay(turnSeconds).Ease(Ease::OutBack).Then(shine);
}

void MemberIcon::SetDown(bool on) {
	Paint(on ? Shader::Greyed : Shader::Flash);
	readyGlow->SetEnabled(!on);
	if (!on) Flash();
}
