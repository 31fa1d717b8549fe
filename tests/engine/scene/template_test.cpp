/*
 * Checks how templates are read from text, instantiated, copied, written back and put inside each
 * other. Panel and Knob are small components whose fields hold texts, numbers, curves, records,
 * references and resources, and ShopText is a tree that uses them. CheckShop knows what that tree
 * must look like, so a fresh instance, a copy and a tree read back from written text are all
 * measured alike. Many tests end with a look at the log, because a mistake in a template is
 * reported there while the rest is still built.
 */
#include "engine/scene/template.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {

// The jump to 5 makes a value differ from its place in the list, so a mix-up of the two would
// show.
ENGINE_ENUM(Mood, Calm, Wild = 5)

class Knob;

struct Prize {
    std::string name;
    int count = 1;
    Mood mood = Mood::Calm;
    std::shared_ptr<Text> note;
    Ref<Knob> knob;
    void Describe(Fields& fields) { ENGINE_FIELDS(name, count, mood, note, knob); }
};

// Being a Probe, it reports its hooks to the journal, and its Describe has to call the one of
// Probe to keep the fields from there.
class Panel : public Probe {
public:
    void Describe(Fields& fields) override {
        Probe::Describe(fields);
        ENGINE_FIELDS(Title, Size, Fade, Prizes, Knobs, Icon, Opens);
        // Operations that a Binding calls by name. Choose takes a text, so a binding that gives it
        // a number is reported when the template is read.
        fields("Pressed", &Panel::Pressed);
        fields("Choose", &Panel::Choose);
    }
    void Pressed() { Presses++; }
    void Choose(std::string what) { Chosen = what; }

    std::string Title = "Panel";
    Vector2 Size{100, 50};
    Curve Fade;
    std::vector<Prize> Prizes;
    std::vector<Ref<Knob>> Knobs;
    Ref<SceneObject> Icon;
    // A shared pointer, so a panel keeps alive the template it opens; two templates that open each
    // other form a circle this way.
    std::shared_ptr<Template> Opens;

    // These belong to this run and are no fields.
    int Presses = 0;
    std::string Chosen;
};

class Knob : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Strength, Home, Click); }
    float Strength = 1;
    Ref<Panel> Home;
    // Can be written as a list of targets and operations, or as the name of an operation alone,
    // which then means the root of the template it is written in.
    std::vector<Binding> Click;
};

const Register<Panel> panel("Panel");
const Register<Knob> knob("Knob");

// The text also has a comment and commas after last items, which strict JSON forbids. Knobs names
// objects that are written further down, so references can be settled only when the whole tree is
// there. From Buy, "/" is the root, and "../.." climbs over Row to the same place.
constexpr const char* ShopText = R"({
    // A shop, as a person would write it.
    "tag": "Menu",
    "layer": "UI",
    "position": [1, 2],
    "angles": [0, 0, 90],
    "scale": 2,
    "Panel": {
        "Title": "Shop",
        "Size": [300, 200],
        "Fade": [[0, 0], [1, 1]],
        "Knobs": ["Row/Buy", "Row/Close"],
        "Icon": "Row",
        "Prizes": [
            {"name": "Leaf", "mood": "Wild", "knob": "Row/Buy"},
            {"name": "Coin", "count": 3, "note": "Notes/Coin"},
        ],
    },
    "children": [
        {
            "name": "Row",
            "active": false,
            "children": [
                {
                    "name": "Buy",
                    "Knob": {
                        "Home": "/",
                        "Click": [{"target": "/", "operation": "Pressed"}, {"target": "../..", "operation": "Choose", "argument": "leaf"}],
                    },
                },
                {"name": "Close", "Knob": {"Strength": 0.5, "Home": "/", "Click": "Pressed"}},
            ],
        },
    ],
})";

