/*
 * Makes labels that appear letter by letter or as a whole, moved by tweens. Spelling out hides the
 * label behind a row of labels with one letter each, then shows it again and destroys the row. The
 * row is a child with a fixed name, by which the next call finds one that is still running.
 */
#include "game/ui/effects/letters.h"

#include "engine/tween.h"
#include "game/ui/effects/group_fader.h"

namespace {

constexpr float hopSeconds = 0.3f;
constexpr const char* rowName = "letters";

// In UTF-8.
std::size_t LetterLength(unsigned char first) {
	// The first byte of a letter tells its length: 0x41 stands alone, 0xc3 begins two bytes, 0xe2
	// three and 0xf0 four.
	return first < 0x80 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4;
}

void HopIn(GameObject& letter, float delay) {
	const Vec3 place = letter.LocalPosition();
	const auto hop = [&letter, place](float share) {
		constexpr float height = 14;
		// A parabola: 0 at both ends and 14 at a share of 0.5. The easing overshoots 1, so the
		// letter dips a little below its place and is slightly too large before it settles.
		letter.SetLocalPosition(place + Vec3(0, height * 4 * share * (1 - share), 0));
		letter.SetLocalScale(Vec3(share));
	};
	hop(0);
	Tween(letter).Value(0, 1, hopSeconds, hop).Delay(delay).Ease(Ease::OutBack);
}

} // namespace

void SpellOut(TextLabel& label, float seconds, bool hops) {
	for (GameObject* child : label.Object().Children()) {
		if (child->Name() == rowName) Destroy(child); // it is spelled anew
	}
	const std::string text = TextLabel::StripTags(label.Text());
	const TextMesh& whole = label.Mesh();
	// Letters are placed by their widths along one line, so there must be just one.
	if (text.empty() || text.find('\n') != std::string::npos || label.LineCount() > 1) return;

	GameObject& row = AddPart(label.Object(), rowName);
	const float width = label.MeasureWidth(text);
	const float left = CornerFor(whole.anchor, {width, 0}).x;
	// Each part is placed by its centre, so the anchor moves to the middle column of its row: 2
	// becomes 1, and 3 becomes 4.
	TextStyle style{.size = int(float(whole.fontSize) * whole.characterSize / 10),
		.colour = whole.colour,
		.anchor = Anchor(int(whole.anchor) / 3 * 3 + 1), // as high as before
		.shadow = label.dropShadow && !label.autoFit};
	for (std::size_t at = 0, next; at < text.size(); at = next) {
		next = at + LetterLength(text[at]);
		const std::string letter = text.substr(at, next - at);
		if (letter == " ") continue;
		// The text before the letter is measured in one piece. With left at -50, 20 before it and
		// an own width of 10, the centre comes to -25.
		const float before = label.MeasureWidth(text.substr(0, at)), own = label.MeasureWidth(letter);
		TextLabel& part = AddLabel(row, "", left + before + own / 2, 0, 0, style);
		part.SetText(letter);
		// Counted in bytes: four plain letters in 0.4 seconds start at 0, 0.1, 0.2 and 0.3.
		const float delay = seconds * float(at) / float(text.size());
		if (hops) {
			HopIn(part.Object(), delay);
		} else {
			part.Object().SetLocalScale(Vec3(0));
			Tween(part.Object()).Scale(1, 0).Delay(delay);
		}
	}
	label.SetVisible(false);
	// A tween that changes nothing serves as a clock. The last letter starts before `seconds` are
	// over and hops for hopSeconds, so all have landed when the label takes over.
	Tween(row).Value(0, 1, seconds + hopSeconds, [](float) {}).Then([&label, &row] {
		label.SetVisible(true);
		Destroy(row);
	});
}

TextLabel& PopNumber(GameObject& parent, int number, Vec3 place, const TextStyle& style) {
	constexpr float delay = 0.3f, seconds = 0.2f, strength = 0.8f;
	TextLabel& label = AddLabel(parent, "", place.x, place.y, place.z, style);
	label.SetText(std::to_string(number));
	const auto open = [&label](float share) {
		label.Object().SetLocalScale({share, 1, 1});
		label.Mesh().colour.a = strength * share;
	};
	open(0);
	Tween(label).Value(0, 1, seconds, open).Delay(delay);
	return label;
}

TextLabel& PopWord(GameObject& parent, std::string text, Vec3 place, const TextStyle& style, float seconds) {
	constexpr float width = 2.5f, snap = 0.1f, fade = 0.25f;
	TextLabel& label = AddLabel(parent, "", place.x, place.y, place.z, style);
	label.SetText(std::move(text));
	GameObject& object = label.Object();
	object.SetLocalScale({width, 1, 1});
	Tween(object).Scale(Vec3(1), snap).Ease(Ease::Linear);
	// The time counts from the call, so the snap is part of it.
	label.After(seconds, [&object] { GroupFader::FadeAway(object, fade); });
	return label;
}
