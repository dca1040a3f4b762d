/*
 * Runs the two screens on which one card takes others in: merging them into it, or evolving it
 * with them. Both work on the player's focusCard and share his CardWork, which Prepare brings up
 * to date before ShowWork fills the preview, the cells, the price and the hint. The second side
 * button then checks the coins, gathers what he might regret and asks him; a merge with nothing to
 * warn of may go without asking. Send leaves the old card and those used up in CardWork for the
 * result screen. The build functions at the end create the parts that these methods expect to
 * find.
 */
#include "game/cards/card_work_screen.h"

#include "engine/prefab.h"
#include "game/cards/card_work.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/data/floor_number.h"
#include "game/net/cards.h"
#include "game/ui/card_use.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/requests.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <map>
#include <optional>

namespace {

CardWork& Work() { return GameServer::Player().Of<CardWork>(); }

int Coins() { return GameServer::Player().profile->user.coins; }

GameText::Values PriceValues(int price) {
	return {{"coins", Common::FormatNumber(price)}, {"owned", Common::FormatNumber(Coins())}};
}

// The first area on the way where it lives, also when he can't go there yet.
std::optional<int> FindHomeArea(int monster) {
	const auto& homes = GameServer::Catalogue().homes;
	// Empty when the catalogue knows no floor for the monster.
	const auto home = homes.find(monster);
	if (home == homes.end() || home->second.floors.empty()) return {};
	// False sorts before true, so a floor with an area beats one whose area is 0, and among equals
	// the lowest floor number wins. A monster that lives in towers alone gives 0, which still
	// counts as found.
	const auto isFar = [](int floor) { return std::pair(FloorNumber::AreaOf(floor) == 0, floor); };
	return FloorNumber::AreaOf(std::ranges::min(home->second.floors, {}, isFar)); // towers come last
}

// How an evolution changes what a team costs, put into words. isTooMuch also turns the question
// that is asked into a warning.
struct TeamCost {
	std::string text;
	bool isTooMuch = false;
};

// Of the dearest team that it fights in, once it has evolved.
TeamCost FindTeamCost(const Card& card, const Card& evolved) {
	const OwnPlayerRecord& player = *GameServer::Player().profile;
	// Teams count from 1 here, so that 0 can stand for none. teamOfAnother matters when the card
	// itself is in no team: then the text names the first team where another of its kind fights.
	int dearest = 0, number = 0, teamOfAnother = 0;
	const auto isAnother = [&](const CardPtr& member) { return member && member->id == card.id; };
	for (int i = 0; i < int(player.teams.size()); ++i) {
		const TeamCards& team = player.teams[i];
		if (teamOfAnother == 0 && std::ranges::any_of(team.slots, isAnother)) teamOfAnother = i + 1;
		// Worked out for every team, but the next line drops the sum if the card isn't in it. A
		// team of 50 whose card goes from 8 to 12 would cost 54. On a tie the earlier team stays.
		const int cost = team.TotalCost() - card.cost + evolved.cost;
		if (!team.ContainsCard(card.uid) || cost <= dearest) continue;
		dearest = cost;
		number = i + 1;
	}
	const bool isTooMuch = dearest > player.user.cost;
	const char* text = isTooMuch            ? "evolve_cost_too_much"
					   : number != 0        ? "evolve_cost_fits"
					   : teamOfAnother != 0 ? "evolve_cost_other"
											: "evolve_cost";
	return {GameText::Format(text,
				{{"from", card.cost}, {"to", evolved.cost}, {"team", number == 0 ? teamOfAnother : number},
					{"cost", dearest}, {"limit", player.user.cost}, {"name", card.Name()}}),
		isTooMuch};
}

} // namespace

bool CardWorkScreen::Prepare() {
	// Follow comes first, so that the card and the materials read below are those he has now.
	// ShowWork takes a reference, so without a card he is sent to choose one instead.
	Work().Follow();
	const CardPtr base = GameServer::Player().focusCard;
	if (!base) {
		ScreenManager::ChangeScreen(ScreenId::CardChoice);
		return true;
	}
	const bool ready = ScreenBase::Prepare();
	ShowWork(*base);
	return ready;
}

