#pragma once
#include "core/engine.h"
#include "engine/navigation/navigation_mesh.h"

// Makes the navigation mesh of the Ground on the same object: all land but water, banks and what stands in the way.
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

private:
    std::shared_ptr<const engine::NavigationMesh> _mesh;
};
