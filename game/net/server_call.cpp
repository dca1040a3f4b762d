#include "game/net/server_call.h"

#include "game/bridge/system_information.h"
#include "game/core/watchdog.h"
#include "game/data/requests/account.h"
#include "game/data/requests/floors.h"
#include "game/data/requests/friends.h"
#include "game/data/requests/gifts.h"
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

void ServerCall::SetServerBase(std::string address) {
	if (!address.empty() && !address.ends_with('/')) address += '/';
	serverBase = std::move(address);
}

std::string ServerCall::Key() const { return platform.application.Setting("game.key", signing::defaultKey); }

// Requests that the server grants only once: most cost something, and a second wish for the others would be
// refused although the first was fulfilled. To enter and to clear a floor have numbers of their own.
static bool CountsOnce(std::string_view path) {
	static constexpr std::string_view paths[] = {request::FloorRetry::endPoint.path,
		request::SubmitCode::endPoint.path, request::SocialSend::endPoint.path,
		request::FriendAccept::endPoint.path, "card/", "box/", "stamina/", "draw/", "reward/"};
	return std::ranges::any_of(paths, [&](std::string_view start) { return path.starts_with(start); });
}

static bool IsEntry(std::string_view path) { return path == request::ConfigEntry::endPoint.path; }

std::string ServerCall::AddressOf(const std::string& path, bool alternate) const {
	std::string base = serverBase;
	if (IsEntry(path)) {
		if (const std::string own = Native::SystemInformation::GetAppConfigURL(); !own.empty()) base = own;
	}
	if (const std::size_t at = base.rfind("/game/"); alternate && at != std::string::npos) {
		base.replace(at, 6, "/alt/");
	}
	return base + path;
}

void ServerCall::AddCommonFields(const Identity& identity, Params& params) const {
	const std::string& path = identity.path;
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
	add("device", Native::SystemInformation::GetModel());
	add("time", std::to_string(static_cast<int>(platform.clock.Now())));
	add("gen", std::to_string(Native::SystemInformation::GetDeviceNumber()));
	add("nonce", identity.nonce);
	add("facts", Native::SystemInformation::GetDeviceInfo());
	if (path == request::NewLogin::endPoint.path && GameServer::TutorialActive()) add("guide", "1");
}

// Of what the player asks for. How the publisher knows him may change with each login.
static std::string DigestOf(const Params& params) {
	static const Params publisher = ToParams(request::Credentials());
	std::string text;
	for (const auto& [name, value] : params) {
		if (std::ranges::find(publisher, name, &Params::value_type::first) == publisher.end())
			text += name + '=' + value + '\n';
	}
	return Sha256(AsBytes(text));
}

std::string ServerCall::NonceFor(const Identity& wanted) const {
	if (const auto kept = ParseJson(KeyedStore::Read(KeyedStore::unanswered).value_or(""))) {
		const auto known = FromJson<Identity>(*kept);
		// To go on in a battle can't be a new wish: it names the battle.
		const bool isRecent = std::abs(wanted.time - known.time) < limits.memory ||
							  wanted.path == request::FloorRetry::endPoint.path;
		if (isRecent && known.path == wanted.path && known.digest == wanted.digest) return known.nonce;
	}
	return RandomHex(8);
}

void ServerCall::Remember(const Identity& identity) {
	KeyedStore::Put(KeyedStore::unanswered, WriteJson(ToJson(identity)));
	KeyedStore::Flush(KeyedStore::Group::Run);
}

void ServerCall::Begin(const std::string& path, Params params, Answered answered, Failed failed, Way way) {
	const auto call = std::make_shared<Call>(std::move(answered), std::move(failed), way);
	call->identity = {path, DigestOf(params), "", static_cast<int>(platform.clock.Now())};
	call->identity.nonce = NonceFor(call->identity);
	const auto refuse = [&](int code) {
		calls.push_back(call);
		After(call, 0, [this, code](const CallPtr& call) { End(call, code); });
	};
	if (token.empty() && !IsEntry(path) && !path.starts_with("account/"))
		return refuse(ResultCode::NotLoggedIn);

	const double now = platform.clock.Steady();
	if (path == lastPath && params == lastParams && now - lastTime < limits.repetition) {
		Watchdog::Log("refused the same request twice within a moment: " + path);
		return refuse(ResultCode::Repeated);
	}
	lastPath = path;
	lastParams = params;
	lastTime = now;

	const bool identified = !way.alternate && !IsEntry(path);
	if (identified) AddCommonFields(call->identity, params);
	Params query, form;
	for (auto& param : params) (signing::IsFormName(param.first) ? form : query).push_back(std::move(param));
	if (identified) {
		query.emplace_back("sig", signing::Sign(path, query, Key()));
	}

	// The call holds its request; the request must not hold the call.
	const std::weak_ptr<Call> weak = call;
	const auto then = [this, weak](void (ServerCall::*step)(const CallPtr&)) {
		return [this, weak, step](URLRequest&) {
			if (const auto call = weak.lock()) (this->*step)(call);
		};
	};
	call->request = std::make_shared<URLRequest>(AddressOf(path, way.alternate), then(&ServerCall::OnAnswer),
		then(&ServerCall::OnFailure), [this] { ShowWaiting(); });
	call->request->SetPostData(std::move(query), std::move(form));
	if (CountsOnce(call->identity.path) && way.awaited) Remember(call->identity);
	if (way.waitMode != request::Background) calls.push_back(call);
	Send(call);
}

