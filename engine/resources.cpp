#include "engine/resources.h"

#include <string>

class Texture;
class Atlas;
class Font;
class Sound;

template <class T> std::shared_ptr<T> Resources::Load(std::string_view) { return {}; }
template <class T> std::shared_ptr<T> Resources::Find(std::string_view) { return {}; }
template <class T> std::shared_ptr<T> Resources::Decode(std::span<const std::byte>) { return {}; }

#define KIND(T) \
	template std::shared_ptr<T> Resources::Load<T>(std::string_view); \
	template std::shared_ptr<T> Resources::Find<T>(std::string_view); \
	template std::shared_ptr<T> Resources::Decode<T>(std::span<const std::byte>);
KIND(Texture)
KIND(Atlas)
KIND(Font)
KIND(Sound)
KIND(std::string)
#undef KIND

void Resources::Trim() {}
