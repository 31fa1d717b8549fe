/*
 * Checks effect controllers, flights, ribbons and camera shakes by running the engine for a set
 * time and looking at the scene. Most tests build a small object by hand, with emitters as its
 * children and the controller on top; the rainbows and the tendril come from real templates. Time
 * passes only through the engine's run calls, so each check stands just before or just after the
 * moment it is about. Many of the objects destroy themselves, so a reference that turns false is
 * the sign of a proper end.
 */
#include "app/game/game_manager.h"
#include "board/model/board_config.h"
#include "effects/booster_icon_effect.h"
#include "effects/camera_post_capture.h"
#include "effects/camera_shake.h"
#include "effects/collision_effect.h"
#include "effects/effect_resizer.h"
#include "effects/flights/icon_fly.h"
#include "effects/flights/object_mover.h"
#include "effects/flights/star_reward_sequence.h"
#include "effects/particle_manager.h"
#include "effects/tendril_effect.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "engine/render/texture.h"
#include "engine/ui/image.h"
#include "tests/engine/platform/folders.h"

namespace {

class EffectControllersTest : public FolderTest {
protected:
    // The emitters are quiet until an effect plays them, and their delay of 0.4 s gives the tests
    // a known value to watch. Tests that need particles at once set the delay to 0. The controller
    // is added after its emitters.
    template <class T> static Ref<T> Make(int emitters = 1) {
        auto object = SceneObject::Make("Effect");
        for (int i = 0; i < emitters; i++) {
            auto particles = object->AddChild("Part")->Add<engine::Emitter>();
            particles->PlayOnStart = false;
            particles->StartDelay = 0.4f;
        }
        return object->Add<T>();
    }
    static Ref<engine::Emitter> PartOf(const Ref<EffectController>& effect) {
        return effect->Object().FindBelow<engine::Emitter>();
    }
};

TEST_F(EffectControllersTest, ASpeedShortensTheDelaysOfWhatStandsStill) {
    auto effect = Make<EffectController>();
    auto part = PartOf(effect);
    // The speed divides the delay that the emitter has now, and the result stays: 0.4 becomes 0.2
    // at speed 2, and 0.1 the next time. Zero and negative speeds change nothing.
    for (auto [speed, delay] : {std::pair(0.f, 0.4f), {-3.f, 0.4f}, {2.f, 0.2f}, {2.f, 0.1f}}) {
        effect->PlayEffect(speed);
        EXPECT_FLOAT_EQ(part->StartDelay, delay);
        // It plays already.
        effect->PlayEffect(2);
        EXPECT_FLOAT_EQ(part->StartDelay, delay);
        // Without stopping, the next round would meet a playing effect, whose delays are left as
        // they are.
        effect->StopEffect();
        EXPECT_FALSE(part->Playing());
    }
}

TEST_F(EffectControllersTest, AnEffectStopsOrHidesLater) {
    auto effect = Make<EffectController>(2);
    auto part = PartOf(effect);
    effect->PlayEffect();
    effect->DelayStopEffect(0.5f);
    engine::RunSeconds(0.4f);
    EXPECT_TRUE(part->Playing());
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(part->Playing());
    effect->FadeOut(0);
    engine::RunFrames(2);
    // The object is switched off, not destroyed, so the reference must still hold.
    ASSERT_TRUE(effect);
    EXPECT_FALSE(effect->Object().Active());
}

TEST_F(EffectControllersTest, ParticlesThatMoveAlongBounceOffTheGroundOfTheWorld) {
    auto effect = Make<CollisionEffectController>();
    auto part = PartOf(effect);
    effect->CollisionParticleSystems = {part};
    // Positions are now relative to the object, so once it stands at height 2, the ground of the
    // world is at -2 for its particles.
    part->WorldSpace = false;
    part->StartDelay = 0;
    part->StartSpeed = 5;
    part->Bursts = {{.count = 50}};
    // This frame lets the effect start at its first place. The ground must be worked out again
    // when it plays after the move, or the particles would bounce at the old height.
    engine::RunFrames(1);
    // It comes from a pool, and is used elsewhere now.
    auto& object = effect->Object();
    object.SetActive(false);
    object.SetPosition({0, 2, 0});
    object.SetActive(true);
    effect->PlayEffect();
    auto lowest = [&] {
        float low = 0;
        for (auto& particle : part->Particles()) low = std::min(low, particle.position.y);
        return low;
    };
    engine::RunSeconds(0.3f);
    // Proves that particles do come down. Otherwise the last check would hold without any bounce,
    // as the lowest height starts at 0.
    EXPECT_LT(lowest(), -1);
    engine::RunSeconds(0.4f);
    // At speed 5 a particle covers 3.5 in these 0.7 s, far enough to pass the ground if nothing
    // stopped it.
    EXPECT_GE(lowest(), -2.001f);
}

TEST_F(EffectControllersTest, ShadowsFlyBelowTheirParticles) {
    auto effect = Make<CollisionEffectController>(0);
    // In templates, too, the particles come after it.
    for (auto* name : {"Fruit", "Shadows"}) effect->Object().AddChild(name)->Add<engine::Emitter>();
    auto parts = effect->Object().FindAllBelow<engine::Emitter>();
    effect->CollisionParticleSystems = {parts[0]};
    effect->ShadowParticleSystems = {parts[1]};
    effect->UseShadows = true;
    effect->GroundPlaneLevel = -2;
    parts[0]->Bursts = {{.count = 7}};
    parts[0]->StartLife = {1, 3};
    effect->PlayEffect();
    // With the same seed, bursts and lifetimes both emitters draw the same random values, so that
    // each shadow matches its particle.
    EXPECT_EQ(parts[1]->Seed, parts[0]->Seed);
    EXPECT_EQ(parts[1]->Bursts.front().count, 7);
    EXPECT_EQ(parts[1]->StartLife, parts[0]->StartLife);
    engine::RunSeconds(0.6f);
    ASSERT_FALSE(parts[1]->Particles().empty());
    // The shadows lie exactly on the plane, whatever the height of the particles they belong to.
    for (auto& particle : parts[1]->Particles()) EXPECT_EQ(particle.position.y, -2);
}

TEST_F(EffectControllersTest, IconsFlyToWhereTheyAreLed) {
    GameManager->Init();
    auto effect = Make<BoosterIconEffectController>();
    auto part = PartOf(effect);
    effect->iconEmitterRenderer = part;
    // No bursts means an empty list, not one burst of zero.
    effect->SetBursts(0, 1);
    EXPECT_TRUE(part->Bursts.empty());
    // Three bursts 0.2 s apart. With the rate at 0 below, they are the only source of particles.
    effect->SetBursts(3, 0.2f);
    part->Rate = 0;
    part->StartDelay = 0;
    part->StartLife = 0.5f;
    auto way = part->Object().Add<ParticleGravitateToPoint2D>();
    way->DestPoint = {4, 2, 0};
    effect->PlayEffect();
    // Just short of the lifetime of 0.5 s, so the first particle is still there and nearly at its
    // goal.
    engine::RunSeconds(0.48f);
    ASSERT_GE(part->Particles().size(), 2u);
    EXPECT_LT(Distance(part->Particles().front().position, way->DestPoint), 0.8f);
}

TEST_F(EffectControllersTest, ARewardOfTheWorldBurstsPieceByPiece) {
    auto effect = Make<WorldRewardEffectController>();
    auto part = PartOf(effect);
    effect->emitter = part;
    part->Rate = 0;
    part->StartDelay = 0;
    part->Duration = 2;
    effect->SetLifeTime(5, 6);
    effect->SetCascadeBurst(5, 0.2f);
    // Clearing the single burst must leave the cascade, whose five pieces are all that can appear
    // here.
    effect->SetBurst(0);
    effect->PlayEffect();
    engine::RunSeconds(0.5f);
    // Pieces come at 0, 0.2 and 0.4 s; the fifth follows at 0.8 s. They live for at least 5 s, so
    // none is lost from the count.
    EXPECT_EQ(part->Particles().size(), 3u);
    engine::RunSeconds(1);
    EXPECT_EQ(part->Particles().size(), 5u);
}

// ---------------------------------------------------------------------- For things of any size

TEST_F(EffectControllersTest, SeveralSidesBecomeOneSize) {
    auto effect = Make<ResizerEffectController>();
    effect->Size = {2, 4, 6};
    using enum EffectResizerSizeMode;
    EXPECT_EQ(effect->GetUniformScale(UseMax), 6);
    EXPECT_EQ(effect->GetUniformScale(UseMin), 2);
    EXPECT_EQ(effect->GetUniformScale(UseAverage), 4);
    // Only the side of 4 is left, so largest, smallest and average agree. In the scale, a side
    // that isn't used counts as 1.
    effect->useX = effect->useZ = false;
    for (auto mode : {UseMax, UseMin, UseAverage}) EXPECT_EQ(effect->GetUniformScale(mode), 4);
    EXPECT_EQ(effect->GetScale(), Vector3(1, 4, 1));
}

TEST_F(EffectControllersTest, AnEffectFitsItsThing) {
    auto effect = Make<ResizerEffectController>(2);
    auto parts = effect->Object().FindAllBelow<engine::Emitter>();
    auto bound = parts[0], free = parts[1];
    bound->StartSpeed = 0.5f;
    bound->StartSize = engine::Amount(1, 2);
    bound->Bursts = {{.count = 5, .countTo = 10}};
    // Only emitters with a binding are fitted, and only in what it switches on. The other emitter
    // has none and must stay as it was.
    auto binding = bound->Object().Add<EffectResizerBinding>();
    binding->StartSpeed = binding->ParticleSize = binding->ParticleCount = binding->ShapeSize = binding->Pivot = true;
    bound->Pivot = {0.5f, 0};
    effect->Size = {2, 3, 4};
    // The smallest side is 2, so speed, size and count are doubled.
    effect->sizeMode = EffectResizerSizeMode::UseMin;
    effect->Resize();
    EXPECT_EQ(bound->StartSize, engine::Amount(2, 4));
    EXPECT_EQ(bound->Bursts[0].countTo, 20);
    EXPECT_EQ(bound->ShapeSize, Vector3(2, 4, 3)) << "its height is the depth of the thing";
    EXPECT_EQ(bound->Pivot, Vector2(0.5f, -1)) << "it stays over the middle";
    // Resizing works on the current values and not on the original ones: the speed goes from 0.5
    // to 1 and then to 2. Call it once for each new size.
    effect->Resize();
    EXPECT_EQ(bound->StartSpeed, engine::Amount(2)) << "it adds up";
    EXPECT_EQ(free->StartSpeed, engine::Amount(1));
}

// ---------------------------------------------------------------------- Flights

TEST_F(EffectControllersTest, ARewardBowsOutOnItsWayAndLandsOnce) {
    auto icon = SceneObject::Make("Icon")->Add<IconFly>();
    icon->ArcAmount = 1;
    icon->FlyDuration = 2;
    engine::RunSeconds(0.4f);
    icon->Destination = {4, 0, 0};
    icon->StartAnimation();
    auto& object = icon->Object();
    float highest = 0;
    // The height is noted in every frame on the way. Both ends lie at height 0, so the highest
    // point is the arc alone.
    bool hasArrived = engine::RunUntil(
        [&] {
            highest = std::max(highest, object.Position().y);
            return Distance(object.Position(), icon->Destination) < 0.001f;
        },
        5);
    ASSERT_TRUE(hasArrived);
    EXPECT_NEAR(highest, 1, 0.01f);
    EXPECT_NEAR(object.LocalScale().x, 0.5f, 0.01f);
    // The icon stays for about a second after it has landed: at 0.9 s it is there, at 1.1 s it is
    // gone.
    engine::RunSeconds(0.9f);
    EXPECT_TRUE(icon);
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(icon);
}

TEST_F(EffectControllersTest, AStarTakesItsTimeAndIsGone) {
    auto object = SceneObject::Make("Star");
    auto star = object->Add<StarRewardSequenceController>();
    star->StarImage = object->AddChild("Image")->Add<engine::Image>();
    star->StarText = object->AddChild("Text")->Add<engine::Label>();
    // Init returns the time until the star arrives. The image is still there at 1.45 s and hidden
    // at 1.55 s, and the whole object goes about a second later.
    EXPECT_FLOAT_EQ(star->Init({3, 2, 0}, 5), 1.5f);
    engine::RunSeconds(1.45f);
    EXPECT_LT(Distance(star->StarImage->Object().Position(), Vector3(3, 2, 0)), 0.8f);
    engine::RunSeconds(0.1f);
    EXPECT_FALSE(star->StarImage->Object().Active());
    engine::RunSeconds(0.9f);
    EXPECT_TRUE(star);
    engine::RunSeconds(0.1f);
    EXPECT_FALSE(star);
}

TEST_F(EffectControllersTest, ThingsFlyAndBreatheByTheirCurves) {
    auto mover = SceneObject::Make("Mover")->Add<ObjectMover>();
    auto goal = SceneObject::Make("Goal");
    goal->SetPosition({4, 2, 0});
    mover->FlyDestination = goal;
    mover->FlyDuration = 1;
    mover->FlyXCurve = mover->FlyZCurve = engine::Curve::Line(0, 0, 1, 1);
    // This curve is 1 from the start, so the mover has its final height at once, while x and z
    // grow evenly. That is why it stands at (2, 2, 0) halfway.
    mover->FlyYCurve = engine::Curve::Line(0, 1, 1, 1);
    mover->FlyObject();
    auto breath = SceneObject::Make("Breath")->Add<ObjectScaleEffect>();
    breath->finalScale = {3, 3, 3};
    // At speed 2 the scale takes half a second to reach its goal and as long to come back to 1.
    breath->scaleSpeed = 2;
    engine::RunSeconds(0.5f);
    EXPECT_LT(Distance(mover->Object().Position(), Vector3(2, 2, 0)), 0.1f);
    EXPECT_NEAR(breath->Object().LocalScale().x, 3, 0.1f);
    engine::RunSeconds(0.5f);
    EXPECT_NEAR(breath->Object().LocalScale().x, 1, 0.2f);
}

// ---------------------------------------------------------------------- Two rainbows

TEST_F(EffectControllersTest, TwoRainbowsBecomeOneAtEachUse) {
    engine::Instantiate("Board/ParticleManager");
    engine::RunFrames(1);
    float untilTheBurst = BoardConfig::instance().DoubleRainbowExplodeDelay;
    Ref<EffectController> before;
    // The second round gets the same copy from the pool. Places, visibility and material must be
    // as they were before the first, so each check runs again.
    for (int use = 0; use < 2; use++) {
        auto effect = ParticleManager::Play(EffectId::DoubleRainbowVerticalMergeEffect, {});
        EXPECT_TRUE(!before || before == effect) << "it comes from a pool";
        before = effect;
        auto first = effect->Object().Child("First"), second = effect->Object().Child("Second");
        auto picture = first->Child("Picture")->Find<engine::Sprite>();
        auto apart = [&] { return Distance(first->Position(), second->Position()); };
        EXPECT_NEAR(apart(), 1, 0.01f) << "each in its cell";
        // The two first move apart from their distance of 1, and at 0.9 of the time they have
        // nearly met. The burst itself falls between 0.9 and 1.1 of it.
        engine::RunSeconds(0.4f * untilTheBurst);
        EXPECT_GT(apart(), 1.3f);
        EXPECT_EQ(picture->SharedMaterial()->Shader(), "RainbowCharge");
        engine::RunSeconds(0.5f * untilTheBurst);
        EXPECT_LT(apart(), 0.5f);
        engine::RunSeconds(0.2f * untilTheBurst);
        EXPECT_FALSE(first->Active());
        // By now the effect has ended and the picture must have its usual material back, or the
        // next user of the copy would show the charge.
        engine::RunSeconds(2);
        EXPECT_EQ(picture->SharedMaterial()->Shader(), "Piece");
    }
}

// ---------------------------------------------------------------------- Ribbons

TEST_F(EffectControllersTest, ATendrilKeepsItsWidthAndIsDrawnBack) {
    auto tendril = engine::Instantiate("Effects/Tendril")->Find<TendrilEffect>();
    tendril->WidthAlongTendril = engine::Curve::Line(0, 1, 1, 1);
    tendril->TaperScale = 1;
    tendril->StartTendrilAnimation(5, -1, 0);
    // Waits 1 s and draws back for 0.5 s, so the tendril is there at 1.45 s and gone at 1.55 s.
    tendril->RetractTendril(1, 0.5f);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(tendril->Object().LocalScale().x, 0.5f);
    auto& ends = tendril->Object().Find<engine::MeshView>()->OwnMesh().Positions;
    ASSERT_EQ(ends.size(), 24u);
    // The mesh is measured in the object's own space, which is scaled by 0.5. A width of 2 there
    // is 1 in the world.
    EXPECT_NEAR(Distance(ends[0], ends[1]), 2, 1e-3f) << "1 in the world";
    engine::RunSeconds(0.95f);
    EXPECT_TRUE(tendril);
    engine::RunSeconds(0.1f);
    EXPECT_FALSE(tendril);
}

// ---------------------------------------------------------------------- Cameras

TEST_F(EffectControllersTest, ACameraComesBackFromEveryShake) {
    auto shake = SceneObject::Make("Camera")->Add<CameraShake>();
    auto& camera = shake->Object();
    camera.SetLocalPosition({1, 2, -200});
    // Its place isn't known yet.
    shake->StopShakeAbruptly();
    EXPECT_EQ(camera.LocalPosition(), Vector3(1, 2, -200));
    // The shake learns the camera's resting place in its first frames. What it returns to later is
    // this place.
    engine::RunFrames(2);
    // A curve that is 0 at both ends and 1 in the middle, so the shake is strongest at half its
    // time, which is when it is checked.
    engine::Curve hill({{0, 0}, {0.5f, 1}, {1, 0}});
    shake->ShakeTumble(0.5f, 0.5f, 10, 1, hill, 0);
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(shake->IsShaking());
    EXPECT_GT(Distance(camera.LocalPosition(), {1, 2, -200}), 0.3f);
    engine::RunSeconds(0.6f);
    EXPECT_FALSE(shake->IsShaking());
    EXPECT_LT(Distance(camera.LocalPosition(), {1, 2, -200}), 1e-4f);

    shake->ShakeContinuously(0.3f, 0.5f, 2, 0.5f, 0, 0);
    // A continuous shake has no end of its own: it runs until StopShake, and must not drift away
    // from the resting place meanwhile.
    engine::RunSeconds(5);
    EXPECT_TRUE(shake->IsShaking());
    EXPECT_LT(Distance(camera.LocalPosition(), {1, 2, -200}), 0.5f);
    shake->StopShake(0.2f, 0);
    engine::RunSeconds(0.3f);
    EXPECT_EQ(camera.LocalPosition(), Vector3(1, 2, -200));
    // The factor turns degrees into radians. The sine is near 0 for 0 as well as for 360 degrees,
    // so a full turn passes.
    EXPECT_LT(std::abs(std::sin(camera.LocalAngles().z * 0.0174533f)), 1e-3f);
}

// Whoever has shaken it says that it may rest, and another may have done so before.
TEST_F(EffectControllersTest, AShakeEndsTheWayBackToRest) {
    auto shake = SceneObject::Make("Camera")->Add<CameraShake>();
    engine::RunFrames(2);
    engine::Curve hill({{0, 0}, {0.5f, 1}, {1, 0}});
    // Starts a way back of 0.3 s, of which 0.1 s passes before the next shake begins.
    shake->StopShake(0.3f, 0);
    engine::RunSeconds(0.1f);
    // The second shake starts while the first is only half done, so one shake must also replace
    // another cleanly.
    for (int i = 0; i < 2; i++) {
        shake->ShakeTumble(0.5f, 0.5f, 30, 1, hill, 0);
        engine::RunSeconds(0.5f);
        EXPECT_TRUE(shake->IsShaking());
        // At the middle of the curve nearly the full 0.5 is expected. A way back that still ran
        // would pull the camera towards 0.
        EXPECT_GT(shake->Object().LocalPosition().x, 0.4f);
    }
    engine::RunSeconds(1);
    EXPECT_LT(std::abs(std::sin(shake->Object().LocalAngles().z * 0.0174533f)), 1e-3f);
}

TEST_F(EffectControllersTest, ACameraGetsItsTargetBackAfterACapture) {
    auto camera = SceneObject::Make("Camera")->Add<engine::Camera>();
    auto target = engine::RenderTexture::Make(64, 36);
    camera->Target = target;
    int captures = 0;
    // It has no material, so the capture can't be done. The callback must then not be called, and
    // the camera must still draw to its own target.
    auto plain = camera->Object().Add<CameraPostCapture>();
    plain->Refresh([&] { captures++; });
    camera->DrawOnce();
    EXPECT_EQ(camera->Target, target);
    EXPECT_EQ(captures, 0) << "there is nothing to blur with";
}
}
