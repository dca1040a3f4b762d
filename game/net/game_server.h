#pragma once

#include "game/core/service.h"
#include "game/data/requests.h"
#include "game/net/player_state.h"
#include "game/net/request_dialogs.h"

struct PaymentInfo;
struct Platform;

// Codes of answers, and below 0 those of requests that got none.
namespace ResultCode {
enum {
	Success = 1,
	Refused = 7, // also: not found, or not enough diamonds
	None = 12,
	StartOver = 17,
	FloorClosed = 18,
	RequirementMissing = 19,
	NotEnoughStamina = 20,
	GaveUp = -100,
	NoNetwork = -101,
	Repeated = -102,
	NotLoggedIn = -103,
};
}

// The game's way to its server, and what it learns there. Every request ends in exactly one of its two
// callbacks, once. `done` comes after the player's state has been updated; `failed` after the player has
// closed whatever dialog told him.
class GameServer : public Service<GameServer> {
public:
	using Done = std::function<void()>;
	using Failed = std::function<void(int code)>;

	GameServer(Platform& platform, RequestDialogs& dialogs);
	~GameServer();

	static PlayerState& Player();
	static GameCatalogue& Catalogue();

	// Player data changed: the header listens.
	Signal<> refreshNotice;
	static void RaiseRefreshNotice();

	// A new session; and a full wipe, after which the game starts over.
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

	// Start and account
	static void RequestEntry(Done done, Failed failed);  // addresses and settings; before anything else
	static void VerifyAccount(Done done, Failed failed); // with the remembered login; 7: wrong secret
	static void SubmitAccountKind(std::string name, int starter, Done done, Failed failed);
	static void RegisterAccount(request::AccountRecord account, Done done, Failed failed);
	static void VerifyAccountQuiet(Done done, Failed failed);
	static void VerifyBinding(std::function<void(std::string)> done, Failed failed); // 12: none
	static void BindAccount(std::string account, std::string secret, Done done, Failed failed);
	static void NewLogin(Done done, Failed failed);
	static void Login(Done done, Failed failed);
	static void Relogin(Done done, Failed failed);
	static void ReloginThenRefresh(Done done, Failed failed);

	// Floors
	static void GetFloorHelpers(int floor, Done done, Failed failed);
	static void EnterFloor(const PaymentInfo* payment, Done done, Failed failed); // the chosen floor
	static void FloorRetry(const PaymentInfo* payment, Done done, Failed failed); // 7: not enough diamonds
	static void FloorFail(Done done, Failed failed);
	// Keeps the clear until the server has acknowledged it; 7: the server doesn't know the run.
	static void ClearFloor(const PaymentInfo* payment, Done done, Failed failed);
	// Sends a kept clear again.
	static void ResumeClear(const PaymentInfo* payment, Done done, Failed failed);
	static void SendFloorNumber(int number);

	// Cards and teams
	static void SaveTeams(int team, std::vector<int> decks, Done done, Failed failed);
	static void MergeCards(int card, std::vector<int> materials, Done done, Failed failed);
	static void EvolveCard(int card, std::vector<int> materials, Done done, Failed failed);
	static void SellCards(std::vector<int> cards, Done done, Failed failed);

	// Paid with diamonds: 7, without asking the server, when there are too few.
	static void BuyWithCount(int places, const PaymentInfo* payment, Done done, Failed failed); // card box
	static void RestoreStaminaWithDiamonds(const PaymentInfo* payment, Done done, Failed failed);
	enum class DrawKind { Friend, Paid };
	static void LuckyDrawA(DrawKind kind, const PaymentInfo* payment, Done done, Failed failed); // one card
	static void LuckyDrawB(DrawKind kind, int count, const PaymentInfo* payment, Done done, Failed failed);
	static bool IsBelowLimit1(int diamonds);
	static bool IsBelowLimit2(int friendPoints);

	// Friends, rewards, notices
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

	using Lines = std::function<void(const GameJSON::LinesData&)>;
	using Ids = std::function<void(std::vector<std::string>)>;
	static void GetRankingList(Lines done, Failed failed);
	static void GetInboxList(Lines done, Failed failed);
	static void ClaimStamina(const std::vector<std::string>& ids, Ids done, Failed failed);
	static void SendStamina(int user, Ids done, Failed failed);

	static void GetRewardList(int a, int b, int c, Done done, Failed failed);
	static void GetRewardListPage(
		int page, std::function<void(std::vector<GameJSON::RewardRecord>)> done, Failed failed);
	static void ClaimReward(int id, const PaymentInfo* payment, Done done, Failed failed);

	// None when there is nothing to say, or no longer.
	static void GetEmergencyNotice(std::function<void(std::optional<GameJSON::Notice>)> done, Failed failed);
	static void RequestServerMessage(
		int mode, std::function<void(const GameJSON::MessageData&)> done, Failed failed);
	using Text = std::function<void(std::string)>;
	static void SendChat(int user, std::string text, Text done, Failed failed);
	static void SubmitCode(std::string code, Text done, Failed failed);
	static void SendTextRequest(std::string text, Text done, Failed failed);
	static void ReportClientError(std::string a, std::string b, std::string c, std::string d);
	// Only with the player's consent; else done at once.
	static void SendCardMessage(Done done, int a, int b);
	// What the server only acknowledges.
	static void SendOther(std::string_view name, std::vector<std::string> values, Done done, Failed failed);

	// Lists
	static void SortCards(int key, int direction, bool force = false);
	static void SortCatalogueCards(int key, bool force = false);
	static void SortOtherList(int key); // helpers
	static void ResetSortMemo();
	static std::vector<RemotePlayerPtr> FilterHelpers(int mask);
	static std::vector<RemotePlayerPtr> FilterFriends(int mask);
	static std::vector<CardPtr> FilterKinds(int mask);

private:
	struct Session;
	std::unique_ptr<Session> session;
};
