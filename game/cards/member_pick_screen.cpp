/*
 * Puts a chosen card, or nobody, into one place of the edited team. The number of that place lies
 * in the player's TeamWork, where a tap on the strip changes it, and Place() turns it into the
 * slot itself. The grid is judged against whoever stands there: costs, notes and what a tap does
 * all depend on him. A choice that is admitted or confirmed ends in Take, which writes straight
 * into the edited team and leaves.
 */
#include "game/cards/member_pick_screen.h"

#include "game/cards/team_work.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"

namespace {

constexpr int nobodyPicture = 29;

} // namespace

// Returns a reference into the team's slots, so that an assignment to it changes the edited team.
// The clamp keeps a place outside 0 to 4 from reading past them.
CardPtr& MemberPickScreen::Place() const {
	const int place = GameServer::Player().Of<TeamWork>().place;
	return EditedTeam().slots[std::clamp(place, 0, 4)];
}

// Who goes makes room for who comes.
int MemberPickScreen::CostWith(const Card& card) const {
	// With a total of 50, a member of 12 in the place and a new card of 9 this gives 50 - 12 + 9 =
	// 47. An empty place frees nothing.
	return EditedTeam().TotalCost() - (Place() ? Place()->cost : 0) + card.cost;
}

bool MemberPickScreen::Prepare() {
	const bool ready = TeamGridScreen::Prepare();
	strip->SetTeam(EditedTeam(), costLimit);
	strip->Mark(GameServer::Player().Of<TeamWork>().place);
	for (int i = 0; i < int(strip->icons.size()); ++i) {
		CardIcon& icon = *strip->icons[i];
		icon.onClick = [this, i] { FillPlace(i); };
		icon.onLongPress = [&icon] { CardIcon::ShowDetails(icon); };
		icon.Object().Get<BoxCollider>()->SetEnabled(true); // an empty place, too
	}
	return ready;
}

void MemberPickScreen::FillPlace(int place) {
	SoundManager::Se().Play(SoundId::Confirm);
	GameServer::Player().Of<TeamWork>().place = place;
	strip->Mark(place);
	Refresh(); // others may be too dear there
}

std::vector<IconData> MemberPickScreen::BuildCardEntries() {
	std::vector<IconData> entries = TeamGridScreen::BuildCardEntries();
	entries.insert(entries.begin(), {IconData::Picture, nobodyPicture});
	return entries;
}

void MemberPickScreen::ConfigureCell(const IconData& entry, CardCell& cell) {
	// The entry for nobody has no card, so it has to return before the lines below read one.
	if (!entry.card)
		return cell.valueLabel->SetText(GameText::Get(Place() ? "team_take_out" : "team_nobody"));
	TeamGridScreen::ConfigureCell(entry, cell);
	const TeamCards& team = EditedTeam();
	if (team.ContainsCard(entry.card->uid)) {
		const char* told = entry.card == Place() ? "team_this_place" : "team_member";
		cell.valueLabel->SetText(GameText::Get(told), Look::accent);
		cell.SetSelected(true);
		// Other members stay tappable without a look at the cost, since a swap leaves the total as
		// it is. The one in this place doesn't, and a tap on him shows his details.
		cell.tappable = entry.card != Place();
	} else if (CostWith(*entry.card) > costLimit) {
		MarkTooDear(cell);
	}
}

void MemberPickScreen::OnEntryChosen(const IconData& entry, CardCell& cell) {
	if (entry.card && !cell.tappable) {
		if (entry.card == Place()) return ShowDetails(cell);
		return TellTooDear(EditedTeam(), CostWith(*entry.card));
	}
	const Fn take = [self = Keep(this), card = entry.card] { self->Take(card); };
	if (entry.card) return Admit(*entry.card, EditedTeam(), take);
	if (!Place()) return take();
	DialogBuilder::Show(DialogPresets::Confirm("team_out", take, {}, {{"name", Place()->Name()}}));
}

std::string MemberPickScreen::CardMenuTitle(const Card& card) const {
	if (!Place()) return {};
	return GameText::Format(EditedTeam().ContainsCard(card.uid) ? "team_swaps" : "team_replaces",
		{{"name", Place()->Name()}, {"attack", Common::FormatNumber(Place()->Stat2())}});
}

// Two members change places.
void MemberPickScreen::Take(const CardPtr& card) {
	// The old member must move before the place is overwritten. With A, B, C, place 0 and C
	// chosen, the slots become A, B, A and then C, B, A. A card from outside the team is not found
	// here and simply replaces him.
	if (card) std::ranges::replace(EditedTeam().slots, card, Place());
	Place() = card;
	Leave();
}

void BuildMemberPickScreen(GameObject& root) {
	auto& screen = root.Add<MemberPickScreen>();
	screen.titleKey = "screen_120002";
	BuildTeamGrid(screen);
}
