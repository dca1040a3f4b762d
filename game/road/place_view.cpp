/*
 * Draws a place as a landscape with its boss in it, darkened where it is closed or where a text
 * must stay readable. AddPlaceView puts scenery, boss and shade one before the other by falling z.
 * AddFloorView sets such a view into a frame and, given enough height, adds the floor's name and
 * description. HasMet looks through the player's records to decide whether a boss may be seen in
 * colour.
 */
#include "game/road/place_view.h"

#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/monster_picture.h"
#include "game/ui/scenery.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

bool HasMet(int monster) {
	const PlayerState& player = GameServer::Player();
	return std::ranges::count(player.seenKinds, monster) || std::ranges::count(player.ownedKinds, monster);
}

static void AddBoss(GameObject& view, Rect where, const PlaceLook& look) {
	const float x = where.width * look.bossX, ground = where.height * 0.95f;
	Sprite& shadow = AddSprite(view, Look::shapes, "dot", x, ground - 4, -3);
	shadow.colour = {0, 0, 0, 0.35f};
	// The smaller bound wins: in a view of 586 by 122 the height allows 107 and the width 223, so
	// the boss gets 107.
	const float size = std::min(0.88f * where.height, 0.38f * where.width);
	Sprite& boss = AddMonster(view, x, ground, -4, size, look.boss);
	boss.anchor = Anchor::Lower;
	if (!look.isOpen || !HasMet(look.boss)) boss.colour = {0, 0, 0, 0.7f};
	// Comes after AddMonster because the shadow's width follows the size the boss really got.
	shadow.FitTo({0.75f * boss.Size().x, 0.11f * size}, Fit::Stretch);
}

GameObject& AddPlaceView(GameObject& parent, Rect where, float z, const PlaceLook& look) {
	GameObject& view = AddScenery(parent, where, z, look.scene, 0.72f);
	if (look.boss != 0) AddBoss(view, where, look);
	const Colour dark = Look::groundLow;
	const auto shade = [&](float end, float from, float to) {
		// At -5 the shade lies before the boss at -4, so it darkens him too. Its opacity runs from
		// "from" at the left edge to "to" at "end".
		AddColourGrid(view, {0, end}, {0, where.height}, -5, [=](Vec2 corner) {
			return Colour{dark.r, dark.g, dark.b, corner.x == 0 ? from : to};
		});
	};
	if (!look.isOpen)
		shade(where.width, 0.8f, 0.65f);
	else if (look.textEnd > 0)
		shade(where.width * look.textEnd, 0.8f, 0);
	return view;
}

void AddFloorView(GameObject& parent, Rect where, const Floor& floor) {
	constexpr float rim = 7, telling = 170, textWidth = 310, line = 23, heading = 28, pad = 12;
	const StagePtr stage = floor.GetStage();
	GameObject& root = AddPart(parent, "floor", where.x, where.y);
	AddFrame(root, "row", {0, 0, where.width, where.height});
	AddPlaceView(root, {rim, rim, where.width - 2 * rim, where.height - 2 * rim}, -1,
		{.scene = stage ? stage->scene : 1, .boss = floor.boss});
	if (where.height < telling) return;

	const float left = rim + pad, bottom = where.height - rim - pad;
	TextLabel& told = AddLabel(root, "", left + pad, bottom - pad, -14,
		{.size = Look::small, .anchor = Anchor::LowerLeft, .width = textWidth, .wraps = true});
	told.SetText(GameText::Get(fmt::format("floor_text_{}", floor.id)));
	// Two lines give 28 + 2 * 23 = 74. Heading and soft frame are placed upwards from the bottom
	// by this height, so the text must be set before its lines are counted.
	const float height = heading + line * float(told.LineCount());
	AddLabel(root, "", left + pad, bottom - pad - height + heading / 2 - 2, -14,
		{.size = Look::small + 2, .colour = Look::accent, .anchor = Anchor::Left, .width = textWidth})
		.SetText(floor.Name());
	AddFrame(root, "soft", {left, bottom - height - 2 * pad, textWidth + 2 * pad, height + 2 * pad}, -12)
		.colour = shadeBelowText;
}
