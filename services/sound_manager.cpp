#include "services/sound_manager.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "engine/audio/audio.h"
#include "engine/scene/component.h"

bool SoundManager::MusicMuted() { return PlayerState::GetBool(GameConst::PLAYER_MUTED_MUSIC); }
bool SoundManager::SFXMuted() { return PlayerState::GetBool(GameConst::PLAYER_MUTED_SFX); }

// The sources live for the whole run, below an object of their own.
static engine::Ref<engine::AudioSource> Source(const char* name, const char* group) {
    auto object = engine::FindObject(name);
    if (!object) {
        object = engine::SceneObject::Make(name);
        if (!object) return {};
        object->SetPersistent(true);
        object->Add<engine::AudioSource>()->Group = group;
    }
    return object->Find<engine::AudioSource>();
}

void SoundManager::PlaySFX(std::string_view name) {
    auto sound = engine::Resources->Peek<engine::Sound>("Sounds/" + std::string(name));
    if (!sound || SFXMuted()) return;
    if (auto source = Source("Effects", "Effects")) source->PlayOnce(sound);
}

static void PlayMusic(std::string_view name) {
    auto music = engine::Resources->Peek<engine::Sound>("Sounds/Music/" + std::string(name));
    auto source = Source("Music", "Music");
    if (!music || !source || (source->Clip == music && source->Playing())) return;
    source->Clip = music;
    source->Loop = true;
    source->Play();
}
void SoundManager::PlayWorldMusic() { PlayMusic("Meadow"); }
void SoundManager::PlayTitleScreenMusic() { PlayMusic("Meadow"); }

static void Mute(std::string_view group, bool mute) {
    if (auto* found = engine::Audio->Find(group)) found->Muted = mute;
}
void AudioManager::MuteMusic(bool mute) { Mute("Music", mute); }
void AudioManager::MuteSFX(bool mute) { Mute("Effects", mute); }
