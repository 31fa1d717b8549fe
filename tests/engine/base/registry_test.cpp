/*
 * Checks the registry that makes objects by type name and reaches their fields and operations by
 * name. Register objects at namespace scope enter the types; Describe on a component then lists
 * what can be reached. The main test class has two bases and its component isn't the first, so
 * each path from a Component pointer to a field, a method or another base has to adjust the
 * address. The remaining tests cover double registration, the conversion of arguments and
 * references limited to one interface.
 */
#include "engine/base/registry.h"
#include "engine/scene/component.h"
#include "tests/engine/base/log_lines.h"

using namespace engine;

namespace {

// Has nothing to do with Component and is never registered, yet types can be made as it and
// references can point to it.
struct Interface {
    virtual ~Interface() = default;
    virtual void Poke() = 0;
    int Seen = 0;
};

// A base class without a default constructor of its own use, an interface beside it, and overrides on both levels.
class MenuBase : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Title, Level);
        fields("Close", &MenuBase::Close);
        fields("Refresh", &MenuBase::Refresh);
    }
    // Does nothing; that it is overridden at all is what sets the late update hook for this class
    // and those derived from it.
    void OnLateUpdate() override {}
    void Close() { Calls += "close "; }
    virtual void Refresh() { Calls += "base "; }
    std::string Title = "menu", Calls;
    int Level = 3;
};

// Interface comes first, so the Component part lies further into the object. Swapping the bases
// would take the point out of the address checks below.
class Shop : public Interface, public MenuBase {
public:
    void Describe(Fields& fields) override {
        // The base has to be called, or its fields and operations are missing from this type.
        MenuBase::Describe(fields);
        // Takes over the name of the base's int field with a float; a lookup by name then finds
        // this one.
        fields("Level", _level);
        fields("Poke", &Shop::Poke);
        // Names a method through the interface, so a call has to go from the component to the
        // other base and from there to the override.
        fields("Seen", &Interface::Poke);
        // The methods from here on are private, but Describe is a member and may take their
        // addresses, so they can be called by name.
        fields("SetOpen", &Shop::SetOpen);
        fields("SetCount", &Shop::SetCount);
        fields("SetSmall", &Shop::SetSmall);
        fields("SetShare", &Shop::SetShare);
        fields("Say", &Shop::Say);
        fields("SayCopy", &Shop::SayCopy);
        fields("Point", &Shop::Point);
    }
    void Poke() override { Seen++; }
    void Refresh() override { Calls += "shop "; }
    float Price() const { return _level; }

private:
    // Private, and still found as an update hook. It isn't listed in Describe, so it can't be
    // called by name.
    void OnUpdate() override {}
    void SetOpen(bool open) { Calls += open ? "open " : "shut "; }

    // What it returns is so big that it is handed back through memory.
    std::string SetCount(int count) {
        Calls += "count" + std::to_string(count) + " ";
        return Calls + Calls;
    }
    void SetSmall(std::uint8_t small) { Calls += "small" + std::to_string(small) + " "; }
    double SetShare(double share) const {
        // The method is const to show that such ones can be registered too; the cast is there only
        // to note the call.
        const_cast<Shop*>(this)->Calls += "share" + std::to_string(int(share * 100)) + " ";
        return share;
    }
    void Say(const std::string& text) { Calls += text + " "; }
    void SayCopy(std::string text) { Calls += text + " "; }
    void Point(Ref<SceneObject> object) { Calls += object ? "object " : "none "; }
    float _level = 7.5f;
};

// Can be registered but not made, as it has a pure virtual method. Plain can't be made either,
// because its constructor needs an int.
class Abstract : public MenuBase {
    virtual void Missing() = 0;
};
struct Plain {
    explicit Plain(int) {}
};

const Register<MenuBase> menuBase("MenuBase");
const Register<Shop> shop("Shop", -5);
const Register<Abstract> abstract("Abstract");
const Register<Plain> plain("Plain");
}

