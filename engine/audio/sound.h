#pragma once
#include "engine/base/enum.h"
#include "engine/base/registry.h"
#include "engine/scene/resources.h"
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

ENGINE_ENUM(Wave, Sine, Triangle, Saw, Noise)
ENGINE_ENUM(SoundFilter, None, Low, Band, High)

// A sound as a recipe (.sound): voices, and the notes that they play in a row. Music is a longer pattern of them that
// closes in a circle. docs/figures-and-sounds.md says how to write one. It is rendered once, on a worker, when there is
// a device to play it.
class Sound : public Asset {
public:
    static constexpr int Rate = 44100;

    // How one note sounds. Times are in seconds.
    struct Voice {
        engine::Wave wave = Wave::Sine;
        // each its multiple of the pitch and its level; the higher, the sooner it is gone
        std::vector<Vector2> overtones;
        // pan: -1 left, 1 right
        float volume = 1, pan = 0;
        // until it is at its loudest; until it is gone, or is down to what it holds
        float attack = 0.004f, fade = 0.3f;
        // a level that lasts as long as the note is written; until it is gone afterwards
        float hold = 0, release = 0.1f;
        // begins so many semitones off its pitch
        float slide = 0, slideTime = 0.1f;
        // semitones
        float vibrato = 0;
        SoundFilter filter = SoundFilter::None;
        // from the beginning to the end of the note
        Vector2 cutoff{2000, 2000};
        float resonance = 0.7f;
        void Describe(Fields& fields);
        float Rings(float written) const { return hold > 0 ? written + release : attack + fade; }
    };
    struct Note {
        int voice = 0;
        float time = 0, length = 0, frequency = 440;
    };

    // in seconds, known before it is rendered
    float Length() const { return _length; }
    int Channels() const { return _channels; }
    // what still sounds at its end goes on at its beginning
    bool RingsOn() const { return _closed; }
    // on any thread; channels alternate
    std::vector<std::int16_t> Render() const;

private:
    friend struct SoundReader;
    std::vector<Voice> _voices;
    std::vector<Note> _notes;
    float _length = 0, _volume = 0.5f, _room = 0;
    int _channels = 1;
    bool _closed = false;
};
}
