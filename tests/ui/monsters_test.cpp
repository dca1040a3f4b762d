/*
 * Checks that each monster of the catalogue has a picture file and that no two files are alike,
 * then draws the monsters on sheets to look at. Write shows one page at a time on the stage, takes
 * a screenshot and pastes it into a large image, which is saved at the end. A Sheet decides the
 * grid and whether the large pictures with names or the small ones from the atlases are drawn.
 */
#include "game/net/game_server.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/ui_parts.h"
#include "platform/image.h"
#include "tests/ui/ui_stage.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

struct Sheet {
	int columns = 0, rows = 0; // to a page
	float picture = 0;
	bool named = false;
};

constexpr float nearest = -3000;

// One page of the screen full of monsters, each with its number.
void ShowPage(GameObject& page, const Sheet& sheet, const std::vector<int>& monsters, std::size_t first) {
	AddWhite(page, {0, 0, screenSize.x, screenSize.y}, 10, {0.42f, 0.47f, 0.55f, 1});
	const Vec2 cell = screenSize / Vec2(sheet.columns, sheet.rows);
	for (int i = 0; i < sheet.columns * sheet.rows && first + i < monsters.size(); ++i) {
		const int id = monsters[first + i];
		const float x = (i % sheet.columns + 0.5f) * cell.x, y = (i / sheet.columns) * cell.y;
		const std::string name = fmt::format("monster_{}", id);
		TextStyle style{.size = 11, .width = cell.x - 6};
		if (sheet.named) {
			Sprite& body = AddPart(page, "body", x, y + sheet.picture / 2, 5).Add<Sprite>();
			body.Show(Engine::Get().resources.Load<Texture>("pictures/" + name));
			// One factor from the height for both directions, so the pictures come out equally
			// high and keep their proportions.
			body.scale = Vec2(sheet.picture / body.Size().y);
			const auto text = fmt::format("{} {}", id, Monster(id).Name());
			AddLabel(page, "", x, y + cell.y - 11, 4, style).SetText(text);
		} else {
			// Atlases hold a hundred monsters each and numbers start at 1, so 100 is still in
			// atlas 0 and 101 is in atlas 1.
			const auto atlas = fmt::format("monsters/{}", (id - 1) / 100);
			Sprite& face = AddSprite(page, atlas.c_str(), name, x, y + cell.y / 2, 5);
			face.scale = Vec2(sheet.picture / face.Size().y);
		}
	}
}

// Copies row by row, with four bytes to a pixel. Nothing is clipped, so the page has to fit at x,
// y. The products start as std::size_t to keep large sheets from overflowing an int.
void Paste(Image& sheet, const Image& page, int x, int y) {
	for (int row = 0; row < page.height; ++row) {
		const auto from = page.pixels.begin() + std::size_t(row) * page.width * 4;
		std::copy_n(
			from, page.width * 4, sheet.pixels.begin() + (std::size_t(y + row) * sheet.width + x) * 4);
	}
}

// Writes build/shots/NAME.png, with all pages side by side.
void Write(UiStage& stage, const std::string& name, const Sheet& sheet, const std::vector<int>& monsters) {
	// Rounded up: with 30 to a page, 150 monsters take 5 pages and 151 take 6.
	const int onPage = sheet.columns * sheet.rows, pages = (int(monsters.size()) + onPage - 1) / onPage;
	const int across = std::min(pages, 3);
	Image whole;
	for (int page = 0; page < pages; ++page) {
		GameObject& object = AddPart(*UiCamera::RootTransform(), "page", 0, 0, nearest);
		ShowPage(object, sheet, monsters, page * onPage);
		stage.Run(0.1f);
		const auto shot = DecodeImage(stage.engine.Screenshot());
		// A failed assertion leaves only this function; the test that called it goes on.
		ASSERT_TRUE(shot);
		// The size of a screenshot is known only after the first one. Five pages, three across,
		// need (5 + 2) / 3 = 2 rows, and unused places keep their zero bytes.
		if (page == 0) {
			whole = {across * shot->width, (pages + across - 1) / across * shot->height};
			whole.pixels.resize(std::size_t(whole.width) * whole.height * 4);
		}
		Paste(whole, *shot, page % across * shot->width, page / across * shot->height);
		// Removed before the next round, or the pages would pile up at the same depth.
		Destroy(object);
	}
	const auto folder = ResourceFolder().parent_path() / "shots";
	std::filesystem::create_directories(folder);
	WriteFile(folder / (name + ".png"), EncodePng(whole));
}

} // namespace

// Writes sheets to look at, too.
TEST(Monsters, HaveAPictureEach) {
	UiStage stage(Display::Offscreen);
	// Keyed by the whole content of a file, so only identical bytes count as the same picture. A
	// failed emplace returns the monster that had it first.
	std::map<std::vector<std::byte>, int> pictures;
	std::vector<int> monsters;
	for (const auto& [id, monster] : GameServer::Catalogue().monsters) {
		const auto file = ReadFile(ResourceFolder() / fmt::format("pictures/monster_{}.png", id));
		ASSERT_TRUE(file) << id;
		const auto [same, isNew] = pictures.emplace(*file, id);
		EXPECT_TRUE(isNew) << id << " looks like " << same->second;
		monsters.push_back(id);
	}
	EXPECT_GE(monsters.size(), 150u);

	Write(stage, "monsters", {.columns = 5, .rows = 6, .picture = 126, .named = true}, monsters);
	Write(stage, "monsters_small", {.columns = 10, .rows = 16, .picture = 60}, monsters);
}
