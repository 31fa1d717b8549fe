/*
 * Reads clips from JSON and maps a playing position to a time within a clip. The loader at the end
 * parses the bytes and hands them to Clip::Read, where ClipReader fills a new clip with curves,
 * picture swaps and events. A part that doesn't fit is reported and then left out or corrected, so
 * the rest of the clip can still be used.
 */
#include "engine/animation/clip.h"
#include "engine/scene/asset_reader.h"
#include "engine/scene/component.h"
#include <algorithm>
#include <cmath>

namespace engine {

void Clip::Event::Describe(Fields& fields) { ENGINE_FIELDS(time, operation, argument); }

// In a looping clip of 2 seconds, position 5 gives 1 and position 2 gives 0. Without a loop, a
// position past the end stays at the end.
float Clip::At(double position) const {
    double length = Duration();
    if (Looping && position >= length) return float(std::fmod(position, length));
    return float(std::clamp(position, 0.0, length));
}

namespace {

struct ClipReader : AssetReader {
    Clip& clip;

    void Read(const Json& json) {
        if (json.kind != Json::Object) return Complain(json, "expected a clip in { }");
        // These come before the other parts, wherever they stand in the file, because Smooth needs
        // the length and the loop, and ReadEvent needs the length.
        if (auto* name = json.Find("name")) ReadValue(&clip.Name, KindOf<std::string>::kind, *name, file);
        if (auto* length = json.Find("length")) ReadValue(&clip.Length, KindOf<float>::kind, *length, file);
        if (auto* loop = json.Find("loop")) ReadValue(&clip.Looping, KindOf<bool>::kind, *loop, file);
        if (!(clip.Length > 0)) {
            Complain(json, "a clip needs a length above 0");
            clip.Length = 1;
        }
        for (std::size_t i = 0; i < json.keys.size(); i++) ReadPart(json.keys[i], json.items[i]);
        // The sort is stable, so events of the same time keep their order in the file.
        std::ranges::stable_sort(clip.Events, {}, &Clip::Event::time);
        std::ranges::stable_sort(clip.Swaps, {}, &Clip::Swap::time);
    }

    void ReadPart(const std::string& key, const Json& part) {
        if (key == "name" || key == "length" || key == "loop") return;
        if (key == "moves") {
            for (std::size_t i = 0; i < part.keys.size(); i++)
                for (std::size_t n = 0; n < part.items[i].keys.size(); n++)
                    ReadTrack(part.keys[i], part.items[i].keys[n], part.items[i].items[n]);
        } else if (key == "pictures") {
            for (std::size_t i = 0; i < part.keys.size(); i++)
                for (auto& swap : part.items[i].items) ReadSwap(part.keys[i], swap);
        } else if (key == "events") {
            for (auto& event : part.items) ReadEvent(event);
        } else {
            Complain(part, "a clip has no '" + key + "'");
        }
    }

    // One key that doesn't fit drops the whole curve, as nothing is added to the clip before all
    // keys are read.
    void ReadTrack(const std::string& path, const std::string& field, const Json& keys) {
        Curve curve;
        // Marks the keys whose tangents are ours to choose.
        std::vector<bool> free;
        for (auto& key : keys.items) {
            auto& numbers = key.items;
            // Two numbers are time and value. Four also give the tangents in and out, which Smooth
            // then leaves alone.
            bool fits = numbers.size() == 2 || numbers.size() == 4;
            for (auto& number : numbers) fits &= number.kind == Json::Number;
            if (!fits) return Complain(key, "expected a key of a curve: [time, value]");
            // Equal times are refused too, since Smooth divides by the time between neighbours.
            if (!curve.Keys.empty() && numbers[0].number <= curve.Keys.back().time)
                return Complain(key, "the keys of a curve are in the order of time");
            curve.Keys.push_back({float(numbers[0].number), float(numbers[1].number)});
            if (numbers.size() == 4) {
                curve.Keys.back().in = float(numbers[2].number);
                curve.Keys.back().out = float(numbers[3].number);
            }
            free.push_back(numbers.size() == 2);
        }
        if (curve.Empty()) return Complain(keys, "expected a curve: [[time, value], ...]");
        Smooth(curve.Keys, free);
        if (field != "scale") return clip.Tracks.push_back({path, field, std::move(curve)});
        // The axes are tracks of their own, as other clips may name them.
        for (auto axis : {"scale.x", "scale.y", "scale.z"}) clip.Tracks.push_back({path, axis, curve});
    }

