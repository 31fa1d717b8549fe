#pragma once
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "engine/base/scheduler.h"
#include "tests/support/allocations.h"
#include "tests/support/rounds.h"
#include "ui/camera_effects.h"
#include "ui/menu_manager.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"
#include <gtest/gtest.h>

// Visits a screen from the world and back. The scene, its tweens and handlers, and the memory hold no more after the last
// time than after one of the first.
inline void RepeatFiftyTimes(const std::function<void()>& visit) {
    // Whoever wanders about has now more to wait for and now less.
    GameManager->CurrentWorld->Animals.GetWorldAnimal("Lion")->StayAtLocation(nullptr, "", false, true);
    auto handlers = [](auto&... events) { return (events.Count() + ...); };
    auto count = [&] {
        auto& heard = *GlobalEvent;
        return std::tuple(engine::FindComponents<Component>(engine::Hidden::Include).size(), engine::Schedule->Live(),
                          handlers(heard.HUDStateChanged, heard.CoinsChanged, heard.LeavesChanged, heard.ReloadEvent,
                                   heard.TutorialCompleted, heard.GameStateChanged, MenuManager->MenuPushedEvent,
                                   MenuManager->MenuPoppedEvent, CameraEffects->EffectChangedEvent));
    };
    decltype(count()) afterTheSecond;
    std::int64_t memory = 0;
    constexpr int visits = Rounds(50);
    for (int i = 1; i <= visits; i++) {
        visit();
        ASSERT_FALSE(testing::Test::HasFailure()) << i;
        if (i == 2) afterTheSecond = count();
        if (i == visits * 3 / 5) memory = allocations::LiveBytes();
    }
    EXPECT_EQ(count(), afterTheSecond);
    // The scene's lists double when more than ever is in them at once, which takes up to 20 kB, and an animal may speak for
    // the first time. Neither happens again and again; what leaks does.
    constexpr std::int64_t few = 16000;
    for (int again = 0; again < 3 && allocations::LiveBytes() - memory >= few; again++) {
        memory = allocations::LiveBytes();
        for (int i = 0; i < visits * 2 / 5; i++) visit();
    }
    EXPECT_LT(allocations::LiveBytes() - memory, few) << "such as materials and textures";
}
