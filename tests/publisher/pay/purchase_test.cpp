/*
 * Drives the payment helper against a fake store, a fake server and a clock that moves only when
 * told. The Purchase fixture is both the helper's delegate and the server: each callback adds a
 * word to told and each request a word to asked, so a test compares whole sequences as text. A
 * purchase runs through the key exchange, the order, the store's payment and the delivery;
 * Complete and Advance push it along. The last test works one layer lower, on the queue of the
 * HTTP client.
 */
#include "platform/fake.h"
#include "platform/text.h"
#include "publisher/pay/iap_pay_helper.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

using namespace pay;

static const Json products =
	Json::array({{{"id", "pack"}, {"price", "0.99"}, {"locale", "en_US@currency=USD"}},
		{{"id", "map"}, {"price", "5"}, {"locale", "en_US"}, {"lasting", true}}});
static const Json shop{{"settings", {{"pay.sandbox", "server"}, {"store.products", products}}}};

// No file can grow meanwhile.
class FullDisk {
public:
	FullDisk() {
		// Without this the first write past the limit would end the process with a signal.
		// Ignored, it lets the write fail with an error, as on a full disk.
		std::signal(SIGXFSZ, SIG_IGN);
		getrlimit(RLIMIT_FSIZE, &before);
		// Only the soft limit drops to 0. The hard one stays, because a process without privileges
		// couldn't raise it again in the destructor.
		const rlimit none{0, before.rlim_max};
		setrlimit(RLIMIT_FSIZE, &none);
	}
	~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }

private:
	rlimit before{};
};

// Notes what a purchase leads to, and plays the payment server.
struct Purchase : testing::Test, IAPPayDelegate {
	void ParameterWrong(const std::string& message) override { told += message; }
	void OnLoginExpiry(const Record&) override { told += "expired "; }
	void OnNetWorkEorror(Stage stage, const Record&) override {
		told += "network" + std::to_string(int(stage)) + " ";
	}
	void OnOrderFinish(const std::string& billno, const Record&) override { told += billno + " "; }
	// The code is part of the word, so a server's ret of 7 reads "refused7", and -1 marks an
	// answer that lacked what was needed.
	void OnOrderFailue(const Record&, const std::string&, int code) override {
		told += "refused" + std::to_string(code) + " ";
	}
	void OnGetProductInfoFailue(const Record&) override { told += "unknown "; }
	void OnIAPPayFailue(const Record&, const Error& error) override {
		told += "unpaid" + std::to_string(error.code) + " ";
	}
	void OnIAPPayFinish(const Record&) override { told += "paid "; }
	void OnDistributeGoodsFinish(const Record& info) override { told += "delivered-" + *info->amt + " "; }
	void OnDistributeGoodsFailue(const Record&, const std::string&, int, bool isKept) override {
		// Kept means that the purchase stays on record for a later delivery, lost that the refusal
		// is final.
		told += isKept ? "kept " : "lost ";
	}
	void DistributeGoodsWithCount(int count) override { told += std::to_string(count) + " "; }
	void OnRestorNon_ConsumableFinish(const Record& info) override { told += "restored-" + *info->productid; }

	Purchase() {
		for (const char* url : {"https://server/v1/r/gems/mobile_get_key", "http://server/v1/r/gems/iap_proc",
				 "http://server/v1/r/gems/iap_reprovide"})
			platform.http.On(
				"POST", url, [this](const HttpRequest& request) { return Serve(AsText(request.body)); });
		Start();
	}
	void Start() { helper = std::make_unique<IAPPayHelper>(platform, *this); }
	// Only the helper is new; the platform stays, with its files and the store's transactions. The
	// notes are cleared first, so whatever the new helper does on starting is already noted.
	void Restart() { // as after a sudden end
		asked.clear();
		told.clear();
		helper.reset();
		platform.store.Restart();
		Start();
		platform.Turn();
	}

