#include "engine/texture.h"
#include "platform/image.h"
#include "tests/road/screen_walk.h"

// Somebody who has logged in at ZQ before, and a folder with a picture of his.
class Pictures : public ScreenWalk {
protected:
	Pictures() {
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
	~Pictures() override { unsetenv("VANTREL_SETTINGS"); }

	const TemporaryFolder pictures;
};

TEST_F(Pictures, OneOfThemShowsThePlayerAtZQ) {
	Image picture{400, 300, std::vector<std::uint8_t>(400 * 300 * 4, 200)};
	WriteFile(pictures.path / "On the beach.JPG", EncodeJpeg(picture, 0.9));
	WriteFile(pictures.path / "Broken.png", {});
	Open(data.path);
	Press({"menu 6", "Account", "Your picture at ZQ"});
	Reach(ScreenId::Pictures);
	EXPECT_TRUE(player->Until([] {
		return std::ranges::any_of(World::Get().renderers, [](const Renderer* renderer) {
			const auto* sprite = dynamic_cast<const Sprite*>(renderer);
			return sprite && sprite->Picture() && sprite->Picture()->Width() == 200;
		});
	})) << "the picture, small, in its row";
	Press({"Broken"});
	EXPECT_TRUE(Reads("can't be read as a picture")) << player->Dialog();
	Press({"OK", "On the beach"});
	const auto isSent = [&] {
		player->Tap(Vec2(555, 905)); // as soon as it can be chosen
		return std::filesystem::exists(server.settings.data / "faces");
	};
	EXPECT_TRUE(player->Until(isSent));
	EXPECT_TRUE(player->Until([] { return !ScreenManager::IsModal(); }));
	Reach(ScreenId::Pictures);
}
