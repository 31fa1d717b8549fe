#pragma once
#include "board/model/match_combo.h"
#include "engine/base/global.h"
#include <string_view>

// What the player hears, by the names of the audio catalogue (core/constants/sfx_names.h):
//     SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
// It goes by what the player has muted. Unknown names, and calls before the game has started, are silent.
class SoundManager {
public:
    static void PlaySFX(std::string_view name);

    // With an object, the delay ends when that object goes or its tweens are cancelled.
    static void PlaySFX(std::string_view name, float delay, engine::Ref<engine::SceneObject> object = {},
                        bool loop = false);

    // Stops all effects with that text in their names.
    static void StopSFX(std::string_view name);

    // Special pieces that go off, and a match that was made in some pass of a cascade (from 1).
    static void PlayMatchSFX(MatchCombo::SpecialCombos combo);
    static void PlayComboSFX(const MatchCombo* combo, int cascadeAmount);
    static void PlayCascade(int cascade);

    // Whether a piece of music with that text in its name plays.
    static bool isPlayingPlaylist(std::string_view name);

    static void PlayMusic(std::string_view name, float fadeTime, bool playIntro, bool randomStart);

    // The piece of the player's part of the world. It is the sad one until the lion is well.
    static void PlayWorldMusic();

    static void PlayTitleScreenMusic();
    static void PlayBoardMusic();
    static void StopPlaylist();

    // A short piece above the music, which can be lowered for it. While the sad piece plays there are none.
    static void PlaySting(std::string_view name, bool lowerMusic, float delay = 0, bool loop = false);
    static void StopSting(std::string_view name);
    static void RaiseMusic();

    // Kept with the player's state.
    static bool MusicMuted();
    static void SetMusicMuted(bool muted);
    static bool SFXMuted();
    static void SetSFXMuted(bool muted);

    // Silence of the animals while a film is shown, whatever the player wants.
    static bool MuteAllAudio() { return *_muteAllAudio; }
    static void SetMuteAllAudio(bool mute) { *_muteAllAudio = mute; }

private:
    static inline constinit engine::Global<bool> _muteAllAudio;
};
