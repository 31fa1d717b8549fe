/*
 * Sets the clock to chosen moments and checks what the countdowns write into their labels. The
 * fixture steps the time itself and starts at a fixed moment, so no result depends on the day of
 * the run. GoTo moves the wall clock first and raises Tick after it, because the timers read the
 * time when they are told to. ShowTimeLeft needs no clock and is called with the seconds left.
 */
#include "core/events/global_event.h"
#include "core/util/time.h"
#include "engine/base/clock.h"
#include "engine/render/text/label.h"
#include "engine/scene/template.h"
#include "tests/engine/platform/folders.h"
#include "ui/event_timer.h"
#include "ui/tile_timer_object.h"

namespace {

// One second in the ticks of EPOCH_LOCAL, in which Init takes its start.
constexpr std::int64_t second = 10000000;

class CountdownsTest : public FolderTest {
protected:
    CountdownsTest() {
        engine::Time->SetStepped(true);
        engine::Time->SetWallTime(1700000000000);
    }
    static void GoTo(std::int64_t localSeconds) {
        // The wall clock counts milliseconds. Adding the difference of two local times keeps the
        // time zone out of it: a goal 60 seconds ahead adds 60000.
        engine::Time->SetWallTime(engine::Time->WallTime() + (localSeconds - CGUtil::GetLocalSeconds()) * 1000);
        GlobalEvent->Tick.Invoke();
    }
};

TEST_F(CountdownsTest, ATimerOfTheMapGivesWayWhenItsTimeIsUp) {
    auto timer = engine::Instantiate(engine::Template::Read(R"({
        "TileTimerObject": {"TimerObject": "Timer", "ConfirmObject": "Done", "Text": "Timer"},
        "children": [{"name": "Timer", "Label": {}}, {"name": "Done"}]})",
                                                            "Timer.template"))
                     ->Find<TileTimerObject>();
    std::int64_t start = CGUtil::GetLocalSeconds();
    timer->Init(CGUtil::EPOCH_LOCAL.Ticks + start * second, 60);
    for (auto [passed, text] : {std::pair(0, "01:00"), {59, "00:01"}, {60, "00:00"}}) {
        GoTo(start + passed);
        // At 60 the time is up and the two objects change places in that same tick; the hidden
        // label still gets its 00:00.
        EXPECT_EQ(timer->TimerObject->Active(), passed < 60) << passed;
        EXPECT_EQ(timer->ConfirmObject->Active(), passed >= 60) << passed;
        EXPECT_EQ(timer->TimerObject->Find<engine::Label>()->Text(), text);
    }
}

TEST_F(CountdownsTest, TheCalendarCountsToMidnight) {
    auto clock = engine::Instantiate(engine::Template::Read(R"({"Label": {}, "CalendarTimer": {}})", "Clock.template"));
    engine::RunFrames(1);
    // Whole days so far and one more: at second 100000 one day is over, so the next midnight is at
    // 172800.
    std::int64_t midnight = (CGUtil::GetLocalSeconds() / 86400 + 1) * 86400;
    // 3661 seconds are an hour, a minute and a second. At midnight itself the next day counts
    // already, so it reads 1d 0h and not 00:00.
    for (auto [before, text] : {std::pair(3661, "01:01:01"), {1, "00:01"}, {0, "1d 0h"}}) {
        GoTo(midnight - before);
        EXPECT_EQ(clock->Find<engine::Label>()->Text(), text) << before;
    }
}

// What an event still owes to the player can wait after its end.
TEST_F(CountdownsTest, AnEventShowsItsClockOnlyWhileThatTellsSomething) {
    auto clock = engine::Instantiate(
        engine::Template::Read(R"({"children": [{"name": "Time", "Label": {}}]})", "Clock.template"));
    auto label = clock->Child("Time")->Find<engine::Label>();
    constexpr int day = 86400;
    // Exactly 99 days are still shown, one second more hides the clock. The order matters too, as
    // the third case has to show again what the second one hid.
    for (auto [left, text] : {std::pair(2, "00:02"), {0, ""}, {99 * day, "99d 0h"}, {99 * day + 1, ""}}) {
        ShowTimeLeft(label, clock, left);
        EXPECT_EQ(clock->Active() ? label->Text() : "", text);
    }
}
}
