#pragma once

#include "game/core/service.h"
#include "game/data/result_code.h"
#include "game/net/request_dialogs.h"
#include "game/net/unanswered.h"
#include "game/net/url_request.h"
#include "platform/signal.h"

// The only way to the game server. Every request ends in exactly one of its callbacks, once, whatever
// network, server or answer do: what stays unanswered is sent again when the player wants it, or given up.
//
// What changes something and was given up is kept. The next request waits until the server has told what
// became of it and how the player stands: nothing that is shown is older than that, and nobody pays twice.
class ServerCall : public Service<ServerCall> {
public:
	using Answered = std::function<void(const Json& answer)>;
	using Failed = std::function<void(int code)>;

	ServerCall(Platform& platform, RequestDialogs& dialogs);

	struct Way {
		int waitMode = 1000;    // as in URLRequest
		bool awaited = true;    // nothing goes on without the answer: trouble is shown, whatever the mode
		bool alternate = false; // the other address, without what identifies the player
	};
	static void Send(std::string path, Params params, Answered answered, Failed failed, Way way) {
		Instance().Begin(path, std::move(params), std::move(answered), std::move(failed), way);
	}

	// Known after the account was verified; until then only the entry and account requests go out.
	void SetLogin(std::string userId, std::string token);
	int UserId() const;
	void SetServerBase(std::string address); // empty: there is no server
	std::string Key() const;                 // signs what is sent
	// Whatever is under way fails; its answers count no more.
	void EndSession();
	std::string AwaitedPath() const; // of the oldest request that the player waits for; empty: none
	// Something was given up, by this run or the last one, and the player has yet to learn what became of it.
	bool OwesNews() const;
	// Asks for that quietly, or tells it once it is known; only while the player can read it.
	void LookAfterLost(Fn told) { GoOn(std::move(told)); }
	Signal<> sessionForgotten; // by the server: he has to log in again

	void ShowWaiting();
	void HideWaiting(const URLRequest* request = nullptr);

	struct {
		int localTimeoutMs = 15000, carrierTimeoutMs = 30000;
		double pause = 10;        // seconds before the player is asked
		double nextTry = 2;       // seconds until a lost connection is tried again meanwhile
		double repetition = 1;    // seconds in which an equal request is refused
		double longestBusy = 300; // seconds
	} limits;

private:
	struct Call {
		Answered answered;
		Failed failed;
		Way way;
		UnansweredRequest identity;
		Params params;
		std::shared_ptr<URLRequest> request;
		Timer timer, nextTry;
	};
	using CallPtr = std::shared_ptr<Call>;

	void Begin(const std::string& path, Params params, Answered answered, Failed failed, Way way);
	std::string AddressOf(const std::string& path, bool alternate) const;
	void AddCommonFields(const UnansweredRequest&, Params& params) const;
	void Launch(const CallPtr& call);
	void Send(const CallPtr& call);
	void OnAnswer(const CallPtr& call);
	void OnFailure(const CallPtr& call);
	[[nodiscard]] Timer After(const CallPtr& call, double seconds, std::function<void(const CallPtr&)> step);
	void AskAfterPause(const CallPtr& call);
	void Ask(RequestDialogs::Trouble trouble, const CallPtr& call);
	void AnswerQuestion(int number, bool retry);
	Fn Assured(Fn action); // runs once: when it is called, or when its last copy is dropped
	void End(const CallPtr& call, int code, const Json* answer = nullptr);

	Platform& platform;
	RequestDialogs& dialogs;
	std::string serverBase, userId, token;

	// What was given up
	bool MustWait(const Call&) const;
	bool IsUnderWay(const UnansweredRequest&) const;
	void LearnFates(bool awaited);
	void OnFates(const std::vector<UnansweredRequest>& asked, const Json& answer);
	void OnNoFates(int code);
	void GoOn(Fn told = {}); // with it he is told although he waits for nothing

	std::vector<CallPtr> held; // until that is known
	CallPtr learning;          // asks for it

	std::string lastPath;
	Params lastParams;
	double lastTime = 0;

	std::vector<CallPtr> calls; // all that have not ended
	std::vector<CallPtr> stuck; // those that the open question is about
	int question = 0;
	const std::shared_ptr<bool> alive = std::make_shared<bool>(true);
};