class TemplateTest : public ContentFolderTest {
protected:
    TemplateTest() {
        // UI is the second name in the list, so CheckShop expects layer 1.
        Write("Layers.json", R"({"objectLayers": ["Default", "UI"]})");
        Write("Notes/Coin.txt", "a coin");
        Write("Menus/Shop.template", ShopText);
    }
    // Holds a tree made from ShopText against that text. It also raises Buy's click, so each call
    // leaves Presses one higher and Chosen filled.
    static void CheckShop(SceneObject& shop) {
        auto panel = shop.Find<Panel>();
        auto buy = shop.Child("Row/Buy")->Find<Knob>(), close = shop.Child("Row/Close")->Find<Knob>();
        EXPECT_EQ(panel->Title, "Shop");
        EXPECT_EQ(panel->Size, Vector2(300, 200));
        // The keys (0, 0) and (1, 1) make a straight line, on which 0.25 gives 0.25.
        EXPECT_FLOAT_EQ(panel->Fade.At(0.25f), 0.25f);
        EXPECT_EQ(panel->Knobs, (std::vector{buy, close}));
        EXPECT_EQ(panel->Icon, shop.Child("Row"));
        ASSERT_EQ(panel->Prizes.size(), 2u);
        EXPECT_EQ(panel->Prizes[0].mood, Mood::Wild);
        EXPECT_EQ(panel->Prizes[0].knob, buy);
        EXPECT_EQ(panel->Prizes[1].count, 3);
        EXPECT_EQ(panel->Prizes[1].note->Content, "a coin");
        EXPECT_EQ(close->Strength, 0.5f);
        EXPECT_EQ(close->Home, panel);
        EXPECT_EQ(shop.Tag(), "Menu");
        EXPECT_EQ(shop.Layer(), 1);
        // Two numbers leave z at 0, while the single number for the scale goes to all three axes.
        EXPECT_EQ(shop.LocalPosition(), Vector3(1, 2, 0));
        EXPECT_EQ(shop.LocalAngles(), Vector3(0, 0, 90));
        EXPECT_EQ(shop.LocalScale(), Vector3(2, 2, 2));
        EXPECT_FALSE(shop.Child("Row")->Active());

        // The tree may have been pressed before it comes here, so the count is compared with its
        // former value and not with 1.
        int presses = panel->Presses;
        Raise(buy->Click);
        EXPECT_EQ(panel->Presses, presses + 1);
        EXPECT_EQ(panel->Chosen, "leaf");
    }
};

}

TEST_F(TemplateTest, MakesItsTreeAgainAndAgain) {
    auto first = Instantiate("Menus/Shop"), second = Instantiate("Menus/Shop");
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first->Name(), "Shop(Clone)");
    EXPECT_EQ(Instantiate(Resources->Load<Template>("Menus/Shop"), first, "Inner")->Name(), "Inner");
    CheckShop(*first);
    // CheckShop has just pressed the first shop. The bindings of each instance have to lead into
    // its own tree, so the second one still stands at 0.
    EXPECT_EQ(second->Find<Panel>()->Presses, 0);
    Raise(second->Child("Row/Close")->Find<Knob>()->Click);
    EXPECT_EQ(second->Find<Panel>()->Presses, 1);
    CheckShop(*second);
    EXPECT_EQ(Logged(), "");
}

TEST_F(TemplateTest, CopiesLiveObjectsWithoutTheirRun) {
    auto outside = Make("Outside"), shop = Instantiate("Menus/Shop");
    shop->Find<Panel>()->Pressed();
    // Code may change it so.
    shop->Find<Panel>()->Title = "Shop";
    // This binding is compared later but never raised, so it doesn't matter that outside has no
    // Panel.
    shop->Child("Row/Close")->Find<Knob>()->Click = {{outside, "Pressed", 3}};
    // A doomed child isn't copied: the Row of the copy has 2 children, Buy and Close.
    Destroy(shop->Child("Row")->AddChild("Doomed"));
    auto copy = Copy(shop);
    EXPECT_EQ(copy->Name(), "Shop(Clone)(Clone)");
    EXPECT_EQ(copy->Find<Panel>()->Presses, 0);
    CheckShop(*copy);
    EXPECT_EQ(copy->Child("Row")->ChildCount(), 2);
    // References to what is not below it stay the same.
    EXPECT_EQ(copy->Child("Row/Close")->Find<Knob>()->Click[0].target, outside);
    EXPECT_EQ(Copy(shop, Vector3(3, 4, 5))->Position(), Vector3(3, 4, 5));
    EXPECT_EQ(Copy(Ref<SceneObject>()), nullptr);
}

TEST_F(TemplateTest, CanBeReadWithoutInstantiating) {
    auto shop = Resources->Load<Template>("Menus/Shop");
    // The tree behind Root is complete but stands apart from the scene: none of its hooks run, and
    // searches don't find it even when they include what is hidden.
    EXPECT_EQ(shop->Root().Find<Panel>()->Prizes[1].name, "Coin");
    EXPECT_EQ(shop->Root().Child("Row/Close")->Find<Knob>()->Strength, 0.5f);
    // Row is inactive, so its two knobs count only when hidden objects are included.
    EXPECT_EQ(shop->Root().FindAllBelow<Knob>(Self::Include, Hidden::Include).size(), 2u);
    EXPECT_EQ(journal->Take(), "");
    EXPECT_EQ(FindObject("Shop", Hidden::Include), nullptr);
    EXPECT_EQ(FindComponent<Panel>(Hidden::Include), nullptr);
}

