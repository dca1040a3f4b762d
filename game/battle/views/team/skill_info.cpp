/*
 * Fills a panel from top to bottom with the member's name, its attack and recovery, a remark about
 * leaders, its bond if it has one, and a block for each skill. EntriesOf first turns the skills
 * into plain texts, which AddSkillInfo then lays out through one StackLayout. The height is known
 * only after the last line, so the panel starts at the top and is moved into place at the end.
 */
#include "game/battle/views/team/skill_info.h"

#include "game/battle/views/battle_layout.h"
#include "game/battle/views/team/member_skills.h"
#include "game/net/monster.h"
#include "game/ui/stack_layout.h"
#include "game/ui/ui_parts.h"

#include <cmath>
#include <fmt/format.h>

namespace {

constexpr float width = 560, side = 28, gap = 12;

struct Entry {
	std::string name, state, text;
};

// As in the monster box, and what the team's skills add or take.
std::string Amount(float own, float now) {
	// Both values are rounded before the subtraction, so that the parts agree with the whole
	// numbers on show: 100.4 raised to 101.6 gives "100 +2", where the bare difference of 1.2
	// would give +1.
	const float added = std::round(now) - std::round(own);
	return added == 0 ? fmt::format("{:.0f}", own) : fmt::format("{:.0f} {:+.0f}", own, added);
}

// What it can do, and what it does for the whole team as long as it leads.
std::vector<Entry> EntriesOf(const PlayerMonsterInstance& member) {
	std::vector<Entry> entries;
	for (const auto& skill : SkillsOf(member)) {
		const NormalSkill told(skill.id);
		// A locked skill leaves its state empty. Where there is no skill object to ask for a
		// charge, the description gets -1 instead.
		entries.push_back({told.Name(), IsLocked(skill) ? "" : ChargeText(skill.turnsLeft),
			told.GetDescription(skill.skill ? skill.skill->GetCharge() : -1)});
	}
	const LeaderSkillRef leaderSkill = Monster(member.stats.monsterId).LeaderSkill();
	// An id of 0 means that the monster has no leader skill.
	if (member.Leads() && leaderSkill.id != 0)
		entries.push_back({leaderSkill.Name(), GameText::Get("leader_caption"), leaderSkill.Description()});
	return entries;
}

} // namespace

GameObject& AddSkillInfo(GameObject& view, const PlayerMonsterInstance& member) {
	const auto& stats = member.stats;
	GameObject& panel = AddPart(view, "skill info", (screenSize.x - width) / 2, 0, BattleDepth::banners - 5);
	constexpr float besideElement = 78;
	const TextStyle left{.size = Look::small + 2, .colour = Look::quiet, .anchor = Anchor::Left};
	TextStyle name = left, note = left, text = left, right = left;
	name.size = Look::body + 4;
	name.colour = Look::text;
	right.anchor = Anchor::Right;
	text.colour = Look::text;
	text.width = width - 2 * side;
	// Text and note end at the same margin: 28 + 504 and 78 + 454 are both 532.
	note.width = width - besideElement - side;
	text.wraps = note.wraps = true;
	const auto add = [&panel](float x, const TextStyle& style, std::string told) -> TextLabel& {
		TextLabel& label = AddLabel(panel, "", x, 0, -2, style);
		label.SetText(std::move(told));
		return label;
	};

	AddSprite(panel, Look::common, fmt::format("element_{}", stats.element), 44, 45, -2);
	StackLayout lines(panel, 18);
	lines.Add(add(besideElement, name, Monster(stats.monsterId).Name()).Mesh());
	lines.AddSpace(4);
	lines.Add(add(besideElement, left,
		fmt::format("{} {}   {} {}", GameText::Get("attack"), Amount(stats.baseAttack, member.Attack()),
			GameText::Get("recovery"), Amount(stats.baseRecovery, stats.recovery * stats.recoveryFactor)))
				  .Mesh());
	lines.Add(add(besideElement, note, GameText::Get("battle_leaders_count")).Mesh());
	if (member.boundTurns > 0) {
		TextLabel& bound = add(besideElement, left, BondText(member.boundTurns));
		bound.SetColor(Look::warning);
		lines.Add(bound.Mesh());
	}
	for (const Entry& entry : EntriesOf(member)) {
		lines.AddSpace(18);
		TextLabel& heading = add(side, left, entry.name);
		heading.SetColor(Look::accent);
		lines.Add(heading.Mesh());
		lines.AddBeside(add(width - side, right, entry.state).Mesh());
		lines.AddSpace(6);
		lines.Add(add(side, text, entry.text).Mesh());
	}
	lines.AddSpace(20);
	lines.Finish("dialog", width);

	// Above the row, or over the board if there is too much to tell.
	float top = BattleLayout::memberTop - gap - lines.Height();
	// The height of the lines decides this, so it can't be tested before Finish.
	if (top < BattleLayout::headerHeight) top = BattleLayout::boardTop + gap;
	panel.Move({0, -top, 0});
	return panel;
}
