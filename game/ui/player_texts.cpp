#include "game/ui/player_texts.h"

#include "game/core/game_text.h"

std::string PlayerTexts::About(const RemotePlayerRecord& player) {
	const CardPtr leader = player.FeaturedCard();
	return GameText::Format("helper_about", {{"level", player.level}, {"card", leader ? leader->Name() : ""},
												{"card_level", leader ? leader->LevelText() : ""}});
}

std::string PlayerTexts::Lead(const RemotePlayerRecord& player) {
	const CardPtr leader = player.FeaturedCard();
	const LeaderSkillRef skill = leader ? leader->LeaderSkill() : LeaderSkillRef();
	if (skill.id == 0) return {};
	return GameText::Format(
		player.IsStranger() ? "friend_would_lead" : "leader_skill", {{"name", skill.Name()}});
}
