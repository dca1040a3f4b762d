#pragma once

#include "game/data/requests.h"
#include "game/data/requests/lists.h"
#include "game/data/requests/options.h"
#include "platform/clock.h"
#include "platform/database.h"
#include "server/news.h"
#include "server/player.h"
#include "server/turns.h"

#include <functional>

using Parameters = std::map<std::string, std::string>;

inline constexpr GameJSON::Prices prices; // as every login tells them

// The game server without its wire: takes a request's path and parameters, gives the answer as JSON.
class GameService {
public:
	struct Settings {
		std::filesystem::path data;  // folder of the database
		std::filesystem::path world; // folder of the authored tables
		bool newPlayers = false;     // unknown accounts begin with the tutorial
		int richCards = 0;           // above 0: new players have come far and own so many cards
		unsigned seed = std::random_device{}();
	};
	GameService(const Settings&, const Clock&);

	// May be called from any thread. Each request happens whole or not at all, and a repeated one gets the
	// answer that it got before.
	std::string Answer(std::string_view path, const Parameters&);

	// For the payment server, which knows an account by its name without the kind of its login. A purchase is
	// delivered once, however often it is tried; throws when it can't be.
	bool HasLogin(
		const std::string& account, std::string_view proof); // its secret, or the token of a session
	bool HasPlayer(const std::string& account, int uid);
	void DeliverDiamonds(const std::string& purchase, int uid, int diamonds);

	Player FindPlayer(int uid);                                           // an empty one if he isn't known
	std::vector<std::string> PublisherAccounts(const std::string& login); // "ZQ"

	std::string address; // of this server, such as "http://127.0.0.1:8620"
	const GameWorld world;
	const NewsDesk news;

private:
	static constexpr int nobody = 1; // uid of accounts that have no player yet
	struct Session {
		std::int64_t account = 0;
		int uid = nobody;
		bool knowsPlayer = true; // false: the client has yet to hear that there is one
		std::string login;       // the publisher's, such as "ZQ"; empty when he has none
	};
	using Handler = std::function<Json(Player&, const Parameters&)>;

	template <class Request>
	void On(typename Request::Answer (GameService::*handle)(Player&, const Request&)) {
		handlers[std::string(Request::endPoint.path)] = [this, handle](
															Player& player, const Parameters& given) {
			return ToJson((this->*handle)(player, FromParams<Request>(given)));
		};
	}
	std::string Handle(std::string_view path, const Parameters&);
	std::string HandleForPlayer(const Handler&, const Parameters&);
	Json CarryOut(const Handler&, const Parameters&);
	std::string Repeat(const std::string& answer);
	std::optional<std::string> FindAnswer(const std::string& nonce); // empty after a day
	void KeepAnswer(const std::string& nonce, const std::string& answer);
	void TellState(Player, Json& answer);
	GameJSON::UserRecord RecordOf(const Player&) const;
	std::string Finish(Json answer) const; // what every answer carries

	// Storage
	using Rows = std::vector<DbRow>;
	Rows Query(std::string_view sql, const std::vector<DbValue>& values = {}); // throws when it fails
	void Atomically(const Fn& body) { turns.Atomically(body); }
	std::optional<Session> FindSession(const Parameters&);
	std::optional<Player> LoadPlayer(int uid);
	void SavePlayer(const Player&);
	Player NewPlayer(int uid, int starter = 1) const;
	int FreeUid();

	// Accounts
	GameJSON::Entry Configuration() const;
	struct Concealed {
		std::string salt, text;
	};
	// It takes long, so others have their turn meanwhile: not within a transaction.
	Concealed ConcealSecret(const request::AccountRecord&);
	GameJSON::Verify VerifyAccount(const request::AccountRecord&, const Concealed&, bool onlyNew);
	GameJSON::Verify OpenSession(std::int64_t account, int uid);
	std::int64_t AddAccount(const std::string& login, const Concealed&, int uid, const std::string& bound);
	GameJSON::Verify CreatePlayer(Player&, const request::SubmitAccountKind&);
	GameJSON::Verify CheckAccount(Player&, const request::VerifyAccountQuiet&);
	GameJSON::Binding FindBinding(Player&, const request::VerifyBinding&);
	GameJSON::Binding Bind(Player&, const request::BindAccount&);
	GameJSON::NewLogin EnterGame(Player&, const request::NewLogin&);
	GameJSON::Login EnterGameAgain(Player&, const request::Login&);
	request::PlayerRefresh::Answer Refresh(Player&, const request::PlayerRefresh&);

	// Floors
	GameJSON::FloorHelpers FindHelpers(Player&, const request::FloorHelpers&);
	GameJSON::FloorEnter EnterFloor(Player&, const request::FloorEnter&);
	GameJSON::FloorClear ClearFloor(Player&, const request::FloorClear&);
	void PayWaves(Player&, const Run&, int finished, GameJSON::FloorClearData&);
	void OfferDraws(const Player&, GameJSON::FloorResult&);
	GameJSON::FloorRetry RetryFloor(Player&, const request::FloorRetry&);
	GameJSON::FloorFail FailFloor(Player&, const request::FloorFail&);
	std::vector<GameJSON::WaveRecord> ThrowWaves(const std::vector<WavePlan>&);
	GameJSON::DropRecord ThrowDrop(const EnemyPlan&);

