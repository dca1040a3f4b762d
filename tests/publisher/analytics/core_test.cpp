#include "publisher/analytics/analytics.h"
#include "tests/publisher/analytics/test_server.h"

#include <gmock/gmock.h>

using namespace analytics;
using testing::ElementsAre;

namespace {

struct Note : TlvStoredRecord<Note> {
	explicit Note(std::string text = {}, int priority = 2)
		: TlvStoredRecord(EventType, priority), text(std::move(text)) {}
	std::string text;
	void Fields(auto& field) { field(0, text); }
};

std::string Texts(const std::vector<std::shared_ptr<Note>>& notes) {
	std::string texts;
	for (const auto& note : notes) texts += note->text + " ";
	return texts;
}

class NoteModule : public Module {
public:
	using Module::Module;
	std::string happened;

	void UploadHistory() override { happened += "upload "; }
	void RunTests() override { happened += "test "; }
	std::vector<int> UploadedTypes() const override { return {EventType}; }
	Bytes PackageOf(const Records& records) const override {
		return ToBytes(std::to_string(records.size()) + static_cast<Note&>(*records.at(0)).text);
	}

protected:
	bool HasStrategy() const override { return true; }
	void OnEnable() override { happened += "on "; }
	void OnDisable() override { happened += "off "; }
};

// The core with one module; a new one on the same platform is the next start.
struct Start {
	explicit Start(FakePlatform& platform) : core(platform) {
		core.store.Register<Note>(EventType);
		module.isWanted = true;
	}
	~Start() { core.Stop(); }
	bool Enable(WorkType type = WorkType::Uploads) {
		const bool isFirst = core.Enable(type, "", "", {&module});
		core.platform.lifecycle.Start();
		return isFirst;
	}

	Analytics core;
	NoteModule module{core, EventModuleKey};
};

// As a later version of the server may tell it.
struct NextStrategy : CommonStrategy {
	std::string news = "news";
	void Fields(auto& field) {
		field(0, modules);
		field(1, security);
		field(2, uploadStrategy);
		field(3, queryInterval);
		field(4, url);
		field(7, news);
	}
};

void Settle(FakePlatform& platform) {
	for (int i = 0; i < 4; ++i) platform.Turn();
}

} // namespace

TEST(Store, FindsWhatItKept) {
	FakePlatform platform;
	analytics::Store store(platform.folders.sdk, "anaRsp01");
	store.Register<Note>(EventType);
	Note own("own");
	own.id = -2;
	EXPECT_TRUE(store.Save(own));
	Records notes;
	for (const char* text : {"a", "b", "c", "d"}) {
		notes.push_back(std::make_shared<Note>(text));
		notes.back()->time = std::int64_t(notes.size()) * 10;
		notes.back()->count = int(notes.size() % 2);
	}
	EXPECT_TRUE(store.Save(notes));
	EXPECT_EQ(notes[3]->id, 4);
	EXPECT_TRUE(store.DeleteAll({.id = Query::Exactly(-2)}));
	notes[1]->count = 7;
	EXPECT_TRUE(store.Save(*notes[1]));

	analytics::Store next(platform.folders.sdk, "anaRsp01");
	next.Register<Note>(EventType);
	const struct {
		Query query;
		const char* texts;
	} cases[] = {
		{{}, "a b c d "},
		{{.types = {EventType, CrashType}, .limit = 2}, "a b "},
		{{.types = {CrashType}}, ""},
		{{.time = Query::Range{.least = 20}, .order = Query::newestFirst}, "d c b "},
		{{.count = Query::Exactly(7)}, "b "},
		{{.order = Query::Order{Query::Count}, .limit = 3}, "d a c "},
		{{.order = Query::Order{Query::Id, false}}, "d c b a "},
		{{.priority = Query::Exactly(notes[0]->priority + 1)}, ""},
		{{.priority = Query::Exactly(notes[0]->priority), .length = Query::Exactly(notes[0]->storedSize)},
			"a b c d "},
		{{.id = Query::Exactly(3), .hash = Query::Exactly(0)}, "c "},
	};
	for (const auto& [query, texts] : cases) EXPECT_EQ(Texts(next.FindAll<Note>(query)), texts);

	WriteFile(platform.folders.sdk / "no folder", {});
	EXPECT_TRUE(next.MoveTo(platform.folders.sdk / "no folder"));
	EXPECT_EQ(next.Count({}), 4);
	EXPECT_TRUE(next.Delete({notes[0], notes[2]}));
	EXPECT_EQ(next.Count({}), 2);
	EXPECT_EQ(next.FindOnly<Note>(EventType), nullptr); // there were two
	EXPECT_EQ(next.Count({}), 0);
}

