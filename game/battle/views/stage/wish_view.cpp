#include "game/battle/views/stage/wish_view.h"

#include "engine/engine.h"
#include "game/battle/rules/element.h"
#include "game/battle/views/digits.h"
#include "game/battle/views/signs.h"
#include "game/battle/views/stage/wish_ring.h"
#include "game/ui/ui_parts.h"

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
	return demand.state != EnemyDemand::State::Open || demand.combos > 0 || !demand.elements.empty() ||
		   !demand.cells.empty();
}

WishRing::Mark Light(bool isLit, Colour colour) {
	return {sprites, isLit ? "pip" : "pip_open", isLit ? colour : Colour(1)};
}

WishRing::Mark Gem(int element) { return {gems, fmt::format("gem_{}", element)}; }

} // namespace

float WishView::Take(float size) {
	width += size + gap;
	return width - gap - size / 2;
}

void WishView::AddPicture(const char* atlas, std::string_view name, float size) {
	AddSprite(Object(), atlas, name, Take(size), 0, -1).FitTo({size, 0});
}

void WishView::Show(const EnemyDemand& demand, const EnemyBonds& bonds, int mark) {
	if (demand == shown && bonds.food == food && bonds.eaten == eaten && mark == sign) return;
	const bool hasEaten = bonds.eaten > eaten;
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
	if (sign == 0 || (!HasWish(demand) && food == Element::none)) return;
	ShowPlate();
	if (hasEaten) Object().Children().back()->Get<Sprite>()->colour = Look::warning;
}

void WishView::ShowPlate() {
	width = margin;
	Signs::Add(Object(), std::to_string(sign), {Take(signSize), 0}, -1, signSize);
	// Those that ask for another number each turn have none on their sign.
	if (shown.combos > 0 && sign >= firstLock) AddDigits(Object(), Take(17), 0, -1, 25).Write(shown.combos);
	if (food != Element::none) AddPicture(gems, fmt::format("gem_{}", food), gemSize);
	using enum EnemyDemand::State;
	if (shown.state != Open) AddPicture(sprites, shown.state == Met ? "met" : "missed", markSize);
	width += margin - gap;

	auto& plate = AddPart(Object(), "plate", 0, -height / 2).Add<SlicedSprite>();
	plate.Show(Engine::Get().resources.Load<Atlas>(sprites), "wish");
	plate.anchor = Anchor::UpperLeft;
	plate.size = {width, height};
	plate.Object().SetLocalPosition({0, height / 2, 0});
	plate.colour = shown.state == Met ? Look::good : shown.state == Missed ? Look::warning : Colour(1);

	const float scale = std::min(room / width, 1.0f);
	for (GameObject* part : Object().Children())
		part->SetLocalPosition(part->LocalPosition() - Vec3(width / 2, 0, 0));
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
	for (int i = 0; i < std::min(shown.combos, mostPips); ++i)
		marks.push_back(Light(shown.state == Missed || (i < shown.combosMade) != isLimit, light));
	std::vector<int> elements = shown.elements;
	elements.insert(elements.end(), shown.cleared.begin(), shown.cleared.end());
	std::ranges::sort(elements);
	for (const int element : elements)
		marks.push_back(std::ranges::count(shown.cleared, element) ? Light(true, light) : Gem(element));
	for (int i = 0; i < std::min(eaten, mostPips); ++i) marks.push_back(Gem(food));
	ring->Show(marks);
}

void WishView::Strike() {
	if (shown.state == EnemyDemand::State::Met) ring->Break();
}
