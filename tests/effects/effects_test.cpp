/*
 * Checks the effects that ship, as the board's particle manager creates, reuses and ends them. The
 * fixture puts a real manager into the scene; a test asks it for an effect, lets time pass and
 * looks at the objects or at the light, which lives in global shader values. Ended copies of
 * pooled effects go back to a pool and are handed out again, so several tests compare a second use
 * with the first. Others check the catalogue of effects, the timing of combined blasts, and what
 * is logged when something is missing.
 */
#include "app/config/quality_config.h"
#include "board/model/board_config.h"
#include "board/screens/postgame/post_game_leaf.h"
#include "board/view/effects/breaker_buildup.h"
#include "board/view/effects/game_piece_effect.h"
#include "board/view/effects/game_piece_model.h"
#include "core/constants/layers.h"
#include "core/constants/shader_values.h"
#include "effects/effect_helpers.h"
#include "effects/line_effect_controller.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/camera.h"
#include "engine/render/layers.h"
#include "engine/render/material.h"
#include "engine/render/particles.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

namespace {

// The effects that ship, with the manager of a board.
class EffectsTest : public FolderTest {
protected:
    EffectsTest() {
        manager = engine::Instantiate("Board/ParticleManager")->Find<ParticleManager>();
        // One frame lets the manager start before a test uses it.
        engine::RunFrames(1);
    }
    static std::string NameOf(const ParticleManager::Effect& effect) { return effect ? effect->Object().Name() : ""; }
    // Reads the global value and not the manager, so it also works after the manager has been
    // destroyed.
    static float Light() { return engine::GlobalValues->Float(GameConst::SG_FLOAT_LIGHT_INTENSITY); }
    int Lines() const { return int(engine::FindComponents<LineEffectController>().size()); }
    Ref<ParticleManager> manager;
};

// Each name is known, and each effect of a level has a template that can be played, in colours that there are.
TEST_F(EffectsTest, EveryEffectOfALevelHasItsLook) {
    // Goes through the catalogue's data and not through the manager, so that a wrong path or
    // colour is found without playing the effect. The name is passed along only for the message.
    auto catalogue = EffectCatalogue::instance();
    auto check = [&](const std::string& name, const EffectData& data) {
        for (auto& path : {data.EffectPrefabName, data.EffectPrefabNameLow}) {
            if (path.empty() && &path != &data.EffectPrefabName) continue;
            auto prefab = engine::Resources->Peek<Template>(path);
            EXPECT_TRUE(prefab && prefab->Root().Find<EffectController>()) << name << ": " << path;
        }
        EXPECT_TRUE(data.Colors.empty() || EffectCatalogue::ColorsOf(data.Colors)) << name << ": " << data.Colors;
    };
    for (int id = 0; id <= int(EffectId::ExtraRewardBoosterToIconEffect); id++)
        check(std::string(engine::NameOf(EffectId(id))), EffectCatalogue::Get(EffectId(id)));
    check("a chest of the world", EffectCatalogue::Get(EffectId::StoryChestOpenEffect));
    // Entries are keyed by text, so a misspelt name would never be found by its id. Each key
    // therefore has to be the name of an id.
    for (auto& [name, data] : catalogue->Effects) EXPECT_TRUE(engine::EnumOf<EffectId>(name)) << name;
    for (auto& [name, steps] : catalogue->Lists) {
        EXPECT_TRUE(engine::EnumOf<EffectListId>(name)) << name;
        for (auto& data : steps) check(name, data);
    }
    // Every name above is known, so a matching number means that no list was forgotten. A new list
    // after the last one needs this line changed.
    EXPECT_EQ(catalogue->Lists.Count(), std::size_t(EffectListId::TreeOfLifeIdleEffects) + 1);
}

TEST_F(EffectsTest, EffectsEndAfterTheirTime) {
    struct Case {
        bool isPooled;
        float duration, shownUntil;
    };
    // The template lasts 0.6 s.
    for (auto [isPooled, duration, shownUntil] :
         {Case{true, -1, 0.6f}, {false, -1, 0.6f}, {true, 0, 0}, {false, 0, 0.6f}, {true, 1, 1}, {false, 1, 1}}) {
        SCOPED_TRACE(testing::Message() << isPooled << " " << duration);
        EffectData data = EffectCatalogue::Get(EffectId::ShoeBreakEffect);
        data.SpawnFromPool = isPooled;
        // Without this a case could get the copy that the one before it had put back.
        manager->ParticlesPool->Clear();
        auto effect = manager->CreateEffect(data, {}, {}, duration);
        // An effect can end in two ways, destroyed or switched off in its pool, and both have to
        // count as no longer shown.
        auto isShown = [&] { return effect && !effect->Doomed() && effect->Object().ActiveInTree(); };
        ASSERT_TRUE(isShown());
        if (shownUntil > 0) {
            // Looks 0.05 s before the expected end and, further down, 0.05 s after it.
            engine::RunSeconds(shownUntil - 0.05f);
            EXPECT_TRUE(isShown());
        }
        engine::RunSeconds(0.1f);
        EXPECT_FALSE(isShown());
    }
    auto persistent = manager->CreateEffect(EffectId::BlockIdleBombEffect, {});
    // This effect was given no duration and has no end of its own; whoever creates it has to
    // remove it.
    engine::RunSeconds(10);
    EXPECT_TRUE(persistent);
}

TEST_F(EffectsTest, PooledEffectsAreUsedAgainInOtherColors) {
    auto carrier = SceneObject::Make("Carrier");
    // The large scale shows that the effect is attached without taking it over: it keeps its size,
    // and its offset of (1, 2) isn't multiplied by 50.
    carrier->SetLocalScale(50);
    auto red = manager->CreateEffect(EffectId::BlockBreakRedEffect, {1, 2}, {}, -1, carrier);
    carrier->SetPosition({5, 0});
    EXPECT_EQ(red->Object().Position(), Vector3(6, 2));
    EXPECT_NEAR(red->Object().WorldScale().y, 1, 1e-4f);
    engine::RunSeconds(0.7f);
    // On its end the effect moves back under the manager. If it stayed with its carrier, it would
    // go when the carrier is destroyed.
    EXPECT_EQ(red->Object().Parent(), &manager->Object());
    auto& green = EffectCatalogue::Get(EffectId::BlockBreakGreenEffect);
    auto again = manager->CreateEffect(green, {});
    // Red and green share one template, so the pool hands out the same copy, and the colours must
    // be set at each use.
    ASSERT_EQ(again, red);
    auto look = again->Object().Find<EffectLook>();
    EXPECT_EQ(look->Lights[0]->Tint(), EffectCatalogue::ColorsOf("Green")->Light);

    // However many broke at once, eleven wait for the next time.
    for (int i = 0; i < 1000; i++) manager->CreateBlockBreakEffect({}, BlockColors(i % 6), BlockTypes::MATCH);
    engine::RunSeconds(1);
    EXPECT_EQ(manager->ParticlesPool->GetTotalCount(), 11);
    // When memory is short, a reset empties the pool altogether.
    QualityConfig::Current().LeanMemory = true;
    manager->ResetSpawnPool();
    EXPECT_EQ(manager->ParticlesPool->GetTotalCount(), 0);
}

// The same copy serves the board, the interface and the win screen.
TEST_F(EffectsTest, APooledEffectIsLikeNewAtEachUse) {
    // What a user of an effect may change on it. The copies in the pool must not carry any of it
    // over to the next use.
    struct Use {
        float speed;
        std::string layer;
        int order, seenBy;
        bool operator==(const Use&) const = default;
    };
    auto play = [&](float seconds) { return manager->CreateEffect(EffectId::ShoeTrailEffect, {}, {}, seconds); };
    auto look = [](const ParticleManager::Effect& effect) {
        auto sparks = effect->Object().Child("Sparks")->Find<engine::Emitter>();
        return Use{sparks->SimulationSpeed, sparks->SortingLayer(), sparks->SortingOrder(), sparks->Object().Layer()};
    };
    auto first = play(0.5f);
    // Noted before anything is changed, as the measure for the second use.
    auto usual = look(first);
    first->SetSimulationSpeed(20);
    first->ForceSorting("UI", true, 10);
    first->Object().SetLayerBelow(engine::Layers->Object(GameConst::UL_UI));
    EXPECT_NE(look(first), usual);
    engine::RunSeconds(0.6f);
    auto second = play(2);
    ASSERT_EQ(second, first) << "it comes from a pool";
    EXPECT_EQ(look(second), usual);
    // Just short of the 2 s asked for. The speed of 20 or the 0.5 s of the first use would have
    // ended the effect long before.
    engine::RunSeconds(1.9f);
    EXPECT_TRUE(second->Object().Active()) << "it lasts as long as this use wants";
}

TEST_F(EffectsTest, ALeafThatFliesOnStopsItsOwnLightOnly) {
    auto leaf = SceneObject::Make("Leaf")->Add<PostGameLeaf>();
    leaf->Object().Add<engine::Animator>();
    leaf->IntroDuration = 0.1f;
    leaf->PlayIntro();
    // By now the intro is long over, so the leaf's own light may have ended before the outro wants
    // to change it.
    engine::RunSeconds(0.7f);
    auto other = manager->CreateEffect(EffectId::GoalActivateEffect, {});
    leaf->PlayOutro({}, {});
    // The outro must not reach an effect that someone else has created since, even if it is a copy
    // the leaf once used.
    EXPECT_EQ(other->Object().FindBelow<engine::Emitter>()->SimulationSpeed, 1);
}

TEST_F(EffectsTest, WeakDevicesShowTheSimpleForm) {
    QualityConfig::Current().UseLowModels = true;
    // An effect without a simple form falls back to its usual one, as the swap does.
    EXPECT_EQ(EffectCatalogue::Get(EffectId::BombEffect).GetPrefabName(), "Effects/Low/Bomb");
    EXPECT_EQ(EffectCatalogue::Get(EffectId::SwapEffect).GetPrefabName(), "Effects/Swirl");
}

TEST_F(EffectsTest, WhatIsMissingIsLoggedAndLeftOut) {
    LogLines log;
    // Two lines: one for the empty name, one for the template that can't be loaded from it. A name
    // that leads nowhere gives only the second.
    EXPECT_FALSE(manager->CreateBlockBreakEffect({}, BlockColors::NONE, BlockTypes::MATCH));
    EXPECT_EQ(log.Take(),
              (std::vector<std::string>{"Effect prefab name not defined.", "Could not load effect prefab"}));
    EXPECT_FALSE(manager->CreateEffect("Effects/Nothing", {}));
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Could not load effect prefab"});
    // A rock without a colour has no effect, and that is no mistake. Neither are the two layers
    // below, so all three together must leave the log empty.
    EXPECT_FALSE(manager->CreateBlockBreakEffect({}, BlockColors::NONE, BlockTypes::ROCK));
    manager->CreateLayerBreakEffect({}, 3, BlockTypes::WAFFLE);
    manager->CreateLayerBreakEffect({}, 4, BlockTypes::BOX);
    EXPECT_TRUE(log.Take().empty());
    // Waffles have an effect for layer 3 but none for layer 4, which is logged. The same layer of
    // a box is passed over in silence.
    manager->CreateLayerBreakEffect({}, 4, BlockTypes::WAFFLE);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Effect not found for stone break layer 4"});
    EXPECT_TRUE(ParticleManager::GetTreeOfLifeIdleEffect(-1).IsNull());
    // With particles forbidden even an effect that exists yields nothing, so callers have to
    // expect an empty result.
    ParticleManager::SetAllowParticles(false);
    EXPECT_FALSE(manager->CreateEffect(EffectId::BombEffect, {}));
}

TEST_F(EffectsTest, ATileHasOneWeather) {
    LogLines log;
    auto rains = [] { return engine::FindObjects("Rain(Clone)").size(); };
    manager->InstantiateWorldEffect("rain", "Pond");
    // The second call for the same tile adds nothing and only leaves a line in the log.
    manager->InstantiateWorldEffect("rain", "Pond");
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Effect (Rain(Clone)) already exists for tile Pond!"});
    engine::RunFrames(3, 0.1f);
    EXPECT_EQ(rains(), 1u);
    // The effect goes after the given 0.1 s, and the tile is free again: the next call may add
    // rain without a complaint.
    manager->ClearWorldEffect("rain", "Pond", 0.1f);
    engine::RunFrames(3, 0.1f);
    EXPECT_EQ(rains(), 0u);
    manager->InstantiateWorldEffect("rain", "Pond");
    EXPECT_TRUE(log.Take().empty());
    // No frame runs between this and the count, so the effects have to be gone at once.
    ParticleManager::ClearWorldEffects();
    EXPECT_EQ(rains(), 0u);
}

TEST_F(EffectsTest, LinesReachAsFarAsThePieceClears) {
    struct Case {
        std::size_t distances;
        int lines;
    };
    // Two distances give no line, and each further one adds a line.
    for (auto [distances, lines] : {Case{2, 0}, {3, 1}, {4, 2}}) {
        manager->CreateXBreakerEffect(nullptr, {}, ParticleManager::Distances(distances, 2));
        EXPECT_EQ(Lines(), lines) << distances;
        // Lets the lines of this case end, or they would be counted in the next.
        engine::RunSeconds(1);
    }
    auto line =
        manager->CreateLineEffect(EffectCatalogue::Get(EffectId::LineBreakerEffect), {3, 4, 7}, {}, 4.5f, 0.5f, 0.5f);
    auto heads = line->Object().Find<LineEffectController>();
    EXPECT_EQ(line->Object().Position(), Vector3(3, 4, -10));
    engine::RunFrames(5, 0.05f);
    // The upper head ends at 4 + 4.5 - 0.5 = 8 and the lower one at 4 - 0.5 + 0.5 = 4, so each
    // stops half a unit short of its reach.
    EXPECT_NEAR(heads->UpHead->Position().y, 8, 1e-3f);
    EXPECT_NEAR(heads->DownHead->Position().y, 4, 1e-3f);
}

TEST_F(EffectsTest, ALineAndABombBurstInRowsThenInColumns) {
    ParticleManager::Distances six(6, 3);
    // Six distances make three lines each way. The first three start between 1.3 and 1.35 s, are
    // gone by 3.13 s, and the other three start before 3.18 s. A change to these delays has to be
    // made here too.
    manager->CreateCrossBombEffect(nullptr, nullptr, {}, six, six);
    engine::RunSeconds(1.3f);
    EXPECT_EQ(Lines(), 0);
    engine::RunSeconds(0.05f);
    EXPECT_EQ(Lines(), 3);
    engine::RunSeconds(1.78f);
    EXPECT_EQ(Lines(), 0);
    engine::RunSeconds(0.05f);
    EXPECT_EQ(Lines(), 3);
}

TEST_F(EffectsTest, TheBoardLightsUpOnceAtATime) {
    auto& config = BoardConfig::instance();
    config.LineBreakerLightIntensity = 2;
    config.LineBreakerLightDuration = 0.25f;
    // The light waits before it starts, and a second request in this time is refused. Were it
    // taken, the checks below would find intensity 100 at (9, 9).
    manager->CreateLineBreakerEffect(nullptr, {3, 4, 5}, {}, {});
    // This one comes while the first still waits.
    manager->SetUpLightFX({9, 9}, 100, 1, 5);
    engine::RunFrames(1, 0.1f);
    EXPECT_EQ(Light(), 0);
    // 0.275 s have passed. That fits a start at 0.15 s and a peak in the middle of the 0.25 s; six
    // frames later the light is out.
    engine::RunFrames(7, 0.025f);
    EXPECT_NEAR(Light(), 2, 1e-3f);
    EXPECT_EQ(engine::GlobalValues->Vector(GameConst::SG_VECT_LIGHT_POS), engine::Vector4(3, 4, -10, 0));
    engine::RunFrames(6, 0.025f);
    EXPECT_EQ(Light(), 0);

    // It follows its curve as often as it is told.
    engine::Curve curve = engine::Curve::Line(0, 0, 3, 3);
    // Three passes in one second: at half the time the curve is read at 0.5 * 3 = 1.5, which is
    // also its value there.
    manager->SetUpLightFX({}, 1, 1, 1, 0, false, 3, curve);
    engine::RunFrames(1, 0);
    engine::RunFrames(5, 0.1f);
    EXPECT_NEAR(Light(), 1.5f, 1e-3f);
    // The light is global and would outlast the manager, so the manager has to put it out and move
    // it far away when it is destroyed.
    engine::Destroy(&manager->Object());
    engine::RunFrames(1);
    EXPECT_EQ(Light(), 0);
    EXPECT_EQ(engine::GlobalValues->Vector(GameConst::SG_VECT_LIGHT_POS), engine::Vector4(-100, 0, 0, 0));
}

TEST_F(EffectsTest, TheBoardIsLitUntilTheLastPulseOfACombination) {
    // Weak devices show it, too.
    QualityConfig::Current().DisablePostScreenEffects = true;
    auto camera = SceneObject::Make("BoardCamera")->Add<engine::Camera>();
    auto& config = BoardConfig::instance();
    manager->CreateDoubleBombEffect(nullptr, nullptr, {});
    // The middle of the second pulse, so a light that ended with the first would be noticed. The
    // camera needs its extra pass until then.
    engine::RunSeconds(config.BombBombMatchFirstDelay + config.BombBombMatchSecondDelay +
                       config.BombBombLightDuration / 2);
    EXPECT_GT(Light(), 0);
    EXPECT_TRUE(camera->Pass);
    // Light and warp are both over, and the pass must be gone from the camera, as it would
    // otherwise go on costing time in every frame.
    engine::RunSeconds(config.BombBombLightDuration + config.BombBombWarpDuration);
    EXPECT_EQ(Light(), 0);
    EXPECT_FALSE(camera->Pass);
}

TEST_F(EffectsTest, AThingShowsItsEffectEachTimeItIsSwitchedOn) {
    auto thing = SceneObject::Make("Thing");
    // Switched off first, so that the effect is set before the component is enabled for the first
    // time.
    thing->SetActive(false);
    thing->Add<SpawnEffectOnEnable>()->effectData = EffectCatalogue::Get(EffectId::ShoeBreakEffect);
    // The second round shows that the thing asks for a new effect each time and doesn't rely on
    // the one that has gone back.
    for (int time = 0; time < 2; time++) {
        thing->SetActive(true);
        engine::RunFrames(2);
        auto particles = thing->FindBelow<engine::Emitter>();
        EXPECT_TRUE(particles && particles->AnyAlive()) << time;
        // It goes back to its pool.
        engine::RunSeconds(2);
        thing->SetActive(false);
    }
}

TEST_F(EffectsTest, APieceThatGoesOffLeadsItsEffect) {
    LogLines log;
    struct Case {
        BlockTypes type;
        float angle;
        bool hasModel;
        const char* logged;
    };
    for (auto [type, angle, hasModel, logged] :
         {Case{BlockTypes::ROW_BREAKER, 90, false, ""},
          {BlockTypes::BOMB_BREAKER, 0, true, ""},
          {BlockTypes::RAINBOW, 0, false, "Invalid block type game piece combo RAINBOW"}}) {
        SCOPED_TRACE(engine::NameOf(type));
        auto object = SceneObject::Make("Buildup");
        auto effect = object->Add<BreakerBuildupEffectController>();
        // The two roots are set by hand here. The first is turned to the piece's direction, 90
        // degrees for a row, and the second receives its model, if the type has one.
        effect->EffectsRoot = object->AddChild("Turns");
        effect->GamePieceRoot = object->AddChild("Piece");
        BlockModel piece(BlockColors::RED, type);
        effect->ShowPieces(&piece, nullptr);
        EXPECT_EQ(effect->EffectsRoot->Angles().z, angle);
        EXPECT_EQ(effect->GamePieceRoot->ChildCount() > 0, hasModel);
        auto lines = log.Take();
        // ShowPieces complains twice about a type that it doesn't know. For the other types the
        // text is empty, and no line may equal it.
        EXPECT_EQ(std::ranges::count(lines, logged), *logged ? 2 : 0);
    }
}

TEST_F(EffectsTest, ModelsOfLinesFindTheirPlaceInTheTexture) {
    auto material = engine::Material::Make("Sprite");
    material->SetTexture("_MainTex", engine::Texture::FromPixels(1024, 512, std::vector<std::uint8_t>(1024 * 512 * 4)));
    GamePieceModel::SetMaterialTiling(*material,
                                      GamePieceModel::GetAtlasCoordinates(BlockTypes::ROW_BREAKER, BlockColors::GREEN));
    // In pixels this is a square of 136 at (816, 104): 136 / 1024 = 0.1328125 across and 136 / 512
    // = 0.265625 up. The size of the texture thus decides the result.
    EXPECT_EQ(material->TextureScale("_MainTex"), Vector2(0.1328125f, 0.265625f));
    EXPECT_EQ(material->TextureOffset("_MainTex"), Vector2(0.796875f, 0.203125f));
    // A type without a place in the texture gives an empty result, which has to be checked before
    // it is used.
    EXPECT_FALSE(GamePieceModel::GetAtlasCoordinates(BlockTypes::BOMB_BREAKER, BlockColors::GREEN));
}

TEST_F(EffectsTest, AnEffectKnowsHowLongItsPieceStillMoves) {
    auto effect = manager->CreateEffect(EffectId::RainbowBaseEffect, {});
    auto* piece = dynamic_cast<GamePieceEffectController*>(effect.Get());
    piece->PlayActivateAnimaion();
    float length = piece->Object().Find<engine::Animator>()->StateLength();
    // A single frame of a quarter of the length, so three quarters remain.
    engine::RunFrames(1, length / 4);
    EXPECT_NEAR(piece->getRemainingPlayBackTime(0, "Activate"), 0.75f * length, 0.01f);
    // Another state than the one that plays has no time left.
    EXPECT_EQ(piece->getRemainingPlayBackTime(0, "Start"), 0);
}
}
