/*
 * Tests the calls and tweens of Schedule, which are made for an owner and worked off as frames
 * pass. Callbacks say words and tweens say their values, so the text of a frame shows what ran and
 * in which order. Most tests move time with Frame(), while Step() sets the clock and calls
 * Schedule->Pass() itself. The last test schedules, cancels and destroys at random and checks that
 * a callback finds its owner alive.
 */
#include "engine/base/random.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/base/time_test.h"
#include "tests/support/allocations.h"
#include <array>

using namespace engine;

namespace {

class SchedulerTest : public TimeTest {
public:
    // Keeps only the pointer, so the text must outlive the callback, as a literal does.
    Callback<void()> Saying(const char* what) {
        return [this, what] { Say(what); };
    }
    // The limit is set to the step itself first, so that it does not cut a long step short.
    static void Step(float seconds) {
        Time->SetMaxFrameTime(seconds);
        Time->BeginFrame(seconds);
        Schedule->Pass();
    }
    Tween Count(float to, float seconds) {
        return Schedule->Value(this, 0.f, to, seconds, [this](float value) { Say(value); });
    }
};

// A tween from 0 to 8 in half a second, in frames of a quarter.
TEST_F(SchedulerTest, WritesEveryStepAndTheExactEnd) {
    // Static, so that the lambdas below can use it without a capture and still convert to plain
    // function pointers.
    static const Curve returning({{0, 0, 2, 2}, {0.5f, 1, 2, -2}, {1, 0, -2, -2}});
    struct Case {
        const char* name;
        void (*set)(Tween& tween, SchedulerTest& test);
        const char* steps;
    };
    // After 0.25 of 0.5 seconds a plain tween is halfway, at 4. Delays add up, 0.2 and 0.05 making
    // one whole frame; a delay of 0.125 leaves 0.125 and 0.375 seconds run, so 2 and 6. InQuad
    // squares the progress, 0.5 to 0.25, so 2. The way back runs the same eased path in reverse,
    // hence 8 2 0 and not 8 6 0. A frame on the border of two legs writes the start of the next
    // one, 0 after Repeat(), and the end of the first as well only if OnLeg() listens.
    const Case cases[] = {
        {"plain", [](Tween&, SchedulerTest&) {}, "4 8 end"},
        {"delayed", [](Tween& tween, SchedulerTest&) { tween.Delay(0.2f).Delay(0.05f); }, "0 4 8 end"},
        {"delayed by no whole frame", [](Tween& tween, SchedulerTest&) { tween.Delay(0.125f); }, "2 6 8 end"},
        {"eased", [](Tween& tween, SchedulerTest&) { tween.With(Ease::InQuad); }, "2 8 end"},
        {"returning ease", [](Tween& tween, SchedulerTest&) { tween.With(Ease::Shake).Delay(0.125f); }, "8 -8 0 end"},
        {"returning curve", [](Tween& tween, SchedulerTest&) { tween.With(returning); }, "8 0 end"},
        {"last ease counts", [](Tween& tween, SchedulerTest&) { tween.With(returning).With(Ease::InQuad); }, "2 8 end"},
        {"repeated", [](Tween& tween, SchedulerTest&) { tween.Repeat(2); }, "4 0 4 8 end"},
        {"there and back", [](Tween& tween, SchedulerTest&) { tween.PingPong(2); }, "4 8 4 0 end"},
        {"backwards eased", [](Tween& tween, SchedulerTest&) { tween.PingPong(3).With(Ease::InQuad); },
         "2 8 2 0 2 8 end"},
        {"no legs are one", [](Tween& tween, SchedulerTest&) { tween.PingPong(0); }, "4 8 end"},
        {"heard legs", [](Tween& tween, SchedulerTest& test) { tween.PingPong(2).OnLeg(test, test.Saying("leg")); },
         "4 8 leg 8 4 0 leg end"},
        {"for ever", [](Tween& tween, SchedulerTest&) { tween.PingPong(-1); }, "4 8 4 0 4 8 4 0 4 8"},
    };
    for (auto& [name, set, steps] : cases) {
        SCOPED_TRACE(name);
        Tween tween = Count(8, 0.5f);
        set(tween, *this);
        tween.Then(this, Saying("end"));
        std::string all;
        for (int frame = 0; frame < 10; frame++)
            if (auto said = Frame(0.25f); !said.empty()) all += (all.empty() ? "" : " ") + said;
        EXPECT_EQ(all, steps);
        // The endless tween would otherwise go on talking, and after the last case nothing else
        // would end it here.
        tween.Cancel();
    }
}

// A duration of zero or less still takes one pass per leg, so two legs say 8 in two frames.
// Every() with no interval likewise calls once per pass; if it caught up within the pass, it would
// never come to an end.
TEST_F(SchedulerTest, WithoutDurationALegTakesOnePass) {
    Count(8, 0).Repeat(2).Then(this, Saying("end"));
    Count(5, -1);
    Every(this, 0, 0, Saying("call"));
    EXPECT_EQ(Said(), "");
    EXPECT_EQ(Frame(1), "8 5 call");
    EXPECT_EQ(Frame(1), "8 end call");
    EXPECT_EQ(Frame(1), "call");
}

TEST_F(SchedulerTest, WorksInOrderOfDueTimeHoweverLongTheFrame) {
    Every(this, 0.2f, 0.2f, Saying("every"));
    After(this, 0.3f, Saying("0.3"));
    After(this, 0.1f, Saying("0.1+0.2")).Delay(0.2f);
    After(this, 0.1f, [this] {
        Say("0.1");
        After(this, 0, Saying("next pass"));
    });
    Count(8, 0.25f).PingPong(2).OnLeg(this, Saying("leg"));
    After(this, 0.5f, Saying("0.5"));
    // A long frame is worked off as if it had been many short ones: "every" at 0.2, 0.4 and 0.6,
    // the legs at 0.25 and 0.5. Equal due times go by creation, so "0.3" precedes "0.1+0.2". A
    // call made without delay by a callback waits for the next pass.
    EXPECT_EQ(Frame(0.625f), "0.1 every 8 leg 0.3 0.1+0.2 every 0 leg 0.5 every");
    EXPECT_EQ(Frame(0), "next pass");
}

TEST_F(SchedulerTest, TheOrderIsTheSameHoweverTimePasses) {
    static const Curve returning({{0, 0, 2, 2}, {0.5f, 1, 2, -2}, {1, 0, -2, -2}});
    auto stepBy = [](float seconds) {
        Step(seconds);
        return Time->GameTime() < 3;
    };
    // The same two seconds pass in steps of 1/64, which a float holds exactly, in a single frame,
    // or in leaps that end when nothing is left to wait for.
    const std::pair<const char*, std::function<bool()>> clocks[] = {{"stepped", [&] { return stepBy(1.f / 64); }},
                                                                    {"in one frame", [&] { return stepBy(2); }},
                                                                    {"leaping", [] { return Schedule->JumpToNext(); }}};
    for (auto& [name, advance] : clocks) {
        SCOPED_TRACE(name);
        Time->SetGameTime(1);
        float value = 1;
        auto move = [&](float to, float seconds, float delay) {
            auto start = [&] { return value; };
            return Schedule->Value(this, start, to, seconds, [&](float now) { value = now; }).Delay(delay);
        };
        auto saying = [&](const char* what) {
            return [this, what, &value] {
                Say(what);
                Say(value);
            };
        };
        move(3, 0.2f, 0.1f).Then(this, saying("first"));
        move(9, 0.2f, 0.3f).With(returning).Then(this, saying("returned to"));
        move(5, 0, 0.6f).Then(this, saying("at once"));
        Tween last = move(7, 0.1f, 0.7f);
        // The callback goes on using its captures after it has cancelled its own tween and the
        // rest, so they must last until it returns. The cancelling also removes "never", which
        // refers to the value of this round.
        last.Then(this, [&, last]() mutable {
            last.Cancel();
            CancelTweens(this);
            saying("last")();
        });
        int calls = 0;
        Every(this, 0.61f, 0.01f, [&] { Say(++calls); }).Repeat(3);
        After(this, 0.9f, saying("never"));
        while (advance()) {
        }
        EXPECT_EQ(Said(), "first 3 returned to 3 at once 5 1 2 3 last 7");
    }
}

TEST_F(SchedulerTest, TweensOfOnePropertyFollowEachOther) {
    float place[2] = {1, 70};
    const Property property{1, [](void* target, float* values) { *values = *static_cast<float*>(target); },
                            [](void* target, const float* values) { *static_cast<float*>(target) = *values; }};
    // to is a parameter of this lambda, so its address is good only until Move() returns.
    auto move = [&](float to, float seconds) { return Schedule->Move(this, property, &place[0], &to, seconds); };
    move(3, 0.1f);
    move(7, 0.2f).Delay(0.1f);
    Frame(0.2f);
    // The second tween starts at 0.1 from the 3 that the first one reached, and half of its 0.2
    // seconds takes it to 5.
    EXPECT_FLOAT_EQ(place[0], 5);
    Frame(0.1f);
    EXPECT_EQ(place[0], 7);

    // Of two at once the later one writes last, whichever starts first. It leaves its neighbour alone.
    move(0, 1).Delay(0.25f);
    move(9, 1);
    Frame(0.5f);
    // The tween to 9 is halfway from 7, at 8. The one to 0 was made earlier but starts later, and
    // its value is overwritten in the same pass.
    EXPECT_FLOAT_EQ(place[0], 8);
    EXPECT_EQ(place[1], 70);
}

TEST_F(SchedulerTest, AnglesTurnTheShorterWay) {
    float angle = 350;
    const Property property{1, [](void* target, float* values) { *values = *static_cast<float*>(target); },
                            [](void* target, const float* values) { *static_cast<float*>(target) = *values; }, true};
    const float to = 20;
    Schedule->Move(this, property, &angle, &to, 1);
    Frame(0.5f);
    // From 350 to 20 the shorter way is 30 degrees up, so halfway is 365. The end writes the 20
    // that was asked for and not 380.
    EXPECT_FLOAT_EQ(angle, 365);
    Frame(0.5f);
    EXPECT_EQ(angle, 20);
}

TEST_F(SchedulerTest, AStartValueMayBeAskedForWhenTheDelayHasPassed) {
    float start = 0;
    Schedule
        ->Value(
            this, [&] { return start; }, 8, 0.5f, [this](float value) { Say(value); })
        .Delay(0.25f);
    auto color = [&] { return Color{0, start, 0, 0}; };
    Schedule->Value(this, color, Color{0, 8, 0, 0}, 0.5f, [this](Color color) { Say(color.g); }).Delay(0.25f);
    Schedule->Value(this, Vector2{1, 2}, Vector2{3, 4}, 1, [this](Vector2 v) { Say(v.x + v.y); });
    Schedule->Value(this, Color{0, 0, 0, 0}, Color{0, 0, 0, 1}, 1, [this](Color color) { Say(color.a); });
    start = 4;
    // Both delayed tweens begin at 0.25, when start is already 4, and halfway to 8 they say 6. Had
    // they asked for it when they were made, they would say 4.
    EXPECT_EQ(Frame(0.5f), "6 6 5 0.5");
}

TEST_F(SchedulerTest, ATweenCanBeSteeredByItsHandle) {
    Tween tween = Count(8, 1).Delay(100);
    After(this, 100, Saying("call")).SkipDelay();
    EXPECT_EQ(Frame(0.5f), "call");
    tween.SkipDelay();
    EXPECT_EQ(Frame(0.5f), "4");
    // The tween is already running, so this changes nothing: it goes on from 4 to 6.
    tween.SkipDelay();
    EXPECT_EQ(Frame(0.25f), "6");
    EXPECT_TRUE(tween.Alive());
    EXPECT_EQ(Frame(0.25f), "8");
    EXPECT_FALSE(tween.Alive());

    Tween next = Count(1, 1);
    EXPECT_GT(next.Id(), tween.Id());
    // The tween has ended, so its handle and number must do nothing, above all not touch the newer
    // tween. The same goes for a number that no tween has.
    tween.Cancel();
    tween.Then(this, Saying("never"));
    Schedule->Cancel(tween.Id());
    Schedule->Cancel(-1);
    EXPECT_TRUE(next.Alive());
    Schedule->Cancel(next.Id());
    EXPECT_FALSE(next.Alive());
    EXPECT_EQ(Frame(1), "");
}

TEST_F(SchedulerTest, CancellingHoldsAtOnce) {
    // In its own step, its own completion and before another one that is due in the same pass.
    Tween own;
    auto stepAndCancel = [&](float) {
        Say("step");
        own.Cancel();
    };
    own = Schedule->Value(this, 0.f, 1.f, 0.1f, stepAndCancel).Then(this, Saying("never"));
    Tween ended;
    ended = Count(1, 0.1f).Then(this, [&] {
        ended.Cancel();
        CancelTweens(this);
        After(this, 0.1f, Saying("later"));
    });
    After(this, 0.1f, Saying("never"));
    Count(2, 10);
    // The completion cancels everything of this owner, so the call due at the same time and the
    // long tween stay silent in this very pass. "later" survives because it is scheduled after the
    // cancelling.
    EXPECT_EQ(Frame(0.1f), "step 1");
    EXPECT_EQ(Frame(1), "later");
    EXPECT_EQ(Schedule->Live(), 0u);
}

// Joined to a whole, a part has its calls cancelled along with those of the whole, but not the
// other way round.
struct Part : Owner {
    explicit Part(const Owner& whole) { Join(whole); }
};

TEST_F(SchedulerTest, CallsBelongToTheirOwnerAndItsObject) {
    Owner object, other;
    auto part = std::make_unique<Part>(object), second = std::make_unique<Part>(object);
    auto schedule = [&] {
        After(object, 1, Saying("object"));
        After(part.get(), 1, Saying("part"));
        After(*second, 1, Saying("second"));
        After(Ref<Owner>(other), 1, Saying("other"));
        After(Nobody, 1, Saying("nobody's"));
        Schedule->Timer(part.get(), 1, -1, Saying("timer"));
    };
    schedule();
    // This takes away "part" but leaves "timer", which has the same owner: CancelTweens() and
    // IsBusy() pass over what Timer() made. Only the end of the owner or CancelAll() stops it.
    CancelTweens(*part);
    EXPECT_FALSE(Schedule->IsBusy(*part));
    EXPECT_TRUE(Schedule->IsBusy(object));
    EXPECT_EQ(Frame(1), "object second other nobody's timer");
    schedule();
    CancelTweens(object);
    EXPECT_FALSE(Schedule->IsBusy(object));
    EXPECT_FALSE(Schedule->IsBusy(*second));
    EXPECT_EQ(Frame(1), "other nobody's timer");
    schedule();
    part.reset();
    EXPECT_EQ(Frame(1), "object second other nobody's");
    // A null owner owns nothing.
    schedule();
    Schedule->CancelAll();
    EXPECT_EQ(Frame(1), "");
}

TEST_F(SchedulerTest, ACallbackMayHaveAnotherOwnerThanTheTween) {
    auto listener = std::make_unique<Owner>(), moved = std::make_unique<Owner>();
    // Then() needs both owners. Without the listener the tween still writes its 8 but tells
    // nobody; without its own owner it does neither.
    Schedule->Value(*moved, 0.f, 8.f, 1, [this](float value) { Say(value); }).Then(*listener, Saying("never"));
    listener.reset();
    EXPECT_EQ(Frame(1), "8");
    Schedule->Value(*moved, 0.f, 8.f, 1, [this](float value) { Say(value); }).Then(this, Saying("never"));
    moved.reset();
    EXPECT_EQ(Frame(1), "");
}

TEST_F(SchedulerTest, AFailureEndsOnlyItsCallback) {
    LogLines lines;
    Every(this, 0.5f, 0.5f, []() -> void { throw std::runtime_error("oh"); });
    After(this, 0.75f, Saying("next"));
    EXPECT_EQ(Frame(1), "next");
    // Two lines, from 0.5 and 1: the failure at 0.5 does not end the series, nor does it hold up
    // the call at 0.75.
    EXPECT_EQ(lines.Take(), std::vector<std::string>(2, "a scheduled callback: oh"));
}

TEST_F(SchedulerTest, TimeCanLeapFromCallToCall) {
    Count(1, 3600).PingPong(-1);
    EXPECT_TRUE(Schedule->JumpToNext());
    // Once it has begun, it waits for nothing.
    EXPECT_FALSE(Schedule->JumpToNext());
    Said();
    After(this, 7200, Saying("evening"));
    After(this, 1800, [this] {
        Say("noon");
        After(this, 0.1f, Saying("soon"));
    });
    double start = Time->GameTime();
    while (Schedule->JumpToNext()) Say(std::round(Time->GameTime() - start));
    // At 1800 the tween is halfway through its 3600 seconds, at 1800.1 it stands at 0.5 + 0.1 /
    // 3600, and at 7200 it has gone there and back to 0. The call speaks before the tween writes,
    // and the loop adds the time last.
    EXPECT_EQ(Said(), "noon 0.5 1800 soon 0.500028 1800 evening 0 7200");
}

TEST_F(SchedulerTest, FiveThousandLiveTweensAllocateNothing) {
    std::array<char, 64> captured{};
    std::vector<Owner> owners(5000);
    for (auto& owner : owners) owner.GetLife();
    Frame();
    // The owners' lives and a first frame come before the count. The first round is counted too,
    // so room for 5000 tweens with captures of 64 bytes must be there already.
    std::int64_t before = allocations::Count();
    for (int round = 0; round < 3; round++) {
        for (auto& owner : owners)
            Schedule
                ->Value(
                    owner, [captured] { return float(captured[0]); }, 1, 0.5f, [captured](float) { (void)captured; })
                .PingPong(2)
                .OnLeg(this, [captured] { (void)captured; })
                .Then(this, [captured] { (void)captured; });
        Step(0.1f);
        EXPECT_EQ(Schedule->Live(), 5000u);
        for (auto& owner : owners) CancelTweens(owner);
    }
    EXPECT_EQ(allocations::Count(), before);
}

// Callbacks schedule, cancel and end owners at random. Nothing may run that was cancelled or whose owner is gone.
TEST_F(SchedulerTest, CallbacksMayDoAnything) {
    struct Storm {
        std::vector<std::unique_ptr<Part>> owners;
        std::vector<Tween> tweens;
        Owner objects[3];
        int ran = 0;

        Storm() {
            for (int i = 0; i < 20; i++) owners.push_back(std::make_unique<Part>(objects[i % 3]));
        }

        // A capture that acts as it goes.
        struct Last {
            Storm* storm;
            Last(Storm* storm) : storm(storm) {}
            // Leaves the source empty, so that of all the closures a callback is moved through
            // only the last one acts when destroyed.
            Last(Last&& other) noexcept : storm(std::exchange(other.storm, nullptr)) {}
            ~Last() {
                if (storm && Random->Range(0, 20) == 0) storm->Act(false);
            }
        };
        Callback<void()> Acting(Ref<Part> owner) {
            return [this, owner, last = Last(this)] {
                EXPECT_TRUE(owner);
                ran++;
                Act(true);
            };
        }
        void Act(bool schedules) {
            auto& place = owners[std::size_t(Random->Range(0, 20))];
            Ref<Part> owner = place.get(); // none while it goes
            // From -0.01 to 0.03 in frames of 0.01, so some calls are due at once and others a few
            // frames later.
            float seconds = float(Random->Range(-1, 4)) * 0.01f;
            // A dying capture passes false and may only cancel, so that it neither schedules nor
            // replaces an owner.
            switch (schedules ? Random->Range(0, 10) : 9) {
            case 0: place = std::make_unique<Part>(objects[Random->Range(0, 3)]); break;
            case 1: CancelTweens(objects[Random->Range(0, 3)]); break;
            case 2: CancelTweens(owner); break;
            case 3: tweens.push_back(Every(owner, seconds, seconds, Acting(owner))); break;
            case 4:
            case 5: tweens.push_back(After(owner, seconds, Acting(owner))); break;
            case 6:
            case 7: {
                auto step = [this, owner = Ref<Part>(owner)](float) {
                    EXPECT_TRUE(owner);
                    ran++;
                };
                tweens.push_back(Schedule->Value(owner, 0.f, 1.f, seconds, step));
                tweens.back().PingPong(Random->Range(0, 4)).OnLeg(owner, Acting(owner)).Then(owner, Acting(owner));
                break;
            }
            default:
                if (tweens.empty()) break;
                std::swap(tweens[std::size_t(Random->Range(0, int(tweens.size())))], tweens.back());
                Tween tween = tweens.back();
                tweens.pop_back();
                // The handle is copied and taken off the list first, because cancelling can
                // destroy a Last, whose Act() may change tweens.
                tween.Cancel();
                EXPECT_FALSE(tween.Alive());
            }
        }
    } storm;
    Random->Seed(7);
    for (int frame = 0; frame < 20000; frame++) {
        for (int i = 0; i < 3; i++) storm.Act(true);
        // Calls from Every() repeat until they are cancelled, so without a limit their number
        // could keep growing.
        if (Schedule->Live() > 300) Schedule->CancelAll();
        Frame(0.01f);
    }
    EXPECT_GT(storm.ran, 50000);
    storm.owners.clear();
    EXPECT_EQ(Schedule->Live(), 0u);
}
}
