#include "game/lessons/menu_guide.h"

#include "engine/engine.h"
#include "game/cards/card_show.h"
#include "game/cards/team_work.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/lessons/narrator.h"
#include "game/net/game_server.h"
#include "game/net/progress_step.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/screen_space.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/lucky_draw.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/popup_menu.h"
#include "game/ui/widgets/text_field.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr float lookEvery = 0.1f, depth = -1500;
constexpr float readingTime = 2.5f; // what a touch has brought up can be read
constexpr float plateTime = 6;      // what an area says of itself lies where the hand would point
constexpr float sway = 4;           // so far may the middle of what swells move
constexpr float handReach = 60;     // below what it touches

struct Hint {
	std::string_view button;  // its name or text
	std::string_view text;    // none: the screen says it itself
	bool isAnyAsGood = false; // of that name
};

// What leads on from a screen: the first of these buttons that can be touched.
struct Signpost {
	int step, screen;
	std::vector<Hint> hints;
	GuideLight light = GuideLight::Frame;
};

struct Visit {
	int screen;
	bool wasAtGoal; // the screen of the last signpost
};

struct MenuLesson {
	int first, next; // steps
	std::vector<Signpost> way;
	bool (*isDone)(const Visit&);
};

// The uppermost golden button; the way back; who is best to be used up; the team's free place, and who may
// take it; who would make a complete team better, or one that costs too much cheaper; "Choose" for such a
// one.
constexpr std::string_view golden = "*", back = "<", food = "+", gap = "_", newMember = "@",
						   betterMember = "^", cheaperMember = "%", chooseMember = "!";

bool HasLeftGoal(const Visit& visit) { return visit.wasAtGoal; }

// From 0; 5: the team is complete.
int FreePlace() {
	const auto& slots = GameServer::Player().ActiveTeam().slots;
	return int(std::ranges::find(slots, nullptr) - slots.begin());
}

// Else there is one that can be fed to others, or take a free place.
bool AreAllInTeams() {
	const auto& cards = GameServer::Player().profile->cards.cards;
	return std::ranges::all_of(cards, [](const auto& card) { return card.second->IsInTeamSet(); });
}

// A bun, or one that he has twice: nobody misses it.
bool IsSpare(const Card& card) {
	return card.maxLevel == 1 || GameServer::Player().profile->cards.CountCardsOfKind(card.id) > 1;
}

bool HasFood() {
	return std::ranges::any_of(GameServer::Player().profile->cards.cards,
		[](const auto& entry) { return !entry.second->IsInTeamSet() && IsSpare(*entry.second); });
}

// By so much; he may have let somebody evolve.
int TooDearBy() {
	const PlayerState& player = GameServer::Player();
	return player.ActiveTeam().TotalCost() - player.profile->user.cost;
}

bool HasLookedAtTeam(const Visit& visit) {
	return HasLeftGoal(visit) && TooDearBy() <= 0 && (FreePlace() == 5 || AreAllInTeams());
}

// The machine shows what came out of it without the header, which comes back at the end.
bool HasDrawn(const Visit& visit) {
	return visit.screen == ScreenId::DrawMachine && !ScreenManager::CurrentScreen()->usesHeader &&
		   UiCamera::IsHeaderShown();
}

constexpr const char* moreKey = "knows_more";

// He has found out by himself what is behind the last button, or has left the options.
bool KnowsMore(const Visit& visit) {
	return HasLeftGoal(visit) || (visit.screen == ScreenId::AreaMap && PrefsStore::GetBool(moreKey, false));
}

bool CanDraw() { return GameServer::Player().profile->DrawPoints() > 0; }

