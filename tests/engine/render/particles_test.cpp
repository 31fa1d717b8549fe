/*
 * Checks when particles are born, how they move, how they look and when they end. ParticlesTest
 * has no window and reads the list of particles directly, while ParticlePicturesTest draws them
 * and compares a picture. Emitters get a fixed seed, so that chance gives the same result in each
 * run. Time passes through RunFrame and RunSeconds alone, which makes exact counts possible.
 */
#include "engine/base/random.h"
#include "engine/render/particles.h"
#include "engine/scene/template.h"
#include "tests/engine/render/drawn.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

class ParticlesTest : public SceneTest {
protected:
    // Static, so that the lambda without a capture in ASeedPlaysTheSameEachTime can call it.
    static Ref<Emitter> MakeEmitter() {
        auto object = SceneObject::Make("effect");
        // It stays hidden until it is set up.
        object->SetActive(false);
        auto emitter = object->Add<Emitter>();
        emitter->Seed = 7;
        return emitter;
    }
};

class ParticlePicturesTest : public DrawnTest {
protected:
    Ref<Emitter> MakeEmitter(const char* picture, Vector3 place) {
        auto emitter = Make("effect")->Add<Emitter>();
        emitter->Object().SetPosition(place);
        emitter->Seed = 7;
        emitter->Images = {Resources->Load<Picture>(std::string("Art/") + picture)};
        return emitter;
    }
    // The scene for both the picture and the count of allocations: a row of six emitters, one for
    // each shape, and below it a fountain, a burst and a glow.
    void MakeAll() {
        MakeCamera();
        EmitterShape shapes[] = {EmitterShape::Point, EmitterShape::Circle, EmitterShape::Ring,
                                 EmitterShape::Cone,  EmitterShape::Box,    EmitterShape::Line};
        for (int i = 0; i < 6; i++) {
            // The emitters stand 2.1 units apart, from x = -5.3 to 5.2, which is within the 6.4
            // that the camera shows to each side.
            auto emitter = MakeEmitter("Disc", {-5.3f + float(i) * 2.1f, 2});
            emitter->Looping = true;
            emitter->Shape = shapes[i];
            emitter->ShapeSize = {0.8f, 0.8f, 0};
            // Two numbers are a range from which each particle takes its own value; a single
            // number is the same for all.
            emitter->StartSize = {0.1f, 0.25f};
            emitter->Rate = 60;
            emitter->StartColors = {{1, 0.3f, 0.3f, 1}, {1, 0.9f, 0.3f, 1}};
            emitter->AlphaOverLife = Curve::Line(0, 1, 1, 0);
        }
        auto fountain = MakeEmitter("Drop", {-4.5f, -2.5f});
        fountain->Looping = true;
        fountain->Shape = EmitterShape::Cone;
        fountain->ShapeSize = {0.5f, 0, 0};
        fountain->StartSpeed = {4, 6};
        fountain->Gravity = 9;
        fountain->StartSize = 0.3f;
        fountain->Stretch = 0.02f;
        fountain->Rate = 50;
        fountain->Planes = {{0, 1, 0, -2.5f}};
        auto burst = MakeEmitter("Leaf", {0, -1.5f});
        // Without a rate, the burst of 30 is all that comes.
        burst->Rate = 0;
        burst->Bursts = {{.time = 0.1f, .count = 30}};
        burst->StartSpeed = {3, 8};
        burst->Drag = 5;
        burst->Spin = {-200, 200};
        burst->StartAngle = {0, 360};
        burst->SizeOverLife = Curve::Line(0, 1, 1, 0.3f);
        burst->StartSize = {0.3f, 0.6f};
        burst->ColorOverLife = {{1, 1, 1, 1}, {1, 1, 0.3f, 1}, {1, 0.2f, 0.2f, 0}};
        auto glow = MakeEmitter("Disc", {4, -1.5f});
        glow->Looping = true;
        glow->SetSharedMaterial(Material::Make("Sprite", Blend::Add));
        glow->NoiseStrength = 2;
        glow->StartSpeed = 0.3f;
        glow->StartSize = 0.5f;
        // A dark tint, as overlapping particles add up their light.
        glow->SetTint({0.3f, 0.2f, 0.1f, 1});
        glow->Rate = 40;
    }
};

}

TEST_F(ParticlePicturesTest, Particles) {
    MakeAll();
    RunSeconds(0.8f);
    ExpectPicture("Particles");
}

TEST_F(ParticlePicturesTest, NothingIsAllocatedWhileTheyRun) {
    MakeAll();
    // Long enough for the lists and buffers to reach their size before the count starts.
    RunSeconds(2.5f);
    auto before = allocations::Count();
    for (int i = 0; i < 60; i++) RunFrame(1.f / 60);
    EXPECT_EQ(allocations::Count(), before);
}

