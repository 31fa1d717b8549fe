/*
 * Checks how a registry finds, builds, replaces and drops templates, and how values pass through
 * them to bytes and streams. Small test types with hand-made type descriptions provide the base
 * types and interfaces that a lookup can fall back to. Templates that write a fixed word reveal
 * which one was chosen, while a builder for a self-referencing type exercises building and its
 * failures. The tests change registrations step by step, so the order of their statements matters.
 */
#include "gs/data/data.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "tests/gs/data/msgpack_support.h"
#include <sstream>

using namespace gs::data;
using namespace gs::data::msgpack;

namespace {
struct Animal {
    std::string name;
    // Of the same type as its owner, which makes the template depend on itself. Null ends the
    // chain.
    std::shared_ptr<Animal> friendOf;
};
using AnimalRef = std::shared_ptr<Animal>;
// The builder below accepts this type and then always throws.
struct Ghost {};
struct Named {};
struct Creature {};
struct Bird {};
}
// These specializations can't be inside the unnamed namespace, because C++ wants them in a
// namespace that encloses the original template. Each must also come before its first use, so
// Named and Creature precede Bird.
template <> inline constexpr Type gs::data::TypeOf<Named>{"tests.Named", ValueKind::Object, Type::Interface};
template <> inline constexpr Type gs::data::TypeOf<Creature>{"tests.Creature", ValueKind::Object, 0, &TypeOf<Value>};
inline constexpr const Type* BirdInterfaces[] = {&TypeOf<Named>};
// Has both a base type and an interface, so that a test can see which of them wins.
template <>
inline constexpr Type gs::data::TypeOf<Bird>{"tests.Bird", ValueKind::Object, 0, &TypeOf<Creature>, BirdInterfaces};
template <> inline constexpr Type gs::data::TypeOf<AnimalRef>{"tests.Animal"};
// The base type offers a fallback that a failed build must not use.
template <> inline constexpr Type gs::data::TypeOf<Ghost>{"tests.Ghost", ValueKind::Object, 0, &TypeOf<Creature>};