const std::vector<MenuLesson>& Lessons() {
	using namespace ProgressStep;
	static const std::vector<MenuLesson> lessons{
		{0, firstBattle, {{0, ScreenId::AreaMap, {{"area 1", "guide_welcome"}}, GuideLight::Round}},
			[](const Visit&) { return false; }},
		{homecoming, firstFloor,
			{{founding, ScreenId::NameEntry, {{"button_ok", ""}}},
				{5, ScreenId::StarterChoice, {{"starter", "", true}}},
				{5, ScreenId::StarterConfirm, {{"starter_take", ""}}}},
			[](const Visit&) { return GameServer::HasPlayer(); }},
		{firstFloor, growing,
			{{firstFloor, ScreenId::AreaMap, {{"area 1", "guide_area"}}, GuideLight::Round},
				{7, ScreenId::FloorList, {{"row/stage", "guide_stage"}}},
				{8, ScreenId::FloorSelect, {{"row/floor", "guide_floor"}}},
				{9, ScreenId::SupportSelect, {{"row/helper", "guide_helper", true}}, GuideLight::Everywhere},
				{11, ScreenId::TeamConfirm, {{"battle_start", "guide_start"}}, GuideLight::Everywhere},
				{13, ScreenId::FloorResult, {}}},
			[](const Visit&) { return GameServer::Player().profile->user.exp > 0; }},
		{growing, drawing,
			{{growing, ScreenId::AreaMap, {{"menu 3", "guide_cards"}}},
				{17, ScreenId::FirstChoice,
					{{"ui/card_cell", "guide_card"}, {"card_choose", "guide_choose"}}},
				{17, ScreenId::CardList, {{"card_power_up", "guide_grow"}, {"ui/card_cell", "guide_card"}}},
				{17, ScreenId::CardChoice, {{"ui/card_cell", "guide_card"}}},
				{18, ScreenId::PowerUp, {{"merge_now", "guide_merge"}, {"ui/card_cell", "guide_feed"}}},
				{19, ScreenId::CardPick,
					{{"pick_done", "guide_taken"}, {food, "guide_food"}, {"ui/card_cell", "guide_food"}}},
				{26, ScreenId::PowerUpResult, {{golden, ""}}}},
			[](const Visit& visit) {
				const bool isWatching = visit.screen == ScreenId::PowerUpResult;
				const bool hasDoneIt = PrefsStore::GetBool(PowerUpResultScreen::seenKey, false);
				return HasLeftGoal(visit) || (!isWatching && (hasDoneIt || !HasFood()));
			}},
		{drawing, teaming,
			{{drawing, ScreenId::AreaMap, {{"menu 4", "guide_shop"}}},
				{29, ScreenId::Shop, {{"shop_draws", "guide_draws"}}},
				{30, ScreenId::Offers, {{"offer_machine", "guide_machine"}}},
				{31, ScreenId::DrawMachine, {{golden, "guide_draw"}}}},
			[](const Visit& visit) {
				return visit.screen == ScreenId::DrawMachine ? HasDrawn(visit)
															 : HasDrawnBefore() || !CanDraw();
			}},
		{teaming, setting,
			{{teaming, ScreenId::AreaMap, {{"menu 2", "guide_team"}}, GuideLight::Everywhere},
				{34, ScreenId::Team, {{gap, "guide_gap"}, {"place 5", "guide_place"}}},
				{35, ScreenId::MemberPick,
					{{cheaperMember, "guide_cheaper"}, {newMember, "guide_new_member"},
						{chooseMember, "guide_choose"}, {betterMember, "guide_member"}, {back, "guide_stay"}},
					GuideLight::Everywhere}},
			HasLookedAtTeam},
		{setting, lastGuided + 1,
			{{setting, ScreenId::AreaMap, {{"menu 6", "guide_more"}}},
				{38, ScreenId::OthersMenu, {{"more_options", "guide_others"}}},
				{39, ScreenId::Options, {{back, "guide_options"}}, GuideLight::Everywhere}},
			KnowsMore},
	};
	return lessons;
}

const MenuLesson* CurrentLesson() {
	const int step = ProgressStep::Get();
	const auto lesson = std::ranges::find_if(
		Lessons(), [step](const MenuLesson& lesson) { return step >= lesson.first && step < lesson.next; });
	return lesson == Lessons().end() ? nullptr : &*lesson;
}

bool IsGolden(const TapButton& button) {
	const auto* label = dynamic_cast<const LabelButton*>(&button);
	return label && (label->IsSelected() || label->plainSprite == "button");
}

