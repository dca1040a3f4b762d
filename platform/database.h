#pragma once

#include "platform/basics.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <mutex>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;

using DbValue = std::variant<std::monostate, std::int64_t, double, std::string, Bytes>;

// Columns by number; a value of another type is converted, none reads 0 or empty.
struct DbRow {
	std::vector<DbValue> columns;
	std::int64_t Integer(std::size_t column) const;
	double Number(std::size_t column) const;
	std::string Text(std::size_t column) const;
	const Bytes& Blob(std::size_t column) const;
};

// One SQLite file. It is opened at the first use and again after Close. May be used from any thread.
class Database {
public:
	// A damaged file begins anew, or is set aside as NAME.damaged while all that can still be read is taken
	// over from it, and what is missing then from the last copy.
	enum class Damage { BeginAnew, Rescue };
	// The schema's statements run at each opening: "create table if not exists ...".
	Database(std::filesystem::path file, std::string schema, Damage = Damage::BeginAnew);
	~Database() { Close(); }

	// Runs one statement with the values in place of its "?". Errors carry SQLite's code and text.
	Result<std::vector<DbRow>> Run(std::string_view sql, const std::vector<DbValue>& values = {});
	// All of it or nothing; the function answers false to take everything back.
	bool Transaction(const std::function<bool()>& body);
	std::int64_t LastId() const; // of the last row inserted
	int Changes() const;         // rows that the last statement touched
	void KeepCopy();             // beside the file, for a rescue
	Result<std::vector<DbRow>> AskCopy(std::string_view sql, const std::vector<DbValue>& values = {}) const;

	void Close();

private:
	Result<std::vector<DbRow>> RunOnce(std::string_view sql, const std::vector<DbValue>& values);
	std::optional<Error> Visit(
		std::string_view sql, const std::vector<DbValue>& values, const std::function<void(DbRow)>& take);
	std::optional<Error> Open();
	Error LastError() const;
	void Replace();
	void TakeOver(const std::filesystem::path& source);

	const std::filesystem::path file;
	const std::string schema;
	const Damage damage;
	bool inTransaction = false;
	mutable std::recursive_mutex mutex;
	sqlite3* connection = nullptr;
};
