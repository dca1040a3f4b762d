/*
 * Wraps an SQLite connection, its statements and its transactions in objects that clean up after
 * themselves. A statement is bound, then stepped with Next, and its columns are read after each
 * true. Opening, running and stepping throw a runtime_error on failure.
 */
#include "server/database.h"

#include "platform/log.h"

#include <sqlite3.h>
#include <stdexcept>

[[noreturn]] static void Fail(sqlite3* connection, std::string_view what) {
	throw std::runtime_error("Database: " + std::string(what) + ": " + sqlite3_errmsg(connection));
}

Database::Database(const std::filesystem::path& file) {
	if (sqlite3_open(file.c_str(), &connection) != SQLITE_OK) {
		// Copied first, because the message belongs to the connection. The destructor does not run
		// after a throwing constructor, so the connection is closed here.
		const std::string reason = sqlite3_errmsg(connection);
		sqlite3_close(connection);
		throw std::runtime_error("Cannot open " + file.string() + ": " + reason);
	}
	sqlite3_busy_timeout(connection, 5000);
	Run("PRAGMA journal_mode = WAL");
	Run("PRAGMA synchronous = NORMAL");
}

// SQLite refuses to close while statements are unfinished, so they must be gone before.
Database::~Database() { sqlite3_close(connection); }

void Database::Run(const char* sql) {
	if (sqlite3_exec(connection, sql, nullptr, nullptr, nullptr) != SQLITE_OK) Fail(connection, sql);
}

Statement::Statement(Database& database, const char* sql) : connection(database.connection) {
	if (sqlite3_prepare_v2(connection, sql, -1, &statement, nullptr) != SQLITE_OK) Fail(connection, sql);
}

Statement::~Statement() { sqlite3_finalize(statement); }

// Parameters count from 1, columns from 0.
void Statement::Bind(int index, std::int64_t value) { sqlite3_bind_int64(statement, index, value); }

void Statement::Bind(int index, std::string_view value) {
	const char* text = value.empty() ? "" : value.data(); // a null pointer would bind NULL
	sqlite3_bind_text(statement, index, text, static_cast<int>(value.size()), SQLITE_TRANSIENT);
}

bool Statement::Next() {
	const int result = sqlite3_step(statement);
	if (result != SQLITE_ROW && result != SQLITE_DONE) Fail(connection, sqlite3_sql(statement));
	return result == SQLITE_ROW;
}

std::int64_t Statement::Number(int column) { return sqlite3_column_int64(statement, column); }

std::string Statement::Text(int column) {
	const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
	// NULL reads as empty text.
	return text ? std::string(text, sqlite3_column_bytes(statement, column)) : std::string();
}

// Whatever was not committed is undone. An exception must not leave a destructor, so it is logged.
Transaction::~Transaction() {
	if (!open) return;
	try {
		database.Run("ROLLBACK");
	} catch (...) {
		LogException("Rolling back");
	}
}

void Transaction::Commit() {
	database.Run("COMMIT");
	// Reached only if COMMIT succeeded; otherwise the destructor still rolls back.
	open = false;
}