bool IsCalled(const GameObject& object, std::string_view name) {
	if (object.Name() == name) return true;
	if (!TextTable::Has(name)) return false;
	const std::string text = GameText::Get(name);
	return std::ranges::any_of(
		object.GetInTree<TextLabel>(), [&](const TextLabel* label) { return label->Text() == text; });
}

bool IsBack(const TapButton& button) {
	const ScreenBase* screen = ScreenManager::CurrentScreen();
	return screen && screen->titleBar && screen->titleBar->back.Get() == &button;
}

// Of those whom he doesn't miss, who gives most.
std::pair<bool, int> WorthAsFood(const CardCell& cell) {
	const CardPtr& card = cell.Data().card;
	if (!card || !cell.selectable) return {};
	return {IsSpare(*card), card->ValueAWithBonus()};
}

// A fighter whom the team can afford.
bool IsNewMember(const TapButton& button) {
	const auto* cell = dynamic_cast<const CardCell*>(&button);
	const CardPtr card = cell ? cell->Data().card : nullptr;
	return card && cell->tappable && card->maxLevel > 1 && !card->IsInTeamSet();
}

// Than whoever makes room for him, and the team loses no element.
bool IsBetter(const CardPtr& card) {
	const auto& slots = GameServer::Player().ActiveTeam().slots;
	const CardPtr& leaving = slots.at(GameServer::Player().Of<TeamWork>().place);
	const auto fights = [&](const CardPtr& member) {
		return member && member != leaving && member->element == leaving->element;
	};
	return leaving && leaving->rarity < card->rarity &&
		   (card->element == leaving->element || std::ranges::any_of(slots, fights));
}

bool IsBetterMember(const TapButton& button) {
	if (!IsNewMember(button)) return false;
	const CardCell& cell = dynamic_cast<const CardCell&>(button);
	return cell.selectable && IsBetter(cell.Data().card);
}

// Whoever is to leave a complete team should be worse.
bool IsWorthChoosing(const CardPtr& card) {
	return card && (FreePlace() < 5 || TooDearBy() > 0 || IsBetter(card));
}

bool IsCheaperMember(const TapButton& button) {
	if (TooDearBy() <= 0 || !IsNewMember(button)) return false;
	const CardPtr& leaving =
		GameServer::Player().ActiveTeam().slots.at(GameServer::Player().Of<TeamWork>().place);
	const int cost = dynamic_cast<const CardCell&>(button).Data().card->cost;
	return leaving && leaving->cost - cost >= TooDearBy();
}

bool IsBestFood(const TapButton& button) {
	const auto* cell = dynamic_cast<const CardCell*>(&button);
	const auto* list = dynamic_cast<const GridListScreen*>(ScreenManager::CurrentScreen());
	if (!cell || !list) return false;
	const auto worth = WorthAsFood(*cell);
	return worth.second > 0 && std::ranges::none_of(list->Cells(),
								   [&](const CardCell* other) { return WorthAsFood(*other) > worth; });
}

bool Fits(const TapButton& button, std::string_view name) {
	if (name == back) return IsBack(button);
	if (name == food) return IsBestFood(button);
	if (name == newMember) return FreePlace() < 5 && IsNewMember(button);
	if (name == cheaperMember) return IsCheaperMember(button);
	if (name == betterMember) return IsBetterMember(button);
	if (name == chooseMember)
		return IsCalled(button.Object(), "card_choose") && IsWorthChoosing(PopupMenu::ShownCard());
	if (name == gap) return button.Object().Name() == fmt::format("place {}", FreePlace() + 1);
	return name == golden ? IsGolden(button) && !IsBack(button) : IsCalled(button.Object(), name);
}

Vec2 MiddleOf(const BoxCollider& box) {
	const Vec3 centre = box.WorldBounds().centre;
	return {centre.x, -centre.y};
}

Vec2 SizeOf(const BoxCollider& box) { return glm::round(Vec2(box.WorldBounds().size)); }

