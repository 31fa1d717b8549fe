/*
 * Checks how an instance of the SDK keeps its names, paths and debug flags apart from those of
 * others. DefaultEnvironment takes its identifier from the startup info given to Init and works it
 * into what it qualifies. DefaultDebug reports changes of flags through OnChange, and one made
 * from an environment begins with a copy of the flags found there.
 */
#include "gs/core/debug/default_debug.h"
#include "gs/core/environment/default_environment.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "tests/engine/platform/folders.h"

using namespace gs;
using data::Data;
using data::Value;
using debug::DefaultDebug;
using environment::DefaultEnvironment;

namespace {

class Environment : public FolderTest {};

TEST_F(Environment, KeepsTheNamesOfInstancesApart) {
    DefaultEnvironment alone, second;
    EXPECT_THROW(alone.StartupInfo(), APIError);
    // A null identifier means an instance without a name, whose names and paths stay unchanged.
    alone.Init(Data::Obj("identifier", nullptr));
    EXPECT_THROW(alone.Init(Data::Obj()), APIError) << "once is enough";
    second.Init(Data::Obj("identifier", "b"));

    EXPECT_EQ(alone.Qualify("timers"), "timers");
    EXPECT_EQ(second.Qualify("timers"), "timers-b");
    // An empty name stays empty instead of becoming "-b".
    EXPECT_EQ(second.Qualify(""), "");
    EXPECT_EQ(alone.QualifyMessage("hi"), "hi");
    EXPECT_EQ(second.QualifyMessage("hi"), "****** b ******: hi");

    std::string kept = engine::Files->Persistent();
    EXPECT_EQ(alone.QualifyPath(kept), kept);
    // The slash at the end isn't doubled, and the folder is made on the way.
    EXPECT_EQ(second.QualifyPath(kept + "/"), kept + "/b");
    EXPECT_TRUE(engine::Files->IsFolder(kept + "/b"));
}

TEST(Debug, TellsOfEveryChange) {
    DefaultDebug flags;
    int changes = 0;
    flags.OnChange.Register(engine::Nobody, [&] { ++changes; });
    // Sets the flag. Answers the old value as text and whether that was a change.
    auto set = [&](const Value& value) {
        int before = changes;
        Value old = flags.SetDebug("gsLogging", value);
        // Null prints as nothing, so " 1" means that no value was there before and one change was
        // told.
        return data::Format("{0} {1}", old, changes - before);
    };
    // Kept in a variable, because dictionaries are compared by identity: only this very object
    // counts as unchanged.
    Value levels = Data::Obj("gs", 0);
    EXPECT_EQ(set(true), " 1");
    EXPECT_EQ(set(true), "True 0");
    EXPECT_EQ(set(levels), "True 1");
    EXPECT_EQ(set(levels), "Dictionary 0");
    EXPECT_EQ(set(Data::Obj("gs", 0)), "Dictionary 1") << "another one, though it holds the same";
    EXPECT_EQ(set(nullptr), "Dictionary 1");
    EXPECT_EQ(set(nullptr), " 1") << "also when there was nothing to take away";
    EXPECT_TRUE(flags.GetDebug("gsLogging").IsNull());

    // This flag gives the object itself. Setting it neither replaces it nor tells of a change, so
    // the count stays at the five from above.
    EXPECT_EQ(*flags.GetDebug(DefaultDebug::SELF).Held<debug::Debug*>(), &flags);
    EXPECT_EQ(*flags.SetDebug(DefaultDebug::SELF, 5).Held<debug::Debug*>(), &flags);
    EXPECT_EQ(changes, 5);
}

TEST(Debug, AnInstanceStartsWithACopyOfTheProcessesFlags) {
    DefaultDebug process;
    process.SetDebug("gsLogging", Data::Obj("gs", 0));
    DefaultEnvironment env;
    env.Init(Data::Obj("debug", Value::Hold<debug::Debug*>(&process)));
    DefaultDebug own(env);
    process.SetDebug("gsNVMReset", true);
    // Changes the inner dictionary in place; the 0 below shows that the copy goes deeper than the
    // top level.
    Data::Set(process.GetDebug("gsLogging"), "gs", 3);
    EXPECT_EQ(Data::Get<int>(own.GetDebug("gsLogging"), "gs"), 0);
    EXPECT_TRUE(own.GetDebug("gsNVMReset").IsNull());
}
}
