#pragma once

#include "platform/basics.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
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
	// A damaged file begins anew, or has a copy as NAME.copy that is as new as the last transaction: whatever
	// happens to one of them, even that it is missing or older, the other goes on. The bad one is set aside
	// as NAME.damaged. If both are damaged, what can be read of either goes on. Whatever changes such a file
	// belongs into a transaction.
	enum class Damage { BeginAnew, Rescue };
	// The schema's statements run at each opening: "create table if not exists ...".
	Database(std::filesystem::path file, std::string schema, Damage = Damage::BeginAnew);
	~Database() { Close(); }

	// Runs one statement with the values in place of its "?". Errors carry SQLite's code and text.
	Result<std::vector<DbRow>> Run(std::string_view sql, const std::vector<DbValue>& values = {});
	// All of it or nothing; the function answers false to take everything back. Between Begin and Commit it
	// is a part of theirs: taken back alone, but lasting only with them.
	bool Transaction(const std::function<bool()>& body);
	bool Begin();
	bool Commit(); // false: nothing since Begin counts, but for what was done after the file was replaced
	std::int64_t LastId() const; // of the last row inserted
	int Changes() const;         // rows that the last statement touched

	void Close();

private:
	struct Statement {
		std::string sql;
		std::vector<DbValue> values;
	};
	Result<std::vector<DbRow>> RunOnce(std::string_view sql, const std::vector<DbValue>& values = {});
	std::optional<Error> Visit(
		std::string_view sql, const std::vector<DbValue>& values, const std::function<void(DbRow)>& take);
	std::optional<Error> Open();
	std::optional<Error> OpenWithCopy();
	std::optional<Error> Connect();
	Error LastError() const;
	void Rollback();

	static std::int64_t AgeOf(const std::filesystem::path&);
	static bool IsWhole(const std::filesystem::path&);
	void AddPageSums();
	void Replace();
	void SaveWhatIsLeft(const std::filesystem::path& aside);
	void TakeOver(const std::filesystem::path& source);
	void MakeCopy();
	void OpenCopy();
	void TellCopy();

	const std::filesystem::path file;
	const std::string schema;
	const Damage damage;
	mutable std::recursive_mutex mutex;
	sqlite3* connection = nullptr;
	bool isOpen = false; // a transaction

	std::unique_ptr<Database> copy; // none while it can't be written
	std::vector<Statement> untold;  // what the copy has yet to hear
	std::int64_t age = 0;           // transactions that the file has seen
	double nextCopy = 0;            // when to try again
};
