/*
 * Checks small pieces of the board's screens, each by itself and without a level: the order of the
 * level list, flying coins, the dress of hard levels, the rival's sleep bubble and effects that
 * remove themselves. The parts are built on bare scene objects or a single prefab. Time passes
 * only when a test runs the engine, so states before and after a delay can be compared.
 */
#include "app/game/current_level.h"
#include "board/screens/hard_mode_assets.h"
#include "board/screens/level_select_controller.h"
#include "board/screens/postgame/reward_flights.h"
#include "board/screens/race/rival_sleep_bubble.h"
#include "engine/animation/animator.h"
#include "engine/scene/frame.h"
#include "tests/engine/platform/folders.h"
#include "ui/widgets/self_destruct.h"

namespace {

using ScreenPartsTest = FolderTest;

TEST_F(ScreenPartsTest, LevelsAreListedByWorldAndNumber) {
    // Numbers are compared as numbers, so mt_9 comes before mt_10, which plain text order would
    // turn round. Within a world, names without a number come last, and worlds named by a number
    // follow the others, 2 before 12.
    std::vector<std::string> names{"12_1", "mt_x", "mt_100", "sp_1", "mt_9", "2_3", "mt_10", "mt"};
    std::ranges::sort(names, &LevelSelectController::IsBefore);
    EXPECT_EQ(names, (std::vector<std::string>{"mt_9", "mt_10", "mt_100", "mt", "mt_x", "sp_1", "2_3", "12_1"}));
}

TEST_F(ScreenPartsTest, OfManyCoinsOnlySomeFly) {
    // Up to six coins each gets its own flight; from seven on it stays at six.
    for (auto [coins, flights] : {std::pair(0, 0), {1, 1}, {6, 6}, {7, 6}, {10, 6}, {14, 6}, {50, 6}}) {
        auto coin = SceneObject::Make("Screen")->AddChild("Coin");
        RewardFlights flown;
        int landed = 0;
        flown.Dispense(coins, 10, 0.6f, 6, {.flyer = coin}, [&] { landed++; });
        engine::RunSeconds(2);
        // The extra one is the coin itself, from which the flying ones are made. After ten more
        // seconds it is alone again.
        EXPECT_EQ(coin->Parent()->Children().size(), std::size_t(flights) + 1) << coins;
        engine::RunSeconds(10);
        EXPECT_EQ(coin->Parent()->Children().size(), 1u) << coins;
        // The callback comes once for the whole lot, and even when there were no coins to fly.
        EXPECT_EQ(landed, 1);
    }
}

TEST_F(ScreenPartsTest, AHardLevelHasItsDress) {
    struct {
        LevelDifficulty difficulty;
        // A medium level loses its plain parts but gets no others, hence the empty text.
        const char* shown;
    } cases[] = {{LevelDifficulty::EASY, "plain "},
                 {LevelDifficulty::MEDIUM, ""},
                 {LevelDifficulty::HARD, "hard "},
                 {LevelDifficulty::SUPERHARD, "superhard "}};
    for (auto& [difficulty, shown] : cases) {
        auto screen = SceneObject::Make("Screen");
        auto plain = screen->AddChild("plain"), hard = screen->AddChild("hard"),
             superHard = screen->AddChild("superhard");
        hard->SetActive(false);
        superHard->SetActive(false);
        auto dress = screen->Add<HardModeAssets>();
        // The null entry must be passed over, as a list may have a gap.
        dress->ItemsToTurnOff = {plain, nullptr};
        dress->HardModeItems = {hard};
        dress->SuperHardModeItems = {superHard};
        dress->InitWithDifficulty(difficulty);
        std::string seen;
        for (auto& item : {plain, hard, superHard})
            if (item->Active()) seen += item->Name() + " ";
        EXPECT_EQ(seen, shown);
    }
}

TEST_F(ScreenPartsTest, TheBubblePopsWhenTheRivalWakes) {
    using enum RivalSleepBubble::RivalBubbleState;
    auto object = engine::Instantiate("Prefabs/RivalSleepBubble");
    auto bubble = object->Find<RivalSleepBubble>();
    auto animator = object->Find<engine::Animator>();
    // Cuts off everything up to the first underscore. Without one, npos + 1 wraps to 0 and the
    // whole name stays.
    auto state = [&] { return animator->State().substr(animator->State().find('_') + 1); };
    bubble->SetSwap(0, false);
    bubble->ShowBubble({});
    EXPECT_EQ(bubble->State(), Popped);
    bubble->SetSwap(3, false);
    bubble->ShowBubble({1, 2, 0});
    EXPECT_EQ(bubble->State(), Shown);
    EXPECT_EQ(state(), "Show");
    // Without force a bubble that still has swaps to show doesn't pop. It takes the last swap to
    // make it ready.
    bubble->PopBubble(false);
    EXPECT_EQ(bubble->State(), Shown);
    bubble->SetSwap(1, false);
    bubble->UpdateBubbleText();
    EXPECT_EQ(bubble->State(), ReadyToPop);
    bubble->PopBubble(false);
    EXPECT_EQ(bubble->State(), Popped);
    EXPECT_EQ(state(), "Pop");
    // The second argument freezes the bubble, and PopBubble(true) pops it even so.
    bubble->SetSwap(2, true);
    bubble->ShowBubble({});
    EXPECT_EQ(bubble->State(), Freeze);
    bubble->PopBubble(true);
    EXPECT_EQ(bubble->State(), Popped);
    engine::RunSeconds(0.5f);
    bubble->PopBubble(true);
    EXPECT_EQ(state(), "Popped") << "it isn't there any more";
}

TEST_F(ScreenPartsTest, WhatNobodyEndsEndsItself) {
    auto object = SceneObject::Make("Effect");
    object->Add<SelfDestruct>();
    // Just short of five seconds the effect is still there, and at 5.1 it is gone. The reference
    // turns false with it.
    engine::RunSeconds(4.9f);
    EXPECT_TRUE(object);
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(object);
}
}
