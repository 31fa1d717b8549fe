/*
 * Looks up sounds by name and plays them on sources that OnStart adds as child objects. Effects
 * share a ring of sources. Music has two: one for an intro or a piece without one, the other for
 * the loop that follows an intro. ShowMusicVolume writes the music's volume to both, whichever of
 * its factors has changed. Until OnStart has run, lookups give null and requests to play do
 * nothing.
 */
#include "services/audio_manager.h"
#include "core/log/log.h"
#include "services/sound_manager.h"

static const Register<AudioManager> registered("AudioManager");
static constinit Global<Ref<AudioManager>> current;

// How much of an intro its loop covers, in seconds.
static constexpr double introOverlap = 0.1;

// Copies that follow each other within this time, in seconds, are heard as one that is distorted.
static constexpr double atOnce = 0.04;

void AudioEntry::Describe(Fields& fields) { ENGINE_FIELDS(Name, Description, AudioClip, Volume); }
void SFXAudioEntry::Describe(Fields& fields) {
    AudioEntry::Describe(fields);
    ENGINE_FIELDS(Variations);
}
void MusicAudioEntry::Describe(Fields& fields) {
    AudioEntry::Describe(fields);
    ENGINE_FIELDS(Intro);
}
std::shared_ptr<engine::Sound> SFXAudioEntry::GetAudioClip() const {
    // -1 stands for the clip itself. With two variations the pick is -1, 0 or 1, a third each.
    int pick = engine::Chance->Range(-1, int(Variations.size()));
    return pick < 0 ? AudioClip : Variations[std::size_t(pick)];
}

Ref<AudioManager> AudioManager::instance() { return *current; }

void AudioManager::Describe(Fields& fields) { ENGINE_FIELDS(NumAudioSources, Music, SFX); }

void AudioManager::OnCreated() { *current = this; }

void AudioManager::OnStart() {
    _musicSource = AddSource(1);
    _musicIntroSource = AddSource(1);
    for (int i = 0; i < NumAudioSources; i++) _effects.push_back({AddSource(2)});
    MuteMusic(SoundManager::MusicMuted());
    MuteSFX(SoundManager::SFXMuted());
}

Ref<engine::AudioSource> AudioManager::AddSource(std::size_t group) {
    auto source = Object().AddChild("AudioSource")->Add<engine::AudioSource>();
    auto groups = engine::Audio->GroupsOf("Master");
    if (group < groups.size()) source->Group = groups[group];
    return source;
}

template <class Entry> static const Entry* Find(const std::vector<Entry>& entries, std::string_view name) {
    auto found = std::ranges::find(entries, name, &Entry::Name);
    return found == entries.end() ? nullptr : &*found;
}
const MusicAudioEntry* AudioManager::GetMusic(std::string_view name) const {
    return _musicSource ? Find(Music, name) : nullptr;
}
const SFXAudioEntry* AudioManager::GetSFX(std::string_view name) const {
    return _musicSource ? Find(SFX, name) : nullptr;
}

// Whether the sound or one of its variations begins around that moment anyway.
bool AudioManager::Begins(const SFXAudioEntry& entry, double start) const {
    // Compares the entry's main clip, not the variation chosen, so two different variations also
    // count as copies. While one that started at 10.00 plays, a request for 10.03 is dropped and
    // one for 10.05 is heard.
    return std::ranges::any_of(_effects, [&](const Effect& effect) {
        return effect.AudioClip == entry.AudioClip && std::abs(effect.Start - start) < atOnce && effect.Source &&
               effect.Source->Playing();
    });
}

// The next one in the ring that is free. When all are busy, the last one looked at.
AudioManager::Effect* AudioManager::NextEffect() {
    // Each look moves _nextEffect on. With three busy sources and _nextEffect at 0, it looks at 0,
    // 1 and 2, returns 2 and is back at 0. The next request then takes 2 again, and the older two
    // play on. Null means that no source is left.
    Effect* next = nullptr;
    for (std::size_t i = 0; i < _effects.size(); i++) {
        auto& effect = _effects[_nextEffect];
        _nextEffect = (_nextEffect + 1) % _effects.size();
        if (!effect.Source) continue;
        next = &effect;
        if (!effect.Source->Playing()) break;
    }
    return next;
}

// Only prepares the source; the caller starts it. The pitch is read once, so a later change of the
// time scale doesn't reach a sound that already plays.
static void Play(engine::AudioSource& source, const std::string& name, std::shared_ptr<engine::Sound> clip,
                 float volume, bool loop) {
    source.Stop();
    source.Object().SetName(name);
    source.Clip = std::move(clip);
    source.Volume = volume;
    source.Pitch = engine::Time->TimeScale();
    source.Loop = loop;
}

