#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class Texture;

// Large pictures by name, such as "monster_3": the downloaded one, else the built-in one. The last ones stay
// at hand; whoever shows an older one keeps it.
namespace TextureLoader {

std::shared_ptr<Texture> Get(std::string_view name); // null: neither exists
void Prepare(const std::vector<std::string>& names); // unpacks downloads before they are needed
void ReleaseAll();

} // namespace TextureLoader
