/*
 * Walks through the account screens as a player would: one test leaves a login for a new account,
 * the other picks a picture from a folder and waits for the server to store it. Both open the
 * saved data first, then press labelled buttons and check the screen reached.
 */
#include "engine/texture.h"
#include "game/bridge/publisher_service.h"
#include "platform/image.h"
#include "tests/road/zq_player.h"

TEST_F(ZQPlayer, CanMakeWayForSomebodyElse) {
	Open(data.path);
	Press({"menu 5", "Account", "Yes", "No account? This way!"}); // nobody logs him in again unasked
	Reach(ScreenId::NewAccount);
	EXPECT_FALSE(PublisherService::Instance().GetLoginData());
}

TEST_F(ZQPlayer, IsShownThereByAPictureOfHis) {
	Image picture{400, 300, std::vector<std::uint8_t>(400 * 300 * 4, 200)};
	WriteFile(pictures.path / "On the beach.JPG", EncodeJpeg(picture, 0.9));
	WriteFile(pictures.path / "Broken.png", {});
	Open(data.path);
	Press({"menu 6", "Account", "Your ZQ picture"});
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
		// The condition itself taps, so every poll tries again until the choice is possible; the
		// folder on the server's side then proves the picture arrived.
		player->Tap(Vec2(555, 905)); // as soon as it can be chosen
		return std::filesystem::exists(server.settings.data / "faces");
	};
	EXPECT_TRUE(player->Until(isSent));
	EXPECT_TRUE(player->Until([] { return !ScreenManager::IsModal(); }));
	Reach(ScreenId::Pictures);
}
