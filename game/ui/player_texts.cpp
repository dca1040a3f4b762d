/*
 * Turns the saved login settings, the current profile and the records of other players into
 * localized sentences for the screens. A text key is chosen from the state found, and GameText
 * fills in the values. Nothing is kept between calls, so a text shows the state at the time of
 * asking.
 */
#include "game/ui/player_texts.h"

#include "game/bridge/messengers.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/data/login_type.h"
#include "game/net/game_server.h"

// The text of this name for a guest ("_bound" if an address leads to him, too), for one who came by his
// address ("_mail"), or for a messenger's account ("_login").
static std::string TellOfLogin(const std::string& key) {
	const LocalSettings& settings = LocalSettings::Instance();
	const std::string type = settings.loginType;
	const auto& profile = GameServer::Player().profile;
	// The order decides: mail first, then a messenger; the bound account counts only for a login
	// that is neither. With a mail login, who_plays becomes who_plays_mail.
	const char* kind = type == LoginType::mail               ? "_mail"
					   : HasMessenger(type)                  ? "_login"
					   : settings.boundAccount.Get().empty() ? "_guest"
															 : "_bound";
	// Without a profile the name is empty.
	return GameText::Format(key + kind,
		{{"name", profile ? profile->name : ""}, {"address", settings.loginAccount.Get()}, {"login", type}});
}

std::string PlayerTexts::WhoPlays() { return TellOfLogin("who_plays"); }
std::string PlayerTexts::WhoStays() { return TellOfLogin("who_stays"); }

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
	// A stranger is tested first, so a Special record that is also a stranger gets
	// friend_would_lead.
	const char* key = player.IsStranger()                                 ? "friend_would_lead"
					  : player.record.kind == RemotePlayerRecord::Special ? "veteran_leads"
																		  : "leader_skill";
	return GameText::Format(key, {{"name", skill.Name()}});
}
