/*
 * Checks small components that act on renderers and particles, and the joining of two poses. Fades
 * and particles are tested by letting the engine run for set times and looking at what is left.
 * Sorting and poses are compared at once, without running frames.
 */
#include "core/util/components/effects.h"
#include "core/util/pose.h"
#include "tests/engine/scene/content_folder.h"

namespace {

class EffectsTest : public ContentFolderTest {
protected:
    engine::Ref<engine::Sprite> MakeSprite() { return Make("Sprite")->Add<engine::Sprite>(); }
};

TEST_F(EffectsTest, AMaterialFadesInAfterItsDelay) {
    Write("Shaders/Mist.shader", "uniform float _Alpha;\nvec4 Paint() { return vec4(_Alpha); }");
    auto sprite = MakeSprite();
    sprite->SetSharedMaterial(engine::Material::Make("Mist"));
    auto fade = sprite->Object().Add<FadeIn>();
    fade->FadeDelay = 1;
    std::string alphas;
    // The samples fall at 0.5, 2.5 and 4.1 seconds. The first lies within the delay of 1 second,
    // the second is halfway through a fade of about 3 seconds, and the last is past its end.
    for (float wait : {0.5f, 2.f, 1.6f}) {
        engine::RunSeconds(wait);
        alphas += engine::Fixed(double(sprite->SharedMaterial()->Float("_Alpha")), 1) + " ";
    }
    EXPECT_EQ(alphas, "0.0 0.5 1.0 ");
    EXPECT_FALSE(fade->Enabled());
}

TEST_F(EffectsTest, AnEffectGoesWithItsParticles) {
    auto effect = Make("Effect"), lasting = Make("Lasting");
    for (auto& object : {effect, lasting}) {
        auto emitter = object->AddChild("Sparks")->Add<engine::Emitter>();
        // The last particles are born by 0.5 seconds and gone by about 1, between the two looks at
        // 0.8 and 1.3 seconds.
        emitter->Duration = emitter->StartLife.from = 0.5f;
        emitter->Looping = object == lasting;
        object->Add<KillParticles>();
    }
    engine::RunSeconds(0.8f);
    EXPECT_TRUE(effect);
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(!effect && lasting);
}

TEST_F(EffectsTest, RenderersAreSortedByTheirSettings) {
    Write("Layers.json", R"({"sortingLayers": ["Default", "Front"]})");
    auto sprite = MakeSprite();
    sprite->Object().Add<RenderLayer>();
    EXPECT_EQ(sprite->SortingOrder(), 1);
    auto settings = sprite->Object().Add<RendererSortingSettings>();
    // The default layer, an empty name and a layer that isn't listed leave the order alone, so the
    // 5 doesn't arrive.
    for (auto layer : {"Default", "", "Back"}) {
        settings->SetSorting(layer, 5);
        EXPECT_EQ(sprite->SortingOrder(), 1);
    }
    settings->SetSorting("Front", 5);
    EXPECT_EQ(sprite->SortingLayer() + std::to_string(sprite->SortingOrder()), "Front5");
}

TEST_F(EffectsTest, APoseIsCarriedIntoTheSpaceOfAnother) {
    PRTransform chair{{1, 0, 0}, engine::AngleAxis(90, {0, 1, 0})}, room{{0, 5, 0}, engine::AngleAxis(90, {0, 1, 0})};
    EXPECT_EQ(chair * PRTransform::identity, chair);
    auto seen = chair * room;
    // The room's quarter turn carries the chair's (1, 0, 0) to (0, 0, -1), and the room's own
    // position adds 5 to y. The two turns add up to 180 degrees.
    EXPECT_NEAR(engine::Distance(seen.pos, {0, 5, -1}), 0, 1e-6f);
    EXPECT_NEAR(engine::ToAngles(seen.rot).y, 180, 1e-3f);
}
}
