#pragma once

#include "platform/plist.h"
#include "publisher/pay/request_info.h"

#include <filesystem>
#include <vector>

namespace pay {

// A purchase that was paid for and that the payment server won't deliver.
struct Refusal {
	std::string number; // of the order
	bool isTold = false;
};

// What must survive a restart, in enciphered files: purchases that are paid for and not delivered yet, and
// the secret key.
class PayIAPInfoPersistence {
public:
	PayIAPInfoPersistence(std::filesystem::path folder, std::string fileKey);

	bool SaveSecretKey(const std::string& key) const;
	Text GetSecretKey() const;

	bool SaveResoreProvideInfo(const RequestInfo&) const; // false when it is not on the disk
	bool Has(const RequestInfo&) const;
	std::optional<std::vector<Record>> GetAllResoreProvideInfo(
		const Text& openid) const;                      // those to deliver; none without a file
	bool DeleteFinishProvide(const RequestInfo&) const; // false when it wasn't there

	// Keeps it on record, though it is delivered no more. False when that is not on the disk.
	bool Refuse(const RequestInfo&) const;
	std::vector<Refusal> GetRefused(const Text& openid) const;
	void MarkAsTold(const std::string& number) const;

	// One purchase as a text that travels with its payment.
	std::string ToTag(const RequestInfo&) const;
	Record FromTag(std::string_view tag) const; // null when it is none

	// An entry of the file; null when it can't be read.
	Plist Encipher(const RequestInfo&) const;
	Record Decipher(const Plist& entry) const;

private:
	std::filesystem::path FilePath(const char* service) const;
	std::optional<Plist::List> Purchases() const;
	bool Write(Plist::List purchases) const;
	Plist::List::iterator Find(Plist::List& purchases, const RequestInfo&) const;
	Bytes EncryptorAES(std::string text) const;

	const std::filesystem::path folder;
	const std::string fileKey;
};

std::string PurchaseText(const RequestInfo&);
Record ResolveByString(std::string_view purchaseText); // null when fields are missing

} // namespace pay
