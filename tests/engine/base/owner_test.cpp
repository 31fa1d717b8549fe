/*
 * Checks references that notice when their owner ends, and lists of event handlers built on such
 * owners. The tests end owners early, copy them and use them from several threads, and a stale
 * reference must still read as none. The handler tests share a fixture whose listeners write their
 * calls into one text, and change or destroy the list while it is being walked.
 */
#include "engine/base/handlers.h"
#include "engine/base/owner.h"
#include "tests/engine/base/log_lines.h"
#include <gtest/gtest.h>
#include <thread>
#include <unordered_set>

using namespace engine;

namespace {

struct Piece : Owner {
    int value = 7;
};
// Makes EndLife callable from the tests, so a life can end while the memory of the object is still
// there.
struct Special : Piece {
    using Owner::EndLife;
};

TEST(Refs, ReadAsNoneOnceTheirTargetIsGone) {
    auto piece = std::make_unique<Special>();
    Ref<Special> special = piece.get();
    Ref<Piece> ref = special, copy = ref, none;
    EXPECT_EQ(ref->value, 7);
    EXPECT_TRUE(ref == copy && ref == piece.get() && ref != none && none == nullptr);

    // The memory may outlive the owner.
    piece->EndLife();
    EXPECT_FALSE(ref);
    EXPECT_EQ(ref.Get(), nullptr);
    // A reference made after the end is none as well, although the pointer it is given isn't null.
    EXPECT_EQ(Ref<Piece>(piece.get()), nullptr);
    EXPECT_FALSE(OwnerRef(*piece).Alive());
    piece.reset();
    // Places are used again, but handles never are.
    for (int i = 0; i < 10; i++) {
        Piece next;
        EXPECT_NE(Ref<Piece>(next), ref);
    }
    // Stale references still compare equal and hash alike, so a set or map keyed by them keeps
    // working.
    EXPECT_EQ(copy, ref);
    EXPECT_EQ(std::hash<Ref<Piece>>()(copy), std::hash<Ref<Piece>>()(ref));
    // Access through a stale reference throws a logic_error that names the target's type, and
    // doesn't touch the old memory.
    try {
        ref->value = 1;
        FAIL();
    } catch (const std::logic_error& failure) {
        EXPECT_NE(std::string(failure.what()).find("Piece"), std::string::npos) << failure.what();
    }
}

TEST(Refs, AnOwnerThatEndedUnseenStaysNone) {
    Special piece;
    // No reference was taken before this, so the end has to be remembered even for an owner nobody
    // had asked about.
    piece.EndLife();
    EXPECT_FALSE(Ref<Piece>(piece));
}

TEST(Refs, ACopyIsAnotherOwner) {
    Piece piece;
    Ref<Piece> ref = piece;
    // Neither construction nor assignment carries the identity over; references to the original
    // don't match the copy.
    Piece copy = piece;
    EXPECT_NE(Ref<Piece>(copy), ref);
    copy = piece;
    EXPECT_NE(Ref<Piece>(copy), ref);
}

TEST(Refs, AreMadeOnAnyThread) {
    std::vector<Piece> pieces(1000);
    std::vector<std::thread> threads;
    // Sized before the threads start, so the lists stay in place while each thread fills its own.
    std::vector<std::vector<Ref<Piece>>> refs(4);
    for (auto& own : refs)
        threads.emplace_back([&] {
            for (auto& piece : pieces) {
                own.emplace_back(piece);
                // Begins and ends the life of a temporary owner between the others, so the threads
                // take and give back places at the same time.
                Piece(piece).GetLife();
            }
        });
    for (auto& thread : threads) thread.join();
    for (auto& own : refs) EXPECT_EQ(own, refs[0]);
    EXPECT_EQ(std::unordered_set<Ref<Piece>>(refs[0].begin(), refs[0].end()).size(), pieces.size());
}

// Listeners that note their calls and may change the list meanwhile.
struct Listener : Owner {
    std::string& said;
    std::string name;
    std::function<void()> act;
    Listener(std::string& said, std::string name) : said(said), name(std::move(name)) {}
    void Hear(int number) {
        said += name + std::to_string(number) + " ";
        if (act) act();
    }
};

struct HandlersTest : testing::Test {
    // Declared before the listeners, which keep a reference to it.
    std::string said;
    std::unique_ptr<Handlers<int>> handlers = std::make_unique<Handlers<int>>();
    std::unique_ptr<Listener> a = std::make_unique<Listener>(said, "a"), b = std::make_unique<Listener>(said, "b"),
                              c = std::make_unique<Listener>(said, "c");
    std::string Invoke(int number) {
        handlers->Invoke(number);
        return std::exchange(said, {});
    }
};

TEST_F(HandlersTest, RefuseASecondRegistrationAndRemoveByIdentity) {
    // The list holds a twice, and the second registration is refused, so a is called once.
    for (auto* listener : {a.get(), b.get(), a.get()}) handlers->Register(listener, &Listener::Hear);
    Handler lambda = handlers->Register(
        *c, [this, text = std::string("a text of some length, kept with it")](int) { said += text.substr(0, 6); });
    EXPECT_EQ(Invoke(1), "a1 b1 a text");
    EXPECT_FALSE(handlers->Add(lambda));
    handlers->UnRegister(a.get(), &Listener::Hear);
    handlers->Remove(lambda);
    EXPECT_EQ(Invoke(2), "b2 ");
    // A listener that is destroyed without unregistering is skipped, and no longer counted after
    // the call.
    b.reset();
    EXPECT_EQ(Invoke(3), "");
    EXPECT_EQ(handlers->Count(), 0);
}

TEST_F(HandlersTest, AreWalkedAsTheyStood) {
    for (auto* listener : {a.get(), b.get()}) handlers->Register(listener, &Listener::Hear);
    // Taking b out during the call keeps it from being called, while the newly added c has to wait
    // for the next one.
    a->act = [&] {
        handlers->UnRegister(b.get(), &Listener::Hear);
        handlers->Register(c.get(), &Listener::Hear);
    };
    EXPECT_EQ(Invoke(1), "a1 ");
    EXPECT_EQ(Invoke(2), "a2 c2 ");
    a->act = [&] { c.reset(); };
    EXPECT_EQ(Invoke(3), "a3 ");
    handlers->Register(b.get(), &Listener::Hear);
    // The list is destroyed from inside its own call, so the walk must stop without reading it
    // again, and b isn't reached.
    a->act = [&] { handlers.reset(); };
    handlers->Invoke(4);
    EXPECT_EQ(said, "a4 ");
}

TEST_F(HandlersTest, AFailingOneLeavesTheOthers) {
    LogLines lines;
    for (auto* listener : {a.get(), b.get()}) handlers->Register(listener, &Listener::Hear);
    a->act = [] { throw std::runtime_error("oh"); };
    EXPECT_EQ(Invoke(1), "a1 b1 ");
    EXPECT_EQ(lines.Take(), std::vector<std::string>{"an event handler: oh"});
}
}
