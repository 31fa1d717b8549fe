/*
 * Checks figures, creatures and props on and around a board, one kind at a time and without
 * loading a scene. Some objects are built by Make from JSON in the test, others from templates or
 * from a bare component. A test then calls the component, fires an event or lets time run, and
 * reads back states, positions, layers or materials. Loading takes a while, so where a child or an
 * animal comes in later the test waits for it before it goes on.
 */
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/view/board_background.h"
#include "board/view/creatures/board_props.h"
#include "board/view/creatures/parakeet_creature.h"
#include "core/constants/layers.h"
#include "core/events/global_event.h"
#include "engine/animation/animator.h"
#include "engine/input/picks.h"
#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "gs/data/format.h"
#include "tests/support/drawn_board.h"

namespace {

// What stands on a board and around it.
class CreaturesTest : public BoardTest {
protected:
    static Ref<SceneObject> Make(const std::string& json) {
        return engine::Instantiate(Template::Read(json, "a test"));
    }
};

TEST_F(CreaturesTest, FiguresLieInOneLayer) {
    auto figure = Make(R"({"position": [1, 2, 3], "SortedModel": {}, "children": [
        {"Sprite": {}}, {"SortingGroup": {}, "children": [{"name": "gone", "Sprite": {}}]}]})");
    // Leaves a sorting group without a sprite, which the sorting has to cope with.
    engine::DestroyNow(figure->Child(1)->Child(0));
    figure->Find<SortedModel>()->SetSortingLayer("GamePiece", 5, 1);
    // The depth is set anew: -7.5 - 2 + 1 = -8.5. The 3 from before doesn't enter into it, and x
    // and y stay.
    EXPECT_EQ(figure->LocalPosition(), Vector3(1, 2, -7.5f - 2 + 1));
    auto sprite = figure->Child(0)->Find<engine::Sprite>();
    EXPECT_EQ(sprite->SortingLayer(), "GamePiece");
    EXPECT_EQ(sprite->SortingOrder(), 5);
    // The group takes the order for what lies below it, just as the plain sprite takes it for
    // itself.
    EXPECT_EQ(figure->Child(1)->Find<engine::SortingGroup>()->SortingOrder, 5);
}

TEST_F(CreaturesTest, ABirdComesFreeAndFliesToTheGoals) {
    auto board = DrawnBoard("rgbr gbrg");
    auto level = std::make_shared<LevelDefinition>();
    level->BoardModel = board;
    auto session = std::make_shared<InGameModel>();
    session->InitFromBoardModel(board, level);
    auto object = SceneObject::Make("popsicleCreature");
    auto bird = object->Add<ParakeetCreature>();
    // The figure comes after the component.
    engine::Instantiate("Board/Creatures/Bird", object);
    // Has to come after the figure, where the animator is. It leaves the bird hidden, at a scale
    // of 2.
    bird->Init(2, 2, 7);
    ASSERT_TRUE(bird->MyAnimator);
    EXPECT_FALSE(object->Active());
    EXPECT_EQ(object->LocalScale().x, 2);
    // The moves run out while the bird is still in the ice. She must not take up the defeat until
    // she is free, so the same event is sent again after the reveal.
    session->MyMovesModel->AddBonusMoves(2, 0);
    session->MyMovesModel->TriggerOutOfMovesEvent();
    EXPECT_FALSE(bird->MyAnimator->GetBool("IsDefeated")) << "it is still hidden";

    // No route may be over before the reveal is, or the bird would arrive while she is still
    // coming free.
    for (auto& path : ParakeetCreature::Paths)
        EXPECT_GT(bird->RouteToDestination(path), BoardConfig::instance().ParakeetRevealSeconds) << path.StateName;
    bird->RevealFromIce();
    session->MyMovesModel->TriggerOutOfMovesEvent();
    EXPECT_TRUE(object->Active() && bird->MyAnimator->GetBool("IsDefeated"));
    // New moves take the defeat back.
    session->MyMovesModel->AddBonusMoves(2, 0);
    EXPECT_FALSE(bird->MyAnimator->GetBool("IsDefeated"));
    engine::RunSeconds(0.3f);
    EXPECT_NEAR(object->LocalScale().x, 3, 1e-3f);
    // 0.3 seconds have passed, so this ends 0.1 before the landing, with the bird still there. The
    // next 0.2 end 0.1 after it, when she is gone.
    engine::RunSeconds(ParakeetCreature::LANDING_SECONDS - 0.4f);
    EXPECT_TRUE(object);
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(object);
}