TEST(Store, DropsRowsThatCannotBeRead) {
	FakePlatform platform;
	analytics::Store store(platform.folders.sdk, "anaRsp01");
	Note note("a");
	EXPECT_FALSE(store.Save(note)); // of no known type
	EXPECT_EQ(store.TakeError()->code, ErrorCode::NotStorable);
	EXPECT_FALSE(store.TakeError());
	store.Register<Note>(EventType);
	EXPECT_TRUE(store.Save(note));

	analytics::Store stranger(platform.folders.sdk, "anaRsp01");
	EXPECT_EQ(stranger.Find({})->size(), 0u);
	EXPECT_EQ(stranger.Count({}), 1);
	analytics::Store other(platform.folders.sdk, "otherKey");
	other.Register<Note>(EventType);
	EXPECT_EQ(other.Find({})->size(), 0u);
	EXPECT_EQ(other.Count({}), 0);
}

TEST(RecordBuffer, WritesInBatches) {
	FakePlatform platform;
	Start start(platform);
	analytics::Store& store = start.core.store;
	const auto add = [&](const char* text, int priority) {
		start.core.buffer.Add(std::make_shared<Note>(text, priority));
	};
	add("late", 2);
	add("never", 5);
	platform.Advance(29);
	EXPECT_EQ(store.Count({}), 0);
	platform.Advance(2);
	EXPECT_EQ(store.Count({}), 1);

	for (int i = 0; i < 20; ++i) add("batch", 2); // on its way to the disk while the next comes
	for (int i = 0; i < 18; ++i) add("x", 2);
	add("first", 0);
	add("pushed out", 3);
	add("too many", 2);
	add("second", 1);
	Settle(platform);
	EXPECT_EQ(Texts(store.FindAll<Note>({.id = Query::Range{.least = 22}, .limit = 3})), "first second x ");
	EXPECT_EQ(store.Count({}), 41);

	for (int i = 0; i < 20; ++i) add("batch", 2);
	add("behind it", 2);
	Settle(platform);
	EXPECT_EQ(store.Count({}), 61);
	platform.Advance(31);
	EXPECT_EQ(store.Count({}), 62);

	Records many;
	for (int i = 0; i < 138; ++i) many.push_back(std::make_shared<Note>());
	store.Save(many);
	for (int i = 0; i < 20; ++i) add("beyond the limit", 2);
	Settle(platform);
	EXPECT_EQ(store.Count({}), 200);
}

TEST(Transport, RetriesWhatTheNetworkLost) {
	FakePlatform platform(TestSettings());
	Start start(platform);
	std::vector<Outcome> outcomes;
	const auto send = [&] {
		outcomes.clear();
		start.core.transport.Send({.request = {.command = 207, .body = ToBytes("all")},
			.url = testUrl,
			.onEnd = [&](Outcome outcome, const ResponsePackage&) { outcomes.push_back(outcome); }});
		Settle(platform);
	};
	const struct {
		FakeAnswer answer;
		Outcome outcome;
		int attempts;
	} cases[] = {
		{{.body = Answer()}, Outcome::Delivered, 1},
		{{.body = Answer(0, {}, 3)}, Outcome::Refused, 1},
		{{.body = "nonsense"}, Outcome::Failed, 1},
		{{.body = ""}, Outcome::Failed, 4},
		{{.delay = 1000}, Outcome::Failed, 4},
		{{.status = 0, .error = Error{httpErrorDomain, HttpError::HostNotFound, ""}}, Outcome::Failed, 1},
		{{.status = 0, .error = Error{httpErrorDomain, HttpError::ConnectionLost, ""}}, Outcome::Failed, 4},
	};
	for (const auto& [answer, outcome, attempts] : cases) {
		platform.http.requests.clear();
		platform.http.On("POST", testUrl, answer);
		send();
		platform.Advance(2000);
		EXPECT_THAT(outcomes, ElementsAre(outcome));
		EXPECT_EQ(platform.http.requests.size(), std::size_t(attempts));
		EXPECT_EQ(AsText(ReadRequest(platform.http.requests.at(0).body).body), "all");
	}

	platform.http.requests.clear();
	start.core.options.confirmUpload = [] { return false; };
	send();
	EXPECT_THAT(outcomes, ElementsAre(Outcome::Declined));
	start.core.options.confirmUpload = {};
	platform.network.kind = NetworkKind::None;
	send();
	platform.http.On("POST", testUrl, {.body = Answer()});
	platform.network.kind = NetworkKind::Cellular;
	platform.Advance(31);
	EXPECT_THAT(outcomes, ElementsAre(Outcome::Delivered));
	EXPECT_EQ(platform.http.requests.size(), 1u);
}

