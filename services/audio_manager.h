#pragma once
#include "core/engine.h"
#include "engine/audio/audio.h"

// A sound under the name by which the game plays it.
struct AudioEntry {
    std::string Name;

    // For those who write the catalogue.
    std::string Description;

    std::shared_ptr<engine::Sound> AudioClip;
    float Volume = 1;
    void Describe(Fields& fields);
};

struct SFXAudioEntry : AudioEntry {
    // Each is as likely as the clip itself.
    std::vector<std::shared_ptr<engine::Sound>> Variations;

    std::shared_ptr<engine::Sound> GetAudioClip() const;
    void Describe(Fields& fields);
};

struct MusicAudioEntry : AudioEntry {
    // Played once before the clip, which then goes round and round.
    std::shared_ptr<engine::Sound> Intro;

    void Describe(Fields& fields);
};

// Plays the effects and the music of its catalogue, content/Prefabs/Audio.template. The game speaks to SoundManager.
class AudioManager : public Component {
public:
    // None before the game has started.
    static Ref<AudioManager> instance();

    // So many effects sound at once. Another one ends the newest, so that loops go on.
    int NumAudioSources = 20;

    std::vector<MusicAudioEntry> Music;
    std::vector<SFXAudioEntry> SFX;

    // Null for an unknown name, and before the first frame.
    const MusicAudioEntry* GetMusic(std::string_view name) const;
    const SFXAudioEntry* GetSFX(std::string_view name) const;

    // Its object bears the name of what plays: "Music-BoardBGM".
    Ref<engine::AudioSource> GetMusicSource() const { return _musicSource; }

    // However many matches or explosions ask for the same sound within two frames, it is heard once. Copies would only
    // distort it, and take the sources of others.
    void PlaySFX(std::string_view name, float delay = 0, bool loop = false);

    // Stops all effects with that text in their names.
    void StopSFX(std::string_view name);

    // The old piece fades out in half the time, then the new one fades in.
    void PlayMusic(std::string_view name, float fadeTime, bool playIntro, bool randomStart);

    void StopMusic();

    // For as long as something else shall be heard above it.
    void LowerMusicVolume() { LowerMusic(true); }
    void RaiseMusicVolume() { LowerMusic(false); }
    static constexpr float LOWER_VOLUME_RATIO = 0.5f;

    static void MuteMusic(bool mute);
    static void MuteSFX(bool mute);

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;

private:
    // One of the sources for effects: what it played last, and since when on the audio clock.
    struct Effect {
        Ref<engine::AudioSource> Source;
        std::shared_ptr<engine::Sound> AudioClip;
        double Start = 0;
    };
    Ref<engine::AudioSource> AddSource(std::size_t group);
    bool Begins(const SFXAudioEntry& entry, double start) const;
    Effect* NextEffect();
    void StartMusic(const MusicAudioEntry& entry, bool playIntro, bool randomStart);
    Tween Fade(float to, float seconds);
    void LowerMusic(bool lower);
    void ShowMusicVolume();

    std::vector<Effect> _effects;
    std::size_t _nextEffect = 0;

    // The first has what goes round after an intro, the second the intro, or a piece without one.
    Ref<engine::AudioSource> _musicSource, _musicIntroSource;

    // The music is as loud as the product of these. Kept apart, each can change while another does.
    float _musicVolume = 1, _musicFade = 1;
    bool _loweredMusicVolume = false;

    Tween _fading;
};
