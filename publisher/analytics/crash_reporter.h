#pragma once

#include "publisher/analytics/crash_report.h"
#include "publisher/analytics/crash_store.h"
#include "publisher/analytics/host_uploader.h"

#include <atomic>
#include <functional>

namespace analytics {

struct CrashStrategy : TlvStoredRecord<CrashStrategy> {
	CrashStrategy() : TlvStoredRecord(CrashStrategyType) {}
	bool isMerging = false;

	void Fields(auto& field) { field(0, isMerging); }
};

// Makes a report of the crash that ended the last run, and sends it.
class CrashReporter : public HostUploader {
public:
	CrashReporter(Analytics& analytics, const std::string& url);

	// Free for any thread.
	void SetExpMergeUpload(bool merge);    // repetitions become one crash, unless the server decides
	void SetCleanBeforeUpload(bool clean); // crashes count as sent when they leave, not when they arrived
	void SetSymbols(Symbols symbols);
	void SetExcludeShortNames(std::vector<std::string> images, bool saveAndUpload);
	void SetAttachLog(std::string_view log); // for the next crash; its first 20480 characters
	void UploadCrashes(std::function<void(bool succeeded)> done = {});
	void CleanCrashRecord();
	bool IsLastCloseByCrash() const { return isLastCloseByCrash; } // known once crashes are captured

	// The last crash of this version, in whichever run; 0 and empty without one.
	double GetLastCrashTime() const; // since 1970
	std::string GetCrashStack() const;

	// On the SDK's thread.
	void TakeLastCrash();
	void UpdateContext(); // of a crash to come
	std::shared_ptr<CrashStrategy> strategy;
	CrashStore crashes;

private:
	std::shared_ptr<Crash> MakeCrash(
		const CrashRecord& record, const CrashContext& before, const CrashReport& report) const;
	std::optional<Package> TakePackage(bool clean) override;
	void Upload(const std::function<void(bool)>& done);

	const std::string& url; // the module's
	CrashContext context;
	bool merges = true, cleanBeforeUpload = true, isUploading = false, isLastTaken = false;
	Symbols symbols = Symbols::None;
	std::atomic<bool> isLastCloseByCrash = false;
};

} // namespace analytics
