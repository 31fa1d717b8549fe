#pragma once
#include "engine/base/global.h"
#include <string_view>

// What the player hears.
class SoundManager {
public:
    // Nothing plays what the player has muted, nor what isn't there. Names are those of files in content/Sounds.
    static void PlaySFX(std::string_view name);
    static void PlayWorldMusic();
    static void PlayTitleScreenMusic();

    static bool MusicMuted();
    static bool SFXMuted();

    // Silence while a film is shown, whatever the player wants.
    static bool MuteAllAudio() { return *_muteAllAudio; }
    static void SetMuteAllAudio(bool mute) { *_muteAllAudio = mute; }

private:
    static inline constinit engine::Global<bool> _muteAllAudio;
};

// All music and effects that play.
class AudioManager {
public:
    static void MuteMusic(bool mute);
    static void MuteSFX(bool mute);
};
