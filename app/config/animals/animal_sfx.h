#pragma once
#include "core/engine.h"
#include <memory>
#include <vector>

namespace engine {
class AudioSource;
class Sound;
}

struct AudioClipDelay {
    std::shared_ptr<engine::Sound> AudioClip;
    float Delay = 0;
    void Describe(Fields& fields);
};

// The voice of an animal. It says one thing at a time: what is asked for next takes the place of what still waits.
class AnimalSFX : public Component {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<engine::Sound> Tap, Idle;
    std::vector<AudioClipDelay> Interacts;

    void PlayTap(float delay) { Play(Tap, delay); }
    void PlayIdle(float delay) { Play(Idle, delay); }

    // Plays all sounds of a visit at once, so only the last one is heard.
    void PlaySafariInteract();

    void Stop();

    void OnCreated() override;

private:
    void Play(const std::shared_ptr<engine::Sound>& clip, float delay);
    Ref<engine::AudioSource> _source;
    Tween _waiting;
};
