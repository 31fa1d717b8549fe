/*
 * Tests how events keep and call their handlers: in which order, what happens when a handler
 * changes, clears or destroys the event during a raise, and how much memory is allocated.
 * Listeners write what they hear into one shared string, and the tests compare it with the
 * expected order. OzmEvent and OzmEventPooled are both covered; the pooled one is also tested for
 * taking its lists from a pool and giving them back.
 */
#include "core/events/subscriptions.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/scene/probe.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

std::string said;
// Empties the string as it hands it over, so each check sees only what was heard since the last
// one.
std::string Said() { return std::exchange(said, {}); }

// Notes what it hears, and may do something about it.
class Listener : public Component {
public:
    void Hear(int number) {
        said += Object().Name() + std::to_string(number) + " ";
        if (act) act();
    }
    virtual void HearToo(int) { said += Object().Name() + " too "; }
    // Runs after the call has been noted, which lets a test change the event in the middle of a
    // raise.
    std::function<void()> act;
};
class Eager : public Listener {
public:
    void HearToo(int) override { said += Object().Name() + " eager "; }
};
const Register<Listener> listener("Listener");
const Register<Eager> eager("Eager");

class EventTest : public SceneTest {
protected:
    EventTest() { said.clear(); }
    // Registers the new listener at once. Tests that need one outside the event call Probed
    // themselves.
    Ref<Listener> Listen(const char* name) {
        auto made = Probed<Listener>(name);
        event->Register(made.Get(), &Listener::Hear);
        return made;
    }
    std::string Raise(int number) {
        event->Invoke(number);
        return Said();
    }
    std::unique_ptr<OzmEvent<int>> event = std::make_unique<OzmEvent<int>>();
    LogLines log;
};

struct PooledCase;

void HearFreely(int number) { said += "free" + std::to_string(number) + " "; }

TEST_F(EventTest, ARaiseGoesOverTheHandlersAsTheyStood) {
    auto a = Listen("a"), gone = Listen("gone"), b = Listen("b"), c = Probed<Listener>("c");
    Destroy(gone->Object());
    RunFrames(1);
    // The destroyed listener is still counted; it is dropped and reported only by the next raise.
    EXPECT_EQ(event->Count(), 3);
    a->act = [&] {
        event->UnRegister(b.Get(), &Listener::Hear);
        event->Register(c.Get(), &Listener::Hear);
    };
    // The changes made by a wait for the next raise: b is already unregistered but still hears
    // this one, and c doesn't yet.
    EXPECT_EQ(Raise(1), "a1 b1 ");
    EXPECT_EQ(log.Take(), std::vector<std::string>{"OzmEvent: Null Target"});
    EXPECT_EQ(event->Count(), 2);
    // Here a removes b and adds c once more, and neither changes anything: b is gone, and c is
    // heard once.
    EXPECT_EQ(Raise(2), "a2 c2 ");
    a->act = [&] { event->Clear(); };
    // The clearing works the same way: c still hears the raise in which a cleared the list, and
    // the next raise reaches nobody.
    EXPECT_EQ(Raise(3), "a3 c3 ");
    EXPECT_EQ(Raise(4), "");
    EXPECT_TRUE(log.Take().empty());
}

TEST_F(EventTest, AHandlerIsItsObjectAndItsFunction) {
    auto eager = Probed<Eager>("e");
    event->Register(eager.Get(), &Listener::HearToo);
    // This is the same function by another name.
    event->Register(eager.Get(), &Eager::HearToo);
    event->Register(&HearFreely);
    event->Register(&HearFreely);
    Handler lambda = event->Register(eager, [](int) { said += "lambda "; });
    event->Register(lambda);
    // Six registrations leave three handlers, since an equal one isn't added again. The override
    // is called although it was registered through the base class.
    EXPECT_EQ(Raise(1), "e eager free1 lambda ");
    // The pointer to the base finds the handler that was registered with the derived one.
    event->UnRegister(static_cast<Listener*>(eager.Get()), &Listener::HearToo);
    event->UnRegister(lambda);
    event->UnRegister(&HearFreely);
    EXPECT_EQ(event->Count(), 0);
}

TEST_F(EventTest, SubscriptionsEndTogetherAndLeaveOthersAlone) {
    OzmEventPooled<int> pooled;
    Listen("a");
    auto b = Probed<Listener>("b");
    Subscriptions heard;
    // The second round shows that the same Subscriptions can be filled again after End.
    for (int round = 0; round < 2; round++) {
        heard.Add(*event, b.Get(), &Listener::Hear);
        heard.Add(pooled, b.Get(), &Listener::HearToo);
        pooled.Invoke(1);
        EXPECT_EQ(Raise(2), "b too a2 b2 ");
        heard.End();
        pooled.Invoke(3);
        // Only b was registered through Subscriptions, so a, registered directly, goes on hearing.
        EXPECT_EQ(Raise(4), "a4 ");
    }
}