	// Finds the kind of request by its text. An answer set by the test comes first, then a single
	// refusal, then the right answer.
	FakeAnswer Serve(std::string_view body) {
		for (const char* what : {"type=secret", "type=crypto", "cmd=order", "cmd=provide", "cmd=check"}) {
			if (body.find(what) == body.npos) continue;
			const std::string name = std::string(what).substr(std::string_view(what).find('=') + 1);
			asked += name + " ";
			if (const auto wrong = answers.find(name); wrong != answers.end()) return wrong->second;
			if (refusedOnce == name) {
				// Cleared before answering, so the helper's second try succeeds.
				refusedOnce.clear();
				return {.body = R"({"ret":7})"};
			}
			const bool isKey = name == "secret" || name == "crypto";
			// The secret key arrives enciphered with a key fixed in advance, the crypto key with
			// the secret key just handed out. Both answers carry the same text for simplicity:
			// "key=" and 16 characters, hence the length of 20.
			const std::string key = name == "secret" ? "3f77b025af9ca79e" : secret;
			if (isKey)
				return {.body = WriteJson(
							{{"key_info", EncipherMessage("key=" + secret, key)}, {"key_info_len", 20}})};
		}
		return {.body = R"({"ret":0,"billno":"b1"})"};
	}

	Record Order(int quantity = 1, const char* product = "pack") {
		const auto info = std::make_shared<RequestInfo>();
		info->openid = "me";
		info->openKey = "token";
		info->productid = product;
		info->quantity = quantity;
		return info;
	}
	// Goes as far as the store, where the payment waits until the test calls Complete or Fail.
	void Buy(int quantity = 1) {
		helper->Pay(Order(quantity));
		platform.Advance(0.1);
	}
	void DeliverAgain() {
		helper->RestoreFailueDistributeGoods("token", "me");
		platform.Advance(0.1);
	}

	FakePlatform platform{shop};
	const std::string secret = "0123456789abcdef";
	std::map<std::string, FakeAnswer, std::less<>> answers; // other than the right one
	std::string told, asked, refusedOnce;
	std::unique_ptr<IAPPayHelper> helper;
};

TEST_F(Purchase, ExchangesKeysOnceAndDelivers) {
	Buy(3);
	platform.store.Complete();
	platform.Advance(0.1);
	EXPECT_EQ(asked, "secret crypto order provide ");
	// Three packs at 0.99 are delivered as 2.97.
	EXPECT_EQ(told, "b1 paid delivered-2.97 ");
	asked.clear();
	Buy();
	// Both keys are in hand by now, so the order goes out alone.
	EXPECT_EQ(asked, "order ");
	Restart(); // the secret key lasts
	Buy();
	// The crypto key lives only as long as the helper and is fetched anew.
	EXPECT_EQ(asked, "crypto order ");
	DeliverAgain();
	EXPECT_EQ(told, "b1 0 ");
}

TEST_F(Purchase, EndsWithAReasonBeforeAnythingIsPaid) {
	const FakeAnswer refusal{.body = R"({"ret":7})"},
		silence{.status = 0, .error = Error{httpErrorDomain, -1004}};
	// The case for "secret" must stay first: once that key has been saved, a restart no longer
	// asks for it.
	const struct {
		std::string name;
		FakeAnswer answer;
		std::string told;
	} cases[] = {{"secret", refusal, "refused7 "}, {"crypto", refusal, "refused7 "},
		{"crypto", {.body = "{}"}, "refused-1 "}, {"order", refusal, "refused7 "},
		{"order", {.body = R"({"ret":0})"}, "refused-1 "}, {"order", silence, "network1 "},
		{"order", {.body = R"({"ret":1018})"}, "expired "}};
	for (const auto& expected : cases) {
		Restart();
		answers = {{expected.name, expected.answer}};
		Buy();
		EXPECT_EQ(told, expected.told) << expected.name;
		// However the order failed, the store was never asked for money.
		EXPECT_EQ(platform.store.waiting, "");
	}
	answers.clear();

	Restart();
	helper->Pay(Order(0));
	helper->Pay(Order(1, "nothing"));
	platform.Advance(0.1);
	platform.store.canPay = false;
	Buy();
	platform.store.canPay = true;
	Buy();
	platform.store.Fail({storeErrorDomain, StoreError::Cancelled, {}});
	platform.Advance(0.1);
	// The quantity of 0 is turned down before any request. The other three do get their order
	// number, b1, and fail only at the store: unknown product, payments switched off, cancelled by
	// the player.
	EXPECT_EQ(told, "Quantity 不能小于1b1 unknown b1 unpaid0 b1 unpaid2 ");
}

