/*
 * Stands in for a sprite during one turn: it disables the sprite, draws its picture on a quad
 * distorted by the angle, then enables it again and destroys itself. Bounds, picture and colour
 * are read from the sprite at each painting, so what the callback changes shows from then on.
 */
#include "game/ui/effects/leaf.h"

#include "engine/painter.h"
#include "engine/tween.h"
#include "game/ui/ui_parts.h"

#include <cmath>

constexpr float depth = 0.1f; // by which a side grows and shrinks

void Leaf::TurnAround(Sprite& sprite, float seconds, Fn edgeOn) {
	for (GameObject* child : sprite.Object().Children()) {
		if (child->Get<Leaf>()) return; // it is turning already
	}
	auto& leaf = AddPart(sprite.Object(), "leaf").Add<Leaf>();
	leaf.sprite = sprite;
	leaf.SetMaterial(sprite.SharedMaterial());
	sprite.SetEnabled(false);
	const auto turn = [&leaf, edgeOn = std::move(edgeOn)](float degrees) mutable {
		leaf.angle = degrees;
		if (degrees < 90) return;
		// The exchange empties the callback, so it runs at the first step that reaches 90 degrees
		// and not again.
		if (const Fn change = std::exchange(edgeOn, {})) change();
	};
	Tween(leaf).Value(0, 360, seconds, turn).Ease(Ease::OutSine).Then([&leaf] {
		leaf.sprite->SetEnabled(true);
		Destroy(leaf.Object());
	});
}

Bounds Leaf::LocalBounds() const { return sprite ? sprite->LocalBounds() : Bounds{}; }

void Leaf::Paint(Painter& painter) const {
	if (!sprite) return;
	const Bounds bounds = sprite->LocalBounds();
	const Rect uv = sprite->PictureUv();
	const float turned = glm::radians(angle), width = std::cos(turned), nearer = depth * std::sin(turned);
	std::array<Vertex, 4> corners;
	for (int i = 0; i < 4; ++i) {
		const float x = i < 2 ? -1 : 1, y = i == 0 || i == 3 ? -1 : 1;
		// At 90 degrees the width is 0, and the right side is 1.1 times as high, the left 0.9
		// times. Beyond that the cosine is negative and the picture is mirrored, until 270
		// degrees.
		const Vec2 place = Vec2(x * width, y * (1 + x * nearer)) * Vec2(bounds.size) / 2.0f;
		corners[i] = {{Vec2(bounds.centre) + place, 0},
			{uv.x + uv.width * (x + 1) / 2, uv.y + uv.height * (y + 1) / 2}, sprite->colour};
	}
	painter.Draw(*SharedMaterial(), sprite->Picture(), corners, std::array{0, 1, 2, 0, 2, 3});
}
