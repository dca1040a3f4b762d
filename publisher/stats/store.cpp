/*
 * Keeps events in an SQLite file until they are sent, beside the user and the server's wishes. An
 * event is added as waiting, TakeBatch marks it as under way, and its batch is then deleted or put
 * back. Statements go through Run, which logs a failure and hands back no rows, so the methods
 * carry on with zero, an empty list or no change instead of throwing.
 */
#include "publisher/stats/store.h"

#include "platform/log.h"

#include <algorithm>

namespace stats {

namespace {

constexpr std::int64_t waits = 1, isUnderWay = 2; // an event's status

constexpr const char* schema = R"(
	create table if not exists events (event_id integer primary key autoincrement not null,
		content text, status integer, send_count integer, ts integer);
	create table if not exists user (uid text primary key, user_type integer, app_ver text, ts integer);
	create table if not exists config (type integer primary key, content text, md5sum text, version integer);
)";

} // namespace

// A run that ended while sending left its events marked as under way, and TakeBatch would pass
// them by. Here they wait again. A second Store on the same file would also free the batches of
// the first.
Store::Store(const std::filesystem::path& folder) : database(folder / "vantrel_analysis.db", schema) {
	Run("update events set status = ? where status = ?", {waits, isUnderWay});
}

std::optional<Store::Rows> Store::Run(std::string_view sql, const std::vector<DbValue>& values) {
	auto result = database.Run(sql, values);
	if (result.error) LogOnce("The store of the statistics failed: " + result.error->text);
	return std::move(result.value);
}

std::uint32_t Store::Waiting() {
	const auto rows = Run("select count(*) from events where status = ?", {waits});
	return rows ? std::uint32_t(rows->at(0).Integer(0)) : 0;
}

void Store::Add(const std::string& content, Time time) {
	Run("insert into events (content, status, send_count, ts) values (?, ?, 0, ?)",
		{content, waits, std::int64_t(time)});
}

// Events that share the smallest ts go together, so this may erase several at once.
void Store::EraseOldest() { Run("delete from events where ts = (select min(ts) from events)"); }

Store::Batch Store::TakeBatch(std::uint32_t most) {
	Batch batch;
	// Reading and marking form one transaction. Unless it succeeds, the batch is given up, or
	// events could be sent that still count as waiting.
	const bool isTaken = database.Transaction([&] {
		const auto rows = Run("select event_id, send_count, content from events where status = ? "
							  "order by ts, event_id limit ?",
			{waits, std::int64_t(most)});
		if (!rows) return false;
		for (const DbRow& row : *rows)
			batch.push_back({row.Integer(0), std::uint32_t(row.Integer(1)), row.Text(2)});
		return std::ranges::all_of(batch, [&](const Event& event) {
			return Run("update events set status = ? where event_id = ?", {isUnderWay, event.id}).has_value();
		});
	});
	return isTaken ? batch : Batch();
}

// The methods that work on a batch open transactions of their own, and SQLite cannot begin one
// inside another.
void Store::Together(const Fn& changes) {
	database.Transaction([&] {
		changes();
		return true;
	});
}

void Store::Delete(const Batch& batch) {
	database.Transaction([&] {
		for (const Event& event : batch) Run("delete from events where event_id = ?", {event.id});
		return true;
	});
}

void Store::PutBack(const Batch& batch) {
	database.Transaction([&] {
		for (const Event& event : batch)
			Run("update events set status = ? where event_id = ?", {waits, event.id});
		return true;
	});
}

// With mostFailures 3, an event with one earlier failure waits again with a count of 2, while one
// with two earlier failures reaches 3 and is deleted.
void Store::PutBack(const Batch& batch, std::uint32_t mostFailures) {
	database.Transaction([&] {
		for (const Event& event : batch) {
			const std::uint32_t failures = event.failures + 1;
			if (failures >= mostFailures)
				Run("delete from events where event_id = ?", {event.id});
			else
				Run("update events set status = ?, send_count = ? where event_id = ?",
					{waits, std::int64_t(failures), event.id});
		}
		return true;
	});
}

std::vector<User> Store::Users() {
	std::vector<User> users;
	for (const DbRow& row : Run("select uid, user_type, app_ver, ts from user").value_or(Rows()))
		users.push_back({row.Text(0), int(row.Integer(1)), row.Text(2), Time(row.Integer(3))});
	return users;
}

// The uid is the key: saving a known user overwrites his row, another uid adds one.
void Store::Save(const User& user) {
	Run("replace into user (uid, user_type, app_ver, ts) values (?, ?, ?, ?)",
		{user.id, std::int64_t(user.type), user.appVersion, std::int64_t(user.changed)});
}

std::vector<ServerConfig> Store::ServerConfigs() {
	std::vector<ServerConfig> configs;
	for (const DbRow& row : Run("select type, version, md5sum, content from config").value_or(Rows())) {
		configs.push_back(
			{ServerConfig::Type(row.Integer(0)), std::uint32_t(row.Integer(1)), row.Text(2), row.Text(3)});
	}
	return configs;
}

void Store::Save(const ServerConfig& config) {
	Run("replace into config (type, content, md5sum, version) values (?, ?, ?, ?)",
		{std::int64_t(config.type), config.content, config.digest, std::int64_t(config.version)});
}

} // namespace stats
