#include "game/lessons/narrator.h"

#include "engine/engine.h"
#include "engine/texture.h"
#include "engine/tween.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

static Ref<Narrator> current;

void Narrator::Show(GameObject& parent, float y, float z, std::string text, Fn onLeave) {
	constexpr float left = 5, width = screenSize.x - 2 * left, textLeft = left + 126;
	constexpr float lineHeight = 25, margin = 14, asMenu = 110;
	Hide();
	GameObject& root = AddPart(parent, "narrator", 0, y, z);
	current = root.Add<Narrator>();
	const float room = onLeave ? width - 126 - 108 : width - 126 - 20;
	TextLabel& label =
		AddLabel(root, "", 0, 0, -2, {.size = 20, .anchor = Anchor::Left, .width = room, .wraps = true});
	label.SetText(std::move(text));
	const float written = std::max(lineHeight * float(label.LineCount()), 2 * lineHeight) + 2 * margin;
	const float height = onLeave ? asMenu : written, face = std::min(1.65f * height, 165.0f);
	label.Object().SetLocalPosition({textLeft, -height / 2, -2});
	AddFrame(root, "dialog", {left, 0, width, height});
	root.Add<BoxCollider>().SetSize({width, height, 0}, {screenSize.x / 2, -height / 2, 0});
	root.Add<TapButton>();
	if (const auto picture = TextureLoader::Get("monster_59")) {
		GameObject& place = AddPart(root, "face", left + 66, height / 2, -2);
		auto& sprite = place.Add<Sprite>();
		sprite.Show(picture);
		sprite.scale = Vec2(face / std::max(sprite.Size().x, sprite.Size().y));
		Tween(place).MoveY(4 - height / 2, 0.9f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	}
	if (!onLeave) return;
	LabelButton& leave = AddButton(root, "lesson_skip", {left + width - 102, (height - 42) / 2, 88, 42}, -4,
		ButtonStyle::Quiet, std::move(onLeave));
	leave.label->Mesh().fontSize = 18;
	leave.SetLabel(leave.label->Text());
}

void Narrator::Hide() {
	if (current) Destroy(current->Object());
	current = {};
}
