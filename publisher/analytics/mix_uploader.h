#pragma once

#include "publisher/analytics/host_uploader.h"

namespace analytics {

enum class Outcome;
class Module;

// Sends the stored records of several modules together, or lets the host send them.
class MixUploader : public HostUploader {
public:
	explicit MixUploader(Analytics& analytics);

	void SetPackageSize(int records); // more than 20 and less than 100
	std::string url;                  // unless only one module takes part, and has its own
	bool isCleanFirst = false;        // records leave the store when they are packed, not when they arrived
	Fn notifyHost;                    // once there is enough to fetch

	void OnPersist();
	bool WantsUploadAtStart() const;
	bool Upload(); // false while one is under way, or without anything to send

private:
	std::optional<Package> TakePackage(bool clean) override;
	std::vector<Module*> Uploading() const; // modules
	std::vector<int> UploadedTypes() const;
	int CountRecords() const;
	void OnEnd(const Package& package, Outcome outcome, const ResponsePackage& answer);

	int packageSize = 50;
	int failures = 0; // in a row
	bool isUploading = false;
};

} // namespace analytics
