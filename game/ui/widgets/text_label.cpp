/*
 * Puts a string into a TextMesh so that it fits its place. SetText restores the colour and calls
 * UpdateText, which wraps or shortens the text if autoFit is on, brings the shadow in line and at
 * last scales the object down if a width is set. The mesh holds what is drawn, while `text` keeps
 * the string as it was given, so it can be fitted anew. Widths are added up from the font's
 * advances, without drawing.
 */
#include "game/ui/widgets/text_label.h"

#include "engine/engine.h"
#include "engine/font.h"
#include "game/bridge/system_information.h"
#include "game/core/game_text.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::u32string_view ellipsisMark = U"…";
constexpr Colour shadowColour{20 / 255.0f, 20 / 255.0f, 20 / 255.0f, 1};

Vec3 ShadowPlace(int direction) {
	constexpr std::array<Vec2, 9> places{{{}, {-1.5f, 1.5f}, {0, 1.5f}, {1.5f, 1.5f}, {-1.5f, 0}, {1.5f, 0},
		{-1.5f, -1.5f}, {0, -1.5f}, {1.5f, -1.5f}}};
	// Directions 1 to 8 pick a place, so 8 gives (1.5, -1.5); any other number leaves the shadow
	// straight behind the text.
	const bool known = direction > 0 && direction < int(places.size());
	return Vec3(known ? places[direction] : Vec2(0), 0.1f);
}

// Not the point in 1.5, nor the comma in 1,000.
bool EndsWord(char32_t c, char32_t next) {
	// A space ends a word even before a digit, so "Level 5" can still break.
	if (c != U' ' && next >= U'0' && next <= U'9') return false;
	return std::u32string_view(U" !?.,").find(c) != std::u32string_view::npos;
}

// The tag that starts at `from`, or all the rest if it never ends.
std::u32string_view TagAt(std::u32string_view text, std::size_t from) {
	const std::size_t end = text.find(U'>', from);
	return text.substr(from, end == text.npos ? text.npos : end - from + 1);
}

} // namespace

TextMesh& TextLabel::Mesh() const {
	// Looked up at the first use and not in Start, because a label may be given its text before it
	// starts.
	if (!mesh) {
		mesh = Object().Get<TextMesh>();
		if (!mesh->font) mesh->font = Engine::Get().resources.Load<Font>("fonts/main");
	}
	return *mesh;
}

void TextLabel::Start() {
	// Here the mesh's text is a key to look up. Once SetText has been called it is real text, and
	// must not be looked up again.
	if (localizeOnStart && !given && !Mesh().text.empty()) SetText(GameText::Get(Mesh().text));
}

void TextLabel::SetText(std::string next) {
	// A colour given with an earlier text doesn't carry over to this one.
	ResetColor();
	given = true;
	text = std::move(next);
	UpdateText();
}

void TextLabel::SetText(std::string next, Colour colour) {
	SetText(std::move(next));
	SetColor(colour);
}

void TextLabel::SetColor(Colour colour) {
	// Kept at the first change alone; a second one would otherwise store the changed colour as the
	// label's own.
	if (!ownColour) ownColour = Mesh().colour;
	Mesh().colour = colour;
}

void TextLabel::ResetColor() {
	if (ownColour) Mesh().colour = *ownColour;
}

void TextLabel::UpdateText() {
	// Set before the other steps, as the shadow copies this text and the scaling measures it.
	Mesh().text = autoFit ? Fitted() : text;
	UpdateShadow(dropShadow && !autoFit && shadowDirection != 0);
	if (fitScaleWidth > 0) ShrinkToFit();
}

void TextLabel::UpdateShadow(bool shown) {
	// Made when it is first needed, and then kept and switched on or off.
	if (!shadow) {
		// A weak device draws each text once.
		if (!shown || Native::SystemInformation::CheckDeviceGeneration()) return;
		GameObject& object = GameObject::Create("shadow", Object());
		object.Attach(Object(), ShadowPlace(shadowDirection));
		shadow = object.Add<TextMesh>();
		shadow->colour = shadowColour;
	}
	const TextMesh& own = Mesh();
	shadow->font = own.font;
	shadow->fontSize = own.fontSize;
	shadow->characterSize = own.characterSize;
	shadow->lineSpacing = own.lineSpacing;
	shadow->anchor = own.anchor;
	// Without the tags, whose colours would otherwise show in the shadow.
	shadow->text = StripTags(own.text);
	shadow->SetEnabled(shown && own.IsEnabled());
}

void TextLabel::ShrinkToFit() {
	// Back to full size before measuring, or a scale from the last text would count in. A text 400
	// wide with room for 300 is scaled to 0.75, and a short one after it is full size again.
	Object().SetLocalScale(Vec3(1));
	const float width = Mesh().WorldBounds().size.x;
	if (width > fitScaleWidth) Object().SetLocalScale({fitScaleWidth / width, fitScaleWidth / width, 1});
}

