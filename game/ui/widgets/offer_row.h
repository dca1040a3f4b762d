#pragma once

#include "game/ui/widgets/menu_row.h"

// A large row that says what a place or an offer is good for. Its picture is one of ui/goods.
struct OfferRecord : RowRecord {
	std::string about;
	std::string price, priceIcon; // on the right; the icon is one of ui/common
};

class OfferRow : public MenuRow {
public:
	Ref<TextLabel> about, price;
	Ref<Sprite> priceIcon;
	Ref<SlicedSprite> plate; // behind the count

protected:
	void OnShow() override;
};

// Picture and name.
class TileRow : public MenuRow {
public:
	Ref<SlicedSprite> plate;

protected:
	void OnShow() override;
};

// Its texts are `key` and, if there is one, "<key>_about".
std::shared_ptr<OfferRecord> MakeOffer(std::string_view key, const char* picture, Fn onTap);

void RegisterOfferRow(); // "row/offer", and "row/tile": three side by side
