/*
 * Answers the payment operations of the game: two rounds of key exchange, then order, delivery,
 * check and price list. Answer picks the handler by operation and turns its result, or the Refusal
 * it throws, into JSON with a "ret" code. The keys are worked out from masterKey and the openid,
 * so no session is kept between requests. The base key opens the first exchange, which hands out
 * the secret key; that one opens the second, which hands out the pay key, and orders and login
 * proofs are enciphered with the pay key.
 */
#include "server/payment_service.h"

#include "platform/digest.h"
#include "platform/log.h"
#include "platform/text.h"

#include <fmt/format.h>

static constexpr int loginExpired = 1018, tryLater = 10001, refused = 1;
static constexpr int mostAtOnce = 99;

PaymentService::PaymentService(GameService& game, const Application& application)
	: game(game), settings(application), masterKey(application.Setting("game.key")),
	  products(application.ListSetting("store.products")) {}

// Only the first '=' divides a piece: "a=1=2" gives a the value "1=2". A piece without one becomes
// a name with an empty value, and of a name given twice the last value stays.
PaymentService::Fields PaymentService::ReadForm(std::string_view body) {
	Fields fields;
	for (const std::string& piece : Split(body, '&')) {
		const std::size_t end = std::min(piece.find('='), piece.size());
		fields[piece.substr(0, end)] = piece.substr(std::min(end + 1, piece.size()));
	}
	return fields;
}

static std::string Get(const PaymentService::Fields& fields, std::string_view name) {
	const auto found = fields.find(name);
	return found == fields.end() ? "" : found->second;
}

// The enciphered part of a request.
static PaymentService::Fields ReadMessage(const PaymentService::Fields& fields, std::string_view key) {
	std::size_t length = 0;
	ParseNumber(Get(fields, "msg_len"), length);
	const auto message = pay::DecipherMessage(Get(fields, "encrypt_msg"), length, key);
	// A message that can't be deciphered becomes an empty form, so callers see it only as missing
	// fields.
	return PaymentService::ReadForm(message.value_or(""));
}

std::string PaymentService::Answer(std::string_view operation, const Fields& fields) {
	Json answer;
	try {
		if (operation == "mobile_get_key")
			answer = ExchangeKey(fields);
		else if (operation == "iap_proc")
			answer = Get(fields, "cmd") == "order" ? TakeOrder(fields) : Deliver(fields);
		else if (operation == "iap_reprovide")
			answer = Check(fields);
		else if (operation == "mobile_mp_info")
			answer = Offers();
		else
			throw Refusal{refused, "unknown operation"};
		// Refusals leave a handler by throwing, so whatever returns has succeeded.
		answer["ret"] = 0;
	} catch (const Refusal& refusal) {
		answer = {{"ret", refusal.code}, {"msg", refusal.reason}};
	} catch (...) {
		LogException(operation);
		answer = {{"ret", tryLater}, {"msg", "the server failed"}};
	}
	return WriteJson(answer);
}

// Keys belong to the account, so that they outlive the server.

std::string PaymentService::SecretKey(std::string_view openid) const {
	// The word before the openid makes this key differ from the pay key of the same account.
	// Another text or master key would change the keys of all accounts.
	return HmacSha256(masterKey, fmt::format("secret {}", openid)).substr(0, 16);
}

std::string PaymentService::PayKey(std::string_view openid) const {
	return HmacSha256(masterKey, fmt::format("pay {}", openid)).substr(0, 16);
}

Json PaymentService::ExchangeKey(const Fields& fields) const {
	const std::string openid = Get(fields, "openid");
	const bool isSecret = Get(fields, "type") == "secret";
	const std::string key = isSecret ? settings.appBaseKey : SecretKey(openid);
	// The answer goes back under the key of the request, not under the new one that it carries.
	const Fields message = ReadMessage(fields, key);
	// The message repeats the openid and its own key. Comparing both ties the readable openid
	// outside to the enciphered one.
	if (Get(message, "openid") != openid || Get(message, "key") != key)
		throw Refusal{refused, "enciphered with another key"};
	if (!game.HasLogin(openid, Get(message, "openkey"))) throw Refusal{loginExpired, "not logged in"};

	const std::string answer = "key=" + (isSecret ? SecretKey(openid) : PayKey(openid));
	return {{"key_info", pay::EncipherMessage(answer, key)}, {"key_info_len", answer.size()}};
}

