#pragma once

#include "platform/platform.h"
#include "publisher/share/px_exchange.h"

namespace share {

// Hands records to the Pixtal app and takes its own, each under the application's id.
class AppCommunicate {
public:
	explicit AppCommunicate(Platform& platform) : platform(platform) {}

	bool SetAppCommunicateData(const AppCommunicateData&, const std::string& appID);
	std::optional<AppCommunicateData> TakeAppCommunicateData(
		const std::string& appID); // none when none waits

private:
	bool TakesAllFromGeneral() const; // newer systems need no boards of their own for it
	Pasteboard DataPasteboard() const;
	Data TakeFileData();

	Platform& platform;
};

// Puts the application on the list from which the Pixtal app knows its partners. An overlong description is
// left out.
class QuorlApiRegister {
public:
	explicit QuorlApiRegister(Platform& platform) : platform(platform) {}
	bool RegisterApp(const std::string& appID, const Text& description = {});

private:
	Plist BuildAppDictionary(const std::string& appID, const Plist* old) const;
	Data Icon() const;

	Platform& platform;
};

} // namespace share
