#pragma once

#include <filesystem>
#include <future>
#include <string>
#include <vector>

#include <sys/types.h>

// The game's own server as a process of its own. It ends with this object, and also when this program ends in
// any other way.
class LocalServer {
public:
	// `data` is the folder where it keeps its players. On failure it has no address, and logs why.
	explicit LocalServer(const std::filesystem::path& data, const std::filesystem::path& program = Program(),
		const std::vector<std::string>& options = {});
	~LocalServer();
	LocalServer(const LocalServer&) = delete;

	// "http://127.0.0.1:8620"; waits until it listens. Asked before a fork, or else by one process only.
	const std::string& Address() const { return address.get(); }
	void Kill(); // at once, whatever it is doing

	static std::filesystem::path Program(); // beside this program

private:
	void End(int signal);

	pid_t process = -1;
	std::shared_future<std::string> address; // read by the first who asks
};
