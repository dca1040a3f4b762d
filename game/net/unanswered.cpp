/*
 * Knows which paths change something and stores the requests that are still open as one JSON array
 * in KeyedStore. The table of deeds serves both Changes and News; the storing functions don't
 * consult it. Keep and Forget read the whole list, alter it and write it back, with the nonce
 * telling the requests apart.
 */
#include "game/net/unanswered.h"

#include "game/data/requests/cards.h"
#include "game/data/requests/floors.h"
#include "game/data/requests/friends.h"
#include "game/data/requests/gifts.h"
#include "game/data/requests/options.h"
#include "game/data/requests/shop.h"
#include "game/net/keyed_store.h"

#include <algorithm>

namespace {

struct Deed {
	std::string_view path; // or its beginning
	std::string_view news = {};
};

constexpr Deed deeds[] = {
	{request::LuckyDraw::endPoint.path, "late_draw"},
	{request::BoxExpand::endPoint.path, "late_box"},
	{request::StaminaRestore::endPoint.path, "late_stamina"},
	{request::CardSell::endPoint.path, "late_sale"},
	{request::CardMerge::endPoint.path, "late_merge"},
	{request::CardEvolve::endPoint.path, "late_evolution"},
	{request::RewardClaim::endPoint.path, "late_reward"},
	{request::SubmitCode::endPoint.path, "late_code"},
	{request::SocialSend::endPoint.path, "late_gift"},
	{request::SocialClaim::endPoint.path},
	{request::SendOption::endPoint.path},
	{request::TeamSave::endPoint.path},
	{request::FloorEnter::endPoint.path},
	{request::FloorRetry::endPoint.path},
	{request::FloorClear::endPoint.path},
	{request::FriendAdd::endPoint.path},
	{request::FriendAccept::endPoint.path},
	{request::FriendDecline::endPoint.path},
	{request::FriendRemove::endPoint.path},
	{request::FriendAcceptAll::endPoint.path},
	{request::FriendDeclineAll::endPoint.path},
};

const Deed* Find(std::string_view path) {
	const auto found = std::ranges::find_if(deeds, [&](const Deed& deed) {
		// An entry that ends in "/" covers whatever begins with it: "a/" would match "a/7", but
		// "a" matches nothing except "a". The first match wins, so a longer beginning has to stand
		// before a shorter one.
		return deed.path.ends_with('/') ? path.starts_with(deed.path) : path == deed.path;
	});
	return found == std::end(deeds) ? nullptr : found;
}

} // namespace

// An unknown path gives the same empty result as a deed without news; Changes tells them apart.
std::string_view UnansweredRequest::News() const {
	const Deed* deed = Find(path);
	return deed ? deed->news : std::string_view();
}

bool UnansweredRequest::StaysWithBattle() const { return path == request::FloorRetry::endPoint.path; }

// The pointer itself is the answer, so deeds without news count too.
bool Unanswered::Changes(std::string_view path) { return Find(path); }

std::vector<UnansweredRequest> Unanswered::All() {
	// What is absent, can't be parsed or is no array counts as an empty list, and the next Store
	// writes over it.
	const auto kept = ParseJson(KeyedStore::Read(KeyedStore::unanswered).value_or(""));
	if (!kept || !kept->is_array()) return {};
	return FromJson<std::vector<UnansweredRequest>>(*kept);
}

void Unanswered::Store(const std::vector<UnansweredRequest>& requests) {
	KeyedStore::Put(KeyedStore::unanswered, requests.empty() ? "" : WriteJson(ToJson(requests)));
}

void Unanswered::Keep(const UnansweredRequest& request) {
	auto all = All();
	// A new retry also pushes out an older one that is done. With A done and B open, keeping C
	// drops A and leaves B, whose outcome is still unknown.
	std::erase_if(all, [&](const auto& one) {
		return one.nonce == request.nonce ||
			   (one.isDone && one.StaysWithBattle() && request.StaysWithBattle());
	});
	all.push_back(request);
	Store(all);
}

void Unanswered::Forget(std::string_view nonce) {
	auto all = All();
	// Written again only if something was removed.
	if (std::erase_if(all, [&](const auto& one) { return one.nonce == nonce; })) Store(all);
}
