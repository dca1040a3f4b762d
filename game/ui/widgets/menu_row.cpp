#include "game/ui/widgets/menu_row.h"

#include "game/ui/look.h"
#include "game/ui/widgets/press_effect.h"

void MenuRow::Show(RowPointer next) {
	record = std::move(next);
	OnShow();
}

void MenuRow::OnShow() {
	label->SetText(record->text);
	if (badge) badge->SetText(record->count > 0 ? std::to_string(record->count) : "");
	if (icon) {
		icon->SetEnabled(!record->icon.empty());
		if (!record->icon.empty()) icon->Show(record->icon);
	}
}

void MenuRow::SetClosed(std::function<void(int, int)> callback) { closed = std::move(callback); }

void MenuRow::Close(int a, int b) {
	if (const auto callback = std::exchange(closed, {})) callback(a, b);
}

float MenuRow::Slide(float from, float to, float delay, Ease ease) {
	PlaceAt(Object().IsActive() ? from : to);
	Tween(*body).MoveX(to, Look::slideSeconds).Delay(delay).Ease(ease);
	return delay + Look::slideSeconds;
}

float MenuRow::SlideIn(float delay) { return Slide(hiddenX, shownX, delay, Ease::OutCubic); }

float MenuRow::SlideOut(float delay) { return Slide(shownX, hiddenX, delay, Ease::InCubic); }

void MenuRow::SnapIn() { PlaceAt(shownX); }

void MenuRow::SnapOut() { PlaceAt(hiddenX); }

void MenuRow::PlaceAt(float x) {
	StopTweens(*body);
	const Vec3 place = body->LocalPosition();
	body->SetLocalPosition({x, place.y, place.z});
}

void MenuRow::Press() {
	PressEffect::Press(*body);
	TapButton::Press();
}

void MenuRow::Release() {
	PressEffect::Release(*body);
	TapButton::Release();
}
