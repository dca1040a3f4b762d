#include "platform/database.h"

#include "platform/log.h"

#include <memory>
#include <sqlite3.h>
#include <utility>

namespace fs = std::filesystem;

namespace {

template <class... Visitors> struct Overloaded : Visitors... { using Visitors::operator()...; };
template <class... Visitors> Overloaded(Visitors...) -> Overloaded<Visitors...>;

void Bind(sqlite3_stmt* statement, int place, const DbValue& value) {
	std::visit(Overloaded{
				   [&](std::monostate) { sqlite3_bind_null(statement, place); },
				   [&](std::int64_t number) { sqlite3_bind_int64(statement, place, number); },
				   [&](double number) { sqlite3_bind_double(statement, place, number); },
				   [&](const std::string& text) {
					   sqlite3_bind_text64(
						   statement, place, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
				   },
				   [&](const Bytes& bytes) {
					   const void* data = bytes.empty() ? "" : static_cast<const void*>(bytes.data());
					   sqlite3_bind_blob64(statement, place, data, bytes.size(), SQLITE_STATIC);
				   },
			   },
		value);
}

DbValue Read(sqlite3_stmt* statement, int column) {
	const auto data = [&](const void* start) {
		return std::span(
			static_cast<const std::byte*>(start), std::size_t(sqlite3_column_bytes(statement, column)));
	};
	switch (sqlite3_column_type(statement, column)) {
	case SQLITE_INTEGER: return sqlite3_column_int64(statement, column);
	case SQLITE_FLOAT: return sqlite3_column_double(statement, column);
	case SQLITE_TEXT: return std::string(AsText(data(sqlite3_column_text(statement, column))));
	case SQLITE_BLOB: {
		const ByteView bytes = data(sqlite3_column_blob(statement, column));
		return Bytes(bytes.begin(), bytes.end());
	}
	}
	return {};
}

bool IsDamage(const std::optional<Error>& error) {
	return error && (error->code == SQLITE_CORRUPT || error->code == SQLITE_NOTADB);
}

} // namespace

std::int64_t DbRow::Integer(std::size_t column) const {
	if (const auto* number = std::get_if<std::int64_t>(&columns.at(column))) return *number;
	return std::int64_t(Number(column));
}

double DbRow::Number(std::size_t column) const {
	const DbValue& value = columns.at(column);
	if (const auto* number = std::get_if<std::int64_t>(&value)) return double(*number);
	if (const auto* number = std::get_if<double>(&value)) return *number;
	if (const auto* text = std::get_if<std::string>(&value)) return std::strtod(text->c_str(), nullptr);
	return 0;
}

std::string DbRow::Text(std::size_t column) const {
	const DbValue& value = columns.at(column);
	if (const auto* text = std::get_if<std::string>(&value)) return *text;
	if (const auto* number = std::get_if<std::int64_t>(&value)) return std::to_string(*number);
	if (const auto* number = std::get_if<double>(&value)) return std::to_string(*number);
	return {};
}

const Bytes& DbRow::Blob(std::size_t column) const {
	static const Bytes none;
	const auto* bytes = std::get_if<Bytes>(&columns.at(column));
	return bytes ? *bytes : none;
}

Database::Database(fs::path file, std::string schema, Damage damage)
	: file(std::move(file)), schema(std::move(schema)), damage(damage) {}

Error Database::LastError() const {
	return {"SQLite", connection ? sqlite3_errcode(connection) : SQLITE_CANTOPEN,
		connection ? sqlite3_errmsg(connection) : "can't be opened"};
}

std::optional<Error> Database::Open() {
	if (connection) return {};
	std::error_code ignored;
	if (file.has_parent_path()) fs::create_directories(file.parent_path(), ignored);
	const std::string statements = "pragma auto_vacuum = 1;" + schema;
	if (sqlite3_open(file.c_str(), &connection) == SQLITE_OK) {
		sqlite3_busy_timeout(connection, 1000);
		if (sqlite3_exec(connection, statements.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK) return {};
	}
	const Error error = LastError();
	Close();
	return error;
}

void Database::Close() {
	std::scoped_lock lock(mutex);
	sqlite3_close(std::exchange(connection, nullptr));
}

Result<std::vector<DbRow>> Database::Run(std::string_view sql, const std::vector<DbValue>& values) {
	std::scoped_lock lock(mutex);
	auto result = RunOnce(sql, values);
	if (IsDamage(result.error)) {
		Replace();
		if (!inTransaction) result = RunOnce(sql, values); // half a transaction must not count
	}
	return result;
}

static fs::path CopyOf(const fs::path& file) { return file.string() + ".copy"; }

void Database::Replace() {
	const bool rescues = damage == Damage::Rescue;
	const std::string aside = file.string() + ".damaged";
	Close();
	std::error_code ignored;
	for (const char* ending : {"", "-journal", "-wal", "-shm"}) {
		fs::remove(aside + ending, ignored);
		if (rescues)
			fs::rename(file.string() + ending, aside + ending, ignored);
		else
			fs::remove(file.string() + ending, ignored);
	}
	Log(file.filename().string() + " was damaged and " +
		(rescues ? "is set aside; what can be read of it is saved" : "begins anew"));
	if (!rescues || Open()) return;
	TakeOver(aside);
	TakeOver(CopyOf(file));
}

// Reads each table from both ends, so that a damaged place in the middle costs only itself.
void Database::TakeOver(const fs::path& source) {
	Database old(source, "");
	std::error_code ignored;
	if (!fs::exists(source, ignored) || old.Open()) return;
	const auto tables = RunOnce("select name from sqlite_master where type = 'table'", {});
	if (!tables.value) return;
	RunOnce("begin", {});
	for (const DbRow& table : *tables.value) {
		const std::string name = table.Text(0);
		for (const char* order : {"asc", "desc"}) {
			old.Visit("select * from " + name + " order by rowid " + order, {}, [&](const DbRow& row) {
				std::string places = "?";
				for (std::size_t i = 1; i < row.columns.size(); ++i) places += ",?";
				RunOnce("insert or ignore into " + name + " values (" + places + ")", row.columns);
			});
		}
	}
	RunOnce("commit", {});
}

void Database::KeepCopy() {
	std::scoped_lock lock(mutex);
	const fs::path copy = CopyOf(file), made = copy.string() + ".new";
	std::error_code error;
	fs::remove(made, error);
	if (RunOnce("vacuum into ?", {made.string()}).error) return;
	fs::rename(made, copy, error);
	if (error) Log(copy.string() + " can't be written: " + error.message());
}

Result<std::vector<DbRow>> Database::AskCopy(std::string_view sql, const std::vector<DbValue>& values) const {
	return Database(CopyOf(file), "").RunOnce(sql, values);
}

Result<std::vector<DbRow>> Database::RunOnce(std::string_view sql, const std::vector<DbValue>& values) {
	std::vector<DbRow> rows;
	if (auto error = Visit(sql, values, [&](DbRow row) { rows.push_back(std::move(row)); }))
		return {{}, std::move(error)};
	return {std::move(rows), {}};
}

std::optional<Error> Database::Visit(
	std::string_view sql, const std::vector<DbValue>& values, const std::function<void(DbRow)>& take) {
	if (const auto error = Open()) return error;
	sqlite3_stmt* raw = nullptr;
	if (sqlite3_prepare_v2(connection, sql.data(), int(sql.size()), &raw, nullptr) != SQLITE_OK)
		return LastError();
	const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> statement(raw, sqlite3_finalize);
	for (std::size_t i = 0; i < values.size(); ++i) Bind(raw, int(i) + 1, values[i]);

	int step;
	while ((step = sqlite3_step(raw)) == SQLITE_ROW) {
		DbRow row;
		for (int column = 0; column < sqlite3_column_count(raw); ++column)
			row.columns.push_back(Read(raw, column));
		take(std::move(row));
	}
	if (step != SQLITE_DONE) return LastError();
	return {};
}

bool Database::Transaction(const std::function<bool()>& body) {
	std::scoped_lock lock(mutex);
	if (Run("begin immediate").error) return false;
	inTransaction = true;
	bool succeeded = false;
	try {
		succeeded = body();
	} catch (...) {
		inTransaction = false;
		Run("rollback");
		throw;
	}
	inTransaction = false;
	if (succeeded && !Run("commit").error) return true;
	Run("rollback");
	return false;
}

std::int64_t Database::LastId() const {
	std::scoped_lock lock(mutex);
	return connection ? sqlite3_last_insert_rowid(connection) : 0;
}

int Database::Changes() const {
	std::scoped_lock lock(mutex);
	return connection ? sqlite3_changes(connection) : 0;
}
