#pragma once

#include "engine/object.h"
#include "engine/signal.h"

enum class DialogType {
	Normal,     // buttons
	Notice,     // a touch anywhere closes it
	WideNotice, // the same, wider, with a hint below
	Unfold      // buttons; the frame unfolds
};

struct DialogBuilderButton {
	std::string text; // empty: "OK"
	Fn onClick;
	bool highlighted = false;
	bool closesDialog = true;
	float cooldownSeconds = 500; // of a button that does not close; −1: none
	int countdownSeconds = 0;    // above 0: disabled until it has counted down
	bool disabled = false;
	std::string pressedText; // after a press the label says this and the button is disabled
};

struct DialogBuilderChoice {
	Ref<GameObject> target; // has a TapButton
	Fn onTap;
	bool selected = false;
	bool plain = false; // a tap only calls, nothing is selected
	int value = 0;
};

// What a message box shows. Everything that does not fit (a fourth button, an eleventh object, a message
// beside a content) is logged and dropped.
class DialogBuilder {
public:
	static constexpr int maxButtons = 3, maxObjects = 10;

	DialogBuilder() = default;
	explicit DialogBuilder(std::string message); // with an OK button
	DialogBuilder(std::string title, std::string message);

	DialogBuilder& SetMessage(std::string);
	DialogBuilder& SetContent(Ref<GameObject>, bool keepSize = true);
	DialogBuilder &AddIcon(Ref<GameObject>), &AddExtra(Ref<GameObject>);
	DialogBuilder& AddChoice(DialogBuilderChoice);
	DialogBuilder& AddButton(DialogBuilderButton);
	DialogBuilder& AddButton(std::string text, Fn onClick = {});

	// The only way to open a dialog. One that is up is replaced: its handlers do not run.
	static void Show(DialogBuilder, DialogType = DialogType::Normal, float depth = 0);
	static void CloseCurrent();
	static void AddButtonToCurrent(std::string text, Fn onClick);
	static void ReplaceChoice(int index, Ref<GameObject>);
	static bool IsOpen();
	static int SelectedChoice(); // position of the choice tapped last

	std::string title;
	bool centerMessage = true;
	float titleLineSpacing = 1.3f, messageLineSpacing = 1.5f;
	float titleSizeFactor = 1.2f, messageSizeFactor = 1;

private:
	friend class DialogWindow;
	std::string message;
	Ref<GameObject> content;
	bool keepContentSize = true;
	std::vector<Ref<GameObject>> icons, extras;
	std::vector<DialogBuilderChoice> choices;
	std::vector<DialogBuilderButton> buttons;
};
