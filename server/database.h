#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

// One SQLite file, used by one thread at a time. Whatever SQLite refuses is thrown as std::runtime_error.
class Database {
public:
	explicit Database(const std::filesystem::path& file);
	~Database();
	Database(const Database&) = delete;

	// Statements without values.
	void Run(const char* sql);

private:
	friend class Statement;
	sqlite3* connection = nullptr;
};

// Statement(db, "SELECT name FROM players WHERE uid = ?").With(uid): one row per Next.
class Statement {
public:
	Statement(Database&, const char* sql);
	~Statement();
	Statement(const Statement&) = delete;

	template <class... Values> Statement& With(const Values&... values) {
		int index = 0;
		(Bind(++index, values), ...);
		return *this;
	}
	bool Next();
	void Run() { Next(); }

	std::int64_t Number(int column);
	std::string Text(int column);

private:
	void Bind(int index, std::int64_t value);
	void Bind(int index, std::string_view value);

	sqlite3* connection;
	sqlite3_stmt* statement = nullptr;
};

// Everything between its birth and Commit happens whole or not at all.
class Transaction {
public:
	explicit Transaction(Database& database) : database(database) { database.Run("BEGIN IMMEDIATE"); }
	~Transaction();
	void Commit();

private:
	Database& database;
	bool open = true;
};
