/*
 * Works on the teams in the player's profile, which are changed in place and compared with the
 * saved ones before sending. RequestToSave sets the unsaved flag from that comparison; a
 * successful answer or DropUnsavedTeams clears it.
 */
#include "game/cards/team_work.h"

#include "game/net/cards.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"

TeamCards& EditedTeam() {
	const PlayerState& player = GameServer::Player();
	// An index outside the five teams falls back to the nearest one: 7 gives team 4, counted from
	// 0.
	return player.profile->teams[std::clamp(player.TeamIndex(), 0, 4)];
}

TeamCheck CheckTeams() {
	const OwnPlayerRecord& player = *GameServer::Player().profile;
	TeamCheck check;
	for (int i = 0; i < std::min(player.user.openTeams, int(player.teams.size())); ++i) {
		const TeamCards& team = player.teams[i];
		// An empty team is no trouble. With a led, an empty and a leaderless team, anyLeads is
		// true and leaderless is 2.
		if (team.Leader())
			check.anyLeads = true;
		else if (!team.IsEmpty() && check.leaderless < 0)
			check.leaderless = i;
	}
	return check;
}

static std::vector<int> AllUids() {
	std::vector<int> uids;
	for (const TeamCards& team : GameServer::Player().profile->teams) {
		for (const int uid : team.Uids()) uids.push_back(uid);
	}
	return uids;
}

// Empty when there is nothing that can be sent.
static Request RequestToSave() {
	PlayerState& player = GameServer::Player();
	const std::vector<int> uids = AllUids(), saved = player.profile->SavedUids();
	// Set even when the teams can't be played and nothing is sent, so that the team screen can
	// tell why.
	player.Of<TeamWork>().unsaved = uids != saved;
	if (uids == saved || !CheckTeams().IsPlayable()) return {};

	return [team = player.TeamIndex(), uids](auto done, auto failed) {
		const auto saved = [done] {
			GameServer::Player().Of<TeamWork>().unsaved = false;
			done();
		};
		GameServer::SaveTeams(team, uids, saved, failed);
	};
}

void SaveTeamsAndShow() {
	const auto show = [] { ScreenManager::ChangeScreen(ScreenId::Team); };
	const Request save = RequestToSave();
	if (!save) return show();
	SendThenChangeScreen(save, "teams_refused", show);
}

void SaveTeams(Fn done, Fn failed) {
	const Request save = RequestToSave();
	// Here done also runs when there is nothing to send or the teams can't be played.
	if (!save) return done();
	SendAwaited(save, done, [failed](int code) { TellRefusal(code, "teams_refused", failed); });
}

void DropUnsavedTeams() {
	PlayerState& player = GameServer::Player();
	player.Of<TeamWork>().unsaved = false;
	if (player.profile) player.profile->RestoreTeams();
}
