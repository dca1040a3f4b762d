#pragma once

#include "game/core/watchdog.h"
#include "game/data/result_code.h"
#include "game/net/player_state.h"

// What the game asks its server, and what it learns there. This is what all share; the requests stand by
// subject in floors.h, cards.h, shop.h, friends.h, gifts.h and account.h. Every request ends in exactly one
// of its callbacks, once: `done` after the player's state was updated, `failed` after the player has closed
// the dialog that told him, if there was one.
namespace GameServer {

using Done = std::function<void()>;
using Failed = std::function<void(int code)>; // a ResultCode
using Text = std::function<void(std::string)>;

PlayerState& Player();
GameCatalogue& Catalogue();
int UserId();     // 1: an account without a player
bool HasPlayer(); // of his own; false also before the login
bool TutorialActive();

Signal<>& RefreshNotice(); // player data changed: the header listens
void RaiseRefreshNotice();

void Reset();             // a new session on the same device
void ResetAllData();      // a full wipe, after which the game starts over
Signal<>& AllDataReset(); // the wipe is done

// For whoever looks after the game: what went wrong without ending it, once a run, and what players reported.
Signal<std::string, std::string>& ReportHandler(); // its name and text

void ShowWaiting();
void HideWaiting();

// Logs, and calls what is set.
template <class... Args>
void InvokeCallback(const std::function<void(Args...)>& callback, std::type_identity_t<Args>... args) {
	if (!callback) return;
	Watchdog::Log("callback");
	callback(std::move(args)...);
}

// What the server need only acknowledge.
void SendOther(const std::string& name, const std::vector<std::string>& values, Done done, Failed failed);
std::optional<std::string> LoadTextResource(const std::string& name);
// Puts the first three lines of the built-in text of that name there: version, revision and what they bring.
// False: what is there, by these two numbers, is as new.
bool InstallResourceText(const std::filesystem::path& target, int version, int revision);

} // namespace GameServer
