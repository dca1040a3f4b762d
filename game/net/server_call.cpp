/*
 * Sends requests to the game server and reports how they ended. Begin refuses, holds or launches a
 * call; Launch signs it, and OnAnswer and OnFailure choose between End, a dialog and another try.
 * Requests that change something are noted in Unanswered until the server is heard. While the fate
 * of such a one is unknown, ordinary calls wait in held, until LearnFates has asked for it and
 * GoOn lets them go. The list calls tells which calls are open, and End acts on those alone.
 */
#include "game/net/server_call.h"

#include "game/bridge/system_information.h"
#include "game/core/watchdog.h"
#include "game/data/requests/account.h"
#include "game/data/signing.h"
#include "game/net/ask.h"
#include "game/net/keyed_store.h"
#include "platform/digest.h"
#include "platform/platform.h"

#include <fmt/format.h>

ServerCall::ServerCall(Platform& platform, RequestDialogs& dialogs) : platform(platform), dialogs(dialogs) {
	SetServerBase(platform.application.Setting("game.server", "http://127.0.0.1:8620/game/"));
}

void ServerCall::SetLogin(std::string newUserId, std::string newToken) {
	userId = std::move(newUserId);
	token = std::move(newToken);
}

int ServerCall::UserId() const {
	int id = 0;
	ParseNumber(std::string_view(userId), id);
	return id;
}

// AddressOf appends the path directly and looks for "/game/" with both slashes, so a base that
// ends in "/game" needs the last one added.
void ServerCall::SetServerBase(std::string address) {
	if (!address.empty() && !address.ends_with('/')) address += '/';
	serverBase = std::move(address);
}

std::string ServerCall::Key() const { return platform.application.Setting("game.key", signing::defaultKey); }

static bool IsEntry(std::string_view path) { return path == request::ConfigEntry::endPoint.path; }

std::string ServerCall::AddressOf(const std::string& path, bool alternate) const {
	std::string base = serverBase;
	if (IsEntry(path)) {
		if (const std::string own = Native::SystemInformation::GetAppConfigURL(); !own.empty()) base = own;
	}
	// Swaps only the last "/game/", whose length is the 6 below. A base without it is used
	// unchanged.
	if (const std::size_t at = base.rfind("/game/"); alternate && at != std::string::npos) {
		base.replace(at, 6, "/alt/");
	}
	return base + path;
}

void ServerCall::AddCommonFields(const UnansweredRequest& identity, Params& params) const {
	const std::string& path = identity.path;
	// A field that the request brings itself wins over the common one of the same name.
	const auto add = [&](const char* name, std::string value) {
		const bool given = std::ranges::find(params, name, &Params::value_type::first) != params.end();
		if (!given) params.emplace_back(name, std::move(value));
	};
	if (!token.empty() && path != request::VerifyAccount::endPoint.path) {
		add("uid", userId);
		add("token", token);
	}
	add("locale", Native::SystemInformation::GetLocale());
	add("platform", "mobile");
	const std::string login = LocalSettings::Instance().loginType;
	if (login == "ZQ") add("login_code", "7");
	if (login == "Pixtal") add("login_code", "8");
	add("device", Native::SystemInformation::GetModel());
	add("time", std::to_string(static_cast<int>(platform.clock.Now())));
	add("gen", std::to_string(Native::SystemInformation::GetDeviceNumber()));
	// The same nonce is kept in Unanswered, so LearnFates can name this request to the server
	// later. Launch must have set it by now.
	add("nonce", identity.nonce);
	add("facts", Native::SystemInformation::GetDeviceInfo());
	if (path == request::NewLogin::endPoint.path && GameServer::TutorialActive()) add("guide", "1");
}

// Of what the player asks for. How the publisher knows him may change with each login.
static std::string DigestOf(const Params& params) {
	// The names of the credential fields are left out by this list, so the same wish after a new
	// login has the same digest. Begin takes the digest before the common fields are added; with
	// time and nonce in it no two would match.
	static const Params publisher = ToParams(request::Credentials());
	std::string text;
	for (const auto& [name, value] : params) {
		if (std::ranges::find(publisher, name, &Params::value_type::first) == publisher.end())
			text += name + '=' + value + '\n';
	}
	return Sha256(AsBytes(text));
}

