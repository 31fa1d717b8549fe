/*
 * Checks how a factory turns configuration entries into objects of classes that are registered by
 * name, and how class names are completed and searched. The small classes each stand for one case:
 * two that can be made, one whose constructor throws and one that lacks the interface. Entries are
 * checked as soon as the factory is built or gets them, so most errors show before anything is
 * instantiated.
 */
#include "gs/core/environment/default_environment.h"
#include "gs/data/data.h"
#include "gs/state/class_factory.h"
#include "tests/gs/core/errors.h"

using namespace gs;
using data::Data;

namespace {

class Spell {
public:
    virtual ~Spell() = default;
    virtual int Power() { return 1; }
};
class Spark : public Spell {};
// Spell is the second base here, so its part generally lies at another address than the object.
// The factory has to convert the pointer properly for Power() to answer 9.
class Storm : public engine::Owner, public Spell {
public:
    int Power() override { return 9; }
};
class Fizzle : public Spell {
public:
    Fizzle() { throw IOError("wet"); }
};
class Spoon {};
const di::Register<Spell> spell("test.Spell");
const engine::Register<Spark> spark("test.Spark");
const engine::Register<Storm> storm("test.Storm");
const engine::Register<Fizzle> fizzle("test.Fizzle");
const engine::Register<Spoon> spoon("test.Spoon");
}
// Has to stand in a namespace that encloses gs::data, so the unnamed one is closed for it. The
// name equals the registered one, which lets an entry name the class by its type object.
template <> inline constexpr data::Type gs::data::TypeOf<Storm>{"test.Storm"};

namespace {

class ClassFactoryTest : public testing::Test {
protected:
    // Puts the entry under "spells", where a factory for "spell" looks, and answers the message of
    // the error or which kind of entry was accepted. It hides the global ErrorOf, which therefore
    // needs "::" inside this fixture.
    std::string ErrorOf(const data::Value& entry, bool mustHaveImplementations = false) {
        environment::DefaultEnvironment env;
        env.Init(Data::Obj("spells", Data::Obj("first", entry)));
        try {
            state::ClassFactory<Spell> factory("spell", env, mustHaveImplementations);
            return factory.CanInstantiate("first") ? "made" : "without class";
        } catch (const APIError& error) {
            return error.Message();
        }
    }
};

TEST_F(ClassFactoryTest, ChecksEachEntryWhenItIsAdded) {
    EXPECT_EQ(ErrorOf(Data::Obj("class", "test.Spark")), "made");
    EXPECT_EQ(ErrorOf(Data::Obj("cost", 3)), "without class");
    EXPECT_EQ(ErrorOf(Data::Obj("cost", 3), true), "Spec for 'first' missing class attribute");
    EXPECT_EQ(ErrorOf(Data::Obj("class", "test.Spoon")), "Class test.Spoon must implement interface test.Spell");
    EXPECT_EQ(ErrorOf(Data::Obj("class", "test.Fizzle")), "Unable to instantiate SyncOp test.Fizzle");
    // The interface itself is registered, too, but not as something that can be made.
    EXPECT_EQ(ErrorOf(Data::Obj("class", "test.Spell")), "Unable to instantiate SyncOp test.Spell");
    EXPECT_EQ(ErrorOf(5), "Invalid spec for spell named 'first'");
    EXPECT_EQ(ErrorOf(Data::Obj("class", "test.Nowhere")),
              "Unable to locate type test.Nowhere in assembly path GS-adapter **/** GS-Plugins **/** "
              "GS-json **/** GS **/** Game **/** Game-Plugins **/** GS, Version=2.0");
}

TEST_F(ClassFactoryTest, MakesWhatTheNewestEntryNames) {
    environment::DefaultEnvironment env;
    // The leading dot takes the package in front, so ".Spark" becomes "test.Spark".
    env.Init(Data::Obj("package", "test", "spells", Data::Obj("first", Data::Obj("class", ".Spark", "cost", 3))));
    state::ClassFactory<Spell> factory("spell", env, false);
    EXPECT_EQ(factory.Instantiate("first")->Power(), 1);
    EXPECT_EQ(Data::Get<int>(factory.EntryFor("first"), "cost"), 3);
    // Replaces the entry of the same name, and gives the class as a type object instead of a
    // string.
    factory.AddFactory("first", Data::Obj("class", data::Value::Hold<const data::Type*>(&data::TypeOf<Storm>)));
    EXPECT_EQ(factory.Instantiate("first")->Power(), 9) << "its second base class";
    EXPECT_FALSE(factory.EntryFor("second"));
    EXPECT_EQ(::ErrorOf([&] { factory.Instantiate("second"); }), "spell named 'second' not found");
}

TEST(TypeResolver, QualifiesNamesThatBeginWithADot) {
    struct Case {
        const char* package;
        const char* name;
        const char* qualified;
    } cases[] = {{"gs", ".file.Disk", "gs.file.Disk"},
                 {"gs", "Disk", "Disk"},
                 {"gs", "gs.file.Disk", "gs.file.Disk"},
                 {"", ".file.Disk", ".file.Disk"}};
    for (auto& [package, name, qualified] : cases)
        EXPECT_EQ(state::TypeResolver({}, package).QualifyClassName(name), qualified);

    state::TypeResolver resolver({"Extra", "GS-json", "Extra"}, "");
    EXPECT_EQ(resolver.AssemblyPaths().front(), "Extra");
    EXPECT_EQ(std::ranges::count(resolver.AssemblyPaths(), "GS-json"), 1);
    resolver.AddAssembly("Extra");
    EXPECT_EQ(resolver.AssemblyPaths().back(), "Extra") << "a name that comes again moves to the end";
    // Seven default names, as the error message above lists them, and "Extra". Names given twice,
    // or given though they are defaults, count once.
    EXPECT_EQ(resolver.AssemblyPaths().size(), 8u);
}
}
