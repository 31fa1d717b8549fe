/*
 * Turns the JSON text of a .sound recipe into a Sound that can be rendered. A static loader makes
 * an empty Sound and hands it to a SoundReader, which fills its private fields. Settings and
 * voices are read first, then the parts, whose words become notes with a time, a length and a
 * frequency. The sound's length and channel count are derived last, since they depend on the notes
 * and voices.
 */
#include "engine/audio/sound.h"
#include "engine/base/text.h"
#include "engine/bundles/bundle.h"
#include "engine/scene/asset_reader.h"
#include <cmath>

namespace engine {

void Sound::Voice::Describe(Fields& fields) {
    ENGINE_FIELDS(wave, overtones, volume, pan, attack, fade, hold, release, slide, slideTime, vibrato, filter, cutoff,
                  resonance);
}

struct SoundReader : AssetReader {
    Sound& sound;
    // The names of the voices.
    std::vector<std::string> names{};
    float step = 0.1f, end = 0;

    void Read(const std::string& bytes) {
        sound._checksum = ChecksumOf(bytes);
        auto json = Json::Parse(bytes, file);
        for (std::size_t i = 0; i < json.keys.size(); i++) {
            auto& key = json.keys[i];
            auto& part = json.items[i];
            if (key == "volume")
                ReadAs(sound._volume, part);
            else if (key == "room")
                ReadAs(sound._room, part);
            else if (key == "step")
                ReadAs(step, part);
            else if (key == "loop")
                ReadAs(sound._closed, part);
            else if (key == "voices")
                ReadVoices(part);
            else if (key != "parts")
                Complain(part, "a sound has no '" + key + "'");
        }
        // Written as a negation so that NaN, which fails both comparisons, is turned down too.
        if (!(step >= 0.001f && step <= 60)) {
            Complain(json, "a step lasts from 0.001 to 60 seconds");
            step = 0.1f;
        }
        sound._volume = std::clamp(sound._volume, 0.f, 1.f);
        sound._room = std::clamp(sound._room, 0.f, 1.f);
        // Parts wait until the loop above is over: they look up voices by name and start from the
        // common step, and either may stand after them in the text.
        if (auto* parts = json.Find("parts"))
            for (auto& part : parts->items) ReadPart(part);
        if (sound._notes.empty()) Complain(json, "a sound needs parts with notes");
        // An open sound lasts until its notes and the room have died away: a note at 1 s that
        // rings for 0.6 s in a room ends at 2.1 s. A closed one keeps the length of its longest
        // part, and the renderer wraps the tails around.
        for (auto& note : sound._notes)
            if (!sound._closed)
                end = std::max(end, note.time + sound._voices[std::size_t(note.voice)].Rings(note.length) +
                                        (sound._room > 0 ? 0.5f : 0));
        // The lower bound also keeps the renderer's frame count above zero, as it takes remainders
        // by it.
        sound._length = std::clamp(end, 0.01f, 600.f);
        for (auto& voice : sound._voices)
            if (voice.pan != 0) sound._channels = 2;
    }

    // Names and voices grow together, so the index of a name is also that of its voice. The
    // synthesis divides by each of the four times, so their lower bound matters there as well.
    void ReadVoices(const Json& voices) {
        for (std::size_t i = 0; i < voices.keys.size(); i++) {
            names.push_back(voices.keys[i]);
            auto& voice = sound._voices.emplace_back();
            ReadAs(voice, voices.items[i]);
            // Shorter times would be heard as a click.
            for (float* time : {&voice.attack, &voice.fade, &voice.release, &voice.slideTime})
                *time = std::clamp(*time, 0.002f, 60.f);
        }
    }

    void ReadPart(const Json& part) {
        auto* voice = part.Find("voice");
        auto* notes = part.Find("notes");
        if (!voice || !notes) return Complain(part, "a part needs a voice and notes");
        auto known = std::ranges::find(names, voice->text);
        if (known == names.end()) return Complain(*voice, "there is no voice '" + voice->text + "'");
        float own = step, time = 0;
        for (std::size_t i = 0; i < part.keys.size(); i++)
            if (part.keys[i] == "step")
                ReadAs(own, part.items[i]);
            else if (part.keys[i] == "after")
                ReadAs(time, part.items[i]);
            else if (part.keys[i] != "voice" && part.keys[i] != "notes")
                Complain(part.items[i], "a part has no '" + part.keys[i] + "'");
        std::string line = notes->text;
        // Long ones are written in several lines.
        for (auto& bar : notes->items) line += bar.text + " ";
        // The notes from here on are those that a "-" prolongs.
        std::size_t held = sound._notes.size();
        // With a step of 0.1, "C4 - . E4+G4" gives C4 at 0 for 0.2 s, a rest at 0.2 and two notes
        // at 0.3. A "-" after a rest prolongs nothing, since the rest has moved held to the end of
        // the list.
        for (auto word : Split(line, ' ')) {
            if (word.empty() || word == "|") continue;
            if (word == "-")
                for (std::size_t i = held; i < sound._notes.size(); i++) sound._notes[i].length += own;
            else
                held = sound._notes.size();
            if (word != "-" && word != ".")
                for (auto name : Split(word, '+')) ReadNote(*notes, name, {int(known - names.begin()), time, own});
            // A name that ReadNote turns down still takes up its step, so later notes keep their
            // place.
            time += own;
        }
        end = std::max(end, time);
    }

    // "C4", "F#5", "Eb3"; "x" for a voice that has no pitch.
    void ReadNote(const Json& notes, std::string_view name, Sound::Note note) {
        // The semitones of A to G above C.
        static constexpr int Semitones[] = {9, 11, 0, 2, 4, 5, 7};
        std::string_view rest = name.substr(std::min<std::size_t>(1, name.size()));
        int sharp = 0;
        if (rest.starts_with('#')) sharp = 1;
        if (rest.starts_with('b')) sharp = -1;
        if (sharp) rest.remove_prefix(1);
        if (name != "x") {
            bool fits = !name.empty() && name[0] >= 'A' && name[0] <= 'G' && rest.size() == 1 && rest[0] >= '0' &&
                        rest[0] <= '9';
            if (!fits) return Complain(notes, "'" + std::string(name) + "' is no note");
            // C4 gives 0 + 0 + 0 - 9 = -9, about 261.6 Hz. Eb3 gives 4 - 1 - 12 - 9 = -18, about
            // 155.6 Hz.
            int fromA4 = Semitones[name[0] - 'A'] + sharp + (rest[0] - '4') * 12 - 9;
            note.frequency = 440 * std::exp2(float(fromA4) / 12);
        }
        sound._notes.push_back(note);
    }
};

static const AssetLoader sounds(typeid(Sound), ".sound",
                                [](std::string bytes, std::string_view file) -> std::shared_ptr<Asset> {
                                    auto sound = std::make_shared<Sound>();
                                    SoundReader{{file}, *sound}.Read(bytes);
                                    return sound;
                                });
}
