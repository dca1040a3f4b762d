/*
 * Sends the requests that cost diamonds or friend points, and the one that reads the player anew.
 * A purchase first compares the price with the known profile and fails with Refused if that is too
 * little; otherwise WithPayment supplies the payment that goes out with the request. Answers
 * change the shared Player() before done is called, so done can read the new state there.
 */
#include "game/net/shop.h"

#include "game/core/common.h"
#include "game/data/requests/account.h"
#include "game/data/requests/shop.h"
#include "game/net/ask.h"

#include <algorithm>

namespace GameServer {

// Without a profile the result is true. Having just enough isn't below: 5 diamonds against a price
// of 5 give false.
bool IsBelowLimit1(int diamonds) { return !Player().profile || Player().profile->Diamonds() < diamonds; }

bool IsBelowLimit2(int friendPoints) {
	return !Player().profile || Player().profile->user.friendPoints < friendPoints;
}

void BuyWithCount(int places, Done done, Failed failed) {
	if (IsBelowLimit1(Player().BoxPrice(places))) return InvokeCallback(failed, ResultCode::Refused);
	// The server gets steps, not places. Places has to be a multiple of placesAtOnce, since whole
	// division drops the rest.
	const int count = places / master::placesAtOnce;
	WithPayment([=](request::Payment payment) {
		Ask(request::BoxExpand{.count = count, .payment = std::move(payment)}, done, failed);
	});
}

void RestoreStaminaWithDiamonds(Done done, Failed failed) {
	if (IsBelowLimit1(Player().prices.stamina)) return InvokeCallback(failed, ResultCode::Refused);
	WithPayment([=](request::Payment payment) {
		Ask(
			request::StaminaRestore{std::move(payment)},
			[done](const GameJSON::DiamondRestoreStamina& answer) {
				// Some servers send only the two numbers, others the whole player.
				if (answer.data && !answer.user && Player().profile) {
					// The other fields are copied from the known user, so the record handed on is
					// whole and differs in these two numbers alone.
					GameJSON::BaseJson changed{.user = Player().profile->user};
					changed.user->stamina = answer.data->stamina;
					changed.user->diamonds = answer.data->diamonds;
					ApplyUserRecord(changed);
				}
				InvokeCallback(done);
			},
			failed);
	});
}

static void Refresh(Done done, Failed failed, bool awaited) {
	// A copy, because awaited differs from call to call while the end point is shared.
	request::EndPoint endPoint = request::PlayerRefresh::endPoint;
	endPoint.awaited = awaited;
	AskRaw(
		request::PlayerRefresh{},
		[done = std::move(done)](const request::PlayerRefresh::Answer& answer) {
			// An answer without an event leaves the old one in place.
			if (const auto event = DataOf(answer).event) Player().event = event;
			ApplyUserRecord(answer);
			InvokeCallback(done);
		},
		std::move(failed), endPoint);
}

void RefreshPlayer(Done done, Failed failed) { Refresh(std::move(done), std::move(failed), false); }

void LookAgain(Done done, Failed failed) { Refresh(std::move(done), std::move(failed), true); }

// Draw compares with "paid" to choose the currency, so the two must change together.
static std::string NameOf(DrawKind kind) { return kind == DrawKind::Paid ? "paid" : "friend"; }

const GameJSON::DrawOffer* FindOffer(int element) {
	// The pointer leads into the profile's own list: don't keep it beyond the next change of the
	// offers.
	for (const GameJSON::DrawOffer& offer : Player().profile->user.offers)
		if (offer.element == element && offer.end > Common::GetServerUnixTime()) return &offer;
	return nullptr;
}

// An offer that ends while he looks at it counts until the server tells of others.
int DrawPrice(int count, int element) {
	const auto& offers = Player().profile->user.offers;
	const auto offer = std::ranges::find(offers, element, &GameJSON::DrawOffer::element);
	// The offer holds for a single card. With an offer at 3 and a usual price of 5, one card costs
	// 3 and four cost 20.
	return count == 1 && offer != offers.end() ? offer->price : count * Player().prices.draw;
}

static void Draw(request::LuckyDraw draw, Done done, Failed failed, int element = 0) {
	if (element != 0) draw.extra = std::to_string(element);
	const bool tooPoor = draw.kind == "paid" ? IsBelowLimit1(DrawPrice(draw.count, element))
											 : IsBelowLimit2(draw.count * master::pointsForDraw);
	if (tooPoor) return InvokeCallback(failed, ResultCode::Refused);
	// Mutable, as the captured draw takes the payment and is then moved away: this step can run
	// once.
	WithPayment([=](request::Payment payment) mutable {
		draw.payment = std::move(payment);
		// Has to come before Ask, while the player is still as he was before the answer.
		Player().RememberBefore();
		Ask(
			std::move(draw),
			[done, element](const GameJSON::LuckyDraw& answer) {
				Player().drawn = answer.data;
				Player().drawnElement = element;
				InvokeCallback(done);
			},
			failed);
	});
}

void LuckyDrawA(DrawKind kind, Done done, Failed failed, int element) {
	Draw({.kind = NameOf(kind)}, std::move(done), std::move(failed), element);
}

void LuckyDrawB(DrawKind kind, int count, Done done, Failed failed) {
	Draw({.kind = NameOf(kind), .many = true, .count = count}, std::move(done), std::move(failed));
}

} // namespace GameServer
