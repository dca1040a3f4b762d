#include "platform/database.h"
#include "platform/fake.h"
#include "platform/gzip.h"

#include <gtest/gtest.h>

TEST(Gzip, GoesThereAndBack) {
	std::string text;
	for (int i = 0; i < 9000; ++i) text += std::to_string(i * i);
	const Bytes packed = Gzip(AsBytes(text));
	EXPECT_LT(packed.size(), text.size());
	EXPECT_EQ(Gunzip(packed), ToBytes(text));
	EXPECT_EQ(Gunzip(Gzip(AsBytes("x"))), ToBytes("x"));
	EXPECT_EQ(Gunzip(Gzip({})), Bytes());

	const auto cut = Gunzip(ByteView(packed).first(packed.size() / 2));
	ASSERT_TRUE(cut);
	EXPECT_TRUE(!cut->empty() && text.starts_with(AsText(*cut)));
	EXPECT_FALSE(Gunzip(packed, 1000));
	EXPECT_FALSE(Gunzip(AsBytes("no stream")));
}

TEST(Database, KeepsValuesAndTakesBackWhatFailed) {
	FakePlatform platform;
	Database database(platform.folders.sdk / "new/events.db", "create table if not exists t (a integer, b)");
	const std::vector<DbValue> values = {
		std::int64_t(1) << 40, 0.5, "it's", ToBytes(std::string_view("\0x", 2)), std::monostate(), Bytes()};
	for (const DbValue& value : values)
		EXPECT_FALSE(database.Run("insert into t values (7, ?)", {value}).error);
	EXPECT_EQ(database.LastId(), 6);
	database.Close();

	const auto rows = *database.Run("select b, a from t order by rowid").value;
	ASSERT_EQ(rows.size(), values.size());
	for (std::size_t i = 0; i < rows.size(); ++i) EXPECT_EQ(rows[i].columns[0], values[i]);
	EXPECT_EQ(rows[1].Text(1) + rows[2].Text(0), "7it's");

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
	EXPECT_EQ(Database(file, "").Run("select a from t").value->size(), 1u);
}

TEST(Database, SavesWhatADamagedPageLeaves) {
	FakePlatform platform;
	const auto file = platform.folders.sdk / "players.db";
	const std::string schema = "create table if not exists t (id integer primary key, a)";
	const auto make = [&] {
		std::filesystem::remove(file);
		Database database(file, schema, Database::Damage::Rescue);
		database.Transaction([&] {
			for (int i = 0; i < 200; ++i)
				database.Run("insert into t values (?, ?)", {i, std::string(200, char('a' + i % 26))});
			return true;
		});
		database.KeepCopy();
		database.Run("insert into t values (200, 'newer than the copy')");
	};
	make();
	const Bytes whole = *ReadFile(file);
	constexpr std::size_t page = 4096;
	ASSERT_GT(whole.size(), 8 * page);
	for (std::size_t damaged = 0; damaged < whole.size(); damaged += page) {
		SCOPED_TRACE(damaged / page);
		Bytes bytes = whole;
		std::fill_n(bytes.begin() + std::ptrdiff_t(damaged), page, std::byte{0x5a});
		WriteFile(file, bytes);
		Database database(file, schema, Database::Damage::Rescue);
		for (const char* end : {"desc", "asc"}) // whoever comes to the damaged place
			database.Run(std::string("select * from t order by id ") + end);
		const auto rows = database.Run("select count(*) from t where length(a) > 10");
		ASSERT_TRUE(rows.value);
		EXPECT_GE(rows.value->at(0).Integer(0), 200);
	}
}

TEST(FolderLock, LetsOneProgramIn) {
	const FakePlatform platform;
	const auto folder = platform.folders.sdk / "player";
	{
		const FolderLock first(folder);
		EXPECT_TRUE(first.IsHeld());
		EXPECT_TRUE(FolderLock(folder).IsTaken());
	}
	EXPECT_TRUE(FolderLock(folder).IsHeld());
	EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);
}