TEST(Analytics, FollowsTheServersStrategy) {
	FakePlatform platform(TestSettings());
	CommonStrategy strategy;
	strategy.modules = {{EventModuleKey, "http://events/", true}};
	strategy.security.requestKey = "short";
	strategy.security.answerKey = "anaRsp02";
	strategy.url = "http://next/";
	platform.http.On("POST", testUrl, {.body = Answer(CommonAnswer, ToTlv(strategy))});
	{
		Start start(platform);
		EXPECT_TRUE(start.Enable());
		EXPECT_FALSE(start.Enable());
		Settle(platform);
		EXPECT_EQ(start.module.happened, "on upload ");
		EXPECT_EQ(start.core.GetStatus(), Status::Answered);
		EXPECT_EQ(start.core.model.facts->gatewayIp, "198.51.100.7");
		EXPECT_EQ(start.core.model.facts->serverTimeDelta, 100);
		EXPECT_EQ(ReadRequest(platform.http.requests.at(0).body).command, int(StrategyQuery::Common));
		platform.Advance(6 * 3600 + 1);
		EXPECT_EQ(platform.http.requests.size(), 2u);
		EXPECT_EQ(platform.http.requests.at(1).url, "http://next/");
		EXPECT_EQ(start.core.uploader.url, "http://events/");
		EXPECT_EQ(start.core.RequestKey() + start.core.AnswerKey(), "anaReq01anaRsp02");
	}
	{
		Start start(platform); // knows the strategy before the server answers
		start.core.options.firstQueryDelay = 5;
		start.Enable();
		platform.http.requests.clear();
		Settle(platform);
		EXPECT_EQ(start.module.happened, "on ");
		EXPECT_EQ(start.core.GetStatus(), Status::Running);
		EXPECT_EQ(platform.http.requests.size(), 0u);
		platform.http.On("POST", "http://next/", {.body = "no packet"});
		platform.Advance(6);
		EXPECT_EQ(platform.http.requests.size(), 1u);
		EXPECT_EQ(start.core.GetStatus(), Status::Failed);
		EXPECT_EQ(start.module.happened, "on ");
	}
}

TEST(Analytics, ANewFieldOfTheServersChangesNothing) {
	FakePlatform platform(TestSettings());
	NextStrategy strategy;
	strategy.modules = {{EventModuleKey}};
	platform.http.On("POST", testUrl, {.body = Answer(CommonAnswer, ToTlv(strategy))});
	Start start(platform);
	start.Enable();
	Settle(platform);
	EXPECT_EQ(start.module.happened, "on upload ");
}

TEST(Analytics, SendsNothingWithoutAServer) {
	FakePlatform platform(Json::object());
	Start start(platform);
	start.Enable();
	platform.Advance(24 * 3600);
	EXPECT_EQ(platform.http.requests.size(), 0u);
	EXPECT_EQ(start.core.GetStatus(), Status::Failed);
}

TEST(MixUploader, SendsOnceThereIsEnough) {
	FakePlatform platform(TestSettings());
	CommonStrategy strategy;
	strategy.modules = {{EventModuleKey}};
	platform.http.On("POST", testUrl, {.body = Answer(CommonAnswer, ToTlv(strategy))});
	Start start(platform);
	start.Enable();
	Settle(platform);
	platform.http.requests.clear();
	const auto addBatch = [&] {
		for (int i = 0; i < 20; ++i) start.core.buffer.Add(std::make_shared<Note>("n"));
		Settle(platform);
	};
	addBatch();
	EXPECT_EQ(platform.http.requests.size(), 0u);
	platform.http.On(
		"POST", testUrl, {.status = 0, .error = Error{httpErrorDomain, HttpError::NotConnected, ""}});
	addBatch(); // 25 are enough on Wi-Fi
	ASSERT_EQ(platform.http.requests.size(), 1u);
	EXPECT_EQ(start.core.store.Count({.types = {EventType}}), 40);

	platform.http.On("POST", testUrl, {.body = Answer()});
	addBatch();
	const auto request = ReadRequest(platform.http.requests.at(1).body);
	EXPECT_EQ(request.command, 207);
	EXPECT_EQ(AsText(FromTlv<MixedPackage>(request.body).parts.at(EventModuleKey)), "60n");
	EXPECT_EQ(start.core.store.Count({.types = {EventType}}), 0);
	EXPECT_EQ(start.module.happened, "on upload test ");
}

TEST(MixUploader, LetsTheHostSend) {
	FakePlatform platform;
	Start start(platform);
	start.Enable(WorkType::HostUploads);
	int calls = 0;
	start.core.uploader.notifyHost = [&] { ++calls; };
	for (int i = 0; i < 30; ++i) {
		start.core.buffer.Add(std::make_shared<Note>("n"));
		Settle(platform);
	}
	platform.Advance(31);
	EXPECT_EQ(calls, 1);

	const auto fetch = [&](bool clean) {
		Result<Bytes> fetched;
		start.core.uploader.GetUploadData(clean, [&](Result<Bytes> result) { fetched = std::move(result); });
		Settle(platform);
		return fetched;
	};
	const auto first = fetch(false), again = fetch(false);
	EXPECT_EQ(ReadRequest(*first.value).command, 207);
	EXPECT_EQ(again.value, first.value);
	EXPECT_EQ(again.error->code, ErrorCode::NotConfirmed);
	start.core.uploader.UploadFinishWithResult(false);
	EXPECT_FALSE(fetch(false).error);
	std::optional<bool> isSettled;
	start.core.uploader.UploadFinishWithResult(true, [&](bool settled) { isSettled = settled; });
	Settle(platform);
	EXPECT_EQ(isSettled, true);
	EXPECT_EQ(start.core.store.Count({}), 0);
	EXPECT_FALSE(fetch(true).value);
	EXPECT_EQ(platform.http.requests.size(), 0u);
}
