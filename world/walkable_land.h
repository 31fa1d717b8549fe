#pragma once
#include "core/engine.h"
#include "engine/navigation/navigation_mesh.h"

// Makes the navigation mesh of the Ground on the same object: all land but water, banks and what stands in the way. A
// worker does that, so the mesh comes some frames later.
class WalkableLand : public Component {
public:
    // x and z of its lower corner, width and depth. The land beyond cannot be reached.
    engine::Rect Area;

    // How far walkers keep away from everything, so that no figure stands in the water or in a tree.
    float Margin = 0.6f;

    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnStart() override { Survey(); }
    void OnDisabled() override;

    // Makes the mesh anew, once something has come, gone or been mended.
    void Survey();

    // Whether a worker is still at it. Who is put onto the land before would stand anywhere.
    bool IsBeingSurveyed() const { return _surveys > 0; }

    // Has workers draw the land of a scene that will come.
    static void DrawAhead(const Template& scene);

    // A bridge has come. It counts at once.
    void LayBridges();

private:
    void Use(std::shared_ptr<const engine::NavigationMesh> mesh);

    // Without bridges, and with them.
    std::shared_ptr<const engine::NavigationMesh> _land, _mesh;

    // How often bridges were laid, and how many surveys are under way.
    int _timesLaid = 0, _surveys = 0;
};

// A bridge leads over the water as soon as it is there. Its deck lies a little behind its foot, so that its railing hides
// the feet of who crosses.
class Crossing : public Component {
public:
    // From its middle to its ends, and how high it rises in between, or sags below zero.
    float Reach = 3.2f, Height = 0.9f;
    void Describe(Fields& fields) override;
    void OnEnabled() override;

    // Where its deck is now. This can be asked on any thread.
    struct Deck {
        Vector3 middle;
        float reach, height;

        // x and z of its lower corner, length and width.
        engine::Rect Place() const;

        // None beside it.
        std::optional<float> HeightAt(Vector2 place) const;
    };
    Deck PresentDeck() const { return {Object().Position(), Reach, Height}; }
};
