#include "publisher/pay/wire.h"

#include "platform/digest.h"
#include "platform/json.h"
#include "platform/text.h"

#include <algorithm>
#include <climits>
#include <fmt/format.h>
#include <limits>

namespace pay {

std::string_view NameOf(RequestKey key) {
	switch (key) {
	case RequestKey::None: break;
	case RequestKey::ChangeKey: return "changekey";
	case RequestKey::Order: return "order";
	case RequestKey::Provide: return "provide";
	case RequestKey::Check: return "check";
	case RequestKey::Mp: return "mp";
	}
	return {};
}

std::string EncipherMessage(std::string message, std::string_view key) {
	message.resize((message.size() + 15) / 16 * 16, 'a');
	return Upper(ToHex(AesEncrypt(AsBytes(message), AsBytes(key)).value_or(Bytes())));
}

Text DecipherMessage(std::string_view digits, std::size_t length, std::string_view key) {
	const auto message = AesDecrypt(FromHex(digits), AsBytes(key));
	if (!message || message->empty() || !IsUtf8(AsText(*message))) return {};
	return std::string(AsText(*message).substr(0, length));
}

// Requests

static std::string Enciphered(const std::string& message, std::string_view key) {
	return fmt::format("&msg_len={}&encrypt_msg={}", message.size(), EncipherMessage(message, key));
}

// A field that is left out without a value.
static std::string Optional(std::string_view name, const Text& value) {
	return value ? fmt::format("&{}={}", name, *value) : "";
}

static std::string ReceiptDigest(const RequestInfo& info) {
	return info.receipt ? "&sig=" + Md5(*info.receipt) : "";
}

static std::string CommonPart(RequestInfo& info, std::int64_t now) {
	if (!info.from) info.from = "default";
	if (!info.varItem) info.varItem = "";
	std::string body = fmt::format("uin={}&cmd={}&appid={}&ts={}&quantity={}&uinType={}", OrNull(info.openid),
		NameOf(info.requestKey), OrNull(info.appid), now, info.quantity, OrNull(info.sessionId));
	body += Optional("pf", info.pf) + Optional("pfkey", info.pfkey);
	if (info.isDepositGameCoin) body += "&type=save";
	body += Optional("zoneid", info.zoneid) + "&from=" + *info.from + Optional("receipt", info.receipt);
	return body + "&varitem=" + *info.varItem;
}

static std::string CommonMessage(const RequestInfo& info) {
	return fmt::format("productid={}&producttype={}&payitem={}&skey={};{}", OrNull(info.productid),
			   info.productType, OrNull(info.payitem), OrNull(info.openKey), OrNull(info.sessionType)) +
		   ReceiptDigest(info) + Optional("currencyType", info.currencyType) + Optional("amt", info.amt);
}

static std::string WriteChangeKey(const RequestInfo& info, const APGlobalInfoManager& settings) {
	const bool isSecret = info.keyType == KeyType::Secret;
	const std::string key = isSecret ? settings.appBaseKey : OrNull(settings.appSecretKey);
	const std::string body = fmt::format("pf={}&pfkey={}&openid={}&type={}", OrNull(info.pf),
		OrNull(info.pfkey), OrNull(info.openid), isSecret ? "secret&vid=" + settings.appDroskVid : "crypto");
	return body + Enciphered(fmt::format("openid={}&openkey={}&session_id={}&session_type={}&key={}",
								 OrNull(info.openid), OrNull(info.openKey), OrNull(info.sessionId),
								 OrNull(info.sessionType), key),
					  key);
}

static std::string WriteCheck(
	const RequestInfo& info, const APGlobalInfoManager& settings, std::int64_t now) {
	return fmt::format("cmd={}&uin={}&appid={}&ts={}&uinType={}", NameOf(info.requestKey),
			   OrNull(info.openid), OrNull(info.appid), now, OrNull(info.sessionId)) +
		   Optional("receipt", info.receipt) +
		   Enciphered(fmt::format("skey={};{}&producttype={}", OrNull(info.openKey), OrNull(info.sessionType),
						  info.productType) +
						  ReceiptDigest(info),
			   settings.appPayKey);
}

static std::string WriteMp(const RequestInfo& info, const APGlobalInfoManager& settings) {
	return fmt::format("openid={}&openkey={}&pf={}&pfkey={}&format=json&offerid={}&zoneid={}&session_id={}"
					   "&session_type={}",
			   OrNull(info.openid), OrNull(info.openKey), OrNull(info.pf), OrNull(info.pfkey),
			   OrNull(info.appid), OrNull(info.zoneid), OrNull(info.sessionId), OrNull(info.sessionType)) +
		   Enciphered(CommonMessage(info), settings.appPayKey);
}

std::string WriteBody(RequestInfo& info, const APGlobalInfoManager& settings, std::int64_t now) {
	switch (info.requestKey) {
	case RequestKey::None: break;
	case RequestKey::ChangeKey: return WriteChangeKey(info, settings);
	case RequestKey::Check: return WriteCheck(info, settings, now);
	case RequestKey::Mp: return WriteMp(info, settings);
	case RequestKey::Order:
		return CommonPart(info, now) + "&sig=" + settings.orderSignature +
			   Enciphered(CommonMessage(info), settings.appPayKey);
	case RequestKey::Provide:
		return CommonPart(info, now) + "&billno=" + OrNull(info.billno) +
			   Enciphered(CommonMessage(info), settings.appPayKey);
	}
	return {};
}

// Answers

// A member that is a text; anything else counts as absent.
static Text Member(const Json& content, const char* name) {
	const auto member = content.find(name);
	return member != content.end() && member->is_string() ? Text(member->get<std::string>()) : Text();
}

// "[a,b]" as its pieces; none without brackets.
static std::optional<std::vector<std::string>> ReadList(const Text& text) {
	const std::size_t start = text ? text->find('[') : std::string::npos;
	const std::size_t end = text ? text->find(']') : std::string::npos;
	if (start == std::string::npos || end == std::string::npos || end < start) return {};
	if (end == start + 1) return std::vector<std::string>();
	return Split(std::string_view(*text).substr(start + 1, end - start - 1), ',');
}

static void ReadMp(const Json& content, MpInfo& mp) {
	mp.rate = Member(content, "rate");
	mp.mplist = ReadList(Member(content, "list")).value_or(std::vector<std::string>());
	mp.firstPresentCount = Member(content, "firstsave_present_count");
	if (const auto levels = ReadList(Member(content, "present_level")); levels && levels->size() % 2 == 0) {
		for (std::size_t i = 0; i < levels->size(); i += 2) {
			mp.mpValueList.push_back((*levels)[i]);
			mp.mpPresentList.push_back((*levels)[i + 1]);
		}
	}
	mp.beginTime = Member(content, "begin_time");
	mp.endTime = Member(content, "end_time");
}

static Text ReadKey(const Json& content, KeyType type, const APGlobalInfoManager& settings) {
	const Text digits = Member(content, "key_info");
	const std::int64_t length = JsonInteger(content, "key_info_len");
	const std::string key = type == KeyType::Secret ? settings.appBaseKey : OrNull(settings.appSecretKey);
	const Text message = digits && length > 0 ? DecipherMessage(*digits, std::size_t(length), key) : Text();
	if (!message) return {};

	// Some servers call it otherwise, but never without "key".
	const auto pieces = Split(*message, '&');
	auto piece = std::ranges::find_if(pieces, [](const auto& each) { return each.starts_with("key="); });
	if (piece == pieces.end())
		piece = std::ranges::find_if(pieces, [](const auto& each) { return each.find("key") != each.npos; });
	if (piece == pieces.end()) return {};
	const auto parts = Split(*piece, '=');
	return parts.size() > 1 && !parts[1].empty() ? Text(parts[1]) : Text();
}

// The server's code. None when something else stands in its place: that is no word of the server.
static std::optional<std::int64_t> ReadCode(const Json& content) {
	constexpr auto none = std::numeric_limits<std::int64_t>::min();
	const auto ret = content.find("ret");
	if (ret == content.end()) return 0;
	const std::int64_t code = ret->is_number_float() ? none : JsonInteger(content, "ret", none);
	return code == none ? std::nullopt : std::optional(code);
}

Answer ReadAnswer(Record info, int status, ByteView body, const APGlobalInfoManager& settings) {
	Answer answer{std::move(info)};
	const auto fail = [&](int code, std::string message) {
		answer.isEorror = true;
		answer.eorrorCode = code;
		answer.eorrorMessage = std::move(message);
		return answer;
	};
	if (body.empty()) return fail(-1, "服务器错误");
	const auto content = ParseJson(AsText(body));
	// Proxies tell their errors as JSON, too.
	const bool isOurs = content && content->is_object() && (status < 400 || content->contains("ret"));
	const auto code = isOurs ? ReadCode(*content) : std::nullopt;
	if (!code) return fail(0, "系统错误");
	if (*code != 0) {
		answer.isRefusal = true;
		return fail(int(std::clamp<std::int64_t>(*code, INT_MIN, INT_MAX)), JsonText(*content, "msg"));
	}

	// Goods count as delivered only when the server says so.
	if (answer.info->requestKey == RequestKey::Provide && !content->contains("ret"))
		return fail(0, "系统错误");

	switch (answer.info->requestKey) {
	case RequestKey::ChangeKey:
		answer.key = ReadKey(*content, answer.info->keyType, settings);
		if (!answer.key) return fail(-1, "服务器错误");
		break;
	case RequestKey::Order:
		answer.billno = JsonText(*content, "billno");
		if (answer.billno->empty()) return fail(-1, "服务器错误"); // nothing could be delivered for it
		break;
	case RequestKey::Mp: ReadMp(*content, answer.mp); break;
	default: break;
	}
	return answer;
}

} // namespace pay
