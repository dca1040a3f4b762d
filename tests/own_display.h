/*
 * Starts Xvfb as a child and points DISPLAY at it while the object lives. The constructor waits on
 * a pipe for the display's number, so isOpen is settled when it returns; the destructor ends the
 * child and waits for it.
 */
#pragma once

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

// A display that nobody sees, for programs that need one.
class OwnDisplay {
public:
	OwnDisplay() {
		int ends[2];
		if (pipe2(ends, O_CLOEXEC) != 0) return;
		posix_spawn_file_actions_t actions;
		posix_spawn_file_actions_init(&actions);
		posix_spawn_file_actions_adddup2(&actions, ends[1], 3);
		posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
		const char* arguments[] = {"setpriv", "--pdeathsig", "KILL", "Xvfb", "-displayfd", "3", "-screen",
			"0", "1280x1024x24", "-nolisten", "tcp", nullptr};
		if (posix_spawnp(&server, arguments[0], &actions, nullptr, const_cast<char**>(arguments), environ) !=
			0)
			server = -1;
		posix_spawn_file_actions_destroy(&actions);
		// Our own writing end has to be closed, or the read below would never end if the child
		// went without sending a number.
		close(ends[1]);
		std::string number;
		for (char c; read(ends[0], &c, 1) == 1 && c != '\n';) number += c;
		close(ends[0]);
		isOpen = !number.empty();
		if (isOpen) setenv("DISPLAY", (":" + number).c_str(), 1);
	}
	~OwnDisplay() {
		unsetenv("DISPLAY");
		if (server <= 0) return;
		kill(server, SIGTERM);
		waitpid(server, nullptr, 0);
	}
	OwnDisplay(const OwnDisplay&) = delete;

	bool isOpen = false;

private:
	pid_t server = -1;
};
