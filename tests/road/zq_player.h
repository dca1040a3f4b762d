/*
 * Prepares a kept login and a settings file whose addresses lead to the test server, and leaves it
 * to the test to open the game afterwards.
 */
#pragma once

#include "tests/road/screen_walk.h"

// Somebody who has logged in at ZQ before, on a server that speaks for ZQ as well.
class ZQPlayer : public ScreenWalk {
protected:
	ZQPlayer() {
		server.settings.login = true;
		server.Restart();
		const std::string address = server->Address();
		const Json login{{"login", "ZQ|web-4d6f|token|web|key|pay|web|web|token"}, {"loginExpires", 4e9}};
		const Json urls{{{"CFBundleURLSchemes", {"vantrel1000"}}}};
		const Json settings{
			{"info", {{"CFBundleURLTypes", urls}, {"ZQAppID", "1000"}, {"TRNX_URL", address}}},
			{"settings",
				{{"openSdk.web", address + "/back"}, {"openSdk.auth", address}, {"openSdk.api", address},
					{"openSdk.reachTest", address}, {"pictures.folder", pictures.path.string()}}}};
		WriteFile(data.path / "credentials.json", AsBytes(WriteJson(login)));
		WriteFile(pictures.path / "settings.json", AsBytes(WriteJson(settings)));
		setenv("VANTREL_SETTINGS", (pictures.path / "settings.json").c_str(), 1);
	}
	// This body runs before the member pictures is destroyed, so the variable is gone before the
	// file that it names.
	~ZQPlayer() override { unsetenv("VANTREL_SETTINGS"); }

	const TemporaryFolder pictures;
};