void ServerCall::Send(const CallPtr& call) {
	const std::string_view host = HostOf(call->request->baseUrl);
	if (!platform.network.Reachable(host)) {
		if (call->way.awaited) return Ask(RequestDialogs::Trouble::NoNetwork, call);
		After(call, 0, [this](const CallPtr& call) { End(call, ResultCode::NoNetwork); });
		return;
	}
	const bool isHere = host == "127.0.0.1" || host == "localhost";
	const bool carrier = !isHere && platform.network.Kind() == NetworkKind::Cellular;
	const int waitMode = carrier && call->way.waitMode == 1000 ? 0 : call->way.waitMode;
	call->request->Send(waitMode, carrier ? limits.carrierTimeoutMs : limits.localTimeoutMs);
}

void ServerCall::OnAnswer(const CallPtr& call) {
	if (std::ranges::find(calls, call) == calls.end()) return;
	HideWaiting(call->request.get());

	const auto answer = ParseJson(call->request->text);
	int code = ResultCode::Unreadable;
	if (answer && answer->is_object()) code = static_cast<int>(JsonInteger(*answer, "code", code));
	if (code != ResultCode::Unreadable) GameServer::ReadCommonPart(*answer, code);
	Watchdog::Log(fmt::format("code {} {}", code, answer ? JsonText(*answer, "error") : ""));

	switch (code) {
	case ResultCode::Success: return End(call, code, &*answer);
	case ResultCode::Refused:
	case ResultCode::None:
	case ResultCode::Gone:
	case ResultCode::StartOver: return End(call, code);
	}
	if (!call->way.awaited) return End(call, code);

	switch (code) {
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
	// The player hasn't seen anything of a quiet request yet: no further pause.
	if (call->request->IsQuiet()) return Ask(RequestDialogs::Trouble::NoAnswer, call);
	if (call->request->IsModeZeroOrThree()) ShowWaiting();
	AskAfterPause(call);
}

// The timer belongs to the call, so it must not keep it.
void ServerCall::After(const CallPtr& call, double seconds, std::function<void(const CallPtr&)> step) {
	call->timer = platform.loop.After(seconds, [weak = std::weak_ptr(call), step = std::move(step)] {
		if (const CallPtr call = weak.lock()) step(call);
	});
}

void ServerCall::AskAfterPause(const CallPtr& call) {
	After(call, limits.pause, [this](const CallPtr& call) { Ask(RequestDialogs::Trouble::NoAnswer, call); });
}

// One question serves all: a second dialog would replace the first.
void ServerCall::Ask(RequestDialogs::Trouble trouble, const CallPtr& call) {
	stuck.push_back(call);
	if (stuck.size() > 1) return;
	const int number = ++question;
	dialogs.AskRetry(
		trouble, [this, number] { AnswerQuestion(number, true); },
		Assured([this, number] { AnswerQuestion(number, false); }));
}

void ServerCall::AnswerQuestion(int number, bool retry) {
	if (number != question) return;
	++question;
	for (const CallPtr& call : std::exchange(stuck, {})) {
		if (!retry) {
			End(call, ResultCode::GaveUp);
			continue;
		}
		if (call->request->IsModeTwo()) dialogs.ShowModeTwoNotice();
		Send(call);
	}
}

Fn ServerCall::Assured(Fn action) {
	struct Guard {
		Fn action;
		Loop& loop;
		std::weak_ptr<bool> alive;
		~Guard() {
			if (!action || alive.expired()) return;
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
	if (std::erase(calls, call) == 0) return;
	// What the answer does to a battle reaches the disk together with this.
	const bool isHeard = code >= 0 && CountsOnce(call->identity.path) && call->way.awaited;
	if (isHeard) KeyedStore::Put(KeyedStore::unanswered, "");
	if (answer && call->answered) call->answered(*answer);
	if (!answer && call->failed) call->failed(code);
	if (isHeard) KeyedStore::Flush(KeyedStore::Group::Run);
}

void ServerCall::EndSession() {
	SetLogin({}, {});
	stuck.clear();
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
	if (GameServer::Player().inBattle || (request && request->IsQuiet())) return;
	dialogs.HideWaiting();
}