    // Tangents as an animator would draw them: flat where the value turns or rests, and never beyond the keys.
    // Where a loop closes, its last key goes on into its first.
    void Smooth(std::vector<Curve::Key>& keys, const std::vector<bool>& free) const {
        auto slope = [&](std::size_t i) {
            return (keys[i + 1].value - keys[i].value) / (keys[i + 1].time - keys[i].time);
        };
        // The harmonic mean stays near the flatter side: slopes of 1 and 3 give 1.5. Slopes of
        // opposite sign, or one of 0, give 0, which also keeps the sum below from being 0.
        auto between = [](float before, float after) {
            return before * after <= 0 ? 0 : 2 * before * after / (before + after);
        };
        std::size_t last = keys.size() - 1;
        // The loop closes only if the first and last values are the same and the keys span the
        // whole clip.
        bool closes = clip.Looping && last > 0 && keys[0].value == keys[last].value && keys[0].time <= 0 &&
                      keys[last].time >= clip.Length;
        for (std::size_t i = 0; i <= last; i++) {
            if (!free[i]) continue;
            // It stays 0 at the ends of a curve that doesn't close. In one that does, both ends
            // get the same tangent, from the last and the first stretch.
            float tangent = 0;
            if (i > 0 && i < last)
                tangent = between(slope(i - 1), slope(i));
            else if (closes)
                tangent = between(slope(last - 1), slope(0));
            keys[i].in = keys[i].out = tangent;
        }
    }

    void ReadSwap(const std::string& path, const Json& swap) {
        if (swap.items.size() != 2 || swap.items[0].kind != Json::Number)
            return Complain(swap, "expected [time, picture]");
        Clip::Swap made{float(swap.items[0].number), path, nullptr};
        ReadValue(&made.picture, KindOf<std::shared_ptr<Picture>>::kind, swap.items[1], file);
        clip.Swaps.push_back(std::move(made));
    }

    void ReadEvent(const Json& json) {
        Clip::Event event;
        ReadValue(&event, KindOf<Clip::Event>::kind, json, file, UnknownKeys::Report);
        if (event.operation.empty()) return Complain(json, "an event needs an operation");
        // Such an event is moved to the end instead of being dropped, so that its operation isn't
        // lost.
        if (!(event.time >= 0 && event.time <= clip.Length)) {
            Complain(json, "the event is outside the clip");
            event.time = clip.Length;
        }
        clip.Events.push_back(std::move(event));
    }
};
}

// The given name is only a default: a "name" in the file replaces it. If the JSON isn't an object,
// the clip comes back with this name and nothing read.
std::shared_ptr<Clip> Clip::Read(const Json& json, std::string name, std::string_view file) {
    auto clip = std::make_shared<Clip>();
    clip->Name = std::move(name);
    ClipReader{{file}, *clip}.Read(json);
    return clip;
}

static const AssetLoader
    clips(typeid(Clip), ".clip", [](std::string bytes, std::string_view file) -> std::shared_ptr<Asset> {
        // Without a slash, rfind gives npos, and adding 1 wraps it to 0, so the whole text is
        // taken. From "figures/walk.clip" the name is "walk".
        std::string_view name = file.substr(file.rfind('/') + 1);
        return Clip::Read(Json::Parse(bytes, file), std::string(name.substr(0, name.rfind('.'))), file);
    });
}
