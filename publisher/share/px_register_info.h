#pragma once

#include "publisher/share/values.h"

#include <cstdint>

namespace share {

// What the Pixtal app keeps of an application that registered.
struct AppRegisterInfo {
	std::uint32_t appInfoVer = 0;
	bool needUpdateInfo = false, needUpdateIcon = false;
	Text appName, appName4ZhTw, appName4EnUs, appID, appIdentifier;
	bool needUpdateWatermark = false, appAddedByUser = false;
	Text appDescription, appDescription4ZhTw, appDescription4EnUs;
	Text appInstallUrl, appIconUrl, appWatermarkUrl;
	std::uint32_t lastUpdateInfoTime = 0, lastUpdateWatermarkTime = 0, lastUpdateIconTime = 0;
	Text appTypeList, appDevInfo;
	std::uint32_t appInfoFlag = 0, appUpdateVersion = 0;
	bool appCanShowNew = false, isNewApp = false;

	Bytes Archive() const;
	static std::optional<AppRegisterInfo> Unarchive(ByteView);
};

// What the player allows an application there.
struct AppSettingItem {
	Text openID;
	std::uint32_t flag = 0;
	bool appAddedByUser = false;
	Text appID;

	Bytes Archive() const;
	static std::optional<AppSettingItem> Unarchive(ByteView);
};

} // namespace share
