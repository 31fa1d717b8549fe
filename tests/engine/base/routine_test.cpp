/*
 * Tests coroutines that are started for an owner and wait with co_await for frames, seconds,
 * conditions or one another. A routine runs at once up to its first wait, and Frame() carries it
 * on when that wait is over. Events are noted with Say() and compared as one text, so their order
 * is checked too. Said() hands over that text and empties it. Held objects show when a routine's
 * locals are destroyed, whether it ended, threw or was stopped.
 */
#include "engine/base/random.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/base/time_test.h"

using namespace engine;

namespace {

class RoutineTest : public TimeTest {
public:
    using TimeTest::Said;
    using TimeTest::Say;

    // Says what a routine holds when it lets go.
    struct Held {
        RoutineTest& test;
        std::string name;
        Held(RoutineTest& test, std::string name) : test(test), name(std::move(name)) {}
        Held(const Held&) = default;
        ~Held() { test.Say("~" + name); }
    };

    // The name comes by value because the coroutine keeps its parameters while it waits, when the
    // caller's text may be gone. The wait is made inside the routine, so it counts from there.
    Routine Waiting(Wait (*wait)(), std::string name) {
        co_await wait();
        Say(name);
    }
    void Wait1(const char* name, Wait (*wait)()) { Start(this, &RoutineTest::Waiting, this, wait, std::string(name)); }
};

// A routine outlives the call that starts it, so a const reference to a text could be left
// pointing at a destroyed temporary.
static_assert(RoutineSubject<std::string> && RoutineSubject<Owner&> && !RoutineSubject<const std::string&>,
              "texts come by value");

TEST_F(RoutineTest, WaitsForAnythingAndEndsWithItsOwner) {
    auto owner = std::make_unique<Owner>();
    bool open = false;
    std::string text = "a text that is kept with the routine";
    auto other = Start(this, [this]() -> Routine {
        for (int i = 0; i < 5; i++) co_await NextFrame();
        Say("other");
    });
    auto handle = Start(*owner, [this, text, other, &open]() -> Routine {
        Held held(*this, "held");
        Say("begun");
        co_await Frames(2);
        Say("frames");
        co_await Seconds(0.02f);
        Say("seconds");
        co_await Until([&open] { return open; });
        Say("open");
        co_await For(other);
        Say(text.size());
        co_await Seconds(1);
        Say("never");
    });
    EXPECT_EQ(Said(), "begun");
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Frame(), "frames");
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Frame(), "seconds");
    open = true;
    // The condition is met first, then other ends after its fifth frame. For(other) only began in
    // this frame, so it ends in the next one, which says 36, the length of text.
    EXPECT_EQ(Frame(), "open other");
    EXPECT_EQ(Frame(), "36");
    EXPECT_FALSE(handle.Ended());
    // The routine is still waiting for its second to pass. Its owner's end destroys the suspended
    // coroutine with its locals, so held reports without another frame.
    owner.reset();
    EXPECT_TRUE(handle.Ended());
    EXPECT_EQ(Said(), "~held");
    EXPECT_EQ(Frame(2), "");
}

TEST_F(RoutineTest, WaitsEndByDueTimeThenInTheOrderBegun) {
    Wait1("condition", [] { return Until([] { return true; }); });
    Wait1("0.3", [] { return Seconds(0.3f); });
    Wait1("real 0.2", [] { return RealSeconds(0.2f); });
    Wait1("0.1", [] { return Seconds(0.1f); });
    Wait1("0.5", [] { return Seconds(0.5f); });
    Wait1("none", [] { return Seconds(0); });
    Wait1("end", [] { return EndOfFrame(); });
    Wait1("frame", [] { return NextFrame(); });
    Wait1("0.5 too", [] { return Seconds(0.5f); });
    After(this, 0.5f, [this] { Say("call"); });
    // Nothing ends in the frame in which it began.
    StepRoutines();
    EXPECT_EQ(Said(), "");
    // Three waits fall due within the frame, at 0.1, 0.2 and 0.3. The condition, the zero seconds
    // and the next frame count as due at its end, like both waits for 0.5, so these five go by the
    // order in which they began. "end" began seventh but comes last, and the scheduled call
    // precedes the routines.
    EXPECT_EQ(Frame(0.5f), "call 0.1 real 0.2 0.3 condition 0.5 none frame 0.5 too end");

    Time->SetTimeScale(0);
    Wait1("game", [] { return Seconds(0.1f); });
    Wait1("real", [] { return RealSeconds(0.1f); });
    EXPECT_EQ(Frame(1), "real");
    Time->SetTimeScale(1);
    EXPECT_EQ(Frame(1), "game");
}

