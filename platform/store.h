#pragma once

#include "platform/json.h"
#include "platform/loop.h"
#include "platform/signal.h"

#include <filesystem>

inline constexpr const char* storeErrorDomain = "StoreErrorDomain";
namespace StoreError {
enum Code { Unknown = 0, Cancelled = 2 };
}

struct StoreProduct {
	std::string id, price; // "0.99"
	std::string locale;    // "en_GB@currency=EUR"
};

struct StoreTransaction {
	enum State { Purchasing, Purchased, Failed, Restored };
	std::string id, product;
	int quantity = 1;
	State state = Purchasing;
	Bytes receipt; // once it is paid for
	std::optional<Error> error;
	std::string tag; // as given with the payment
};

// Where players pay. All answers come in a later turn of the main loop.
class PurchaseStore {
public:
	virtual ~PurchaseStore() = default;
	virtual bool CanPay() const = 0;
	// Products that the store doesn't know are left out.
	virtual void RequestProducts(
		std::vector<std::string> ids, std::function<void(Result<std::vector<StoreProduct>>)> done) = 0;

	virtual void AddPayment(const std::string& product, int quantity, const std::string& tag) = 0;
	virtual void Restore() = 0; // what was bought for good comes again
	// Until it is finished, a transaction that is paid for comes again at every start.
	virtual void Finish(const std::string& transaction) = 0;
	Signal<const std::vector<StoreTransaction>&> updated;
	Signal<const Error&> restoreFailed;
};

// Sells for pretend money what the setting "store.products" lists: objects with "id", "price", "locale" and,
// for what is bought for good, "lasting". What was paid for lies in a file.
class PretendStore : public PurchaseStore {
public:
	PretendStore(Loop&, const Json& products, std::filesystem::path file);

	bool CanPay() const override { return true; }
	void RequestProducts(
		std::vector<std::string> ids, std::function<void(Result<std::vector<StoreProduct>>)> done) override;
	void AddPayment(const std::string& product, int quantity, const std::string& tag) override;
	void Restore() override;
	void Finish(const std::string& transaction) override;

protected:
	virtual void Ask(const std::string& transaction) { Pay(transaction); } // nobody is asked
	void Pay(const std::string& transaction);
	void Refuse(const std::string& transaction, Error);
	void Load(); // brings back what is unfinished

	Loop& loop;

private:
	const Json* FindProduct(const std::string& id) const;
	StoreTransaction* Find(const std::string& transaction);
	void Later(Fn);
	void Tell(const StoreTransaction&);
	bool Save() const;

	const Json products;
	const std::filesystem::path file;
	std::vector<StoreTransaction> transactions; // unfinished
	std::vector<StoreTransaction> owned;        // finished and bought for good
	const std::shared_ptr<bool> alive = std::make_shared<bool>();
};