namespace {
// An animal is the list of its name and its friend. The friend's template is looked up while this one is made.
class AnimalTemplate : public AbstractTemplate<AnimalRef> {
public:
    explicit AnimalTemplate(std::shared_ptr<const Template> other) : _friend(std::move(other)) {}
    void Write(Packer& packer, const AnimalRef& animal, bool required) const override {
        if (!animal && required) throw MessagePackException("Attempted to write null");
        if (!animal) return packer.WriteNil();
        packer.WriteArrayBegin(2);
        packer.Write(animal->name);
        // A missing friend is allowed and becomes nil, even if the animal itself was required.
        _friend->WriteUntyped(packer, ToValue(animal->friendOf), false);
        packer.WriteArrayEnd();
    }
    AnimalRef Read(Unpacker& unpacker, const AnimalRef& to, bool required) const override {
        if (!required && unpacker.TryReadNil()) return nullptr;
        // A given animal is overwritten and returned, so the caller's pointer sees the new name.
        auto animal = to ? to : std::make_shared<Animal>();
        unpacker.ReadArrayBegin();
        animal->name = unpacker.ReadString();
        animal->friendOf = FromValue<AnimalRef>(_friend->ReadUntyped(unpacker, {}, true));
        unpacker.ReadArrayEnd();
        return animal;
    }
    // Takes only the name; the friend of a given target stays as it was.
    AnimalRef FromObject(const Value& from, const AnimalRef& to, bool) const override {
        auto animal = to ? to : std::make_shared<Animal>();
        animal->name = Data::Get<std::string>(from, "name");
        return animal;
    }

private:
    std::shared_ptr<const Template> _friend;
};

class AnimalBuilder : public TemplateBuilder {
public:
    // Keeps a reference to the registry that will own this builder, so the registry must stay
    // where it is while the builder lives.
    explicit AnimalBuilder(TemplateRegistry& registry) : _registry(registry) {}
    // Types are told apart by the address of their description, not by its name.
    bool MatchType(const Type& type) const override { return &type == &TypeOf<AnimalRef> || &type == &TypeOf<Ghost>; }
    std::shared_ptr<const Template> BuildTemplate(const Type& type) override {
        // While the animal's own template is being built this asks for that same type, and the
        // registry has to answer without starting the build again. It also comes before the throw,
        // so a failing build has already been through the registry.
        auto other = _registry.Lookup(TypeOf<AnimalRef>);
        if (&type == &TypeOf<Ghost> || fails) throw TemplateBuildException("No ghosts");
        return std::make_shared<AnimalTemplate>(other);
    }
    std::shared_ptr<const Template> BuildTemplate(const Type& type, const MemberList&) override {
        return BuildTemplate(type);
    }
    // Set by a test to make later builds of the animal fail too.
    bool fails = false;

private:
    TemplateRegistry& _registry;
};

// Writes anything as one word, to tell which template was found.
struct Word : AbstractTemplate<Value> {
    explicit Word(std::string word) : word(std::move(word)) {}
    // Ignores the value, so the word "child" gives A5 and its five letters whatever is written.
    void Write(Packer& packer, const Value&, bool) const override { packer.Write(word); }
    Value Read(Unpacker& unpacker, const Value&, bool) const override { return unpacker.ReadText(); }
    Value FromObject(const Value& from, const Value&, bool) const override { return from; }
    std::string word;
};

struct Animals {
    MessagePack messagePack;
    // Owned by the registry, hence valid only as long as messagePack is.
    AnimalBuilder* builder;
    Animals() {
        auto made = std::make_unique<AnimalBuilder>(messagePack.Registry());
        // The pointer must be taken before the move, which leaves made empty.
        builder = made.get();
        messagePack.Registry().AddBuilder(std::move(made));
    }
};

// The common end of the messages about a type without a template.
const std::string Missing = "Try to add [MessagePack] attribute to the definition, call MessagePack.register(Type), or "
                            "register a custom Template.";
}

TEST(MessagePack, WritesAndReadsOneValueByItsType) {
    MessagePack messagePack;
    auto tree = Data::Obj("b", 1, "a", Data::Arr(true, nullptr));
    std::string bytes = messagePack.Write(tree);
    // The entries are sorted by key.
    EXPECT_EQ(Hex(bytes), "82 A1 61 92 C3 C0 A1 62 01");
    EXPECT_EQ(Hex(messagePack.Write(nullptr)), "C0");

    std::stringstream stream;
    messagePack.Write(stream, tree);
    // Adds the single byte 07 behind the tree, written by an explicitly given template.
    messagePack.Write(stream, 7, JSONValueTemplate::Instance());
    EXPECT_EQ(stream.str(), bytes + '\7');
    // Each read takes one value and leaves what follows.
    EXPECT_EQ(messagePack.ReadAs<Dictionary>(stream).Count(), 2u);
    EXPECT_EQ(messagePack.Read(stream, JSONValueTemplate::Instance()).Signed(), 7);

    auto target = Data::Obj("old", 1);
    // The target is filled in place.
    EXPECT_EQ(messagePack.ReadAs(bytes, target), target);
    EXPECT_FALSE(target.Has("old"));
    EXPECT_FALSE(messagePack.ReadAs<Dictionary>("\xC0"));
    EXPECT_THROW(messagePack.ReadAs<Dictionary>("\x90"), MessagePackException);
    // Two values in a row, a nil and a map of one pair. The first read takes the nil and the
    // second goes on from there.
    auto unpacker = messagePack.CreateBufferUnpacker("\xC0\x81\xA1k\x01");
    EXPECT_FALSE(unpacker.Read(*messagePack.Lookup<Dictionary>()));
    EXPECT_EQ(unpacker.Read(*messagePack.Lookup<Dictionary>(), target), target);
    EXPECT_EQ(Outcome([&] { messagePack.Write(Decimal{7}); }),
              "MessagePackException: Cannot find template for type: decimal. " + Missing);
}

