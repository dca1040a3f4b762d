#pragma once

#include "publisher/analytics/store.h"

#include <atomic>
#include <optional>
#include <string>
#include <vector>

namespace analytics {

class Analytics;

enum ModuleKey { EventModuleKey = 1, SpeedModuleKey = 2, CrashModuleKey = 3 };

// A part of the SDK that runs while analytics is on, the host wants it and the server's strategy lists it.
class Module {
public:
	Module(Analytics& analytics, int key) : key(key), analytics(analytics) {}
	virtual ~Module() = default;

	const int key;
	std::atomic<bool> isWanted = false;          // by the host; free for any thread
	bool IsEnabled() const { return isEnabled; } // the same
	bool CheckAndEnable();                       // true when that switched it on or off
	std::string uploadUrl;                       // its own, if it has one

	virtual void UploadHistory() = 0; // or ask for a strategy, if that is what it needs
	virtual void RunTests() {}        // after every good answer

	// Its part in packages that several modules share.
	virtual std::vector<int> UploadedTypes() const { return {}; }
	virtual Bytes PackageOf(const Records&) const { return {}; }

protected:
	bool NeedsStrategy() const;
	virtual bool HasStrategy() const = 0;
	virtual void OnEnable() = 0;
	virtual void OnDisable() {}

	Analytics& analytics;

private:
	std::atomic<bool> isEnabled = false;
};

} // namespace analytics
