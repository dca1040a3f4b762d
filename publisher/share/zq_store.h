#pragma once

#include "platform/platform.h"
#include "publisher/share/zq_content.h"

#include <string>
#include <vector>

namespace share {

// What the ZQ app is given besides URLs: lists on boards of their own, and the large parts of a message.
class ZQApiDatastore {
public:
	explicit ZQApiDatastore(Platform& platform) : platform(platform) {}

	Text scheme; // under which the ZQ app calls back
	Text appId, openId, uin, appName;

	// Puts the application on the list that all applications share, in place of its earlier entry.
	bool RegisterWithMetadata(const ZQPluginMetadata&);
	// The same, with what the application says about itself. The id becomes the scheme.
	void RegisterPluginWithId(const std::string& id);

	Text DisplayName() const; // of this application

	bool SetAdItemArray(const std::vector<ZQApiAdItem>&);
	std::vector<ZQApiAdItem> GetAdItemArray() const;

	bool SetApiMessage(const ZQApiMessage&);
	std::optional<ZQApiMessage> GetApiMessage() const;
	bool ClearApiMessage();

	struct LargeData {
		Data fileData, previewImageData;
		std::optional<ZQApiCommonContentObject> content; // only when read
	};
	bool SetApiLargeData(const LargeData&);
	LargeData GetApiLargeData() const;
	std::optional<LargeData>
	GetApiLargeDataByGeneralPastboard() const; // none when there is nothing of the kind

	bool ClearApiLargeData(); // once the app has it: others could read it, too

	// Whether the ZQ app takes large data from the general board.
	bool IsZQSupportApiGeneralPastboard() const;

private:
	Text Info(const char* key) const;

	Platform& platform;
};

} // namespace share
