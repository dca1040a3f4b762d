#include "game/account/pictures_screen.h"

#include "engine/engine.h"
#include "game/bridge/publisher_service.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/scenery.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/offer_row.h"
#include "platform/files.h"
#include "platform/image.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace {

fs::path Folder() {
	const std::string chosen = Engine::Get().platform.application.Setting("pictures.folder");
	return chosen.empty() ? PicturesFolder() : fs::path(chosen);
}

// The newest first.
std::vector<fs::path> NewestPictures() {
	constexpr std::size_t most = 60;
	std::vector<std::pair<fs::file_time_type, fs::path>> found;
	std::error_code error;
	for (fs::directory_iterator entry(Folder(), error), end; !error && entry != end; entry.increment(error)) {
		const std::string type = Lower(entry->path().extension().string());
		std::error_code gone;
		const auto time = entry->last_write_time(gone);
		if (!gone && (type == ".jpg" || type == ".jpeg" || type == ".png"))
			found.emplace_back(time, entry->path());
	}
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
	const auto shrunk = [&](int length) { return std::max(length * side / longer, 1); };
	return Scaled(picture, shrunk(picture.width), shrunk(picture.height));
}

} // namespace

bool PicturesScreen::Prepare() {
	std::vector<RowPointer> pictures;
	for (const fs::path& file : NewestPictures()) {
		auto row = MakeOffer("picture", "account", [file] { Choose(file); });
		row->text = file.stem().string();
		pictures.push_back(std::move(row));
	}
	nothing->SetVisible(pictures.empty());
	BuildList(std::move(pictures));
	return MenuListScreen::Prepare();
}

void PicturesScreen::Choose(const fs::path& file) {
	constexpr std::size_t largestFile = 64 << 20;
	constexpr int longestSide = 2048;
	const auto bytes = ReadFile(file, largestFile);
	auto picture = bytes ? DecodeImage(*bytes) : std::nullopt;
	const char* trouble = !picture ? "picture_unreadable" : nullptr;
	if (picture && !PublisherService::Instance().SetHeadImage(AtMost(std::move(*picture), longestSide)))
		trouble = "picture_refused";
	if (trouble) DialogBuilder::Show(DialogPresets::Notice(trouble));
}

void BuildPicturesScreen(GameObject& root) {
	auto& screen = root.Add<PicturesScreen>();
	screen.titleKey = "screen_30016";
	screen.backScreen = ScreenId::LoginChoice;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 190, 625, 640);
	screen.nothing =
		AddLabel(root, "picture_none", screenSize.x / 2, 440, -10, {.width = 500, .wraps = true});
	AddBackground(root, 5);
}
