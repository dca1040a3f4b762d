/*
 * Checks the texts that DeviceInfo makes of model and memory, and the comparison of system
 * versions with iOS 7, on a faked device.
 */
#include "platform/fake.h"
#include "publisher/share/device_info.h"

#include <gtest/gtest.h>

TEST(DeviceInfo, KnowsTheMachineByItsModel) {
	FakePlatform platform;
	platform.device.usage = {.memory = 512 << 20, .freeMemory = 100 << 20};
	// Built once, before a model is set: the loop passes because info reads the device anew on
	// each call.
	const share::DeviceInfo info(platform.device);
	const struct {
		const char *model, *name, *memory;
	} cases[] = {
		{"iPhone3,2b", "iPhone 4 Proto(WiFi,GSM,WCDMA,CDMA2000)<iPhone3,2b>", "clock:200MHz,LPDDR,2*32bit"},
		{"iPad3,4", "unknown<iPad3,4>", ""},
		{"x86_64", "unknown<x86_64>", ""},
	};
	for (const auto& [model, name, memory] : cases) {
		platform.device.model = model;
		EXPECT_EQ(info.DModel(), name);
		EXPECT_EQ(info.DMemory(), std::string("512M(user:100M) ") + memory);
	}
	const std::pair<const char*, bool> versions[] = {
		{"7.0.4", true}, {"6.1.3", false}, {"10.2", true}, {"", false}};
	for (const auto& [version, isNew] : versions) {
		platform.device.systemVersion = version;
		EXPECT_EQ(share::IsiOS7plus(platform.device), isNew) << version;
	}
}