TEST_F(ParticlesTest, TheyComeWhenTheyAreDue) {
    auto emitter = MakeEmitter();
    emitter->Duration = 1;
    emitter->StartDelay = 0.5f;
    emitter->StartLife = 10;
    emitter->Rate = 30;
    // Times of a burst count from the end of the delay: the three cycles come 1.05, 1.25 and 1.45
    // seconds after the start.
    emitter->Bursts = {{.time = 0.55f, .count = 5, .cycles = 3, .interval = 0.2f}};
    emitter->Object().SetActive(true);
    auto after = [&](float seconds) {
        RunSeconds(seconds);
        return int(emitter->Particles().size());
    };
    EXPECT_EQ(after(0.49f), 0);
    // At 0.99 seconds the emitter has run for 0.49, and 30 * 0.49 is about 15. The first burst is
    // still to come.
    EXPECT_NEAR(after(0.5f), 15, 1);
    // At 1.39 seconds it has run for 0.89, which gives about 27 and two bursts of 5.
    EXPECT_NEAR(after(0.4f), 27 + 10, 1);
    EXPECT_EQ(after(0.3f), 30 + 15);
    // There is one round only.
    EXPECT_EQ(after(1), 30 + 15);
    // The round is over, but with lives of 10 seconds its particles are still there. The two
    // questions have different answers.
    EXPECT_FALSE(emitter->Playing());
    EXPECT_TRUE(emitter->AnyAlive());

    emitter->Looping = true;
    emitter->StartDelay = 0;
    // With true the particles go as well, so the counts below start from nothing.
    emitter->Stop(true);
    emitter->Play();
    RunFrame(0.1f);
    // A long frame brings as many as short ones.
    EXPECT_EQ(emitter->Particles().size(), 3u);
    // Three seconds are three rounds of 30 + 15, and none of the particles is old enough to end.
    EXPECT_EQ(after(2.9f), 3 * 45);
    emitter->MaxParticles = 140;
    // Five more rounds would bring 225; the limit stops them at 140.
    EXPECT_EQ(after(5), 140);
    Time->SetTimeScale(0);
    // Without true, Stop ends the births and leaves the living alone.
    emitter->Stop();
    // The game's time stands still.
    EXPECT_EQ(after(20), 140);
    Time->SetTimeScale(1);
    // The particles end their lives.
    EXPECT_GT(after(1), 0);
    // Eleven seconds of game time have passed since the stop, more than the life of 10.
    EXPECT_EQ(after(10), 0);
    EXPECT_FALSE(emitter->AnyAlive());
}

TEST_F(ParticlesTest, ASeedPlaysTheSameEachTime) {
    auto play = [](std::uint32_t seed) {
        auto emitter = MakeEmitter();
        emitter->Seed = seed;
        emitter->StartSpeed = {1, 5};
        emitter->NoiseStrength = {0, 2};
        emitter->Object().SetActive(true);
        RunSeconds(0.5f);
        // The fourth particle has to exist after half a second, or the at call throws.
        return emitter->Particles().at(3).position;
    };
    EXPECT_EQ(play(5), play(5));
    EXPECT_NE(play(5), play(6));
    Random->Seed(1);
    // A seed of 0 asks for a new one each time, so two plays differ.
    EXPECT_NE(play(0), play(0));
    // The first number after Seed(1), although two effects have played in between. If they had
    // drawn from Random, the number after the second Seed(1) would be another.
    auto next = Random->Bits();
    Random->Seed(1);
    // The game's own chances were left alone.
    EXPECT_EQ(Random->Bits(), next);
}

