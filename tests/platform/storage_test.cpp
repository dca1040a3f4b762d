/*
 * Checks packing, the database and the folder lock on real files in a fake platform's folder. The
 * larger part is the Rescue fixture: it fills a database, copies its files while it is still open,
 * then damages a fresh set of them for each case and counts the rows that a new Database recovers.
 * SetUp must have filled "killed" before Begin copies it to "now", and CountRows opens what lies
 * there, repairing it on the way.
 */
#include "platform/database.h"
#include "platform/fake.h"
#include "platform/gzip.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

namespace fs = std::filesystem;

TEST(Gzip, GoesThereAndBack) {
	std::string text;
	for (int i = 0; i < 9000; ++i) text += std::to_string(i * i);
	const Bytes packed = Gzip(AsBytes(text));
	EXPECT_LT(packed.size(), text.size());
	EXPECT_EQ(Gunzip(packed), ToBytes(text));
	EXPECT_EQ(Gunzip(Gzip(AsBytes("x"))), ToBytes("x"));
	EXPECT_EQ(Gunzip(Gzip({})), Bytes());

	// A cut stream still yields its readable beginning, whereas passing the limit of 1000 bytes or
	// having no stream at all yields nothing.
	const auto cut = Gunzip(ByteView(packed).first(packed.size() / 2));
	ASSERT_TRUE(cut);
	EXPECT_TRUE(!cut->empty() && text.starts_with(AsText(*cut)));
	EXPECT_FALSE(Gunzip(packed, 1000));
	EXPECT_FALSE(Gunzip(AsBytes("no stream")));
}

TEST(Database, KeepsValuesAndTakesBackWhatFailed) {
	FakePlatform platform;
	Database database(platform.folders.sdk / "new/events.db", "create table if not exists t (a integer, b)");
	// Column b has no declared type, so SQLite keeps each value's own. Null and an empty block
	// stand side by side because they must not come back as the same thing.
	const std::vector<DbValue> values = {
		std::int64_t(1) << 40, 0.5, "it's", ToBytes(std::string_view("\0x", 2)), std::monostate(), Bytes()};
	for (const DbValue& value : values)
		EXPECT_FALSE(database.Run("insert into t values (7, ?)", {value}).error);
	EXPECT_EQ(database.LastId(), 6);
	database.Close();

	// The database was closed above, so this statement has to open it again.
	const auto rows = *database.Run("select b, a from t order by rowid").value;
	ASSERT_EQ(rows.size(), values.size());
	for (std::size_t i = 0; i < rows.size(); ++i) EXPECT_EQ(rows[i].columns[0], values[i]);
	EXPECT_EQ(rows[1].Text(1) + rows[2].Text(0), "7it's");

	// Returning false takes back the delete, though it succeeded and counted six changes.
	EXPECT_FALSE(database.Transaction([&] {
		database.Run("delete from t");
		EXPECT_EQ(database.Changes(), 6);
		return false;
	}));
	EXPECT_EQ(database.Run("select count(*) from t").value->at(0).Integer(0), 6);
	EXPECT_EQ(database.Run("select nothing").error->code, 1);
}

TEST(Database, ReplacesADamagedFile) {
	FakePlatform platform;
	const auto file = platform.folders.sdk / "events.db";
	WriteFile(file, AsBytes(std::string(9000, 'x')));
	Database database(file, "create table if not exists t (a)");
	EXPECT_FALSE(database.Run("insert into t values (1)").error);
	// A second Database with no schema finds the row, so it is in the new file and not just in
	// memory.
	EXPECT_EQ(Database(file, "").Run("select a from t").value->size(), 1u);
}

// A file with a copy, as a killed program leaves it, and one mishap after another.
class Rescue : public testing::Test {
protected:
	static constexpr int rows = 200;
	static constexpr std::size_t page = 4096;

	void SetUp() override {
		Database database(folder / "living/players.db", schema, Database::Damage::Rescue);
		// Each part adds 50 rows in a transaction of its own. The inner transaction deletes
		// everything and always returns false, so only its own work may be undone, and the outer
		// one goes on to lengthen the new rows. Were the inner delete to last, the later counts
		// would fall short of 200.
		for (int part = 0; part < 4; ++part)
			database.Transaction([&] {
				for (int i = part * rows / 4; i < (part + 1) * rows / 4; ++i)
					EXPECT_FALSE(database.Run("insert into t values (?, 'x')", {i}).error);
				EXPECT_FALSE(
					database.Transaction([&] { return !database.Run("delete from t").error && false; }));
				return !database.Run("update t set a = ? where a = 'x'", {std::string(200, 'a')}).error;
			});
		fs::copy(folder / "living", killed);
	}
	void Begin() {
		fs::remove_all(folder / "now");
		fs::copy(killed, folder / "now");
	}
	// Flips the lowest bit, so that the byte surely changes: an 'a' becomes a '`'.
	static void Spoil(const fs::path& file, std::size_t place) {
		Bytes bytes = *ReadFile(file);
		bytes[place] ^= std::byte{1};
		WriteFile(file, bytes);
	}
	// Counts only rows whose text has its full length; -1 means that not even counting worked.
	std::int64_t CountRows() {
		Database database(folder / "now/players.db", schema, Database::Damage::Rescue);
		for (const char* end : {"desc", "asc"}) // whoever comes to the damaged place
			database.Run(std::string("select * from t order by id ") + end);
		const auto found = database.Run("select count(*) from t where length(a) = 200");
		return found.value ? found.value->at(0).Integer(0) : -1;
	}