TEST_F(TemplateTest, WritesTextThatReadsBackEqual) {
    auto shop = Resources->Load<Template>("Menus/Shop");
    auto text = shop->Write();
    auto again = Template::Read(text, "content/Menus/Shop.template");
    // The second writing is compared with the first and not with ShopText; the written form has to
    // be stable, not the same as the one typed by hand.
    EXPECT_EQ(again->Write(), text);
    CheckShop(*Instantiate(again));
    // Named here, as the instance would otherwise be called Shop(Clone), and that could show in
    // the text.
    auto live = Template::From(Instantiate(again, {}, "Shop"));
    EXPECT_EQ(live->Write(), text);
    EXPECT_EQ(Logged(), "");
}

TEST_F(TemplateTest, StandsWhereItIsTold) {
    auto parent = Make("Parent");
    parent->SetPosition({10, 0, 0});
    parent->SetLocalScale(2);
    auto shop = Resources->Load<Template>("Menus/Shop");
    // Without a place of its own, the instance keeps the position of the template, taken relative
    // to the parent.
    EXPECT_EQ(Instantiate(shop, parent)->LocalPosition(), Vector3(1, 2, 0));
    auto placed = Instantiate(shop, Vector3(4, 5, 6), FromAngles({0, 0, 30}), parent);
    // The place is given in the world. Below a parent at 10 with a scale of 2 it becomes (-3, 2.5,
    // 3) locally, and the way back may round, hence the tolerance.
    EXPECT_LT(Distance(placed->Position(), {4, 5, 6}), 1e-5f);
    EXPECT_NEAR(placed->Angles().z, 30, 1e-3f);
    EXPECT_EQ(placed->LocalScale(), Vector3(2, 2, 2));
}

// Another template, with values changed at its root and deep inside, and with children added.
TEST_F(TemplateTest, ContainsOthersWithChanges) {
    // Left is changed at its root by keys beside "template" and deeper down by paths under
    // "changes". Those paths use the names in Shop, so "Row/Buy" still fits although Row is
    // renamed to Line in the same list. "Knob#2" has no counterpart in Shop and adds a second
    // Knob.
    Write("Menus/Market.template", R"({
        "children": [
            {
                "template": "Menus/Shop",
                "name": "Left",
                "position": [-5, 0],
                "Panel": {"Title": "Left", "Icon": "/Right"},
                "changes": {
                    "Row": {"active": true, "name": "Line", "children": [{"name": "More", "Knob": {"Home": "/Left"}}]},
                    "Row/Buy": {"Knob": {"Strength": 7}, "Knob#2": {"Strength": 8}},
                },
                "children": [{"name": "Sign"}],
            },
            {"template": "Menus/Shop", "name": "Right"},
        ],
    })");
    auto market = Resources->Load<Template>("Menus/Market");
    auto check = [](SceneObject& made) {
        auto left = made.Child("Left"), right = made.Child("Right");
        // Right comes from the same template without changes, so a change to Left that leaked into
        // Shop would show here.
        CheckShop(*right);
        EXPECT_EQ(left->LocalPosition(), Vector3(-5, 0, 0));
        EXPECT_EQ(left->LocalScale(), Vector3(2, 2, 2));
        auto panel = left->Find<Panel>();
        EXPECT_EQ(panel->Title, "Left");
        EXPECT_EQ(panel->Icon, right);
        EXPECT_EQ(panel->Knobs[0]->Strength, 7);
        // The reference was written as Row/Buy inside Shop and has to follow the object through
        // its new name.
        EXPECT_EQ(panel->Knobs[0], left->Child("Line/Buy")->Find<Knob>());
        EXPECT_EQ(left->Child("Line/Buy")->FindAll<Knob>()[1]->Strength, 8);
        EXPECT_EQ(left->Child("Line/More")->Find<Knob>()->Home, panel);
        EXPECT_TRUE(left->Child("Line")->Active());
        EXPECT_TRUE(left->Child("Sign"));
    };
    check(*Instantiate(market));
    auto text = market->Write();
    EXPECT_NE(text.find(R"("template": "Menus/Shop")"), text.npos) << text;
    // Wild stands only in the prizes of Shop, so finding it here would mean that untouched values
    // were written out again.
    EXPECT_EQ(text.find("Wild"), text.npos) << "only what was changed is written:\n" << text;
    auto again = Template::Read(text, "content/Menus/Market.template");
    check(*Instantiate(again));
    EXPECT_EQ(again->Write(), text);
    EXPECT_EQ(Logged(), "");
}

