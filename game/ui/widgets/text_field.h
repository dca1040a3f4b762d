#pragma once

#include "engine/input.h"
#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/text_label.h"

// One line for the player to type into. A touch on it begins, or a letter if nothing else waits for one;
// Enter, back or a touch anywhere else ends.
class TextField : public TapButton {
public:
	int kind = TextEntry::Anything;
	bool isSecret = false;    // shows dots
	std::size_t longest = 64; // bytes
	std::string refused;      // characters that it doesn't take
	std::string hint;         // what belongs in here, while it is empty
	bool isProposal = false;  // what stands there makes room for the first letter of his own
	Fn onDone;
	Fn onEnter;                                  // after that
	std::function<void(bool isTooLong)> onTyped; // what goes beyond `longest` is dropped
	Ref<TextField> next;                         // where Tab leads

	Ref<TextLabel> label; // set by the builder
	Ref<Sprite> selection;

	const std::string& Text() const { return text; }
	void SetText(std::string);
	void Open(), Close();
	bool IsOpen() const { return entry != nullptr; }

	void Start() override;
	void Update() override;

private:
	void DropRefused(std::string&) const;
	void Show(bool withCursor);
	void End();

	std::shared_ptr<TextEntry> entry;
	std::string text;
	float time = 0;
};

TextField& AddTextField(GameObject& parent, std::string_view hintKey, Rect where, float z);
