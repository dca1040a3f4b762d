#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include <sys/types.h>

// The game's own server as a process of its own. It ends with this object, and also when this program ends in
// any other way.
class LocalServer {
public:
	// `data` is the folder where it keeps its players.
	explicit LocalServer(const std::filesystem::path& data, const std::filesystem::path& program = Program(),
		const std::vector<std::string>& options = {});
	~LocalServer();
	LocalServer(const LocalServer&) = delete;

	// Both wait until it listens or gives up. Asked before a fork, or else by one process only.
	const std::string& Address(); // "http://127.0.0.1:8620"; empty until it has run
	const std::string& Trouble(); // why it doesn't run, in its own words
	void KeepAlive(); // starts it again, at the same address, when it has ended; to be called now and then
	void Kill();      // at once, whatever it is doing

	static std::filesystem::path Program(); // beside this program

private:
	void Start();
	void Hear();
	void End(int signal);

	const std::filesystem::path data, program;
	const std::vector<std::string> options;
	pid_t process = -1;
	int output = -1; // its first line is still to be read
	std::string address, trouble;
};
