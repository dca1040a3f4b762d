#pragma once

#include "game/core/behaviour.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/widgets/label_button.h"

// The window that shows a DialogBuilder, above everything. One is on screen; it gives way to the next, which
// comes when the first has closed, or at once if it says the same. Who gives way unanswered counts as
// answered with his last button, like back; what that opens comes after all that wait. What only tells that
// the game waits stands behind it, in a place of its own, so that neither takes the other away.
class DialogWindow : public BehaviourBase {
public:
	static void Open(DialogBuilder, DialogType, float depth);
	static void CloseAll(); // but what waits
	// What only tells that the game waits: how far that is, and its end.
	static void ForwardToAlternate(std::int64_t done, std::int64_t total);
	static void CloseAlternate();
	static DialogWindow* Current(); // the one in front
	static bool IsWaiting();
	static inline int selectedChoice = 0;

	// Of the dialog in front; an index that it lacks changes nothing.
	static void SetButtonText(std::size_t index, std::string text, bool disabled = false); // empty: as it is
	static void SetButtonDisabled(std::size_t index, bool disabled) { SetButtonText(index, {}, disabled); }
	static void ReplaceChoiceTarget(std::size_t index, GameObject& target); // at the place of the old one
	// The game need not wait any longer. Whoever reads a tip meanwhile may finish it: a button goes on.
	static void ContinueAfterWaiting(Fn action);

	// Set by the builder of the prefab.
	DialogType type = DialogType::Normal;
	Ref<GameObject> pivot, body; // the window's middle, and its upper edge
	Ref<SlicedSprite> frame;
	Ref<Sprite> shade;
	Ref<TapButton> blocker; // takes every touch that the window does not

private:
	static void Appear(DialogBuilder, DialogType, float depth, bool animated);
	static void AppearNext(bool isBehind);
	static void Decline(const DialogBuilder& unanswered);
	bool IsNotice() const { return type == DialogType::Notice || type == DialogType::WideNotice; }
	bool SaysTheSame(const DialogBuilder&) const;

	void Build();
	// Each gives where what it placed ends.
	float PlaceTitle(float top);
	float PlaceMessage(float top);
	float PlaceChoices(float top);
	float PlaceObjects(const std::vector<Ref<GameObject>>&, float top, float scale = 1);
	float PlaceButtons(float top);
	float PlaceWaitingMark(float top);
	void AddBottomButton(std::string text, Fn onClick);
	void WireChoice(int index);
	void Select(int index);
	void StartCountdown(int index);
	void WaitForRest();
	void Press(int index);
	void PressBack();
	DialogBuilder Close(); // gives what was not answered
	void PlayOpen();

	DialogBuilder builder;
	std::vector<Ref<LabelButton>> buttons;
	Ref<GameObject> selectionMark, waitingMark;
	bool isBehind = false, closing = false;
	Routine rest;
	Connection restBroken;
};
