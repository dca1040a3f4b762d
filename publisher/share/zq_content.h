#pragma once

#include "publisher/share/values.h"

#include <cstdint>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

struct Plist;

namespace share {

// What can be shared with the ZQ app, or comes from it.
struct ZQApiObject {
	Text title, description;
	std::uint64_t cflag = 0; // flags of the caller's choice
};
struct ZQApiTextObject : ZQApiObject {
	Text text;
};
struct ZQApiExtendObject : ZQApiObject { // a file
	Data data, previewImageData;
};
struct ZQApiImageObject : ZQApiExtendObject {};
struct ZQApiResultObject : ZQApiObject {
	Text error, errorDescription, extendInfo; // "0" is success, "-4" cancelled by the player
};
struct ZQApiURLObject : ZQApiObject {
	Text url;
	Data previewImageData;
	int targetContentType = 0; // 0 page, 1 audio, 2 video, 3 news
	Text previewImageURL;
};
struct ZQApiAudioObject : ZQApiURLObject {
	ZQApiAudioObject() { targetContentType = 1; }
	Text flashURL;
};
struct ZQApiVideoObject : ZQApiURLObject {
	ZQApiVideoObject() { targetContentType = 2; }
	Text flashURL;
};
struct ZQApiNewsObject : ZQApiURLObject {
	ZQApiNewsObject() { targetContentType = 3; }
};
struct ZQApiPayObject : ZQApiObject {
	Text OrderNo;
};
struct ZQApiCommonContentObject : ZQApiObject { // texts and pictures in a layout of the app's
	std::uint32_t layoutType = 0;
	Data previewImageData;
	std::optional<std::vector<std::string>> textArray;
	std::optional<std::vector<Bytes>> pictureDataArray;

	Plist ToDictionary() const;
	static std::optional<ZQApiCommonContentObject> ObjectWithDictionary(const Plist&);
};
struct ZQApiWPAObject : ZQApiObject { // a chat
	Text uin;
};

using ZQContent = std::variant<std::monostate, ZQApiObject, ZQApiTextObject, ZQApiExtendObject,
	ZQApiImageObject, ZQApiResultObject, ZQApiURLObject, ZQApiAudioObject, ZQApiVideoObject, ZQApiNewsObject,
	ZQApiPayObject, ZQApiCommonContentObject, ZQApiWPAObject>;

// The content as a T, also when it is of a class derived from it; null otherwise.
template <class T, class Content> auto* ContentAs(Content& content) {
	using Result = std::conditional_t<std::is_const_v<Content>, const T, T>;
	return std::visit(
		[](auto& object) -> Result* {
			if constexpr (std::is_base_of_v<T, std::remove_cvref_t<decltype(object)>>)
				return &object;
			else
				return nullptr;
		},
		content);
}

enum class ZQApiMessageType : std::uint32_t {
	None,
	ShowFromZQ,
	ShowResponseToZQ,
	GetFromZQ,
	GetResponseToZQ,
	SendToZQ,
	ResponseFromZQ,
};

struct ZQApiMessage {
	ZQContent object;
	ZQApiMessageType type = ZQApiMessageType::SendToZQ;
	bool isAssociatedWithTask = false; // its preview image has been looked for

	Bytes Archive() const;
	static std::optional<ZQApiMessage> Unarchive(ByteView);
};

// An advertisement for the ZQ app to show.
struct ZQApiAdItem {
	Text title, description;
	Data imageData;
	Text target; // address

	Bytes Archive() const;
	static std::optional<ZQApiAdItem> Unarchive(ByteView);
};

// A list as it lies on shared boards: each element is an archive of its own.
class ZQDataArray {
public:
	template <class T> std::vector<std::optional<T>> ObjectArray() const { // none is what can't be read
		std::vector<std::optional<T>> objects;
		for (const Data& element : elements)
			objects.push_back(element ? T::Unarchive(*element) : std::nullopt);
		return objects;
	}
	std::size_t Count() const { return elements.size(); }
	template <class T> void AddObject(const T& object) { elements.push_back(object.Archive()); }
	template <class T> bool ReplaceObjectAtIndex(std::size_t index, const T& object) { // false: there is none
		if (index >= elements.size()) return false;
		elements[index] = object.Archive();
		return true;
	}
	bool RemoveObjectAtIndex(std::size_t index);
	void RemoveAllObjects() { elements.clear(); }

	Bytes Archive() const;
	static ZQDataArray Unarchive(ByteView); // an empty one, if it is none

private:
	std::vector<Data> elements;
};

// How an application presents itself to the ZQ app.
struct ZQPluginMetadata {
	int ApiVersion = 1;
	Text scheme, displayName, bundleIdentifier, version;
	std::vector<std::pair<std::string, Bytes>> iconFiles; // by file name

	Bytes Archive() const;
	static std::optional<ZQPluginMetadata> Unarchive(ByteView);
};

} // namespace share
