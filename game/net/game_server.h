#pragma once

#include "game/core/service.h"
#include "game/core/watchdog.h"
#include "game/data/requests.h"
#include "game/net/player_state.h"
#include "game/net/server_call.h"

struct PaymentInfo;

// What the game asks its server, and what it learns there. Every request ends in exactly one of its
// callbacks, once: `done` after the player's state was updated, `failed` after the player has closed the
// dialog that told him, if there was one.
class GameServer : public Service<GameServer> {
public:
	using Done = std::function<void()>;
	using Failed = std::function<void(int code)>;
	using Text = std::function<void(std::string)>;

	explicit GameServer(Platform& platform) : platform(platform) {}

	static PlayerState& Player() { return *Instance().player; }
	static GameCatalogue& Catalogue() { return *Instance().catalogue; }
	static int UserId() { return ServerCall::Instance().UserId(); } // 1: an account without a player

	// Player data changed: the header listens.
	Signal<> refreshNotice;
	static void RaiseRefreshNotice() { Instance().refreshNotice.Raise(); }

	// A new session on the same device; and a full wipe, after which the game starts over.
	static void Reset();
	static void ResetAllData();
	Signal<> allDataReset;

	// An entered floor is unfinished; a cleared one is not acknowledged yet. Never both.
	static bool BattlePending();
	static void SetBattlePending(bool on);
	static bool ClearPending();
	static void SetClearPending(bool on);

	static bool TutorialActive();
	static bool IsGateOpen(); // the gated notices may be shown

	// Logs, and calls what is set.
	template <class... Args>
	static void InvokeCallback(
		const std::function<void(Args...)>& callback, std::type_identity_t<Args>... args) {
		if (!callback) return;
		Watchdog::Log("callback");
		callback(std::move(args)...);
	}
	static void ShowWaiting() { ServerCall::Instance().ShowWaiting(); }
	static void HideWaiting() { ServerCall::Instance().HideWaiting(); }

	// Start and account
	static void RequestEntry(Done done, Failed failed);  // addresses and settings; before anything else
	static void ReplayCachedAnswers();                   // the last run's state, until the server answers
	static void VerifyAccount(Done done, Failed failed); // with the remembered login; 7: wrong secret
	static void VerifyAccountQuiet(Done done, Failed failed);
	static void RegisterAccount(request::AccountRecord account, Done done, Failed failed);
	static void SubmitAccountKind(std::string name, int starter, Done done, Failed failed);
	static void VerifyBinding(Text done, Failed failed); // 12: none
	static void BindAccount(std::string account, std::string secret, Done done, Failed failed);
	static void NewLogin(Done done, Failed failed);
	static void Login(Done done, Failed failed);
	static void ReloginThenRefresh(Done done, Failed failed);

	// Floors
	static void GetFloorHelpers(int floor, Done done, Failed failed);
	static void EnterFloor(Done done, Failed failed); // the chosen one
	static void FloorRetry(Done done, Failed failed); // 7: not enough diamonds
	static void FloorFail(Done done, Failed failed);
	// Kept until the server has acknowledged it; 7: the server doesn't know the run.
	static void ClearFloor(Done done, Failed failed);
	static void ResumeClear(Done done, Failed failed); // the kept one, without result
	static void SendFloorNumber(int number);

	// Cards and teams
	static void SaveTeams(int team, std::vector<int> decks, Done done, Failed failed); // 25 uids
	static void MergeCards(int card, std::vector<int> materials, Done done, Failed failed);
	static void EvolveCard(int card, std::vector<int> materials, Done done, Failed failed);
	static void SellCards(std::vector<int> cards, Done done, Failed failed);

	// These cost something; 7, without asking the server, when the player has too little.
	static void BuyWithCount(int places, Done done, Failed failed); // card box
	static void RestoreStaminaWithDiamonds(Done done, Failed failed);
	enum class DrawKind { Friend, Paid };
	static void LuckyDrawA(DrawKind kind, Done done, Failed failed); // one card
	static void LuckyDrawB(DrawKind kind, int count, Done done, Failed failed);
	static bool IsBelowLimit1(int diamonds);
	static bool IsBelowLimit2(int friendPoints);