float CardWorkScreen::TransitionIn() {
	preview->SlideIn();
	materials->SlideIn(0.05f);
	return ScreenBase::TransitionIn();
}

float CardWorkScreen::TransitionOut() {
	preview->SlideOut();
	materials->SlideOut();
	return ScreenBase::TransitionOut();
}

// A price that equals his coins can be paid, here as in CanPay, so the colour agrees with what a
// touch will do.
void CardWorkScreen::ShowPrice(int coins) {
	price->SetText(
		GameText::Format("work_price", PriceValues(coins)), coins > Coins() ? Look::warning : Look::text);
}

// On false the notice is already shown, and the callers simply return.
bool CardWorkScreen::CanPay(int coins) {
	if (coins <= Coins()) return true;
	DialogBuilder::Show(DialogPresets::Notice("coins_too_few", {}, PriceValues(coins)));
	return false;
}

// The screen hands over the server call as `ask`, so merging and evolving share the way out.
// focusCard must be set.
void CardWorkScreen::Send(std::function<void(int, std::vector<int>, Fn, std::function<void(int)>)> ask,
	const std::vector<CardPtr>& cards, const char* refusal, int screen) {
	const CardPtr base = GameServer::Player().focusCard;
	std::vector<int> uids;
	for (const CardPtr& card : cards) uids.push_back(card->uid);
	// The lambdas copy what they capture, as they may run after this function has returned. The
	// uid is fixed here, whatever focusCard is by then.
	const auto request = [=, uid = base->uid](auto done, auto failed) { ask(uid, uids, done, failed); };
	SendThenChangeScreen(request, refusal, [=] {
		// Taken from the captured pointers and ahead of Follow, which lets go of cards that are
		// gone.
		Work().before = *base;
		Work().used = cards;
		Work().Follow();
		ScreenManager::Forget(ScreenManager::PreviousScreenKind()); // the work is done
		ScreenManager::ChangeScreen(screen);
	});
}

// What others lose by this.
static std::string TellOfNeeds(const std::vector<CardWork::Need>& needs) {
	// The empty text is struck from the lines by both callers.
	if (needs.empty()) return {};
	if (needs.size() == 1) {
		const std::string text = GameText::Format("evolve_needed", needs.front().Names());
		// The second sentence needs a floor with a stage to name; without one the first stands
		// alone.
		const FloorPtr home = GameServer::Catalogue().FindHome(needs.front().what->id);
		if (!home || !home->GetStage()) return text;
		return text + " " + GameText::Format("evolve_needed_home", {{"floor", home->Name()}});
	}
	std::vector<std::string> names;
	for (const auto& need : needs) names.push_back(need.what->Name());
	return GameText::Format("evolve_needed_many", {{"cards", fmt::format("{}", fmt::join(names, ", "))}});
}

// Power-up

// The dear ones; without any, those that are there to be sold.
static std::vector<CardPtr> FindMissed(const std::vector<CardPtr>& cards) {
	// A single dear card is enough to keep those for sale out of the list.
	auto missed = CardWork::DearOnes(cards);
	if (missed.empty())
		std::ranges::copy_if(cards, std::back_inserter(missed),
			[](const CardPtr& card) { return UseOf(*card) == CardUse::Sale; });
	return missed;
}

// Goes by kind, not by uid: if two materials are of a needed kind, both are marked.
static bool IsNeeded(const std::vector<CardWork::Need>& needs, const Card& card) {
	return std::ranges::any_of(needs, [&](const auto& need) { return need.what->id == card.id; });
}

