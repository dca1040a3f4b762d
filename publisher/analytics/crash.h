#pragma once

#include "publisher/analytics/store.h"

#include <string>
#include <vector>

namespace analytics {

struct Attachment {
	static constexpr std::int8_t log = 11;

	std::int8_t type = log;
	std::string fileName;
	Bytes data;

	void Fields(auto& field) {
		field(0, type);
		field.Optional(1, fileName);
		field(2, data);
	}
};

// A program or library that had to do with the crash.
struct ImageInfo {
	std::string name, architecture, uuid;

	void Fields(auto& field) {
		field.Optional(0, name);
		field.Optional(1, architecture);
		field.Optional(2, uuid);
	}
};

struct DeviceInfo {
	std::string identifier = "unknown", other = "unknown";

	void Fields(auto& field) {
		field(0, identifier);
		field.Optional(1, other);
	}
};

// The state of the device when it crashed; percent and bytes.
struct RunInfo {
	float battery = 0, processor = 0;
	std::int64_t freeMemory = 0, freeDisk = 0, freeCard = 0;

	void Fields(auto& field) {
		field(0, battery);
		field(1, processor);
		field(2, freeMemory);
		field(3, freeDisk);
		field(4, freeCard);
	}
};

struct ContactInfo {
	std::string all = "unknown", telephone = "unknown", userId = "unknown", mail = "unknown",
				comment = "unknown", other = "unknown";

	void Fields(auto& field) {
		field(0, all);
		field(1, telephone);
		field(2, userId);
		field(3, mail);
		field(4, comment);
		field.Optional(5, other);
	}
};

// A crash as it is stored and sent. Its count is 0 until it was sent; from then on it counts repetitions.
struct Crash : TlvStoredRecord<Crash> {
	Crash() : TlvStoredRecord(CrashType, 1) {}

	std::string exceptionType, address, digest;
	std::vector<Attachment> attachments;
	std::string thread, callStack, cause;
	DeviceInfo device;
	RunInfo run;
	ContactInfo contact;
	std::string spare;
	std::vector<ImageInfo> libraries;
	std::string memo;
	ImageInfo program;
	std::string kind = "100";

	void Fields(auto& field) {
		field(0, exceptionType);
		field.Optional(1, address);
		field.Optional(2, digest);
		field(3, time);
		field(4, attachments);
		field.Optional(5, thread);
		field.Optional(6, callStack);
		field.Optional(7, cause);
		field.Optional(8, device);
		field.Optional(9, run);
		field.Optional(10, contact);
		field.Optional(11, spare);
		field.Optional(12, libraries);
		field.Optional(13, count);
		field.Optional(14, memo);
		field.Optional(15, program.architecture);
		field.Optional(16, program.name);
		field.Optional(17, program.uuid);
		field.Optional(18, kind);
	}

	Bytes& File(const std::string& name); // attached; an empty one is made
};

} // namespace analytics