	// Friends
	static void GetFriends(Done done, Failed failed, bool quiet = false);
	static void GetFriendRequests(Done done, Failed failed);
	static void GetFriendsOf(int user, std::function<void(std::vector<RemotePlayerPtr>)> done, Failed failed);
	static void SearchUser(int user, std::function<void(RemotePlayerPtr)> done, Failed failed); // 7: none
	static void SendFriendRequest(int user, Done done, Failed failed);
	static void AcceptFriendRequest(int user, Done done, Failed failed);
	static void RemoveFriendRequest(int user, Done done, Failed failed);
	static void AcceptAllFriendRequests(Done done, Failed failed);
	static void RemoveAllFriendRequests(Done done, Failed failed);
	static void RemoveFriend(int user, Done done, Failed failed);

	// Ranking, gifts and rewards
	using Lines = std::function<void(const GameJSON::LinesData&)>;
	using Ids = std::function<void(std::vector<std::string>)>;
	using Rewards = std::function<void(std::vector<GameJSON::RewardRecord>)>;
	static void GetRankingList(Lines done, Failed failed);
	static void GetInboxList(Lines done, Failed failed);
	static void ClaimStamina(const std::vector<std::string>& ids, Ids done, Failed failed);
	static void SendStamina(int user, Ids done, Failed failed);
	static void GetRewardList(int a, int b, int c, Done done, Failed failed);
	static void GetRewardListPage(int page, Rewards done, Failed failed);
	static void RewardListPaid(int id, Done done, Failed failed); // claims it

	// Notices and texts
	using Message = std::function<void(const GameJSON::MessageData&)>;
	using Notice = std::function<void(std::optional<GameJSON::Notice>)>;
	static void GetEmergencyNotice(
		Notice done, Failed failed); // none when there is nothing to say, or no longer
	static void RequestServerMessage(int mode, Message done, Failed failed);
	static void SendChat(int user, std::string text, Text done, Failed failed);
	static void SubmitCode(std::string code, Text done, Failed failed);
	static void SendTextRequest(std::string text, Text done, Failed failed);
	static void RegisterPushToken(std::string token, bool alert, bool badge, bool sound);
	static void ReportClientError(std::string a, std::string b, std::string c, std::string d);
	static void SendCardMessage(Done done, int a, int b); // only with the player's consent; else done at once
	// What the server need only acknowledge.
	static void SendOther(
		const std::string& name, const std::vector<std::string>& values, Done done, Failed failed);
	static std::optional<std::string> LoadTextResource(const std::string& name);

	// Lists of PlayerState. A list is sorted anew only for another order, or when forced.
	static void SortCards(int key, int direction, bool force = false);
	static void SortCatalogueCards(int key, bool force = false);
	static void SortOtherList(int key); // helpers
	static void ResetSortMemo();
	// Bits 0 to 4 choose elements, 5 to 13 racial types; none of a kind chooses all.
	static std::vector<RemotePlayerPtr> FilterHelpers(int mask);
	static std::vector<RemotePlayerPtr> FilterFriends(int mask);
	static std::vector<CardPtr> FilterKinds(int mask);

	// For the request layer: clock, and what a refusal tells of the player.
	static void ReadCommonPart(const Json& answer, int code);
	// Changes the player as the answer says, and keeps that for the next start.
	static void ApplyUserRecord(const GameJSON::BaseJson& answer);

private:
	static void SendLogin(Done done, Failed failed, int tries);
	static void ApplyLogin(const GameJSON::NewLogin& answer);
	static void ApplyLoginData(const GameJSON::LoginData& data);
	static void ChangePlayer(const GameJSON::BaseJson& answer);
	static void Draw(request::LuckyDraw draw, Done done, Failed failed);
	static void SendClear(std::function<void(const GameJSON::FloorClear&)> cleared, Failed failed);
	// With the publisher's token; without one when there is none to be had.
	static void WithPayment(std::function<void(request::Payment)> then);
	void StartGate(int seconds);

	struct SortMemo {
		int cards = 99, kinds = 99, others = 99, direction = 0;
	};

	Platform& platform;
	std::unique_ptr<PlayerState> player = std::make_unique<PlayerState>();
	std::unique_ptr<GameCatalogue> catalogue = std::make_unique<GameCatalogue>();
	SortMemo sorted;
	Timer gate, loginAgain;
	bool gateOpen = false;
};
