#include "game/ui/framework/shared_parts.h"

#include "engine/tween.h"
#include "game/core/game_text.h"
#include "game/ui/look.h"
#include "game/ui/widgets/text_label.h"

void SharedPart::Slide(float from, float to, float delay) {
	GameObject& object = Object();
	SetActive(true);
	StopTweens(object);
	const Vec3 place = object.LocalPosition();
	object.SetLocalPosition({from, place.y, place.z});
	Tween(object).MoveX(to, Look::slideSeconds).Delay(delay).Ease(Ease::OutCubic);
}

void SharedPart::Show(float delay) { Slide(hiddenX, shownX, delay); }

void SharedPart::Hide(float delay) { Slide(shownX, hiddenX, delay); }

void SharedPart::Park(GameObject& holder) {
	StopTweens(Object());
	Object().Attach(holder);
	SetActive(false);
}

void TitleBar::SetTitle(std::string_view key) { label->SetText(GameText::Get(key)); }

void TitleBar::ShowNormal() { back->SetActive(true); }

void InfoBar::Setup() { label->SetText({}); }

void InfoBar::SetText(std::string text) { label->SetText(std::move(text)); }

void SideButton::Configure(std::string text, bool leftSide, bool enabled) {
	button->SetLabel(std::move(text));
	button->SetDisabled(!enabled);
	shownX = leftSide ? 15 : 335;
	hiddenX = leftSide ? -305 : 640;
}

std::string SideButton::Label() const { return button->label->Text(); }
