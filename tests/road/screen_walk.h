/*
 * Drives a player through screens by button names against a test server, for tests that derive
 * from the fixture. Open comes first, since it creates the player that the other helpers
 * dereference. Press settles before each tap, so tests can list buttons without waits of their
 * own.
 */
#pragma once

#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/screen_manager.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <optional>
#include <thread>

// Somebody who knows his way: he waits until all has settled, then presses what the test names.
class ScreenWalk : public testing::Test {
protected:
	using Buttons = std::vector<const char*>;

	void Open(const std::filesystem::path& files, int screen = ScreenId::AreaMap) {
		player.emplace(files, server->Address());
		ASSERT_TRUE(player->Plays([&] { return player->Screen() == screen; })) << player->Dialog();
		Reach(screen);
	}
	void Settle() {
		player->Until([] {
			// A screen change with a dialog open does not count as moving, so the dialog's buttons
			// can still be pressed.
			const bool isMoving = ScreenManager::IsChanging() && !DialogBuilder::IsOpen();
			return !isMoving && !Engine::Get().platform.http.IsBusy();
		});
		player->Run(0.7f);
	}
	void Press(const Buttons& buttons) {
		for (const char* button : buttons) {
			bool isPressed = false;
			// A button may appear late, so a missed tap is retried: 400 tries with 20 ms sleeps
			// give at least 8 seconds.
			for (int tries = 0; tries < 400 && !isPressed; ++tries) {
				Settle();
				isPressed = player->Tap(button);
				if (!isPressed) std::this_thread::sleep_for(std::chrono::milliseconds(20));
			}
			EXPECT_TRUE(isPressed) << button << " on " << player->Screen() << player->Dialog();
			player->Run(0.4f);
		}
	}
	// Presses the same buttons three times: the server refuses, then it is gone, then it is only slow. He is
	// told, and goes on where he was.
	void Insists(const Buttons& request, const char* path, const char* refusal) {
		SCOPED_TRACE(path);
		const int screen = player->Screen();
		server->faults.Add({.kind = Fault::Code, .path = path, .code = ResultCode::Refused});
		Press(request);
		EXPECT_TRUE(Reads(refusal)) << player->Dialog();
		Press({"OK"});
		Reach(screen);
		server.Stop();
		Press(request);
		EXPECT_TRUE(Reads("did not answer")) << player->Dialog();
		Press({"Back"});
		Reach(screen);
		server.Restart();
		server->faults.Add({.kind = Fault::Delay, .path = path, .seconds = 0.3});
		// No Reach follows the slow round, so the caller checks where the request leads.
		Press(request);
	}
	void Reach(int screen) {
		// A failed ASSERT leaves only this method; the caller goes on.
		ASSERT_TRUE(player->Reaches(screen)) << player->Screen() << player->Dialog();
		Settle();
	}
	bool Reads(std::string_view text) {
		const bool isRead = player->Until([&] { return player->Dialog().find(text) != std::string::npos; });
		player->Run(0.5f);
		return isRead;
	}
	void Type(const char* field, std::string_view text) {
		Press({field});
		player->engine.input.Type(text);
		player->Run(0.1f);
	}

	TestServer server;
	TemporaryFolder data;
	// Declared last, so it is destroyed before the folder and the server.
	std::optional<Somebody> player;
};
