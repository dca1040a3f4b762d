#pragma once

#include <string>

// A pack of diamonds that the store sells.
struct DiamondPack {
	std::string id;
	int diamonds = 0, extra = 0; // of which so many are a present
	std::string price, currency; // "0.99", "EUR"
	bool isPretend = false;      // bought without real money
};

struct PurchaseOrder {
	std::string product; // id of the pack
	std::string player;  // uid of the one who gets the diamonds
	int quantity = 1;
};

enum class PurchaseFailure {
	Failed = -1,
	Cancelled = -2,
	NoNetwork = -3,
	DeliveryFollows = -5, // paid for; the diamonds come by themselves as soon as the server takes them
	Refused = -6,         // paid for, but the server won't ever deliver it; it stays on record
};
