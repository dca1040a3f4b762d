#include "game/ui/game_util.h"

#include <fmt/format.h>

std::string GameUtil::MusicPath(int id, bool fromBundle) {
	return fmt::format("{}{}", fromBundle ? "bgm_" : "music/", id);
}

std::string GameUtil::SePath(int id, bool fromBundle) {
	return fmt::format("{}{}", fromBundle ? "se_" : "effects/", id);
}
