/*
 * Works out what a member's skills would do now and lets the player use one. OptionsOf gathers the
 * skills on offer, each with whatever speaks against it, and both HasUsefulSkill and
 * OpenSkillDialog judge by that list. OpenSkillDialog either uses a single clear skill at once or
 * shows a window whose button leads to Use. The order of the options matters throughout: the
 * number chosen in the window is an index into them.
 */
#include "game/battle/views/team/skill_dialog.h"

#include "game/battle/rules/status.h"
#include "game/battle/views/team/member_skills.h"
#include "game/core/local_settings.h"
#include "game/net/monster.h"
#include "game/ui/dialogs/confirm_row.h"
#include "game/ui/dialogs/dialog_info_panel.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/sound/sound_manager.h"

#include <algorithm>
#include <fmt/ranges.h>

namespace {

// OptionsOf fills this by position, so a field that is added, moved or removed here must be
// changed there too.
struct Option {
	SkillChoice choice;
	int index; // among the skills of a wide member
	NormalSkill skill;
	int turnsLeft, charge;
	bool isUsable;
	bool isBlocked; // as all are now
	int boundTurns; // until its member is free
	bool isLocked;  // for good
	bool isInVain;  // a strike that nobody would feel now
	bool isAimless; // it strikes one of several, and he has chosen none
	ActiveSkill::Obstacle obstacle;
	std::string users;  // whose skills a combined one uses up
	std::string ending; // the effect that makes room for its own
};

// It lasts on enemies, but on none of these.
bool AffectsNobody(const Battle& battle, PlayerMonsterInstance& member, const ActiveSkill& skill) {
	// The status is made only to be asked whom it affects. A skill that makes no EnemyStatus is
	// not judged here and gives false, while with no active enemy the answer is true.
	const auto status = std::dynamic_pointer_cast<EnemyStatus>(skill.MakeStatus(member));
	return status && std::ranges::none_of(battle.rules.enemies,
						 [&](auto* enemy) { return enemy->IsActive() && status->Affects(*enemy); });
}

bool IsInVain(const Battle& battle, PlayerMonsterInstance& member, const ActiveSkill* skill) {
	if (!skill) return false;
	if (!skill->DealsDamage()) return AffectsNobody(battle, member, *skill);
	// The skill is judged by a sample hit of ten times the attack, 5000 for an attack of 500, not
	// by its own strength.
	const Hit hit{.amount = 10 * member.Attack(),
		.element = member.stats.element,
		.attacker = &member,
		.subtractDefence = false};
	const auto hurts = [&](EnemyInstance* enemy) {
		// A damage of 1 still counts as nothing.
		return enemy->IsActive() && battle.rules.ComputeDamage(hit, *enemy) > 1;
	};
	if (skill->StrikesOne() && battle.rules.targetEnemy) return !hurts(battle.rules.targetEnemy);
	const auto& enemies = battle.rules.enemies;
	// With no active enemy at all a strike is not in vain; otherwise it is if it hurts none of
	// them.
	return std::ranges::any_of(enemies, &EnemyInstance::IsActive) && std::ranges::none_of(enemies, hurts);
}

bool IsAimless(const Battle& battle, const ActiveSkill* skill) {
	return skill && skill->StrikesOne() && !battle.rules.targetEnemy &&
		   std::ranges::count_if(battle.rules.enemies, &EnemyInstance::IsActive) > 1;
}

std::string NamesOf(const std::vector<PlayerMonsterInstance*>& members) {
	std::vector<std::string> names;
	for (const auto* member : members) names.push_back(Monster(member->stats.monsterId).Name());
	return fmt::format("{}", fmt::join(names, ", "));
}

std::string FindEnding(const Battle& battle, PlayerMonsterInstance& member, const ActiveSkill* skill) {
	const auto& effects = battle.rules.teamEffects;
	// While the panel has room, nothing has to end.
	if (!skill || effects.size() < BattleController::panelSize) return {};
	const auto own = std::dynamic_pointer_cast<CountdownStatus>(skill->MakeStatus(member));
	const auto isAlike = [&](const auto& effect) { return effect->kind == own->kind; };
	// own is checked first because isAlike reads its kind. If an effect of that kind is already
	// there, the new one pushes out no other.
	const bool comes = own && std::ranges::none_of(effects, isAlike);
	return comes ? NormalSkill(effects.front()->skillId).Name() : "";
}

std::vector<Option> OptionsOf(const Battle& battle, PlayerMonsterInstance& member) {
	std::vector<Option> options;
	// A missing skill gets a charge of -1 and counts as locked.
	const auto add = [&](SkillChoice choice, int index, int id, int turnsLeft, const ActiveSkill* skill) {
		options.push_back({choice, index, NormalSkill(id), turnsLeft, skill ? skill->GetCharge() : -1,
			member.CanUseSkill(choice, index), battle.rules.skillBlockCount > 0, member.boundTurns,
			!skill || skill->IsLocked(), IsInVain(battle, member, skill), IsAimless(battle, skill),
			skill && !skill->CanUse() ? skill->GetObstacle() : ActiveSkill::Obstacle::Other,
			choice == SkillChoice::Combined ? NamesOf(member.combineMembers) : "",
			FindEnding(battle, member, skill)});
	};
	// The combined skill goes in first, so it is the one selected at the start whenever it is
	// usable.
	if (!member.IsWide() && member.ChooseCombineSkill())
		add(SkillChoice::Combined, 0, member.combineSkill->id, member.stats.skillTurnsLeft,
			member.combineSkill.get());
	const auto skills = SkillsOf(member);
	for (int i = 0; i < int(skills.size()); ++i)
		add(SkillChoice::Own, i, skills[i].id, skills[i].turnsLeft, skills[i].skill.get());
	return options;
}

const char* WordsFor(ActiveSkill::Obstacle obstacle) {
	switch (obstacle) {
	case ActiveSkill::Obstacle::NoGems: return "battle_skill_no_gems";
	case ActiveSkill::Obstacle::NoWounds: return "battle_skill_no_wounds";
	case ActiveSkill::Obstacle::NoStrength: return "battle_skill_no_strength";
	case ActiveSkill::Obstacle::SameEffect: return "battle_skill_same_effect";
	default: return "battle_skill_useless";
	}
}

// Having no target, or ending another effect, does not make a skill useless.
bool IsUseful(const Option& option) { return option.isUsable && !option.isInVain; }

// What the skill does and uses up and, if something speaks against it now, what.
std::string Describe(const Option& option) {
	std::string text = option.skill.GetDescription(option.charge);
	if (!option.users.empty())
		text += "\n" + GameText::Format("battle_skill_combined", {{"names", option.users}});
	if (option.isLocked) return text;
	if (IsUseful(option) && option.ending.empty())
		return option.isAimless ? text + "\n" + GameText::Get("battle_skill_aimless") : text;
	// The first reason that fits is told. A usable skill that is not in vain gets this far only
	// with an ending to name. If nothing blocks or binds an unusable one, 3 turns left tell of its
	// charge, and 0 of its obstacle.
	const auto why = option.isBlocked                     ? GameText::Get("battle_skill_blocked")
					 : option.boundTurns > 0              ? BondText(option.boundTurns)
					 : option.isUsable && option.isInVain ? GameText::Get("battle_skill_in_vain")
					 : option.isUsable      ? GameText::Format("battle_skill_ends", {{"name", option.ending}})
					 : option.turnsLeft > 0 ? ChargeText(option.turnsLeft)
											: GameText::Get(WordsFor(option.obstacle));
	return text + "\n<color=#ff6b5cff>" + why + "</color>";
}

void Use(const SkillUse& use, const Option& option) {
	// The call may still turn the skill down, and then the sound is the only answer.
	if (!use(option.choice, option.index)) SoundManager::Se().Play(SoundId::Refused);
}

// A button for each skill, and below them what the chosen one does.
void AskWhich(DialogBuilder& box, const std::vector<Option>& options) {
	// The objects wait out of view until the dialog takes them in.
	DialogInfoPanel& about = DialogInfoPanel::Create();
	const auto describe = [&about](
							  const Option& option) { about.Setup(option.skill.Name(), Describe(option)); };
	const auto first = std::ranges::find(options, true, &Option::isUsable);
	const bool anyUsable = first != options.end();
	// With none usable the first is described all the same, so the list must not be empty.
	describe(anyUsable ? *first : options.front());
	// Nobody uses one while he reads of another.
	const auto show = [=](const Option& option) {
		describe(option);
		// Button 0 is the one that OpenSkillDialog adds first. With no usable skill it is disabled
		// from the start and stays so.
		if (anyUsable) DialogWindow::SetButtonDisabled(0, !option.isUsable);
	};

	// The loop must go by reference, since the selected option is found by its address. The tap
	// handlers keep copies, because the list belongs to the caller and they run later.
	for (const Option& option : options) {
		LabelButton& choice = ConfirmRow::Create(option.skill.Name(), {160, 70}, Look::small);
		box.AddChoice({.target = choice.Object(),
			.onTap = [show, option] { show(option); },
			.selected = anyUsable && &option == &*first,
			.plain = !option.isUsable});
	}
	box.AddExtra(about.Object());
}

} // namespace

