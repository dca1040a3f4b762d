/*
 * Turns what the battle reports about the team into motion of the icons, the gauge, the combo
 * count and the signs. Show keeps the battle and puts Build off; until the icons stand, Update and
 * RefreshSigns return early and IconOf gives null. Charges stamp chargedAt, and WhenCharged delays
 * what changes at that same time until the gems have landed. Lost hit points gather in loss until
 * TeamHit accounts for them or the next Update shows them as a hit.
 */
#include "game/battle/views/team/team_view.h"

#include "engine/engine.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/skill.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/board_touch.h"
#include "game/battle/views/member_place.h"
#include "game/battle/views/team/combo_view.h"
#include "game/battle/views/team/member_icon.h"
#include "game/battle/views/team/member_skills.h"
#include "game/battle/views/team/sign_row.h"
#include "game/battle/views/team/skill_cut_in.h"
#include "game/battle/views/team/skill_dialog.h"
#include "game/battle/views/team/skill_info.h"
#include "game/battle/views/team/team_gauge.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

constexpr float chargeFlight = 0.4f;           // from the gems to the team
constexpr int packSkill = 210;                 // calls the whole team …
constexpr int packShow = 431, burstShow = 432; // … as one that does nothing else; another one bursts

static bool HasExtraSounds(int skill) { return skill == 433 || skill == 435 || skill == 437; }

void TeamView::Show(Battle& shown) {
	battle = &shown;
	After(0, [this] { Build(); }); // the team is formed when the battle starts
}

void TeamView::Build() {
	// The order matters: IconOf uses the member's listIndex as the index into icons.
	for (const auto& member : battle->rules.members) icons.push_back(AddIcon(*member));
	gauge->ShowHitPoints(battle->team.hp, battle->team.maxHp, 0);
	// This comes after the icons, since it does nothing while there are none.
	RefreshSigns();
}

MemberIcon& TeamView::AddIcon(PlayerMonsterInstance& member) {
	for (const auto& skill : SkillsOf(member)) LoadExtraSounds(skill.id);
	auto& icon = MemberIcon::Create(*row, member, MemberArea(*battle, member));
	icon.button->tapped = [this, &member] {
		const bool isRunning = battle->state.phase == Phase::Running;
		// A tap counts only in a running battle, after the enemies' entrance and while the stage
		// takes input.
		if (!isRunning || isEntering || !battle->stage.IsInputFree()) return;
		// The battle may have gone on, or away, while the player was asked.
		const auto use = [self = Ref<TeamView>(*this), position = member.listIndex](
							 SkillChoice choice, int index) {
			// If the view is gone the answer is true, so the dialog doesn't take it for a skill
			// that failed. The member is looked up again by its position, as another may have
			// relieved it while the question was open.
			return !self || self->battle->rules.members[position]->UseSkill(choice, index);
		};
		OpenSkillDialog(*battle, member, use);
	};
	icon.button->held = [this, &member] { info = AddSkillInfo(Object(), member); };
	icon.button->released = [this] {
		if (info) Destroy(info);
	};
	return icon;
}

bool TeamView::LoadExtraSounds(int skill) {
	constexpr float chord = 0.75f, seconds = 1; // with which it begins to end
	// One pair of sounds serves all these skills, so the first of them loads it and later calls
	// find it there.
	if (!HasExtraSounds(skill) || greatSound) return false;
	greatSound = Engine::Get().resources.Load<Sound>("battle/useGreat");
	greatEnd = Sound::Cut(greatSound, chord, seconds);
	return true;
}

MemberIcon* TeamView::IconOf(const PlayerMonsterInstance& member) const {
	const auto place = std::size_t(member.listIndex);
	// The cast turns a negative index into a huge one, so the single comparison covers that case
	// too.
	return place < icons.size() ? icons[place].Get() : nullptr;
}

// What a match charges counts at once, but is seen when it has flown there.
void TeamView::WhenCharged(Fn show) {
	// Only a change at exactly the time of the last charge belongs to it and waits the 0.4
	// seconds.
	if (chargedAt == Time().Now())
		After(chargeFlight, std::move(show));
	else
		show();
}

bool TeamView::CloseText() { return signs->Close(); }

