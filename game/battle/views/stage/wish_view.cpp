/*
 * Shows an enemy's demand as a plate with a sign and as marks in the ring. Show is the way in: it
 * returns if nothing has changed, otherwise stores the new state, rebuilds the ring and then, if
 * there is something to tell, the plate. Both parts read only the stored state, so it must be set
 * before they are called. A width of zero means that no plate is shown.
 */
#include "game/battle/views/stage/wish_view.h"

#include "engine/engine.h"
#include "game/battle/rules/element.h"
#include "game/battle/views/digits.h"
#include "game/battle/views/signs.h"
#include "game/battle/views/stage/wish_ring.h"
#include "game/ui/placing.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr const char *sprites = "battle/sprites", *gems = "battle/gems";
constexpr float height = 38, signSize = 32, gemSize = 27, markSize = 25;
constexpr float margin = 6, gap = 2;
constexpr int mostPips = 10;
constexpr int firstLock = 186; // of the signs

// An enemy may ask for nothing, or its wish may be fulfilled.
bool HasWish(const EnemyDemand& demand) {
	// A demand that is met or missed still counts, so its result stays visible even when nothing
	// is left to ask for.
	return demand.state != EnemyDemand::State::Open || demand.combos > 0 || !demand.elements.empty() ||
		   !demand.cells.empty();
}

WishRing::Mark Light(bool isLit, Colour colour) {
	return {sprites, isLit ? "pip" : "pip_open", isLit ? colour : Colour(1)};
}

WishRing::Mark Gem(int element) { return {gems, fmt::format("gem_{}", element)}; }

} // namespace

void WishView::Show(const EnemyDemand& demand, const EnemyBonds& bonds, int mark) {
	if (demand == shown && bonds.food == food && bonds.eaten == eaten && mark == sign) return;
	// Compared before the stored values are overwritten below.
	const bool hasEaten = bonds.eaten > eaten;
	// Another number of combos, or any count that has gone down, means a new demand. The ring is
	// then closed, so its marks come out of the middle again instead of changing in place.
	const bool isNew = demand.combos != shown.combos || demand.combosMade < shown.combosMade ||
					   demand.cleared.size() < shown.cleared.size() || bonds.eaten < eaten;
	if (isNew) ring->Close();
	shown = demand;
	food = bonds.food;
	eaten = bonds.eaten;
	sign = mark;
	for (GameObject* old : Object().Children()) Destroy(*old);
	width = 0;
	ShowRing();
	// The ring has been updated by now; only the plate depends on a sign and on a wish or food.
	if (sign == 0 || (!HasWish(demand) && food == Element::none)) return;
	ShowPlate();
	// Relies on ShowPlate adding the plate as its last child; a part added after it would be
	// coloured instead.
	if (hasEaten) Object().Children().back()->Get<Sprite>()->colour = Look::warning;
}

void WishView::ShowPlate() {
	using enum EnemyDemand::State;
	std::vector<Renderer*> row{&Signs::Add(Object(), std::to_string(sign), {0, 0}, -1, signSize)};
	// Those that ask for another number each turn have none on their sign.
	if (shown.combos > 0 && sign >= firstLock) {
		Digits& count = AddDigits(Object(), 0, 0, -1, 25);
		count.Write(shown.combos);
		row.push_back(&count);
	}
	const auto addPicture = [&](const char* atlas, std::string_view name, float size) {
		Sprite& picture = AddSprite(Object(), atlas, name, 0, 0, -1);
		picture.FitTo({size, 0});
		row.push_back(&picture);
	};
	if (food != Element::none) addPicture(gems, fmt::format("gem_{}", food), gemSize);
	if (shown.state != Open) addPicture(sprites, shown.state == Met ? "met" : "missed", markSize);
	// The row has to be complete before the plate, which takes its width: a row of 60 makes a
	// plate of 72.
	width = PlaceInRow(row, 0, gap) + 2 * margin;

	auto& plate = AddPart(Object(), "plate").Add<SlicedSprite>();
	plate.Show(Engine::Get().resources.Load<Atlas>(sprites), "wish");
	plate.size = {width, height};
	plate.colour = shown.state == Met ? Look::good : shown.state == Missed ? Look::warning : Colour(1);

	// Shrinks to fit but doesn't grow: a width of 120 in a room of 90 gives 0.75, and the punch
	// then goes to 0.84. Earlier tweens are stopped first, so that they don't overwrite the new
	// scale.
	const float scale = std::min(room / width, 1.0f);
	StopTweens(Object());
	Object().SetLocalScale(Vec3(scale));
	Tween(Object()).Punch(1.12f * scale, 0.3f);
}

// A light for each group that is asked for, or that may be cleared at the most; a gem for each element, which
// becomes a light; one for each group that the enemy has eaten.
void WishView::ShowRing() {
	using enum EnemyDemand::State;
	std::vector<WishRing::Mark> marks;
	const Colour light = shown.state == Missed ? Look::warning : Look::accent;
	const bool isLimit = shown.measure == EnemyDemand::Measure::AtMost;
	// With four asked for and one made, one light is on and three are open. For a limit it is the
	// reverse: the one used up goes out and three stay lit. A missed demand lights them all in the
	// warning colour.
	for (int i = 0; i < std::min(shown.combos, mostPips); ++i)
		marks.push_back(Light(shown.state == Missed || (i < shown.combosMade) != isLimit, light));
	std::vector<int> elements = shown.elements;
	elements.insert(elements.end(), shown.cleared.begin(), shown.cleared.end());
	// Sorting both lists together gives an element the same position whichever list holds it, so
	// the ring changes just that mark. Elements 1 and 3 with 2 cleared become gem, light, gem.
	std::ranges::sort(elements);
	for (const int element : elements)
		marks.push_back(std::ranges::count(shown.cleared, element) ? Light(true, light) : Gem(element));
	for (int i = 0; i < std::min(eaten, mostPips); ++i) marks.push_back(Gem(food));
	ring->Show(marks);
}

void WishView::Strike() {
	// Only a met demand breaks the ring; the plate is left as it is.
	if (shown.state == EnemyDemand::State::Met) ring->Break();
}
