#pragma once

#include "platform/crash.h"
#include "publisher/analytics/crash.h"
#include "publisher/analytics/model.h"

#include <string>
#include <vector>

namespace analytics {

// What a run writes down while all is well, for the report of its crash.
struct CrashContext {
	std::string programPath, processName, parentName;
	int processId = 0, parentId = 0;
	std::string appVersion, osVersion, userId, guid, contact, networkName, gatewayIp;
	std::int64_t serverTimeDelta = 0; // seconds
	UseTimes times;
	RunInfo run;
	std::string attachedLog;
	std::vector<std::string> excludedImages; // crashes that touch one of these are not reported
	bool keepsExcluded = false;              // but stored

	void Fields(auto& field) {
		field(0, programPath);
		field(1, processName);
		field(2, parentName);
		field(3, processId);
		field(4, parentId);
		field(5, appVersion);
		field(6, osVersion);
		field(7, userId);
		field(8, guid);
		field(9, networkName);
		field(10, serverTimeDelta);
		field(11, times);
		field(12, run);
		field(13, attachedLog);
		field(14, excludedImages);
		field(15, keepsExcluded);
		field.Optional(16, contact);
		field.Optional(17, gatewayIp);
	}
};

// A crash in words, and what its record needs of them.
struct CrashReport {
	std::string text;
	std::string type, error, address; // "SIGSEGV", "SEGV_MAPERR", "0x10"
	int thread = -1;                  // its place among all
	std::string stack;                // a line for each frame
	std::string offsets;              // of the frames, one after the other
	std::vector<std::string> images;  // names of those that the stack touches
	ImageInfo program;
	std::vector<ImageInfo> libraries; // the others of them
};

enum class Symbols { None, OfLibraries };
CrashReport MakeCrashReport(
	const CrashRecord& record, const CrashContext& context, const Facts& facts, Symbols symbols);

} // namespace analytics
