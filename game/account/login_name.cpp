/*
 * Puts into one sentence who is playing and by which login, from the stored settings and the
 * loaded profile. Mail names the address, a guest no login at all.
 */
#include "game/account/login_name.h"

#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/data/login_type.h"
#include "game/net/game_server.h"

std::string LoginName::WhoPlays() {
	const LocalSettings& settings = LocalSettings::Instance();
	const std::string type = settings.loginType, account = settings.loginAccount;
	const auto& profile = GameServer::Player().profile;
	// Before a profile is loaded the name stays empty, and the sentence is still made.
	const std::string name = profile ? profile->name : "";
	if (type == LoginType::mail)
		return GameText::Format("who_plays_mail", {{"name", name}, {"address", account}});
	if (type == "Guest") return GameText::Format("who_plays_guest", {{"name", name}});
	return GameText::Format("who_plays", {{"name", name}, {"login", type}});
}
