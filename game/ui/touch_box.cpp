/*
 * Adds a box collider: {0, 0, 240, 50} is centred at (120, -25).
 */
#include "game/ui/touch_box.h"

void AddTouchBox(GameObject& object, Rect where) {
	object.Add<BoxCollider>().SetSize(
		{where.width, where.height, 0}, {where.x + where.width / 2, -(where.y + where.height / 2), 0});
}