// No other button lies before it.
bool IsReachable(const TapButton& button, Vec2 place) {
	if (!ScreenSpace::RectContains({0, 0, screenSize.x, screenSize.y}, place)) return false;
	for (GameObject* object : ScreenSpace::PickAll(
			 *UiCamera::GetCamera(), ScreenSpace::DesignToScreen(place), {Layer::Interface})) {
		const auto* other = object->Get<TapButton>();
		if (other == &button) return true;
		if (other && !other->passThrough) return false;
	}
	return false;
}

// Those that can be touched, from above and from the left.
std::vector<BoxCollider*> FindButtons(std::string_view name) {
	std::vector<BoxCollider*> found;
	for (BoxCollider* box : Engine::Get().world.colliders) {
		const GameObject& object = box->Object();
		if (!box->IsEnabled() || !object.IsActiveInTree()) continue;
		const auto* button = object.Get<TapButton>();
		if (!button || !button->enabled || !Fits(*button, name)) continue;
		const auto* label = dynamic_cast<const LabelButton*>(button);
		if ((!label || !label->IsDisabled()) && IsReachable(*button, MiddleOf(*box))) found.push_back(box);
	}
	std::ranges::sort(found, {}, [](const BoxCollider* box) {
		const Vec2 at = MiddleOf(*box);
		return std::pair(int(at.y), int(at.x));
	});
	return found;
}

bool IsInTitle(Vec2 place) { return place.y < 170; }

// The hand leaves in view what the button says.
Vec2 TipFor(Vec2 middle, Vec2 size, GuideLight light) {
	constexpr float share = 0.3f, most = 35, menuTop = 840, row = 400, besideTexts = 0.24f;
	if (light == GuideLight::Round) return middle + size * Vec2(share, -share);
	if (middle.y > menuTop || IsInTitle(middle)) return middle;
	return middle + Vec2(size.x > row ? besideTexts * size.x : 0, std::min(share * size.y, most));
}

// He writes something there, and finds the way himself.
bool IsForm(const ScreenBase& screen) { return !screen.Object().GetInTree<TextField>().empty(); }

bool MayShow() {
	const PlayerState& player = GameServer::Player();
	return ProgressStep::IsActive() && player.profile && !player.inBattle && !DialogBuilder::IsOpen() &&
		   ScreenManager::CurrentPhase() == ScreenManager::Phase::Idle && ScreenManager::CurrentScreen();
}

void AskToLeave() {
	DialogBuilder::Show(
		DialogPresets::Warning("lesson_leave", [] { ProgressStep::Set(ProgressStep::finished); }));
}

} // namespace

// What only swells or shines stays the same.
bool MenuGuide::Sight::operator==(const Sight& other) const {
	return box == other.box && glm::distance(middle, other.middle) < sway && text == other.text;
}

bool MenuGuide::IsStill(const Sight& sight) const {
	return sight.box && glm::distance(MiddleOf(*sight.box), sight.middle) < sway && MayShow() &&
		   IsReachable(*sight.box->Object().Get<TapButton>(), sight.middle);
}

// Whoever did as he was shown sees what comes of it, even where the same leads on. The narrator's
// button stays until it is released.
void MenuGuide::LetRead() {
	pause -= Time().Delta();
	const auto touches = Engine::Get().input.Touches();
	if (!shown.box || touches.empty()) return;
	if (Narrator::HasButtonAt(ScreenSpace::ScreenToDesign(touches.front().position))) return;
	heeded = shown;
	pause = shown.light == GuideLight::Round ? plateTime : readingTime;
}

void MenuGuide::Update() {
	LetRead();
	if (shown.middle != Vec2(0) && !IsStill(shown)) Show({}); // covered, closing or gone
	wait -= Time().Delta();
	if (wait > 0) return;
	wait = lookEvery;
	if (!MayShow()) return Show({});

	const int screen = ScreenManager::CurrentScreenKind();
	FollowSteps(screen);
	Sight now = Look(screen);
	if (pause > 0 && now == heeded)
		Show({});
	else if (now == seen)
		Point(now, screen); // what moves is not pointed at
	seen = std::move(now);
}