void ServerCall::Begin(const std::string& path, Params params, Answered answered, Failed failed, Way way) {
	const auto call = std::make_shared<Call>(std::move(answered), std::move(failed), way);
	call->identity = {.path = path, .digest = DigestOf(params)};
	// Fails through the loop and not within Begin, so the caller isn't called back before Begin
	// returns. The call must be listed, because End passes over others and the timer doesn't keep
	// it alive.
	const auto refuse = [&](int code) {
		calls.push_back(call);
		call->timer = After(call, 0, [this, code](const CallPtr& call) { End(call, code); });
	};
	if (token.empty() && !IsEntry(path) && !path.starts_with("account/"))
		return refuse(ResultCode::NotLoggedIn);

	const double now = platform.clock.Steady();
	// The parameters are compared as the caller gave them, without the common fields. A refused
	// repetition doesn't renew lastTime, so the span counts from the last request that passed.
	if (path == lastPath && params == lastParams && now - lastTime < limits.repetition) {
		Watchdog::Log("refused the same request twice within a moment: " + path);
		return refuse(ResultCode::Repeated);
	}
	lastPath = path;
	lastParams = params;
	lastTime = now;

	call->params = std::move(params);
	// A background call isn't listed, so nothing holds it after Begin and its request finds no
	// call to report to: it is sent and forgotten.
	if (way.waitMode != request::Background) calls.push_back(call);
	if (!MustWait(*call)) return Launch(call);
	held.push_back(call);
	if (learning && way.awaited) learning->way.awaited = true; // now he waits for it, too
	GoOn();
}

void ServerCall::Launch(const CallPtr& call) {
	// Asked for again before the player knew of it, it is the same request.
	const auto open = Unanswered::All();
	const auto same = std::ranges::find_if(
		open, [&](const UnansweredRequest& one) { return one.IsSameWish(call->identity); });
	call->identity.nonce = same == open.end() ? RandomHex(8) : same->nonce;
	// Noted and flushed before anything is sent. If the game ends in between, the next run still
	// knows the nonce and can ask what became of it.
	if (Unanswered::Changes(call->identity.path)) {
		Unanswered::Keep(call->identity);
		KeyedStore::Flush(KeyedStore::Group::Run);
	}

	Params query, form;
	const std::string& path = call->identity.path;
	// The entry request and alternate ones go out without user, common fields and signature.
	const bool identified = !call->way.alternate && !IsEntry(path);
	if (identified) AddCommonFields(call->identity, call->params);
	for (auto& param : std::exchange(call->params, {}))
		(signing::IsFormName(param.first) ? form : query).push_back(std::move(param));
	if (identified) {
		// Sign gets the query fields alone, so IsFormName also decides what the signature covers.
		query.emplace_back("sig", signing::Sign(path, query, Key()));
	}

	// The call holds its request; the request must not hold the call.
	const std::weak_ptr<Call> weak = call;
	const auto then = [this, weak](void (ServerCall::*step)(const CallPtr&)) {
		return [this, weak, step](URLRequest&) {
			if (const auto call = weak.lock()) (this->*step)(call);
		};
	};
	call->request = std::make_shared<URLRequest>(AddressOf(path, call->way.alternate),
		then(&ServerCall::OnAnswer), then(&ServerCall::OnFailure), [this] { ShowWaiting(); });
	call->request->onSent = [this](
								std::int64_t sent, std::int64_t total) { dialogs.ShowProgress(sent, total); };
	call->request->SetPostData(std::move(query), std::move(form));
	Send(call);
}

// What was given up

bool ServerCall::IsUnderWay(const UnansweredRequest& one) const {
	// A held call is listed too, but gets its nonce only in Launch, so it doesn't count as under
	// way.
	return std::ranges::any_of(calls, [&](const CallPtr& call) { return call->identity.nonce == one.nonce; });
}

// How the player stands can't be known while one is open, unless it is the very one that he asks for again.
// What was done he hears before anything else.
bool ServerCall::MustWait(const Call& call) const {
	const std::string& path = call.identity.path;
	static constexpr std::string_view beforeAll[] = {"config/", "account/", "login/"};
	if (call.way.alternate || call.way.waitMode == request::Background ||
		std::ranges::any_of(beforeAll, [&](std::string_view start) { return path.starts_with(start); }))
		return false;
	// Behind a running LearnFates everything that comes this far waits. Otherwise an entry whose
	// fate is unknown holds the call up, and one that was done does so only if the player waits
	// for this call and there is news to tell him.
	return learning || std::ranges::any_of(Unanswered::All(), [&](const UnansweredRequest& one) {
		if (one.IsSameWish(call.identity) || IsUnderWay(one)) return false;
		return !one.isDone || (call.way.awaited && !one.News().empty());
	});
}