void TextLabel::SetMaterial(std::shared_ptr<Material> material) {
	// Stored once, so RestoreMaterial leads back to the first material after any number of
	// changes.
	if (!initialMaterial) initialMaterial = Mesh().SharedMaterial();
	Mesh().SetMaterial(material);
	if (shadow) shadow->SetMaterial(material);
}

void TextLabel::RestoreMaterial() {
	if (initialMaterial) SetMaterial(initialMaterial);
}

void TextLabel::SetVisible(bool on) {
	Mesh().SetEnabled(on);
	if (shadow) shadow->SetEnabled(on);
}

// Measuring and fitting

float TextLabel::Width(std::u32string_view characters) const {
	const TextMesh& own = Mesh();
	float width = 0;
	// Every character counts, tags included. Advances of 200 in all with a characterSize of 2 make
	// 40.
	for (const char32_t c : characters) width += Advance(*own.font, own.fontSize, c);
	return width * own.characterSize / 10;
}

float TextLabel::MeasureWidth(std::string_view s) const { return Width(ToUtf32(s)); }

std::string TextLabel::ClipToWidth(std::string_view s, float width) const {
	// Works on whole characters, so none is cut within its bytes.
	const std::u32string characters = ToUtf32(s);
	float used = 0;
	for (std::size_t i = 0; i < characters.size(); ++i) {
		used += Width({&characters[i], 1});
		if (used > width) return ToUtf8(std::u32string_view(characters).substr(0, i));
	}
	return std::string(s);
}

std::string TextLabel::StripTags(std::string_view s) {
	std::string plain;
	bool inTag = false;
	for (const char c : s) {
		// A tag that never closes swallows the rest, as in TagAt; a '>' outside a tag is kept.
		// Going by bytes is fine, as neither sign occurs within a longer UTF-8 character.
		if (c == '<') inTag = true;
		if (!inTag) plain += c;
		if (c == '>') inTag = false;
	}
	return plain;
}

std::string TextLabel::Fitted() {
	breaks = 0;
	const std::u32string characters = ToUtf32(text);
	// Tags count in this width, so a tagged text may go on to be fitted though it has room; Wrap
	// then leaves it as it is, while Ellipsize returns it without its tags.
	if (Width(characters) < maxWidth) return text;
	return ToUtf8(ellipsis ? Ellipsize() : Wrap(characters));
}

std::u32string TextLabel::Ellipsize() const {
	const std::u32string plain = ToUtf32(StripTags(text));
	if (Width(plain) <= maxWidth) return plain;

	// Room for the mark is set aside first. With 100 in all and 10 for the mark, characters of 20
	// fit four times into 90, and the fifth is dropped.
	const float room = maxWidth - Width(ellipsisMark);
	std::size_t length = 0;
	for (float used = 0; length < plain.size(); ++length) {
		used += Width({&plain[length], 1});
		if (used > room) break;
	}
	return plain.substr(0, length).append(ellipsisMark);
}

// Greedy: a piece that would pass the edge starts a new line. Tags take no room and stay where they are.
std::u32string TextLabel::Wrap(std::u32string_view all) {
	std::u32string result;
	float used = 0;
	const auto add = [&](std::u32string_view piece) {
		// A space at the end may hang over the edge. With 60 of 100 used, a word of 40 and its
		// space stay on the line, and the next piece breaks.
		const std::u32string_view visible = piece.ends_with(U' ') ? piece.substr(0, piece.size() - 1) : piece;
		// Asking for a line in use keeps a wide first piece from leaving an empty line above it.
		if (used > 0 && used + Width(visible) > maxWidth) {
			result += U'\n';
			++breaks;
			used = 0;
		}
		result += piece;
		used += Width(piece);
	};

	for (std::size_t i = 0; i < all.size();) {
		if (all[i] == U'<') {
			const std::u32string_view tag = TagAt(all, i);
			result += tag;
			i += tag.size();
		} else if (all[i] == U'\n') {
			result += U'\n';
			// A break from the text itself starts a new line, but isn't counted in `breaks`.
			used = 0;
			++i;
		} else {
			std::size_t end = i + 1;
			// A word takes its closing space or sign along: "1,000 coins" gives "1,000 " and
			// "coins". Without wordWrap each piece is one character, so lines may break anywhere.
			while (wordWrap && end < all.size() && !EndsWord(all[end - 1], all[end]) && all[end] != U'<' &&
				   all[end] != U'\n') {
				++end;
			}
			const std::u32string_view word = all.substr(i, end - i);
			// A word wider than a whole line is laid down character by character, starting on the
			// current line.
			if (Width(word) <= maxWidth)
				add(word);
			else
				for (std::size_t c = 0; c < word.size(); ++c) add(word.substr(c, 1));
			i = end;
		}
	}
	return result;
}