TEST_F(TemplateTest, GivesInnerFieldsANameForItsUsers) {
    // A name leads to a field by path, component and field: "Buy:Knob.Strength" is Strength in the
    // Knob of the child Buy, and "Panel.Title" without a path is a field at the root.
    Write("Row.template", R"({
        "fields": {"Caption": "Panel.Title", "Price": "Buy:Knob.Strength", "Act": "Buy:Knob.Click", "For": "Buy:Knob.Home"},
        "Panel": {},
        "children": [{"name": "Buy", "Knob": {}}],
    })");
    // A variant has the names too, whatever it calls the objects behind them. So have those contained deeper.
    Write("GoldRow.template", R"({"template": "Row", "changes": {"Buy": {"name": "Take"}}})");
    // The child has no name here and is found as Row further down. Its price of 6 is changed to 7
    // by the template around it, so the outermost value wins.
    Write("Shelf.template", R"({"children": [{"template": "GoldRow", "Price": 6}]})");
    auto text = R"({
        "Panel": {},
        "children": [
            {"template": "GoldRow", "name": "First", "Caption": "Leaf", "Price": 5, "Act": "Pressed", "For": ".."},
            {"template": "Shelf", "changes": {"Row": {"Price": 7}}},
        ],
    })";
    auto read = Template::Read(text, "content/Shop.template");
    auto readAgain = Template::Read(read->Write(), "content/Shop.template");
    for (auto& written : {read, readAgain}) {
        auto shop = Instantiate(written);
        auto first = shop->Child("First/Take")->Find<Knob>();
        EXPECT_EQ(shop->Child("First")->Find<Panel>()->Title, "Leaf");
        EXPECT_EQ(first->Strength, 5);
        // The ".." was written at First, so it gives the shop; counted from Take, where the value
        // ends up, it would give First.
        EXPECT_EQ(first->Home, shop->Find<Panel>()) << "paths begin where they are written";
        ASSERT_EQ(first->Click.size(), 1u);
        // First has a Panel as well, but "Pressed" was written in the shop's text and so binds to
        // the shop's root.
        EXPECT_EQ(first->Click[0].target, shop);
        EXPECT_EQ(shop->Child("Shelf/Row/Take")->Find<Knob>()->Strength, 7);
    }
    auto row = Resources->Load<Template>("Row")->Write();
    EXPECT_EQ(Template::Read(row, "content/Row.template")->Write(), row);
    EXPECT_NE(row.find("Buy:Knob.Strength"), row.npos);
    EXPECT_EQ(Logged(), "");
}

// A camera that sees one layer alone sees a menu on it whole, with the rows that come later.
TEST_F(TemplateTest, ALayerHoldsForAllBelowThatNamesNone) {
    Write("Row.template", R"({"children": [{"name": "Icon"}]})");
    // The layer is written after the children and still has to hold for them.
    auto menu = Instantiate(Template::Read(R"({
        "children": [{"template": "Row"}, {"name": "Board", "layer": "Default", "children": [{"name": "Piece"}]}],
        "layer": "UI",
    })",
                                           "Menu.template"));
    // Goes through the tree depth first, each object before its children, so one string shows all
    // names and layers.
    std::function<std::string(const SceneObject&)> layers = [&](auto& object) {
        std::string text = object.Name() + " " + std::to_string(object.Layer());
        for (auto& child : object.Children()) text += ", " + layers(*child);
        return text;
    };
    auto row = menu->Child("Row");
    Instantiate("Row", menu);
    // Row names no layer, so its copy takes the one of its new place: 0 below Board, while an
    // instance right below the menu gets 1.
    Copy(row, menu->Child("Board"));
    menu->AddChild("Mark")->AddChild("Dot");
    EXPECT_EQ(layers(*menu), "Menu(Clone) 1, Row 1, Icon 1, Board 0, Piece 0, Row(Clone) 0, Icon 0, Row(Clone) 1, "
                             "Icon 1, Mark 1, Dot 1");
    row->SetParent({});
    EXPECT_EQ(row->Child("Icon")->Layer(), 1) << "what flies off stays visible";
    EXPECT_EQ(Copy(row)->Child("Icon")->Layer(), 1);
}