TEST(Registry, FindsTypesByNameAndByClass) {
    LogLines log;
    const Type* type = Type::Find("Shop");
    ASSERT_TRUE(type);
    EXPECT_EQ(Type::Of<Shop>(), type);
    EXPECT_EQ(Type::Find("shop"), nullptr);
    EXPECT_EQ(Type::Of<Interface>(), nullptr);
    EXPECT_TRUE(type->IsComponent());
    EXPECT_EQ(type->Priority(), -5);
    // OnUpdate is overridden in Shop itself and OnLateUpdate in MenuBase.
    EXPECT_EQ(type->Hooks(), Type::Updates | Type::LateUpdates) << "its own and the inherited one";
    EXPECT_EQ(Type::Find("MenuBase")->Hooks(), Type::LateUpdates);

    // Gives a pointer to the Component part, which is not the address where the object begins.
    std::unique_ptr<Component> made(type->MakeAs<Component>());
    Component& shop = *made;
    EXPECT_EQ(ClassName(typeid(shop)), "Shop");
    EXPECT_EQ(ClassName(typeid(Interface)), "") << "no compiler-made name";
    std::unique_ptr<Interface> other(type->MakeAs<Interface>());
    EXPECT_TRUE(dynamic_cast<Shop*>(other.get()));
    // Shop isn't an Abstract, so nothing is made and null is returned.
    EXPECT_EQ(type->MakeAs<Abstract>(), nullptr);
    EXPECT_TRUE(type->Is(typeid(Interface)) && type->Is(typeid(Owner)) && type->Is(typeid(Shop)));
    EXPECT_FALSE(type->Is(typeid(Abstract)) || type->Is(typeid(int)));
    EXPECT_EQ(Type::Find("Abstract")->Make(), nullptr);
    EXPECT_EQ(Type::Find("Plain")->Make(), nullptr);
    EXPECT_TRUE(Type::Find("Plain")->AllFields().empty());
    // Asking for what can't be made returns null without a complaint in the log.
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(Registry, ReportsWhatIsRegisteredTwice) {
    struct One {};
    struct Two {};
    LogLines log;
    // The registrations below are local statics and happen when control reaches them, so the name
    // is unknown up to here.
    EXPECT_EQ(Type::Find("Late"), nullptr);
    static const Register<One> one("Late");
    static const Register<Two> two("Late");
    // Here the type is the one already known, not the name, and that gets its own message.
    static const Register<One> again("Other");
    EXPECT_EQ(Type::Find("Late"), Type::Of<One>()) << "the first one keeps the name";
    EXPECT_EQ(log.Take(),
              (std::vector<std::string>{"two types are registered as Late", "the type Other is registered twice"}));
}

TEST(Registry, FieldsLieWhereTheyAreInEveryBase) {
    const Type* type = Type::Find("Shop");
    Shop shop;
    Component* component = &shop;
    const MenuBase* menu = &shop;
    // A static cast keeps the address of the Component part, while dynamic_cast to void* gives the
    // start of the whole object.
    ASSERT_NE(static_cast<void*>(component), dynamic_cast<void*>(component))
        << "the component isn't the start of the object";
    auto* title = type->FindField("Title");
    // The field is found from any of three addresses: the component, the const base and the start
    // of the object.
    EXPECT_EQ(title->In(component), &shop.Title);
    EXPECT_EQ(title->In(menu), &shop.Title);
    EXPECT_EQ(title->In(dynamic_cast<void*>(component)), &shop.Title);
    EXPECT_EQ(*static_cast<float*>(type->FindField("Level")->In(component)), 7.5f)
        << "the derived class's field of that name";
    // Title and Level: the two fields named Level count as one.
    EXPECT_EQ(type->AllFields().size(), 2u);
    EXPECT_EQ(type->FindField("Titl"), nullptr);
    EXPECT_EQ(type->FindField(""), nullptr);
}

// An empty text in the table means that the argument didn't fit and the method wasn't called.
// Whole floats pass as int, so 5.f works, but 5.5f would lose its fraction and 3e9f is beyond
// 2147483647. An int doesn't pass as a bool, nor a text as a number.
TEST(Registry, CallsOperationsByNameWithWhatTheyTake) {
    const Type* type = Type::Find("Shop");
    Shop shop;
    Component& component = shop;
    Ref<SceneObject> none;
    const struct {
        const char* operation;
        Argument argument;
        const char* called;
    } cases[] = {
        {"Close", {}, "close "},
        // The event brings a value that nobody asked for.
        {"Close", true, "close "},
        {"Refresh", {}, "shop "},
        {"SetOpen", true, "open "},
        {"SetOpen", 1, ""},
        {"SetOpen", {}, ""},
        {"SetCount", 5, "count5 "},
        {"SetCount", 5.f, "count5 "},
        {"SetCount", 5.5f, ""},
        {"SetCount", 3e9f, ""},
        {"SetCount", "5", ""},
        {"SetSmall", 255, "small255 "},
        {"SetSmall", 256, ""},
        {"SetSmall", -1, ""},
        {"SetShare", 0.25f, "share25 "},
        {"SetShare", 2, "share200 "},
        {"Say", "hello", "hello "},
        {"SayCopy", "hello", "hello "},
        {"Say", 5, ""},
        {"Point", none, "none "},
        {"Point", "path", ""},
    };
    for (auto& c : cases) {
        // Emptied for each case, since the methods add to it.
        shop.Calls.clear();
        type->FindOperation(c.operation)->Call(component, c.argument);
        EXPECT_EQ(shop.Calls, c.called) << c.operation;
    }
    type->FindOperation("Poke")->Call(component);
    type->FindOperation("Seen")->Call(component);
    // Once by Shop::Poke and once by Interface::Poke, both ending in the same override.
    EXPECT_EQ(shop.Seen, 2) << "through the interface too";
    EXPECT_EQ(type->FindOperation("OnUpdate"), nullptr);
}

TEST(Registry, ReferencesTakeOnlyWhatTheyCanHold) {
    Shop shop;
    MenuBase menu;
    // Refer takes an address without its type, so targets are passed as Component pointers. A
    // plain &shop would point to the Interface part.
    Component* asShop = &shop;
    Component* asMenu = &menu;
    Ref<Interface> reference;
    auto& kind = KindOf<Ref<Interface>>::kind;
    EXPECT_TRUE(kind.Refer(&reference, asShop));
    EXPECT_EQ(reference.Get(), &shop);
    // MenuBase doesn't implement Interface, so it is refused and the reference keeps its earlier
    // target.
    EXPECT_FALSE(kind.Refer(&reference, asMenu));
    EXPECT_EQ(kind.Target(&reference), asShop) << "as it was";
    EXPECT_TRUE(kind.Refer(&reference, nullptr));
    EXPECT_EQ(kind.Target(&reference), nullptr);
    {
        Shop gone;
        // The target ends with this block, and the reference then reads as none without being
        // cleared.
        kind.Refer(&reference, static_cast<Component*>(&gone));
    }
    EXPECT_EQ(kind.Target(&reference), nullptr);
}
