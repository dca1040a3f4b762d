/*
 * Lists the newest pictures of a folder and passes the one that is tapped on as the head image.
 * Prepare makes a record for each file without opening it; a row asks for its thumbnail when it is
 * shown, a worker decodes and shrinks the picture, and the texture is made back on the loop. Rows
 * look at their record in each update and so notice when the texture has come. A tap reads the
 * file again in full, since the thumbnail is too small to cut from.
 */
#include "game/account/pictures_screen.h"

#include "engine/engine.h"
#include "engine/prefab.h"
#include "engine/texture.h"
#include "game/bridge/publisher_service.h"
#include "game/core/game_text.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/monster_picture.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "platform/files.h"
#include "platform/image.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace {

fs::path Folder() {
	// The setting goes before the usual folder of the platform, which is used when the setting is
	// empty.
	const std::string chosen = Engine::Get().platform.application.Setting("pictures.folder");
	return chosen.empty() ? PicturesFolder() : fs::path(chosen);
}

// The newest first.
std::vector<fs::path> NewestPictures() {
	constexpr std::size_t most = 60;
	std::vector<std::pair<fs::file_time_type, fs::path>> found;
	std::error_code error;
	// The error code keeps a folder that can't be opened from throwing: the list is then simply
	// empty. If reading fails halfway, the files found so far are kept.
	for (fs::directory_iterator entry(Folder(), error), end; !error && entry != end; entry.increment(error)) {
		const std::string type = Lower(entry->path().extension().string());
		std::error_code gone;
		const auto time = entry->last_write_time(gone);
		if (!gone && (type == ".jpg" || type == ".jpeg" || type == ".png"))
			found.emplace_back(time, entry->path());
	}
	// Pairs compare by time first and by path when the times are equal, so the order is the same
	// on each visit.
	std::ranges::sort(found, std::greater());
	if (found.size() > most) found.resize(most);
	std::vector<fs::path> files;
	for (auto& [time, file] : found) files.push_back(std::move(file));
	return files;
}

// Cameras make larger ones than a head needs.
Image AtMost(Image picture, int side) {
	const int longer = std::max(picture.width, picture.height);
	if (longer <= side) return picture;
	// Keeps the proportions: 4000 x 3000 with a side of 2048 gives 2048 x 1536. A very narrow
	// picture would round down to 0, hence the 1.
	const auto shrunk = [&](int length) { return std::max(length * side / longer, 1); };
	return Scaled(picture, shrunk(picture.width), shrunk(picture.height));
}

std::optional<Image> ReadPicture(const fs::path& file) {
	constexpr std::size_t largestFile = 64 << 20;
	const auto bytes = ReadFile(file, largestFile);
	return bytes ? DecodeImage(*bytes) : std::nullopt;
}

// What one row has to show of its file: the middle, made small beside the game.
struct Thumbnail {
	fs::path file;
	std::shared_ptr<Texture> texture; // null: not yet, or it can't be read
	bool isAsked = false;
};

std::optional<Image> MakeThumbnail(const fs::path& file) {
	constexpr int side = 200;
	auto picture = ReadPicture(file);
	if (!picture) return {};
	const int shorter = std::min(picture->width, picture->height);
	// Cuts the largest square out of the middle: 4000 x 3000 starts at x = 500, y = 0 and is 3000
	// wide and high.
	const Image middle =
		Cropped(*picture, (picture->width - shorter) / 2, (picture->height - shorter) / 2, shorter, shorter);
	return Upright(Scaled(middle, side, side));
}

void Ask(Queue& queue, const std::shared_ptr<Thumbnail>& wanted) {
	// A row asks each time it is shown, but a file is queued once. One that can't be read isn't
	// tried again while its record lives.
	if (std::exchange(wanted->isAsked, true)) return;
	// The job shares the thumbnail, so it may finish after the row or its record has gone. The
	// loop is looked up here, before the worker takes over.
	queue.Add([wanted, &loop = Engine::Get().platform.loop] {
		const auto picture = std::make_shared<std::optional<Image>>(MakeThumbnail(wanted->file));
		loop.Post([wanted, picture] {
			if (*picture) wanted->texture = std::make_shared<Texture>(std::move(**picture));
		});
	});
}