bool HasUsefulSkill(const Battle& battle, PlayerMonsterInstance& member) {
	return std::ranges::any_of(OptionsOf(battle, member), IsUseful);
}

void OpenSkillDialog(const Battle& battle, PlayerMonsterInstance& member, SkillUse use) {
	const auto options = OptionsOf(battle, member);
	if (options.empty()) return SoundManager::Se().Play(SoundId::Refused);

	const bool anyUsable = std::ranges::any_of(options, &Option::isUsable);
	// A strike without a chosen target still counts as clear and goes off without a question.
	const bool isClear = options.size() == 1 && IsUseful(options.front()) && options.front().ending.empty();
	if (isClear && !LocalSettings::Instance().confirmSkillUse) return Use(use, options.front());
	SoundManager::Se().Play(anyUsable ? SoundId::Confirm : SoundId::Refused);

	DialogBuilder box;
	if (options.size() == 1) {
		box.title = options.front().skill.Name();
		box.SetMessage(Describe(options.front()));
	} else {
		box.title = Monster(member.stats.monsterId).Name();
		AskWhich(box, options);
	}
	box.centerMessage = true;
	// Nothing here can ever be used, so there is no choice to offer but closing the window.
	if (std::ranges::all_of(options, &Option::isLocked)) {
		box.AddButton(GameText::Get("button_ok"));
		return DialogBuilder::Show(std::move(box));
	}
	// It holds copies of the options and of the callback, since it runs after this function has
	// returned.
	const auto useChosen = [=] { Use(use, options[DialogBuilder::SelectedChoice()]); };
	box.AddButton({.text = GameText::Get("battle_skill_use"), .onClick = useChosen, .disabled = !anyUsable});
	DialogBuilderButton cancel{.text = GameText::Get("button_cancel")};
	// Cancelling is suggested when something could be used but all of it would be in vain.
	cancel.highlighted = anyUsable && std::ranges::none_of(options, IsUseful);
	box.AddButton(std::move(cancel));
	DialogBuilder::Show(std::move(box));
}
