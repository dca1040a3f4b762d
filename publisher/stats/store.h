#pragma once

#include "platform/database.h"
#include "publisher/stats/config.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace stats {

// What the server wants to be different here.
struct ServerConfig {
	enum Type { Sdk = 1, Application = 2 } type;
	std::uint32_t version = 0;
	std::string digest, content; // a JSON object
};

// New on the first day, then returning; updatedApp is added from an update of the game to the next day.
struct User {
	enum { New = 0, Returning = 1, UpdatedApp = 2 };

	std::string id;
	int type = New;
	std::string appVersion;
	Time changed = 0; // when the type did
};

// Events that wait to be sent, the user and the server's wishes, in one file. Everything waits for the disk.
class Store {
public:
	struct Event {
		std::int64_t id;
		std::uint32_t failures;
		std::string content;
	};
	using Batch = std::vector<Event>;

	explicit Store(const std::filesystem::path& folder);

	// Events of a batch wait no more, until they are put back or the next run begins.
	std::uint32_t Waiting();
	void Add(const std::string& content, Time time);
	void EraseOldest();
	Batch TakeBatch(std::uint32_t most); // the oldest
	void Together(const Fn& changes);    // as one step for the disk; none of them may be a batch
	void Delete(const Batch& batch);
	void PutBack(const Batch& batch);                             // as if they had never left
	void PutBack(const Batch& batch, std::uint32_t mostFailures); // with one failure more

	std::vector<User> Users();
	void Save(const User& user);
	std::vector<ServerConfig> ServerConfigs();
	void Save(const ServerConfig& config);

private:
	using Rows = std::vector<DbRow>;
	std::optional<Rows> Run(std::string_view sql, const std::vector<DbValue>& values = {});

	Database database;
};

} // namespace stats
