#pragma once
#include "engine/base/global.h"

// What the player wants to hear.
class SoundManager {
public:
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
