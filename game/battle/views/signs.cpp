/*
 * Collects the rules at work in a battle or on an enemy as Signs, and draws them as icons or as a
 * panel that explains them. A sign's name serves twice: behind "icon_" it picks the picture,
 * behind "sign_" the sentence. AddPanel keeps the order of the list it gets and stacks its lines
 * through one StackLayout. Touch box and shadow come last, because they need the finished height.
 */
#include "game/battle/views/signs.h"

#include "game/battle/rules/active_skill_lasting.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/status.h"
#include "game/battle/views/battle_palette.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/ui/effects/fading_band.h"
#include "game/ui/stack_layout.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr const char* icons = "battle/icons";

// Three significant digits: 2.5 gives "x2.5" and 1.3333 gives "x1.33". TellCount knows a factor by
// the leading x.
std::string Factor(float value) { return fmt::format("x{:.3g}", value); }

// Takes any list of pointers to things with an iconId and a GetCountText. Inside Signs it has to
// be called as ::Add, since Signs::Add hides it there.
template <class Statuses> void Add(std::vector<Sign>& signs, const Statuses& statuses) {
	for (const auto& status : statuses)
		signs.push_back({std::to_string(status->iconId), status->GetCountText()});
}

void AddArmedMove(std::vector<Sign>& signs, const ArmedMove& move) {
	if (move.mayPause) signs.push_back({"armed_time", fmt::format("{:.0f}", move.seconds)});
	if (move.isFree) signs.push_back({"armed_free", ""});
	// The greatest worth stands for them all; at 1 or less it gets no sign.
	const float worth = std::ranges::max(move.worths);
	if (worth > 1) signs.push_back({"armed_worth", Factor(worth)});
}

// The first case that fits wins, so the exact terms go before the ready-made count. An amount
// below 1 is a share, 0.25 becoming "25%"; from 1 on it is a plain number without its fraction.
std::string TellCount(const Sign& sign) {
	if (const float amount = sign.terms.amount; amount > 0)
		return amount < 1 ? fmt::format("{:.3g}%", 100 * amount) : Common::FormatNumber(int(amount));
	if (sign.terms.factor > 0) return Factor(sign.terms.factor);
	if (sign.terms.turns > 0 && sign.terms.to == Element::none)
		return GameText::FormatCount(sign.terms.turns, "battle_turn");
	// What remains is a factor with its x, the seconds of the armed move, or turns. Turns must
	// start with a number, or stoi throws.
	const bool isTurns = !sign.count.empty() && sign.count[0] != 'x' && sign.name != "armed_time";
	if (isTurns) return GameText::FormatCount(std::stoi(sign.count), "battle_turn");
	return sign.name == "armed_time" ? sign.count + " s" : sign.count;
}

} // namespace

std::vector<Sign> Signs::OfBattle(const Battle& battle) {
	const BattleController& rules = battle.rules;
	std::vector<Sign> signs;
	::Add(signs, rules.teamEffects);
	for (const auto& lasting : battle.skills.lasting)
		signs.push_back({fmt::format("lasting_{}", lasting.skill->group), ""});
	AddArmedMove(signs, battle.board.GetArmedMove());
	float waited = 0;
	for (const auto& skill : {rules.leaderSkill, rules.helperSkill})
		if (skill) waited = std::max(waited, skill->GetWaitingFactor());
	if (waited > 1) signs.push_back({"waiting", Factor(waited)});
	::Add(signs, rules.fieldEffects);
	return signs;
}

std::vector<Sign> Signs::OfEnemy(const EnemyInstance& enemy) {
	std::vector<Sign> signs;
	const auto& attribute = enemy.stats.attribute;
	// A mark of 0 gives no sign. A mark without an attribute still gets its picture, with empty
	// terms.
	if (enemy.attributeMark != 0)
		signs.push_back(
			{std::to_string(enemy.attributeMark), "", attribute ? attribute->GetTerms() : EnemyTerms()});
	::Add(signs, enemy.statuses);
	return signs;
}

Sprite& Signs::Add(GameObject& parent, std::string_view name, Vec2 place, float z, float size) {
	auto& sign = AddSprite(parent, icons, fmt::format("icon_{}", name), place.x, place.y, z);
	sign.FitTo({size, 0});
	return sign;
}

