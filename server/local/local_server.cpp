#include "server/local/local_server.h"

#include "platform/log.h"

#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

std::filesystem::path LocalServer::Program() {
	std::error_code error;
	return std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "server";
}

static std::string ReadLine(int output) {
	std::string line;
	for (char c; read(output, &c, 1) == 1 && c != '\n';) line += c;
	return line;
}

LocalServer::LocalServer(const std::filesystem::path& data, const std::filesystem::path& program,
	const std::vector<std::string>& options)
	: data(data), program(program), options(options) {
	Start();
}

void LocalServer::KeepAlive() {
	if (process > 0 && waitpid(process, nullptr, WNOHANG) == 0) return;
	if (process > 0) Log("The server has ended and is started again");
	Start();
}

// The first line that it writes names its address, or what keeps it from running.
void LocalServer::Start() {
	process = -1;
	int output[2];
	if (pipe2(output, O_CLOEXEC) != 0) {
		trouble = std::strerror(errno);
		return;
	}
	posix_spawn_file_actions_t actions;
	posix_spawn_file_actions_init(&actions);
	posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);

	const std::size_t colon = address.rfind(':');
	const std::string port = colon == std::string::npos ? "0" : address.substr(colon + 1);
	std::vector<std::string> arguments{program, "--port", port, "--with-parent", "--data", data};
	arguments.insert(arguments.end(), options.begin(), options.end());
	std::vector<char*> argv;
	for (std::string& argument : arguments) argv.push_back(argument.data());
	argv.push_back(nullptr);
	const int error = posix_spawn(&process, program.c_str(), &actions, nullptr, argv.data(), environ);
	posix_spawn_file_actions_destroy(&actions);
	close(output[1]);

	const std::string line = error == 0 ? ReadLine(output[0]) : std::strerror(error);
	close(output[0]);
	const std::size_t start = line.find("http://");
	const std::string before = std::exchange(trouble, start == std::string::npos ? line : "");
	if (start != std::string::npos) {
		address = line.substr(start);
		return;
	}
	if (error == 0) waitpid(process, nullptr, 0);
	process = -1;
	if (trouble.empty()) trouble = "it ended without a word";
	if (trouble != before) Log("The server " + program.string() + " could not be started: " + trouble);
}

LocalServer::~LocalServer() { End(SIGTERM); }

void LocalServer::Kill() { End(SIGKILL); }

void LocalServer::End(int signal) {
	if (process <= 0) return;
	kill(process, signal);
	waitpid(process, nullptr, 0);
	process = -1;
}
