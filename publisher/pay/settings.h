#pragma once

#include "platform/application.h"
#include "publisher/pay/request_info.h"

namespace pay {

enum class Setting { Test, Development, Release };

// What all requests share. The keys are settings of the build; whoever changes them loses what is stored.
struct APGlobalInfoManager {
	explicit APGlobalInfoManager(const Application&);

	Text offerID;
	Setting currentSetting = Setting::Test;
	bool isPrintLog = false;

	std::string fileKey, appBaseKey, orderSignature, appDroskVid;
	Text appSecretKey;            // kept in a file
	std::string appPayKey;        // empty until it is exchanged
	Text payKeyOwner;             // openid that it was given to
	bool hasPayKeyServed = false; // the server has understood something that was enciphered with it
	bool HasPayKeyFor(const Text& openid) const { return !appPayKey.empty() && payKeyOwner == openid; }

	// Of the player who restores purchases.
	Text openId, openKey, sessionID, sessionType, pfStr, pfKeyStr;
};

// Text of the last element of that name; none without one or when the file is malformed.
Text ReadElement(std::string_view xml, std::string_view name);

// ap_user_config.xml: "configFile" names the server, "offerId" the application, "outputAllLogs" tells all.
void LoadConfigFile(APGlobalInfoManager&, std::string_view xml);

} // namespace pay