TEST_F(ParticlesTest, TheyFly) {
    auto emitter = MakeEmitter();
    emitter->Rate = 0;
    emitter->StartLife = 10;
    emitter->StartSpeed = 2;
    emitter->Gravity = 1;
    emitter->Shape = EmitterShape::Line;
    // A line without length is a point, so the particle starts exactly at the object.
    emitter->ShapeSize = {};
    emitter->Object().SetPosition({1, 1});
    emitter->Object().SetLocalScale(2);
    emitter->Object().SetActive(true);
    // A reference to the living list, so it shows each later state and lets the test write into
    // it.
    auto& particles = emitter->Particles();
    emitter->Emit(1);
    RunSeconds(1);
    // It has come twice as far as without the scale.
    EXPECT_NEAR(particles.at(0).position.y, 1 + 2 * (2 - 0.5f), 0.05f);
    EXPECT_EQ(particles[0].fullLife, 10);
    // Life is what remains and counts down, while fullLife keeps the 10 from the start.
    EXPECT_NEAR(particles[0].life, 9, 0.01f);

    emitter->Object().SetPosition({5, 5});
    // The particle stays behind.
    EXPECT_EQ(particles[0].position.x, 1);
    // It can be pulled anywhere.
    particles[0].position = {7, -3};
    particles[0].velocity = {0, -4};
    emitter->Planes = {{0, 2, 0, -4}};
    // Without the plane the particle would fall from -3 to -7 or below in this second, so a height
    // above -4 and an upward speed come from the bounce.
    RunSeconds(1);
    // It has bounced off the plane.
    EXPECT_GT(particles[0].position.y, -4);
    EXPECT_GT(particles[0].velocity.y, 0);
    EXPECT_EQ(particles[0].position.x, 7);

    emitter->Object().SetActive(false);
    // Whoever waits for a hidden effect need not wait for ever.
    EXPECT_FALSE(emitter->AnyAlive());
}

TEST_F(ParticlesTest, SizesAndColoursAreDrawn) {
    // Height and colour both follow the time of birth within the round of 2 seconds, while the
    // width is drawn by chance between 1 and 3.
    auto emitter = Instantiate(Template::Read(R"({"Emitter": {
        "Size": 2, "Width": 1, "WidthTo": 3, "Height": 1, "HeightCurve": [[0, 1], [1, 0]], "Duration": 2, "Rate": 50, "Life": 9,
        "Colors": [[0, 0, 0], [1, 0, 1]], "ColorChoice": "OverTime"}})",
                                              "Effect.template"))
                       ->Find<Emitter>();
    RunSeconds(1.5f);
    std::set<float> widths;
    for (auto& particle : emitter->Particles()) {
        // The height falls from 1 to 0 over the round and the red rises from 0 to 1. A particle
        // born after one second has 0.5 of both.
        float born = 1 - particle.aspect.y;
        EXPECT_NEAR(particle.color.r, born, 0.01f);
        widths.insert(particle.aspect.x);
    }
    EXPECT_GT(widths.size(), 50u);
    EXPECT_GE(*widths.begin(), 1);
    EXPECT_GT(*widths.rbegin(), 2.5f);

    emitter->StartColor = ColorChoice::Between;
    // The old particles took their colours over time and must be gone before the new choice is
    // looked at.
    emitter->Stop(true);
    emitter->Emit(50);
    std::set<float> reds;
    for (auto& particle : emitter->Particles()) {
        reds.insert(particle.color.r);
        // Any mixture of black and {1, 0, 1} has as much red as blue. Separate chances for each
        // channel would break this.
        EXPECT_EQ(particle.color.r, particle.color.b);
    }
    EXPECT_GT(reds.size(), 40u);
}

TEST_F(ParticlesTest, EffectsAreTrees) {
    auto effect = Instantiate(Template::Read(R"({"children": [
        {"Emitter": {"Duration": 1, "Life": 0.5, "LifeTo": 2, "PlayOnStart": false}},
        {"Emitter": {"Duration": 0.5, "StartDelay": 3, "Rate": 10, "RateCurve": [[0, 0], [1, 2]], "Colors": [[1, 0, 0]], "PlayOnStart": false}}
    ]})",
                                             "Effect.template"));
    auto emitters = effect->FindAllBelow<Emitter>();
    EXPECT_EQ(emitters.at(0)->StartLife, Amount(0.5f, 2));
    // The curve multiplies the rate: halfway it is 1, so 10 * 1 = 10.
    EXPECT_FLOAT_EQ(emitters.at(1)->Rate.At(0.5f, 0), 10);
    // The longest emitter counts. The first needs 1 + 2 = 3 seconds with its longest life, the
    // second 3 of delay, 0.5 of round and 1 of life.
    EXPECT_FLOAT_EQ(EffectDuration(effect), 4.5f);
    auto isAlive = [&] { return std::ranges::any_of(emitters, &Emitter::AnyAlive); };
    EXPECT_FALSE(isAlive());
    PlayEffect(effect);
    RunSeconds(4);
    EXPECT_TRUE(isAlive());
    // That makes 4.6 seconds, just past the promised 4.5.
    RunSeconds(0.6f);
    EXPECT_FALSE(isAlive());
    for (auto& emitter : emitters) emitter->SimulationSpeed = 2;
    // Double speed halves the delay and the life as well as the round.
    EXPECT_FLOAT_EQ(EffectDuration(effect), 2.25f);
    PlayEffect(effect);
    RunSeconds(2.3f);
    EXPECT_FALSE(isAlive());
    // Weak devices have no effects.
    PlayEffect({});
}
