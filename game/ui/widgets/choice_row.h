#pragma once

#include "game/ui/widgets/menu_row.h"

// A large row that says what a place or an offer is good for. Its picture is one of ui/goods.
struct ChoiceRecord : RowRecord {
	std::string about;
	std::string price, priceIcon; // on the right; the icon is one of ui/common
};

class ChoiceRow : public MenuRow {
public:
	Ref<TextLabel> about, price;
	Ref<Sprite> priceIcon;
	Ref<SlicedSprite> plate; // behind the count

protected:
	void OnShow() override;
};

// Its texts are `key` and "<key>_about".
std::shared_ptr<ChoiceRecord> MakeChoice(std::string_view key, const char* picture, Fn onTap);

void RegisterChoiceRow(); // "row/choice"
