#pragma once

#include "publisher/pay/wire.h"
#include "server/game_service.h"

// The payment server without its wire. It takes the receipts of the pretend store and gives the diamonds to
// the player's account.
class PaymentService {
public:
	PaymentService(GameService& game, const Application& application);

	using Fields = std::map<std::string, std::string, std::less<>>;
	static Fields ReadForm(std::string_view body); // values as they are, without escapes
	std::string Answer(std::string_view operation, const Fields&);

private:
	Json ExchangeKey(const Fields&) const;
	Json TakeOrder(const Fields&) const;
	Json Deliver(const Fields&);
	Json Check(const Fields&) const;
	Json Offers() const;

	std::string SecretKey(std::string_view openid) const;
	std::string PayKey(std::string_view openid) const;
	void CheckLogin(const Fields&) const; // refuses who can't prove that he is the player
	int PlayerOf(const Fields&) const;
	int DiamondsFor(std::string_view product, std::int64_t quantity) const; // 0: not for sale

	GameService& game;
	const pay::APGlobalInfoManager settings;
	const std::string masterKey;
	const Json products;
};
