/*
 * Plays an animal's sounds through one audio source, which is looked up on creation. Each request
 * goes through Play, which sets the clip and starts it after a delay.
 */
#include "app/config/animals/animal_sfx.h"
#include "engine/audio/audio.h"
#include "services/sound_manager.h"

static const Register<AnimalSFX> registered("AnimalSFX");

void AudioClipDelay::Describe(Fields& fields) { ENGINE_FIELDS(AudioClip, Delay); }
void AnimalSFX::Describe(Fields& fields) {
    ENGINE_FIELDS(Tap, Idle, Interacts);
    fields("PlayTap", &AnimalSFX::PlayTap);
    fields("PlayIdle", &AnimalSFX::PlayIdle);
    fields("PlaySafariInteract", &AnimalSFX::PlaySafariInteract);
    fields("Stop", &AnimalSFX::Stop);
}

void AnimalSFX::OnCreated() {
    _source = Object().Find<engine::AudioSource>();
    if (_source) _source->PlayOnStart = false;
}

void AnimalSFX::PlaySafariInteract() {
    for (auto& each : Interacts) Play(each.AudioClip, each.Delay);
}
void AnimalSFX::Stop() {
    if (_source) _source->Stop();
}

void AnimalSFX::Play(const std::shared_ptr<engine::Sound>& clip, float delay) {
    if (!clip || SoundManager::MuteAllAudio() || SoundManager::SFXMuted()) return;
    // An object without a source gets one with its first audible sound.
    if (!_source) _source = Object().Add<engine::AudioSource>();
    _source->Clip = clip;
    // Taken when the sound is asked for, so a later change of time scale doesn't alter it.
    _source->Pitch = engine::Time->TimeScale();
    _waiting.Cancel();
    _waiting = After(delay, [this] {
        // Checked again, since the source can go or be disabled during the delay.
        if (_source && _source->Enabled()) _source->Play();
    });
}
