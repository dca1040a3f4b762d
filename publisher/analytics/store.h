#pragma once

#include "platform/database.h"
#include "publisher/analytics/tlv.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace analytics {

enum RecordType {
	IpResultType = 0,
	DomainResultType = 1,
	EventType = 2,
	CrashType = 3,
	HostResultType = 5,
	CommonStrategyType = 200,
	SpeedTargetsType = 201,
	EventStrategyType = 202,
	CrashStrategyType = 203,
};

// What the store keeps: a row of columns, and a body that the record itself writes and reads.
struct StoredRecord {
	explicit StoredRecord(int type, int priority = 0) : type(type), priority(priority) {}
	virtual ~StoredRecord() = default;
	virtual Bytes Encode() const = 0;
	virtual void Decode(ByteView) = 0; // throws when it can't be read

	int id = 0; // of its row; 0 until it is stored
	int type, priority;
	int storedSize = 0; // bytes of the body in its row
	int count = 0;
	std::int64_t time = 0; // milliseconds since 1970
	std::int64_t hash = 0; // by which its owner knows duplicates
};
using Records = std::vector<std::shared_ptr<StoredRecord>>;

// A record whose body is its fields in binary form.
template <class Self, class Base = StoredRecord> struct TlvStoredRecord : Base {
	using Base::Base;
	Bytes Encode() const override { return ToTlv(static_cast<const Self&>(*this)); }
	void Decode(ByteView bytes) override {
		TlvReader reader(bytes);
		static_cast<Self&>(*this).Fields(reader);
	}
};

// Which rows are meant: those that fit everything given.
struct Query {
	struct Range {
		std::int64_t least = std::numeric_limits<std::int64_t>::min();
		std::int64_t most = std::numeric_limits<std::int64_t>::max();
	};
	static Range Exactly(std::int64_t value) { return {value, value}; }

	enum Column { Id, Type, Priority, Length, Time, Count, Hash };
	struct Order {
		Column by = Time;
		bool isAscending = true;
	};
	static constexpr Order newestFirst{Time, false};

	std::vector<int> types;
	std::optional<Range> id, priority, length, time, count, hash; // length: bytes of the body in its row
	std::optional<Order> order;
	int limit = 0; // 0 is all
};

// Keeps records in one database file, their bodies enciphered. Everything but Register waits for the disk.
// Trouble is logged here.
class Store {
public:
	Store(const std::filesystem::path& folder, std::string key);

	// Records of other types are neither written nor read.
	template <class Record> void Register(int type) {
		factories.try_emplace(type, [] { return std::make_shared<Record>(); });
	}

	bool Save(StoredRecord& record); // replaces the row of its id, or gives it one
	bool Save(const Records& records);
	std::optional<Records> Find(const Query& query); // none when the database refuses
	int Count(const Query& query);                   // -1 then
	// To a row that nobody else writes, from one with an id of its owner's choice.
	void MoveToNewRow(StoredRecord& record);
	bool DeleteAll(const Query& query);
	bool Delete(const Records& records);

	template <class Record> std::vector<std::shared_ptr<Record>> FindAll(const Query& query) {
		std::vector<std::shared_ptr<Record>> found;
		for (const auto& record : Find(query).value_or(Records()))
			if (auto wanted = std::dynamic_pointer_cast<Record>(record)) found.push_back(std::move(wanted));
		return found;
	}
	// For what there is only one of: when there are several, none is trusted.
	template <class Record> std::shared_ptr<Record> FindOnly(int type) {
		const auto found = FindAll<Record>({.types = {type}, .limit = 10});
		if (found.size() > 1) DeleteAll({.types = {type}});
		return found.size() == 1 ? found.front() : nullptr;
	}
	// Takes the place of the one in force, also in the store.
	template <class Record> void Replace(std::shared_ptr<Record>& current, std::shared_ptr<Record> next) {
		if (current) next->id = current->id;
		current = std::move(next);
		Save(*current);
	}

	// Why something failed since the last call, as an ErrorCode.
	std::optional<Error> TakeError() { return std::exchange(error, {}); }

	void Close();                                                     // until the next use
	std::optional<Error> MoveTo(const std::filesystem::path& folder); // stays where it is on failure

private:
	Result<std::vector<DbRow>> Run(const std::string& sql, const std::vector<DbValue>& values = {});
	std::shared_ptr<StoredRecord> Read(const DbRow& row, std::vector<int>& damaged);
	bool Fail(int code, std::string text);
	bool DeleteRows(const std::vector<int>& ids);

	const std::string key;
	std::optional<Error> error;
	std::unique_ptr<Database> database;
	std::map<int, std::function<std::shared_ptr<StoredRecord>()>> factories;
};

} // namespace analytics