void PowerUpScreen::ShowWork(const Card& base) {
	const auto cards = Work().Materials();
	const MergePlan plan(base, cards);
	const auto needs = CardWork::FindNeeds(cards);
	preview->Preview(base, plan.result);
	for (int i = 0; i < int(places.size()); ++i) {
		CardCell& cell = *places[i];
		// Read by place and not from `cards`, where the empty places are left out: with places 0
		// and 3 filled, the second card belongs in cell 3, not in cell 1.
		const CardPtr card = Work().mergeMaterials[i];
		cell.SetData(card ? IconData(card) : IconData(IconData::MoreRoom));
		cell.ShowSortValue(CardCell::Value::MergeExperience);
		// The text stays and just its look changes, so this has to follow ShowSortValue, which
		// fills the label.
		if (card && IsNeeded(needs, *card)) cell.valueLabel->SetText(cell.valueLabel->Text(), Look::warning);
		// i is copied, since the touch comes after the loop is over.
		cell.onClick = [i] {
			SoundManager::Se().Play(SoundId::Confirm);
			Work().editSlot = i;
			ScreenManager::ChangeScreen(ScreenId::CardPick);
		};
	}
	ShowPrice(plan.price);

	const int event = GameServer::Player().profile->user.boost;
	SetSideButton2Value(int(cards.size()));
	// There is room for one hint, so the first that applies wins: a card that somebody needs, lost
	// experience, new boosts, no materials yet, and then the general tips.
	if (!needs.empty())
		return hint->SetText(GameText::Format("merge_needed", needs.front().Names()), Look::warning);
	// With 900 of 1000 experience and a gain of 300, 200 are lost. A card that is already full
	// loses the whole gain; it fails the second test and gets its own hint further down.
	const int lost = base.Exp() + plan.gain - base.MaxExp();
	if (lost > 0 && lost < plan.gain)
		return hint->SetText(
			GameText::Format("merge_too_much", {{"lost", Common::FormatNumber(lost)}}), Look::warning);
	if (plan.result.boosts > base.boosts) return hint->SetText(GameText::Get("merge_boosts"));
	if (cards.empty())
		return hint->SetText(GameText::Format(
			"merge_choose", {{"coins", Common::FormatNumber(master::Monster::MergePrice(base.Level()))}}));
	// A full card goes before the event, since no event helps it to more experience.
	hint->SetText(GameText::Get(base.Exp() >= base.MaxExp() ? "merge_no_experience"
								: event == 1                ? "merge_event_half"
								: event > 1                 ? "merge_event_double"
															: "merge_tip"));
}

void PowerUpScreen::OnBack() {
	// Stepping back gives up the choice. The ways to CardPick and CardChoice don't pass here, so
	// the materials stay in CardWork meanwhile.
	Work().mergeMaterials = {};
	ScreenBase::OnBack();
}

void PowerUpScreen::OnSideButton1() { ScreenManager::ChangeScreen(ScreenId::CardChoice); }