// Each mistake gives one line, and all the rest is built.
TEST_F(TemplateTest, SaysWhatDoesNotFit) {
    // A piece of template text and the one message expected for it.
    struct {
        const char* written;
        const char* line;
    } cases[] = {
        {R"("Panle": {})", "no component is called 'Panle'"},
        {R"("postion": [1, 2])", "unknown key 'postion'; expected a component or name, tag, layer, active, position, "
                                 "angles, scale, template, changes, fields or children"},
        {R"("position": "left")", "expected a list of 3 numbers"},
        {R"("layer": "Cellar")", "there is no object layer 'Cellar'"},
        {R"("layer": 5)", "expected a text in quotes"},
        {R"("Panel": {"Titel": "x"})", "Panel has no field 'Titel'"},
        {R"("Panel": {"Title": 5})", "expected a text in quotes"},
        {R"("Panel": {"Prizes": [{"mood": "Furious"}]})", "expected one of Calm, Wild = 5"},
        {R"("Panel": {"Prizes": [{"cuont": 5}]})", "expected one of the record's fields, not 'cuont'"},
        {R"("Panel": {"Icon": "Row/By"})", "there is nothing at 'Row/By', seen from 'Bad'"},
        {R"("Panel": {"Knobs": ["Rest"]})", "'Rest' has no Knob"},
        {R"("Panel": {"Opens": "Menus/Shpo"})", "there is no .template .scene file 'Menus/Shpo'"},
        {R"("Panel": {"Opens": "Notes/Coin"})", "there is no .template .scene file 'Notes/Coin'"},
        {R"("Panel": {"Opens": "../Shop"})", "'../Shop' is no path of a resource"},
        {R"("Panel": {"Opens": 3})", "expected the path of a resource, in quotes"},
        {R"("Panel": {}, "Panel": {})", "'Panel' stands here twice; the second of its kind is called 'Panel#2'"},
        {R"("Panel#2": {})", "there is no Panel before 'Panel#2'"},
        {R"("template": "Menus/Shpo")", "there is no .template .scene file 'Menus/Shpo'"},
        {R"("template": "Menus/Shop", "changes": {"Row/By": {}})", "there is nothing at 'Row/By' in 'Shop'"},
        {R"("Knob": {"Click": [{"target": "Rest"}]})", "expected a target and an operation"},
        {R"("Panel": {}, "Knob": {"Click": [{"target": "/", "operation": "Presed"}]})",
         "no component of 'Bad' has an operation 'Presed'"},
        {R"("Panel": {}, "Knob": {"Click": "Presed"})", "no component of 'Bad' has an operation 'Presed'"},
        {R"("Panel": {}, "Knob": {"Click": [{"target": "/", "operation": "Choose", "argument": 5}]})",
         "'Choose' takes an argument of another kind"},
        {R"("fields": {"Price": "Rest:Knob.Strength"})", "expected a field inside, such as 'Icon:Image.Picture'"},
        {R"("Panel": {}, "fields": {"Knob": "Panel.Title"})",
         "'Knob' is no name for a field; it begins with a capital and is no class"},
    };
    for (auto& mistake : cases) {
        // The mistake always stands on the second line, which is why each message says ":2:". Rest
        // comes after it and shows that reading went on; some of the cases also name it as a
        // target.
        std::string text = std::string("{\n") + mistake.written + ",\n\"children\": [{\"name\": \"Rest\"}]}";
        auto read = Template::Read(text, "content/Bad.template");
        // The whole log is compared, so a second complaint about the same mistake would fail too.
        EXPECT_EQ(Logged(), std::string("content/Bad.template:2: ") + mistake.line + "\n") << mistake.written;
        ASSERT_TRUE(read);
        EXPECT_TRUE(read->Root().Child("Rest")) << mistake.written;
    }
    // This is no tree at all.
    for (auto text : {"{\n\"name\" \"x\"}", "\n\"Shop\""}) {
        EXPECT_EQ(Template::Read(text, "content/Bad.template"), nullptr);
        EXPECT_EQ(Logged().find("content/Bad.template:2: expected "), 0u);
    }
}

TEST_F(TemplateTest, TellsEqualNamesAndClassesApart) {
    // "Star#2" is the second child of that name and "Star#2:Knob#2" the second Knob on it. "#4"
    // counts children whatever they are called, which is needed for names such as "a/b" and "..",
    // as these would be read as paths.
    Write("Stars.template", R"({
        "Panel": {"Knobs": ["Star", "Star#2", "Star#2:Knob#2", "#4", "#5/A"]},
        "children": [
            {"name": "Star", "Knob": {"Strength": 1}},
            {"name": "Star", "Knob": {"Strength": 2}, "Knob#2": {"Strength": 3}},
            {"name": "Empty"},
            {"name": "a/b", "Knob": {"Strength": 4}},
            {"name": "..", "children": [{"name": "A", "Knob": {"Strength": 5}}]},
        ],
    })");
    auto stars = Resources->Load<Template>("Stars");
    auto text = stars->Write();
    auto readAgain = Template::Read(text, "content/Stars.template");
    for (auto& written : {stars, readAgain}) {
        auto knobs = Instantiate(written)->Find<Panel>()->Knobs;
        // The strengths run from 1 to 5 in the order of the list, so entry i must have i + 1; a
        // reference that was not found counts as 0 and fails.
        for (std::size_t i = 0; i < 5; i++) EXPECT_EQ(knobs[i] ? knobs[i]->Strength : 0, float(i + 1)) << text;
    }
    EXPECT_EQ(Logged(), "");
}

