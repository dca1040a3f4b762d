#include "game/ui/effects/gauge_fill.h"

#include "engine/texture.h"

#include <algorithm>

// Full below, clear above; stretched to a sixteenth of the height where the surface is.
static std::shared_ptr<Texture> Surface() {
	static const auto surface =
		std::make_shared<Texture>(Image{1, 2, {255, 255, 255, 0, 255, 255, 255, 255}});
	return surface;
}

void FillGauge(Renderer& renderer, float share) {
	constexpr float steepness = 16, middle = 0.381f;
	share = share > 0 ? std::min(share, 1.0f) : 0; // no number is nothing
	Material& material = renderer.OwnMaterial();
	material.second = Surface();
	material.uv = Mat4(0.5f);
	material.uv[3] = {0, 0.5f - share / 2, 0, 1};
	material.secondUv = Mat4(1);
	material.secondUv[1][1] = steepness;
	material.secondUv[3][1] = middle - steepness * share;
}
