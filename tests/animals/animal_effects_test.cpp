/*
 * Plays effects on a figure made of empty objects and checks where they stand, which bone they
 * hang on and when they vanish. The fixture brings the particle manager into the scene and lets a
 * frame pass before it builds the figure. Effects are asked for as JSON, as data or by the name of
 * a template. The last test drives another component, which lays an existing object where the
 * figure stands once a delay is over.
 */
#include "animals/animal_effects.h"
#include "effects/particle_manager.h"
#include "engine/render/particles.h"
#include "tests/engine/platform/folders.h"

namespace {

// A figure with two bones stands in for the animals.
class AnimalEffectsTest : public FolderTest {
protected:
    // The root bone ends up at (3, 1, 0) and turned by 40 degrees. The expected places and angles
    // in the tests follow from these numbers.
    AnimalEffectsTest() {
        engine::Instantiate("Board/ParticleManager");
        engine::RunFrames(1);
        animal = SceneObject::Make("Animal");
        animal->SetPosition({3, 0, 0});
        root = animal->AddChild("root");
        root->SetLocalPosition({0, 1, 0});
        root->SetLocalAngles({0, 0, 40});
        jaw = animal->AddChild("Head")->AddChild("nub_lower_jaw");
        effects = animal->Add<AnimalEffects>();
    }
    Ref<SceneObject> animal, root, jaw;
    Ref<AnimalEffects> effects;
};

TEST_F(AnimalEffectsTest, AnEffectStandsAtItsBone) {
    // Without a locator the effect goes to the root: (3, 1, 0) plus an offset of 1 gives (4, 1,
    // 0). The offset isn't turned with the bone, or x would be about 3.77.
    auto effect = effects->SpawnEffectJson(R"({"EffectPrefabName": "Effects/Puff", "PositionOffset": {"x": 1}})");
    ASSERT_TRUE(effect);
    EXPECT_EQ(effect->Object().Position(), Vector3(4, 1, 0));
    EXPECT_NEAR(effect->Object().Angles().z, 40, 0.01f);
    EXPECT_FALSE(effects->SpawnEffectJson(R"({"EffectPrefabName": "Effects/Puff", "LocatorName": "wing"})"));
    EXPECT_FALSE(effects->SpawnEffectJson("{"));

    AnimalEffectData lasting{.LocatorName = "", .EffectPrefabName = "Effects/Puff", .Duration = 2};
    // An empty locator has to survive the way through JSON. It means the animal itself at (3, 0,
    // 0), whereas a missing one means the root.
    lasting = AnimalEffectData::AnimalEffectDataFromJson(lasting.SerializeEffectData());
    effect = effects->SpawnAnimalEffectFromData(lasting);
    ASSERT_TRUE(effect);
    EXPECT_EQ(effect->Object().Position(), animal->Position());
    // An effect outlasts its Duration a little: with 2 it is still there after 2.4 seconds and
    // gone after 2.6.
    engine::RunSeconds(2.4f);
    EXPECT_TRUE(effect);
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(effect);
}

TEST_F(AnimalEffectsTest, ClipsAskForThemByName) {
    AnimalEffectData dust{.ParentToLocator = true, .EffectPrefabName = "Effects/Puff"};
    effects->AnimalEffectsTemplates = {{"dust", dust}, {"rain", dust}, {"dust", dust}};
    // Both entries named "dust" are spawned and "rain" isn't, hence two children. The answer is
    // the effect that was made last.
    auto last = effects->SpawnEffectByName("dust");
    EXPECT_EQ(root->ChildCount(), 2);
    EXPECT_EQ(root->Child(1), Ref<SceneObject>(last->Object()));
    effects->Chew();
    EXPECT_EQ(jaw->ChildCount(), 1) << "crumbs";
}

TEST_F(AnimalEffectsTest, WhereAnAnimalStopsDustLiesOnTheGround) {
    auto object = SceneObject::Make("Scene");
    // The object sleeps until its fields are set, so that the delay of 0.5 seconds counts from its
    // activation.
    object->SetActive(false);
    auto dust = SceneObject::Make("Dust");
    dust->SetActive(false);
    auto stop = object->Add<PreGameAnimalEffectController>();
    stop->animalBody = root;
    stop->animalStoppingDelay = 0.5f;
    stop->_animalStoppingEffect = dust;
    root->SetAngles({20, 90, 0});
    object->SetActive(true);
    engine::RunSeconds(0.4f);
    EXPECT_FALSE(dust->Active());
    engine::RunSeconds(0.2f);
    EXPECT_TRUE(dust->Active());
    // The dust takes over x and z of the body but lies at height 0, though the root is at 1. Of
    // the angles (20, 90, 0) the turn about y alone remains.
    EXPECT_EQ(dust->Position(), Vector3(3, 0, 0));
    EXPECT_LT(Length(dust->Angles() - Vector3(0, 90, 0)), 0.01f);
}
}