	FakePlatform platform;
	const fs::path folder = platform.folders.sdk, killed = folder / "killed";
	const std::string schema =
		"pragma journal_mode = wal; create table if not exists t (id integer primary key, a)";
};

TEST_F(Rescue, LosesNothingWhateverHappensToOneFile) {
	std::vector<fs::path> files;
	for (const auto& entry : fs::directory_iterator(killed)) files.push_back(entry.path().filename());
	ASSERT_GE(files.size(), 3u) << "the file, its log, its copy";
	for (const fs::path& name : files) {
		SCOPED_TRACE(name);
		const fs::path file = folder / "now" / name;
		const std::size_t size = fs::file_size(killed / name);
		for (const std::size_t left : {size, size / 2, size / 5, std::size_t(0)}) {
			Begin();
			fs::resize_file(file, left);
			EXPECT_EQ(CountRows(), rows) << left << " bytes are left of " << size;
			// The second opening reads what the first one repaired, which shows that the repair
			// reached the disk.
			EXPECT_EQ(CountRows(), rows) << "and next time";
		}
		Begin();
		fs::remove(file);
		EXPECT_EQ(CountRows(), rows) << "it is missing";
		// The step is 2055 bytes, so two steps advance one page and 14 bytes. The places thus
		// wander through the pages instead of hitting the same spot in each.
		for (std::size_t place = 21; place < size; place += page / 2 + 7) {
			Begin();
			Spoil(file, place);
			EXPECT_EQ(CountRows(), rows) << "another character at " << place;
		}
	}
}

TEST_F(Rescue, GivesSumsToFilesFromBeforeThereWereAny) {
	fs::create_directories(folder / "now");
	const fs::path file = folder / "now/players.db", copy = folder / "now/players.db.copy";
	sqlite3* old = nullptr;
	ASSERT_EQ(sqlite3_open(file.c_str(), &old), SQLITE_OK);
	const std::string fill =
		schema + "; with recursive n(i) as (select 0 union all select i + 1 from n where i < 199) "
				 "insert into t select i, printf('%.200c', 'a') from n; pragma user_version = 7";
	EXPECT_EQ(sqlite3_exec(old, fill.c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
	sqlite3_close(old);
	fs::copy(file, copy);

	EXPECT_EQ(CountRows(), rows);
	// From here on "killed" holds the files as the opening above left them, and Begin starts from
	// those.
	fs::remove_all(killed);
	fs::copy(folder / "now", killed);
	const std::size_t texts = AsText(*ReadFile(file)).find("aaaa");
	for (const char* name : {"players.db", "players.db.copy"}) {
		Begin();
		Spoil(folder / "now" / name, texts);
		EXPECT_EQ(CountRows(), rows) << name;
		// One flipped bit leaves the text 200 characters long and readable for plain SQLite, so
		// the row count alone wouldn't reveal it. The '`' would.
		EXPECT_EQ(Database(file, "").Run("select a from t where a like '%`%'").value->size(), 0u) << name;
	}
}

TEST_F(Rescue, SavesWhatEitherCanStillRead) {
	Begin();
	EXPECT_EQ(CountRows(), rows); // nothing is left in the log
	fs::remove_all(killed);
	fs::copy(folder / "now", killed);
	const std::size_t size = fs::file_size(killed / "players.db");
	ASSERT_GT(size, 8 * page);
	// The file loses one page after another while the copy's last page is always spoilt. A row
	// takes more than 200 bytes, so fewer than 20 fit into a page of 4096: the allowance is about
	// one page that neither file can give back.
	for (std::size_t place = page / 2; place < size; place += page) {
		Begin();
		Spoil(folder / "now/players.db", place);
		Spoil(folder / "now/players.db.copy", size - page / 2);
		EXPECT_GE(CountRows(), rows - 20) << place / page;
	}
}

TEST(FolderLock, LetsOneProgramIn) {
	const FakePlatform platform;
	const auto folder = platform.folders.sdk / "player";
	{
		const FolderLock first(folder);
		EXPECT_TRUE(first.IsHeld());
		// The lock also holds against a second one in the same process, and ends with its object.
		EXPECT_TRUE(FolderLock(folder).IsTaken());
	}
	EXPECT_TRUE(FolderLock(folder).IsHeld());
	EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);
}
