#pragma once

#include "game/core/behaviour.h"

// The whole game's ways from one state to another. Lives in the scene "main", beside the interface.
class GameMain : public BehaviourBase {
public:
	static constexpr const char* battleEntry = "battle entry"; // the stopwatch of the way there

	static void GoHome();
	static void GoToTitle();
	// Everything is built anew, and what is known of the player is asked for again.
	static void RestartGame();
	static void BeginAnew();    // as the new player that he wants to be
	static void PlayAsBefore(); // as GameServer::FormerPlayer

	// Between the title and the map: who the player is, what he owns, and what he has to know or to finish
	// first. Leads back to the title when the server refuses him.
	static void LogIn();
	// Shows notices and takes up what an earlier run left unfinished, then calls back; or leads into a
	// battle.
	static void RunStartupChecks(Fn done);
	// The floor has been entered, or a battle on it is to be resumed. No screen is up.
	static void StartBattleScene();

	static bool MayRead();                // he has a moment for what comes unasked
	static void Delay(float seconds, Fn); // of game time; at once while the game has not started
	static std::string VersionText();

	void Awake() override;
};
