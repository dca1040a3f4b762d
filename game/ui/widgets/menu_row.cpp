#include "game/ui/widgets/menu_row.h"

#include "game/ui/widgets/press_effect.h"
#include "game/ui/widgets/status_header.h"

void MenuRow::Show(RowPointer next) {
	record = std::move(next);
	OnShow();
}

void MenuRow::OnShow() {
	label->SetText(record->text);
	if (badge) badge->SetText(record->count > 0 ? NumberPlate::Text(record->count) : "");
	if (icon) {
		icon->SetEnabled(!record->icon.empty());
		if (!record->icon.empty()) icon->Show(record->icon);
	}
}

void MenuRow::SetClosed(std::function<void(int, int)> callback) { closed = std::move(callback); }

void MenuRow::Close(int a, int b) {
	if (const auto callback = std::exchange(closed, {})) callback(a, b);
}

void MenuRow::Press() {
	PressEffect::Press(*body);
	TapButton::Press();
}

void MenuRow::Release() {
	PressEffect::Release(*body);
	TapButton::Release();
}