// The button lies where the last screen's was: whoever touches that once too often uses nobody up.
void PowerUpScreen::OnSideButton2() {
	const auto cards = Work().Materials();
	const CardPtr base = GameServer::Player().focusCard;
	const MergePlan plan(*base, cards);
	if (!CanPay(plan.price)) return;
	// Holds its own copy of the cards, because the dialog may call it after this function has
	// ended.
	const auto send = [cards] {
		Send(GameServer::MergeCards, cards, "merge_refused", ScreenId::PowerUpResult);
	};
	std::vector<CardWork::Need> needs;
	if (!GameServer::TutorialActive()) needs = CardWork::FindNeeds(cards); // there he does as he is told
	auto missed = FindMissed(cards);
	// TellOfNeeds speaks of these already, so WhyDear doesn't tell of them a second time.
	std::erase_if(missed, [&](const CardPtr& card) { return IsNeeded(needs, *card); });
	// Each entry is a reason to warn, or empty if it doesn't apply; the erase below leaves the
	// real ones.
	std::vector<std::string> lines{
		plan.IsInVain(*base) ? GameText::Format("merge_taught", {{"name", base->Name()}}) : "",
		plan.boosts > master::mostBoosts
			? GameText::Format("merge_boosts_lost", {{"limit", master::mostBoosts}})
			: "",
		TellOfNeeds(needs), CardWork::WhyDear(missed)};
	std::erase(lines, "");
	const bool isHarmless = lines.empty();
	// Prices grow with the level, while he goes on touching.
	constexpr int large = 1000, share = 3;
	// A price counts as costly from 1000 on, if it is more than a third of his coins: 1500 is
	// costly with 4000 coins (4500 > 4000), but not with 5000.
	const bool isCostly = plan.price >= large && plan.price * share > Coins();
	// Nothing to warn of, a modest price and an unhurried touch: all three are needed to merge
	// without a question.
	if (isHarmless && !isCostly && !TouchRouter::IsHasty()) return send();

	// Added after isHarmless is settled, because a higher level is news and no reason to warn.
	if (plan.result.Level() > base->Level())
		lines.insert(lines.begin(),
			GameText::Format("level_change", {{"from", base->Level()}, {"to", plan.result.Level()}}));
	std::string more;
	// Each line brings its own break, so without lines the question has no empty one at its end.
	for (const std::string& line : lines) more += "\n" + line;
	GameText::Values values = PriceValues(plan.price);
	values.insert(values.end(), {{"name", base->Name()}, {"more", more},
									{"cards", GameText::FormatCount(int(cards.size()), "unit_card")}});
	// A merge that is merely costly, or touched in haste, gets the plain question.
	DialogBuilder box =
		(isHarmless ? DialogPresets::Confirm : DialogPresets::Warning)("merge_ask", send, {}, values);
	CardWork::ShowIn(box, missed.empty() ? cards : missed);
	DialogBuilder::Show(std::move(box));
}

// Evolution

void EvolutionScreen::ShowWork(const Card& base) {
	const Card evolved = CardWork::Evolved(base);
	preview->Preview(base, evolved);
	// The order matters: a card that can't evolve isn't called too dear, and the loss of skill is
	// told when the coins suffice. If a monster is missing, TellWhereToFind replaces this text
	// further down.
	hint->SetText(GameText::Get(!base.CanEvolve()                      ? "evolve_never"
								: base.EvolveValue() > Coins()         ? "evolve_too_dear"
								: evolved.skillLevel < base.skillLevel ? "evolve_ready_but_skill"
																	   : "evolve_ready"));
	way->SetActive(false);
	// Built anew each time. LeastOfKind gets it as the cards already taken, so that one card can't
	// fill two places: with needs 7, 7, 9 and one card each of 7 and 9, the second place stays
	// dark.
	used.clear();
	int missing = 0;
	for (std::size_t i = 0; i < places.size(); ++i) {
		CardCell& cell = *places[i];
		cell.SetActive(i < base.materials.size());
		if (!cell.Object().IsActive()) continue;
		const int kind = base.materials[i];
		const CardPtr own = CardWork::LeastOfKind(kind, used);
		cell.SetData(own ? IconData(own) : IconData(IconData::CardOfKind, kind));
		cell.ShowSortValue(CardCell::Value::Level);
		// A touch on one of his own cards does the same as a long press; a missing one gets
		// another answer below.
		cell.onClick = cell.onLongPress;
		if (own) {
			used.push_back(own);
			continue;
		}
		// Just noted for now: NamesOfMissing compares with `used`, which isn't complete until the
		// loop has ended.
		if (missing == 0) missing = kind;
		cell.onClick = [this, kind] {
			SoundManager::Se().Play(SoundId::Confirm);
			TellWhereToFind(kind);
		};
		cell.SetDarkened(true);
		cell.valueLabel->SetText(Monster(kind).Name(), Look::warning);
	}
	// The first missing one is explained unasked; touching another dark cell changes the hint to
	// that one.
	if (missing > 0) TellWhereToFind(missing);
	ShowPrice(base.EvolveValue());
	// Too few coins don't disable the button, since CanPay explains them when he touches it.
	sideButton2->button->SetDisabled(!base.CanEvolve() || missing > 0);
}

