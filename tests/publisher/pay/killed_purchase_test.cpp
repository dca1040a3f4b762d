/*
 * Kills a buying process at one step after another and checks that the player ends up with exactly
 * what he paid for. The functions rename, send and recv are replaced for the whole program and
 * call Step, which counts down and raises SIGKILL. BuyAndDie and ComeBack run in forked children
 * and report through their exit status, while the parent restarts the server in between. A second
 * test stays in one process and lets the server fail instead.
 */
#include "publisher/sdk/vn_platform.h"
#include "server/local/local_server.h"
#include "tests/net/test_server.h"
#include "tests/temporary_folder.h"

#include <atomic>
#include <csignal>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

// A process that counts whatever it leaves behind: files that take their place, bytes that go out or come in.
// Before the last step that it may take, it is killed.
static std::atomic<int> stepsLeft = -1;

// With 3 steps left, three calls pass and the fourth kills. At -1 nothing is counted, and the
// first comparison keeps the counter from sinking further.
static void Step() {
	if (stepsLeft >= 0 && stepsLeft-- == 0) raise(SIGKILL);
}

extern "C" int rename(const char* from, const char* to) noexcept {
	Step();
	// Goes through renameat, since a call to rename would come straight back here. The same holds
	// for sendto and recvfrom below.
	return renameat(AT_FDCWD, from, AT_FDCWD, to);
}
extern "C" ssize_t send(int socket, const void* data, size_t size, int flags) {
	Step();
	return sendto(socket, data, size, flags, nullptr, 0);
}
extern "C" ssize_t recv(int socket, void* data, size_t size, int flags) {
	const ssize_t count = recvfrom(socket, data, size, flags, nullptr, nullptr);
	// Counted after the bytes have arrived, so the process can die with an answer taken from the
	// socket but not yet acted on. A closed connection or an error is no step.
	if (count > 0) Step();
	return count;
}

namespace {

constexpr const char* pack = "com.vantrel.gems.diamonds6";
constexpr int packSize = 6;

// A player at his own machine, logged in.
class Buyer {
public:
	Buyer(const std::filesystem::path& data, const std::string& server) : platform(data), client(server, "") {
		// Has to be set before the SDK is built, which is why sdk is optional and filled in the
		// constructor's body.
		platform.application.content["settings"]["pay.sandbox"] = server;
		sdk.emplace(platform);
		ends.push_back(sdk->purchaseSucceeded.Connect([this] { answer = "done"; }));
		ends.push_back(sdk->purchaseFailed.Connect(
			[this](PurchaseFailure failure, const std::string&) { answer = std::to_string(int(failure)); }));
		ends.push_back(sdk->loginSucceeded.Connect([this](const LoginDataRecord& login) {
			client.account = login.openID;
			secret = login.accessToken;
		}));
		LogIn();
	}
	void LogIn() { // which also delivers what is left
		secret.clear();
		sdk->Login(LoginKind::Guest);
		Until([&] { return !secret.empty(); });
	}
	const std::string& Account() const { return client.account; }
	int Diamonds() { return client.Login(secret).user->diamonds; }
	// Gives "done", the number of the failure, or an empty string if neither came in time.
	std::string Buy() {
		answer.clear();
		sdk->Purchase({.product = pack, .player = client.uid});
		Until([&] { return !answer.empty(); });
		return answer;
	}
	// Turns the platform's loop while it waits, because the SDK's answers arrive there. The
	// condition is tried before the clock, so one that already holds never times out.
	bool Until(const std::function<bool()>& isSo, double seconds = 20) {
		const double end = platform.clock.Steady() + seconds;
		while (!isSo()) {
			if (platform.clock.Steady() > end) return false;
			platform.loop.Turn();
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
		}
		return true;
	}

private:
	DesktopPlatform platform;
	std::optional<VNPlatform> sdk;
	std::vector<Connection> ends;
	std::string answer, secret;
	RawClient client;
};

[[noreturn]] void BuyAndDie(const std::filesystem::path& data, const std::string& server, int steps) {
	Buyer buyer(data, server);
	// Logs in at the server while nothing is counted yet; the result isn't needed.
	buyer.Diamonds();
	stepsLeft = steps;
	const bool isDone = buyer.Buy() == "done";
	stepsLeft = -1;
	// Leaves at once, without running destructors or the parts of the test program that the fork
	// copied.
	_exit(isDone ? 0 : 1);
}

// Ends with the diamonds that he has when nothing is left to deliver.
[[noreturn]] void ComeBack(const std::filesystem::path& data, const std::string& server) {
	Buyer buyer(data, server);
	const pay::PayIAPInfoPersistence left(data / "sdk", "vn4k8t2m6q1x9c3z");
	const auto isDelivered = [&] {
		return left.GetAllResoreProvideInfo(buyer.Account()).value_or(std::vector<pay::Record>()).empty();
	};
	// The status carries only eight bits, enough for the 30 or 36 diamonds expected here. 0 says
	// that something was still undelivered when the time ran out.
	_exit(buyer.Until(isDelivered) ? buyer.Diamonds() : 0);
}

int Wait(pid_t process) {
	int status = 0;
	waitpid(process, &status, 0);
	return status;
}

} // namespace

