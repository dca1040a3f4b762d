#include "game/battle/views/team/sign_row.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"
#include "game/core/game_text.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/press_effect.h"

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
			badges.push_back(*kept);
			old.erase(kept);
			Tween(*badges.back().object).MoveX(x, moveSeconds);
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

SignRow::Badge SignRow::AddBadge(const std::string& name, float x) {
	GameObject& object = AddPart(Object(), "sign", x);
	Signs::Add(object, name, {0, 0}, 0, size);
	PressEffect::Pop(object);
	Digits& count = AddDigits(object, 9, 10, -1, 20);
	count.maxWidth = size;
	return {name, object, count};
}

void SignRow::Explain() {
	const float below = BattleLayout::signsY + size / 2 + 6;
	panel = Signs::AddPanel(*Object().Parent(), {.title = GameText::Get("battle_signs"), .signs = signs},
		below, BattleDepth::banners - 5);
}
