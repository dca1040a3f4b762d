#pragma once

#include "platform/device.h"
#include "platform/network.h"

#include <atomic>
#include <filesystem>
#include <mutex>

class Application;
class Preferences;

// What DesktopPlatform is made of, besides ThreadPool and CurlHttp.

class DesktopNetwork : public Network {
public:
	// "none", "cellular" and "wifi" override what the machine has.
	explicit DesktopNetwork(std::string kind = "auto") : kind(std::move(kind)) {}
	NetworkKind Kind() const override;
	std::optional<std::string> Address() const override;
	std::optional<std::string> Resolve(const std::string& host) override;
	void Stop() { isStopped = true; } // nobody waits for a name server any more

private:
	const std::string kind;
	std::atomic<bool> isStopped = false;
};

class DesktopDevice : public Device {
public:
	// Takes its identifiers from the given store, which it fills at the first start.
	DesktopDevice(const Application&, Preferences& identity, std::filesystem::path data);
	DeviceUsage Measure() override;

private:
	const std::filesystem::path data;
	std::mutex mutex;
	double busy = 0, total = 0; // processor ticks at the last measure
};
