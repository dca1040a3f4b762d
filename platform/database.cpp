/*
 * Runs SQL on one SQLite file and can keep a second file in step with it. Run and Transaction end
 * in Visit, which opens the file when needed, binds the values and hands over the rows. Under
 * Damage::Rescue, Visit also gathers the writing statements of an open transaction in untold, and
 * Commit plays them to the copy. The file's user_version counts such transactions, so that opening
 * can tell which of the two files is newer. The mutex is recursive because the public methods call
 * each other while holding it.
 */
#include "platform/database.h"

#include "platform/clock.h"
#include "platform/log.h"
#include "platform/page_sums.h"

#include <memory>
#include <sqlite3.h>
#include <utility>

namespace fs = std::filesystem;

namespace {

template <class... Visitors> struct Overloaded : Visitors... { using Visitors::operator()...; };
template <class... Visitors> Overloaded(Visitors...) -> Overloaded<Visitors...>;

// Places count from 1. SQLITE_STATIC means that SQLite keeps only the pointer, so the value must
// stay unchanged until the statement is finalized.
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
					   // An empty vector may have a null pointer, which SQLite would bind as NULL
					   // instead of an empty blob.
					   const void* data = bytes.empty() ? "" : static_cast<const void*>(bytes.data());
					   sqlite3_bind_blob64(statement, place, data, bytes.size(), SQLITE_STATIC);
				   },
			   },
		value);
}

