/*
 * Loads a dome below its own object and tints its meshes. The newest SkyDome is the one that Show
 * switches on or off.
 */
#include "world/sky_dome.h"
#include "core/util/objects.h"
#include "engine/render/mesh.h"
#include "services/assets/asset_loader.h"

static const Register<SkyDome> registered("SkyDome");
static constinit Global<Ref<SkyDome>> present;

Ref<SkyDome> SkyDome::instance() { return *present; }

void SkyDome::Show(bool show) { CGUtil::SetActive(*present, show); }

void SkyDome::OnCreated() {
    *present = this;
    AssetLoader::Spawn<AssetLoader>(&Object(), "pf_skybox_dome.prefab", [this](Ref<SceneObject> dome) {
        // Without a dome _parts stays empty, so tints do nothing.
        if (!dome) return;
        // The parent comes first, as the reset then puts the dome at this object's place.
        dome->SetParent(&Object());
        CGUtil::ResetTransformLocal(dome);
        CGUtil::SetLayerAll(dome, Object().Layer());
        for (auto& part : Object().FindAllBelow<engine::MeshView>()) _parts.push_back(part);
    });
}

// Without strength it leaves the sky as it is.
void SkyDome::SetTintColor(Color color) {
    for (auto& part : _parts)
        if (part && part->SharedMaterial()) part->OwnMaterial().SetColor("_Color", color);
}
