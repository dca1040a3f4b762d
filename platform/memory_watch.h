#pragma once

#include "platform/loop.h"

#include <filesystem>

class Lifecycle;

// Warns when programs have to wait for memory, as the kernel measures it. Without such a kernel nobody is
// warned.
class MemoryWatch {
public:
	MemoryWatch(Loop&, Lifecycle&, std::filesystem::path pressure = "/proc/pressure/memory");

private:
	void Look();

	Lifecycle& lifecycle;
	const std::filesystem::path pressure;
	double waited; // microseconds since the system started
	Timer timer;
};
