/*
 * Sorts the parts of animated scenery by material and merges each group into one mesh in world
 * coordinates. OnCreated finds the scenery and its meshes. ShowAnimatedMesh then switches between
 * them and the merged copy, which Combine builds from the pose of that moment.
 */
#include "world/scenery_mesh_combiner.h"
#include "core/constants/layers.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "engine/render/material.h"

static const Register<SceneryMeshCombiner> registered("SceneryMeshCombiner");

void SceneryMeshCombiner::Describe(Fields& fields) {
    fields("ShowAnimatedMesh", &SceneryMeshCombiner::ShowAnimatedMesh);
}

void SceneryMeshCombiner::OnCreated() {
    auto children = Object().Children();
    auto scenery =
        std::ranges::find_if(children, [](auto& child) { return child->Name().find("_Effects") == std::string::npos; });
    if (scenery == children.end()) return;
    animRoot = *scenery;
    // Gathered once, so meshes added later aren't merged.
    meshFilters = animRoot->FindAllBelow<engine::MeshView>();
    ShowAnimatedMesh(true);
}

void SceneryMeshCombiner::ShowAnimatedMesh(bool showAnimation) {
    // Builds only on the change to the merged form: a second call with false keeps the meshes, and
    // after a time of animation they are made anew.
    if (!showAnimation && (!combineRoot || !combineRoot->Active())) Combine();
    CGUtil::SetActive(combineRoot, !showAnimation);
    CGUtil::SetActive(animRoot, showAnimation);
}

void SceneryMeshCombiner::Combine() {
    Clean();
    combineRoot = SceneObject::Make(Object().Name() + "_rtcmb");
    combineRoot->SetParent(&Object());
    CGUtil::SetLayerAll(combineRoot, GameConst::UL_WORLD);
    std::vector<Group> groups;
    for (auto& mesh : meshFilters)
        if (mesh && mesh->SharedMesh) AddParts(*mesh, groups);
    for (auto& group : groups) AddMerged(group);
}

void SceneryMeshCombiner::AddParts(const engine::MeshView& mesh, std::vector<Group>& groups) {
    auto count = mesh.SharedMesh->Triangles.size();
    // Three triangle lists pair with two materials: list 0 takes the shared one and list i takes
    // Materials[i - 1]. Otherwise all parts take the shared material.
    bool isPaired = count == mesh.Materials.size() + 1;
    if (!isPaired && !std::exchange(hasWarned, true))
        Log::Warning(this, "{0} has unpaired sub materials in mesh filter {1}", Object().Name(), mesh.Object().Name());
    for (std::size_t i = 0; i < count; i++) {
        auto& material = isPaired && i ? mesh.Materials[i - 1] : mesh.SharedMaterial();
        if (!material) continue;
        // Compares pointers, so two equal materials that are separate objects stay in two groups.
        auto group = std::ranges::find(groups, material, &Group::material);
        if (group == groups.end()) group = groups.insert(groups.end(), {material, {}});
        // Keeps the place of this moment, so later movement doesn't reach the merged mesh.
        group->parts.push_back({mesh.SharedMesh, int(i), mesh.Object().ToWorld()});
    }
}

void SceneryMeshCombiner::AddMerged(const Group& group) {
    auto child = combineRoot->AddChild(group.material->Name());
    // The merged mesh stands in the coordinates of the world.
    child->SetPosition({});
    child->SetRotation({});
    auto view = child->Add<engine::MeshView>();
    view->SetSharedMaterial(group.material);
    view->SharedMesh = engine::Merge(group.parts);
}

void SceneryMeshCombiner::Clean() {
    if (combineRoot) engine::Destroy(combineRoot);
    combineRoot = nullptr;
}
