/*
 * Stores the contents, messages and small records of the ZQ exchange as keyed archives or plain
 * dictionaries and restores them. A message holds its content as a complete archive of its own
 * inside a bytes value, so either can be read without the other. Field templates serve both
 * directions, and version numbers decide whether the fields are read at all. Readers distinguish
 * bytes that are no such archive from an archive whose version they don't accept, which mostly
 * yields an empty object.
 */
#include "publisher/share/zq_content.h"

#include "publisher/share/archive.h"

#include <algorithm>

namespace share {

namespace {

// The first matching branch wins, so a type derived from a listed one stores the fields of its
// base. A type that matches none keeps only title and description. The constness of T doesn't
// matter to is_base_of, so writing and reading choose the same branch.
template <class Visitor, class T> void Fields(Visitor visit, T& object) {
	visit("title", object.title);
	visit("description", object.description);
	if constexpr (std::is_base_of_v<ZQApiTextObject, T>) {
		visit("text", object.text);
	} else if constexpr (std::is_base_of_v<ZQApiExtendObject, T>) {
		visit("data", object.data);
		visit("previewImageData", object.previewImageData);
	} else if constexpr (std::is_base_of_v<ZQApiURLObject, T>) {
		visit("targetContentType", object.targetContentType);
		visit.Url("url", object.url);
		visit("previewImageData", object.previewImageData);
	} else if constexpr (std::is_base_of_v<ZQApiResultObject, T>) {
		visit("error", object.error);
		visit("errorDescription", object.errorDescription);
	}
}
// A visit has to cover the empty alternative too; it has no fields.
template <class Visitor> void Fields(Visitor, std::monostate) {}

// The empty object serves both ways: its variant index finds the name when writing, and a copy of
// it is the object to fill when reading.
struct ArchivedClass {
	const char* name;
	ZQContent empty;
};
// The last one stands in for everything that isn't listed.
const ArchivedClass archivedClasses[] = {
	{"ZQApiTextObject", ZQApiTextObject()},
	{"ZQApiImageObject", ZQApiImageObject()},
	{"ZQApiExtendObject", ZQApiExtendObject()},
	{"ZQApiAudioObject", ZQApiAudioObject()},
	{"ZQApiVideoObject", ZQApiVideoObject()},
	{"ZQApiNewsObject", ZQApiNewsObject()},
	{"ZQApiURLObject", ZQApiURLObject()},
	{"ZQApiResultObject", ZQApiResultObject()},
	{"ZQApiObject", ZQApiObject()},
};

// Zero stands for a missing key and for a value of another type, so an archive without a version
// fails the version checks below.
std::int64_t Number(const Plist& object, const char* key) {
	const auto* number = object.Find<std::int64_t>(key);
	return number ? *number : 0;
}

Bytes ArchiveContent(const ZQContent& content) {
	const auto known = std::ranges::find(
		archivedClasses, content.index(), [](const ArchivedClass& type) { return type.empty.index(); });
	const char* name = known == std::end(archivedClasses) ? "ZQApiObject" : known->name;
	Plist coder = KeyedObject("ZQApiObjectCoderImpl");
	auto& map = std::get<Plist::Map>(coder.value);
	// Content that is none gets no objectType, and by this UnarchiveContent recognizes it and
	// returns none again.
	if (content.index() != 0) map["objectType"] = {std::string(name)};
	map["ApiVersion"] = {std::int64_t(1)};
	std::visit([&](const auto& object) { Fields(ArchiveWriter{map}, object); }, content);
	return WriteArchive(coder);
}

ZQContent UnarchiveContent(ByteView bytes) {
	const auto coder = ReadArchive(bytes, {"ZQApiObjectCoderImpl", "NSURL"});
	const auto* name = coder ? coder->Find<std::string>("objectType") : nullptr;
	if (!name) return {};
	const auto known = std::ranges::find(archivedClasses, *name, &ArchivedClass::name);
	if (known == std::end(archivedClasses)) return {};
	ZQContent content = known->empty;
	// Later versions are read like the first. Below 1 the right kind of object comes back with its
	// fields untouched.
	if (Number(*coder, "ApiVersion") >= 1)
		std::visit([&](auto& object) { Fields(ArchiveReader{*coder}, object); }, content);
	return content;
}

template <class Visitor, class Item> void AdFields(Visitor visit, Item& item) {
	visit("title", item.title);
	visit("desc", item.description);
	visit("imgdata", item.imageData);
	visit.Url("target", item.target);
}

// ApiVersion and iconFiles are left to the callers: the version must be known before these fields
// are read, and the icons need a map of their own.
template <class Visitor, class Metadata> void PluginFields(Visitor visit, Metadata& plugin) {
	visit("scheme", plugin.scheme);
	visit("displayName", plugin.displayName);
	visit("bundleIdentifier", plugin.bundleIdentifier);
	visit("version", plugin.version);
}

// False when it holds anything but such values; a missing list stays none.
template <class T>
bool ReadList(const Plist& dictionary, const char* key, std::optional<std::vector<T>>& list) {
	const Plist* found = dictionary.Find(key);
	if (!found) return true;
	const auto* items = found->As<Plist::List>();
	if (!items) return false;
	// Creating the list first makes a stored empty list come back as empty and not as none.
	list.emplace();
	for (const Plist& item : *items) {
		if (const T* value = item.As<T>()) list->push_back(*value);
	}
	// Values of the wrong type were skipped, so the counts tell: of three items with one number
	// among the texts, two are collected, and 2 against 3 gives false. The list is then partly
	// filled and the caller has to drop it.
	return list->size() == items->size();
}

} // namespace

Plist ZQApiCommonContentObject::ToDictionary() const {
	Plist::Map dictionary{{"layoutType", {std::int64_t(layoutType)}}};
	if (previewImageData) dictionary["previewimageData"] = {*previewImageData};
	const auto add = [&](const char* key, const auto& values) {
		// None leaves the key out, while an empty list is written as such; ReadList keeps the two
		// apart in the same way.
		if (!values) return;
		Plist::List list;
		for (const auto& value : *values) list.push_back({value});
		dictionary[key] = {std::move(list)};
	};
	add("textArray", textArray);
	add("pictureArray", pictureDataArray);
	return {std::move(dictionary)};
}

std::optional<ZQApiCommonContentObject> ZQApiCommonContentObject::ObjectWithDictionary(
	const Plist& dictionary) {
	ZQApiCommonContentObject object;
	if (!ReadList(dictionary, "textArray", object.textArray)) return {};
	if (!ReadList(dictionary, "pictureArray", object.pictureDataArray)) return {};
	// At least one list must be there, though it may be empty. A preview image alone isn't enough.
	if (!object.textArray && !object.pictureDataArray) return {};
	object.layoutType = std::uint32_t(Number(dictionary, "layoutType"));
	ArchiveReader{dictionary}("previewimageData", object.previewImageData);
	return object;
}

Bytes ZQApiMessage::Archive() const {
	Plist message = KeyedObject("ZQApiMessage");
	auto& map = std::get<Plist::Map>(message.value);
	map["ApiVersion"] = {std::int64_t(1)};
	map["type"] = {std::int64_t(type)};
	// Nested as bytes, the content is parsed separately, and if that fails the message survives
	// with no content.
	map["object"] = {ArchiveContent(object)};
	return WriteArchive(message);
}

std::optional<ZQApiMessage> ZQApiMessage::Unarchive(ByteView bytes) {
	const auto archive = ReadArchive(bytes, {"ZQApiMessage"});
	if (!archive || !archive->As<Plist::Map>()) return {};
	// A message of type None says that the archive was readable but its version wasn't positive;
	// an empty optional says that it was no message at all.
	ZQApiMessage message{.type = ZQApiMessageType::None};
	if (Number(*archive, "ApiVersion") <= 0) return message;
	// The number isn't compared with the known types, so users of the message must expect others.
	// ZQApi::SendToApp refuses those it doesn't send.
	message.type = ZQApiMessageType(Number(*archive, "type"));
	if (const auto* object = archive->Find<Bytes>("object")) message.object = UnarchiveContent(*object);
	return message;
}

Bytes ZQApiAdItem::Archive() const {
	Plist item = KeyedObject("ZQApiAdItem");
	auto& map = std::get<Plist::Map>(item.value);
	map["version"] = {std::int64_t(1)};
	AdFields(ArchiveWriter{map}, *this);
	return WriteArchive(item);
}

std::optional<ZQApiAdItem> ZQApiAdItem::Unarchive(ByteView bytes) {
	const auto archive = ReadArchive(bytes, {"ZQApiAdItem", "NSURL"});
	if (!archive || !archive->As<Plist::Map>()) return {};
	ZQApiAdItem item;
	// Only version 1 is accepted here, unlike the open-ended checks for messages and contents. Any
	// other gives an empty item rather than none.
	if (Number(*archive, "version") == 1) AdFields(ArchiveReader{*archive}, item);
	return item;
}

bool ZQDataArray::RemoveObjectAtIndex(std::size_t index) {
	// An index at or past the end changes nothing. With three elements, 2 removes the last and 3
	// returns false.
	if (index >= elements.size()) return false;
	elements.erase(elements.begin() + std::ptrdiff_t(index));
	return true;
}

Bytes ZQDataArray::Archive() const {
	Plist::List list;
	// A list has no place for none, so NSNull objects hold it. Data, none, data thus keeps three
	// entries, and the third is still at index 2 after reading.
	for (const Data& element : elements) list.push_back(element ? Plist{*element} : KeyedObject("NSNull"));
	Plist array = KeyedObject("ZQDataArray");
	std::get<Plist::Map>(array.value)["array"] = {std::move(list)};
	return WriteArchive(array);
}

ZQDataArray ZQDataArray::Unarchive(ByteView bytes) {
	ZQDataArray array;
	const auto archive = ReadArchive(bytes, {"ZQDataArray", "NSNull"});
	const auto* list = archive ? archive->Find<Plist::List>("array") : nullptr;
	if (!list) return array;
	for (const Plist& element : *list) {
		const Bytes* object = element.As<Bytes>();
		// Whatever isn't bytes becomes none instead of being skipped, which would shift the
		// indexes after it.
		array.elements.push_back(object ? Data(*object) : Data());
	}
	return array;
}

Bytes ZQPluginMetadata::Archive() const {
	Plist plugin = KeyedObject("ZQPluginMetadata");
	auto& map = std::get<Plist::Map>(plugin.value);
	map["ApiVersion"] = {std::int64_t(ApiVersion)};
	PluginFields(ArchiveWriter{map}, *this);
	Plist::Map icons;
	// If a name occurs twice, the later icon replaces the earlier one. The icons come back in the
	// order of the map, not in that of iconFiles.
	for (const auto& [name, content] : iconFiles) icons[name] = {content};
	map["iconFiles"] = {std::move(icons)};
	return WriteArchive(plugin);
}

std::optional<ZQPluginMetadata> ZQPluginMetadata::Unarchive(ByteView bytes) {
	const auto archive = ReadArchive(bytes, {"ZQPluginMetadata"});
	if (!archive || !archive->As<Plist::Map>()) return {};
	ZQPluginMetadata plugin;
	// The version is kept before it is checked, so the caller can see which one made the remaining
	// fields stay empty.
	plugin.ApiVersion = int(Number(*archive, "ApiVersion"));
	if (plugin.ApiVersion <= 0) return plugin;
	PluginFields(ArchiveReader{*archive}, plugin);
	if (const auto* icons = archive->Find<Plist::Map>("iconFiles")) {
		for (const auto& [name, content] : *icons) {
			// An icon that isn't bytes is left out and the others are kept, whereas ReadList
			// rejects the whole list.
			if (const Bytes* icon = content.As<Bytes>()) plugin.iconFiles.emplace_back(name, *icon);
		}
	}
	return plugin;
}

} // namespace share