std::string ServerCall::AwaitedPath() const {
	const auto call = std::ranges::find_if(calls, [](const CallPtr& one) { return one->way.awaited; });
	return call == calls.end() ? "" : (*call)->identity.path;
}

bool ServerCall::OwesNews() const {
	return std::ranges::any_of(Unanswered::All(), [this](const UnansweredRequest& one) {
		return !IsUnderWay(one) && (!one.isDone || !one.News().empty());
	});
}

void ServerCall::LearnFates(bool awaited) {
	std::vector<UnansweredRequest> asked = Unanswered::All();
	// Entries known as done need no question, and those under way get an answer of their own.
	std::erase_if(asked, [this](const auto& one) { return one.isDone || IsUnderWay(one); });
	request::PlayerRefresh refresh{.action = LocalSettings::Instance().loginType, .givenUp = ""};
	// The nonces are joined by commas, as in "a1,b2".
	for (const auto& one : asked) *refresh.givenUp += (refresh.givenUp->empty() ? "" : ",") + one.nonce;

	// Setting learning makes later calls wait in MustWait. The call goes straight to Launch, since
	// Begin might hold it or refuse it as a repetition.
	const auto call = learning = std::make_shared<Call>();
	// Takes a copy of the list, so that entries added meanwhile aren't judged by an answer that
	// knows nothing of them.
	call->answered = [this, asked](const Json& answer) { OnFates(asked, answer); };
	call->failed = [this](int code) { OnNoFates(code); };
	call->way = {.waitMode = request::QuietWithTip, .awaited = awaited};
	call->identity.path = request::PlayerRefresh::endPoint.path;
	call->params = ToParams(refresh);
	calls.push_back(call);
	Launch(call);
}

void ServerCall::OnFates(const std::vector<UnansweredRequest>& asked, const Json& answer) {
	const auto state = FromJson<request::PlayerRefresh::Answer>(answer);
	const GameJSON::Fates fates = GameServer::DataOf(state);
	for (UnansweredRequest one : asked) {
		one.isDone = std::ranges::count(fates.done, one.nonce) > 0;
		// A done entry stays only while a battle or the player still has to learn of it. One that
		// wasn't done is dropped, so asking again gets a new nonce.
		if (one.isDone && (one.StaysWithBattle() || !one.News().empty()))
			Unanswered::Keep(one);
		else
			Unanswered::Forget(one.nonce);
	}
	KeyedStore::Flush(KeyedStore::Group::Run);
	GameServer::Player().rewards = fates.rewards;
	GameServer::Player().event = fates.event;
	GameServer::ApplyUserRecord(state);
	// Has to come before GoOn, which returns at once while learning is set.
	learning = nullptr;
	GoOn();
}

void ServerCall::OnNoFates(int code) {
	const bool awaited = std::exchange(learning, nullptr)->way.awaited;
	// A server that won't tell must not stand in the way for good.
	if (code == ResultCode::Refused || code == ResultCode::None || code == ResultCode::BadRequest)
		Unanswered::Store({});
	// The list is emptied first, because the loop puts calls back into it and a failed callback
	// may begin new ones.
	for (const CallPtr& call : std::exchange(held, {})) {
		// If the question was asked quietly, awaited calls stay, and GoOn asks again as an awaited
		// one, which may show dialogs. If it was awaited already they end here, so this doesn't go
		// round forever.
		if (call->way.awaited && !awaited)
			held.push_back(call); // he wants to know why
		else
			End(call, code);
	}
	if (!held.empty()) GoOn();
}

