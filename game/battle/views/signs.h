#pragma once

#include "engine/render.h"
#include "game/battle/rules/battle_signs.h"

#include <string>
#include <vector>

class Battle;
class EnemyInstance;

// A rule as the player meets it: a picture of "battle/icons", and in the texts a sentence that explains it.
struct Sign {
	std::string name;
	std::string count; // turns left, or a factor; often empty
	EnemyTerms terms{};

	bool operator==(const Sign&) const = default;
};

namespace Signs {

// All that is active: what skills have left on the team, the armed move, a leader who waits, and what enemies
// do to the team.
std::vector<Sign> OfBattle(const Battle&);
// Its own rule and what skills have left on it.
std::vector<Sign> OfEnemy(const EnemyInstance&);

Sprite& Add(GameObject& parent, std::string_view name, Vec2 place, float z, float size);
void Show(Sprite&, std::string_view name);
// A panel with a line for each, for as long as a finger rests on them. Places as in AddPart; the caller
// destroys it.
struct Panel {
	std::string title;
	int element = -1;             // of an enemy, before the title
	int weakness = Element::none; // at its end
	std::vector<Sign> signs;
	std::string note; // below them
};
GameObject& AddPanel(GameObject& parent, const Panel&, float top, float z);

} // namespace Signs
