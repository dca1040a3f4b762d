#pragma once

#include "game/data/fields.h"

// The tables that describe the game's world. Each record is one line, its columns joined by "|".
namespace master {

enum class StageKind { Normal = 1, Tower = 6, Hidden = 11 };

struct Stage {
	int id = 0, kind = 1, number = 0, area = 0, scene = 1, order = 0;
	std::string name;
	int state = 0; // 0 closed, 1 open, 2 cleared: what the player's world says, not the table
	bool seen = false;
	int music = 0, bossMusic = 0, eventZone = 0, progressTotal = 0;
	bool hasPrompt = false;

	static constexpr int leastColumns = 14;
	static void Columns(auto& s, auto& column) {
		column(s.id)(s.kind)(s.number)(s.area)(s.scene)(s.order)(s.name)(s.state)(s.seen)(s.music);
		column(s.bossMusic)(s.eventZone)(s.progressTotal)(s.hasPrompt);
	}
};

// What one player sees of a stage.
struct StageState {
	int id = 0, state = 0;
	bool seen = false;

	static constexpr int leastColumns = 3;
	static void Columns(auto& s, auto& column) { column(s.id)(s.state)(s.seen); }
};

struct Floor {
	int id = 0, stage = 0, slot = 0, stamina = 0;
	int itemsNeeded = 0; // diamonds, paid on entry
	int locks = 0, unlocked = 0;
	int boxesNeeded = 0; // free places in the card box; only a warning
	int costLimit = 0;   // 0: none
	std::string rule;
	int music = 0, bossMusic = 0;
	int turnLimit = 0; // 0: none
	int endRule = 0;
	bool special = false;
	std::string name;
	int guard = 0;
	int boss = 0; // the strongest of those who wait at its end; the server fills it in

	int Cost(bool half) const { return half ? (stamina + 1) / 2 : stamina; }
	bool IsLocked() const { return locks > 0 && unlocked == 0; }

	static constexpr int leastColumns = 17;
	static void Columns(auto& f, auto& column) {
		column(f.id)(f.stage)(f.slot)(f.stamina)(f.itemsNeeded)(f.locks)(f.unlocked)(f.boxesNeeded);
		column(f.costLimit)(f.rule)(f.music)(f.bossMusic)(f.turnLimit)(f.endRule)(f.special)(f.name);
		column(f.guard)(f.boss);
	}
};

// A card of the team that a floor lends. It is nobody's own, and has a number that no own card has.
struct LentCard {
	int id = 0, floor = 0, monster = 0, level = 1, skill = 1;

	static constexpr int leastColumns = 5;
	static void Columns(auto& c, auto& column) { column(c.id)(c.floor)(c.monster)(c.level)(c.skill); }
};

// Who fights on a floor that lends a team, the leader first. Empty: the player's own do.
std::vector<int> LentTeam(const std::map<int, LentCard>& cards, int floor);

struct EventZone {
	int id = 0, order = 0, start = 0, end = 0, mark = 0;
	std::string name;
	std::vector<int> stages;

	static constexpr int leastColumns = 7;
	static void Columns(auto& z, auto& column) {
		column(z.id)(z.order)(z.start)(z.end)(z.mark)(z.name)(z.stages);
	}
};

struct Skill {
	int id = 0, minCooldown = 0, baseCooldown = 0, maxLevel = 0;

	static constexpr int leastColumns = 4;
	static void Columns(auto& s, auto& column) { column(s.id)(s.minCooldown)(s.baseCooldown)(s.maxLevel); }
};

struct Monster;

struct TeamSkill {
	int id = 0, reserved = 0;
	std::string condition; // race:n, element:n, monsters:id,id… or empty
	int leastCount = 0;

	static constexpr int leastColumns = 2;
	static void Columns(auto& s, auto& column) { column(s.id)(s.reserved)(s.condition)(s.leastCount); }

	// The kinds of those in a team who meet the condition; none unless they suffice.
	std::optional<std::vector<int>> FindMembers(const std::vector<const Monster*>& team) const;
};

struct CombineSkill {
	int id = 0, reserved = 0, leastCardLevel = 0;
	std::string kind; // "Listed": the listed monsters together
	std::vector<int> monsters, skills;

	static constexpr int leastColumns = 6;
	static void Columns(auto& s, auto& column) {
		column(s.id)(s.reserved)(s.leastCardLevel)(s.kind)(s.monsters)(s.skills);
	}
};

// A value that grows by the same amount each level.
struct Linear {
	int base = 0, growth = 0;
	int At(int level) const;
};

struct Range {
	int min = 0, max = 0;
};

// One kind of monster, with the arithmetic that game and server must agree on.
struct Monster {
	int id = 1, rarity = 0, cost = 0;
	int racialType = 0; // 1-9
	int element = 0;    // 1-5
	int subElement = 0, slots = 0, bookOrder = 0;
	float pictureWidth = 0, pictureHeight = 0;
	int maxLevel = 1, expFactor = 1, attackInterval = 1;
	int leaderSkillId = 0, activeSkillId = 0;
	Linear mergeExp, salePrice, coins;
	Range hp, attack, recovery;
	Linear enemyHp, enemyAttack;
	int enemyDefence = 0;
	int typeMark = 0; // 20, 21, 22, 24, 32, 36, 37, 41, 42, 43: counted as evolution materials
	int evolvesInto = 0;
	std::vector<int> materials;
	int effectIndex = 1;
	int group = 0; // shared by monsters that merge well
	bool flag = false;
	std::string text;

