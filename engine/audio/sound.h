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
// closes in a circle. docs/figures-and-sounds.md says how to write one. Its samples ship in a file, which each build
// renders anew when the recipe has changed.
class Sound : public Asset {
public:
    static constexpr int Rate = 44100;

    // How one note sounds. Times are in seconds.
    struct Voice {
        engine::Wave wave = Wave::Sine;

        // Each has its multiple of the pitch and its level. The higher it is, the sooner it is gone.
        std::vector<Vector2> overtones;

        // The pan runs from -1 on the left to 1 on the right.
        float volume = 1, pan = 0;

        // Attack is the time until the note is at its loudest, fade the time from there until it is gone or down to the
        // level that it holds.
        float attack = 0.004f, fade = 0.3f;

        // Hold is a level that lasts as long as the note is written, release the time until it is gone afterwards.
        float hold = 0, release = 0.1f;

        // The note begins so many semitones off its pitch, and reaches it after the slide time.
        float slide = 0, slideTime = 0.1f;

        // How far the pitch sways, in semitones.
        float vibrato = 0;

        SoundFilter filter = SoundFilter::None;

        // The cutoff frequency at the beginning and at the end of the note.
        Vector2 cutoff{2000, 2000};

        float resonance = 0.7f;
        void Describe(Fields& fields);
        float Rings(float written) const { return hold > 0 ? written + release : attack + fade; }
    };
    struct Note {
        int voice = 0;
        float time = 0, length = 0, frequency = 440;
    };

    // In seconds. It is known before the sound is rendered.
    float Length() const { return _length; }

    int Channels() const { return _channels; }

    // Whether what still sounds at its end goes on at its beginning.
    bool RingsOn() const { return _closed; }

    // May run on any thread. The samples of the channels alternate. Whoever changes what comes out counts the version up,
    // so that the next build renders all sounds anew.
    std::vector<std::int16_t> Render() const;
    static constexpr int RenderVersion = 1;

    // The file with its samples, in two channels. What isn't there yet, since the recipe has changed after the last build,
    // is rendered now.
    std::string SamplesFile() const;

    // The folder of these files.
    static std::string SamplesFolder();

private:
    friend struct SoundReader;
    std::vector<Voice> _voices;
    std::vector<Note> _notes;
    float _length = 0, _volume = 0.5f, _room = 0;
    int _channels = 1;
    bool _closed = false;

    // Of the recipe's text.
    std::uint32_t _checksum = 0;
};
}