TEST_F(RoutineTest, AnAwaitedRoutineRunsAsIfWrittenThere) {
    struct Flow : Owner {
        RoutineTest& test;
        explicit Flow(RoutineTest& test) : test(test) {}
        Routine Quick(std::string word) {
            test.Say(word);
            co_return;
        }
        Routine Slow(std::string word) {
            Held held(test, word);
            co_await NextFrame();
            throw std::runtime_error(word);
        }
        Routine Run() {
            co_await Quick("one");
            co_await Quick(std::string("two"));
            try {
                co_await Slow("three");
            } catch (const std::runtime_error& failure) {
                test.Say(failure.what());
            }
            // These calls must not pile up on the stack.
            for (int i = 0; i < 200000; i++) co_await Quick("");
            // Drops "~three three" and the empty words, which are all said in the frame that is
            // expected to return nothing.
            test.Said();
            co_await Slow("four");
        }
    } flow(*this);
    LogLines lines;
    auto handle = Start(flow, &Flow::Run, &flow);
    EXPECT_EQ(Said(), "one two");
    EXPECT_EQ(Frame(), "");
    Start(this, [this]() -> Routine {
        co_await NextFrame();
        Say("unharmed");
    });
    // Run() does not catch "four", so the exception ends the whole routine and is logged. The
    // other routine, due in the same frame, must still get its step.
    EXPECT_EQ(Frame(), "~four unharmed");
    EXPECT_TRUE(handle.Ended());
    EXPECT_EQ(lines.Take(), std::vector<std::string>{"a routine: four"});

    Start(
        flow, [](Flow* flow) -> Routine { co_await flow->Slow("inner"); }, &flow);
    // Stopping the outer routine must also destroy the inner one that it awaits, and with it the
    // Held in Slow().
    StopRoutines(flow);
    EXPECT_EQ(Said(), "~inner");
}

// A coroutine cannot be destroyed while its own code runs. Stopped from within, it counts as ended
// at once, which gives the "1", but keeps its captures and runs on to the next co_await. There it
// is destroyed and held reports.
TEST_F(RoutineTest, StoppedFromWithinItRunsOnToItsNextWait) {
    struct Case {
        const char* name;
        void (*stop)(RoutineHandle& handle, std::unique_ptr<Owner>& owner);
    };
    const Case cases[] = {
        {"by its handle", [](RoutineHandle& handle, std::unique_ptr<Owner>&) { handle.Stop(); }},
        {"with all of its owner", [](RoutineHandle&, std::unique_ptr<Owner>& owner) { StopRoutines(*owner); }},
        {"with its owner", [](RoutineHandle&, std::unique_ptr<Owner>& owner) { owner.reset(); }},
    };
    for (auto& [name, stop] : cases) {
        SCOPED_TRACE(name);
        auto owner = std::make_unique<Owner>();
        RoutineHandle handle;
        // The routine begins inside Start(), before handle is assigned, so it needs a reference to
        // see the new value later.
        handle = Start(*owner, [this, &stop = stop, &handle, &owner]() -> Routine {
            Held held(*this, "held");
            co_await NextFrame();
            stop(handle, owner);
            Say(handle.Ended());
            co_await NextFrame();
            Say("never");
        });
        EXPECT_EQ(Frame(), "1 ~held");
        EXPECT_EQ(Frame(), "");

        // The last case has emptied owner, so a new one is made. Now the condition does the
        // stopping: it returns true, yet the routine it would wake must not go on.
        owner = std::make_unique<Owner>();
        handle = Start(*owner, [&]() -> Routine {
            auto stopping = [&] {
                stop(handle, owner);
                return true;
            };
            co_await Until(stopping);
            Say("never");
        });
        EXPECT_EQ(Frame(), "");
        EXPECT_TRUE(handle.Ended());
    }
}

TEST_F(RoutineTest, AConditionThatFailsThrowsAtTheWait) {
    Start(this, [this]() -> Routine {
        try {
            co_await Until([]() -> bool { throw std::runtime_error("no"); });
        } catch (const std::runtime_error& failure) {
            Say(failure.what());
        }
    });
    EXPECT_EQ(Frame(), "no");
}

TEST_F(RoutineTest, TheEndOfTheFrameIsOneWaitPerFrame) {
    Start(this, [this]() -> Routine {
        for (int i = 0; i < 3; i++) {
            // A wait begun at the end of a frame means the end of the next one. Otherwise all
            // three rounds would run in one frame and say the same number.
            co_await EndOfFrame();
            Say(Time->Frame());
        }
    });
    EXPECT_EQ(Frame(), "2");
    EXPECT_EQ(Frame(), "3");
    EXPECT_EQ(Frame(), "4");
}

TEST_F(RoutineTest, WhatIsDoomedTakesNoSteps) {
    Owner owner;
    bool& doomed = LifeTable::At(owner.GetLife().slot).doomed;
    for (auto wait : {+[] { return NextFrame(); }, +[] { return Seconds(0.01f); }, +[] { return EndOfFrame(); }})
        Start(owner, [this, wait]() -> Routine {
            co_await wait();
            Say("step");
        });
    doomed = true;
    // The steps are held back, not lost: once the mark is cleared, a single frame gives all three.
    EXPECT_EQ(Frame(), "");
    // It is saved, as if it was moved out of a doomed tree.
    doomed = false;
    EXPECT_EQ(Frame(), "step step step");
}