DbValue Read(sqlite3_stmt* statement, int column) {
	const auto data = [&](const void* start) {
		// The length is asked for after the text or blob was fetched, since fetching may convert
		// the value and change its length.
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

// Only these two codes lead to Replace; a busy or full database keeps its file.
bool IsDamage(const std::optional<Error>& error) {
	return error && (error->code == SQLITE_CORRUPT || error->code == SQLITE_NOTADB);
}

} // namespace

// Whole numbers are returned directly, as a double would round those beyond 2^53. Anything else
// goes through Number and loses its fraction: the text "12.7" gives 12. A column out of range
// throws.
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

// A double gets six decimals, so 0.5 becomes "0.500000".
std::string DbRow::Text(std::size_t column) const {
	const DbValue& value = columns.at(column);
	if (const auto* text = std::get_if<std::string>(&value)) return *text;
	if (const auto* number = std::get_if<std::int64_t>(&value)) return std::to_string(*number);
	if (const auto* number = std::get_if<double>(&value)) return std::to_string(*number);
	return {};
}

// The reference points into the row, or to the shared empty value, so it must not outlive the row.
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

std::optional<Error> Database::Connect() {
	constexpr int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
	const std::string statements = "pragma auto_vacuum = 1;" + schema;
	if (sqlite3_open_v2(file.c_str(), &connection, flags, WithPageSums()) == SQLITE_OK) {
		// Asks for room for the sums in each page. This, like auto_vacuum, has to come before the
		// schema writes the first pages of a new file.
		int reserved = pageSumSize;
		sqlite3_file_control(connection, nullptr, SQLITE_FCNTL_RESERVE_BYTES, &reserved);
		sqlite3_busy_timeout(connection, 1000);
		if (sqlite3_exec(connection, statements.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK) return {};
	}
	// Taken before Close, which frees the connection that the code and text come from. A
	// connection that failed to open must be closed too.
	const Error error = LastError();
	Close();
	return error;
}

// Every statement passes here, so an open connection returns at once. A failure to create the
// folder shows up as the error of connecting.
std::optional<Error> Database::Open() {
	if (connection) return {};
	std::error_code ignored;
	if (file.has_parent_path()) fs::create_directories(file.parent_path(), ignored);
	return damage == Damage::Rescue ? OpenWithCopy() : Connect();
}

// SQLite rolls back a transaction still open at this point, so its untold statements go too. The
// next statement opens the file again.
void Database::Close() {
	std::scoped_lock lock(mutex);
	copy.reset();
	untold.clear();
	isOpen = false;
	sqlite3_close(std::exchange(connection, nullptr));
}

Result<std::vector<DbRow>> Database::Run(std::string_view sql, const std::vector<DbValue>& values) {
	std::scoped_lock lock(mutex);
	auto result = RunOnce(sql, values);
	if (IsDamage(result.error)) {
		// Read before Replace, whose Close resets isOpen. Outside a transaction the statement is
		// tried once more on the new file; inside one the caller gets the error.
		const bool isPart = isOpen; // half a transaction must not count
		Replace();
		if (!isPart) result = RunOnce(sql, values);
	}
	return result;
}

// Damage

static fs::path CopyOf(const fs::path& file) { return file.string() + ".copy"; }

// Writes beside the target and renames at the end, so that a failed copy leaves the previous
// target as it was.
static bool CopyFile(const fs::path& from, const fs::path& to) {
	const fs::path made = to.string() + ".new";
	std::error_code error;
	fs::copy_file(from, made, fs::copy_options::overwrite_existing, error);
	if (!error) fs::rename(made, to, error);
	if (!error) return true;
	Log(to.string() + " can't be written: " + error.message());
	fs::remove(made, error);
	return false;
}

// How many transactions a file has seen; -1: there is nothing to be read.
std::int64_t Database::AgeOf(const fs::path& file) {
	std::error_code error;
	// Looked at first, because connecting would create a missing file.
	const auto size = fs::file_size(file, error);
	if (error || size == 0) return -1;
	// RunOnce only reports damage, whereas Run would replace the very file that is being examined.
	const auto age = Database(file, "").RunOnce("pragma user_version");
	return age.value && !age.value->empty() ? age.value->front().Integer(0) : -1;
}

bool Database::IsWhole(const fs::path& file) {
	if (AgeOf(file) < 0) return false;
	const auto found = Database(file, "").RunOnce("pragma quick_check");
	return found.value && !found.value->empty() && found.value->front().Text(0) == "ok";
}

// Compares the two counts. With 5 in the file and 7 in the copy, the copy takes the file's place;
// with 7 and 5, the copy is made anew. Two missing files both give -1, and Connect creates the
// first.
std::optional<Error> Database::OpenWithCopy() {
	std::int64_t own = AgeOf(file);
	const std::int64_t other = AgeOf(CopyOf(file));
	if (other > own) {
		Replace();
		own = AgeOf(file);
		// An empty one must not take the place of the copy.
		if (own < other) return Error{"SQLite", SQLITE_CANTOPEN, "can't be made again from its copy"};
	}
	// Done before Connect, while this object has no connection to the file that gets exchanged.
	if (own >= 0 && !HasPageSums(file)) AddPageSums();
	if (auto error = Connect()) return error;
	age = std::max<std::int64_t>(own, 0);
	// Equal counts above 0 mean that both saw the same transactions. At 0 nothing has been counted
	// that could prove it, so the copy is written again.
	if (own > 0 && own == other && HasPageSums(CopyOf(file)))
		OpenCopy();
	else
		MakeCopy();
	return {};
}

// Files from before there were any are written anew.
void Database::AddPageSums() {
	const fs::path made = file.string() + ".new", log = file.string() + "-wal";
	std::error_code error;
	// SQLite refuses to vacuum into a file that already has content.
	fs::remove(made, error);
	const bool isMade = !Database(file, "").RunOnce("vacuum into ?", {made.string()}).error;
	// Closing has emptied the log, which must not meet another file.
	if (isMade && IsWhole(made) && !fs::exists(log, error)) fs::rename(made, file, error);
	fs::remove(made, error);
}

void Database::Replace() {
	const bool rescues = damage == Damage::Rescue;
	const std::string aside = file.string() + ".damaged";
	Close();
	std::error_code ignored;
	// The log and journal keep their endings behind the new name, so SQLite still finds them when
	// the damaged file is read later.
	for (const char* ending : {"", "-journal", "-wal", "-shm"}) {
		fs::remove(aside + ending, ignored);
		if (rescues)
			fs::rename(file.string() + ending, aside + ending, ignored);
		else
			fs::remove(file.string() + ending, ignored);
	}
	if (!rescues) return Log(file.filename().string() + " was damaged and begins anew");
	if (IsWhole(CopyOf(file))) {
		if (CopyFile(CopyOf(file), file))
			Log(file.filename().string() + " was damaged, missing or old; its copy goes on");
		return;
	}
	SaveWhatIsLeft(aside);
}

void Database::SaveWhatIsLeft(const fs::path& aside) {
	Log(file.filename().string() + " and its copy are damaged; what can be read of them goes on");
	// One more than either count, so that the result wins over the old copy: 5 and 7 give 8.
	const std::int64_t newest = std::max(AgeOf(aside), AgeOf(CopyOf(file))) + 1;
	// Not Open, which would compare the files again and come back to Replace.
	if (Connect()) return;
	// The copy goes first: a row whose key is already there is ignored, so its version stands
	// against the damaged file's.
	TakeOver(CopyOf(file));
	TakeOver(aside);
	RunOnce("pragma user_version = " + std::to_string(newest));
	// OpenWithCopy, which may be waiting for this, makes a connection of its own afterwards.
	Close();
}

// Reads each table from both ends, so that a damaged place in the middle costs only itself.
void Database::TakeOver(const fs::path& source) {
	Database old(source, "");
	std::error_code ignored;
	if (!fs::exists(source, ignored) || old.Open()) return;
	const auto tables = RunOnce("select name from sqlite_master where type = 'table'");
	if (!tables.value) return;
	// A plain statement instead of Begin leaves isOpen false, so these rows are not gathered for
	// the copy.
	RunOnce("begin");
	for (const DbRow& table : *tables.value) {
		const std::string name = table.Text(0);
		for (const char* order : {"asc", "desc"}) {
			// Visit hands over each row as it is read, so the rows before a damaged place are kept
			// even though the call then fails.
			old.Visit("select * from " + name + " order by rowid " + order, {}, [&](const DbRow& row) {
				std::string places = "?";
				for (std::size_t i = 1; i < row.columns.size(); ++i) places += ",?";
				RunOnce("insert or ignore into " + name + " values (" + places + ")", row.columns);
			});
		}
	}
	RunOnce("commit");
}

// The copy

void Database::MakeCopy() {
	constexpr double patience = 60;
	// The next time is set before the attempt, so a failed one has to wait as well. The first call
	// passes, as nextCopy starts at 0.
	if (const double now = Clock().Steady(); now >= nextCopy)
		nextCopy = now + patience;
	else
		return;
	// Closes the copy's connection before its file is exchanged.
	copy.reset();
	RunOnce("pragma wal_checkpoint(truncate)"); // now the file has everything
	if (CopyFile(file, CopyOf(file))) OpenCopy();
}

// It has no log that could get lost, and waits for no disk: the file itself has done so.
void Database::OpenCopy() {
	copy =
		std::make_unique<Database>(CopyOf(file), "pragma journal_mode = truncate; pragma synchronous = off;");
}

// It does the same once more, so that nothing damaged ever gets there.
void Database::TellCopy() {
	// The last of these sets user_version, so a copy that took them all has the same count as the
	// file.
	const std::vector<Statement> statements = std::exchange(untold, {});
	const bool heard = copy && copy->Transaction([&] {
		return std::ranges::all_of(
			statements, [&](const Statement& one) { return !copy->RunOnce(one.sql, one.values).error; });
	});
	if (!heard) MakeCopy();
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
	// Finalizes on each way out, also when the callback throws; an unfinished statement would keep
	// sqlite3_close from closing.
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
	// Only what succeeded inside a transaction is kept. SQLite counts commit, savepoint and
	// release as read-only, so they are not played to the copy.
	if (isOpen && damage == Damage::Rescue && !sqlite3_stmt_readonly(raw))
		untold.push_back({std::string(sql), values});
	return {};
}

// "immediate" takes the write lock now, so a busy file fails here and not halfway through. As
// isOpen is still false, Run may replace a damaged file and try again.
bool Database::Begin() {
	std::scoped_lock lock(mutex);
	isOpen = !Run("begin immediate").error;
	return isOpen;
}

bool Database::Commit() {
	std::scoped_lock lock(mutex);
	if (!isOpen) return false;
	// Written inside the transaction, so count and data last together: at age 7 it stores 8. Visit
	// adds this statement to untold as well.
	if (!untold.empty()) RunOnce("pragma user_version = " + std::to_string(age + 1));
	if (RunOnce("commit").error) {
		Rollback();
		return false;
	}
	// Reset before TellCopy, since MakeCopy's checkpoint must run outside a transaction and must
	// not be gathered.
	isOpen = false;
	if (damage == Damage::Rescue && !untold.empty()) {
		++age;
		TellCopy();
	}
	return true;
}

void Database::Rollback() {
	RunOnce("rollback");
	untold.clear();
	isOpen = false;
}

// Holds the lock while the body runs, so other threads wait. Nested calls use the same savepoint
// name, which SQLite matches to the innermost one.
bool Database::Transaction(const std::function<bool()>& body) {
	std::scoped_lock lock(mutex);
	const bool isPart = isOpen;
	if (isPart ? bool(Run("savepoint part").error) : !Begin()) return false;
	const std::size_t toldBefore = untold.size();
	const auto takeBack = [&] {
		if (!isPart) return Rollback();
		RunOnce("rollback to part");
		// Rolling back to a savepoint leaves it in place; the release removes it.
		RunOnce("release part");
		// Forgets what the body added: with 3 before and 5 now, 3 remain. If the file was replaced
		// meanwhile the list may be shorter and must not grow.
		untold.resize(std::min(toldBefore, untold.size()));
	};
	bool succeeded = false;
	try {
		succeeded = body();
	} catch (...) {
		takeBack();
		throw;
	}
	// The body can answer true although the file was replaced under it; isOpen is false then and
	// the transaction does not count.
	if (succeeded && isOpen) return isPart ? !RunOnce("release part").error : Commit();
	takeBack();
	return false;
}

// The copy has its own connection, so playing statements to it does not change this number.
// Without a connection it is 0.
std::int64_t Database::LastId() const {
	std::scoped_lock lock(mutex);
	return connection ? sqlite3_last_insert_rowid(connection) : 0;
}

int Database::Changes() const {
	std::scoped_lock lock(mutex);
	return connection ? sqlite3_changes(connection) : 0;
}
