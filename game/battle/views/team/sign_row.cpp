#include "game/battle/views/team/sign_row.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"
#include "game/core/game_text.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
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
	row.area->SetSize(Vec3(0));
	auto& button = object.Add<BoardButton>();
	button.held = [&row] { row.Explain(); };
	button.released = [&row] {
		if (row.panel) Destroy(row.panel);
	};
	return row;
}

// Those that stay move up into the gaps.
void SignRow::Show(std::vector<Sign> shown) {
	if (shown == signs) return;
	signs = std::move(shown);
	std::vector<Badge> old = std::exchange(badges, {});
	for (const Sign& sign : signs) {
		const float x = firstSign + signStep * float(badges.size());
		const auto kept = std::ranges::find(old, sign.name, &Badge::name);
		if (kept == old.end()) {
			badges.push_back(AddBadge(sign.name, x));
		} else {
			Badge& badge = badges.emplace_back(*kept);
			old.erase(kept);
			if (std::exchange(badge.x, x) != x) Tween(*badge.object).MoveX(x, moveSeconds);
		}
		badges.back().count->Write(sign.count);
	}
	for (const Badge& badge : old) {
		Tween(*badge.object).Scale(0, leaveSeconds);
		Destroy(badge.object, leaveSeconds);
	}
	const float width = firstSign + signStep * float(badges.size());
	area->SetSize(badges.empty() ? Vec3(0) : Vec3(width, size, 0), {width / 2, 0, 0});
}

// It comes large and before all eyes, and then takes its place.
SignRow::Badge SignRow::AddBadge(const std::string& name, float x) {
	constexpr float large = 3, popSeconds = 0.2f, readSeconds = 0.5f;
	constexpr Vec2 stage{screenSize.x / 2, 100};
	GameObject& object = AddPart(Object(), "sign", stage.x, stage.y, -20);
	Signs::Add(object, name, {0, 0}, 0, size);
	object.SetLocalScale(Vec3(0.5f));
	Tween(object).Scale(large, popSeconds).Ease(Ease::OutBack);
	Tween(object).Scale(1, moveSeconds).Delay(popSeconds + readSeconds);
	Tween(object).Move(Object().Position() + Vec3(x, 0, 0), moveSeconds).Delay(popSeconds + readSeconds);

	Digits& count = AddDigits(object, size / 2 - 1, 2, -1, 22);
	count.anchor = Anchor::Left;
	count.maxWidth = signStep - size;
	return {name, object, count, x};
}

void SignRow::Explain() {
	const float below = BattleLayout::signsY + size / 2 + 6;
	panel = Signs::AddPanel(*Object().Parent(), {.title = GameText::Get("battle_signs"), .signs = signs},
		below, BattleDepth::banners - 5);
}
