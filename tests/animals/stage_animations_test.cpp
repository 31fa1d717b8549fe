/*
 * Checks the hooks on animation states that tell GlobalEvent when a state begins, when it ends and
 * what it is called. A small controller with three states is written to the content folder, and
 * the handlers for the three events add to one string. The helper after runs the time and hands
 * that string over, so each expectation covers its own step alone.
 */
#include "animals/stage_animations.h"
#include "core/events/global_event.h"
#include "engine/base/clock.h"
#include "tests/engine/scene/content_folder.h"

namespace {
using StateHooksTest = ContentFolderTest;

// Whole visits wait for these events, so each of them comes exactly once.
TEST_F(StateHooksTest, EachVisitOfAStateIsToldOnce) {
    // ExitOffset counts back from the end: Wet tells its end at 1 - 0.25 = 0.75 seconds. For Short
    // the offset is longer than the state, so its end is due at once.
    Write("Bath.controller", R"({"states": {
        "Dry": {"length": 9, "ChangeAnimationState": {"StateName": "Idle"}},
        "Wet": {"length": 1, "OnAnimationEnterEvent": {"AnimName": "wet"}, "OnAnimationExitEvent": {"AnimName": "wet", "ExitOffset": 0.25}},
        "Short": {"length": 1, "OnAnimationExitEvent": {"AnimName": "short", "ExitOffset": 3}}
    }})");
    std::string heard;
    auto hear = [&](const char* what) { return [&heard, what](const std::string& name) { heard += name + what; }; };
    GlobalEvent->AnimalAnimationStartedEvent.Register(Nobody, hear(" begins, "));
    GlobalEvent->AnimalAnimationEndedEvent.Register(Nobody, hear(" ends, "));
    GlobalEvent->AnimalAnimationStateChangedEvent.Register(Nobody, hear(" now, "));
    auto animator = SceneObject::Make("Animal")->Add<engine::Animator>();
    animator->SetController(engine::Resources->Load<engine::Controller>("Bath"));
    auto after = [&](float seconds) {
        for (float time = 0; time < seconds; time += 0.05f) engine::RunFrame(0.05f);
        // Returns what was heard and empties the string in one go, so nothing is counted in two
        // steps.
        return std::exchange(heard, "");
    };
    EXPECT_EQ(after(0.1f), "Idle now, ");
    animator->Play("Wet");
    // 0.7 seconds lie just before the end at 0.75, and the next 0.2 pass it.
    EXPECT_EQ(after(0.7f), "wet begins, ");
    EXPECT_EQ(after(0.2f), "wet ends, ");
    animator->Play("Dry");
    EXPECT_EQ(after(0.1f), "Idle now, ") << "its end was told already";
    animator->Play("Wet");
    after(0.2f);
    animator->Play("Short");
    EXPECT_EQ(after(0.2f), "wet ends, short ends, ") << "it was interrupted, and the other one ends at once";
    animator->Play("Dry");
    EXPECT_EQ(after(0.1f), "Idle now, ");
}
}