TEST_F(RoutineTest, NothingStartsForAnOwnerThatIsGone) {
    auto owner = std::make_unique<Owner>();
    Ref<Owner> gone = owner.get();
    owner.reset();
    EXPECT_TRUE(Start(gone, [this]() -> Routine { co_return Say("never"); }).Ended());
    EXPECT_EQ(Said(), "");
}

// What a closure or an argument holds is let go exactly once, in every form that the compiler gets right.
TEST_F(RoutineTest, CapturesAndArgumentsAreHeldOnce) {
    auto shared = std::make_shared<int>(5);
    struct Flow : Owner {
        Routine Take(std::shared_ptr<int> number, std::string text) {
            co_await NextFrame();
            EXPECT_EQ(*number, 5);
            EXPECT_EQ(text, "short");
        }
        Routine Run(std::shared_ptr<int> number, bool first) {
            auto ready = [number] { return *number == 5; };
            co_await Until(ready);
            co_await Take(number, "short");
            co_await Take(std::shared_ptr<int>(number), std::string("short"));
            co_await (first ? Until([] { return true; }) : Seconds(0.1f));
            if (first) co_await Take(std::move(number), "short");
        }
    } flow;
    for (bool first : {false, true}) Start(flow, &Flow::Run, &flow, shared, first);
    // The local pointer counts one and both routines hold at least one, so this is 3 or more. A
    // copy that was never let go would leave the final count above 1.
    EXPECT_GT(shared.use_count(), 2);
    for (int i = 0; i < 20; i++) Frame(0.1f);
    EXPECT_EQ(shared.use_count(), 1);
}

// Routines start, stop and await others and end owners at random, also while they are being destroyed. None may step
// that was stopped.
TEST_F(RoutineTest, RoutinesMayDoAnything) {
    // The owners and handles are never resized, so references into them hold while destructors
    // call Act() again. live counts the Inside objects, one for each Run() under way.
    struct Storm : Owner {
        std::vector<std::unique_ptr<Owner>> owners = std::vector<std::unique_ptr<Owner>>(10);
        std::vector<RoutineHandle> handles = std::vector<RoutineHandle>(30);
        int steps = 0, live = 0;

        // It acts when its routine ends, however that comes about.
        struct Inside {
            Storm& storm;
            Inside(Storm& storm) : storm(storm) { storm.live++; }
            Inside(const Inside&) = delete;
            ~Inside() {
                storm.live--;
                if (Random->Range(0, 4) == 0) storm.Act();
            }
        };
        Wait Any() {
            switch (Random->Range(0, 6)) {
            case 0: return Frames(Random->Range(0, 4));
            case 1: return Seconds(Random->Range(0.f, 0.1f));
            case 2: return RealSeconds(Random->Range(0.f, 0.1f));
            case 3: return EndOfFrame();
            case 4: return For(handles[std::size_t(Random->Range(0, 30))]);
            default:
                return Until([this] {
                    if (Random->Range(0, 3)) return false;
                    Act();
                    return true;
                });
            }
        }
        // Nests up to four deep, with depth from 0 to 3. Act() starts a routine only in a place
        // whose handle has ended, so until it is stopped a routine has its place to itself. The
        // check after the wait relies on that.
        Routine Run(int place, Ref<Owner> owner, int depth) {
            Inside inside(*this);
            for (int i = Random->Range(0, 5); i; i--) {
                co_await Any();
                EXPECT_TRUE(owner && !handles[std::size_t(place)].Ended());
                steps++;
                if (depth < 3) co_await Run(place, owner, depth + 1);
                if (Random->Range(0, 20) == 0) throw std::runtime_error("chance");
                if (Random->Range(0, 3)) continue;
                Act();
                // A routine that was stopped never comes back from this wait.
                if (!owner || handles[std::size_t(place)].Ended()) co_await Frames(1);
            }
        }
        void Act() {
            auto& owner = owners[std::size_t(Random->Range(0, 10))];
            int place = Random->Range(0, 30);
            auto& handle = handles[std::size_t(place)];
            switch (Random->Range(0, 8)) {
            // reset() empties the pointer before it deletes, so an Act() called by a dying Inside
            // finds the place free and may fill it again.
            case 0: return owner.reset();
            case 1: return StopRoutines(owner.get());
            case 2: return handle.Stop();
            default:
                if (!handle.Ended()) return;
                if (!owner) owner = std::make_unique<Owner>();
                handle = Start(*owner, [this, place, owner = Ref<Owner>(*owner)]() -> Routine {
                    // By the next frame the handle is stored.
                    co_await NextFrame();
                    co_await Run(place, owner, 0);
                });
            }
        }
    } storm;
    LogLines lines;
    Random->Seed(5);
    for (int frame = 0; frame < 20000; frame++) {
        storm.Act();
        Frame();
    }
    EXPECT_GT(storm.steps, 20000);
    EXPECT_GT(lines.Take().size(), 100u);
    // One round may not be enough, as a dying Inside can start routines in places already emptied.
    // It has to finish before storm goes, because handles is destroyed before owners and ~Inside()
    // uses both. Routines left over have not reached Run() and hold no Inside.
    while (storm.live)
        for (auto& owner : storm.owners) owner.reset();
}
}
