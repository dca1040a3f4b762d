#pragma once

#include "game/ui/widgets/offer_row.h"

#include <map>
#include <span>

// What the menus offer, each in its order. An entry leads to its screen; what another one does is said by who
// shows the menu, and as long as he says nothing it is left out.
namespace MenuCatalogue {

struct Entry {
	const char *text, *picture; // a key, as for MakeOffer
	int screen = 0;
	int (*count)() = nullptr; // in its badge
};
using Menu = std::span<const Entry>;

extern const Menu more, about, help, guide, together, friends, shop, boxFull, pause;

// What can be told of an entry only now. What stays empty is as the catalogue has it.
struct Detail {
	Fn onTap;
	std::string about, price, priceIcon;
};
using Details = std::map<std::string_view, Detail>; // by the entry's text
std::vector<RowPointer> MakeRows(Menu, const Details& = {});

} // namespace MenuCatalogue