TEST_F(Purchase, IsDeliveredUntilTheServerHasSpoken) {
	// Only a whole number in ret counts as the server's verdict, and even then 1002 and 10001
	// leave the purchase open. A page from a proxy, null, a word, true, a fraction or 2^64, which
	// fits no 64-bit integer, all keep it for another try. Of these cases just the 9 is final.
	const struct {
		FakeAnswer answer;
		std::string told, again;
	} cases[] = {
		{{.status = 502, .body = "<html>"}, "kept ", "1 delivered-0.99 "},
		{{.status = 502, .body = R"({"error":"x"})"}, "kept ", "1 delivered-0.99 "},
		{{.body = ""}, "kept ", "1 delivered-0.99 "},
		{{.body = R"({"ret":10001})"}, "kept ", "1 delivered-0.99 "},
		{{.body = R"({"ret":1002})"}, "expired ", "1 delivered-0.99 "},
		{{.status = 0, .error = Error{httpErrorDomain, -1005}}, "network3 ", "1 delivered-0.99 "},
		{{.body = R"({"ret":null})"}, "kept ", "1 delivered-0.99 "},
		{{.body = R"({"ret":"error"})"}, "kept ", "1 delivered-0.99 "},
		{{.body = R"({"ret":true})"}, "kept ", "1 delivered-0.99 "},
		{{.body = R"({"ret":0.1})"}, "kept ", "1 delivered-0.99 "},
		{{.body = R"({"ret":18446744073709551616})"}, "kept ", "1 delivered-0.99 "},
		{{.body = R"({"ret":9})"}, "lost ", "0 "},
	};
	for (const auto& expected : cases) {
		answers = {{"provide", expected.answer}};
		Buy();
		platform.store.Complete();
		platform.Advance(0.1);
		EXPECT_EQ(told, "b1 paid " + expected.told);
		// From here the server answers properly, so the second try shows whether the purchase was
		// still on record.
		answers.clear();
		told.clear();
		DeliverAgain();
		EXPECT_EQ(told, expected.again);
		told.clear();
	}
}

TEST_F(Purchase, SurvivesTheGame) {
	Buy();
	helper.reset(); // paid for while nobody listens
	platform.store.Complete();
	platform.Turn();
	Restart();
	DeliverAgain();
	// The purchase is announced twice, as the next line shows, but a single provide goes out.
	EXPECT_EQ(asked, "crypto provide ");
	EXPECT_EQ(told, "1 1 delivered-0.99 ");
	Restart();
	DeliverAgain();
	EXPECT_EQ(told, "0 ");
}

// It refuses whatever was enciphered with a key that it has forgotten.
TEST_F(Purchase, GetsNewKeysWhenTheServerHasLostItsOwn) {
	Buy();
	// The first round refuses the order and the second the delivery. Each time the helper fetches
	// a new crypto key and repeats the request, and the player hears nothing of it.
	for (const char* request : {"order", "provide"}) {
		platform.store.Complete();
		platform.Advance(0.1);
		told.clear();
		refusedOnce = request;
		Buy();
		platform.store.Complete();
		platform.Advance(0.1);
		EXPECT_EQ(told, "b1 paid delivered-0.99 ") << request;
	}
	EXPECT_EQ(asked, "secret crypto order provide order crypto order provide order provide crypto provide ");
}