TEST_F(CreaturesTest, AnEggFliesToTheGoalsAndHatches) {
    auto flight = Make(R"({"position": [-4, -2, 3], "GoldProjectile": {"InitialScale": [0.5, 0.5, 0.5]}})");
    int hatched = 0;
    GlobalEvent->PenguinHatched.Register(engine::Nobody, [&] { hatched++; });
    // The egg is hung below the flight once it is loaded, which may take some frames.
    ASSERT_TRUE(engine::RunUntil([&] { return flight->ChildCount() == 1; }, 5));
    auto egg = flight->Child(0);
    EXPECT_EQ(egg->Find<engine::Animator>()->State(), "Match");
    EXPECT_EQ(egg->Layer(), engine::Layers->Object(GameConst::UL_UI));
    EXPECT_EQ(hatched, 0);
    engine::RunSeconds(BoardConfig::instance().EggMoveDuration + 0.1f);
    EXPECT_EQ(hatched, 1);
    EXPECT_FALSE(egg->Active());
    // Flies to the middle in x and y and keeps its depth of 3, while its scale grows from 0.5 to
    // 1.
    EXPECT_EQ(flight->Position(), Vector3(0, 0, 3));
    EXPECT_EQ(flight->LocalScale(), Vector3(1, 1, 1));
    // The handler refers to a count on this test's stack, so it must not outlive the test.
    GlobalEvent->PenguinHatched.Clear();
}

TEST_F(CreaturesTest, ABarrelShowsTheNearestTier) {
    auto barrel = engine::Instantiate("Board/Creatures/WaffleBarrel");
    auto shown = [&] {
        std::string names;
        // Joins the names of the tiers that are switched on. Two at once would read "FewMore" and
        // fail.
        for (auto& tier : barrel->Children())
            if (tier->Active()) names += tier->Name();
        return names;
    };
    EXPECT_EQ(shown(), "");
    // Numbers outside the tiers go to the nearest end: -1 gives the lowest and 7 the highest.
    for (auto [tier, name] : {std::pair(-1, "Few"), {1, "More"}, {7, "Many"}}) {
        barrel->Find<WaffleBarrel>()->SetTier(tier);
        EXPECT_EQ(shown(), name);
    }
}

TEST_F(CreaturesTest, ThePandaEatsOneThingAtATime) {
    auto panda = engine::Instantiate("Board/Creatures/EatingPanda");
    auto animator = panda->FindBelow<engine::Animator>();
    auto statesAfter = [&](const char* operation) {
        panda->Send(operation);
        // The operation sets off a change in the animator, which needs frames to show in its
        // state.
        engine::RunFrames(2);
        return animator->State();
    };
    engine::RunFrames(1);
    EXPECT_EQ(statesAfter("Collect"), "Eat");
    // Puts the animator back to idle by force. The next "Collect" is still ignored, so the pause
    // depends on time and not on the state; a second later she eats again.
    animator->Play("Idle");
    EXPECT_EQ(statesAfter("Collect"), "Idle");
    engine::RunSeconds(1);
    EXPECT_EQ(statesAfter("Collect"), "Eat");
    // Comes right after a "Collect": a win doesn't wait for the meal to end.
    EXPECT_EQ(statesAfter("Win"), "Jump");
    engine::RunSeconds(2);
    EXPECT_EQ(statesAfter("Collect"), "Idle") << "the level is over";
}