	// Cards
	GameJSON::UserTeam SaveTeams(Player&, const request::TeamSave&);
	GameJSON::CardMerge MergeCards(Player&, const request::CardMerge&);
	GameJSON::CardEvolve EvolveCard(Player&, const request::CardEvolve&);
	GameJSON::CardSell SellCards(Player&, const request::CardSell&);
	GameJSON::BaseJson EnlargeBox(Player&, const request::BoxExpand&);
	GameJSON::DiamondRestoreStamina RestoreStamina(Player&, const request::StaminaRestore&);
	GameJSON::BaseJson TakeReport(Player&, const request::ClientError&);
	GameJSON::LuckyDraw Draw(Player&, const request::LuckyDraw&);
	int DrawMonster(bool paid, int element = 0);

	// Friends
	std::optional<GameJSON::FriendRecord> Describe(int uid, const Player& to);
	std::string OpenIdOf(int uid);
	std::vector<GameJSON::FriendRecord> DescribeAll(const Ids&, const Player& to);
	GameJSON::UserFriends ListFriends(Player&, const request::FriendList&);
	GameJSON::UserFriendRequests ListRequests(Player&, const request::FriendRequests&);
	GameJSON::UserFriends ListFriendsOf(Player&, const request::FriendsOf&);
	GameJSON::UserSearch FindPlayer(Player&, const request::FriendSearch&);
	GameJSON::BaseJson AskFriend(Player&, const request::FriendAdd&);
	GameJSON::BaseJson AcceptFriend(Player&, const request::FriendAccept&);
	GameJSON::BaseJson DeclineFriend(Player&, const request::FriendDecline&);
	GameJSON::BaseJson RemoveFriend(Player&, const request::FriendRemove&);
	GameJSON::UserAcceptAllFriendRequest AcceptAll(Player&, const request::FriendAcceptAll&);
	GameJSON::BaseJson DeclineAll(Player&, const request::FriendDeclineAll&);
	GameJSON::BaseJson TellFriends(Player&, const request::SendCardMessage&);
	void Befriend(Player&, int uid);
	Ids FriendsOf(const Neighbour&, const Player& to) const;
	Ids ClearedBy(const Neighbour&, const Player& to) const;

	// What happened to the player since he last asked for something.
	void CatchUp(Player&);
	void Forget(auto& given) const;
	void BeginDay(Player&);
	void Welcome(Player&, const Visitor&);
	void HonourStages(Player&);
	void Favour(Player&) const; // with what is special now
	std::vector<std::string> RankingLines(const Ids&, const Player& to);
	GameJSON::VantrelRankingListData RankFriends(Player&, const request::SocialRanking&);
	GameJSON::Ranking RankAll(Player&, const request::Ranking&);
	void KeepStanding(const Player&);
	GameJSON::VantrelInboxListData Inbox(Player&, const request::SocialInbox&);
	GameJSON::VantrelClaimStaminaData ClaimGifts(Player&, const request::SocialClaim&);
	GameJSON::VantrelSendStaminaData SendGift(Player&, const request::SocialSend&);

	// Rewards
	void AddReward(Player&, int kind, int param, std::string text);
	void Give(Player&, int kind, int param);
	int SomeMonster(int number) const;
	std::vector<int> NearestTo(const Player&, std::vector<int> uids, std::size_t count) const;
	GameJSON::TimedEvent EventFor(const Player&) const;
	GameJSON::UserRewardList ListRewards(Player&, const request::RewardList&);
	GameJSON::UserRewardList RewardPage(Player&, const request::RewardPage&);
	GameJSON::UserRewardList ClaimReward(Player&, const request::RewardClaim&);
	request::KeyedEntries::Answer ListPresents(Player&, const request::KeyedEntries&); // to choose from
	GameJSON::BaseJson ChoosePresent(Player&, const request::SendOption&);

	// News
	void ReadNews(Player&) const; // what he has not looked at yet
	GameJSON::News NewsFor(const Player&) const;
	std::optional<GameJSON::SevenDaysListData> CalendarFor(Player&) const;
	std::vector<GameJSON::NotificationRecord> Announcements(const Player&) const;
	GameJSON::DiamondPurshaceOptions ShopFor(const Player&) const;
	void BringPresent(Player&);
	int ParamOf(const NewsPresent&, int day) const;
	GameJSON::newEmergency TellEmergency(Player&, const request::EmergencyNotice&);
	GameJSON::APIResultData TellMessage(Player&, const request::ServerMessage&);
	GameJSON::Chat NoteSeen(Player&, const request::SyncValues&);
	GameJSON::Chat RedeemCode(Player&, const request::SubmitCode&);

	// Nobody to talk to
	GameJSON::Chat Chat(Player&, const request::SendChat&);

	const Settings settings;
	const Clock& clock;
	Database database;
	Turns turns{database}; // guard all below
	Dice dice;
	std::map<std::string, Handler, std::less<>> handlers;

	// Of the request at hand.
	int now = 0;
	Session session;
};
