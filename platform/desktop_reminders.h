#pragma once

#include "platform/application.h"

#include <filesystem>
#include <string>
#include <vector>

// What the player is told while the game is closed. When something is due, the desktop's scheduler starts
// this program for a moment, with --remind.
class DesktopReminders {
public:
	struct Reminder {
		std::string text;
		std::int64_t time = 0; // since 1970
		std::int64_t end = 0;  // from then on nobody is told any more; 0: never
	};
	DesktopReminders(const Application&, const std::filesystem::path& data);

	void Leave(const std::vector<Reminder>&) const; // as the game ends
	void Forget() const;                            // as it begins
	std::vector<std::string> TakeDue(double now) const;

private:
	std::string unit; // by which the scheduler knows them
	std::filesystem::path data, file;
};
