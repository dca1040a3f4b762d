/*
 * Builds a column of text, picture, more text, a given object and a tick box for a dialog. Create
 * adds the pieces from the top down, and Place puts each at the cursor and moves that on by the
 * piece's height and a gap. At the end the column is raised by half its height, so that the root
 * lies at its middle.
 */
#include "game/ui/widgets/stacked_message_panel.h"

#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/placing.h"
#include "game/ui/sound/sound_manager.h"

namespace {

constexpr float width = 480, gap = 20, boxSide = 44;

} // namespace

void StackedMessagePanel::Place(GameObject& part, float height) {
	part.SetLocalPosition({part.LocalPosition().x, -cursor, part.LocalPosition().z});
	cursor += height + gap;
}

StackedMessagePanel& StackedMessagePanel::Create(
	std::string first, std::string mark, std::string second, std::string option, Ref<GameObject> bottom) {
	GameObject& root = AddPart(*UiCamera::RootTransform(), "messages", 0, 5000); // until a dialog takes it in
	auto& panel = root.Add<StackedMessagePanel>();
	GameObject& stack = AddPart(root, "stack");
	const auto addText = [&](std::string text) {
		if (text.empty()) return;
		TextLabel& label =
			AddLabel(stack, "", 0, 0, 0, {.anchor = Anchor::Upper, .width = width, .wraps = true});
		// Spacing and text are set before the height is measured, as both change it.
		label.Mesh().lineSpacing = DialogBuilder().messageLineSpacing;
		label.SetText(std::move(text));
		panel.Place(label.Object(), label.Mesh().WorldBounds().size.y);
	};
	addText(std::move(first));
	if (!mark.empty()) {
		Sprite& sprite = AddSprite(stack, "ui/goods", mark, 0, 0, 0, Anchor::Upper);
		panel.Place(sprite.Object(), sprite.Size().y);
	}
	addText(std::move(second));
	if (bottom) {
		// Without a collider the object counts as 0 high, and what follows starts only a gap below
		// its place.
		const float height =
			bottom->Get<BoxCollider>() ? bottom->Get<BoxCollider>()->WorldBounds().size.y : 0;
		bottom->Attach(stack, {0, 0, 0});
		panel.Place(*bottom, height);
	}

	GameObject& box = AddPart(stack, "option");
	panel.Place(box, boxSide);
	TextLabel& caption = AddLabel(box, "", 0, boxSide / 2, 0, {.size = Look::small, .colour = Look::quiet});
	caption.SetText(option);
	Sprite& tick = AddSprite(box, Look::common, "check_off", 0, boxSide / 2);
	PlaceInRow({&tick, &caption.Mesh()}, 0, 10);
	panel.optionBox = box.Add<ToggleSprite>();
	panel.optionBox->sprite = tick;
	// Covers the full row, so a tap on the caption ticks the box too.
	box.Add<BoxCollider>().SetSize({width, boxSide, 0}, {0, -boxSide / 2, -4});
	box.Add<TapButton>().onClick = [toggle = panel.optionBox] {
		toggle->SetOn(!toggle->IsOn());
		SoundManager::Se().Play(toggle->IsOn() ? SoundId::OptionOn : SoundId::OptionOff);
	};

	// Place leaves a gap after the last piece too: a text of 60 and the box of 44 bring the cursor
	// to 144, for a height of 124.
	const float height = panel.cursor - gap;
	stack.SetLocalPosition({0, height / 2, 0});
	root.Add<BoxCollider>().SetSize({width, height, 0});
	return panel;
}