void Signs::Show(Sprite& sprite, std::string_view name) { sprite.Show(fmt::format("icon_{}", name)); }

GameObject& Signs::AddPanel(GameObject& parent, const Panel& told, float top, float z) {
	constexpr float width = 600, side = 24, size = 44, textX = side + size + 16, gap = 12, countWidth = 76;
	GameObject& panel = AddPart(parent, "signs", (screenSize.x - width) / 2, top, z);
	StackLayout lines(panel, 14);
	const auto addElement = [&](int element, float x) {
		// Made at height 0; AddBeside puts it in the line added last, so the title has to be added
		// before its gems.
		Sprite& gem = AddSprite(panel, Look::common, fmt::format("element_{}", element), x, 0, -2);
		gem.scale = Vec2(0.8f);
		lines.AddBeside(gem);
	};
	const float titleX = told.element >= 0 ? side + 48 : side;
	TextLabel& title =
		AddLabel(panel, "", titleX, 0, -2, {.anchor = Anchor::Left, .width = width - titleX - side});
	title.SetText(told.title, Look::accent);
	lines.Add(title.Mesh());
	if (told.element >= 0) addElement(told.element, side + 18);
	if (told.weakness != Element::none) {
		addElement(told.weakness, width - side - 18);
		lines.AddBeside(AddLabel(panel, "battle_beaten_by", width - side - 46, 0, -2,
			{.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Right})
							.Mesh());
	}

	for (const Sign& sign : told.signs) {
		lines.AddSpace(gap);
		lines.Add(Add(panel, sign.name, {side + size / 2, 0}, -2, size));
		TextStyle style{
			.size = Look::small + 2, .anchor = Anchor::Left, .width = width - textX - side, .wraps = true};
		const std::string key = "sign_" + sign.name;
		std::string text = GameText::Format(key, {{"times", fmt::format("{:g}", sign.terms.factor)}});
		// If filling in the factor changes nothing, the sentence has no place for it and the
		// number goes to the right edge. Otherwise it is in the sentence already and is not told
		// twice. Up to the end of the loop `told` means this text, not the panel's data.
		const std::string told = text == GameText::Get(key) ? TellCount(sign) : "";
		// The sentence wraps earlier to leave the right edge free: 600 - 84 - 24 = 492 wide, or
		// 416 beside a count or gem.
		if (!told.empty() || sign.terms.to != Element::none) style.width -= countWidth;
		TextLabel& label = AddLabel(panel, "", textX, 0, -2, style);
		label.SetText(std::move(text));
		lines.AddBeside(label.Mesh());
		for (const auto& [element, x] :
			{std::pair(sign.terms.from, width - side - 58), {sign.terms.to, width - side - 14}})
			if (element != Element::none) addElement(element, x);
		if (told.empty()) continue;
		TextLabel& count = AddLabel(panel, "", width - side, 0, -2,
			{.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Right});
		count.SetText(told);
		lines.AddBeside(count.Mesh());
	}
	if (!told.note.empty()) {
		lines.AddSpace(gap);
		TextLabel& note = AddLabel(
			panel, "", side, 0, -2, {.size = Look::small + 2, .colour = Look::quiet, .anchor = Anchor::Left});
		note.SetText(told.note);
		lines.Add(note.Mesh());
	}
	lines.AddSpace(16);
	lines.Finish("dialog", width);
	const float height = lines.Height();
	AddTouchBox(panel, {0, 0, width, height});
	auto& shadow = AddPart(panel, "shadow", 0, 0, 1).Add<ShadowStrip>();
	constexpr float inset = 14; // behind the round corners
	// Heights grow upwards here, so the lower edge is negative: a panel 200 high has it at 14 -
	// 200 = -186.
	const float right = width - inset, bottom = inset - height;
	shadow.shape = {{inset, -inset}, {right, -inset}, {right, bottom}, {inset, bottom}};
	shadow.light = {width / 2, width}; // high above
	shadow.reach = 44;
	shadow.colour = BattlePalette::Shade(0.5f);
	return panel;
}