std::string EvolutionScreen::NamesOfMissing() const {
	// Counts what is needed for each kind and takes off what he has. Needs 7, 7, 9 with one 7 and
	// one 9 in `used` leave 1, 0, so one of kind 7 is named.
	std::map<int, int> missing;
	for (const int kind : GameServer::Player().focusCard->materials) ++missing[kind];
	for (const CardPtr& card : used) --missing[card->id];
	std::vector<std::string> names;
	for (const auto& [kind, count] : missing)
		if (count > 0) names.push_back(fmt::format("{} × {}", count, Monster(kind).Name()));
	return fmt::format("{}", fmt::join(names, ", "));
}

void EvolutionScreen::TellWhereToFind(int monster) {
	// Kept for GoThere, which relies on a home with a stage. That holds because `way` is active
	// just when there is one.
	home = GameServer::Catalogue().FindHome(monster);
	const StagePtr stage = home ? home->GetStage() : nullptr;
	GameText::Values values{{"name", Monster(monster).Name()}, {"missing", NamesOfMissing()}};
	way->SetActive(bool(stage));
	way->Pulse(); // he sees that it answers
	// Without a stage to go to, the area can still be named as a direction.
	const auto area = stage ? FloorNumber::AreaOf(home->id) : FindHomeArea(monster);
	if (area) values.emplace_back("area", GameText::Get(fmt::format("area_name_{}", *area)));
	if (!stage)
		return hint->SetText(GameText::Format(area ? "evolve_missing_far" : "evolve_missing", values));
	values.insert(values.end(), {{"floor", home->Name()}, {"stage", stage->Name()}});
	hint->SetText(GameText::Format("evolve_missing_on", values), Look::accent);
}

void EvolutionScreen::GoThere() {
	SoundManager::Se().Play(SoundId::Confirm);
	const StagePtr stage = home->GetStage();
	PlayerState& player = GameServer::Player();
	player.SetArea(stage->area);
	// 0 means that the stage belongs to no event zone, and the player's own is left as it is.
	if (stage->eventZone != 0) player.SetEventZone(stage->eventZone);
	player.SetStage(stage->id);
	ScreenManager::ChangeScreen(ScreenId::FloorSelect);
}

// Who could evolve now as well, but no longer once this one has.
std::vector<CardWork::Need> EvolutionScreen::FindLeftOut() const {
	const CardPtr& base = GameServer::Player().focusCard;
	// The base counts as gone too, as it won't be of its present kind afterwards.
	std::vector<CardPtr> gone = used;
	gone.push_back(base);
	auto needs = CardWork::FindNeeds(gone, base->id); // he knows what the others of its kind need
	// Whoever lacks materials even now loses no chance by this evolution.
	std::erase_if(needs, [](const auto& need) { return !need.whom->HasEvolveMaterials(); });
	return needs;
}

// What his whole team will have instead.
static std::string TellOfLeading(const Card& base, const Card& evolved) {
	// Compared by uid, since another card of the same kind may be leading.
	const auto isLed = [&](const TeamCards& team) { return team.Leader() && team.Leader()->uid == base.uid; };
	if (evolved.leaderSkillId == base.leaderSkillId ||
		!std::ranges::any_of(GameServer::Player().profile->teams, isLed))
		return {};
	return GameText::Format("evolve_leader", {{"text", evolved.LeaderSkill().Description()}});
}

