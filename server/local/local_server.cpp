#include "server/local/local_server.h"

#include "platform/log.h"

#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

std::filesystem::path LocalServer::Program() {
	std::error_code error;
	return std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "server";
}

// The first line that it writes names its address.
static std::string ReadAddress(int output, const std::string& program) {
	std::string line;
	for (char c; read(output, &c, 1) == 1 && c != '\n';) line += c;
	close(output);
	const std::size_t start = line.find("http://");
	if (start != std::string::npos) return line.substr(start);
	Log("The server " + program + " could not be started");
	return "";
}

LocalServer::LocalServer(const std::filesystem::path& data, const std::filesystem::path& program,
	const std::vector<std::string>& options) {
	int output[2];
	if (pipe2(output, O_CLOEXEC) != 0) {
		Log("The server could not be started: no pipe");
		address = std::async(std::launch::deferred, [] { return std::string(); }).share();
		return;
	}
	posix_spawn_file_actions_t actions;
	posix_spawn_file_actions_init(&actions);
	posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);

	std::vector<std::string> arguments{program, "--port", "0", "--with-parent", "--data", data};
	arguments.insert(arguments.end(), options.begin(), options.end());
	std::vector<char*> argv;
	for (std::string& argument : arguments) argv.push_back(argument.data());
	argv.push_back(nullptr);
	const int error = posix_spawn(&process, program.c_str(), &actions, nullptr, argv.data(), environ);
	posix_spawn_file_actions_destroy(&actions);
	close(output[1]);

	if (error != 0) process = -1;
	address = std::async(std::launch::deferred, ReadAddress, output[0], program.string()).share();
}

LocalServer::~LocalServer() {
	End(SIGTERM);
	address.wait();
}

void LocalServer::Kill() { End(SIGKILL); }

void LocalServer::End(int signal) {
	if (process <= 0) return;
	kill(process, signal);
	waitpid(process, nullptr, 0);
	process = -1;
}