TEST(KilledPurchase, IsDeliveredOnceAtWhateverStepItEnds) {
	constexpr int diamondsAtFirst = 30;
	int paid = 0, unpaid = 0;
	// Each round allows one step more, with fresh folders, until the buyer finishes unharmed.
	for (int steps = 0;; ++steps) {
		ASSERT_LT(steps, 200);
		const TemporaryFolder data, players;
		std::optional<LocalServer> server(std::in_place, players.path, SERVER_PROGRAM);
		std::string address = server->Address();
		pid_t buyer = fork();
		if (buyer == 0) BuyAndDie(data.path, address, steps);
		const int end = Wait(buyer);
		if (WIFEXITED(end)) {
			EXPECT_EQ(WEXITSTATUS(end), 0);
			break;
		}
		server->Kill();
		server.emplace(players.path, SERVER_PROGRAM);
		// Read again, since the new server need not have the old address. It does have the old
		// players' folder.
		address = server->Address();

		// The store's file marks the moment of payment: with it the player must have 30 + 6
		// diamonds, without it 30.
		const bool isPaid = std::filesystem::exists(data.path / "sdk/store.json");
		++(isPaid ? paid : unpaid);
		const int expected = diamondsAtFirst + (isPaid ? packSize : 0);
		buyer = fork();
		if (buyer == 0) ComeBack(data.path, address);
		// A child that was itself killed by a signal yields 0 here and so fails the comparison.
		EXPECT_EQ(WEXITSTATUS(Wait(buyer)), expected) << "killed at step " << steps;
	}
	// Makes sure that the kills fell on both sides of the payment.
	EXPECT_GT(paid, 3);
	EXPECT_GT(unpaid, 3);
}

TEST(KilledPurchase, IsDeliveredOnceWhateverTheServerDoes) {
	TestServer server;
	server.settings.application = Application(ResourceFolder() / "application.json");
	server.Restart();
	const TemporaryFolder data;
	Buyer buyer(data.path, server->Address());
	int diamonds = buyer.Diamonds();
	for (const char* path : {"pay/mobile_get_key", "pay/order", "pay/provide"}) {
		for (const Fault::Kind kind : {Fault::Drop, Fault::Half, Fault::Status}) {
			server->faults.Add({.kind = kind, .path = path, .code = 502});
			const std::string answer = buyer.Buy();
			// With -5 the money is taken but the delivery is still open, so the diamonds are
			// expected after the next login.
			const bool isPaid = answer == "done" || answer == "-5";
			diamonds += isPaid ? packSize : 0;
			buyer.LogIn();
			// The total runs on through all rounds, so a delivery that came twice, even late,
			// would upset a later comparison.
			EXPECT_TRUE(buyer.Until([&] { return buyer.Diamonds() == diamonds; })) << path << kind << answer;
			server->faults.Clear();
		}
	}
	EXPECT_EQ(buyer.Buy(), "done");
	EXPECT_EQ(buyer.Diamonds(), diamonds + packSize);
}
