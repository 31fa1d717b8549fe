#pragma once
#include "core/engine.h"

namespace engine {
class Texture;
}

// The light of the world. All that stands there takes on a colour of the sky at its top and one of the ground at its
// foot; all white leaves it as it was drawn. Animals and things have colours of their own, and so has the interface.
class LightingManager : public Component {
public:
    static Ref<LightingManager> instance();

    Color EnvironmentAmbientSkyColor, EnvironmentAmbientGroundColor;
    Color CharacterAmbientSkyColor, CharacterAmbientGroundColor;
    Color UIAmbientSkyColor, UIAmbientGroundColor;

    void SetCharacterAmbientColor(Color ground, Color sky);
    void SetEnvironmentAmbientColor(Color ground, Color sky);
    void SetUIAmbientColor(Color ground, Color sky);

    // The objects with the lights of animals and of things. None where there are none.
    Ref<SceneObject> WorldCharacterLightRig();
    Ref<SceneObject> WorldEnvironmentLightRig();

    // A cutscene switches the lights of animals off while it has its own.
    static void ShowCharacterLights(bool show);

    void Describe(Fields& fields) override;
    void OnCreated() override;

private:
    Ref<SceneObject> _worldCharacterLightRig, _worldEnvironmentLightRig;
};

// Brings the painted light of its scene.
class LightmapArrayManager : public Component {
public:
    std::vector<std::shared_ptr<engine::Texture>> LightmapArray;
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
};

// Says which painted light lies over all that its object shows, and which part of it.
class SetLightmapSettings : public Component {
public:
    int LightmapIndex = 255;
    float LightmapTilingX = 1, LightmapTilingY = 1, LightmapOffsetX = 0, LightmapOffsetY = 0;
    void Describe(Fields& fields) override;
    void OnStart() override;
};
