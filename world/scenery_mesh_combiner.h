#pragma once
#include "core/engine.h"
#include "engine/render/mesh.h"

// Replaces a piece of animated scenery by one mesh for each of its materials, which costs far less to draw, and back.
// The scenery is the first child that isn't there for effects.
class SceneryMeshCombiner : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override { Clean(); }
    void ShowAnimatedMesh(bool showAnimation);

    // Makes the merged meshes anew, as the scenery stands now.
    void Combine();
    void Clean();

private:
    struct Group {
        std::shared_ptr<engine::Material> material;
        std::vector<engine::MeshPart> parts;
    };
    void AddParts(const engine::MeshView& mesh, std::vector<Group>& groups);
    void AddMerged(const Group& group);

    bool hasWarned = false;
    std::vector<Ref<engine::MeshView>> meshFilters;
    Ref<SceneObject> combineRoot, animRoot;
};