void EvolutionScreen::OnSideButton2() {
	const Card& base = *GameServer::Player().focusCard;
	const Card evolved = CardWork::Evolved(base);
	if (!CanPay(base.EvolveValue())) return;
	// Copies `used`, which ShowWork clears and fills again.
	const auto evolve = [cards = used] {
		Send(GameServer::EvolveCard, cards, "evolve_refused", ScreenId::EvolutionResult);
	};
	const TeamCost after = FindTeamCost(base, evolved);
	auto dear = CardWork::DearOnes(used);
	// Cards that are made for evolution serve their purpose here, so giving them is no cause for a
	// warning.
	std::erase_if(dear, [](const CardPtr& card) { return UseOf(*card) == CardUse::Evolution; });
	const auto leftOut = FindLeftOut();
	// There is no way past the question here, unlike merging: the team's cost is told each time,
	// also when it fits.
	std::vector<std::string> lines{
		CardWork::WhyDear(dear), after.text, TellOfLeading(base, evolved), TellOfNeeds(leftOut)};
	std::erase(lines, "");
	const GameText::Values values{{"name", base.Name()}, {"coins", Common::FormatNumber(base.EvolveValue())},
		{"cards", GameText::FormatCount(int(used.size()), "unit_card")},
		{"more", fmt::format("{}", fmt::join(lines, "\n"))}};
	// Those left out don't make it a warning; they take hasGolden from the box instead.
	const bool isHarmless = dear.empty() && !after.isTooMuch;
	DialogBuilder box =
		(isHarmless ? DialogPresets::Confirm : DialogPresets::Warning)("evolve_ask", evolve, {}, values);
	if (!leftOut.empty()) box.hasGolden = false; // only he knows whom he prefers
	CardWork::ShowIn(box, dear);
	DialogBuilder::Show(std::move(box));
}

namespace {

// Lays out what both screens share; here they differ in the title and in the key of the main
// button. AddPart and AddLabel count y downwards, while Spawn takes a local position, where down
// is negative.
void BuildWork(GameObject& root, CardWorkScreen& screen, const char* title, const char* action) {
	constexpr float left = 15, step = 122.5f;
	screen.titleKey = title;
	screen.backScreen = ScreenId::CardList;
	screen.usesSideButton2 = true;
	screen.sideKey2 = action;
	screen.mainSideButton = 2;

	screen.preview = Prefab("cards/power_up").Spawn<PowerUpResultPanel>(root, {left, -182, 0});
	screen.preview->endX = left;
	GameObject& materials = AddPart(root, "materials", left, 488);
	screen.materials = materials.Add<SlidePanel>();
	screen.materials->endX = left;
	AddLabel(materials, "work_materials", 8, 14, -2,
		{.size = Look::small + 2, .colour = Look::quiet, .anchor = Anchor::Left});
	// Five cells, 122.5 apart, stand at 0 to 490.
	for (int i = 0; i < int(screen.places.size()); ++i)
		screen.places[i] = Prefab("ui/card_cell").Spawn<CardCell>(materials, {step * i, -34, 0});
	AddFrame(materials, "panel", {0, 176, 610, 100});
	AddSprite(materials, Look::common, "coin", 36, 201, -2);
	screen.price = AddLabel(materials, "", 62, 201, -2, {.anchor = Anchor::Left, .width = 530});
	screen.hint = AddLabel(
		materials, "", 20, 246, -2, {.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Left});
	screen.hint->fitScaleWidth = 570; // names are never cut
}

} // namespace

void BuildPowerUpScreen(GameObject& root) {
	auto& screen = root.Add<PowerUpScreen>();
	BuildWork(root, screen, "screen_100003", "merge_now");
	screen.usesSideButton1 = true;
	screen.sideKey1 = "merge_other";
}

void BuildEvolutionScreen(GameObject& root) {
	auto& screen = root.Add<EvolutionScreen>();
	BuildWork(root, screen, "screen_100006", "evolve_now");
	for (const Ref<CardCell>& place : screen.places) { // names of missing ones are never cut
		place->valueLabel->autoFit = false;
		place->valueLabel->fitScaleWidth = 102;
	}
	// Shares the hint's parent, so it slides along with the materials.
	GameObject& way = AddPart(*screen.hint->Object().Parent(), "way", 0, 222, -4);
	AddTouchBox(way, {0, 0, 610, 52});
	screen.way = way.Add<DimTextButton>();
	// The hint itself serves as the label, so the sentence about the missing monster's home is
	// what he touches to go there.
	screen.way->label = screen.hint;
	screen.way->onClick = [&screen] { screen.GoThere(); };
}
