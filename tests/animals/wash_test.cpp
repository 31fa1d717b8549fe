#include "animals/animal_base.h"
#include "animals/care/animal_scrubbing_bubble.h"
#include "animals/care/care_widgets.h"
#include "app/player/player_state.h"
#include "engine/render/text/label.h"
#include "gs/data/data.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "tests/animals/care_test.h"

using AnimalInteractManager::Now;

namespace {

// Puts balls of foam side by side onto the head until there are so many.
void Cover(std::size_t count) {
    auto head = Now->AnimalObject->Head();
    for (std::size_t i = 0; Now->BubblesOnAnimal.size() < count && i < 100; i++)
        AnimalInteractController::instance()->SpawnBubbleAtLocation(
            head->Position() + Vector3(0.11f * float(i % 9) - 0.4f, 0.11f * float(i / 9) - 0.2f, 0), head);
}
void Uncover(std::size_t count) {
    while (Now->BubblesOnAnimal.size() > count)
        AnimalInteractController::instance()->RemoveBubble(Now->BubblesOnAnimal.back());
}

// All of the animal is foam.
class RinsingTest : public CareTest {
protected:
    void BeginRinsing() {
        ReachWorld();
        Visit(OpenType::Washing);
        Cover(45);
        engine::RunFrames(3);
        ASSERT_TRUE(Is(StateType::Rinsing));
    }
};

// The finger decides when foam comes, the foam what comes next.
TEST_F(CareTest, AWashGoesByTheFoam) {
    ReachWorld();
    PlayerState::CleanAnimal("Lion", {}, false);
    Visit(OpenType::Washing);
    Touch(655, 400);
    engine::RunSeconds(0.2f);
    EXPECT_EQ(Foam(), 0u) << "that may be a tap";
    ASSERT_TRUE(engine::RunUntil([] { return Foam() > 0; }, 0.2f));
    // Later on the animal nods, and the finger is in another place of it.
    engine::RunFrames(2);
    EXPECT_EQ(Foam(), 1u) << "one in a place";
    Release();

    Cover(44);
    engine::RunFrames(3);
    EXPECT_TRUE(Is(StateType::Scrubbing));
    EXPECT_FALSE(PlayerState::GetBool("main.animals.cleaned.Lion"));
    Cover(45);
    engine::RunFrames(3);
    EXPECT_TRUE(Is(StateType::Rinsing));
    EXPECT_TRUE(PlayerState::GetBool("main.animals.cleaned.Lion"));

    auto diagnostic = engine::FindComponent<InteractionStateDiagnostic>(Hidden::Include);
    EXPECT_FALSE(diagnostic->Object().Active());
    diagnostic->Object().SetActive(true);
    engine::RunFrames(1);
    EXPECT_EQ(diagnostic->Text->Text(), "Current State: RinsingInteractionState");

    Touch(100, 700);
    Uncover(16);
    engine::RunFrames(2);
    EXPECT_TRUE(Is(StateType::Rinsing));
    Release();
    Uncover(15);
    engine::RunFrames(3);
    EXPECT_TRUE(Is(StateType::Rinsing)) << "without a finger";
    Touch(100, 700);
    engine::RunFrames(2);
    EXPECT_TRUE(Is(StateType::WashingEnd));
    Release();
    EXPECT_TRUE(engine::RunUntil(IsOver, 12));
}

// Beginners rub in short strokes and lift the finger after each.
TEST_F(CareTest, QuickStrokesMakeFoam) {
    ReachWorld();
    PlayerState::CleanAnimal("Lion", {}, false);
    Visit(OpenType::Washing);
    for (int stroke = 0; stroke < 5; stroke++) {
        Touch(600, 380 + 20 * float(stroke));
        for (float x = 620; x < 720; x += 20) Put(x, 380 + 20 * float(stroke));
        Release();
    }
    EXPECT_GT(Foam(), 5u);
}

// His figure is there already, his bath has still to be loaded.
TEST_F(CareTest, NobodyIsWashedThroughTheLeaves) {
    ReachWorld();
    ServiceManager::AssetManager().Load("pfLion.prefab", engine::Nobody, [](auto&, auto, auto&) {});
    engine::RunSeconds(1);
    Chain<ActionTransitionIntro>(TransitionType::LEAVES);
    Chain<ActionAnimalInteract>("Lion", OpenType::Washing);
    GameManager->ActionFSM->PushChain();
    Rub([] { return IsOpen(GameConst::Menu_Animal_Interact) && !TransitionManager::HasTransition(); });
    EXPECT_EQ(Foam(), 0u);
}

// It may slide off after the finger has gone, in the very frame in which the animal would look up again.
TEST_F(RinsingTest, AWashIsOverWithItsLastFoam) {
    BeginRinsing();
    Now->InteractView->Rinse();
    engine::RunFrames(2);
    Now->InteractView->PlayMidWashIdle();
    engine::RunFrames(23);
    Uncover(0);
    engine::RunFrames(2);
    EXPECT_TRUE(Is(StateType::WashingEnd));
    EXPECT_TRUE(engine::RunUntil(IsOver, 12));
}

// Rubs and rinses as a child would. Somebody looks at the pictures.
TEST_F(CareTest, AWashTakesLessThanAMinute) {
    ReachWorld();
    PlayerState::CleanAnimal("Lion", {}, false);
    double start = engine::Time->GameTime();
    Visit(OpenType::Washing);
    Take("wash_begins");
    float rubbed = Rub([] { return Foam() > 20; });
    Take("wash_half");
    rubbed += Rub([] { return Foam() > 43; });
    Take("wash_nearly");
    EXPECT_LT(engine::LastDraw().drawCalls, 30);
    rubbed += Rub([] { return Is(StateType::Rinsing); });
    EXPECT_LT(rubbed, 15) << "the mud is gone long before";
    Release();
    engine::RunSeconds(1);
    Take("wash_foam");
    Rub([] { return Foam() < 35; });
    Take("wash_rinse");
    Rub([] { return Is(StateType::WashingEnd); });
    Release();
    EXPECT_EQ(engine::FindComponents<AnimalScrubbingBubble>(Hidden::Include).size(), 80u) << "none is made meanwhile";
    Film("wash_end", 18, 0.12f);
    EXPECT_TRUE(engine::RunUntil(IsOver, 12));
    EXPECT_LT(engine::Time->GameTime() - start, 60);
    Take("wash_over");
}

// The state of another device comes while the foam is still there. No story would wash the animal again.
TEST_F(RinsingTest, WhoWasWashedIsCleanWhateverComesMeanwhile) {
    BeginRinsing();
    PlayerState::CleanAnimal("Lion", {}, false);
    client->ReceiveState(gs::data::Data::Clone(client->State()));
    Uncover(0);
    ASSERT_TRUE(engine::RunUntil([] { return Is(StateType::Closing); }, 10));
    EXPECT_TRUE(PlayerState::GetAnimalClean("Lion"));
}

// What the player has skipped doesn't go on in the next visit.
TEST_F(RinsingTest, ASkippedWashIsOver) {
    BeginRinsing();
    AnimalInteractController::instance()->SkipPressed();
    ASSERT_TRUE(engine::RunUntil(IsOver, 5));
    Visit(OpenType::Ball);
    EXPECT_TRUE(Is(StateType::Ball));
    EXPECT_EQ(GameManager->AnimalInteractFSM->ListStackStates().size(), 1u);
}
}
