/*
 * Keeps a row of badges in step with the signs given to Show, and opens a panel that explains
 * them. Show matches old badges to the new signs by name, then reuses, adds or shrinks them and
 * fits the touch area to the row. The button calls Explain and Close, and Update closes the panel
 * when a new touch begins.
 */
#include "game/battle/views/team/sign_row.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"
#include "game/core/game_text.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

using BattleLayout::signStep, BattleLayout::firstSign;

constexpr float size = 34;
constexpr float moveSeconds = 0.25f, leaveSeconds = 0.2f;

} // namespace

SignRow& SignRow::Create(GameObject& view) {
	GameObject& object = AddPart(view, "signs", 0, BattleLayout::signsY, BattleDepth::header);
	auto& row = object.Add<SignRow>();
	row.area = object.Add<BoxCollider>();
	// The row takes no touches until Show gives the area a size.
	row.area->SetSize(Vec3(0));
	auto& button = object.Add<BoardButton>();
	button.held = button.tapped = [&row] { row.Explain(); };
	button.released = [&row] { row.Close(); };
	return row;
}

// What a tap has opened stays until the next touch.
void SignRow::Update() {
	const auto touches = Engine::Get().input.Touches();
	if (panel && !touches.empty() && touches.front().phase == Touch::Began) Close();
}

// Those that stay move up into the gaps.
void SignRow::Show(std::vector<Sign> shown) {
	// Set even when the list turns out unchanged, so only the very first call puts its signs up
	// without introducing them.
	const bool isNews = std::exchange(isOpen, true);
	if (shown == signs) return;
	signs = std::move(shown);
	std::vector<Badge> old = std::exchange(badges, {});
	int news = 0;
	for (const Sign& sign : signs) {
		const float x = firstSign + signStep * float(badges.size());
		const auto kept = std::ranges::find(old, sign.name, &Badge::name);
		if (kept == old.end()) {
			badges.push_back(AddBadge(sign.name, x));
			if (isNews) Introduce(badges.back(), news++);
		} else {
			// Copied before the erase, which makes the iterator invalid. The erase also keeps two
			// signs of the same name from sharing one badge.
			Badge& badge = badges.emplace_back(*kept);
			old.erase(kept);
			// x is where the badge is bound, not where it is now, so a slide under way is not
			// started again.
			if (std::exchange(badge.x, x) != x) Tween(*badge.object).MoveX(x, moveSeconds);
		}
		badges.back().count->Write(sign.count);
	}
	for (const Badge& badge : old) {
		Tween(*badge.object).Scale(0, leaveSeconds);
		Destroy(badge.object, leaveSeconds);
	}
	const float width = firstSign + signStep * float(badges.size());
	// The centre lies at half the width, so the area begins at the left end of the row.
	area->SetSize(badges.empty() ? Vec3(0) : Vec3(width, size, 0), {width / 2, 0, 0});
}

SignRow::Badge SignRow::AddBadge(const std::string& name, float x) {
	GameObject& object = AddPart(Object(), "sign", x);
	Signs::Add(object, name, {0, 0}, 0, size);
	Digits& count = AddDigits(object, {size / 2 - 1, -9, signStep - size, 22}, -1, Anchor::Left);
	return {name, object, count, x};
}

// It comes large and before all eyes, beside others that come with it, and then takes its place.
void SignRow::Introduce(const Badge& badge, int place) {
	constexpr float large = 3, popSeconds = 0.2f, readSeconds = 0.5f, aside = 150;
	constexpr std::array<float, 3> places{0, -aside, aside};
	GameObject& object = *badge.object;
	const Vec3 home = object.Position();
	// The first goes to the middle, the second 150 to the left, the third 150 to the right, and a
	// fourth to the middle again.
	object.SetLocalPosition({screenSize.x / 2 + places[place % 3], -100, -20});
	object.SetLocalScale(Vec3(0.5f));
	Tween(object).Scale(large, popSeconds).Ease(Ease::OutBack);
	Tween(object).Scale(1, moveSeconds).Delay(popSeconds + readSeconds);
	Tween(object).Move(home, moveSeconds).Delay(popSeconds + readSeconds);
}

bool SignRow::Close() {
	if (!panel) return false;
	Destroy(std::exchange(panel, {}));
	return true;
}

void SignRow::Explain() {
	const float below = BattleLayout::signsY + size / 2 + 6;
	// The panel hangs on the row's parent, not on the row, which is why its height starts from
	// signsY.
	panel = Signs::AddPanel(*Object().Parent(), {.title = GameText::Get("battle_signs"), .signs = signs},
		below, BattleDepth::banners - 5);
}