// The store keeps what the disk can't; the diamonds come all the same.
TEST_F(Purchase, IsDeliveredWithAFullDisk) {
	Buy();
	answers = {{"provide", {.body = ""}}};
	platform.store.Complete();
	{
		// The order was placed while files could still be written; only the arrival of the payment
		// and the failed delivery fall into this time.
		const FullDisk disk;
		platform.Advance(0.1);
		EXPECT_EQ(told, "b1 paid kept ");
	}
	answers.clear();
	DeliverAgain();
	EXPECT_EQ(told, "b1 paid kept 1 delivered-0.99 ");
	Restart();
	DeliverAgain();
	// Once delivered, the purchase is gone from the store too, so a restart doesn't bring it back.
	EXPECT_EQ(told, "0 ");
}

TEST_F(Purchase, RestoresWhatWasBoughtForGood) {
	helper->Pay(Order(1, "map"));
	platform.Advance(0.1);
	platform.store.Complete();
	platform.Advance(0.1);
	Restart();
	helper->RestoreCompletedTransactions(*Order());
	platform.Advance(0.1);
	// A lasting product is only checked when restored; no second provide is sent.
	EXPECT_EQ(asked, "crypto check ");
	EXPECT_EQ(told, "restored-map");
}

TEST(PaymentClient, DeliversOneAfterTheOther) {
	FakePlatform platform;
	const APGlobalInfoManager settings(platform.application);
	HttpClientHelper client(platform, settings);
	std::string told, log;
	const auto note = [&](const char* what) {
		return [&told, what](const Record& info) { told += what + OrNull(info->receipt) + " "; };
	};
	const Connection connections[] = {client.ready.Connect(note("ready-")),
		client.paused.Connect(note("paused-")), client.failed.Connect(note("failed-")),
		client.finished.Connect([&](const Answer& answer) { told += "done-" + *answer.info->receipt + " "; }),
		client.logged.Connect([&](const std::string& line) { log += line; })};
	platform.http.On("POST", "http://server",
		{.body = R"({"ret":0,"key_info":"5FDA"})", .headers = {{"Set-Cookie", "session"}}, .delay = 1});
	const auto provide = [](const char* receipt, const char* url) {
		const auto info = std::make_shared<RequestInfo>();
		info->requestKey = RequestKey::Provide;
		info->receipt = receipt;
		info->url = url;
		return info;
	};
	// The second "1" is dropped, as its receipt is already in the queue.
	for (const char* receipt : {"1", "1", "2", "3"})
		client.StartFailureProvide(provide(receipt, "http://server"));
	client.StartFailureProvide(provide("4", "http://nobody"));
	platform.Advance(1.5);
	// At 1.5 seconds the first request is done and the second halfway through its one second, so
	// it is the one interrupted.
	client.PauseRequest(RequestKey::Provide);
	platform.Advance(5);
	// The next request gets ready before the outcome of the last is told, hence ready-2 ahead of
	// done-1 and ready-3 ahead of paused-2. Neither a pause nor a failure holds up the rest.
	EXPECT_EQ(told, "ready-1 ready-2 done-1 ready-3 paused-2 ready-4 done-3 failed-4 ");

	const Record key = provide("key", "http://server");
	key->requestKey = RequestKey::ChangeKey;
	client.StartRequest(key);
	platform.Advance(1);
	EXPECT_NE(log.find("cmd=changekey body=***"), log.npos);
	// The search starts at the key request, because the deliveries before it got the same answer.
	// Neither the key nor the cookie may show up in the log.
	EXPECT_EQ(log.find("5FDA", log.find("changekey")), log.npos);
	EXPECT_EQ(log.find("session"), log.npos);
}
