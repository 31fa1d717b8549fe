#pragma once
#include "engine/base/curve.h"
#include "engine/base/registry.h"
#include "engine/render/picture.h"
#include "engine/scene/resources.h"

namespace engine {

struct Json;

// A movement as data (.clip): curves on the parts of a figure, pictures that are exchanged, and events. A stand-in
// needs no more than a length. docs/figures-and-sounds.md says how to write one.
class Clip : public Asset {
public:
    struct Track {
        // For example "Body/Head", with the field "angles.z" or "Sprite.Tint.a".
        std::string path, field;

        Curve curve;
    };
    struct Event {
        float time = 0;

        // An operation of the object that plays the clip.
        std::string operation;

        Argument argument;
        void Describe(Fields& fields);
    };

    // From this time on the part shows another picture, for mouths and eyes.
    struct Swap {
        float time = 0;
        std::string path;

        // None shows nothing.
        std::shared_ptr<Picture> picture;
    };

    // The file's name, or what a controller calls it.
    std::string Name;

    float Length = 1;
    bool Looping = false;
    std::vector<Track> Tracks;

    // In the order of their time.
    std::vector<Event> Events;
    std::vector<Swap> Swaps;

    // What doesn't fit is logged with file and line, and the rest is read.
    static std::shared_ptr<Clip> Read(const Json& json, std::string name, std::string_view file);

    // In seconds, and never zero.
    double Duration() const { return std::max(Length, 0.001f); }

    // The time inside the clip, for a position in seconds since its start.
    float At(double position) const;
};
}