void MenuGuide::FollowSteps(int screen) {
	if (screen == ScreenId::OthersMenu && !PrefsStore::GetBool(moreKey, false))
		PrefsStore::SetBool(moreKey, true);
	const MenuLesson* lesson = CurrentLesson();
	if (!lesson) return;
	const int goal = lesson->way.back().screen;
	const bool wasAtGoal = goalScreen == goal && screen != goal;
	if (screen == goal) goalScreen = goal;
	if (lesson->isDone({screen, wasAtGoal})) {
		ProgressStep::Set(lesson->next);
		goalScreen = 0;
		if (lesson->next <= ProgressStep::lastGuided) return FollowSteps(screen);
		ProgressStep::Set(ProgressStep::battles);
		return DialogBuilder::Show(DialogPresets::Notice("lesson_end"));
	}
	for (const Signpost& post : lesson->way)
		if (post.screen == screen && post.step > ProgressStep::Get()) ProgressStep::Set(post.step);
}

void MenuGuide::Point(const Sight& sight, int screen) {
	Show(sight);
	const MenuLesson* lesson = CurrentLesson();
	if (!sight.text.empty() && told.lesson != lesson->first) told = {lesson->first, screen};
}

MenuGuide::Sight MenuGuide::Look(int screen) const {
	const MenuLesson* lesson = CurrentLesson();
	if (!lesson) return {};
	const auto find = [](const std::vector<Hint>& hints, GuideLight light) -> Sight {
		for (const auto& [button, text, isAnyAsGood] : hints) {
			const auto found = FindButtons(button);
			if (found.empty()) continue;
			std::vector<Vec2> tips;
			for (const BoxCollider* box : found)
				tips.push_back(TipFor(glm::round(MiddleOf(*box)), SizeOf(*box), light));
			if (!isAnyAsGood) tips.resize(1);
			return {std::string(text), *found.front(), glm::round(MiddleOf(*found.front())), light, tips};
		}
		return {};
	};
	const auto here = std::ranges::find(lesson->way, screen, &Signpost::screen);
	if (here != lesson->way.end()) {
		Sight sight = find(here->hints, here->light);
		// Whoever may stay as long as he likes reads only once that he may go back.
		if (sight.box && sight.box == heeded.box && IsBack(*sight.box->Object().Get<TapButton>()))
			sight.text.clear();
		return sight;
	}
	// Whoever looks around elsewhere reads once where to go, and is left in peace until he is on the way
	// again.
	const bool knows = told.lesson == lesson->first && told.screen != screen;
	if (knows || IsForm(*ScreenManager::CurrentScreen())) return {};
	return find(lesson->way.front().hints, lesson->way.front().light);
}

void MenuGuide::Show(const Sight& sight) {
	if (sight == shown) return;
	shown = sight;
	GuideMask::Hide();
	GuidePointer::Hide();
	Narrator::Hide();
	if (!sight.box) return;
	if (!root) root = AddPart(*UiCamera::RootTransform(), "guide", 0, 0, depth);
	const bool isFromAbove = sight.light == GuideLight::Round || IsInTitle(sight.middle);
	GuidePointer::Touch(*root, sight.tips, -20, isFromAbove);
	if (sight.text.empty()) return;
	const Vec2 size = SizeOf(*sight.box), corner = sight.middle - size / 2.0f;
	GuideMask::Show(*root, {corner.x, corner.y, size.x, size.y}, 0, sight.light);
	// What it tells about stays in sight, and the screen's own buttons can be touched.
	const ScreenBase& screen = *ScreenManager::CurrentScreen();
	const bool isTaken =
		corner.y + size.y + handReach > Narrator::low.top || screen.usesSideButton1 || screen.usesSideButton2;
	Narrator::Show(*root, isTaken ? Narrator::high : Narrator::low, -10, GameText::Get(sight.text),
		GameServer::HasPlayer() ? AskToLeave : Fn()); // who is nobody yet has no lessons to skip
}