TEST_F(EventTest, EmptyHandlersAreReportedAndRemoved) {
    event->Register(static_cast<void (*)(int)>(nullptr));
    event->Register(Nobody, std::function<void(int)>());
    event->Register(static_cast<Listener*>(nullptr), &Listener::Hear);
    EXPECT_EQ(Raise(1), "");
    // The first two registrations are equal.
    EXPECT_EQ(log.Take(), std::vector<std::string>(2, "OzmEvent: Null Target"));
    EXPECT_EQ(event->Count(), 0);
}

TEST_F(EventTest, AFailureEndsTheRaiseAndReachesTheRaiser) {
    auto a = Listen("a");
    Listen("b");
    a->act = [] { throw std::runtime_error("oh"); };
    EXPECT_THROW(event->Invoke(1), std::runtime_error);
    // The exception leaves the raise at a, so b hears nothing. The event must still work for the
    // next raise.
    EXPECT_EQ(Said(), "a1 ");
    a->act = nullptr;
    EXPECT_EQ(Raise(2), "a2 b2 ");
}

TEST_F(EventTest, ManyMayRegisterInOneRaise) {
    struct Newcomer : Owner {
        void Hear(int) {}
    };
    // Made in full size at once, so the addresses that are registered below stay valid.
    std::vector<Newcomer> newcomers(1000);
    event->Register(Nobody, [&](int) {
        for (auto& newcomer : newcomers) event->Register(&newcomer, &Newcomer::Hear);
    });
    auto made = allocations::Count();
    event->Invoke(1);
    // The thousand newcomers and the handler that registered them.
    EXPECT_EQ(event->Count(), 1001);
    // The list isn't copied for each handler.
    EXPECT_LT(allocations::Count() - made, 50);
}

TEST_F(EventTest, ItMayBeDestroyedInItsOwnRaise) {
    struct Piece {
        std::string name = "a name of some length";
        OzmEventPooled<std::string> Broken;
    };
    auto piece = std::make_unique<Piece>();
    auto dead = Probed<Listener>("dead");
    piece->Broken.Register(dead, [](const std::string&) {});
    Destroy(dead->Object());
    RunFrames(1);
    // Destroys the event and the string being passed, while one handler is still to come and a
    // dead one before it is still to be cleared away. The last handler must get the full name all
    // the same.
    piece->Broken.Register(Nobody, [&](const std::string&) { piece.reset(); });
    piece->Broken.Register(Nobody, [&](std::string name) { said += name; });
    piece->Broken.Invoke(piece->name);
    EXPECT_EQ(Said(), "a name of some length");
}

using PooledEvent = OzmEventPooled<PooledCase*>;
struct PooledCase {
    PooledEvent event;
    static void Hear(PooledCase*) { said += "heard "; }
    static void Leave(PooledCase* piece) { piece->event.UnRegister(&Leave); }
    static void Die(PooledCase* piece) { piece->event.Dispose(); }
};

TEST_F(EventTest, PooledOnesBorrowTheirLists) {
    std::vector<PooledCase> pieces(256);
    // The first registration may allocate for the pool; the count starts after it, and the other
    // 255 events have to manage with what is there.
    pieces[0].event.Register(&PooledCase::Hear);
    auto made = allocations::Count();
    for (auto& piece : pieces) piece.event.Register(&PooledCase::Hear);
    EXPECT_EQ(allocations::Count(), made);

    // Lists come back, also those that changed or lost their event while they were walked.
    pieces.resize(100);
    // Taken after the vector has shrunk, so only the rounds below are measured.
    made = allocations::Count();
    for (int round = 0; round < 10; round++)
        for (auto& piece : pieces) {
            piece.event.Register(&PooledCase::Leave);
            piece.event.Invoke(&piece);
            // Hear stays, and Leave has removed itself during the raise.
            EXPECT_EQ(piece.event.Count(), 1);
            piece.event.Register(&PooledCase::Die);
            piece.event.Invoke(&piece);
            // Die disposes of the event while its list is being walked, so Hear goes too. The
            // second Dispose below must do no harm.
            EXPECT_EQ(piece.event.Count(), 0);
            piece.event.Dispose();
            // Puts back the one handler that the next round, and the check after the reset,
            // expect.
            piece.event.Register(&PooledCase::Hear);
            // Keeps the string short, as its growth could otherwise show up in the count.
            said.clear();
        }
    EXPECT_EQ(allocations::Count(), made);

    // The pool goes, and the events stay.
    ResetEngine();
    pieces[7].event.Invoke(nullptr);
    EXPECT_EQ(Said(), "heard ");
}

TEST_F(EventTest, CostsNothingWithoutHandlers) {
    struct Piece {
        OzmEventPooled<float> events[10];
        OzmEvent<> more;
    };
    // Eleven events take one pointer each, so an event without handlers has room for nothing else.
    EXPECT_EQ(sizeof(Piece), 11 * sizeof(void*));
    Piece piece;
    piece.more.Register(Nobody, [] { said += "heard"; });
    auto made = allocations::Count();
    // The copy starts without handlers: the one on piece.more isn't heard through it, and copying
    // allocates nothing.
    Piece copy = piece;
    copy.more.Invoke();
    for (auto& event : copy.events) event.Invoke(1);
    EXPECT_EQ(allocations::Count(), made);
    EXPECT_EQ(Said(), "");
}
}