TEST(MessagePack, ChildrenFindWhatTheirParentsHold) {
    MessagePack parent;
    // Made before the parent registers anything, so the checks below show that the child asks its
    // parent at each lookup and holds no copy.
    MessagePack child = parent.Child();
    parent.Registry().Register(TypeOf<int>, std::make_shared<Word>("parent"));
    EXPECT_EQ(child.Write(1), "\xA6parent");
    // Nothing is registered in the child itself, and the parent's template is out of its reach.
    EXPECT_FALSE(child.Registry().Unregister(TypeOf<int>));
    child.Registry().Register(TypeOf<int>, std::make_shared<Word>("child"));
    // The literal is in two parts because the c of "child" would otherwise count as a digit of the
    // hex escape.
    EXPECT_EQ(child.Write(1), "\xA5"
                              "child");
    EXPECT_EQ(parent.Write(1), "\xA6parent");
    // A second template for a type is refused and the first one stays in use.
    EXPECT_THROW(child.Registry().Register(TypeOf<int>, std::make_shared<Word>("again")), gs::DuplicateKeyError);
    EXPECT_EQ(child.Write(1), "\xA5"
                              "child");
    EXPECT_THROW(child.Registry().Register(TypeOf<int>, std::shared_ptr<Template>()), gs::ArgumentNullError);
    EXPECT_THROW(child.Registry().Register(TypeOf<int>, static_cast<MemberList*>(nullptr)), gs::ArgumentNullError);

    // Without a type this drops all that the child has registered itself, so the parent's word
    // shows through again.
    child.Registry().Unregister();
    EXPECT_EQ(child.Write(1), "\xA6parent");
    // This template comes from the root.
    EXPECT_TRUE(child.Lookup<Dictionary>());
    // There is a template, but it is for any value.
    EXPECT_FALSE(child.Lookup<int>());
}

TEST(MessagePack, FallsBackToBaseTypesThenInterfaces) {
    MessagePack messagePack;
    auto& registry = messagePack.Registry();
    EXPECT_EQ(Outcome([&] { messagePack.Write(Value::Hold(Bird())); }),
              "MessagePackException: Cannot find template for type: tests.Bird. " + Missing);
    // A template of the root type serves no other type.
    registry.Register(TypeOf<Value>, std::make_shared<Word>("any"));
    // Creature has no template yet, so the search passes it and ends at the interface, not at the
    // root's "any".
    registry.Register(TypeOf<Named>, std::make_shared<Word>("named"));
    EXPECT_EQ(messagePack.Write(Value::Hold(Bird())), "\xA5named");
    // From then on the template is registered for the type itself.
    EXPECT_TRUE(registry.Unregister(TypeOf<Bird>));
    // Now base type and interface both have a template, and the base type wins. Had Bird not been
    // unregistered above, it would still be written as "named".
    registry.Register(TypeOf<Creature>, std::make_shared<Word>("creature"));
    EXPECT_EQ(messagePack.Write(Value::Hold(Bird())), "\xA8"
                                                      "creature");
}