void PaymentService::CheckLogin(const Fields& fields) const {
	const std::string openid = Get(fields, "uin");
	const std::string proof = Get(ReadMessage(fields, PayKey(openid)), "skey");
	// What follows the last ';' is not part of the login: "abc;12" is looked up as "abc". Without
	// a ';' the whole proof counts.
	if (!game.HasLogin(openid, std::string_view(proof).substr(0, proof.rfind(';'))))
		throw Refusal{loginExpired, "not logged in"};
}

int PaymentService::PlayerOf(const Fields& fields) const {
	int uid = 0;
	// zoneid carries the uid of the player, who must belong to the account in uin.
	if (!ParseNumber(Get(fields, "zoneid"), uid) || !game.HasPlayer(Get(fields, "uin"), uid))
		throw Refusal{tryLater, "no such player"};
	return uid;
}

int PaymentService::DiamondsFor(std::string_view product, std::int64_t quantity) const {
	// Checked before multiplying, so a receipt can't ask for a negative or huge amount. Three of a
	// pack of 60 give 180.
	if (quantity < 1 || quantity > mostAtOnce) return 0;
	for (const Json& each : products)
		if (JsonText(each, "id") == product)
			return static_cast<int>(JsonInteger(each, "diamonds") * quantity);
	return 0;
}

// Whatever would keep the goods from being delivered shows now, before anybody pays.
Json PaymentService::TakeOrder(const Fields& fields) const {
	CheckLogin(fields);
	// Called for its refusal alone; the uid is not needed yet.
	PlayerOf(fields);
	// The product comes from the enciphered part, the quantity from the plain fields.
	const Fields message = ReadMessage(fields, PayKey(Get(fields, "uin")));
	int quantity = 0;
	ParseNumber(Get(fields, "quantity"), quantity);
	if (DiamondsFor(Get(message, "productid"), quantity) <= 0) throw Refusal{refused, "not for sale"};
	// The number is not remembered: Deliver goes by the transaction in the receipt.
	return {{"billno", RandomHex(8)}};
}

// The pretend store writes its receipts as JSON.
static Json ReadReceipt(const PaymentService::Fields& fields) {
	const auto text = FromBase64(Get(fields, "receipt"));
	const auto receipt = text ? ParseJson(AsText(*text)) : std::nullopt;
	// Text that is not Base64, not JSON or names no transaction is refused alike, so callers can
	// rely on a transaction that is not empty.
	if (!receipt || JsonText(*receipt, "transaction").empty()) throw Refusal{refused, "not a receipt"};
	return *receipt;
}

Json PaymentService::Deliver(const Fields& fields) {
	CheckLogin(fields);
	const int uid = PlayerOf(fields);
	const Json receipt = ReadReceipt(fields);
	const int diamonds = DiamondsFor(JsonText(receipt, "product"), JsonInteger(receipt, "quantity"));
	if (diamonds <= 0) throw Refusal{refused, "nothing to deliver"};
	game.DeliverDiamonds(JsonText(receipt, "transaction"), uid, diamonds);
	return Json::object();
}

Json PaymentService::Check(const Fields& fields) const {
	CheckLogin(fields);
	// Only the receipt's form is checked here; the product is not looked at and nothing is given.
	ReadReceipt(fields);
	return Json::object();
}

Json PaymentService::Offers() const {
	std::string packs;
	for (const Json& each : products)
		packs += (packs.empty() ? "" : ",") + std::to_string(JsonInteger(each, "diamonds"));
	// The list is a text and not a JSON array: packs of 60 and 300 diamonds give "[60,300]".
	return {{"rate", "1"}, {"list", "[" + packs + "]"}, {"firstsave_present_count", "0"},
		{"present_level", "[]"}, {"begin_time", ""}, {"end_time", ""}};
}
