/*
 * Keeps records in an SQLite table: the body encrypted with DES, the values that queries select by
 * in plain columns beside it. Save encodes, encrypts and inserts a record; Find lets Read build
 * each one again with the factory registered for its type, so types must be registered before
 * either. Statements on the current database go through Run, which remembers the latest failure in
 * error; a later success there doesn't clear it. Condition turns a query into the same row filter
 * for finding, counting and deleting.
 */
#include "publisher/analytics/store.h"

#include "platform/digest.h"
#include "platform/log.h"
#include "publisher/analytics/packet.h"

#include <algorithm>
#include <fmt/format.h>

namespace fs = std::filesystem;

namespace analytics {

namespace {

constexpr const char* schema =
	"create table if not exists ana_persist (id integer primary key, type integer, priority "
	"integer,encLength integer,time integer, count integer, md5 integer, encodeData blob)";

// Indexed by Query::Column, so the order here must match that enumeration.
constexpr const char* columns[] = {"id", "type", "priority", "encLength", "time", "count", "md5"};

// Three give "?,?,?", none an empty text.
std::string Placeholders(std::size_t count) {
	std::string text;
	while (count-- > 0) text += text.empty() ? "?" : ",?";
	return text;
}

// The part of a statement that picks rows.
struct Condition {
	explicit Condition(const Query& query) {
		if (!query.types.empty()) {
			sql += " and type in (" + Placeholders(query.types.size()) + ")";
			// Values are bound by position, so each must be appended in the order in which its
			// question mark enters the text.
			for (const int type : query.types) values.emplace_back(std::int64_t(type));
		}
		Add(Query::Id, query.id);
		Add(Query::Priority, query.priority);
		Add(Query::Length, query.length);
		Add(Query::Time, query.time);
		Add(Query::Count, query.count);
		Add(Query::Hash, query.hash);
	}
	void Add(Query::Column column, const std::optional<Query::Range>& range) {
		if (!range) return;
		// Both ends belong to the range, so least and most may be equal to pick a single value.
		sql += fmt::format(" and {} between ? and ?", columns[column]);
		values.emplace_back(range->least);
		values.emplace_back(range->most);
	}

