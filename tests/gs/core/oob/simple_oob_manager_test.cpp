/*
 * Drives the manager that lets registered sources add parts to one request and then hear their
 * parts of the answer. Parts travel under the key "_", each below the key its source was
 * registered with. The first test follows a plain exchange with its refusals and failures. The
 * second replaces sources, or ends the manager itself, from hooks that run inside the manager's
 * own calls.
 */
#include "gs/core/oob/simple_oob_manager.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "tests/gs/core/errors.h"

using namespace gs;
using data::Data;
using data::JSON;

namespace {

// The failure check comes after the hook in a request but before it in an answer. A failing source
// therefore still notes what it heard, but doesn't reach onAnswer.
struct Source : oob::OOBSource {
    explicit Source(data::Value part) : part(std::move(part)) {}
    data::Value oobBuildRequest() override {
        if (onRequest) onRequest();
        if (fails) throw IOError("no part");
        return part;
    }
    void oobProcessResponse(const data::Value& answer) override {
        heard += JSON::Stringify(answer);
        if (fails) throw IOError("not understood");
        if (onAnswer) onAnswer();
    }
    data::Value part;
    bool fails = false;
    std::string heard;
    std::function<void()> onAnswer, onRequest;
};

TEST(SimpleOOBManager, GivesEachParticipantItsPart) {
    oob::SimpleOOBManager manager;
    // A null part and a part that throws are both left out of the request, so of the first three
    // only events shows up in it.
    Source clock(nullptr), events(Data::Obj("a", 1)), broken(1), late(5);
    broken.fails = true;
    manager.Register("ts", clock);
    manager.Register("b", broken);
    manager.Register("e", events);
    EXPECT_EQ(ErrorOf([&] { manager.Register("e", clock); }), "key e is already registered");

    data::Dictionary request = Data::Obj("n", "dsu");
    manager.processRequest(request);
    // The request must hold its own copy of the part: the source now says 2, but the posted
    // request still says 1.
    events.part.AsDictionary().Set("a", 2);
    EXPECT_EQ(JSON::Stringify(request), R"({"n":"dsu","_":{"e":{"a":1}}})") << "as it was when it was posted";
    EXPECT_EQ(ErrorOf([&] { manager.processRequest(request); }), "request already contains OOB key: _");

    // This source registers more of them while it is answered.
    clock.onAnswer = [&] {
        for (std::string key : {"1", "2", "3", "4", "5"}) manager.Register(key, late);
    };
    // "x" has no source and "e" gets null, so neither is heard. The source "b" notes its 1 before
    // it throws, which must not spoil the answer for others.
    manager.processResponse(Data::Obj("_", Data::Obj("ts", Data::Obj("ts", 7), "b", 1, "e", nullptr, "x", 2)));
    for (auto& answer : {Data::Obj(), Data::Obj("_", nullptr), Data::Obj("_", "text")}) manager.processResponse(answer);
    EXPECT_EQ(clock.heard + broken.heard + events.heard, R"({"ts":7}1)");

    // Unregistering an unknown key throws, so this also proves that all five keys registered
    // during the answer were taken.
    for (const char* key : {"e", "1", "2", "3", "4", "5"}) manager.Unregister(key);
    EXPECT_EQ(ErrorOf([&] { manager.Unregister("e"); }), "key e is not registered");
    request = Data::Obj();
    manager.processRequest(request);
    EXPECT_EQ(JSON::Stringify(request), "{}") << "nobody has a part";
}

TEST(SimpleOOBManager, EachCallMayEndOthersAndTheManager) {
    auto manager = std::make_unique<oob::SimpleOOBManager>();
    auto next = std::make_unique<Source>(1);
    Source first(nullptr), last(3);
    manager->Register("a", first);
    manager->Register("b", *next);
    manager->Register("c", last);
    first.onRequest = [&] {
        // The source whose turn comes next is destroyed and replaced while the request is being
        // built. The manager has to look it up afresh: the result holds 2 from the new source.
        manager->Unregister("b");
        next = std::make_unique<Source>(2);
        manager->Register("b", *next);
    };
    data::Dictionary request = Data::Obj();
    manager->processRequest(request);
    EXPECT_EQ(JSON::Stringify(request), R"({"_":{"b":2,"c":3}})");
    // The manager is destroyed inside its own call, so after a source returns it may not touch its
    // members before it knows that it still exists.
    first.onRequest = [&] { manager.reset(); };
    manager->processRequest(Data::Obj());
    first.onRequest = nullptr;

    manager = std::make_unique<oob::SimpleOOBManager>();
    manager->Register("a", first);
    manager->Register("b", *next);
    manager->Register("c", last);
    // Here "b" is gone before its turn, and "c" must still hear its 3.
    first.onAnswer = [&] {
        manager->Unregister("b");
        next.reset();
    };
    auto answer = Data::Obj("_", Data::Obj("a", 1, "b", 2, "c", 3));
    manager->processResponse(answer);
    EXPECT_EQ(last.heard, "3");
    first.onAnswer = [&] {
        manager.reset();
        throw IOError("the SDK has ended");
    };
    // The hook ends the manager and then throws, so handling the failure mustn't need the manager
    // either. Nothing more reaches "c", whose notes stay at "3".
    manager->processResponse(answer);
    EXPECT_EQ(last.heard, "3");
}
}