// Learns what is open, tells what was done, then sends what had to wait for it.
void ServerCall::GoOn(Fn told) {
	if (learning) return;
	const auto open = Unanswered::All();
	const bool isSure = std::ranges::all_of(
		open, [this](const UnansweredRequest& one) { return one.isDone || IsUnderWay(one); });
	const bool awaited = std::ranges::any_of(held, [](const CallPtr& call) { return call->way.awaited; });
	// OnFates comes back to GoOn when the answer is there; until then the held calls stay.
	if (!isSure) return LearnFates(awaited);

	std::vector<std::string> news;
	for (const UnansweredRequest& one : open) {
		// Asked for again, an entry isn't told but left in place, for Launch to take over its
		// nonce.
		const bool isWanted =
			std::ranges::any_of(held, [&](const CallPtr& call) { return one.IsSameWish(call->identity); });
		if (!(awaited || told) || isWanted || !one.isDone || one.News().empty()) continue;
		news.emplace_back(one.News());
		Unanswered::Forget(one.nonce);
	}
	if (!news.empty()) {
		KeyedStore::Flush(KeyedStore::Group::Run);
		// The held calls wait behind the dialog. Closing it runs GoOn once more, which no longer
		// finds this news and can launch them.
		return dialogs.TellDone(news, Assured([this, told = std::move(told)] {
			GoOn();
			if (told) told();
		}));
	}
	for (const CallPtr& call : std::exchange(held, {})) Launch(call);
}

void ServerCall::Send(const CallPtr& call) {
	const std::string_view host = HostOf(call->request->baseUrl);
	if (!platform.network.Reachable(host)) {
		if (call->way.awaited) return Ask(RequestDialogs::Trouble::NoNetwork, call);
		// Ends through the loop, since Send may still be running inside Begin.
		call->timer = After(call, 0, [this](const CallPtr& call) { End(call, ResultCode::NoNetwork); });
		return;
	}
	// An address on the device itself isn't reached over the carrier, so it keeps the local
	// timeout even on a cellular network.
	const bool isHere = host == "127.0.0.1" || host == "localhost";
	const bool carrier = !isHere && platform.network.Kind() == NetworkKind::Cellular;
	const int waitMode = carrier && call->way.waitMode == 1000 ? 0 : call->way.waitMode;
	call->request->Send(waitMode, carrier ? limits.carrierTimeoutMs : limits.localTimeoutMs);
}

void ServerCall::OnAnswer(const CallPtr& call) {
	// An answer that comes after the call has ended is dropped.
	if (std::ranges::find(calls, call) == calls.end()) return;
	HideWaiting(call->request.get());
	// Stops the pause, or the question whether to retry would come up after the answer.
	call->timer.Cancel();

	const auto answer = ParseJson(call->request->text);
	int code = ResultCode::Unreadable;
	if (answer && answer->is_object()) code = static_cast<int>(JsonInteger(*answer, "code", code));
	if (code != ResultCode::Unreadable) GameServer::ReadCommonPart(*answer, code);
	Watchdog::Log(fmt::format("code {} {}", code, answer ? JsonText(*answer, "error") : ""));

	if (code == ResultCode::UnknownSession) sessionForgotten.Raise();
	switch (code) {
	// The code stays Unreadable unless the answer is a JSON object, so here and at Busy there is
	// one to read.
	case ResultCode::Success: return End(call, code, &*answer);
	case ResultCode::Refused:
	case ResultCode::None:
	case ResultCode::Gone:
	case ResultCode::StartOver: return End(call, code);
	}
	// Nobody waits for it, so it fails without a dialog.
	if (!call->way.awaited) return End(call, code);

	switch (code) {
	// These are handled like a missing answer: the call stays open, and after the pause the player
	// is asked whether to try again.
	case ResultCode::Unreadable:
	case 8:
	case 9:
	case 10:
		ShowWaiting(); // the pause is long
		return AskAfterPause(call);
	case ResultCode::Busy: {
		const double wait = std::clamp<double>(JsonNumber(*answer, "wait"), 0, limits.longestBusy);
		return dialogs.ShowBusy(
			static_cast<int>(wait), Assured([this, call] { End(call, ResultCode::Busy); }));
	}
	default: dialogs.ShowError(code, Assured([this, call, code] { End(call, code); }));
	}
}

void ServerCall::OnFailure(const CallPtr& call) {
	if (!call->way.awaited) {
		HideWaiting(call->request.get());
		return End(call, ResultCode::GaveUp);
	}
	// The player hasn't seen anything of a quiet request yet. If that took long there is no further pause.
	const bool tookLong = URLRequest::times.last > limits.pause * 1000;
	if (call->request->IsQuiet() && tookLong) return Ask(RequestDialogs::Trouble::NoAnswer, call);
	if (call->request->IsModeZeroOrThree()) ShowWaiting();
	// A server that is back before the pause has ended is heard without him.
	if (!call->timer.IsSet()) AskAfterPause(call);
	call->nextTry = After(call, limits.nextTry, [this](const CallPtr& call) { Send(call); });
}

