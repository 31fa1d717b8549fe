/*
 * Checks two kinds of light: the ambient colours and the normal map keyword that LightingManager
 * puts into the global shader values, and painted lightmaps, which a sprite gets from settings on
 * its parent and a list elsewhere in the scene.
 */
#include "app/config/quality_config.h"
#include "engine/render/lightmaps.h"
#include "engine/scene/frame.h"
#include "tests/engine/platform/folders.h"
#include "world/lighting_manager.h"

namespace {

using engine::Color, engine::SceneObject;

class LightTest : public FolderTest {
protected:
    // Builds the global name from its middle part: "UIAmbientSky" becomes
    // "_UIAmbientSkyLightColor".
    static Color Light(const std::string& of) { return engine::GlobalValues->ColorOf("_" + of + "LightColor"); }
};

TEST_F(LightTest, EveryoneHasALightOfTheirOwn) {
    auto light = SceneObject::Make("Light")->Add<LightingManager>();
    Color white, ground(0.5f, 0.4f, 0.3f), sky(0.7f, 0.8f, 1);
    light->SetUIAmbientColor(ground, sky);
    for (auto of :
         {"CharacterAmbientSky", "CharacterAmbientGround", "EnvironmentAmbientSky", "EnvironmentAmbientGround"})
        EXPECT_EQ(Light(of), white) << of;
    EXPECT_EQ(Light("UIAmbientGround"), ground);
    EXPECT_EQ(Light("UIAmbientSky"), sky);
    // The colours are passed the other way round on purpose: the first argument is the ground,
    // whatever the variable is called.
    light->SetCharacterAmbientColor(sky, ground);
    EXPECT_EQ(Light("CharacterAmbientGround"), sky);
    EXPECT_EQ(Light("CharacterAmbientSky"), ground);
    EXPECT_TRUE(engine::GlobalValues->Keyword("_ENABLENORMALMAP"));
    QualityConfig::Current().UseLowModels = true;
    // The setting is read when a manager starts, so a second one is needed to see the change.
    SceneObject::Make("Light")->Add<LightingManager>();
    EXPECT_FALSE(engine::GlobalValues->Keyword("_ENABLENORMALMAP"));
}

TEST_F(LightTest, PaintedLightGoesWithItsScene) {
    auto picture = engine::Texture::FromPixels(1, 1, {255, 255, 255, 255});
    auto land = SceneObject::Make("Land"), stone = land->AddChild("Stone");
    auto drawn = stone->Add<engine::Sprite>();
    auto settings = land->Add<SetLightmapSettings>();
    // Counts from zero, so 1 picks the second entry of the list, the picture. Until a list exists
    // the sprite has no lightmap.
    settings->LightmapIndex = 1;
    settings->LightmapOffsetX = 0.25f;
    engine::RunFrames(2);
    EXPECT_EQ(engine::LightmapOf(*drawn), nullptr);
    auto list = SceneObject::Make("Lightmaps")->Add<LightmapArrayManager>();
    list->LightmapArray = {nullptr, picture};
    engine::RunFrames(2);
    EXPECT_EQ(engine::LightmapOf(*drawn), picture);
    EXPECT_EQ(engine::LightmapAreaOf(*drawn), engine::Vector4(1, 1, 0.25f, 0));
    engine::Destroy(&list->Object());
    engine::RunFrames(1);
    EXPECT_EQ(engine::LightmapOf(*drawn), nullptr);
}

}
