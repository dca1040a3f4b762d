#include "game/battle/views/team/skill_info.h"

#include "game/battle/views/battle_layout.h"
#include "game/battle/views/team/member_skills.h"
#include "game/net/monster.h"
#include "game/ui/ui_parts.h"

#include <fmt/format.h>

constexpr float width = 560, headHeight = 90, skillHeight = 110, gap = 12;

GameObject& AddSkillInfo(GameObject& view, const PlayerMonsterInstance& member) {
	const auto& stats = member.stats;
	const auto skills = SkillsOf(member);
	const float height = headHeight + skillHeight * float(skills.size());
	// Above the row, or over the board if there is too much to tell.
	float top = BattleLayout::memberTop - gap - height;
	if (top < gap) top = BattleLayout::boardTop + gap;
	GameObject& panel =
		AddPart(view, "skill info", (screenSize.x - width) / 2, top, BattleDepth::banners - 5);
	AddFrame(panel, "dialog", {0, 0, width, height});
	AddSprite(panel, Look::common, fmt::format("element_{}", stats.element), 44, 45, -2);
	const TextStyle left{.size = Look::small + 2, .colour = Look::quiet, .anchor = Anchor::Left};
	TextStyle name = left, text = left;
	name.size = Look::body + 4;
	name.colour = Look::text;
	AddLabel(panel, "", 78, 32, -2, name).SetText(Monster(stats.monsterId).Name());
	AddLabel(panel, "", 78, 64, -2, left)
		.SetText(fmt::format("{} {:.0f}   {} {:.0f}", GameText::Get("attack"), member.Attack(),
			GameText::Get("recovery"), stats.recovery));

	text.colour = Look::text;
	text.width = width - 56;
	text.wraps = true;
	text.anchor = Anchor::UpperLeft;
	TextStyle charge = left;
	charge.anchor = Anchor::Right;
	for (std::size_t i = 0; i < skills.size(); ++i) {
		const float y = headHeight + skillHeight * float(i);
		const NormalSkill skill(skills[i].id);
		AddLabel(panel, "", 28, y + 14, -2, left).SetText(skill.Name(), Look::accent);
		AddLabel(panel, "", width - 28, y + 14, -2, charge).SetText(ChargeText(skills[i].turnsLeft));
		AddLabel(panel, "", 28, y + 34, -2, text).SetText(skill.Description());
	}
	return panel;
}