// Menus that open each other hold each other; only a template inside itself can't be.
TEST_F(TemplateTest, MayNameEachOtherInCircles) {
    Write("A.template", R"({"Panel": {"Opens": "B"}})");
    Write("B.template", R"({"Panel": {"Opens": "A"}})");
    Write("C.template", R"({"children": [{"template": "D"}]})");
    Write("D.template", R"({"children": [{"template": "C"}]})");
    auto a = Resources->Load<Template>("A");
    auto b = Instantiate(a)->Find<Panel>()->Opens;
    auto user = Instantiate(b);
    EXPECT_EQ(user->Find<Panel>()->Opens, a);
    EXPECT_EQ(Logged(), "");

    // Weak pointers watch the two templates without keeping them alive, once a and b are let go
    // below.
    std::weak_ptr<Template> heldByUser = a, heldByCircle = b;
    a = b = nullptr;
    Resources->ReleaseUnused();
    // The instances in the scene still hold both: that of A opens B, and that of B opens A.
    EXPECT_FALSE(heldByUser.expired() || heldByCircle.expired());
    EXPECT_TRUE(heldByUser.lock()->Root().Find<Panel>()->Opens);
    for (auto& object : RootObjects()) Destroy(object);
    RunFrame(0.01f);
    Resources->ReleaseUnused();
    // With the instances gone, only the templates hold each other. Their counts never reach zero
    // by themselves, so ReleaseUnused has to see that nothing outside needs the circle.
    EXPECT_TRUE(heldByUser.expired() && heldByCircle.expired());

    // C itself still loads. The message names D, because the circle closes where D asks for C
    // again.
    EXPECT_TRUE(Resources->Load<Template>("C"));
    EXPECT_EQ(Logged(), "content/D.template:1: 'C' would contain itself\n");
}

TEST_F(TemplateTest, MakesAllOfASceneBeforeAnyHook) {
    // A scene is a list of roots instead of a single tree, and "/Light" names another root, one
    // that is written after the Menu.
    Write("Scenes/Start.scene", R"([
        {"name": "Menu", "Panel": {"Icon": "/Light"}},
        {"name": "Light", "Probe": {}, "children": [{"template": "Menus/Shop"}]},
    ])");
    auto scene = Resources->Load<Template>("Scenes/Start");
    journal->acts["Menu created"] = [] { EXPECT_TRUE(FindObject("Light")); };
    auto made = InstantiateScene(scene);
    // Shop stands inside Light and comes after it. All are created before the first is enabled.
    EXPECT_EQ(journal->Take(), "Menu created, Light created, Shop created, Menu enabled, Light enabled, Shop enabled");
    ASSERT_EQ(made.size(), 2u);
    EXPECT_EQ(made[0]->Find<Panel>()->Icon, made[1]);
    EXPECT_EQ(made[1]->Parent(), nullptr);
    EXPECT_EQ(Template::Read(scene->Write(), "content/Scenes/Start.scene")->Write(), scene->Write());
    EXPECT_EQ(Logged(), "");
}
