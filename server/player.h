#pragma once

#include "game/data/player_level.h"
#include "game/data/requests/gifts.h"
#include "game/data/result_code.h"
#include "server/world.h"

// A card as stored: also with what answers carry only in the card list.
struct OwnedCard : GameJSON::CardRecord {
	static void Fields(auto& c, auto& field) {
		CardRecord::Fields(c, field);
		field("boost", c.boost)("extra", c.extra);
	}
};

// A set of ids that can be stored.
struct Ids : std::set<int> {
	static void Fields(auto& ids, auto& field) {
		std::vector<int> list(ids.begin(), ids.end());
		field("ids", list);
		if constexpr (!std::is_const_v<std::remove_reference_t<decltype(ids)>>)
			ids.insert(list.begin(), list.end());
	}
};

struct Gift {
	int id = 0, from = 0, stamina = 0, end = 0;
	bool seen = false; // in his inbox
	static void Fields(auto& g, auto& field) {
		field("id", g.id)("from", g.from)("stamina", g.stamina)("end", g.end)("seen", g.seen);
	}
};

// Gifts and rewards that have not ended. The others are kept for a while: the clock may have been wrong.
template <class T> std::vector<T> Current(const std::vector<T>& given, int now) {
	std::vector<T> current;
	std::ranges::copy_if(given, std::back_inserter(current), [now](const T& one) { return now < one.end; });
	return current;
}

// A neighbour on his way: to say yes, or with a gift.
struct Visitor {
	int uid = 0, time = 0;
	bool brings = false;
	static void Fields(auto& v, auto& field) { field("uid", v.uid)("time", v.time)("brings", v.brings); }
};

// The monster that he told his friends of.
struct Find {
	int monster = 0, time = 0;
	static void Fields(auto& f, auto& field) { field("monster", f.monster)("time", f.time); }
};

// A floor that was entered and neither cleared nor lost yet.
struct Run {
	std::string label, entry;
	int floor = 0, helper = 0;
	int stamina = 0; // paid for it
	int bonus = 0;   // percent more coins
	bool helperIsFriend = false;
	std::vector<GameJSON::WaveRecord> waves; // with the drops as they were thrown

	static void Fields(auto& r, auto& field) {
		field("label", r.label)("entry", r.entry)("floor", r.floor)("helper", r.helper)("stamina", r.stamina)(
			"bonus", r.bonus)("friend", r.helperIsFriend)("waves", r.waves);
	}
};

// Thrown by a request that the rules do not allow: nothing of it counts.
struct Refusal {
	int code = 0;
	std::string reason;
};

// All that the server keeps of one player.
class Player {
public:
	static constexpr int teamCount = PlayerLevel::mostTeams, teamSize = 5;
	static constexpr int secondsPerStamina = 300;

	int uid = 0;
	std::string name;
	int starter = 1;
	int exp = 0, coins = 5000, diamonds = 30, friendPoints = 1000;
	int box = 50, friendPlaces = 0; // places beyond those of his level
	// What he was told last, and pays: as UserRecord::boost, and floors at half stamina.
	int boost = 0;
	bool halfStamina = false;
	std::vector<GameJSON::DrawOffer> offers;
	GameJSON::StageBonus stageBonus;
	int boostEnd = 0;                 // of his own
	int stamina = 0, staminaTime = 0; // when the last point came
	int nextCard = 1, nextGift = 1;
	std::vector<OwnedCard> cards;
	std::vector<std::vector<int>> decks{teamCount, std::vector<int>(teamSize)};
	int team = 0;
	Ids clearedFloors, seenMonsters, ownedMonsters;
	Ids friends, requests; // uids; requests wait for his answer
	std::vector<Gift> gifts;
	std::vector<Visitor> visitors;
	Ids cheered; // friends who got a gift from him today
	Find find;
	int giftsTaken = 0; // today
	int giftsDay = 0;   // which day that is, counted from 1970
	int since = 0;      // when he was first seen
	std::vector<GameJSON::RewardRecord> rewards;
	int wish = 0; // what he wants every day besides: 1 coins, 2 friend points, 3 stamina
	int nextReward = 1;
	Ids fetchedEvents; // whose reward he has
	Ids honoured;      // stages that he was rewarded for
	// What he has not looked at yet.
	Ids newFriends, newRequests;
	bool newGifts = false;
	std::vector<std::string> readPages; // of the news, by title
	int unreadNews = 0;
	std::vector<std::string> toldNotices; // urgent ones since his login, by title
	Ids seenEvents;                       // zones that run
	Ids calendar;                         // days on which he came, counted from 1970
	int calendarTold = 0;                 // the last day on which he saw it
	std::vector<std::string> codes;       // that he has used
	std::optional<Run> run;
	std::string lastEntry;                   // of the run before
	int friendOffered = 0, friendBefore = 0; // as a helper now, and before the last victory

