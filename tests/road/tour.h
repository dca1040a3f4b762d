/*
 * Leads a player through the game on a server of its own and takes pictures on the way.
 * StartServer has to come first, since it creates the player that the other methods use. Leads
 * touches a button, waits for the screen and takes its picture; IsTold does the same for a
 * message.
 */
#pragma once

#include "game/ui/framework/screen_manager.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <optional>

// A player with so many cards, or a new one, who is led from screen to screen by touch; each has its picture
// taken.
class Tour : public testing::TestWithParam<int> {
protected:
	explicit Tour(std::string name) : name(std::move(name)) {}

	void StartServer(double time) {
		// Clock and settings are set before the restart, and the player comes last, because he
		// needs the server's address.
		server.clock.now = time;
		server.settings.richCards = GetParam();
		server.Restart();
		player.emplace(data.path, server->Address(), Display::Offscreen);
	}
	void Touch(std::string_view what) {
		player->Until([&] {
			const bool isAsking = player->engine.platform.http.IsBusy();
			return !isAsking && player->Dialog().find("One moment") == std::string::npos;
		});
		player->Run(1.1f); // a row takes no second touch within a second
		EXPECT_TRUE(player->Tap(what)) << what << " on " << player->Screen() << player->Dialog();
		player->Run(0.4f);
	}
	void Leads(std::string_view what, int screen) {
		Touch(what);
		ASSERT_TRUE(player->Reaches(screen)) << what << " leads to " << player->Screen() << player->Dialog();
		Shoot(std::to_string(screen));
	}
	void Back(int screen) {
		player->Run(0.6f);
		player->Back();
		ASSERT_TRUE(player->Reaches(screen)) << player->Screen() << player->Dialog();
	}
	void IsTold(std::string_view text) {
		ASSERT_TRUE(player->Until([&] { return player->Dialog().find(text) != std::string::npos; }))
			<< text << " is not in " << player->Dialog();
		player->Run(0.4f);
		Shoot(fmt::format("told_{}", ++told));
	}
	void Shoot(const std::string& what) {
		player->Run(1);
		player->Shoot(fmt::format("{}_{}_{}", name, GetParam() ? "rich" : "new", what));
	}

	const std::string name;
	TestServer server;
	TemporaryFolder data;
	// Declared after the server and the folder, so it is destroyed before them and the game ends
	// while both still exist.
	std::optional<Somebody> player;
	int told = 0;
};
