/*
 * Computes the samples of a sound from its voices and notes. Sound::Render has a NoteRenderer work
 * out each note sample by sample and adds the results, weighted by pan, into one float buffer per
 * channel. The room's echoes come next, and the scaling to the loudest value last, as it needs the
 * finished mix. Filters, tones and echoes start afresh in each call, so a recipe gives the same
 * samples again.
 */
#include "engine/audio/sound.h"
#include <algorithm>
#include <cmath>

// How a recipe becomes samples.

namespace engine {

namespace {

// A level that falls by e to the power of -6.9 is 60 decibels less.
constexpr float Rate = Sound::Rate, Silence = 6.9f;

// Keeps what lies below, around or above a pitch.
class Filter {
public:
    // Changes the coefficients but leaves the state in _low and _band, so the cutoff can glide
    // during a note. The clamp keeps the tangent away from its pole at half the rate.
    void Set(SoundFilter kind, float cutoff, float resonance) {
        _kind = kind;
        _g = std::tan(Pi * std::clamp(cutoff, 20.f, Rate * 0.45f) / Rate);
        _k = 1 / std::max(resonance, 0.1f);
        _share = 1 / (1 + _g * (_g + _k));
    }
    // Two integrators in a row; _share resolves their feedback within the same sample. The factor
    // _k gives the band a level of 1 at its middle, whatever the resonance. Callers skip this for
    // None, which would come out like High.
    float Next(float in) {
        float high = (in - (_g + _k) * _band - _low) * _share;
        float band = _g * high + _band;
        float low = _g * band + _low;
        _band = _g * high + band;
        _low = _g * band + low;
        if (_kind == SoundFilter::Low) return low;
        return _kind == SoundFilter::Band ? band * _k : high;
    }

private:
    SoundFilter _kind = SoundFilter::None;
    float _g = 0, _k = 1, _share = 1, _low = 0, _band = 0;
};

// A wave without the harshness of a plain one: its edges are rounded over a sample.
float Saw(float phase, float step) {
    float value = 2 * phase - 1;
    // The jump from 1 to -1 is bent within one step on either side, so that both ends meet at 0.
    // With a step of 0.01, phase 0.995 gives 0.99 - 0.25 = 0.74.
    if (phase < step) {
        float t = phase / step;
        return value - (2 * t - t * t - 1);
    }
    if (phase > 1 - step) {
        float t = (phase - 1) / step;
        return value - (t * t + 2 * t + 1);
    }
    return value;
}

float Smooth(float t) {
    if (t <= 0) return 0;
    return t >= 1 ? 1 : t * t * (3 - 2 * t);
}

struct NoteRenderer {
    const Sound::Voice& voice;
    const Sound::Note& note;
    float rings = voice.Rings(note.length);

    // After the attack the level falls from 1 towards hold; past the written length it falls to a
    // thousandth within the release time. An overtone at four times the pitch passes 2 as faster,
    // so it fades in half the time.
    float Loudness(float t, float faster) const {
        float fading = std::exp(-Silence * faster * std::max(t - voice.attack, 0.f) / voice.fade);
        float level = voice.hold + (1 - voice.hold) * fading;
        if (voice.hold > 0 && t > note.length) level *= std::exp(-Silence * (t - note.length) / voice.release);
        // The note is silent at both ends.
        return level * Smooth(t / voice.attack) * Smooth((rings - t) / std::min(0.02f, rings / 4));
    }
    // The slide's offset shrinks by e to the power of -5 in the slide time: of 12 semitones, 0.08
    // are left. The vibrato grows over the first 0.3 seconds.
    float Pitch(float t) const {
        float off = voice.slide * std::exp(-5 * t / voice.slideTime) +
                    voice.vibrato * std::sin(2 * Pi * 5.5f * t) * Smooth(t / 0.3f);
        return off == 0 ? note.frequency : note.frequency * std::exp2(off / 12);
    }

