#pragma once
#include "engine/animation/clip.h"
#include "engine/scene/component.h"

namespace engine {

// The parts of one figure that its clips move. Each clip is bound to them once; then poses are mixed and applied
// without a search. Positions and angles of a clip are added to where the part stands by itself, its scale multiplies,
// all other fields are taken as they are. A part that no playing clip moves returns to where it stood, and is left
// alone from then on.
class Rig {
public:
    // A pose, from the lowest layer up. In a layer each clip covers those before it by its weight.
    void Begin();
    void Add(const std::shared_ptr<Clip>& clip, double position, float weight, SceneObject& figure);
    void EndLayer(float weight);
    void Apply();

    // Makes the same parts of a copied tree stand where they do by themselves.
    void UndoInCopy(SceneObject& copy, const SceneObject& original) const;

    // Everything returns to where it stood, and the clips are forgotten.
    void Release();

private:
    enum What : std::uint8_t { Position, Angles, Scale, Active, Value, OwnValue };

    // One number of the figure.
    struct Channel {
        What what = Value;
        std::uint8_t axis = 0;
        Ref<SceneObject> object;
        Ref<Component> component;

        // The type of the number in a component's field.
        const Kind* type = nullptr;

        // Where the number is in the component.
        void* place = nullptr;

        // The name of a renderer's own value, as its clip writes it.
        std::string_view name;

        float rest = 0, below = 0, value = 0;
        bool moved = false, inLayer = false, used = false;

        bool Alive() const { return what >= Value ? bool(component) : bool(object); }

        // The value in a clip that leaves the part as it is.
        float Neutral() const {
            if (what <= Angles) return 0;
            return what == Scale ? 1 : rest;
        }

        float Get() const;

        // Whether the number differs from what the figure shows.
        bool Differs(float number) const;

        void Set(float number) const;
    };

    // A part whose picture is exchanged.
    struct Face {
        std::string path;
        Ref<Component> component;
        std::shared_ptr<Picture>* place = nullptr;
        std::shared_ptr<Picture> rest;

        // What the layers below show, and what this one does. Null shows its own picture.
        const std::shared_ptr<Picture>* below = nullptr;
        const std::shared_ptr<Picture>* shown = nullptr;

        bool moved = false, used = false;
    };

    struct Bound {
        std::shared_ptr<Clip> clip;

        // The places of its tracks and swaps in the lists below. -1 when the figure has no such part.
        std::vector<int> channels, faces;
    };
    const Bound& Bind(const std::shared_ptr<Clip>& clip, SceneObject& figure);
    int BindTrack(const Clip& clip, const Clip::Track& track, SceneObject& figure);
    int BindSwap(const Clip& clip, const Clip::Swap& swap, SceneObject& figure);
    static bool FindPose(Channel& channel, std::string_view field);
    static bool FindField(Channel& channel, std::string_view field);

    // The names of the channels, such as "Body/Head:angles.z".
    std::vector<std::string> _names;

    std::vector<Channel> _channels;
    std::vector<Face> _faces;
    std::vector<Bound> _clips;
};
}
