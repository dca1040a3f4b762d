/*
 * Runs the server as a child process and learns its address from the first line it writes into a
 * pipe. Start only spawns it; Hear reads the line when first needed, and blocks until it comes. A
 * positive `process` is a child not yet waited for.
 */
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

LocalServer::LocalServer(const std::filesystem::path& data, const std::filesystem::path& program,
	const std::vector<std::string>& options)
	: data(data), program(program), options(options) {
	Start();
}

LocalServer::~LocalServer() {
	End(SIGTERM);
	if (output >= 0) close(output);
}

void LocalServer::KeepAlive() {
	Hear();
	// 0 means that it still runs. Otherwise this call has also reaped it.
	if (process > 0 && waitpid(process, nullptr, WNOHANG) == 0) return;
	if (process > 0) Log("The server has ended and is started again");
	Start();
}

const std::string& LocalServer::Address() {
	Hear();
	return address;
}

const std::string& LocalServer::Trouble() {
	Hear();
	return trouble;
}

void LocalServer::Start() {
	process = -1;
	int ends[2];
	if (pipe2(ends, O_CLOEXEC) != 0) {
		trouble = std::strerror(errno);
		return;
	}
	posix_spawn_file_actions_t actions;
	posix_spawn_file_actions_init(&actions);
	posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);

	const std::size_t colon = address.rfind(':');
	// The first start leaves the choice of port to the system with 0. A restart takes the port
	// from the known address, such as 8620, so clients find it again.
	const std::string port = colon == std::string::npos ? "0" : address.substr(colon + 1);
	std::vector<std::string> arguments{program, "--port", port, "--with-parent", "--data", data};
	arguments.insert(arguments.end(), options.begin(), options.end());
	std::vector<char*> argv;
	for (std::string& argument : arguments) argv.push_back(argument.data());
	argv.push_back(nullptr);
	if (posix_spawn(&process, program.c_str(), &actions, nullptr, argv.data(), environ) != 0) process = -1;
	posix_spawn_file_actions_destroy(&actions);
	// While this end stayed open here, Hear would wait forever for a child that died without a
	// word.
	close(ends[1]);
	output = ends[0];
}

// The first line that it writes names its address, or what keeps it from running.
void LocalServer::Hear() {
	if (output < 0) return;
	std::string line;
	for (char c; read(output, &c, 1) == 1 && c != '\n';) line += c;
	close(std::exchange(output, -1));

	if (const std::size_t start = line.find("http://"); start != std::string::npos) {
		address = line.substr(start);
		trouble.clear();
		return;
	}
	// A failed spawn ends up here too: nobody holds the writing end, so the read finds the end at
	// once.
	if (line.empty()) line = program.string() + " can't be started";
	if (trouble != line) Log("There is no server: " + line);
	trouble = line;
	if (process > 0) waitpid(process, nullptr, 0);
	process = -1;
}

void LocalServer::Kill() { End(SIGKILL); }

void LocalServer::End(int signal) {
	if (process <= 0) return;
	kill(process, signal);
	waitpid(process, nullptr, 0);
	process = -1;
}
