/*
 * Throws out sparks, shards and rings; the sparks come from one shared particle system that Emit
 * moves and tints before use.
 */
#include "game/battle/board/gem_bursts.h"

#include "engine/tween.h"
#include "game/battle/board/gem_view.h"
#include "game/ui/ui_parts.h"

constexpr int sparksOfGem = 5;
constexpr float ringTime = 0.35f;

void GemBursts::Break(const GemView& gem, Colour colour) {
	Emit(gem.GetPositionFrom(Object()), colour, sparksOfGem);
	shards->Break(*gem.sprite);
}

void GemBursts::Emit(Vec3 place, Colour colour, int count) {
	// The system keeps its own depth; just x and y follow the place.
	sparks->Object().SetLocalPosition({Vec2(place), sparks->Object().LocalPosition().z});
	sparks->colour = colour;
	sparks->Emit(count);
}

void GemBursts::Twinkle(Vec2 place) { Emit({place.x, -place.y, 0}, {1, 0.97f, 0.75f, 1}, 1); }

void GemBursts::Ring(Vec2 place, float size, Colour colour) {
	Sprite& ring = AddSprite(Object(), Look::shapes, "ring", place.x, place.y, -2);
	ring.colour = glm::mix(colour, Colour(1), 0.4f);
	// For a picture 256 wide, a size of 128 gives 0.5, and the ring grows from 0.15 to that.
	const float scale = size / ring.Size().x;
	ring.Object().SetLocalScale(Vec3(scale * 0.3f));
	Tween(ring).Scale(scale, ringTime);
	Tween(ring).Fade(0, ringTime).Ease(Ease::InSine);
	// It goes when both tweens end, or faded rings would pile up.
	Destroy(ring.Object(), ringTime);
}
