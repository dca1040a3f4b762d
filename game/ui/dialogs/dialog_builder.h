#pragma once

#include "engine/object.h"

enum class DialogType {
	Normal,     // buttons
	Notice,     // a touch anywhere closes it
	WideNotice, // the same, wider, with a hint below
	Unfold      // buttons; the frame unfolds
};

struct DialogBuilderButton {
	std::string text; // empty: "OK"
	Fn onClick;
	bool highlighted = false; // golden; without any the first one is
	bool closesDialog = true;
	float cooldownSeconds = 0; // how long a press blocks a button that does not close
	int countdownSeconds = 0;  // above 0: disabled until it has counted down
	bool disabled = false;
	std::string pressedText;  // says this after a press, and is disabled from then on
	bool answersBack = false; // without any the last one does
};

struct DialogBuilderChoice {
	Ref<GameObject> target; // with a tap button
	Fn onTap;
	bool selected = false;
	bool plain = false; // a tap only calls, it selects nothing
};

// What a message box shows. What does not fit is logged and dropped: a fourth button, an eleventh object, a
// message beside a content.
class DialogBuilder {
public:
	static constexpr std::size_t maxButtons = 3, maxObjects = 10;

	DialogBuilder() = default;
	explicit DialogBuilder(std::string message); // with an OK button
	DialogBuilder(std::string title, std::string message);

	DialogBuilder& SetMessage(std::string);
	DialogBuilder& SetContent(Ref<GameObject>);
	DialogBuilder& AddIcon(Ref<GameObject>);
	DialogBuilder& AddExtra(Ref<GameObject>);
	DialogBuilder& AddChoice(DialogBuilderChoice);
	DialogBuilder& AddButton(DialogBuilderButton);
	DialogBuilder& AddButton(std::string text, Fn onClick = {});

	// The only way to open a dialog. One that is up gives way, as if it had been answered with back.
	static void Show(DialogBuilder, DialogType = DialogType::Normal, float depth = 0);
	static void CloseCurrent();
	static bool IsOpen();
	static int SelectedChoice(); // the position of the one tapped last

	std::string title;
	bool centerMessage = false; // else several lines are aligned to the left
	float titleLineSpacing = 1.3f, messageLineSpacing = 1.5f;
	float titleSizeFactor = 1.2f, messageSizeFactor = 1;
	float restSeconds = 0;  // its buttons answer once the hand has rested for so long
	bool takesAway = false; // what he can't get back: any touch prolongs that rest
	bool hasGolden = true;  // else no button is more likely than another
	bool isWaiting = false; // only tells that the game waits, and goes with the answer
	bool hasTip = false;    // which may be read to its end

private:
	friend class DialogWindow;
	static void AddObject(std::vector<Ref<GameObject>>&, Ref<GameObject>);
	std::size_t AnswerToBack() const; // its button, if there is any

	std::string message;
	Ref<GameObject> content;
	std::vector<Ref<GameObject>> icons, extras;
	std::vector<DialogBuilderChoice> choices;
	std::vector<DialogBuilderButton> buttons;
};
