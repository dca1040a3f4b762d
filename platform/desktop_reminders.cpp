/*
 * Keeps reminders in a JSON file and has a systemd user timer start this program when one is due.
 * Leave writes the file and then sets the timer, TakeDue splits the list into what to tell now and
 * what still waits, and Forget undoes both. Without the file, Forget and TakeDue do nothing.
 */
#include "platform/desktop_reminders.h"

#include "platform/kept_json.h"

#include <ctime>
#include <fcntl.h>
#include <fmt/chrono.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

// Quietly: a desktop without this scheduler reminds nobody.
static bool Run(std::vector<std::string> command) {
	std::vector<char*> arguments;
	for (std::string& argument : command) arguments.push_back(argument.data());
	arguments.push_back(nullptr);
	posix_spawn_file_actions_t actions;
	posix_spawn_file_actions_init(&actions);
	for (const int output : {STDOUT_FILENO, STDERR_FILENO})
		posix_spawn_file_actions_addopen(&actions, output, "/dev/null", O_WRONLY, 0);
	pid_t process = -1;
	int result = posix_spawnp(&process, arguments[0], &actions, nullptr, arguments.data(), environ);
	posix_spawn_file_actions_destroy(&actions);
	// Here result changes its meaning: first the spawn's error number, then the wait status, which
	// is 0 only for a normal exit with code 0.
	return result == 0 && waitpid(process, &result, 0) == process && result == 0;
}

// The scheduler puts variables in place of "$NAME".
static std::string Literally(const std::string& argument) {
	std::string text;
	for (const char c : argument) text += c == '$' ? "$$" : std::string(1, c);
	return text;
}

DesktopReminders::DesktopReminders(const Application& application, const fs::path& data)
	: unit(application.Info("CFBundleIdentifier") + "-reminder"), data(fs::absolute(data)),
	  file(data / "documents" / "reminders.json") {}

void DesktopReminders::Leave(const std::vector<Reminder>& reminders) const {
	if (reminders.empty()) return;
	Json list = Json::array();
	// One unit gets a time for each reminder, so a single stop ends them all. With --collect
	// systemd drops the unit even after a failure, which keeps its name free.
	std::vector<std::string> command{"systemd-run", "--user", "--quiet", "--collect", "--unit=" + unit};
	for (const Reminder& one : reminders) {
		list.push_back({{"text", one.text}, {"time", one.time}, {"end", one.end}});
		command.push_back(fmt::format("--on-calendar={:%Y-%m-%d %H:%M:%S} UTC", fmt::gmtime(one.time)));
	}
	if (!WriteKept(file, {{"reminders", list}}, FileMode::OwnerOnly)) return;
	std::error_code error;
	const std::string program = fs::read_symlink("/proc/self/exe", error);
	command.insert(command.end(), {Literally(program), "--data", Literally(data), "--remind"});
	Run(std::move(command));
}

void DesktopReminders::Forget() const {
	std::error_code error;
	if (!fs::exists(file, error)) return;
	// Emptied first, so that a start by the timer in between finds no reminders.
	WriteKept(file, Json::object(), FileMode::OwnerOnly);
	Run({"systemctl", "--user", "stop", unit + ".timer"});
	for (const fs::path& each : {file, fs::path(file.string() + ".copy")}) fs::remove(each, error);
}

std::vector<std::string> DesktopReminders::TakeDue(double now) const {
	std::vector<std::string> due;
	std::error_code error;
	if (!fs::exists(file, error)) return due;
	Json later = Json::array();
	const Json kept = ReadKept(file);
	if (const auto list = kept.find("reminders"); list != kept.end() && list->is_array())
		for (const Json& one : *list) {
			// With now at 100, a time of 120 stays for later, 90 with end 0 or 110 is due, and 90
			// with end 95 is dropped.
			const auto end = JsonInteger(one, "end");
			if (double(JsonInteger(one, "time")) > now)
				later.push_back(one);
			else if (end == 0 || double(end) > now)
				due.push_back(JsonText(one, "text"));
		}
	WriteKept(file, {{"reminders", later}}, FileMode::OwnerOnly);
	return due;
}