TEST(MessagePack, BuildsTypesThatContainThemselves) {
    Animals animals;
    auto fox = std::make_shared<Animal>(Animal{"fox", std::make_shared<Animal>(Animal{"owl", nullptr})});
    std::string bytes = animals.messagePack.Write(Value::Hold(fox));
    // 92 starts a list of two, the name and the friend. The owl is nested as a list of its own and
    // ends with C0 for its missing friend.
    EXPECT_EQ(Hex(bytes), "92 A3 66 6F 78 92 A3 6F 77 6C C0");
    auto read = animals.messagePack.ReadAs<AnimalRef>(bytes);
    EXPECT_EQ(read->friendOf->name, "owl");
    EXPECT_EQ(read->friendOf->friendOf, nullptr);
    // The fox is passed as the target, so it is the fox itself that gets the new name.
    EXPECT_EQ(animals.messagePack.FromObjectAs<AnimalRef>(Data::Obj("name", "elk"), fox)->name, "elk");
    EXPECT_EQ(fox->name, "elk");

    auto first = animals.messagePack.Lookup<AnimalRef>();
    EXPECT_TRUE(first);
    // This builds the template anew.
    animals.messagePack.Registry().Register(TypeOf<AnimalRef>);
    EXPECT_NE(animals.messagePack.Lookup<AnimalRef>(), first);
    // No builder takes this type.
    animals.messagePack.Registry().Register(TypeOf<Decimal>);
    EXPECT_THROW(animals.messagePack.Lookup<Decimal>(), MessagePackException);
}

TEST(MessagePack, AFailedBuildLeavesWhatWasThere) {
    Animals animals;
    auto& registry = animals.messagePack.Registry();
    // The base type's template is no way out, because a builder that takes the type comes first.
    registry.Register(TypeOf<Creature>, std::make_shared<Word>("creature"));
    // The second round shows that the first failure left no half-built template behind to be
    // found.
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(Outcome([&] { registry.Lookup(TypeOf<Ghost>); }), "TemplateBuildException: No ghosts");
    EXPECT_FALSE(registry.CacheGet(TypeOf<Ghost>));

    auto before = registry.Lookup(TypeOf<AnimalRef>);
    // Registering by type alone builds at once. That build throws, and the template found before
    // must remain.
    animals.builder->fails = true;
    EXPECT_THROW(registry.Register(TypeOf<AnimalRef>), TemplateBuildException);
    EXPECT_EQ(registry.Lookup(TypeOf<AnimalRef>), before);

    // Can be made before there is a template. Using it doesn't start a build, or the error would
    // be the builder's "No ghosts".
    TemplateReference reference(registry, TypeOf<Ghost>);
    MessagePackBufferPacker packer;
    EXPECT_EQ(Outcome([&] { reference.WriteUntyped(packer, {}, false); }),
              "MessagePackException: Actual template have not been created");
    // The existing reference picks up a template that is registered later.
    registry.Register(TypeOf<Ghost>, std::make_shared<Word>("ghost"));
    reference.WriteUntyped(packer, {}, false);
    registry.Unregister();
    // The reference keeps the template that it has found.
    reference.WriteUntyped(packer, {}, false);
    EXPECT_EQ(packer.ToByteArray(), "\xA5ghost\xA5ghost");
}

TEST(MessagePack, AnyTemplateGoesByTheValue) {
    MessagePack messagePack;
    AnyTemplate any(messagePack.Registry());
    EXPECT_EQ(Hex(messagePack.Write(Data::Arr(1), any)), "91 01");
    EXPECT_EQ(Hex(messagePack.Write(nullptr, any)), "C0");
    // Reading needs a target to tell which type is meant; here the empty list does. Nil can be
    // read without one.
    EXPECT_EQ(messagePack.Read("\x91\x01", any, Data::Arr()).AsList().Count(), 1u);
    EXPECT_TRUE(messagePack.Read("\xC0", any).IsNull());
    EXPECT_EQ(Outcome([&] { messagePack.Read("\x91\x01", any); }),
              "MessagePackException: convert into unknown type is invalid");
    MessagePackBufferPacker packer;
    // Nil is refused in both directions once a value is required.
    EXPECT_EQ(Outcome([&] { any.Write(packer, {}, true); }), "MessagePackException: Attempted to write null");
    Unpacker unpacker("\xC0");
    EXPECT_EQ(Outcome([&] { any.Read(unpacker, Data::Arr(), true); }), "MessagePackException: Unexpected nil value");
}
