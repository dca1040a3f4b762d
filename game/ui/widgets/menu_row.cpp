/*
 * Fills a list row from a shared record: Show stores it, then calls the virtual OnShow, so derived
 * rows find it in `record`. A prefab may lack the badge or icon, but not the label.
 */
#include "game/ui/widgets/menu_row.h"

#include "engine/prefab.h"
#include "game/ui/look.h"
#include "game/ui/widgets/status_header.h"

#include <array>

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

void MenuRow::SetButtonStyle(ButtonStyle style) {
	// Indexed by ButtonStyle, so the order has to stay Plain, Quiet, Main.
	constexpr std::array looks{"row", "button_quiet", "button"};
	background->Show(looks[int(style)]);
	if (style == ButtonStyle::Main)
		label->SetColor(Look::onAccent);
	else
		label->ResetColor();
}