void TeamView::Update() {
	if (icons.empty()) return;
	// What is left here was claimed by no hit. Losses of 30 and 20 since the last update show as
	// one of 50, and the exchange sees to it that they show once.
	if (loss < 0) gauge->ShowHit(std::exchange(loss, 0.0f));
	const bool free = battle->stage.IsInputFree() || battle->board.IsDragging();
	// The entrance itself accounts for one block, which shall not look like a seal: alone it gives
	// 1 - 1 = 0, while a second block gives 2 - 1 = 1 and seals the icons.
	const int blocks = battle->rules.skillBlockCount - (isEntering ? 1 : 0);
	for (const auto& member : battle->rules.members) {
		MemberIcon& icon = *IconOf(*member);
		// While the player can't act, only members with an attack to show and the one using its
		// skill stay bright.
		icon.SetBright(free || member->stats.attackTarget > 0 || actingMember == member.get());
		icon.SetSealed(!member->canAct || blocks > 0, member->boundTurns);
	}
	ShowHint();
}

// For who hesitates while a skill is ready, and has used none yet.
void TeamView::ShowHint() {
	constexpr float patience = 6;
	// The pointer is shared, so one that somebody else shows is neither replaced nor hidden from
	// here.
	const bool isOtherShown = GuidePointer::current && !hint;
	const bool mayTap = !knowsSkills && battle->stage.IsInputFree() && !battle->board.IsDragging() &&
						!isOtherShown && !BoardTouchDispatcher::IsCovered() &&
						Engine::Get().input.Touches().empty();
	// A single update in which a condition fails, such as a finger on the screen, sets the time
	// back to 0, and that 0 also takes the hint away below.
	idle = mayTap ? idle + Time().Delta() : 0;
	// If no skill is ready yet, idle stays above the limit and the search is repeated, so the hint
	// comes as soon as one is.
	if (idle >= patience && !hint) {
		std::vector<Vec2> ready; // whoever beats an enemy first
		for (const auto& member : battle->rules.members) {
			if (!HasUsefulSkill(*battle, *member)) continue;
			const bool beats = std::ranges::any_of(battle->rules.enemies, [&](const EnemyInstance* enemy) {
				return enemy->IsActive() && enemy->GetWeakness() == member->stats.element;
			});
			// Later finds go in front of earlier ones: if A beats nobody but B and C do, the order
			// is C, B, A.
			ready.insert(beats ? ready.begin() : ready.end(), MemberPlace(*battle, *member));
		}
		if (!ready.empty()) hint = GuidePointer::Touch(Object(), std::move(ready), BattleDepth::labels);
	} else if (idle == 0 && hint) {
		GuidePointer::Hide();
	}
}

// Members

void TeamView::MemberCharged(const PlayerMonsterInstance& member, int, Vec2) {
	chargedAt = Time().Now();
	if (auto* icon = IconOf(member)) After(chargeFlight, [icon] { icon->Flash(); });
}

void TeamView::AttackChanged(const PlayerMonsterInstance& member, float seconds) {
	auto* icon = IconOf(member);
	if (!icon) return;
	// The attack is copied now, because the member's value may have changed again by the time the
	// gems arrive.
	WhenCharged(
		[icon, seconds, attack = member.stats.attackTarget] { icon->attack->ShowValue(attack, seconds); });
}

void TeamView::AttackTaken(const PlayerMonsterInstance& member) {
	if (auto* icon = IconOf(member)) {
		icon->Hop();
		icon->attack->Settle(0.5f);
	}
}

void TeamView::MemberTouched(const PlayerMonsterInstance& member) {
	if (auto* icon = IconOf(member)) icon->Hop();
}

void TeamView::MemberMarked(const PlayerMonsterInstance& member, bool on) {
	if (auto* icon = IconOf(member)) icon->SetMarked(on);
}

void TeamView::SkillChargeChanged(const PlayerMonsterInstance& member) {
	if (auto* icon = IconOf(member)) icon->ShowSkills(member);
}

void TeamView::SkillStarted(const PlayerMonsterInstance& member, const ActiveSkill& skill, float seconds) {
	actingMember = &member;
	// SkillFinished and ShowEffect read the id from here. It stays set after the skill has
	// finished, while actingMember is cleared.
	actingSkill = skill.id;
	knowsSkills = true;
	HasExtraSounds(skill.id) ? SoundManager::Se().PlayClip(greatSound) : PlayBattleSound("use");
	if (member.specialModel && skill.id == packSkill)
		ShowPackCutIn(Object(), *battle, &member);
	else
		ShowSkillCutIn(Object(), member, skill.id, seconds);
	const Vec3 place = BattleLayout::At(MemberPlace(*battle, member), BattleDepth::effects);
	Prefab(fmt::format("battle/flash_{}", member.stats.element)).Spawn(Object(), place);
	if (auto* icon = IconOf(member)) icon->Flash();
}

