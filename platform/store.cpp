/*
 * Plays a shop whose payments cost nothing, with its paid transactions kept in a file. A payment
 * is added as Purchasing, then becomes Purchased or Failed, and stays in the unfinished list until
 * it is finished; lasting products then move to the owned list, from which restoring draws. News
 * of each step is posted to the loop, not raised on the spot. Pointers to transactions lead into a
 * vector, so they hold only until it grows or shrinks.
 */
#include "platform/store.h"

#include "platform/digest.h"
#include "platform/kept_json.h"
#include "platform/text.h"

#include <algorithm>

namespace {

Json ToJson(const std::vector<StoreTransaction>& transactions) {
	Json list = Json::array();
	for (const StoreTransaction& transaction : transactions) {
		// Payments still open or failed are not written, so they are gone after a restart. That is
		// why reading can mark each entry Purchased.
		if (transaction.state != StoreTransaction::Purchased) continue;
		list.push_back(
			{{"id", transaction.id}, {"product", transaction.product}, {"quantity", transaction.quantity},
				{"receipt", AsText(transaction.receipt)}, {"tag", transaction.tag}});
	}
	return list;
}

std::vector<StoreTransaction> ReadTransactions(const Json& content, const char* name) {
	std::vector<StoreTransaction> transactions;
	const auto list = content.find(name);
	// A missing or misshapen list counts as empty.
	if (list == content.end() || !list->is_array()) return transactions;
	for (const Json& item : *list)
		transactions.push_back(
			{JsonText(item, "id"), JsonText(item, "product"), int(JsonInteger(item, "quantity", 1)),
				StoreTransaction::Purchased, ToBytes(JsonText(item, "receipt")), {}, JsonText(item, "tag")});
	return transactions;
}

} // namespace

PretendStore::PretendStore(Loop& loop, const Json& products, std::filesystem::path file)
	: loop(loop), products(products), file(std::move(file)) {
	Load();
}

void PretendStore::Load() {
	transactions.clear();
	owned.clear();
	const Json content = ReadKept(file);
	transactions = ReadTransactions(content, "unfinished");
	owned = ReadTransactions(content, "owned");
	if (transactions.empty()) return;
	// Posted, so that whoever creates the store can connect to the signal first.
	Later([this] {
		// Raises a copy, since a handler may call Finish, which erases from the list. By this turn
		// the list may also have become empty.
		if (const auto all = transactions; !all.empty()) updated.Raise(all);
	});
}

bool PretendStore::Save() const {
	return WriteKept(
		file, {{"unfinished", ToJson(transactions)}, {"owned", ToJson(owned)}}, FileMode::OwnerOnly);
}

void PretendStore::Later(Fn fn) {
	// alive dies with the store, so a function still in the loop by then is dropped, and with it
	// the answer to a product request.
	loop.Post([fn = std::move(fn), alive = std::weak_ptr(alive)] {
		if (!alive.expired()) fn();
	});
}

void PretendStore::Tell(const StoreTransaction& transaction) {
	// The transaction is captured by value: the news of a new payment still says Purchasing, even
	// though Pay may have changed the stored one before the loop gets to it.
	Later([this, transaction] { updated.Raise({transaction}); });
}

const Json* PretendStore::FindProduct(const std::string& id) const {
	const auto found =
		std::ranges::find_if(products, [&](const Json& product) { return JsonText(product, "id") == id; });
	return found == products.end() ? nullptr : &*found;
}

StoreTransaction* PretendStore::Find(const std::string& id) {
	const auto found = std::ranges::find(transactions, id, &StoreTransaction::id);
	return found == transactions.end() ? nullptr : &*found;
}

void PretendStore::RequestProducts(
	std::vector<std::string> ids, std::function<void(Result<std::vector<StoreProduct>>)> done) {
	std::vector<StoreProduct> found;
	for (const std::string& id : ids) {
		if (const Json* product = FindProduct(id))
			found.push_back({id, JsonText(*product, "price"), JsonText(*product, "locale")});
	}
	Later([found = std::move(found), done = std::move(done)] { done({found, {}}); });
}

void PretendStore::AddPayment(const std::string& product, int quantity, const std::string& tag) {
	StoreTransaction transaction{RandomUuid(), product, quantity};
	transaction.tag = tag;
	transactions.push_back(transaction);
	Tell(transaction);
	if (FindProduct(product))
		Ask(transaction.id);
	else
		Refuse(transaction.id, {storeErrorDomain, StoreError::Unknown, "The store has no " + product});
}

// The money is taken when this is on the disk.
void PretendStore::Pay(const std::string& id) {
	StoreTransaction* transaction = Find(id);
	// Only an open payment can be paid or refused, so a second answer, or one after Finish,
	// changes nothing.
	if (!transaction || transaction->state != StoreTransaction::Purchasing) return;
	// Set before saving, because ToJson skips what isn't Purchased.
	transaction->state = StoreTransaction::Purchased;
	transaction->receipt = ToBytes(WriteJson(
		{{"transaction", id}, {"product", transaction->product}, {"quantity", transaction->quantity}}));
	if (Save()) return Tell(*transaction);
	// Back to Purchasing, or else Refuse would ignore it. Refuse also clears the receipt made
	// above.
	transaction->state = StoreTransaction::Purchasing;
	Refuse(id, {storeErrorDomain, StoreError::Unknown, "The payment could not be saved"});
}

void PretendStore::Refuse(const std::string& id, Error error) {
	StoreTransaction* transaction = Find(id);
	if (!transaction || transaction->state != StoreTransaction::Purchasing) return;
	transaction->state = StoreTransaction::Failed;
	transaction->receipt.clear();
	transaction->error = std::move(error);
	Tell(*transaction);
}

void PretendStore::Finish(const std::string& id) {
	const StoreTransaction* transaction = Find(id);
	if (!transaction) return;
	const bool wasPaid = transaction->state == StoreTransaction::Purchased;
	const Json* product = FindProduct(transaction->product);
	// Copied before the erase below, which moves the elements that transaction points into. The
	// state is read early for the same reason.
	if (wasPaid && product && JsonFlag(*product, "lasting")) owned.push_back(*transaction);
	std::erase_if(transactions, [&](const StoreTransaction& each) { return each.id == id; });
	if (wasPaid) Save(); // or else it comes again
}

void PretendStore::Restore() {
	// These copies never enter the unfinished list, so calling Finish with the id of one finds
	// nothing there and changes nothing.
	std::vector<StoreTransaction> restored = owned;
	for (StoreTransaction& transaction : restored) transaction.state = StoreTransaction::Restored;
	Later([this, restored = std::move(restored)] {
		if (!restored.empty()) updated.Raise(restored);
	});
}