TEST_F(CreaturesTest, AnimalsAreSentOffOneAfterAnother) {
    // Three animals but two destinations, so the third has to share one.
    auto meadow = Make(R"({"AnimalLocationSpawner": {"AnimalPrefabName": "Lion", "CascadeDelay": 0.5,
        "Spawns": ["A", "B", "C"], "Destinations": ["A", "B"]},
        "children": [{"name": "A", "position": [1, 2]}, {"name": "B"}, {"name": "C"}]})");
    auto spawner = meadow->Find<AnimalLocationSpawner>();
    std::vector<Ref<SceneObject>> animals;
    spawner->AnimalLoaded.Register(engine::Nobody, [&](auto& animal) { animals.push_back(animal); });
    ASSERT_TRUE(engine::RunUntil([&] { return animals.size() == 3; }, 5));
    EXPECT_EQ(animals[0]->Position(), Vector3(1, 2));
    std::string sent;
    spawner->AnimalTriggered.Register(engine::Nobody, [&](auto&, auto& destination, float delay) {
        sent += gs::data::Format("{0} {1}, ", destination->Name(), delay);
    });
    spawner->TriggerToDestinations();
    // The second call starts its delays at 0 again but goes on in the list of destinations. The
    // first ended with A, so the fourth animal sent goes to B.
    spawner->TriggerToDestinations();
    EXPECT_EQ(sent, "A 0, B 0.5, A 1, B 0, A 0.5, B 1, ");
    // Switching the spawner off takes its animals with it.
    meadow->SetActive(false);
    engine::RunFrames(1);
    EXPECT_FALSE(animals[0]);
}

TEST_F(CreaturesTest, TheBackgroundFillsTheView) {
    const char* background = R"({"name": "BoardBackground", "scale": 3, "BoardBackgroundController": {"BkgSprite": "."},
        "Sprite": {"Image": "Pictures/Pieces/Red", "Size": [20, 10]}})";
    // Without a camera there is no view to fill, and the scale of 3 stays.
    EXPECT_EQ(Make(background)->LocalScale(), Vector3(3, 3, 3)) << "no camera";
    auto camera = SceneObject::Make("BoardCamera")->Add<engine::Camera>();
    camera->SetAspect(1.5f);
    auto filled = Make(background);
    // The view is 10 high and, at an aspect of 1.5, 15 wide. The picture is 20 by 10, so the
    // scales are 15 / 20 = 0.75 and 10 / 10 = 1, whatever the scale was before.
    EXPECT_EQ(filled->LocalScale(), Vector3(0.75f, 1, 1));
    auto sprite = filled->Find<engine::Sprite>();
    for (bool reverse : {false, true}) {
        filled->Find<BoardBackgroundController>()->FadeIn(reverse);
        engine::RunSeconds(0.9f);
        // In reverse it fades out, so it ends at 0.
        EXPECT_EQ(sprite->Alpha(), reverse ? 0 : 1);
    }
}

TEST_F(CreaturesTest, SolidThingsShareAMaterialUnlessTheyAreNamed) {
    // "Egg" is listed with a material of its own and "Own" without one, which means that its view
    // is left alone. "Rock" isn't listed and gets the one for the world.
    auto scene = Make(R"({"BoardMeshMaterials": {"WorldMaterial": "Materials/Ledge", "PropDataList": [
        {"PropName": "Egg", "PropMaterial": "Materials/DryLedge"}, {"PropName": "Own"}]},
        "children": [{"name": "Rock", "MeshView": {}}, {"name": "Egg", "MeshView": {}}, {"name": "Own", "MeshView": {}}]})");
    auto materials = scene->Find<BoardMeshMaterials>();
    auto of = [&](const char* name) { return scene->Child(name)->Find<engine::MeshView>()->SharedMaterial(); };
    materials->SetMaterialForMapScenes();
    auto world = of("Rock");
    EXPECT_EQ(world->Name(), "Ledge (Instance)");
    EXPECT_EQ(of("Egg")->Name(), "DryLedge (Instance)");
    EXPECT_FALSE(of("Own"));
    materials->SetMaterialForMapScenes();
    // A second call uses the copy made by the first instead of making another.
    EXPECT_EQ(of("Rock"), world);
}
}
