/*
 * Sells diamonds through the publisher's service and tells the player how it ended. Buy listens
 * for one success or one failure, then refreshes the player or leads back and shows a notice. Late
 * deliveries and refusals from earlier purchases come in through the two Tell functions, which
 * wait until the player may read.
 */
#include "game/shop/diamond_purchase.h"

#include "game/core/common.h"
#include "game/net/shop.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/message_dialog_service.h"
#include "game/ui/game_main.h"

#include <fmt/format.h>

namespace {

const char* NoticeFor(PurchaseFailure failure) {
	switch (failure) {
	case PurchaseFailure::Cancelled: return "purchase_cancelled";
	case PurchaseFailure::NoNetwork: return "purchase_no_network";
	case PurchaseFailure::DeliveryFollows: return "purchase_follows";
	// A refusal doesn't get this far from Buy, which hands it to ShowRefusal first.
	default: return "purchase_failed";
	}
}

// As soon as the player has a moment.
void WhenFree(const Fn& tell) {
	// Asks again after each delay until he may read. The inner lambda holds its own copy of tell,
	// as the caller's is gone by then.
	GameMain::MayRead() ? tell() : GameMain::Delay(1, [tell] { WhenFree(tell); });
}

} // namespace

void DiamondPurchase::Buy(const ShopOffer& offer, GameServer::Done done, GameServer::Failed failed) {
	static std::vector<Connection> answers; // of the one purchase that can run
	PublisherService& publisher = PublisherService::Instance();
	// Drops the listeners of an earlier purchase that got no answer, so they can't react to this
	// one.
	answers.clear();
	answers.push_back(publisher.purchaseSucceeded.Connect([done] {
		// Takes both listeners out of the shared list but holds them until this handler returns,
		// since it is still running as one of them.
		const auto finish = std::exchange(answers, {});
		// He has them in any case; without an answer he sees them with the next one.
		GameServer::RefreshPlayer(done, [done](int) { done(); });
	}));
	answers.push_back(
		publisher.purchaseFailed.Connect([failed](PurchaseFailure failure, const std::string& number) {
			const auto finish = std::exchange(answers, {});
			failed(ResultCode::ServerFailed); // leads back to the shop, where he reads why
			if (failure == PurchaseFailure::Refused) return ShowRefusal(number);
			DialogBuilder::Show(DialogPresets::Notice(NoticeFor(failure), {}, {{"number", number}}));
		}));
	publisher.Purchase({.product = offer.product, .player = std::to_string(GameServer::UserId())});
}

void DiamondPurchase::ShowRefusal(const std::string& number) {
	// Marked as told by the notice's callback, not by merely showing it.
	const auto read = [number] { PublisherService::Instance().MarkRefusalAsTold(number); };
	PublisherService::Instance().ReportEvent("purchaseRefused", number);
	DialogBuilder::Show(DialogPresets::Notice("purchase_refused", read, {{"number", number}}));
}

void DiamondPurchase::TellOfRefusal(const std::string& number) {
	WhenFree([number] { ShowRefusal(number); });
}

void DiamondPurchase::TellOfLateOnes() {
	// The sum is read when this runs, after the refresh; if that fails, he sees the last known
	// one.
	const auto tell = [] {
		const int diamonds = GameServer::Player().profile->Diamonds();
		MessageDialogService::Open(PopEffect::Reward, GameText::Get("purchase_late_title"),
			GameText::Format("purchase_late_text", {{"diamonds", Common::FormatNumber(diamonds)}}));
	};
	WhenFree([tell] { GameServer::RefreshPlayer(tell, [tell](int) { tell(); }); });
}
