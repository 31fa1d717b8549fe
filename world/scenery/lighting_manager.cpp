/*
 * Hands the ambient colours of the world, the characters and the interface to shaders as global
 * values, and finds the light rigs by their names. OnCreated makes the manager the current one and
 * sends the colours from its data; later calls to the setters replace both the field and the
 * global value. Two smaller components put a list of lightmaps in place and tell the renderers
 * below an object which of them to use.
 */
#include "world/lighting_manager.h"
#include "app/config/quality_config.h"
#include "core/constants/object_names.h"
#include "engine/render/lightmaps.h"

static const Register<LightingManager> lighting("LightingManager");
static const Register<LightmapArrayManager> lightmaps("LightmapArrayManager");
static const Register<SetLightmapSettings> lightmapSettings("SetLightmapSettings");
static constinit Global<Ref<LightingManager>> current;

Ref<LightingManager> LightingManager::instance() { return *current; }

void LightingManager::Describe(Fields& fields) {
    ENGINE_FIELDS(EnvironmentAmbientSkyColor, EnvironmentAmbientGroundColor, CharacterAmbientSkyColor,
                  CharacterAmbientGroundColor, UIAmbientSkyColor, UIAmbientGroundColor);
}

void LightingManager::OnCreated() {
    *current = this;
    // The setters store the same colours in the same fields again. What counts here is that the
    // shaders get them.
    SetCharacterAmbientColor(CharacterAmbientGroundColor, CharacterAmbientSkyColor);
    SetEnvironmentAmbientColor(EnvironmentAmbientGroundColor, EnvironmentAmbientSkyColor);
    SetUIAmbientColor(UIAmbientGroundColor, UIAmbientSkyColor);
    engine::GlobalValues->SetKeyword("_ENABLENORMALMAP", !QualityConfig::Current().UseLowModels);
    // Looks the rig up now, so that it is already known when it is asked for.
    WorldEnvironmentLightRig();
}

void LightingManager::SetCharacterAmbientColor(Color ground, Color sky) {
    CharacterAmbientGroundColor = ground;
    CharacterAmbientSkyColor = sky;
    engine::GlobalValues->SetColor("_CharacterAmbientSkyLightColor", sky);
    engine::GlobalValues->SetColor("_CharacterAmbientGroundLightColor", ground);
}
void LightingManager::SetEnvironmentAmbientColor(Color ground, Color sky) {
    EnvironmentAmbientGroundColor = ground;
    EnvironmentAmbientSkyColor = sky;
    engine::GlobalValues->SetColor("_EnvironmentAmbientSkyLightColor", sky);
    engine::GlobalValues->SetColor("_EnvironmentAmbientGroundLightColor", ground);
}
void LightingManager::SetUIAmbientColor(Color ground, Color sky) {
    UIAmbientGroundColor = ground;
    UIAmbientSkyColor = sky;
    engine::GlobalValues->SetColor("_UIAmbientSkyLightColor", sky);
    engine::GlobalValues->SetColor("_UIAmbientGroundLightColor", ground);
}

Ref<SceneObject> LightingManager::WorldCharacterLightRig() {
    // A failed search isn't remembered, so the next call looks again.
    if (!_worldCharacterLightRig) _worldCharacterLightRig = engine::FindObject(GameConst::UO_WORLD_CHARACTER_LIGHTRIG);
    return _worldCharacterLightRig;
}
Ref<SceneObject> LightingManager::WorldEnvironmentLightRig() {
    if (!_worldEnvironmentLightRig) _worldEnvironmentLightRig = engine::FindObject("World_Environment_LightRig");
    return _worldEnvironmentLightRig;
}

void LightingManager::ShowCharacterLights(bool show) {
    // Without a manager or a rig nothing happens.
    auto rig = instance() ? instance()->WorldCharacterLightRig() : nullptr;
    if (rig) rig->SetActive(show);
}

// ---------------------------------------------------------------------- Painted light

void LightmapArrayManager::Describe(Fields& fields) { ENGINE_FIELDS(LightmapArray); }

void LightmapArrayManager::OnStart() {
    // An empty list leaves the present lightmaps in place.
    if (!LightmapArray.empty()) *engine::Lightmaps = LightmapArray;
}
void LightmapArrayManager::OnDestroyed() {
    // Clears the lightmaps only while they are still its own, as another list may have been set
    // since.
    if (*engine::Lightmaps == LightmapArray) engine::Lightmaps->clear();
}

void SetLightmapSettings::Describe(Fields& fields) {
    ENGINE_FIELDS(LightmapIndex, LightmapTilingX, LightmapTilingY, LightmapOffsetX, LightmapOffsetY);
}

void SetLightmapSettings::OnStart() {
    // Hidden renderers are included, so they have their light when they are shown later. All of
    // them get the same index, tiling and offset.
    for (auto& drawn : Object().FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include))
        engine::SetLightmap(*drawn, LightmapIndex,
                            {LightmapTilingX, LightmapTilingY, LightmapOffsetX, LightmapOffsetY});
}
