/*
 * Keeps paid purchases and the secret key in enciphered property list files. A purchase becomes
 * text through Fields, then Base64, then an AES block stored with its length; ToTag wraps the same
 * entry as a string for the store, and FromTag reverses it. The purchase file is one list, which
 * each change reads whole, alters and writes back whole. Refused purchases stay in that list and
 * are told apart by an extra entry, so they are no longer offered for redelivery.
 */
#include "publisher/pay/persistence.h"

#include "platform/digest.h"
#include "platform/kept_file.h"
#include "platform/log.h"
#include "platform/text.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>

namespace pay {

static constexpr const char* provideService = "provide";
static constexpr const char* keyService = "key";
static constexpr const char* toldKey = "refusal_told"; // only refused purchases have it

// The text of a purchase: all fields in this order, with their values as they are.

namespace {

// PurchaseText and ResolveByString both walk this one list, so writing and reading agree on names
// and order. Renaming or reordering a field makes purchases already on file or in a tag
// unreadable.
template <class Field> void Fields(auto& record, Field&& field) {
	field("payopenid", record.openid);
	field("appid", record.appid);
	field("realtype", record.isDepositGameCoin);
	field("productid", record.productid);
	field("product_type", record.productType);
	field("payitem", record.payitem);
	field("receipt", record.receipt);
	field("amt", record.amt);
	field("pfrom", record.pf);
	field("pfkey", record.pfkey);
	field("billno", record.billno);
	field("session_type", record.sessionType);
	field("session_id", record.sessionId);
	field("quantity", record.quantity);
	field("currencyType", record.currencyType);
	field("zoneid", record.zoneid); // the only one that may be missing
	field("wefrom", record.from);
}

constexpr std::string_view optionalField = "zoneid";

void Read(std::string_view text, Text& value) {
	// The mark for a missing value leaves the field unset, so that absent and empty text stay
	// distinct.
	if (text != "(null)") value = text;
}
void Read(std::string_view text, int& value) {
	// On text that is no number, from_chars leaves the value untouched, so the field keeps its
	// default.
	std::from_chars(text.data(), text.data() + text.size(), value);
}
void Read(std::string_view text, bool& value) {
	int number = 0;
	Read(text, number);
	value = number != 0;
}

std::string Write(const Text& value) { return OrNull(value); }
// Bools come here too and are written as 0 or 1, which the bool reader expects.
std::string Write(int value) { return std::to_string(value); }

} // namespace

std::string PurchaseText(const RequestInfo& record) {
	std::string text;
	Fields(record, [&](std::string_view name, const auto& value) {
		if (name == optionalField && !record.zoneid) return;
		text += fmt::format("{}{}={}", text.empty() ? "" : "&", name, Write(value));
	});
	return text;
}

// Walks the fields in their fixed order and cuts each value off the front of the text. Gives null
// as soon as a required field is not where it should be, so a damaged text never yields half a
// purchase.
Record ResolveByString(std::string_view text) {
	const auto record = std::make_shared<RequestInfo>();
	record->purpose = Purpose::Redelivery;
	std::vector<std::string> names;
	Fields(*record, [&](std::string_view name, auto&) { names.push_back(fmt::format("{}=", name)); });

	// A value may hold anything, even "&": it ends where the next field begins.
	bool isWhole = text.starts_with(names[0]);
	std::size_t next = 0;
	Fields(*record, [&](std::string_view name, auto& value) {
		const std::string& own = names[next++];
		if (!isWhole || !text.starts_with(own)) {
			// A missing zoneid is passed over and the text stays in place for the next field.
			// Another missing field spoils the whole.
			isWhole = isWhole && name == optionalField;
			return;
		}
		text.remove_prefix(own.size());
		std::size_t end = text.npos;
		// Looks for the next field's name: in "payopenid=a&b&appid=1" the value is "a&b". Before
		// the optional zoneid the search may go one further: if "&zoneid=" is not found,
		// currencyType ends at "&wefrom=". The last field has no successor and takes the rest.
		for (std::size_t i = next; i < names.size() && end == text.npos; ++i) {
			end = text.find('&' + names[i]);
			if (names[i] != "zoneid=") break;
		}
		Read(text.substr(0, end), value);
		// The extra 1 removes the "&", so the text begins with the next name.
		text.remove_prefix(end == text.npos ? text.size() : end + 1);
	});
	return isWhole ? record : nullptr;
}

// Files

PayIAPInfoPersistence::PayIAPInfoPersistence(std::filesystem::path folder, std::string fileKey)
	: folder(std::move(folder)), fileKey(std::move(fileKey)) {}

// For example, "provide" gives APprovideInfo.plist. Changing the pattern would lose sight of the
// files already written.
std::filesystem::path PayIAPInfoPersistence::FilePath(const char* service) const {
	return folder / fmt::format("AP{}Info.plist", service);
}

Bytes PayIAPInfoPersistence::EncryptorAES(std::string text) const {
	// Rounds up to whole blocks of 16 bytes: 20 becomes 32, and 32 stays 32. The filler cannot be
	// told from text, so callers store the true length beside the result.
	text.resize((text.size() + 15) / 16 * 16, 'a');
	return AesEncrypt(AsBytes(text), AsBytes(fileKey)).value_or(Bytes());
}

Plist PayIAPInfoPersistence::Encipher(const RequestInfo& record) const {
	const std::string text = ToBase64(AsBytes(PurchaseText(record)));
	// This is the length of the Base64 text before padding, which Decipher needs to cut the filler
	// off.
	return {Plist::Map{
		{"encrypt_msg", {EncryptorAES(text)}}, {"msg_len", {static_cast<std::int64_t>(text.size())}}}};
}

Record PayIAPInfoPersistence::Decipher(const Plist& entry) const {
	const auto* message = entry.Find<Bytes>("encrypt_msg");
	const auto* length = entry.Find<std::int64_t>("msg_len");
	const auto text = message && length ? AesDecrypt(*message, AsBytes(fileKey)) : std::nullopt;
	// The sign is checked first, as a negative length would turn into a huge one in the cast. A
	// length beyond the deciphered text marks a damaged entry.
	if (!text || *length < 0 || std::uint64_t(*length) > text->size()) return nullptr;
	const auto purchase = FromBase64(AsText(*text).substr(0, std::size_t(*length)));
	return purchase ? ResolveByString(AsText(*purchase)) : nullptr;
}

std::string PayIAPInfoPersistence::ToTag(const RequestInfo& record) const {
	return ToBase64(WritePlist(Encipher(record)));
}

Record PayIAPInfoPersistence::FromTag(std::string_view tag) const {
	const auto bytes = FromBase64(tag);
	const auto entry = bytes ? ReadPlist(*bytes) : std::nullopt;
	return entry ? Decipher(*entry) : nullptr;
}

// None stands for a missing file as well as for one that cannot be read as a list. Callers that
// must tell these apart ask whether the file exists.
std::optional<Plist::List> PayIAPInfoPersistence::Purchases() const {
	const auto bytes = ReadKeptFile(FilePath(provideService));
	auto content = bytes ? ReadPlist(*bytes) : std::nullopt;
	auto* list = content ? std::get_if<Plist::List>(&content->value) : nullptr;
	return list ? std::optional(std::move(*list)) : std::nullopt;
}

bool PayIAPInfoPersistence::Write(Plist::List purchases) const {
	return WriteKeptFile(FilePath(provideService), WritePlist({std::move(purchases)}));
}

Plist::List::iterator PayIAPInfoPersistence::Find(Plist::List& purchases, const RequestInfo& record) const {
	return std::ranges::find_if(purchases, [&](const Plist& entry) {
		// An entry that cannot be deciphered matches nothing, so it stays in the list untouched.
		const Record stored = Decipher(entry);
		return stored && stored->IsEqual(record);
	});
}

bool PayIAPInfoPersistence::SaveResoreProvideInfo(const RequestInfo& record) const {
	const auto file = FilePath(provideService);
	auto purchases = Purchases();
	std::error_code error;
	// A file that is there but unreadable is moved away before a new list is begun, as it may
	// still hold purchases. If that fails, nothing is written, and the caller leaves the payment
	// open in the store.
	if (!purchases && std::filesystem::exists(file, error) && !SetAside(file)) return false;
	if (!purchases) purchases.emplace();
	purchases->push_back(Encipher(record));
	return Write(std::move(*purchases));
}

bool PayIAPInfoPersistence::Has(const RequestInfo& record) const {
	auto purchases = Purchases();
	return purchases && Find(*purchases, record) != purchases->end();
}

std::optional<std::vector<Record>> PayIAPInfoPersistence::GetAllResoreProvideInfo(const Text& openid) const {
	const auto purchases = Purchases();
	std::error_code error;
	// None means there is no file. A file that holds nothing for this player gives an empty list
	// instead.
	if (!purchases && !std::filesystem::exists(FilePath(provideService), error)) return {};
	std::vector<Record> records;
	for (const Plist& entry : purchases.value_or(Plist::List())) {
		if (entry.Find(toldKey)) continue;
		if (const Record record = Decipher(entry); record && record->openid == openid)
			records.push_back(record);
	}
	return records;
}

bool PayIAPInfoPersistence::DeleteFinishProvide(const RequestInfo& record) const {
	auto purchases = Purchases();
	if (!purchases) return false;
	const auto found = Find(*purchases, record);
	// Not found means that it was delivered before or never got into the file; Forget relies on
	// this to report a delivery once.
	if (found == purchases->end()) return false;
	purchases->erase(found);
	Write(std::move(*purchases));
	return true;
}

bool PayIAPInfoPersistence::Refuse(const RequestInfo& record) const {
	// A purchase that only the store has kept is put on file first, so that its refusal can be
	// recorded.
	if (!Has(record) && !SaveResoreProvideInfo(record)) return false;
	// Read after the save, so that the list includes what was just added.
	auto purchases = Purchases();
	if (!purchases) return false;
	const auto found = Find(*purchases, record);
	if (found == purchases->end()) return false;
	// The key's presence marks the purchase as refused, its value whether the player was told.
	// False starts it as untold.
	std::get<Plist::Map>(found->value)[toldKey] = {false};
	return Write(std::move(*purchases));
}

std::vector<Refusal> PayIAPInfoPersistence::GetRefused(const Text& openid) const {
	std::vector<Refusal> refused;
	for (const Plist& entry : Purchases().value_or(Plist::List())) {
		// The pointer tells whether the purchase was refused, the value behind it whether that was
		// told.
		const bool* isTold = entry.Find<bool>(toldKey);
		const Record record = isTold ? Decipher(entry) : nullptr;
		if (record && record->openid == openid) refused.push_back({OrNull(record->billno), *isTold});
	}
	return refused;
}

void PayIAPInfoPersistence::MarkAsTold(const std::string& number) const {
	auto purchases = Purchases();
	if (!purchases) return;
	for (Plist& entry : *purchases) {
		// Purchases that were not refused are passed over, even if their number fits: adding the
		// key would end their redelivery.
		const Record record = entry.Find<bool>(toldKey) ? Decipher(entry) : nullptr;
		if (record && record->billno == number) std::get<Plist::Map>(entry.value)[toldKey] = {true};
	}
	Write(std::move(*purchases));
}

bool PayIAPInfoPersistence::SaveSecretKey(const std::string& key) const {
	const Bytes enciphered = EncryptorAES(key);
	// Without a ciphertext nothing is written, and a key saved before stays in its file.
	if (enciphered.empty()) return false;
	// The length is stored as decimal text here, not as an integer like msg_len; GetSecretKey
	// reads it in that form.
	const Plist content{Plist::Map{{"key", {enciphered}}, {"length", {std::to_string(key.size())}}}};
	return WriteKeptFile(FilePath(keyService), WritePlist(content));
}

Text PayIAPInfoPersistence::GetSecretKey() const {
	const auto bytes = ReadKeptFile(FilePath(keyService));
	const auto content = bytes ? ReadPlist(*bytes) : std::nullopt;
	const auto* key = content ? content->Find<Bytes>("key") : nullptr;
	const auto* length = content ? content->Find<std::string>("length") : nullptr;
	const auto text = key && length ? AesDecrypt(*key, AsBytes(fileKey)) : std::nullopt;
	std::size_t count = 0;
	// There is text only if a length was found, so the length may be dereferenced after the first
	// test.
	if (!text || std::from_chars(length->data(), length->data() + length->size(), count).ec != std::errc{})
		return {};
	// Cuts off the filler. A count beyond the end simply takes the whole text.
	return std::string(AsText(*text).substr(0, count));
}

} // namespace pay
