/*
 * Exchanges data with the ZQ app over pasteboards. Plugin metadata, advertisements, a waiting
 * message and the large parts of a message have a board name each, which also serves as the item
 * type. Large data may go over the general board instead, if the app supports it, so writer and
 * reader must agree on the board. Reading does not remove an item; that takes the Clear methods.
 */
#include "publisher/share/zq_store.h"

#include "platform/files.h"
#include "platform/plist.h"

#include <algorithm>

namespace share {

namespace {

// Names of boards and, at the same time, types of their items.
constexpr std::string_view plugins = "com.vantrel.mzq.api.registerAppPlugin",
						   adItems = "com.vantrel.mzq.api.aditems",
						   apiMessage = "com.vantrel.mzq.api.apiMessage",
						   apiLargeData = "com.vantrel.mzq.api.apiLargeData";

// None means that the item is absent or no archived dictionary. A dictionary without the known
// keys still gives a LargeData, with its fields unset.
std::optional<ZQApiDatastore::LargeData> ReadLargeData(const std::optional<Bytes>& item) {
	const auto dictionary = item ? ReadArchive(*item) : std::nullopt;
	if (!dictionary || !dictionary->As<Plist::Map>()) return {};
	ZQApiDatastore::LargeData data;
	if (const Bytes* file = dictionary->Find<Bytes>("file_data")) data.fileData = *file;
	if (const Bytes* preview = dictionary->Find<Bytes>("previewimagedata")) data.previewImageData = *preview;
	// Structured content stands there as it is, or archived once more.
	data.content = ZQApiCommonContentObject::ObjectWithDictionary(*dictionary);
	// SetApiLargeData writes structured content as an archive under "file_data", so it is unpacked
	// a second time here. Ordinary file bytes that yield no such content simply stay in fileData.
	const auto inner = !data.content && data.fileData ? ReadArchive(*data.fileData) : std::nullopt;
	if (inner) data.content = ZQApiCommonContentObject::ObjectWithDictionary(*inner);
	return data;
}

} // namespace

bool ZQApiDatastore::RegisterWithMetadata(const ZQPluginMetadata& metadata) {
	// The list is shared with other applications, so it is read and written back within one
	// Update, and their entries are kept.
	return platform.pasteboards.Named(plugins).Update(plugins, [&](const std::optional<Bytes>& item) {
		ZQDataArray list = ZQDataArray::Unarchive(item.value_or(Bytes()));
		// ObjectArray keeps a place for entries it can't read, so positions here match those in
		// the list.
		const auto known = list.ObjectArray<ZQPluginMetadata>();
		const auto own = std::ranges::find_if(known, [&](const auto& plugin) {
			return plugin && plugin->bundleIdentifier == metadata.bundleIdentifier;
		});
		// When no entry matches, the index equals the count; the replacement then returns false
		// and the entry is appended.
		if (!list.ReplaceObjectAtIndex(std::size_t(own - known.begin()), metadata)) list.AddObject(metadata);
		return list.Archive();
	});
}

Text ZQApiDatastore::DisplayName() const { return Info("CFBundleDisplayName"); }

Text ZQApiDatastore::Info(const char* key) const {
	const std::string text = platform.application.Info(key);
	// An empty value becomes none, so that callers can tell a missing entry by the Text alone.
	return text.empty() ? Text() : text;
}

void ZQApiDatastore::RegisterPluginWithId(const std::string& id) {
	ZQPluginMetadata metadata;
	// The store keeps scheme and appName as well: UrlWithMessage later puts them into its URLs.
	metadata.scheme = scheme = id;
	metadata.bundleIdentifier = Info("CFBundleIdentifier");
	metadata.version = Info("CFBundleVersion");
	metadata.displayName = appName = DisplayName();

	const auto add = [&](const std::string& name) {
		auto icon = ReadFile(platform.folders.resources / name, 1 << 20);
		if (icon && !icon->empty()) metadata.iconFiles.emplace_back(name, *std::move(icon));
	};
	std::vector<std::string> icons;
	// The first key that yields names wins; the later ones are not asked.
	for (const char* key : {"CFBundleIconFiles", "Icon files", "CFBundleIconFile", "Icon file"}) {
		if (icons.empty()) icons = platform.application.InfoList(key);
	}
	for (const std::string& name : icons) {
		// Takes at most two icons that could be read. Names without a dot are passed over, and
		// files that are missing or empty don't count towards the two.
		if (metadata.iconFiles.size() < 2 && name.find('.') != name.npos) add(name);
	}
	if (metadata.iconFiles.empty()) add("icon.png");
	RegisterWithMetadata(metadata);
}

bool ZQApiDatastore::SetAdItemArray(const std::vector<ZQApiAdItem>& items) {
	Pasteboard board = platform.pasteboards.Named(adItems);
	// An empty list takes the item off the board instead of storing an empty archive.
	if (items.empty()) return board.Remove(adItems);
	ZQDataArray list;
	for (const ZQApiAdItem& item : items) list.AddObject(item);
	return board.Set(adItems, list.Archive());
}

std::vector<ZQApiAdItem> ZQApiDatastore::GetAdItemArray() const {
	const auto item = platform.pasteboards.Named(adItems).Get(adItems);
	std::vector<ZQApiAdItem> items;
	for (auto& ad : ZQDataArray::Unarchive(item.value_or(Bytes())).ObjectArray<ZQApiAdItem>()) {
		// Entries that can't be read are left out, so positions may differ from those on the
		// board.
		if (ad) items.push_back(*std::move(ad));
	}
	return items;
}

bool ZQApiDatastore::SetApiMessage(const ZQApiMessage& message) {
	return platform.pasteboards.Named(apiMessage).Set(apiMessage, message.Archive());
}

std::optional<ZQApiMessage> ZQApiDatastore::GetApiMessage() const {
	const auto item = platform.pasteboards.Named(apiMessage).Get(apiMessage);
	return item ? ZQApiMessage::Unarchive(*item) : std::nullopt;
}

bool ZQApiDatastore::ClearApiMessage() { return platform.pasteboards.Named(apiMessage).Remove(apiMessage); }

bool ZQApiDatastore::SetApiLargeData(const LargeData& data) {
	Plist::Map dictionary;
	if (data.previewImageData) dictionary["previewimagedata"] = {*data.previewImageData};
	if (data.fileData) dictionary["file_data"] = {*data.fileData};
	// Uses the same test as ShareUrl, whose "generalpastboard" item tells the app where to look.
	Pasteboard board = IsZQSupportApiGeneralPastboard() ? platform.pasteboards.General()
														: platform.pasteboards.Named(apiLargeData);
	return board.Set(apiLargeData, WriteArchive({std::move(dictionary)}));
}

ZQApiDatastore::LargeData ZQApiDatastore::GetApiLargeData() const {
	// Anything unreadable gives an empty LargeData, while the general board's reader returns none,
	// so that its caller can fall back to this one.
	return ReadLargeData(platform.pasteboards.Named(apiLargeData).Get(apiLargeData)).value_or(LargeData());
}

std::optional<ZQApiDatastore::LargeData> ZQApiDatastore::GetApiLargeDataByGeneralPastboard() const {
	return ReadLargeData(platform.pasteboards.General().Get(apiLargeData));
}

bool ZQApiDatastore::ClearApiLargeData() {
	// Done before the return statement, so that && can't skip either board. True needs both
	// removals to succeed.
	const bool isCleared = platform.pasteboards.Named(apiLargeData).Remove(apiLargeData);
	return platform.pasteboards.General().Remove(apiLargeData) && isCleared;
}

bool ZQApiDatastore::IsZQSupportApiGeneralPastboard() const {
	// The support is inferred from whether the system can open this scheme.
	return platform.urls.CanOpen("mzqopensdkapiV2://");
}

} // namespace share
