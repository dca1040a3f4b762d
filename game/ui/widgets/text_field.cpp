/*
 * Lets the player edit one line of text. Open gets a TextEntry from the input, Update takes over
 * what was typed there on every frame, and End lets go of it. While the field is open, the entry
 * and the field's own text must agree, so whatever changes one also changes the other. Closing by
 * Tab, Close or the entry's own end leads through End, which calls onDone.
 */
#include "game/ui/widgets/text_field.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>

namespace {

bool GoesOn(char byte) { return (byte & 0xC0) == 0x80; } // a character that has begun

void Shorten(std::string& text, std::size_t longest) {
	// The byte at the limit is the first to be cut. If it continues a character, the cut moves
	// back to where that one starts: "aé" has 3 bytes, and a limit of 2 leaves "a".
	if (text.size() <= longest) return;
	while (longest > 0 && GoesOn(text[longest])) --longest;
	text.resize(longest);
}

std::string Dots(const std::string& text) {
	std::string dots;
	// One dot for each character and not for each byte, so "é" gives one.
	for (const char byte : text)
		if (!GoesOn(byte)) dots += "•";
	return dots;
}

} // namespace

void TextField::Start() {
	onClick = [this] {
		SoundManager::Se().Play(SoundId::Confirm);
		Open();
	};
	Own(Engine::Get().input.unheard.Connect([this] {
		const bool isFree =
			Object().IsActiveInTree() && !ScreenManager::IsModal() && !ScreenManager::IsChanging();
		const bool isDone =
			next && !text.empty() && !isSecret; // of a form he writes what is missing or hidden
		if (isFree && !isDone && !Engine::Get().input.IsTyping()) Open();
	}));
	Show(false);
}

void TextField::SetText(std::string next) {
	text = std::move(next);
	// Refused characters go first, so that they don't use up the room of others.
	DropRefused(text);
	Shorten(text, longest);
	// Without this the next Update would take the entry's old text back.
	if (entry) entry->text = text;
	Show(IsOpen());
}

// What can't be read is written anew.
void TextField::Open() {
	entry = Engine::Get().input.Open(
		{.text = text, .kind = kind, .hidden = isSecret, .isSelected = isProposal || isSecret});
	time = 0;
	// Holds a reference and asks it first, as the handler may be called after the field is gone.
	ScreenManager::SetBackHandler2([self = Ref(this)] {
		if (self) self->Close();
	});
	Show(true);
}

void TextField::Close() {
	if (entry) entry->done = true;
	End();
}

void TextField::Update() {
	if (!entry) return;
	// Tab is taken out even if there is no next field, so it never gets into the text.
	const bool goesOn = std::erase(entry->text, '\t') > 0;
	DropRefused(entry->text);
	isProposal = isProposal && entry->text == text;
	// Asked before the text is cut, as afterwards nothing would be too long any more.
	if (entry->text != text && onTyped) onTyped(entry->text.size() > longest);
	Shorten(entry->text, longest);
	text = entry->text;
	if (goesOn && next) {
		// Must come before the next field opens: End clears the back handler, and would otherwise
		// take away the one that field has just set.
		Close();
		return next->Open();
	}
	if (entry->done) {
		const bool isEntered =
			Engine::Get().input.Touches().empty(); // a touch ends it too, and is still there
		End();
		if (isEntered && onEnter) onEnter();
		return;
	}
	time += Engine::Get().time.Delta();
	Show(std::fmod(time, 1.0f) < 0.6f);
}

void TextField::End() {
	// The entry is given up first, so a second call does nothing and onDone runs once for each
	// opening.
	if (!std::exchange(entry, nullptr)) return;
	ScreenManager::SetBackHandler2({});
	Show(false);
	if (onDone) onDone();
}

void TextField::DropRefused(std::string& from) const {
	// Compares single bytes, so `refused` should hold ASCII characters; the bytes of a longer one
	// would also be taken out of other characters.
	std::erase_if(from, [this](char c) { return refused.find(c) != std::string::npos; });
}

void TextField::Show(bool withCursor) {
	const bool isSelected = entry && entry->isSelected && !text.empty();
	selection->SetEnabled(isSelected);
	if (text.empty() && !IsOpen()) return label->SetText(hint, Look::quiet);
	const std::string shown = isSecret ? Dots(text) : text;
	// The label shrinks a long text to fitScaleWidth, so the selection is no wider than that.
	if (isSelected)
		selection->FitTo({std::min(label->MeasureWidth(shown), label->fitScaleWidth), 38}, Fit::Stretch);
	label->SetText(shown + (isSelected || !IsOpen() ? "" : withCursor ? "|" : " "));
}

TextField& AddTextField(GameObject& parent, std::string_view hintKey, Rect where, float z) {
	GameObject& object = AddPart(parent, std::string(hintKey), where.x, where.y, z);
	AddTouchBox(object, {0, 0, where.width, where.height});
	auto& field = object.Add<TextField>();
	field.refused = "<"; // labels would take it for a colour and hide what follows
	AddFrame(object, "cell", {0, 0, where.width, where.height});
	field.hint = GameText::Get(hintKey);
	field.label = AddLabel(object, "", 24, where.height / 2, -2, {.anchor = Anchor::Left});
	// Leaves 24 on either side: a field 400 wide gives its text 352.
	field.label->fitScaleWidth = where.width - 48;
	field.selection = AddWhite(object, {24, where.height / 2 - 19, 1, 38}, -1, {0.45f, 0.42f, 0.85f, 0.7f});
	return field;
}