	// True for every row, so that each part can begin with "and", and an empty query picks the
	// whole table. Two types and a priority give " where 1 and type in (?,?) and priority between
	// ? and ?".
	std::string sql = " where 1";
	std::vector<DbValue> values;
};

std::unique_ptr<Database> DatabaseIn(const fs::path& folder) {
	return std::make_unique<Database>(folder / ".analytics.db", schema);
}

} // namespace

Store::Store(const fs::path& folder, std::string key) : key(std::move(key)), database(DatabaseIn(folder)) {}

std::optional<Error> Store::MoveTo(const fs::path& folder) {
	// The new database is opened and tried before the old one is let go, so after a failure the
	// store goes on where it was. Rows are not carried over.
	auto moved = DatabaseIn(folder);
	if (const auto failure = moved->Run("select 1").error)
		return Error{errorDomain, ErrorCode::NoDatabase, failure->text};
	database = std::move(moved);
	return {};
}

Result<std::vector<DbRow>> Store::Run(const std::string& sql, const std::vector<DbValue>& values) {
	auto result = database->Run(sql, values);
	if (result.error) {
		LogOnce("The analytics store failed: " + result.error->text);
		error = Error{errorDomain, ErrorCode::BadStatement, result.error->text};
	}
	return result;
}

bool Store::Fail(int code, std::string text) {
	Log(text);
	error = Error{errorDomain, code, std::move(text)};
	return false;
}

bool Store::Save(StoredRecord& record) {
	// Without a factory Read could never bring the record back, so it isn't written at all.
	if (!factories.contains(record.type))
		return Fail(ErrorCode::NotStorable,
			fmt::format("The analytics store knows no records of type {}", record.type));
	const auto body = DesEncrypt(record.Encode(), AsBytes(key));
	if (!body) return Fail(ErrorCode::NotStorable, "The analytics store has no valid key");
	// The size after encryption, also left in the caller's record. An id of 0 is bound as null and
	// gets the next free number: rows -5 and 7 lead to 8, a lone -5 or an empty table to 1. Any
	// other id replaces the row that has it.
	record.storedSize = int(body->size());
	// Ids that an owner chose are negative; the database alone would go on from them.
	const auto rows = Run("insert or replace into ana_persist (id,type,priority,time,encodeData,encLength,"
						  "count,md5) values (ifnull(?, (select max(0, ifnull(max(id), 0)) + 1 from "
						  "ana_persist)),?,?,?,?,?,?,?) returning id",
		{record.id == 0 ? DbValue() : std::int64_t(record.id), std::int64_t(record.type),
			std::int64_t(record.priority), record.time, *body, std::int64_t(record.storedSize),
			std::int64_t(record.count), record.hash});
	if (rows.error) return false;
	// With its id known, saving the record again replaces this row instead of adding another.
	record.id = int(rows.value->at(0).Integer(0));
	return true;
}

bool Store::Save(const Records& records) {
	if (records.empty()) return true;
	bool areSaved = true;
	const auto saveAll = [&] {
		// Stops at the first failure. The transaction is told of success regardless, so the
		// failure gets out through areSaved.
		areSaved = std::ranges::all_of(records, [&](const auto& record) { return Save(*record); });
		return true; // those before a failure stay
	};
	return database->Transaction(saveAll) && areSaved;
}

void Store::MoveToNewRow(StoredRecord& record) {
	// An id of 0 makes Save choose a new row. Insertion and deletion share a transaction, so that
	// the record is neither lost nor doubled; if it fails, the record gets its old id back.
	const int before = std::exchange(record.id, 0);
	const bool isMoved = database->Transaction([&] { return Save(record) && DeleteRows({before}); });
	if (!isMoved) record.id = before;
}

std::optional<Records> Store::Find(const Query& query) {
	Condition condition(query);
	std::string sql =
		"select id,type,priority,time,encodeData,encLength,count,md5 from ana_persist" + condition.sql;
	if (query.order)
		sql += fmt::format(
			" order by {} {}", columns[query.order->by], query.order->isAscending ? "asc" : "desc");
	if (query.limit > 0) {
		sql += " limit ?";
		// The limit's question mark stands last, so its value must follow those of the condition.
		condition.values.emplace_back(std::int64_t(query.limit));
	}
	const auto rows = Run(sql, condition.values);
	// Nothing returned means that the statement failed; a search without matches returns an empty
	// list.
	if (rows.error) return {};
	Records records;
	std::vector<int> damaged;
	for (const DbRow& row : *rows.value) {
		if (auto record = Read(row, damaged)) records.push_back(std::move(record));
	}
	// Rows that can't be read are removed once the loop is done, or they would fail again in every
	// search.
	DeleteRows(damaged);
	return records;
}

std::shared_ptr<StoredRecord> Store::Read(const DbRow& row, std::vector<int>& damaged) {
	const auto factory = factories.find(int(row.Integer(1)));
	// A type that nobody registered is no damage: the row is passed over and stays in the table.
	if (factory == factories.end()) return {};
	auto record = factory->second();
	// Positions follow the select list in Find, not the order of the table. The id is set before
	// decoding because the error messages and the damaged list need it.
	record->id = int(row.Integer(0));
	record->type = int(row.Integer(1));
	record->priority = int(row.Integer(2));
	record->time = row.Integer(3);
	record->storedSize = int(row.Integer(5));
	record->count = int(row.Integer(6));
	record->hash = row.Integer(7);
	try {
		if (const auto body = DesDecrypt(row.Blob(4), AsBytes(key))) {
			// Decoding may throw on a malformed body; the handler below then treats the row like
			// one that can't be deciphered.
			record->Decode(*body);
			return record;
		}
		Fail(ErrorCode::Unreadable,
			fmt::format("Row {} of the analytics store can't be deciphered", record->id));
	} catch (const std::exception& failure) {
		Fail(ErrorCode::Unreadable,
			fmt::format("Row {} of the analytics store can't be read: {}", record->id, failure.what()));
	}
	damaged.push_back(record->id);
	return {};
}

int Store::Count(const Query& query) {
	const Condition condition(query);
	const auto rows = Run("select count(*) from ana_persist" + condition.sql, condition.values);
	// -1 sets a failure apart from an empty table.
	return rows.error ? -1 : int(rows.value->at(0).Integer(0));
}

bool Store::DeleteAll(const Query& query) {
	// An empty query deletes every row.
	const Condition condition(query);
	return !Run("delete from ana_persist" + condition.sql, condition.values).error;
}

bool Store::Delete(const Records& records) {
	std::vector<int> ids;
	for (const auto& record : records) ids.push_back(record->id);
	return DeleteRows(ids);
}

bool Store::DeleteRows(const std::vector<int>& ids) {
	// Find calls this after each successful search, mostly with nothing to delete, so no statement
	// is run for an empty list.
	if (ids.empty()) return true;
	return !Run("delete from ana_persist where id in (" + Placeholders(ids.size()) + ")",
		std::vector<DbValue>(ids.begin(), ids.end()))
				.error;
}

void Store::Close() { database->Close(); }

} // namespace analytics
