/*
 * Builds the speaking sprite's panel as one object under the given parent: text first, since its
 * line count sets the height, then frame, collider, sprite and, if there is something to leave, a
 * button. A single file-wide reference points to the panel on show, and the functions that move,
 * test or remove it work through that. Show replaces the former panel, so there is one at a time.
 */
#include "game/lessons/narrator.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/board_touch.h"
#include "game/ui/monster_picture.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <charconv>

static Ref<Narrator> current;

void Narrator::Show(GameObject& parent, Place place, float z, std::string text, Fn onLeave) {
	const auto [left, top, width] = place;
	const float textLeft = left + 126;
	constexpr float lineHeight = 25, margin = 14, asMenu = 110;
	constexpr int spriteKind = 59;
	// Has to come before the reference is overwritten, or the old panel would stay in the scene
	// with nothing pointing to it.
	Hide();
	GameObject& root = AddPart(parent, "narrator", 0, top, z);
	current = root.Add<Narrator>();
	// The sprite takes 126 on the left. With a button, the text ends 6 units before it; at width
	// 630 that leaves 396, else 484.
	const float room = onLeave ? width - 126 - 108 : width - 126 - 20;
	TextLabel& label =
		AddLabel(root, "", 0, 0, -2, {.size = 20, .anchor = Anchor::Left, .width = room, .wraps = true});
	label.SetText(std::move(text));
	// Room for at least two lines: one or two give 78, three give 103. With a button the height is
	// 110 however long the text is.
	const float written = std::max(lineHeight * float(label.LineCount()), 2 * lineHeight) + 2 * margin;
	const float height = onLeave ? asMenu : written, face = std::min(1.65f * height, 165.0f);
	label.Object().SetLocalPosition({textLeft, -height / 2, -2});
	AddFrame(root, "dialog", {left, 0, width, height});
	root.Add<BoxCollider>().SetSize({width, height, 0}, {left + width / 2, -height / 2, 0});
	root.Add<TapButton>();
	Sprite& sprite = AddMonster(root, left + 66, height / 2, -2, face, spriteKind);
	Tween(sprite.Object()).MoveY(4 - height / 2, 0.9f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	if (!onLeave) return;
	// Whoever skips a show would touch it, too.
	constexpr double moment = 1;
	// A tap in the panel's first second does nothing, nor does one after the panel is gone.
	const auto skip = [onLeave = std::move(onLeave), since = root.Time().Now()] {
		if (current && current->Time().Now() >= since + moment) onLeave();
	};
	LabelButton& leave = AddButton(
		root, "lesson_skip", {left + width - 102, (height - 42) / 2, 88, 42}, -4, ButtonStyle::Quiet, skip);
	leave.label->Mesh().fontSize = 18;
	leave.SetLabel(leave.label->Text());
	current->button = *leave.Object().Get<BoxCollider>();
}

// "3~Hello" returns 3 and leaves "Hello". The mark has to be among the first ten characters with
// nothing but a number before it; otherwise the text stays as it is, so a later '~' is ordinary
// text.
int Narrator::ReadCountPrefix(std::string& text) {
	constexpr std::size_t longest = 10;
	const std::size_t mark = text.find('~');
	if (mark >= std::min(longest, text.size())) return -1;
	int count = -1;
	const auto [end, error] = std::from_chars(text.data(), text.data() + mark, count);
	if (count < 0 || error != std::errc{} || end != text.data() + mark) return -1;
	text.erase(0, mark + 1);
	return count;
}

bool Narrator::HasButtonAt(Vec2 place) {
	if (!current || !current->button) return false;
	const Bounds box = current->button->WorldBounds();
	// The design space counts downwards and the world upwards, hence the turned sign. A place
	// exactly on the edge is outside.
	const Vec2 off = glm::abs(Vec2(place.x, -place.y) - Vec2(box.centre));
	return off.x < box.size.x / 2 && off.y < box.size.y / 2;
}

void Narrator::MoveTo(float top) {
	constexpr float seconds = 0.15f;
	if (current) Tween(current->Object()).MoveY(-top, seconds);
}

// Call it while a panel is on show: the button is put on that panel's object and goes with it.
void Narrator::WhenTouchedInBattle(Fn act) { current->Object().Add<BoardButton>().tapped = std::move(act); }

void Narrator::Hide() {
	if (current) Destroy(current->Object());
	current = {};
}
