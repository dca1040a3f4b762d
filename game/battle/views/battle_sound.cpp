#include "game/battle/views/battle_sound.h"

#include "engine/engine.h"
#include "game/ui/sound/sound_manager.h"

void PlayBattleSound(std::string_view name) {
	SoundManager::Se().PlayClip(Engine::Get().resources.Load<Sound>("battle/" + std::string(name)));
}
