#pragma once

#include "publisher/analytics/crash_reporter.h"
#include "publisher/analytics/module.h"

namespace analytics {

// Captures crashes while it runs, and sends those of earlier runs.
class CrashModule : public Module {
public:
	explicit CrashModule(Analytics& analytics);

	CrashReporter reporter;

	void UploadHistory() override;

private:
	bool HasStrategy() const override { return bool(reporter.strategy); }
	void OnEnable() override;
	void OnDisable() override;
	void SendUserInfo();

	bool isUserInfoSent = false; // in this run
	Timer contextRefresh;
	Connection left;
};

} // namespace analytics
