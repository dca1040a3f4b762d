/*
 * Picks and scales parts of textures through a renderer's own material.
 */
#include "game/ui/effects/texture_columns.h"

#include "game/ui/texture_loader.h"

#include <fmt/format.h>

void ShowColumn(Renderer& renderer, int column, int columns) {
	// The second step lifts negative numbers: column -1 of 4 becomes 3.
	column = (column % columns + columns) % columns;
	Mat4& uv = renderer.OwnMaterial().uv;
	uv = Mat4(1);
	uv[0][0] = 1.0f / columns;
	uv[3][0] = float(column) / columns;
}

void FitTextureScale(Renderer& renderer, Vec2 picture) {
	const Vec3 size = renderer.WorldBounds().size;
	if (size.x > 0 && size.y > 0 && picture.x > 0 && picture.y > 0)
		renderer.OwnMaterial().tiling = {(picture.y / picture.x) / (size.y / size.x), 1};
}

void SetHalfTexture(int half, Sprite& sprite) {
	if (half < 1 || half > 5) half = 5;
	// Halves 2 and 3 both give ground_2, as its left and right column.
	sprite.Show(TextureLoader::Get(fmt::format("ground_{}", half / 2 + 1)));
	ShowColumn(sprite, half, 2);
}
