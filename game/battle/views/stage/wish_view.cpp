#include "game/battle/views/stage/wish_view.h"

#include "engine/engine.h"
#include "game/battle/rules/element.h"
#include "game/battle/views/digits.h"
#include "game/battle/views/signs.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr const char *sprites = "battle/sprites", *gems = "battle/gems";
constexpr float height = 38, signSize = 32, gemSize = 27, pipSize = 15, markSize = 25;
constexpr float margin = 6, gap = 2;
constexpr int mostPips = 7;
constexpr int firstLock = 186; // of the signs

// An enemy may ask for nothing, or its wish may be fulfilled.
bool HasWish(const EnemyDemand& demand) {
	return demand.state != EnemyDemand::State::Open || demand.combos > 0 || !demand.elements.empty() ||
		   !demand.cells.empty();
}

} // namespace

float WishView::Take(float size) {
	width += size + gap;
	return width - gap - size / 2;
}

void WishView::AddPicture(const char* atlas, std::string_view name, float size, float alpha) {
	auto& picture = AddSprite(Object(), atlas, name, Take(size), 0, -1);
	picture.FitTo({size, 0});
	picture.colour.a = alpha;
}

void WishView::AddPip(bool isMade, Colour colour) {
	AddPicture(sprites, isMade ? "pip" : "pip_open", pipSize);
	Object().Children().back()->Get<Sprite>()->colour = colour;
}

// Where too many are asked about, there are no empty places that invite to fill them.
void WishView::AddCombos(const EnemyDemand& demand) {
	const bool isLimit = demand.measure == EnemyDemand::Measure::AtMost;
	const bool isMissed = demand.state == EnemyDemand::State::Missed;
	const int count = isLimit ? demand.combosMade : std::max(demand.combos, demand.combosMade);
	for (int i = 0; i < std::min(count, mostPips); ++i) {
		const bool isMade = i < demand.combosMade;
		AddPip(isMade, isMissed ? Look::warning : isMade ? Look::accent : Look::quiet);
	}
}

void WishView::Show(const EnemyDemand& demand, const EnemyBonds& bonds, int mark) {
	if (demand == shown && bonds.food == food && bonds.eaten == eaten && mark == sign) return;
	const bool hasEaten = bonds.eaten > eaten;
	shown = demand;
	food = bonds.food;
	eaten = bonds.eaten;
	sign = mark;
	for (GameObject* old : Object().Children()) Destroy(*old);
	width = 0;
	if (sign == 0 || (!HasWish(demand) && food == Element::none)) return;

	width = margin;
	Signs::Add(Object(), std::to_string(sign), {Take(signSize), 0}, -1, signSize);
	if (demand.combos > 0) {
		// Those that ask for another number each turn have none on their sign.
		if (sign >= firstLock) AddDigits(Object(), Take(17), 0, -1, 25).Write(demand.combos);
		AddCombos(demand);
	}
	std::vector<int> elements = demand.elements;
	elements.insert(elements.end(), demand.cleared.begin(), demand.cleared.end());
	std::ranges::sort(elements);
	for (const int element : elements) {
		const bool isCleared = std::ranges::count(demand.cleared, element);
		AddPicture(gems, fmt::format("gem_{}", element), gemSize, isCleared ? 0.3f : 1);
		if (isCleared) {
			auto& tick = AddSprite(Object(), sprites, "met", width - gap - gemSize / 2, 0, -2);
			tick.FitTo({gemSize * 0.8f, 0});
		}
	}
	if (food != Element::none) {
		AddPicture(gems, fmt::format("gem_{}", food), gemSize);
		for (int i = 0; i < std::min(eaten, mostPips); ++i) AddPip(true, Look::warning);
	}
	using enum EnemyDemand::State;
	if (demand.state != Open) AddPicture(sprites, demand.state == Met ? "met" : "missed", markSize);
	width += margin - gap;

	auto& plate = AddPart(Object(), "plate", 0, -height / 2).Add<SlicedSprite>();
	plate.Show(Engine::Get().resources.Load<Atlas>(sprites), "wish");
	plate.anchor = Anchor::UpperLeft;
	plate.size = {width, height};
	plate.Object().SetLocalPosition({0, height / 2, 0});
	plate.colour = demand.state == Met                  ? Look::good
				   : demand.state == Missed || hasEaten ? Look::warning
														: Colour(1);

	const float scale = std::min(room / width, 1.0f);
	for (GameObject* part : Object().Children())
		part->SetLocalPosition(part->LocalPosition() - Vec3(width / 2, 0, 0));
	StopTweens(Object());
	Object().SetLocalScale(Vec3(scale));
	Tween(Object()).Punch(1.12f * scale, 0.3f);
}