struct FileRecord : RowRecord {
	std::shared_ptr<Thumbnail> thumbnail;
	Fn ask; // for it
};

class PictureRow : public MenuRow {
public:
	Ref<Sprite> picture;

	void Update() override {
		if (!record) return; // the list keeps some rows ready
		const auto& texture = static_cast<const FileRecord&>(*record).thumbnail->texture;
		icon->SetEnabled(!texture);
		// Rows are used again for other files. If the new record has no texture yet, Show gets
		// null and the former picture goes, while the icon stands in.
		if (texture == picture->Picture()) return;
		picture->Show(texture);
		if (texture) picture->FitTo(Vec2(side));
	}

	static constexpr float side = 92;

protected:
	void OnShow() override {
		MenuRow::OnShow();
		// The cast relies on Prepare, which puts nothing but FileRecords into this list.
		static_cast<const FileRecord&>(*record).ask();
	}
};

void RegisterPictureRow() {
	constexpr float width = 600, height = 118;
	Prefab::Register("row/picture", [](GameObject& root) {
		AddTouchBox(root, {0, 0, width, height});
		auto& row = root.Add<PictureRow>();
		row.body = AddPart(root, "body");
		row.background = AddFrame(*row.body, "row", {0, 0, width, height});
		row.icon = AddSprite(*row.body, "ui/goods", "account", 66, height / 2, -2);
		row.picture = AddPart(*row.body, "picture", 66, height / 2, -2).Add<Sprite>();
		row.label =
			AddLabel(*row.body, "", 132, height / 2, -2, {.anchor = Anchor::Left, .width = width - 156});
	});
}

} // namespace

bool PicturesScreen::Prepare() {
	std::vector<RowPointer> pictures;
	for (const fs::path& file : NewestPictures()) {
		auto row = std::make_shared<FileRecord>();
		row->text = file.stem().string();
		row->icon = "account";
		row->thumbnail = std::make_shared<Thumbnail>(file);
		// The lambda reaches the queue through this screen, so it must not be called once the
		// screen is gone.
		row->ask = [this, thumbnail = row->thumbnail] { Ask(thumbnails, thumbnail); };
		row->onTap = [file] {
			SoundManager::Se().Play(SoundId::Confirm);
			Choose(file);
		};
		pictures.push_back(std::move(row));
	}
	if (pictures.empty()) TellWhereTheyBelong();
	BuildList(std::move(pictures));
	return MenuListScreen::Prepare();
}

void PicturesScreen::TellWhereTheyBelong() {
	AddFrame(Object(), "panel", {40, 200, 560, 170});
	AddLabel(Object(), "", screenSize.x / 2, 285, -10, {.width = 500, .wraps = true})
		.SetText(GameText::Format("picture_none", {{"folder", Folder().filename().string()}}));
	AddTeam(Object(), 480, 800);
}

void PicturesScreen::Choose(const fs::path& file) {
	constexpr int longestSide = 2048;
	auto picture = ReadPicture(file);
	const char* trouble = !picture ? "picture_unreadable" : nullptr;
	// A picture that couldn't be read skips this step and keeps its own message. Success shows no
	// dialog from here.
	if (picture && !PublisherService::Instance().SetHeadImage(AtMost(std::move(*picture), longestSide)))
		trouble = "picture_refused";
	if (trouble) DialogBuilder::Show(DialogPresets::Notice(trouble));
}

void BuildPicturesScreen(GameObject& root) {
	RegisterPictureRow();
	auto& screen = root.Add<PicturesScreen>();
	screen.titleKey = "screen_30016";
	screen.backScreen = ScreenId::LoginChoice;
	screen.rowPrefab = "row/picture";
	screen.SetListRect(15, 190, 625, 640);
	AddBackground(root, 5);
}
