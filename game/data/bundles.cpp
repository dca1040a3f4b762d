/*
 * Hashes a bundle's name into the short key it goes by.
 */
#include "game/data/bundles.h"

#include "platform/digest.h"

std::string bundles::KeyOf(std::string_view name) {
	return Sha256(AsBytes(std::string(name) + "_b")).substr(0, 24);
}
