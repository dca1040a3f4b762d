#pragma once

#include "engine/engine.h"
#include "game/bridge/publisher_service.h"
#include "game/net/account.h"
#include "game/net/game_services.h"
#include "platform/platform.h"
#include "tests/temporary_folder.h"

#include <chrono>
#include <gtest/gtest.h>
#include <thread>

// Answers the request layer's dialogs as a player would who asks for so many retries, then gives up.
struct TestDialogs : RequestDialogs {
	int retries = 0;
	int questions = 0;
	bool isWaiting = false;                                      // a window says so
	std::vector<std::pair<std::int64_t, std::int64_t>> progress; // that it told of
	Fn beforeAnswer; // what happens while the player reads the question
	bool stayOpen = false;
	Fn openQuestion; // emptied when something else takes its place on screen
	std::vector<int> errors;
	std::vector<std::string> news; // of what was done after all

	void ShowWaiting() override { isWaiting = true; }
	void ShowModeTwoNotice() override { isWaiting = true; }
	void ShowProgress(std::int64_t done, std::int64_t total) override {
		if (isWaiting) progress.emplace_back(done, total);
	}
	void HideWaiting() override { isWaiting = false; }
	void AskRetry(Trouble, Fn retry, Fn back) override {
		++questions;
		isWaiting = false;
		if (beforeAnswer) beforeAnswer();
		if (stayOpen)
			openQuestion = back;
		else
			(retries-- > 0 ? retry : back)();
	}
	void ShowError(int code, Fn closed) override {
		errors.push_back(code);
		closed();
	}
	void ShowBusy(int, Fn closed) override { closed(); }
	void TellDone(const std::vector<std::string>& more, Fn closed) override {
		news.insert(news.end(), more.begin(), more.end());
		closed();
	}
};

// How a request ended, and how often.
struct Outcome {
	int done = 0, failed = 0, code = 0;
	int Ends() const { return done + failed; }
};

// The game without its screens, on a data folder of its own.
class TestClient {
public:
	TestClient(const std::filesystem::path& data, const std::string& server) : platform(data) {
		auto& settings = platform.application.content["settings"];
		settings["game.server"] = server + "/game/";
		settings["game.patch"] = server + "/patch";
		services.emplace(platform, dialogs);
		auto& limits = services->calls.limits;
		limits.localTimeoutMs = 500;
		limits.pause = 0.05;
		limits.repetition = 0;
	}

	// Turns the main loop until the condition holds; false after ten seconds.
	bool Until(const std::function<bool()>& condition) {
		for (const double end = platform.clock.Steady() + 10; platform.clock.Steady() < end;) {
			platform.loop.Turn();
			if (condition()) return true;
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
		}
		return false;
	}

	// Runs a request to its end, and a little longer, in case it ends twice.
	template <class Request> Outcome Run(Request request) {
		const auto outcome = std::make_shared<Outcome>();
		request([outcome](auto&&...) { ++outcome->done; },
			[outcome](int code) {
				++outcome->failed;
				outcome->code = code;
			});
		Until([&] { return outcome->Ends() > 0; });
		for (int i = 0; i < 5; ++i) platform.loop.Turn();
		return *outcome;
	}

	// What the title screen does for a player who has chosen to play as a guest.
	bool Login(const std::string& account = "ann", const std::string& secret = "s") {
		services->settings.loginType = "Guest";
		services->settings.loginAccount = account;
		services->settings.loginSecret = secret;
		GameServer::ReplayCachedAnswers();
		return Run(GameServer::RequestEntry).done == 1 && Run(GameServer::VerifyAccount).done == 1 &&
			   Run(GameServer::NewLogin).done == 1;
	}

	DesktopPlatform platform;
	Engine engine{platform, Display::None};
	TestDialogs dialogs;
	PublisherService publisher{platform};
	std::optional<GameServices> services;
};