void AudioManager::PlaySFX(std::string_view name, float delay, bool loop) {
    auto* entry = GetSFX(name);
    if (!entry || !entry->AudioClip) return;
    delay = std::max(delay, 0.f);
    double start = engine::Time->AudioTime() + double(delay);
    // Must come before NextEffect, which already moves the ring on.
    if (Begins(*entry, start)) return;
    auto* effect = NextEffect();
    if (!effect) return Log::Warning(typeid(AudioManager), "Cannot find free music source for " + entry->Name);
    effect->AudioClip = entry->AudioClip;
    effect->Start = start;
    Play(*effect->Source, "SFX-" + entry->Name, entry->GetAudioClip(), entry->Volume, loop);
    effect->Source->Play(delay);
}
void AudioManager::StopSFX(std::string_view name) {
    // Matches any part of the name: "Match" also stops "SFX-MatchBig", and an empty text stops
    // every effect.
    for (auto& effect : _effects)
        if (effect.Source && effect.Source->Object().Name().find(name) != std::string::npos) effect.Source->Stop();
}

void AudioManager::PlayMusic(std::string_view name, float fadeTime, bool playIntro, bool randomStart) {
    auto* entry = GetMusic(name);
    if (!entry || !entry->AudioClip) return;
    _fading.Cancel();
    if (fadeTime <= 0) {
        // A cancelled fade may have left this below 1.
        _musicFade = 1;
        return StartMusic(*entry, playIntro, randomStart);
    }
    // Whoever asks while the old piece fades out hears that it is over.
    if (_musicSource) _musicSource->Object().SetName("Music-" + entry->Name);
    // Holds a pointer into Music, so that list must not change during the fade-out. The piece
    // starts silent, at fade 0, and then rises. A fadeTime of 2 means one second out and two
    // seconds in.
    auto comeIn = [this, entry, fadeTime, playIntro, randomStart] {
        StartMusic(*entry, playIntro, randomStart);
        _fading = Fade(1, fadeTime);
    };
    _fading = Fade(0, fadeTime * 0.5f).Then(this, comeIn);
}
Tween AudioManager::Fade(float to, float seconds) {
    // Starts from the present value, so a fade that replaces another makes no jump.
    return engine::Schedule->Value(this, _musicFade, to, seconds, [this](float value) {
        _musicFade = value;
        ShowMusicVolume();
    });
}

void AudioManager::StartMusic(const MusicAudioEntry& entry, bool playIntro, bool randomStart) {
    if (!_musicSource || !_musicIntroSource) return;
    bool hasIntro = playIntro && entry.Intro;
    _musicVolume = entry.Volume;
    // Without an intro this source loops the clip itself, and _musicSource is prepared but not
    // started.
    Play(*_musicIntroSource, "MusicIntro-" + entry.Name, hasIntro ? entry.Intro : entry.AudioClip, 1, !hasIntro);
    Play(*_musicSource, "Music-" + entry.Name, entry.AudioClip, 1, true);
    // Play has set both volumes to 1, so this has to come before either source sounds.
    ShowMusicVolume();
    if (hasIntro) {
        // After an intro of 8 seconds the loop is due 7.9 seconds from now. With an intro shorter
        // than the overlap it is due at once.
        double length = double(entry.Intro->Length());
        _musicSource->PlayAt(engine::Time->AudioTime() + std::max(length - introOverlap, 0.));
    } else if (randomStart) {
        _musicIntroSource->SetPosition(engine::Chance->Range(0.f, entry.AudioClip->Length()));
    }
    _musicIntroSource->Play();
}
void AudioManager::StopMusic() {
    // A piece that was about to come in doesn't.
    _fading.Cancel();
    for (auto& source : {_musicSource, _musicIntroSource}) {
        if (!source) continue;
        source->Stop();
        // Its name says what plays. With the old one the same piece could not begin again.
        source->Object().SetName("AudioSource");
    }
}

void AudioManager::LowerMusic(bool lower) {
    _loweredMusicVolume = lower;
    ShowMusicVolume();
}
void AudioManager::ShowMusicVolume() {
    // For example, 0.8 from the entry, a fade at 0.5 and lowered music give 0.8 * 0.5 * 0.5 = 0.2.
    float volume = _musicVolume * _musicFade * (_loweredMusicVolume ? LOWER_VOLUME_RATIO : 1);
    for (auto& source : {_musicSource, _musicIntroSource})
        if (source) source->Volume = volume;
}

static void Mute(std::string_view group, bool mute) {
    // Muting acts on the group and leaves volumes and fades alone. An unknown group is ignored.
    if (auto* found = engine::Audio->Find(group)) found->Muted = mute;
}
void AudioManager::MuteMusic(bool mute) { Mute("Music", mute); }
void AudioManager::MuteSFX(bool mute) { Mute("Effects", mute); }
