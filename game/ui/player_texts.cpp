#include "game/ui/player_texts.h"

#include "game/bridge/messengers.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/data/login_type.h"
#include "game/net/game_server.h"

std::string PlayerTexts::WhoPlays() {
	const LocalSettings& settings = LocalSettings::Instance();
	const std::string type = settings.loginType, account = settings.loginAccount;
	const auto& profile = GameServer::Player().profile;
	const std::string name = profile ? profile->name : "";
	if (type == LoginType::mail)
		return GameText::Format("who_plays_mail", {{"name", name}, {"address", account}});
	if (!HasMessenger(type)) return GameText::Format("who_plays_guest", {{"name", name}});
	return GameText::Format("who_plays", {{"name", name}, {"login", type}});
}

std::string PlayerTexts::PictureOfLogin(const std::string& type) {
	return type == LoginType::mail ? "mail" : "login_" + type;
}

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
