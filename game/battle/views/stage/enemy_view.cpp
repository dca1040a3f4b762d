/*
 * Shows one enemy from the rules' data: a body in the landscape, and a touch box, gauge, marks,
 * statuses and wish on the board's plane. Build makes the parts and keeps a pointer to the enemy,
 * so it comes before every other call and the enemy must outlive the view. The refreshing methods
 * read that enemy anew and change what differs; hits and healing go through them as well and then
 * hand their amounts to the numbers. Local positions count upwards from the feet, while the places
 * given to the helpers that add parts count downwards, hence the many minus signs.
 */
#include "game/battle/views/stage/enemy_view.h"

#include "engine/engine.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/status.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_palette.h"
#include "game/battle/views/board_touch.h"
#include "game/battle/views/gauge_bar.h"
#include "game/battle/views/signs.h"
#include "game/battle/views/stage/effects.h"
#include "game/battle/views/stage/hit_numbers.h"
#include "game/battle/views/stage/wish_ring.h"
#include "game/battle/views/stage/wish_view.h"
#include "game/ui/effects/courses.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/shards.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>
#include <optional>
#include <span>

namespace {

constexpr const char *sprites = "battle/sprites", *gems = "battle/gems";

// Below the feet the gauge with the turns at its left end, above it the row of marks.
constexpr float gaugeTop = 1, gaugeHeight = 18, plateSize = 27, gemSize = 22;
constexpr float statusY = -14, statusSize = 28, markSize = 34;
// Counted downwards from the feet, so it is negative for a place above them; PopUp turns the sign
// round.
constexpr float highest =
	BattleLayout::wishesY + 44 - BattleLayout::enemyGround; // of what comes below a wish
constexpr float highestMark = BattleLayout::enemyGround - BattleLayout::headerHeight - 24;
constexpr float actionSize = 74;
constexpr float hpSeconds = 0.4f;

Sprite& AddSign(GameObject& parent, std::string_view name, Vec2 place, float z, float size) {
	auto& sign = AddSprite(parent, sprites, name, place.x, place.y, z);
	sign.FitTo({size, 0});
	return sign;
}

std::string GemOf(int element) { return fmt::format("gem_{}", element); }

// Enemies without an attribute get default terms, which spares the callers a test for null.
EnemyTerms TermsOf(const EnemyInstance& enemy) {
	return enemy.stats.attribute ? enemy.stats.attribute->GetTerms() : EnemyTerms();
}

// Empties the reference as well, because the refreshing methods take a filled one to mean that the
// sign is there. An empty one may be passed.
void Remove(Ref<Sprite>& sign) {
	if (sign) Destroy(sign->Object());
	sign = {};
}

} // namespace

// The order matters: the body gives the height for touch box and numbers, the shards must be there
// before the ring and the body's states take them, and the wish before its ring. Refresh comes
// last, since it writes into nearly all of these parts.
void EnemyView::Build(const EnemyInstance& shown, float scale, BattleCameras& cameras) {
	enemy = &shown;
	const EnemyUnit& unit = *shown.stats.unit;
	halfWidth = unit.width * scale / 2;
	const Vec3 place = Object().LocalPosition();
	// The body hangs under the enemies' camera and not under this object, so hiding, fading and
	// destroying have to reach it separately.
	body = AddPart(*cameras.enemies, "enemy", place.x, -place.y).Add<EnemyBody>();
	body->Build(unit.monsterId, EnemyBody::SideOf(unit) * scale);

	const float height = body->Size().y;
	AddTouchBox(Object(), {-halfWidth, -height, 2 * halfWidth, height + gaugeTop + gaugeHeight});
	button = Object().Add<BoardButton>();

	numbers = Object().Add<HitNumbers>();
	numbers->height = height;

	signs = AddPart(Object(), "signs").Add<GroupFader>();
	GameObject& all = signs->Object();
	// The plate's centre lies 15.5 from the left edge. With a half width of 60 that is -44.5, and
	// the bar runs from -31 less its inset to 49, where the gem has its centre and covers the
	// bar's end.
	const float left = -halfWidth + plateSize / 2 + 2, barLeft = left + plateSize / 2 - GaugeBar::inset;
	const Rect bar{barLeft, gaugeTop, halfWidth - barLeft - gemSize / 2, gaugeHeight};
	gauge = AddGaugeBar(all, bar, 0, Effects::Tint(shown.stats.element));
	gem = AddSprite(
		all, gems, GemOf(shown.stats.element), halfWidth - gemSize / 2, bar.y + gaugeHeight / 2, -1);
	gem->FitTo({gemSize, 0});
	turnsPlate = AddSign(all, "turns", {left, gaugeTop + gaugeHeight / 2}, -1, plateSize);
	turnsLabel = AddDigits(turnsPlate->Object(), 0, 0, -1, 18);
	shards = AddPart(Object(), "shards", 0, 0, -7).Add<Shards>();
	AddStatusSlots();
	wish = AddPart(all, "wish").Add<WishView>();
	wish->room = 2 * halfWidth - 4;
	AddRing();
	body->states->front = AddPart(all, "covers", 0, 0, 1);
	body->states->shards = shards;
	body->states->ownElement = unit.element;
	Refresh();
}

