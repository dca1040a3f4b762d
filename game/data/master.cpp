/*
 * Works out what the tables only imply: a card's level and stats, the outcome of merging and
 * evolving, which monsters can be drawn, and the experience at which player levels start. Merge
 * and Evolve both end in SetExp, which bounds the experience and derives the level from it, so the
 * two agree in their results. MonstersToDraw narrows the list of BaseMonsters, and both return
 * pointers into the caller's map, which must outlive them.
 */
#include "game/data/master.h"

#include <set>

namespace master {

// The 1.0 makes this a sum of doubles, so a high level can't overflow an int before the clamp.
int Linear::At(int level) const { return ClampToInt(base + growth * (level - 1.0)); }

std::vector<int> LentTeam(const std::map<int, LentCard>& cards, int floor) {
	std::vector<int> team;
	// The map runs by ascending id, so the lowest id on the floor leads the team.
	for (const auto& [id, card] : cards)
		if (card.floor == floor) team.push_back(id);
	return team;
}

std::optional<std::vector<int>> TeamSkill::FindMembers(const std::vector<const Monster*>& team) const {
	const std::size_t colon = condition.find(':');
	const std::string kind = condition.substr(0, colon);
	const auto wanted = SplitNumbers(colon == std::string::npos ? "" : condition.substr(colon + 1));
	const auto isWanted = [&](int number) { return std::ranges::find(wanted, number) != wanted.end(); };

	std::vector<int> members;
	for (const Monster* monster : team) {
		const bool meets = kind == "race"       ? isWanted(monster->racialType)
						   : kind == "element"  ? isWanted(monster->element)
						   : kind == "monsters" ? isWanted(monster->id)
												: kind.empty();
		// Its kind: a helper's card may bear the number of an own one.
		if (meets) members.push_back(monster->id);
	}
	const bool allThere = kind != "monsters" || std::ranges::all_of(wanted, [&](int monster) {
		return std::ranges::find(members, monster) != members.end();
	});
	// No value means that the skill fails. With a leastCount of 0 and an empty condition, an empty
	// team still yields a list, though an empty one.
	if (int(members.size()) < leastCount || !allThere) return {};
	return members;
}

// Experience per level squared, before the kind's own factor.
static constexpr double expScale = 52.061641693115234;

// With an expFactor of 1, level 3 needs 4 * 52.06 = 208.2, rounded up to 209.
int Monster::ExpForLevel(int level) const {
	const auto steps = static_cast<float>(level - 1.0);
	const double perStep = expFactor * expScale;
	return ClampToInt(std::ceil(static_cast<float>(steps * steps * perStep)));
}

int Monster::LevelForExp(int exp) const {
	if (expFactor <= 0) return 1;
	const float steps = std::sqrt(static_cast<float>(exp / (expFactor * expScale)));
	// Rounding may leave this estimate a level short, so it is then raised against ExpForLevel,
	// but never lowered.
	int level = std::min(ClampToInt(std::floor(steps)) + 1, maxLevel);
	while (level < maxLevel && ExpForLevel(level + 1) <= exp) ++level;
	return level;
}

float Monster::GrowthAt(int level) const {
	// Level 1 already lies above 0. Halfway to maxLevel the three curves give about 0.63, 0.35 and
	// 0.5.
	const float part = static_cast<float>(level) / static_cast<float>(std::max(maxLevel, 1));
	switch (racialType) {
	case 2: return std::pow(part, 2.0f / 3);
	case 3:
	case 5: return std::pow(part, 1.5f);
	default: return part;
	}
}

int Monster::StatAt(Range stat, int level, int boosts) const {
	const int base =
		ClampToInt(std::floor(stat.min + (stat.max - stat.min) * static_cast<double>(GrowthAt(level))));
	// Boosts act on the floored base: 150 with 10 boosts is 154.5, so 155. The cast to float drops
	// the tiny excess of 0.003f; without it, 1000 with one boost would become 1004 instead of
	// 1003.
	return ClampToInt(std::ceil(static_cast<float>(base * (1 + boosts * static_cast<double>(0.003f)))));
}

static void SetExp(Grown& card, int exp) {
	card.exp = std::clamp(exp, 0, card.kind->MaxExp());
	card.level = card.kind->LevelForExp(card.exp);
}

double EventFactor(int event) { return event <= 0 ? 1 : event == 1 ? 1.5 : 2; }

Merge::Merge(const Grown& before, const std::vector<Grown>& materials, const Terms& terms)
	: result(before), boosts(before.boosts) {
	for (const Grown& material : materials) {
		const Monster& eaten = *material.kind;
		price += Monster::MergePrice(before.level);
		const int usual =
			static_cast<int>(eaten.mergeExp.At(material.level) *
							 eaten.MergeBonus(*before.kind, terms.sameElement, terms.sameGroup));
		// Fractions are dropped twice, after the bonus and after the event: a usual 7 becomes 10
		// at a factor of 1.5.
		gain += static_cast<int>(usual * EventFactor(terms.event)); // each is told alone, too
		boosts += material.boosts;
		if (eaten.activeSkillId == before.kind->activeSkillId && result.skill < terms.mostSkill)
			++result.skill;
	}
	// The member boosts keeps the full sum, the result just what fits: 95 and 10 give 105 and 100.
	result.boosts = std::min(boosts, mostBoosts);
	SetExp(result, before.exp + gain);
}

Grown Evolve(const Grown& before, const Monster& next) {
	Grown card = before;
	// Must precede SetExp, which takes the experience limit and the level from the kind.
	card.kind = &next;
	if (next.activeSkillId != before.kind->activeSkillId) card.skill = 1;
	SetExp(card, before.exp);
	return card;
}

std::vector<const Monster*> BaseMonsters(const std::map<int, Monster>& monsters) {
	std::set<int> evolved;
	for (const auto& [id, monster] : monsters) evolved.insert(monster.evolvesInto);
	std::vector<const Monster*> found;
	for (const auto& [id, monster] : monsters)
		if (!evolved.contains(id)) found.push_back(&monster);
	return found;
}

std::vector<const Monster*> MonstersToDraw(const std::map<int, Monster>& monsters, bool paid) {
	constexpr int spirit = 9;
	const auto& odds = paid ? paidDraws : friendDraws;
	std::vector<const Monster*> found = BaseMonsters(monsters);
	std::erase_if(found, [&](const Monster* monster) {
		const bool isDrawn =
			monster->rarity >= 0 && monster->rarity < int(odds.size()) && odds[monster->rarity] > 0;
		return !isDrawn || (paid && monster->racialType == spirit);
	});
	return found;
}

static std::vector<int> MakePlayerLevels() {
	constexpr int lastLevel = 520;
	std::vector<int> totals{0, 10, 25, 45, 70, 100};
	totals.reserve(lastLevel);

	int step = 30;
	for (int n = 0; totals.size() < 202; ++n) {
		static constexpr int third[] = {0, 2, 5};
		// The step grows by 15, 17, 20, then 25, 27, 30, so it runs 45, 62, 82, 107, and level 7
		// starts at 145.
		step += 15 + 10 * (n / 3) + third[n % 3];
		totals.push_back(totals.back() + step);
	}

	// Steps grow ever more slowly from here on; kept in fractions, so that the known milestones are met.
	double total = totals.back(), increment = step, growth = 665;
	while (totals.size() < lastLevel) {
		const std::size_t level = totals.size() + 1;
		growth += level <= 300 ? 4.038924 : level <= 400 ? 3.901599 : 4.266948;
		increment += growth;
		total += increment;
		// Only the stored value is rounded; total keeps its fraction, so that errors don't add up.
		totals.push_back(static_cast<int>(std::lround(total)));
	}
	return totals;
}

const std::vector<int>& PlayerLevels() {
	static const std::vector<int> levels = MakePlayerLevels();
	return levels;
}

std::vector<std::string> ReadLines(std::string_view text) {
	std::vector<std::string> lines;
	while (!text.empty()) {
		const std::size_t end = std::min(text.find('\n'), text.size());
		std::string_view line = text.substr(0, end);
		if (line.ends_with('\r')) line.remove_suffix(1);
		if (!line.empty() && line.front() != '#') lines.emplace_back(line);
		// The last line may lack its line break; end + 1 would then pass the end of the text.
		text.remove_prefix(std::min(end + 1, text.size()));
	}
	return lines;
}

} // namespace master