    template <class Out> void Render(Out out) const {
        struct Tone {
            float ratio, level, phase = 0, step = 0, loudness = 0, growth = 0;
        };
        std::vector<Tone> tones{{1, 1}};
        // Overtones count for a sine only; the other waves ignore them.
        if (voice.wave == Wave::Sine)
            for (auto& overtone : voice.overtones) tones.push_back({overtone.x, overtone.y});
        Filter filter;
        // The fixed seed makes the noise come out the same in each render.
        std::uint32_t noise = 12345;
        // What changes slowly is worked out for so many samples at once.
        constexpr std::size_t Stride = 16;
        auto count = std::size_t(rings * Rate);
        for (std::size_t i = 0; i < count; i++) {
            if (i % Stride == 0) {
                float t = float(i) / Rate, pitch = Pitch(t);
                for (auto& tone : tones) {
                    tone.step = pitch * tone.ratio / Rate;
                    // This is the loudness one stride ahead. The growth below leads there in 16
                    // equal steps, as a jump at each stride could be heard. A tone that climbs too
                    // high fades out the same way.
                    float next = Loudness(t + Stride / Rate, std::sqrt(std::max(tone.ratio, 1.f))) * tone.level;
                    // Nobody hears tones above this.
                    tone.growth = (tone.step < 0.45f ? next - tone.loudness : -tone.loudness) / Stride;
                }
                if (voice.filter != SoundFilter::None)
                    filter.Set(voice.filter, Lerp(voice.cutoff.x, voice.cutoff.y, t / rings), voice.resonance);
            }
            float value = 0;
            for (auto& tone : tones) {
                tone.phase += tone.step;
                tone.phase -= std::floor(tone.phase);
                tone.loudness += tone.growth;
                float wave = 0;
                switch (voice.wave) {
                case Wave::Sine: wave = std::sin(2 * Pi * tone.phase); break;
                case Wave::Triangle: wave = 4 * std::abs(tone.phase - 0.5f) - 1; break;
                case Wave::Saw: wave = Saw(tone.phase, tone.step); break;
                case Wave::Noise:
                    noise = noise * 1664525u + 1013904223u;
                    wave = float(noise) / 2147483648.f - 1;
                    break;
                }
                value += wave * tone.loudness;
            }
            if (voice.filter != SoundFilter::None) value = filter.Next(value);
            out(i, value * voice.volume);
        }
    }
};

// A small room: four echoes that never fall together, each duller than the one before.
class Room {
public:
    explicit Room(float spread) {
        static constexpr float Lengths[] = {0.0297f, 0.0371f, 0.0411f, 0.0437f};
        for (int i = 0; i < 4; i++) _echoes[i].resize(std::size_t((Lengths[i] + spread) * Rate));
    }
    // Each echo is a ring buffer. Its present slot holds what was stored one echo length ago, so
    // it must be read before it is overwritten. The factor 0.8 lets the echoes die out. The result
    // leaves out the input itself, to which the caller adds it.
    float Next(float in) {
        float sum = 0;
        for (int i = 0; i < 4; i++) {
            auto& echo = _echoes[i];
            float& old = echo[_at % echo.size()];
            _dull[i] += 0.45f * (old - _dull[i]);
            sum += old;
            old = in + _dull[i] * 0.8f;
        }
        _at++;
        return sum * 0.25f;
    }

private:
    std::vector<float> _echoes[4];
    float _dull[4] = {};
    std::size_t _at = 0;
};
}

std::vector<std::int16_t> Sound::Render() const {
    auto frames = std::size_t(_length * Rate);
    std::vector<float> mix[2];
    for (int channel = 0; channel < _channels; channel++) mix[channel].resize(frames);

    for (auto& note : _notes) {
        auto& voice = _voices[std::size_t(note.voice)];
        auto first = std::size_t(note.time * Rate);
        float right = (std::clamp(voice.pan, -1.f, 1.f) + 1) / 2;
        // The sound is equally loud wherever it stands.
        float levels[] = {_channels == 1 ? 1 : std::sqrt(1 - right), std::sqrt(right)};
        NoteRenderer{voice, note}.Render([&](std::size_t i, float value) {
            std::size_t at = first + i;
            // A closed sound wraps its tails around: with 88200 frames, sample 88300 lands in
            // frame 100.
            if (at >= frames && !_closed) return;
            for (int channel = 0; channel < _channels; channel++) mix[channel][at % frames] += value * levels[channel];
        });
    }
    if (_room > 0)
        for (int channel = 0; channel < _channels; channel++) {
            // About 31 more samples in each echo make the right side differ from the left.
            Room room(float(channel) * 0.0007f);
            if (_closed)
                // The room begins with what the end leaves in it.
                for (float value : mix[channel]) room.Next(value);
            for (float& value : mix[channel]) value += room.Next(value) * _room;
        }

    // As loud as the recipe says, whatever was added up; an open end is silent.
    float peak = 1e-6f;
    // Peak starts above zero so that a silent mix isn't divided by zero.
    for (auto& channel : mix)
        for (float value : channel) peak = std::max(peak, std::abs(value));
    std::vector<std::int16_t> samples(frames * std::size_t(_channels));
    for (std::size_t i = 0; i < samples.size(); i++) {
        std::size_t at = i / std::size_t(_channels);
        float end = _closed ? 1 : Smooth(float(frames - 1 - at) / (0.01f * Rate));
        // The loudest value becomes the volume times 32767, so 16384 at 0.5. As the reader clamps
        // the volume to 1, this fits into 16 bits.
        samples[i] = std::int16_t(std::lround(mix[i % std::size_t(_channels)][at] / peak * _volume * end * 32767));
    }
    return samples;
}
}