// Around the body, as far as neighbours and header leave room.
void EnemyView::AddRing() {
	constexpr float mark = 14; // half of one
	const float middle = Middle(), high = BattleLayout::enemyGround - BattleLayout::headerHeight - mark;
	wish->ring = AddPart(signs->Object(), "ring", 0, -middle, -8).Add<WishRing>();
	wish->ring->shards = shards;
	// The tightest of three limits wins. A body 200 wide with a half width of 90 would like 116,
	// but the side allows 83; the last limit keeps the ring's top below the header.
	wish->ring->radius = std::min({0.58f * body->Size().x, halfWidth - mark / 2, high - middle});
}

// The wish goes before the marks, because RefreshMarks asks whether it is shown and then leaves
// out the mark.
void EnemyView::Refresh(float seconds) {
	RefreshGauge(seconds);
	RefreshCountdown(enemy->stats.turnsToAttack);
	RefreshWish();
	RefreshMarks();
	RefreshStatuses();
}

// The body isn't a child of this object and would stay in the landscape without this.
void EnemyView::OnDestroy() {
	if (body) Destroy(body->Object());
}

float EnemyView::Middle() const { return body->Size().y / 2; }

// Coming and going

void EnemyView::Hide() {
	body->SetAlpha(0);
	button->SetEnabled(false);
	signs->FadeOut(0);
}

// Hiding first lets body and signs start from nothing, whatever they showed before.
void EnemyView::Appear(float seconds) {
	Hide();
	body->FadeTo(1, seconds);
	body->Form(seconds);
	button->SetEnabled(true);
	signs->FadeIn(seconds);
}

// The body stays in sight. Pick and arrow hang on this object and not on the fading group, so they
// are taken away one by one.
void EnemyView::HideSigns(float seconds) {
	button->SetEnabled(false);
	signs->FadeOut(seconds);
	ShowPicked(false);
	HideArrow();
}

// Hits

void EnemyView::ShowHit(const HitOnEnemy& hit) {
	// Damage of 1 or less doesn't count as having come through. The flag has to be set before
	// RefreshStatuses, which decides by it whether the body still shows a shield.
	isShieldBroken |= hit.damage > 1;
	RefreshGauge(hpSeconds);
	RefreshStatuses();
	body->Flinch(hit.first ? 1.3f : 0.8f);
	if (hit.damage > 1) wish->Strike();
	// Set before the number is thrown, since its place depends on it.
	numbers->isHeadFree = !wish->IsShown();
	numbers->ShowHit(hit);
}

void EnemyView::MendShield() {
	// The flag is cleared in the same step, so a second call does nothing until another hit breaks
	// the shield.
	if (std::exchange(isShieldBroken, false)) RefreshStates();
}

void EnemyView::ShowHealing(float amount) {
	RefreshGauge(hpSeconds);
	numbers->ShowHealing(amount);
}

// Each element has its own clock, and a refused burst doesn't set it back. Hits every 0.1 seconds
// therefore burst at 0, 0.2 and 0.4. The element is used as an index and must lie below
// Element::count.
bool EnemyView::MayBurst(int element) {
	constexpr double pause = 0.18;
	const double now = Time().Now();
	if (now - lastBurst[element] < pause) return false;
	lastBurst[element] = now;
	return true;
}

// Signs

void EnemyView::RefreshGauge(float seconds) {
	const float ratio = enemy->stats.HpRatio();
	// The alpha is taken over from the bar as it is, and only the hue follows the element, which
	// may change during the battle.
	gauge->bar->colour = Colour(Vec3(Effects::Tint(enemy->stats.element)), gauge->bar->colour.a);
	gem->SetEnabled(enemy->stats.element != Element::none);
	if (gem->IsEnabled()) gem->Show(GemOf(enemy->stats.element));
	seconds > 0 ? gauge->SetValue(ratio, seconds) : gauge->SetValueNow(ratio);
}

