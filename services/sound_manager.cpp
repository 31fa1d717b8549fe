#include "services/sound_manager.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "engine/audio/audio.h"

bool SoundManager::MusicMuted() { return PlayerState::GetBool(GameConst::PLAYER_MUTED_MUSIC); }
bool SoundManager::SFXMuted() { return PlayerState::GetBool(GameConst::PLAYER_MUTED_SFX); }

static void Mute(std::string_view group, bool mute) {
    if (auto* found = engine::Audio->Find(group)) found->Muted = mute;
}
void AudioManager::MuteMusic(bool mute) { Mute("Music", mute); }
void AudioManager::MuteSFX(bool mute) { Mute("Effects", mute); }