// The timer belongs to the call, so it must not keep it.
Timer ServerCall::After(const CallPtr& call, double seconds, std::function<void(const CallPtr&)> step) {
	return platform.loop.After(seconds, [weak = std::weak_ptr(call), step = std::move(step)] {
		if (const CallPtr call = weak.lock()) step(call);
	});
}

void ServerCall::AskAfterPause(const CallPtr& call) {
	call->timer = After(
		call, limits.pause, [this](const CallPtr& call) { Ask(RequestDialogs::Trouble::NoAnswer, call); });
}

// One question serves all: a second dialog would replace the first.
void ServerCall::Ask(RequestDialogs::Trouble trouble, const CallPtr& call) {
	// While the question is open neither a further try nor a late answer may come in.
	call->timer.Cancel();
	call->nextTry.Cancel();
	RequestQueue::Instance().Remove(call->request);
	stuck.push_back(call);
	// The open question covers this call as well; its answer goes to everything in stuck.
	if (stuck.size() > 1) return;
	const int number = ++question;
	dialogs.AskRetry(
		trouble, [this, number] { AnswerQuestion(number, true); },
		Assured([this, number] { AnswerQuestion(number, false); }));
}

void ServerCall::AnswerQuestion(int number, bool retry) {
	if (number != question) return;
	// Makes the number stale. After a retry the dialog drops the other callback unused, and
	// Assured then still delivers it as a no, which must not count.
	++question;
	// Send may find the network gone and put a call back into stuck under a new question, so the
	// loop runs over a list of its own.
	for (const CallPtr& call : std::exchange(stuck, {})) {
		if (!retry) {
			End(call, ResultCode::GaveUp);
			continue;
		}
		if (call->request->IsModeTwo()) dialogs.ShowModeTwoNotice();
		Send(call);
	}
}

// Wraps an action so that it runs once at most while this object lives: when called, or else when
// the last copy is dropped. All copies share one Guard, and exchange empties it at the first call.
Fn ServerCall::Assured(Fn action) {
	struct Guard {
		Fn action;
		Loop& loop;
		std::weak_ptr<bool> alive;
		~Guard() {
			if (!action || alive.expired()) return;
			// Posted and not run in the destructor, which may be reached while a dialog is just
			// being replaced.
			loop.Post([action = std::move(action), alive = alive] {
				if (!alive.expired()) action();
			});
		}
	};
	return [guard = std::make_shared<Guard>(std::move(action), platform.loop, alive)] {
		const Fn once = std::exchange(guard->action, {});
		if (once && !guard->alive.expired()) once();
	};
}

void ServerCall::End(const CallPtr& call, int code, const Json* answer) {
	// Whoever takes the call off the list ends it; a later End for the same call does nothing.
	if (std::erase(calls, call) == 0) return;
	// What the answer does to a battle reaches the disk together with this.
	const bool isHeard =
		code >= 0 && code != ResultCode::Unreadable && Unanswered::Changes(call->identity.path);
	if (isHeard) Unanswered::Forget(call->identity.nonce);
	if (answer && call->answered) call->answered(*answer);
	if (!answer && call->failed) call->failed(code);
	if (isHeard) KeyedStore::Flush(KeyedStore::Group::Run);
}

void ServerCall::EndSession() {
	SetLogin({}, {});
	RequestQueue::Instance().Reset();
	// Its failed callback would be posted below and lead to OnNoFates, which needs learning to be
	// set still.
	std::erase(calls, std::exchange(learning, nullptr));
	// Held and stuck calls are in calls as well, so the loop below still reaches them.
	held.clear();
	stuck.clear();
	// An answer to a question that is still open no longer counts.
	++question;
	dialogs.HideWaiting();
	for (const CallPtr& call : std::exchange(calls, {})) {
		platform.loop.Post([call] {
			if (call->failed) call->failed(ResultCode::GaveUp);
		});
	}
}

void ServerCall::ShowWaiting() { dialogs.ShowWaiting(); }

void ServerCall::HideWaiting(const URLRequest* request) {
	// A quiet request must not close a display that another one has put up, and during a battle
	// none is closed here.
	if (GameServer::Player().inBattle || (request && request->IsQuiet())) return;
	dialogs.HideWaiting();
}