// Four turns and more are white, three and two have the colour for soon, one and less the colour
// for late, with a pulse. The body gets the same number for its anger.
void EnemyView::RefreshCountdown(int turns) {
	body->turnsToAttack = turns;
	turnsLabel->Write(turns);
	const Colour colour = turns > 3 ? Colour(1) : turns > 1 ? BattlePalette::soon : BattlePalette::late;
	turnsLabel->colour = turnsPlate->colour = colour;
	// The pulse repeats without end, so it is stopped and the size set back before a new one may
	// start; else it would go on after the count has risen again.
	StopTweens(turnsPlate->Object());
	turnsPlate->Object().SetLocalScale(Vec3(1));
	if (turns <= 1) {
		Tween(turnsPlate->Object()).Scale(1.22f, 0.45f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	}
}

void EnemyView::AddStatusSlots() {
	// Narrow enemies get smaller slots so that all fit into their width. A half width of 40 gives
	// four slots of 20, with centres from -30 to 30.
	const float size = std::min(statusSize, 2 * halfWidth / float(slots.size()));
	for (int i = 0; i < int(slots.size()); ++i) {
		const Vec2 place{-halfWidth + size * (float(i) + 0.5f), statusY};
		auto& icon = Signs::Add(signs->Object(), "1", place, -2, size);
		icon.Object().SetActive(false);
		slots[i] = {icon, AddDigits(icon.Object(), 7, 7, -1, 17)};
	}
}

// The body's states take in every status, the slots just the first ones that fit.
void EnemyView::RefreshStatuses() {
	RefreshStates();
	for (std::size_t i = 0; i < slots.size(); ++i) {
		const auto& [icon, count] = slots[i];
		const bool isUsed = i < enemy->statuses.size();
		// Asked before the icon is switched on. A slot that was empty counts as new and gets the
		// punch and the shine; a status that moves into a slot already in use changes the picture
		// quietly.
		const bool isNew = isUsed && !icon->Object().IsActive();
		icon->Object().SetActive(isUsed);
		if (!isUsed) continue;
		Signs::Show(*icon, std::to_string(enemy->statuses[i]->iconId));
		count->Write(enemy->statuses[i]->GetCountText());
		if (!isNew) continue;
		Tween(icon->Object()).Punch(1.5f, 0.4f);
		// The user may be null, and then the shine has the tint of no element.
		const auto user = enemy->statuses[i]->user;
		body->Shine(Effects::Tint(user ? user->stats.element : Element::none));
	}
}

void EnemyView::RefreshMarks() {
	// Over its head or, where there is no room, at its shoulder: between two alike nobody would know whose it
	// is.
	const float above = body->Size().y - 8;
	// A body 120 wide has its mark 20 to the right of the middle when there is room above, else
	// 43, at the shoulder. The next step also keeps it within the enemy's own width.
	const float aside = above < highestMark ? body->Size().x / 6 : (body->Size().x - markSize) / 2;
	const float right = std::min(halfWidth - markSize / 2 - 2, aside),
				marksY = -std::clamp(above, 44.0f, highestMark);
	// What it asks for begins with its sign.
	if (enemy->attributeMark == 0 || wish->IsShown()) {
		// A mark that is out of sight goes without shards.
		if (mark && mark->Object().IsActiveInTree()) shards->Break(*mark);
		Remove(mark);
	} else if (!mark) {
		// Made just when there is none, so that further refreshes don't repeat the punch.
		mark =
			Signs::Add(signs->Object(), std::to_string(enemy->attributeMark), {right, marksY}, -3, markSize);
		Tween(mark->Object()).Punch(1.6f, 0.4f);
		AddMadeGem(TermsOf(*enemy));
	}
	// After the mark has come or gone, because the cards hang on it.
	RefreshStack();
	if (enemy->danger == Danger::None) {
		Remove(danger);
	} else if (!danger) {
		danger = AddSign(signs->Object(), "danger", {right, marksY}, -4, markSize);
		Tween(danger->Object()).Scale(1.25f, 0.4f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	}
	// Placed at each refresh, not just when made: the mark beside it may have come or gone since,
	// and the two must not cover each other.
	if (danger) danger->Object().SetLocalPosition({mark ? right - markSize : right, -marksY, -4});
}

// What it makes of the board's gems, in turn with those that it takes for that.
void EnemyView::AddMadeGem(const EnemyTerms& terms) {
	if (terms.to == Element::none) return;
	Sprite& gem = AddSprite(mark->Object(), gems, GemOf(terms.to), markSize / 3, markSize / 3, -1);
	gem.FitTo({markSize / 2, 0});
	if (terms.from != Element::none) Motion::Alternate(gem, GemOf(terms.from), GemOf(terms.to));
}

// Who acts every few turns has a card behind its mark for each turn to wait, and one goes with each.
void EnemyView::RefreshStack() {
	// Terms of three turns give two cards, at (-6, -5) and (-12, -10), each farther behind the
	// mark. When the count falls, the farthest card breaks first.
	constexpr float aside = -6, up = 5, shade = 0.75f;
	// The cards are children of the mark, so without it there are just references left to drop.
	if (!mark) return stack.clear();
	const int waiting = std::max(TermsOf(*enemy).turns - 1, 0);
	for (; int(stack.size()) > waiting; stack.pop_back()) {
		if (stack.back()->Object().IsActiveInTree()) shards->Break(*stack.back());
		Remove(stack.back());
	}
	while (int(stack.size()) < waiting) {
		const auto place = float(stack.size() + 1);
		Sprite& card = Signs::Add(mark->Object(), std::to_string(enemy->attributeMark),
			{aside * place, -up * place}, 0.4f * place, markSize);
		card.colour = Colour(Vec3(shade), 1);
		Motion::Tilt(card.Object());
		stack.push_back(card);
	}
}

// An enemy without an attribute leaves the wish as it is.
void EnemyView::RefreshWish() {
	if (const auto& attribute = enemy->stats.attribute)
		wish->Show(attribute->GetDemand(), attribute->GetBonds(), enemy->attributeMark);
}

// Reckons downwards on the screen, where the greater y is the lower place. The wish sits 20 above
// the body, but a tall body can't push it past the limit, which is the signs' row if its left edge
// lies beyond their end, else the line for wishes. This holds for the wish's present width.
void EnemyView::PlaceWish(float signsEnd) {
	constexpr float above = 20;
	const bool isBeside = Object().LocalPosition().x - wish->Width() / 2 > signsEnd;
	const float highest = isBeside ? BattleLayout::signsY : BattleLayout::wishesY;
	const float y = std::max(BattleLayout::enemyGround - body->Size().y - above, highest);
	wish->Object().SetLocalPosition(BattleLayout::At({0, y - BattleLayout::enemyGround}, -8));
}

void EnemyView::ShowAction() {
	if (enemy->attributeMark != 0)
		PopUp(Signs::Add(Object(), std::to_string(enemy->attributeMark), {0, 0}, -9, actionSize));
}

void EnemyView::ShowElement(int element) {
	constexpr float spinSeconds = 0.6f, toRest = 2;
	// Two whole turns, so the gem shows the same face at both ends.
	constexpr Vec3 twiceRound{0, -720, 0};
	auto& gem = AddSprite(Object(), gems, GemOf(element), 0, 0, -9);
	gem.FitTo({actionSize, 0});
	PopUp(gem);
	Motion::Lead(gem.Object(), Motion::Channel::Angles, twiceRound, spinSeconds, toRest);
}

void EnemyView::PopUp(Sprite& sign) {
	// Ten above the body's middle, thus at 110 for a height of 200. For tall bodies the second
	// value puts the sign's upper edge exactly at the limit.
	const float top = std::min(Middle() + 10, -highest - actionSize / 2);
	sign.Object().SetLocalPosition({0, top, -9});
	Motion::PopUp(sign.Object());
}

// States

namespace {

// Signs of enemies that hits hardly hurt until something is done about it.
constexpr int shields[] = {28, 51, 85, 86, 87, 92, 93, 94, 185, 194, 200};
constexpr int rages[] = {18, 52, 53, 54, 55, 56, 57, 190};
constexpr float usualFury = 10; // at most; who grows beyond it is golden from the start
constexpr int poisoner = 25;    // of the team
constexpr float strongPoison = 0.3f;
constexpr int changers[] = {22, 86, 185};
constexpr std::pair<int, int> stances[] = {{204, 2}, {205, 3}, {206, 1}}; // and their colours
constexpr float mostLost = 0.8f;                                          // no rage grows beyond that

bool IsAmong(std::span<const int> signs, int sign) { return std::ranges::count(signs, sign) > 0; }

// How a sign of a skill is seen on the body.
std::optional<BodyState> StateOf(int sign, int element) {
	using enum BodyState::Kind;
	constexpr std::pair<int, BodyState::Kind> known[] = {
		{2, Ice}, {1, Stone}, {19, Sleep}, {5, Poison}, {6, Poison}, {183, Fire}, {184, Confusion}};
	for (const auto& [own, kind] : known)
		if (own == sign) return BodyState{kind};
	// Both ends of the two ranges belong to them. Signs in neither range nor table have no look on
	// the body.
	const bool isSpell = (sign >= 32 && sign <= 36) || (sign >= 173 && sign <= 177);
	return isSpell ? std::optional(BodyState{Spell, element}) : std::nullopt;
}

} // namespace

// Needs both an attribute and a mark. A demand from the list or one for combos shields until it is
// met; guards among the bonds shield even then.
bool EnemyView::IsShielded() const {
	const auto& attribute = enemy->stats.attribute;
	if (!attribute || enemy->attributeMark == 0) return false;
	const EnemyDemand demand = attribute->GetDemand();
	const bool asks = IsAmong(shields, enemy->attributeMark) || demand.combos > 0;
	return (asks && demand.state != EnemyDemand::State::Met) || !attribute->GetBonds().guards.empty();
}

// Gathers the whole list anew and hands it over at once, so a state that is no longer added is no
// longer in it.
void EnemyView::RefreshStates() {
	body->still = enemy->frozen;
	std::vector<BodyState> states;
	// Signs 5 and 6 both mean poison, and an enemy with both gets that state once.
	const auto add = [&](BodyState state) {
		if (!std::ranges::count(states, state)) states.push_back(state);
	};
	const int mark = enemy->attributeMark, element = enemy->stats.element;
	for (const auto& status : enemy->statuses) {
		const auto state = StateOf(status->iconId, element);
		const bool isAwake = state && state->kind == BodyState::Sleep && !enemy->frozen; // after a hit
		if (state && !isAwake) add(*state);
	}
	const bool growsByLosses = mark == 18 || mark == 190;
	const EnemyTerms terms = TermsOf(*enemy);
	const float least = terms.factor > usualFury ? 0.5f : 0;
	// With 60 of 100 HP left the fury is 0.4 / 0.8 = 0.5, and from 20 down it is full. Terms above
	// the usual factor start at half. Marks that don't grow by losses have full fury throughout.
	body->states->fury = growsByLosses ? std::clamp((1 - enemy->stats.HpRatio()) / mostLost, least, 1.0f) : 1;
	// Comparing with exactly 1 works, as the clamp returns its upper bound itself. Gold takes the
	// place of rage, so the body never gets both.
	const bool isFierce = growsByLosses && (body->states->fury == 1 || least > 0),
			   hasRisen = enemy->stats.maxHp > enemy->stats.unit->maxHp;
	if (isFierce || hasRisen)
		add({BodyState::Gold});
	else if (IsAmong(rages, mark) && body->states->fury > 0)
		add({BodyState::Rage});
	if (mark == poisoner) add({terms.amount < strongPoison ? BodyState::Venom : BodyState::DenseVenom});
	for (const auto& [sign, colour] : stances)
		if (sign == mark) add({BodyState::Stance, colour});
	if (IsAmong(changers, mark)) add({BodyState::Aura, element});
	// Either its own demand or another enemy's protection is enough, but a hit that came through
	// hides both until MendShield.
	if (!isShieldBroken && (isWarded || IsShielded())) add({BodyState::Shield});
	body->states->Show(states);
}

// The old sign goes first in either case, so picking twice leaves one.
void EnemyView::ShowPicked(bool on) {
	Remove(pick);
	if (!on) return;
	pick = AddSign(Object(), "pick", {0, -Middle()}, -5, body->Size().y * 1.15f);
	Motion::Spin(pick->Object(), -60);
	Motion::TapPop(pick->Object());
}

// Shows nothing for an element that is neither strong nor weak here. It reads the wish's place, so
// PlaceWish should have run before.
void EnemyView::ShowArrow(int element) {
	const int own = enemy->stats.element;
	const bool isStrong = Element::IsAdvantage(element, own);
	if (enemy->outOfPlay || enemy->GetWeakness() == Element::none) return;
	if (!isStrong && !Element::IsDisadvantage(element, own)) return;
	constexpr float free = BattleLayout::enemyGround - BattleLayout::signsY - 24;
	constexpr float apart = 58; // from what it asks for: over it if there is room, else under it
	float top = std::min(body->Size().y + 8, free);
	const float plate = wish->Object().LocalPosition().y;
	// With the arrow at 208 and the wish at 180 they are 28 apart, too close. It moves up to 238
	// if that is still free, else down to 122.
	if (wish->IsShown() && std::abs(top - plate) < apart)
		top = plate + apart <= free ? plate + apart : plate - apart;
	arrow = AddSign(Object(), isStrong ? "arrow" : "arrow_weak", {0, -top}, -6, isStrong ? 56 : 40);
	if (isStrong) arrow->Object().SetLocalAngles({0, 0, 180});
	Tween(arrow->Object()).MoveY(top + 10, 0.45f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}

void EnemyView::HideArrow() { Remove(arrow); }
