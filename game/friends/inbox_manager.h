#pragma once

#include "game/core/event_hub.h"
#include "game/core/manager_root.h"
#include "game/net/gifts.h"

// A gift in the inbox.
struct KZInboxRecord {
	int senderId = 0;
	std::string senderName;
	int number1 = 0, number2 = 0; // his leader; his level
	int number3 = 0, number4 = 0, number5 = 0;
	int giftAmount = 0; // stamina
	int expireTime = 0;
	std::string message;
	int id = 0;
	bool isOld = false, isMarked = false, flag = false;
	bool isReceived = false; // taken since the list was opened

	static constexpr int leastColumns = 11;
	static void Columns(auto& r, auto& column) {
		column(r.senderId)(r.senderName)(r.number1)(r.number2)(r.number3)(r.number4)(r.number5);
		column(r.giftAmount)(r.expireTime)(r.message)(r.id)(r.isOld)(r.isMarked)(r.flag);
	}

	std::string DisplayName() const;
	int SecondsLeft() const;
	bool IsExpired() const { return SecondsLeft() <= 0; }
	std::string TimeText() const; // rounded up
};

// The gifts that wait for the player, and how many he may still take today.
class InboxManager : public Manager<InboxManager> {
public:
	InboxManager();
	static void RequestList(GameServer::Done, GameServer::Failed);
	static void RequestQuietly(GameServer::Done); // he hasn't asked for it, and reads of no trouble
	bool IsKnown() const { return owner != 0 && owner == GameServer::UserId(); } // else nobody has asked yet
	void SetLines(const GameJSON::LinesData&);

	std::vector<KZInboxRecord> records; // in the server's order
	KZInboxRecord* FindById(int id);
	int newCount = 0;    // that he has not seen before
	int unreadCount = 0; // that may still be taken today
	int cheerCount = 0;  // that he may still send today

	// Takes these gifts. They count at once; those that the server didn't give come back.
	void Receive(const std::vector<int>& ids, Fn changed);
	int CountWaiting() const; // of those that he has seen
	// As many as there is room for in the player's stamina; the last may go over it.
	std::vector<int> ChooseAll() const;

private:
	static GameServer::Lines Storing(GameServer::Done);
	void Settle(const std::vector<int>& asked, const std::vector<std::string>& received);

	int owner = 0; // whose gifts these are; 0: not known
	const Connection loggedIn;
};
