/*
 * Sets up the bars and buttons that screens borrow in turn. What one screen changed stays until
 * the next resets it, as ShowNormal and Setup do.
 */
#include "game/ui/framework/shared_parts.h"

#include "game/core/game_text.h"
#include "game/ui/look.h"
#include "game/ui/widgets/text_label.h"

// A slide still under way is stopped first, or it would go on moving the part under its new
// holder.
void SharedPart::Park(GameObject& holder) {
	StopTweens(Object());
	Object().Attach(holder);
	SetActive(false);
}

void TitleBar::SetTitle(std::string_view key) { label->SetText(GameText::Get(key)); }

void TitleBar::SetGolden(bool on) {
	ribbon->Show(on ? "title_golden" : "title");
	if (on)
		label->SetColor(Look::onAccent);
	else
		label->ResetColor();
}

void TitleBar::ShowNormal() {
	back->SetActive(true);
	SetGolden(false);
}

void InfoBar::Setup() { label->SetText({}); }

void InfoBar::SetText(std::string text) { label->SetText(std::move(text)); }

// Only sets the ends of the slide: on the right from 640, the width of the design space, to 335.
void SideButton::Configure(std::string text, bool leftSide, bool enabled) {
	button->SetLabel(std::move(text));
	button->SetDisabled(!enabled);
	endX = leftSide ? 15 : 335;
	startX = leftSide ? -305 : 640;
}

std::string SideButton::Label() const { return button->label->Text(); }
