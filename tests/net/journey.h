#pragma once

#include "server/game_service.h"
#include "tests/battle/average_player.h"
#include "tests/temporary_folder.h"

#include "platform/fake.h"

// How a floor went for somebody who came there for the first time.
struct FloorReport {
	const master::Floor* floor = nullptr;
	int day = 0, playerLevel = 0, cardLevel = 0; // when he came
	int tries = 0;                               // until he won; 0: he gave up
	int battles = 0, victories = 0;              // of those that were played to see how hard it is
	int alone = 0;                               // and of as many that he fought with care and without help
	float turns = 0, lowest = 0; // of a victory: its turns, the least share of hit points that was left
	float blow = 0;              // the most that one turn took or one strike would take
	int coins = 0, diamonds = 0;
};

// An average player on a server of his own. He plays the whole world with what he wins on the way: powers his
// monsters up, lets them evolve, draws new ones, takes friends along, and chooses another team for a floor
// that has beaten him.
class Traveller {
public:
	explicit Traveller(int seed, int daysLater = 0); // the fair depends on the day of the week

	// Tries a floor until he wins, ten times at most, and fights there some more times to see how hard it is.
	FloorReport Visit(const master::Floor&, int battles);
	std::vector<master::Floor> OpenFloors() const;
	// Events end.
	bool IsOpenForLong(const master::Floor&) const;
	void WaitADay();

	const GameWorld& World() const { return service.world; }

private:
	using Team = std::vector<int>; // cards' uids, the leader first

	template <class Request> typename Request::Answer Ask(const Request&);
	template <class Request> void Agree(const Request&);
	void Learn(const GameJSON::BaseJson&);
	void Sleep(int stamina); // until he has so much

	const GameJSON::CardRecord& CardOf(int uid) const;
	const master::Monster& MonsterOf(const GameJSON::CardRecord& card) const {
		return World().monsters.at(card.monster);
	}
	int AttackOf(const GameJSON::CardRecord&) const;
	int CostOf(const Team&) const;
	std::vector<Team> FindTeams(int costLimit) const;
	Team ChooseTeam(const master::Floor&, const BattleSetup&);
	BattleSetup Prepare(
		const master::Floor&, const Team&, const std::optional<GameJSON::FriendRecord>& helper) const;
	std::optional<GameJSON::FriendRecord> FindHelper(const master::Floor&);
	float Rate(const BattleSetup&) const;

	void Grow();
	std::set<int> Treasures() const;
	std::vector<int> Reserves(const std::set<int>& kept) const;
	void PowerUp();
	void ChangeTeam();

	// His cards of which another needs one each to evolve, and the kinds that he lacks.
	struct Materials {
		std::vector<int> owned, missing;
	};
	Materials GatherMaterials(const GameJSON::CardRecord& base) const;
	std::vector<int> Wanted() const;
	int FindHome(const std::vector<int>& monsters) const;
	void Evolve();
	void Draw();
	void MakeRoom();
	void Farm();
	bool Play(const master::Floor&, const Team&, const std::optional<GameJSON::FriendRecord>& helper,
		const FightResult&);

	TemporaryFolder folder;
	FakeClock clock;
	GameService service;
	std::string uid, token;
	int growths = 0;

	GameJSON::UserRecord user;
	std::vector<GameJSON::CardRecord> cards, lent; // his own, and what floors lend
	std::set<int> cleared;
	std::map<int, int> earned; // coins, by floor, the last time
	Team team, fighting;       // the usual one, and the one for the floor at hand
	double born = 0;
	mutable Random random;
};
