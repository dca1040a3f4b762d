#include "game/battle/views/team/skill_info.h"

#include "game/battle/views/battle_layout.h"
#include "game/battle/views/team/member_skills.h"
#include "game/net/monster.h"
#include "game/ui/ui_parts.h"

#include <fmt/format.h>

namespace {

constexpr float width = 560, headHeight = 90, skillHeight = 110, gap = 12;
constexpr int helperSlot = 5;

struct Entry {
	std::string name, state, text;
};

// What it can do, and what it does for the whole team as long as it leads.
std::vector<Entry> EntriesOf(const PlayerMonsterInstance& member) {
	std::vector<Entry> entries;
	for (const auto& skill : SkillsOf(member)) {
		const NormalSkill told(skill.id);
		entries.push_back(
			{told.Name(), IsLocked(skill) ? "" : ChargeText(skill.turnsLeft), told.Description()});
	}
	const LeaderSkillRef leaderSkill = Monster(member.stats.monsterId).LeaderSkill();
	const bool leads = member.listIndex == 0 || member.slotIndex == helperSlot;
	if (leads && leaderSkill.id != 0)
		entries.push_back({leaderSkill.Name(), GameText::Get("leader_caption"), leaderSkill.Description()});
	return entries;
}

} // namespace

GameObject& AddSkillInfo(GameObject& view, const PlayerMonsterInstance& member) {
	const auto& stats = member.stats;
	const auto entries = EntriesOf(member);
	const float height = headHeight + skillHeight * float(entries.size());
	// Above the row, or over the board if there is too much to tell.
	float top = BattleLayout::memberTop - gap - height;
	if (top < gap) top = BattleLayout::boardTop + gap;
	GameObject& panel =
		AddPart(view, "skill info", (screenSize.x - width) / 2, top, BattleDepth::banners - 5);
	AddFrame(panel, "dialog", {0, 0, width, height});
	AddSprite(panel, Look::common, fmt::format("element_{}", stats.element), 44, 45, -2);
	const TextStyle left{.size = Look::small + 2, .colour = Look::quiet, .anchor = Anchor::Left};
	TextStyle name = left, text = left, right = left;
	name.size = Look::body + 4;
	name.colour = Look::text;
	right.anchor = Anchor::Right;
	AddLabel(panel, "", 78, 32, -2, name).SetText(Monster(stats.monsterId).Name());
	AddLabel(panel, "", 78, 64, -2, left)
		.SetText(fmt::format("{} {:.0f}   {} {:.0f}", GameText::Get("attack"), member.Attack(),
			GameText::Get("recovery"), stats.recovery));
	if (member.boundTurns > 0) {
		const auto turns = GameText::FormatCount(member.boundTurns, "battle_turn");
		AddLabel(panel, "", width - 28, 64, -2, right)
			.SetText(GameText::Format("battle_bound", {{"turns", turns}}), Look::warning);
	}

	text.colour = Look::text;
	text.width = width - 56;
	text.wraps = true;
	text.anchor = Anchor::UpperLeft;
	for (std::size_t i = 0; i < entries.size(); ++i) {
		const float y = headHeight + skillHeight * float(i);
		AddLabel(panel, "", 28, y + 14, -2, left).SetText(entries[i].name, Look::accent);
		AddLabel(panel, "", width - 28, y + 14, -2, right).SetText(entries[i].state);
		AddLabel(panel, "", 28, y + 34, -2, text).SetText(entries[i].text);
	}
	return panel;
}
