/*
 * Gathers what the game is told about the machine, from the environment, uname and the system
 * files of Linux. The constructor sets what stays the same; it makes random identifiers once and
 * keeps them in the preferences. Measure reads afresh what changes, and as processor load is a
 * difference between two calls, it keeps the last counts under a mutex.
 */
#include "platform/application.h"
#include "platform/desktop.h"
#include "platform/digest.h"
#include "platform/preferences.h"

#include <clocale>
#include <cstdlib>
#include <fstream>
#include <string>
#include <sys/utsname.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

std::string Identifier(Preferences& identity, const char* key, std::string (*make)()) {
	if (const auto known = identity.Text(key)) return *known;
	const std::string made = make();
	identity.SetText(key, made);
	return made;
}

// "en_GB" as the environment names it; "en_US" where it says nothing.
std::string Locale() {
	// LC_ALL overrides the others, and an empty variable counts as unset. "de_DE.UTF-8@euro" is
	// cut to "de_DE", and "C.UTF-8" ends as "en_US".
	for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
		const char* value = std::getenv(variable);
		if (!value || !*value) continue;
		const std::string name = std::string(value).substr(0, std::string_view(value).find_first_of(".@"));
		return name == "C" || name == "POSIX" ? "en_US" : name;
	}
	return "en_US";
}

std::string TimeZone() {
	if (const char* zone = std::getenv("TZ"); zone && *zone) return zone;
	std::error_code error;
	// A link to "/usr/share/zoneinfo/Europe/London" gives what follows the 9 characters of
	// "zoneinfo/". If it can't be read, the text is empty and the zone UTC.
	const std::string link = fs::read_symlink("/etc/localtime", error).string();
	const std::size_t folder = link.find("zoneinfo/");
	return folder == link.npos ? "UTC" : link.substr(folder + 9);
}

double KilobytesOf(const char* wanted) {
	std::ifstream file("/proc/meminfo");
	std::string name, rest;
	double amount;
	// Names keep their colon, so wanted needs it as well; getline passes over the unit.
	while (file >> name >> amount && std::getline(file, rest)) {
		if (name == wanted) return amount;
	}
	return -1;
}

double Battery() {
	std::error_code error;
	for (const auto& supply : fs::directory_iterator("/sys/class/power_supply", error)) {
		std::ifstream file(supply.path() / "capacity");
		// Supplies without a charge, such as a mains adapter, have no such number and are passed
		// over.
		if (double percent; file >> percent) return percent;
	}
	return -100;
}

} // namespace

DesktopDevice::DesktopDevice(const Application& application, Preferences& identity, fs::path data)
	: data(std::move(data)) {
	systemVersion = application.Setting("device.systemVersion", systemVersion);
	utsname system{};
	uname(&system);
	model = system.machine;
	name = system.nodename;
	locale = Locale();
	language = locale.substr(0, locale.find('_'));
	country = locale.size() > language.size() ? locale.substr(language.size() + 1) : "";
	timeZone = TimeZone();
	installationId = Identifier(identity, "installationId", RandomUuid);
	vendorId = Identifier(identity, "vendorId", RandomUuid);
	advertisingId = Identifier(identity, "advertisingId", RandomUuid);
	hardwareAddress = Identifier(identity, "hardwareAddress", [] { return RandomHex(6); });
	// One save covers all four; without it the next start would make others.
	identity.Save();
}

DeviceUsage DesktopDevice::Measure() {
	DeviceUsage usage;
	const double memory = KilobytesOf("MemTotal:"), freeMemory = KilobytesOf("MemAvailable:");
	if (memory >= 0) usage.memory = memory * 1024;
	if (freeMemory >= 0) usage.freeMemory = freeMemory * 1024;

	std::error_code error;
	const fs::space_info space = fs::space(data, error);
	if (!error) {
		usage.disk = double(space.capacity);
		usage.freeDisk = double(space.available);
	}

	std::ifstream statistics("/proc/stat");
	std::string label;
	double user, nice, system, idle;
	if (statistics >> label >> user >> nice >> system >> idle) {
		std::scoped_lock lock(mutex);
		const double nowBusy = user + system, nowTotal = user + nice + system + idle;
		// With busy going from 100 to 130 and total from 1000 to 1100 this is 30 percent. An
		// unchanged total gives 0 instead of a division by zero.
		usage.processor = nowTotal > total ? 100 * (nowBusy - busy) / (nowTotal - total) : 0;
		busy = nowBusy;
		total = nowTotal;
	}
	usage.battery = Battery();
	return usage;
}