void TeamView::SkillFinished(const PlayerMonsterInstance& member) {
	actingMember = nullptr;
	if (HasExtraSounds(actingSkill)) SoundManager::Se().PlayClip(greatEnd);
	SkillChargeChanged(member);
}

void TeamView::MemberRelieved(const PlayerMonsterInstance&, const PlayerMonsterInstance& coming) {
	if (icons.empty()) return;
	// This is a reference into the list, so the assignment below puts the new icon in the same
	// place and IconOf keeps finding it. The member is taken from the rules because AddIcon needs
	// one it may change.
	auto& icon = icons[coming.listIndex];
	icon->Remove();
	icon = AddIcon(*battle->rules.members[coming.listIndex]);
	icon->ShowPortraitFrame();
}

// Whose volley flies moves with each shot.
void TeamView::TeamShot(const ShotAtEnemy& shot) {
	// The kind is a set of bits, of which only this one matters here. Members hop for their
	// ordinary attacks in AttackTaken.
	const bool isSkill = shot.hit.kind & skillHit;
	if (const auto icon = isSkill && shot.hit.attacker ? IconOf(*shot.hit.attacker) : nullptr) icon->Hop();
}

// Hit points

void TeamView::RecoveryCharged(float, int, Vec2) { chargedAt = Time().Now(); }

void TeamView::TurnRecoveryChanged(float total) {
	WhenCharged([this, total] { gauge->ShowRecovery(total); });
}

// Whoever struck the team is told of next, if anybody did.
void TeamView::TeamHpChanged(float change) {
	if (change > 0) gauge->ShowHeal(change);
	// Only losses are added: changes of -30 and +50 leave -30, so healing can't hide a loss.
	loss += std::min(change, 0.0f);
	gauge->ShowHitPoints(battle->team.hp, battle->team.maxHp);
}

void TeamView::TeamHit(float damage, const EnemyInstance*, int) {
	gauge->ShowHit(damage);
	// The hit has just been counted with its own damage. Without this, the next Update would show
	// the same loss a second time.
	loss = 0;
}

void TeamView::HitsShown() { gauge->EndHits(); }

void TeamView::TeamDefeated() {
	for (const auto& icon : icons) icon->SetDown(true);
	gauge->EndHits();
}

void TeamView::TeamRevived() {
	for (const auto& icon : icons) icon->SetDown(false);
	gauge->ShowHitPoints(battle->team.hp, battle->team.maxHp);
}

// Matches

void TeamView::GroupCleared(const GroupClear& group) { combos->CountGroup(group, battle->board.rowCount); }

void TeamView::ComboFinished(int comboCount) {
	// The factor grows from 1 with each bonus step: a rate of 0.25 and 4 steps, for instance, give
	// 2.
	combos->ShowTotal(comboCount, 1 + battle->board.comboRate * float(battle->board.bonusSteps));
}

void TeamView::TeamAttackFinished() { combos->EndTotal(); }

// A move that costs no turn ends without an attack.
void TeamView::BoardBrightened() { combos->EndTotal(0.7f); }

// What is active

void TeamView::RefreshSigns() {
	if (icons.empty()) return;
	constexpr const char* poison = "25";
	const auto active = Signs::OfBattle(*battle);
	gauge->SetPoisoned(std::ranges::count(active, poison, &Sign::name) > 0);
	signs->Show(active);
}

void TeamView::ShowEffect(const BattleEffect& effect) {
	if (effect.name == "waitingStreak") RefreshSigns();
	if (effect.name == "show" && effect.member) {
		// The effect brings the member but not the skill, so the id kept by SkillStarted chooses
		// the picture.
		if (actingSkill == packShow)
			ShowPackCutIn(Object(), *battle, effect.member);
		else
			ShowAlone(Object(), *effect.member, actingSkill == burstShow);
	}
}

// With a resume pending isEntering stays false, so skills needn't wait for EntranceFinished.
void TeamView::WaveBuilt() { isEntering = !battle->state.resumePending; }

void TeamView::EntranceFinished() { isEntering = false; }
