/*
 * Compares two lists of drawn pieces by their looks and gathers the boxes of those that came,
 * went, changed order or were repainted. Changes walks both lists once, and Add merges the boxes
 * as they come, so that there are never more than `mostBoxes`.
 */
#include "engine/changes.h"

#include <limits>
#include <unordered_map>

namespace {

constexpr std::size_t mostBoxes = 8;
constexpr long priceOfBox = 10'000; // what one more box costs, in pixels

// Grows one of them where that is cheaper than to add another.
void Add(std::vector<PixelBox>& boxes, PixelBox added) {
	while (true) {
		// Once the list is full, any price will do, so a partner is always found.
		long cheapest = boxes.size() < mostBoxes ? priceOfBox : std::numeric_limits<long>::max();
		auto partner = boxes.end();
		for (auto box = boxes.begin(); box != boxes.end(); ++box) {
			// The pixels a merged box would cover for nothing. Two boxes of 100 by 100 with a gap
			// of 50 between them cost 25,000 - 20,000 = 5,000, less than another box, so they
			// merge.
			const long price = box->With(added).Area() - box->Area() - added.Area();
			if (price >= cheapest) continue;
			cheapest = price;
			partner = box;
		}
		if (partner == boxes.end()) break;
		added = added.With(*partner); // and may reach others now
		boxes.erase(partner);
	}
	boxes.push_back(added);
}

} // namespace

std::vector<PixelBox> Changes(std::span<const DrawnPiece> before, std::span<const DrawnPiece> now) {
	std::vector<PixelBox> boxes;
	const auto differs = [&](const DrawnPiece& piece) {
		if (!piece.box.IsEmpty()) Add(boxes, piece.box);
	};
	std::unordered_multimap<std::uint64_t, std::size_t> places; // filled once something isn't where it was
	const auto findFrom = [&](std::size_t next, std::uint64_t look) {
		// While nothing has moved, the next piece matches and the map is never filled.
		if (next < before.size() && before[next].look == look) return next;
		if (places.empty())
			for (std::size_t i = next; i < before.size(); ++i) places.emplace(before[i].look, i);
		std::size_t found = before.size();
		const auto [from, to] = places.equal_range(look);
		for (auto place = from; place != to; ++place)
			if (place->second >= next) found = std::min(found, place->second);
		return found;
	};

	std::size_t next = 0;
	for (const DrawnPiece& piece : now) {
		const std::size_t same = findFrom(next, piece.look);
		if (same == before.size() || piece.isRepainted) differs(piece);
		if (same == before.size()) continue;
		// What was skipped is gone or has moved. From A B C to A C B, the old B is noted here, and
		// the new B finds no match later.
		for (; next < same; ++next) differs(before[next]);
		++next;
	}
	for (; next < before.size(); ++next) differs(before[next]);
	return boxes;
}
