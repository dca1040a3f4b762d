/*
 * Gives a sprite a flat rim by drawing its picture several times on a part just behind it, each
 * copy shifted by the rim's width in another direction.
 */
#include "game/ui/effects/outline.h"

#include "engine/geometry.h"
#include "engine/painter.h"
#include "game/ui/ui_parts.h"

Outline& Outline::Around(Sprite& sprite, Colour colour, float width) {
	constexpr float behind = 0.5f;
	auto& outline = AddPart(sprite.Object(), "outline", 0, 0, behind).Add<Outline>();
	outline.sprite = sprite;
	outline.width = width;
	Material& material = outline.OwnMaterial();
	material.shader = Shader::Flash;
	material.amount = -1; // its shape alone
	material.colour = colour;
	return outline;
}

// The picture once to each side: what looks out behind it is the rim.
void Outline::Paint(Painter& painter) const {
	// Below a width of 6, copies 60 degrees apart will do; a wider rim takes them 30 degrees
	// apart, so its outline stays round.
	const int sides = width < 6 ? 6 : 12;
	const Vec2 size = sprite->Size(), low = CornerFor(sprite->anchor, size);
	for (int i = 0; i < sides; ++i) {
		const Vec2 corner = low + width * Geometry::DirectionOf(360 * float(i) / float(sides));
		painter.DrawQuad(
			*SharedMaterial(), sprite->Picture(), corner, corner + size, sprite->PictureUv(), Colour(1));
	}
}
