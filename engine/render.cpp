#include "engine/render.h"

Bounds Renderer::WorldBounds() const { return {}; }

Material& Renderer::OwnMaterial(int index) {
	if (materials.size() <= std::size_t(index)) materials.resize(index + 1);
	if (!materials[index]) materials[index] = std::make_shared<Material>();
	return *materials[index];
}

std::shared_ptr<Material> Renderer::SharedMaterial(int index) const {
	return std::size_t(index) < materials.size() ? materials[index] : nullptr;
}

void Renderer::SetMaterial(std::shared_ptr<Material> material, int index) {
	if (materials.size() <= std::size_t(index)) materials.resize(index + 1);
	materials[index] = std::move(material);
}

void Sprite::Show(std::string_view) {}
void Sprite::Show(std::shared_ptr<Atlas>, std::string_view) {}
void Sprite::Show(std::shared_ptr<Texture>) {}
Vec2 Sprite::Size() const { return {}; }

float Advance(const Font&, int, char32_t) { return 0; }
std::u32string ToUtf32(std::string_view text) { return {text.begin(), text.end()}; }
std::string ToUtf8(std::u32string_view text) { return {text.begin(), text.end()}; }