	bool hasLearned = false; // needs no more lessons

	static void Fields(auto& p, auto& field) {
		field("uid", p.uid)("name", p.name)("starter", p.starter)("exp", p.exp)("coins", p.coins)("diamonds",
			p.diamonds)("friend_points", p.friendPoints)("box", p.box)("boost", p.boost)("stamina",
			p.stamina)("stamina_time", p.staminaTime)("next_card", p.nextCard)("next_gift", p.nextGift)(
			"cards", p.cards)("decks", p.decks)("team", p.team)("cleared_floors", p.clearedFloors)(
			"seen_monsters", p.seenMonsters)("owned_monsters", p.ownedMonsters)("friends", p.friends)(
			"requests", p.requests)("gifts", p.gifts)("visitors", p.visitors)("cheered", p.cheered)(
			"find", p.find)("gifts_taken", p.giftsTaken)("since", p.since)("rewards", p.rewards)(
			"wish", p.wish)("next_reward", p.nextReward)("fetched_events", p.fetchedEvents)(
			"honoured", p.honoured)("new_friends", p.newFriends)("new_requests", p.newRequests)(
			"new_gifts", p.newGifts)("run", p.run)("last_entry", p.lastEntry)("read_pages", p.readPages)(
			"seen_events", p.seenEvents)("calendar", p.calendar)("calendar_told", p.calendarTold)(
			"codes", p.codes)("friend_places", p.friendPlaces)("half_stamina", p.halfStamina)(
			"offers", p.offers)("stage_bonus", p.stageBonus)("boost_end", p.boostEnd);
		field("has_learned", p.hasLearned)("told_notices", p.toldNotices)("gifts_day", p.giftsDay)(
			"friend_offered", p.friendOffered)("friend_before", p.friendBefore);
	}

	// Five monsters, the first of the chosen element, in his first team.
	void Begin(const GameWorld&, int now);

	// As if he had played for months: cards of every kind, most floors cleared, friends, requests, gifts.
	void Prosper(const GameWorld&, int now, int cardCount);

	int Level() const;
	int StaminaMax() const { return PlayerLevel{Level()}.Stamina(); }
	int CostLimit() const { return PlayerLevel{Level()}.TeamCost(); }
	int FriendLimit() const { return PlayerLevel{Level()}.Friends() + friendPlaces; }
	int OpenTeams() const { return PlayerLevel{Level()}.Teams(); }

	Run EndRun(); // the one that is open

	// Adds the points that came since the last time.
	void RegainStamina(int now);
	void SpendStamina(int amount, int now);
	void FillStamina();
	// A new level fills the stamina.
	void GainExp(int amount);

	OwnedCard& AddCard(int monster, int now);
	OwnedCard* FindCard(int uid);
	const OwnedCard* Leader() const; // of the team in use
	bool IsInTeam(int uid) const;
	// Refuses five cards that can't fight together: they need a leader, each is his and there once, and they
	// keep to his cost limit. Returns what they cost.
	int CheckTeam(const GameWorld&, const std::vector<int>& uids, int refusal);
	// Gives the cards away; refuses those that he lacks, names twice or has in a team.
	std::vector<OwnedCard> TakeCards(const std::vector<int>& uids);

	void GainCoins(int amount);
	void PayCoins(int amount);
	void GainDiamonds(int amount);
	void PayDiamonds(int amount);

	GameJSON::UserRecord Record(const GameWorld&, int now) const;
	std::vector<std::string> CardLines() const;
	GameJSON::World Sees(const GameWorld&) const;
};
