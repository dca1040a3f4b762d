/*
 * Exchanges records with another application over pasteboards and enters this application in a
 * shared list there. A record lies in a property list under the application's id. Depending on the
 * system, its file data travels inside that record on the general board, or on a board of its own
 * beside the list. Writing and taking must choose alike, so both ask TakesAllFromGeneral. Taking a
 * record also removes it from the board.
 */
#include "publisher/share/px_store.h"

#include "platform/files.h"
#include "platform/text.h"
#include "publisher/share/device_info.h"

#include <algorithm>

namespace share {

namespace {

constexpr const char* content = "content"; // the type of all items

// A missing item, an unreadable one and a list that isn't a map all give an empty map, so a writer
// that merges into the result then starts a new list.
Plist::Map ReadMap(const std::optional<Bytes>& item) {
	const auto list = item ? ReadPlist(*item) : std::nullopt;
	const auto* map = list ? list->As<Plist::Map>() : nullptr;
	return map ? *map : Plist::Map();
}

} // namespace

bool AppCommunicate::TakesAllFromGeneral() const { return IsiOS7plus(platform.device); }

Pasteboard AppCommunicate::DataPasteboard() const {
	return TakesAllFromGeneral() ? platform.pasteboards.General() : platform.pasteboards.Named("pixtal_data");
}

bool AppCommunicate::SetAppCommunicateData(const AppCommunicateData& record, const std::string& appID) {
	if (appID.empty() || record.propertList.empty()) return false;
	if (TakesAllFromGeneral()) {
		Plist::Map list = record.propertList;
		if (record.fileData) list["fileData"] = {*record.fileData};
		// The new list holds this application alone; nothing that lay on the general board is
		// merged into it.
		return DataPasteboard().Set(content, WritePlist({Plist::Map{{appID, {std::move(list)}}}}));
	}
	// The named board is shared, so the records of other applications are read and written back.
	// The file follows only when that succeeded, and a record without file data writes empty
	// bytes, lest the file of an earlier record be taken for its own.
	return DataPasteboard().Update(content, [&](const std::optional<Bytes>& item) {
		Plist::Map apps = ReadMap(item);
		apps[appID] = {record.propertList};
		return WritePlist({std::move(apps)});
	}) && platform.pasteboards.Named("pixtal_file").Set(content, record.fileData.value_or(Bytes()));
}

std::optional<AppCommunicateData> AppCommunicate::TakeAppCommunicateData(const std::string& appID) {
	std::optional<AppCommunicateData> record;
	DataPasteboard().Update(content, [&](std::optional<Bytes> item) {
		const auto list = item ? ReadPlist(*item) : std::nullopt;
		// The general board may hold something the player copied, so what isn't a property list
		// goes back unchanged.
		if (!list) return item;
		Plist::Map apps = ReadMap(item);
		if (const auto own = apps.extract(appID)) {
			record.emplace(own.mapped());
			if (const Bytes* data = own.mapped().Find<Bytes>("fileData")) record->fileData = *data;
		}
		return std::optional(apps.empty() ? Bytes() : WritePlist({std::move(apps)}));
	});
	// On the older boards the file replaces whatever the list held under fileData. Without a
	// record the file board isn't touched.
	if (record && !TakesAllFromGeneral()) record->fileData = TakeFileData();
	return record;
}

Data AppCommunicate::TakeFileData() {
	Data data;
	platform.pasteboards.Named("pixtal_file").Update(content, [&](std::optional<Bytes> item) {
		data = item;
		return item && ReadPlist(*item) ? item : Bytes();
	});
	return data;
}

bool QuorlApiRegister::RegisterApp(const std::string& appID, const Text& description) {
	if (appID.empty()) return false;
	return platform.pasteboards.Named("pixtal_register")
		.Update(content, [&](const std::optional<Bytes>& item) {
			Plist::Map apps = ReadMap(item);
			const auto old = apps.find(appID);
			// The entry is built anew except for its first launch time. After registrations at 100
			// and 250 it says 100 for the first and 250 for the last; a description given only the
			// first time is gone.
			Plist app = BuildAppDictionary(appID, old == apps.end() ? nullptr : &old->second);
			const std::size_t length = Utf16Length(description.value_or(""));
			if (length >= 1 && length <= 1024)
				std::get<Plist::Map>(app.value)["appDescriptionSDK"] = {*description};
			apps[appID] = std::move(app);
			return WritePlist({std::move(apps)});
		});
}

Plist QuorlApiRegister::BuildAppDictionary(const std::string& appID, const Plist* old) const {
	const std::string now = std::to_string(std::uint32_t(platform.clock.Now()));
	const auto* first = old ? old->Find<std::string>("firstLaunchTime") : nullptr;
	Plist::Map app{
		{"appID", {appID}}, {"firstLaunchTime", {first ? *first : now}}, {"laststLaunchTime", {now}}};
	const std::string id = platform.application.Info("CFBundleIdentifier");
	std::string name = platform.application.Info("CFBundleDisplayName");
	if (name.empty()) name = platform.application.Info("CFBundleName");
	if (!id.empty()) app["appIdentifier"] = {id};
	if (!name.empty()) app["appName"] = {name};
	if (const Data icon = Icon()) app["appIcon"] = {*icon};
	return {std::move(app)};
}

// The one that isn't made for screens with twice the pixels, if there is a choice.
Data QuorlApiRegister::Icon() const {
	std::vector<std::string> names = platform.application.InfoList("CFBundleIconFiles");
	if (names.empty()) names = platform.application.InfoList("CFBundleIconFile");
	if (names.empty()) names = {"Icon.png"};
	const auto plain =
		std::ranges::find_if(names, [](const std::string& name) { return name.find("@2x") == name.npos; });
	const std::string& chosen = plain == names.end() ? names.back() : *plain;
	const auto icon = ReadFile(platform.folders.resources / chosen, 1 << 20);
	return icon ? icon : ReadFile(platform.folders.resources / "Icon.png", 1 << 20);
}

} // namespace share