	static constexpr int leastColumns = 43;
	static void Columns(auto& m, auto& column) {
		int unused = 0, material[5] = {};
		for (std::size_t i = 0; i < m.materials.size() && i < 5; ++i) material[i] = m.materials[i];

		column(m.id)(m.rarity)(m.cost)(m.racialType)(m.element)(m.subElement)(m.slots)(m.bookOrder);
		column(m.pictureWidth)(m.pictureHeight)(m.maxLevel)(m.expFactor)(m.attackInterval);
		column(m.leaderSkillId)(m.activeSkillId)(m.mergeExp.base)(m.mergeExp.growth)(m.salePrice.base);
		column(m.salePrice.growth)(m.coins.base)(m.coins.growth)(unused)(m.hp.min)(m.hp.max);
		column(m.attack.min)(m.attack.max)(m.recovery.min)(m.recovery.max)(m.enemyHp.base);
		column(m.enemyHp.growth)(m.enemyAttack.base)(m.enemyAttack.growth)(m.enemyDefence)(m.typeMark);
		column(m.evolvesInto)(material[0])(material[1])(material[2])(material[3])(material[4])(unused);
		column(unused)(m.effectIndex)(unused)(m.group)(m.flag)(m.text);

		if constexpr (!std::is_const_v<std::remove_reference_t<decltype(m)>>) {
			m.materials.clear();
			std::copy_if(std::begin(material), std::end(material), std::back_inserter(m.materials),
				[](int id) { return id != 0; });
		}
	}

	// Total experience at which a card reaches the level.
	int ExpForLevel(int level) const;
	int LevelForExp(int exp) const;
	int MaxExp() const { return ExpForLevel(maxLevel); }

	// 0 to 1, by the curve of the racial type.
	float GrowthAt(int level) const;
	// Each boost adds 0.3 %.
	int StatAt(Range stat, int level, int boosts = 0) const;

	// Coins that merging one material into a card of this level costs.
	static int MergePrice(int level) { return level * 100; }
	// How much more this monster gives when it is merged into the target.
	float MergeBonus(const Monster& target, float sameElement = 1.5f, float sameGroup = 1.5f) const {
		return (element == target.element ? sameElement : 1) *
			   (group > 0 && group == target.group ? sameGroup : 1);
	}
	int EvolvePrice() const { return maxLevel * 100 * static_cast<int>(materials.size()); }
};

// Where a monster is found, the best floor first.
struct Home {
	int id = 0;
	std::vector<int> floors;

	static constexpr int leastColumns = 2;
	static void Columns(auto& h, auto& column) { column(h.id)(h.floors); }
};

// What its owner has made of a monster.
struct Grown {
	const Monster* kind = nullptr;
	int exp = 0, level = 1, skill = 1, boosts = 0;
};

// The beasts with whom a player begins, in their first forms.
inline constexpr std::array firstTeam{1, 4, 7, 10, 13};

inline constexpr int mostBoosts = 100;

// How much more experience an event brings, by UserRecord::boost.
double EventFactor(int event);

// One monster takes in others.
struct Merge {
	struct Terms {
		int mostSkill = 1; // the level that its skill can reach
		int event = 0;     // UserRecord::boost
		float sameElement = 1.5f, sameGroup = 1.5f;
	};
	Merge(const Grown& before, const std::vector<Grown>& materials, const Terms&);

	Grown result;
	int price = 0, gain = 0; // coins, experience
	int boosts = 0;          // with those that it can't hold
};

// It keeps its experience, its boosts and, where the new form uses the same skill, that skill's level.
Grown Evolve(const Grown& before, const Monster& next);

// The draw machine: how often each rarity comes, beside the others. Spirits only come for friend points.
// The guide tells it as well: guide_14_text.
inline constexpr std::array<int, 7> friendDraws{0, 70, 100, 29, 0, 1}, paidDraws{0, 0, 36, 60, 0, 4};
std::vector<const Monster*> MonstersToDraw(const std::map<int, Monster>&, bool paid);
// Those that are no evolution of another.
std::vector<const Monster*> BaseMonsters(const std::map<int, Monster>&);

inline constexpr int largestCardBox = 200;
inline constexpr int placesAtOnce = 5;    // by which a card box grows for its price
inline constexpr int pointsForDraw = 200; // friend points

// Total experience at which each player level starts; entry 0 is level 1.
const std::vector<int>& PlayerLevels();

// The lines of an authored text file, without blank ones and those that begin with "#".
std::vector<std::string> ReadLines(std::string_view text);

} // namespace master
