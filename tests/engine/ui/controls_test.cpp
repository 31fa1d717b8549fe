/*
 * Plays taps, drags and keys against buttons, toggles, sliders, scroll lists, text fields and
 * drop-downs, and checks what they call and how they look. The fixture makes a canvas on which Add
 * puts a control at a place in pixels. Play then runs an input script to its end and answers the
 * words that listeners wrote into the shared journal meanwhile. Listeners come from two sides:
 * operations that the JSON names, which ControlProbe offers, and functions registered in code.
 * Taking the journal empties it, so each check sees what happened since the one before. At its end
 * a test must have logged nothing.
 */
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "engine/scene/template.h"
#include "engine/scene/tweens.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

using namespace engine;

namespace {

// What a menu's controls call by name.
class ControlProbe : public Component {
public:
    // The names given here are what "operation" refers to in the JSON of the tests. The target "/"
    // is the root of the made object, so the probe has to sit there.
    void Describe(Fields& fields) override {
        fields("Pressed", &ControlProbe::Pressed);
        fields("Switched", &ControlProbe::Switched);
        fields("Moved", &ControlProbe::Moved);
        fields("Wrote", &ControlProbe::Wrote);
        fields("Chose", &ControlProbe::Chose);
    }
    void Pressed() { journal->Write("pressed"); }
    void Switched(bool on) { journal->Write(on ? "on" : "off"); }
    // Rounded to thousandths, so that a scroll position compares as short text, such as "moved
    // 0.925".
    void Moved(float value) { journal->Write("moved " + ToText(std::round(value * 1000) / 1000)); }
    void Wrote(std::string text) { journal->Write("wrote '" + text + "'"); }
    void Chose(int index) { journal->Write("chose " + std::to_string(index)); }
};
const Register<ControlProbe> controlProbe("ControlProbe");

class DragProbe : public Component, public PointerListener {
public:
    // Without this the icon would not count as somebody who wants the drag, and there would be
    // nothing for the lists to compete with.
    bool TakesDrags() const override { return true; }
    void OnDragBegin(const PointerEvent&) override { journal->Write("icon"); }
};
const Register<DragProbe> dragProbe("DragProbe");

// The templates that ship name these components of the game, which the engine doesn't know.
class LocalizeStandIn : public Component {
public:
    std::string Term;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Term); }
};
const Register<LocalizeStandIn> localize("Localize");

class ButtonAnimationStandIn : public Component {
public:
    bool HasIdleAnimation = true;
    void Describe(Fields& fields) override { ENGINE_FIELDS(HasIdleAnimation); }
};
const Register<ButtonAnimationStandIn> buttonAnimation("ButtonAnimation");

class TextFixerStandIn : public Component {};
const Register<TextFixerStandIn> textFixer("TextFixer");

// Menus made of what ships, in a canvas of one unit a pixel.
class ControlsTest : public ContentFolderTest {
protected:
    ControlsTest() {
        // Content is read from the source tree, so the tests see the templates that ship, while
        // what is written goes to folders of the test's own.
        Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
        canvas = Make("Canvas");
        canvas->Add<Canvas>();
    }
    // Holds for each test of this fixture, so a missing field or template in what ships fails even
    // a test that doesn't look for it.
    ~ControlsTest() override { EXPECT_EQ(Logged(), ""); }
    // At its place in pixels from the lower left.
    template <class T> Ref<T> Add(Vector2 place, std::string_view json) {
        auto read = Template::Read(json, "Test.template");
        auto made = Instantiate(read, canvas, read->Name());
        // Anchors in the lower left corner make the position equal to pixels of the screen,
        // whatever anchors the template came with. Input scripts can then use the same numbers.
        made->Find<UIRect>()->SetAnchors({0, 0}, {0, 0});
        made->Find<UIRect>()->SetPosition(place);
        RunFrames(2);
        return made->Find<T>();
    }
    // Plays a script to its end and answers what was called meanwhile.
    std::string Play(std::string_view script) {
        // Drops what was written before, so the answer holds only what this script caused.
        journal->Take();
        Input->Play(script);
        // Waits for the script itself, not for a fixed time, as drags and waits in it take as long
        // as they say.
        EXPECT_TRUE(RunUntil([] { return !Input->Playing(); }));
        return journal->Take();
    }
    Ref<SceneObject> canvas;
};

}

// An upright list with a sideways one in it, in which an icon can be dragged.
TEST_F(ControlsTest, TheWayOfADragDecidesWhoGetsIt) {
    auto upright = Add<ScrollView>({400, 300}, R"({
        "template": "Interface/ScrollList", "UIRect": {"Size": [428, 300]},
        "changes": {"View/Content": {"children": [{
            "name": "Row", "UIRect": {"Size": [400, 600]}, "UIMask": {}, "Image": {}, "ScrollView": {"Content": "Icons", "Horizontal": true, "Vertical": false},
            "children": [{
                "name": "Icons", "UIRect": {"Left": 0, "Size": [900, 600]},
                "children": [{"name": "Icon", "UIRect": {"Left": 20, "Size": [80, 600]}, "DragProbe": {}}],
            }],
        }]}},
    })");
    auto sideways = FindObject("Row")->Find<ScrollView>();
    // Both lists are put back first, so the drags don't depend on each other. The answer is the
    // journal's words followed by the name of each list that moved.
    auto drag = [&](Vector2 from, float degrees) {
        upright->SetPosition({0, 0.5f});
        sideways->SetPosition({0.5f, 0});
        // At 0.5 the 900 wide content is shifted by half of 900 - 400, which is 250, and the icon
        // is out of view. Only at 0 does it lie under x = 250.
        if (from.x < 300) sideways->SetPosition({0, 0});
        auto places = [&] { return Vector2(sideways->Position().x, upright->Position().y); };
        // A way of 60 pixels: 30 degrees gives about (52, 30), more sideways than upright, and 60
        // degrees the reverse. It is subtracted below, so the finger goes to the left, the way in
        // which a list at its beginning can still follow.
        Vector2 before = places(),
                way = Vector2(std::cos(degrees * 3.14159f / 180), std::sin(degrees * 3.14159f / 180)) * 60;
        auto text = [](Vector2 place) { return " " + ToText(place.x) + " " + ToText(place.y); };
        auto heard = Play("drag" + text(from) + text(from - way) + " 0.2");
        if (places().x != before.x) heard += "sideways";
        if (places().y != before.y) heard += "upright";
        return heard;
    };
    // Beside the icon the inner list takes what goes along it, and the outer list gets the rest.
    EXPECT_EQ(drag({450, 300}, 30), "sideways");
    EXPECT_EQ(drag({450, 300}, 60), "upright");
    EXPECT_EQ(drag({250, 300}, 30), "sideways");
    // The list next to the icon decides. What goes across that list belongs to the icon, even
    // though the outer list would have followed it.
    EXPECT_EQ(drag({250, 300}, 60), "icon");
    // Alone in the upright list, the icon gets what goes across that.
    sideways->SetEnabled(false);
    EXPECT_EQ(drag({250, 300}, 30), "icon");
    EXPECT_EQ(drag({250, 300}, 60), "upright");
}

TEST_F(ControlsTest, Buttons) {
    auto button = Add<Button>(
        {200, 200},
        R"({"template": "Interface/GoldButton", "ControlProbe": {}, "Button": {"Click": [{"target": "/", "operation": "Pressed"}]}})");
    // A second listener, registered in code, shows the order in which a click is told: first the
    // operations of the JSON, then this one.
    button->Clicked.Register(button, [] { journal->Write("clicked"); });
    auto picture = [&] { return button->Object().Find<Image>()->GetPicture()->FileName(); };
    EXPECT_EQ(Play("press 200 200"), "");
    EXPECT_EQ(picture(), "GoldPressed");
    // The finger is still down but no longer over the button, so the look goes back before the
    // release.
    EXPECT_EQ(Play("move 600 200"), "");
    EXPECT_EQ(picture(), "Gold") << "slid off";
    EXPECT_EQ(Play("release"), "") << "released outside";
    EXPECT_EQ(Play("click 200 200"), "pressed, clicked");

    auto group = canvas->Add<CanvasGroup>();
    group->Interactable = false;
    EXPECT_EQ(Play("click 200 200"), "");
    EXPECT_EQ(picture(), "Gold") << "a menu that is covered, or goes, looks as before";
    // The click passed a button whose group is switched off, so it must not have selected it
    // either.
    EXPECT_EQ(Pointer->Selected(), nullptr);
    button->Press();
    EXPECT_EQ(journal->Take(), "pressed, clicked") << "code may press it all the same";
    group->Interactable = true;
    button->SetInteractable(false);
    // A change of whether it can be used shows in the next frame, not at once.
    RunFrames(1);
    EXPECT_EQ(picture(), "Disabled");
    EXPECT_EQ(button->Caption->Tint().a, 0.5f) << "its text is quiet, too";
    button->SetInteractable(true);
    RunFrames(1);
    EXPECT_EQ(picture(), "Gold");
    EXPECT_EQ(button->Caption->Tint().a, 1);

    EXPECT_EQ(Play("press 200 200"), "");
    EXPECT_TRUE(Pointer->Selected() == button->Object());
    // Going inactive takes the press and the selection away while the finger is still down. The
    // release that follows must therefore not count as a click.
    button->Object().SetActive(false);
    button->Object().SetActive(true);
    RunFrames(1);
    EXPECT_EQ(picture(), "Gold") << "whoever comes back is not pressed";
    EXPECT_EQ(Pointer->Selected(), nullptr);
    EXPECT_EQ(Play("release"), "");
}

// The game tints and fades what a control tints, too.
TEST_F(ControlsTest, PressedTint) {
    auto button = Add<Button>(
        {200, 200},
        R"({"UIRect": {"Size": [100, 100]}, "Image": {"Tint": [1, 0.5, 0.5, 1]}, "Button": {"PressedTint": [0.5, 0.5, 0.5, 1]}})");
    auto image = button->Object().Find<Image>();
    Play("press 200 200");
    // The tints are multiplied part by part: 1 * 0.5 = 0.5 and 0.5 * 0.5 = 0.25, while the alpha
    // stays 1 * 1.
    EXPECT_EQ(image->Tint(), Color(0.5f, 0.25f, 0.25f, 1));
    // Changed while the button is pressed. The release may take back only its own factor, so red,
    // green and blue return to 1, 0.5, 0.5 and the new alpha of 0.25 stays.
    image->SetAlpha(0.25f);
    Play("release");
    EXPECT_EQ(image->Tint(), Color(1, 0.5f, 0.5f, 0.25f));
    // A tint set between two presses is the one that the next release has to come back to.
    image->SetTint({0, 1, 0, 1});
    Play("click 200 200");
    EXPECT_EQ(image->Tint(), Color(0, 1, 0, 1));
}

TEST_F(ControlsTest, ToggleAlone) {
    auto toggle = Add<Toggle>(
        {200, 200},
        R"({"template": "Interface/Toggle", "ControlProbe": {}, "Toggle": {"On": true, "Change": [{"target": "/", "operation": "Switched"}]}})");
    // The mark follows the state from the start, without a call to Switched: the first click below
    // answers "off" alone.
    EXPECT_TRUE(toggle->Mark->Active());
    EXPECT_EQ(Play("click 200 200"), "off");
    EXPECT_FALSE(toggle->Mark->Active());
    toggle->Set(false);
    EXPECT_EQ(journal->Take(), "") << "it was off before";
    toggle->Set(true);
    EXPECT_EQ(journal->Take(), "on") << "at once";
    // The silent way changes state and mark but calls nobody, for code that only shows a value it
    // already knows.
    toggle->SetSilently(false);
    EXPECT_EQ(journal->Take(), "");
    EXPECT_FALSE(toggle->Mark->Active());

    toggle->Set(true);
    toggle->SetInteractable(false);
    RunFrames(1);
    EXPECT_EQ(toggle->Mark->Find<Image>()->Tint(), toggle->DisabledTint) << "the mark may cover all the rest";
}

TEST_F(ControlsTest, ToggleGroups) {
    // ".." leads from each toggle to its parent, where the group is. The places are relative to
    // that parent at 200, so x = 300 hits B and x = 400 hits C.
    auto group = Add<ToggleGroup>({200, 200}, R"({
        "UIRect": {}, "ToggleGroup": {},
        "children": [
            {"name": "A", "position": [0, 0], "UIRect": {}, "Toggle": {"Group": ".."}},
            {"name": "B", "position": [100, 0], "UIRect": {}, "Toggle": {"Group": ".."}},
            {"name": "C", "position": [200, 0], "UIRect": {}, "Toggle": {"Group": ".."}}
        ]
    })");
    std::map<std::string, Ref<Toggle>> toggles;
    for (auto& toggle : group->Toggles()) {
        toggles[toggle->Object().Name()] = toggle;
        // Each toggle writes its own name, so the order of the calls can be checked: the one that
        // goes off is heard before the one that comes on.
        toggle->Changed.Register(
            toggle, [toggle](bool on) { journal->Write(toggle->Object().Name() + (on ? " on" : " off")); });
    }
    EXPECT_EQ(group->Active(), toggles["A"]) << "one is always on";
    EXPECT_EQ(Play("click 300 200"), "A off, B on");
    EXPECT_EQ(Play("click 300 200"), "") << "it stays on";
    // Refused, since it would leave the group with none. The journal, which is taken two steps
    // further down, shows that nobody was called for it either.
    toggles["B"]->Set(false);
    EXPECT_EQ(group->Active(), toggles["B"]);
    // Silent for the whole group: C comes on and B goes off, and neither says so.
    toggles["C"]->SetSilently(true);
    EXPECT_EQ(journal->Take(), "");
    EXPECT_EQ(group->Active(), toggles["C"]);
    EXPECT_FALSE(toggles["B"]->On());
    group->AllowNone = true;
    EXPECT_EQ(Play("click 400 200"), "C off");
    EXPECT_EQ(group->Active(), nullptr);

    // Runs inside the call that reports A as on. B then takes over before A's own Set has
    // returned, and the group must still end with just one that is on.
    journal->acts["A on"] = [&] { toggles["B"]->Set(true); };
    toggles["A"]->Set(true);
    EXPECT_EQ(journal->Take(), "A on, A off, B on") << "a listener decides otherwise";

    group->AllowNone = false;
    for (auto& child : group->Object().Children()) Destroy(child);
    // These toggles get their group only after they were made, so the group has to choose its
    // first one later than when it was set up itself.
    for (int i = 0; i < 3; i++) Instantiate("Interface/Choice", &group->Object())->Find<Toggle>()->Group = group;
    RunFrames(2);
    EXPECT_EQ(group->Active(), group->Object().Child(0)->Find<Toggle>()) << "of a new list, too";
}

TEST_F(ControlsTest, Sliders) {
    auto slider = Add<Slider>(
        {300, 200},
        R"({"template": "Interface/Slider", "ControlProbe": {}, "Slider": {"Max": 10, "Value": 50, "Change": [{"target": "/", "operation": "Moved"}]}})");
    EXPECT_EQ(slider->Value(), 10) << "kept between its ends";
    // The left edge of the handle's track in pixels, and the width of one unit of value, a tenth
    // of the track as the slider goes up to 10.
    float left = slider->Handle->ParentRect()->Object().Position().x - slider->Handle->ParentRect()->Size().x / 2,
          step = slider->Handle->ParentRect()->Size().x / 10;
    auto at = [&](float value) { return ToText(left + step * value) + " 200"; };
    // The handle stood at 10, so this press hits the bare track and the handle jumps to it.
    EXPECT_EQ(Play("click " + at(5)), "moved 5");
    EXPECT_FLOAT_EQ(slider->Handle->Object().Position().x, left + step * 5);
    // The press is on the handle but half a unit right of its centre, and that distance is kept:
    // 7.5 gives 7. The press itself changes nothing, and 30 ends at the slider's 10.
    EXPECT_EQ(Play("press " + at(5.5f) + "\nmove " + at(7.5f) + "\nmove " + at(30) + "\nrelease"), "moved 7, moved 10")
        << "the handle stays under the finger";
    slider->WholeNumbers = true;
    // 3.4 and 2.6 both round to 3, so the second call finds nothing new and only one change is
    // told. The 4 is set silently.
    slider->Set(3.4f);
    slider->Set(2.6f);
    slider->SetSilently(4);
    EXPECT_EQ(journal->Take(), "moved 3");
    EXPECT_EQ(slider->Value(), 4);
    slider->SetInteractable(false);
    EXPECT_EQ(Play("click " + at(1)), "");
}

TEST_F(ControlsTest, ScrollLists) {
    // The view is 200 high around y = 300, so it reaches from 200 to 400. Its rows are 100 and 500
    // high, which leaves 600 - 200 = 400 to scroll.
    auto view = Add<ScrollView>({300, 300}, R"({
        "template": "Interface/ScrollList", "ControlProbe": {}, "UIRect": {"Size": [200, 200]}, "ScrollView": {"Change": [{"target": "/", "operation": "Moved"}]},
        "changes": {"View": {"UIRect": {"Right": 0}}, "View/Content": {
            "LineLayout": {"Spacing": 0},
            "children": [
                {"name": "First", "UIRect": {"Size": [200, 100]}, "Button": {"Click": [{"target": "/", "operation": "Pressed"}]}},
                {"name": "Second", "UIRect": {"Size": [200, 500]}}
            ]
        }}
    })");
    // The top is at 400 when the view is scrolled up.
    auto top = [&] { return view->Content->Object().Position().y; };
    EXPECT_EQ(view->Position(), Vector2(0, 1));
    EXPECT_EQ(top(), 400);

    view->SetVerticalPosition(0);
    // Scrolled to its end, the content has moved up by the whole 400. Setting the same place again
    // tells nobody.
    EXPECT_EQ(top(), 800) << "at once";
    view->SetVerticalPosition(0);
    EXPECT_EQ(journal->Take(), "moved 0");
    view->SetPositionSilently({0, 1});
    EXPECT_EQ(journal->Take(), "");

    // A drag that begins on a button moves the list, and then the button is not clicked.
    view->Inertia = false;
    // The move to 380 only decides that this is a drag, and the list follows from there: 420 - 380
    // = 40, so the top goes from 400 to 440.
    Play("press 300 350\nmove 300 380\nmove 300 420");
    EXPECT_EQ(top(), 440);
    // A list that grows may move its content meanwhile.
    view->Content->SetPosition(view->Content->Position() - Vector2(0, 20));
    Play("move 300 430");
    EXPECT_EQ(top(), 430);
    view->Content->SetPosition(view->Content->Position() + Vector2(0, 20));
    Play("move 300 420");
    EXPECT_EQ(top(), 440);
    EXPECT_EQ(Play("release"), "");
    // From 320 to 310 the list goes back by 10, to 430. That is 30 of its 400, so the position is
    // 1 - 30 / 400 = 0.925. The click that follows hits the button, which now reaches from 330 to
    // 430.
    EXPECT_EQ(Play("press 300 350\nmove 300 320\nmove 300 310\nrelease\nclick 300 350"), "moved 0.925, pressed");

    // Past its end it follows slowly, and comes back when it is let go.
    view->SetPosition({0, 1});
    // The finger pulls 50 further down than the list can go. It has to give way by more than 10,
    // yet not run off.
    Play("press 300 350\nmove 300 300\nmove 300 250");
    EXPECT_LT(top(), 390);
    EXPECT_GT(top(), 340);
    Play("release\nwait 1");
    EXPECT_EQ(top(), 400);
    // Without elasticity the same pull doesn't move it at all.
    view->Elastic = false;
    Play("press 300 350\nmove 300 300\nmove 300 250");
    EXPECT_EQ(top(), 400);
    Play("release");

    view->Inertia = view->Elastic = true;
    // Let go while it moves, so the list keeps a speed and has to coast on without a finger.
    Play("drag 300 250 300 350 0.1");
    float released = top();
    EXPECT_GT(view->Velocity.y, 100);
    RunSeconds(0.1f);
    EXPECT_GT(top(), released + 10);
    Play("press 300 350");
    EXPECT_EQ(view->Velocity, Vector2()) << "a touch holds it";
    Play("release");
    view->SetPosition({0, 1});
    // The drag leaves the list coasting, and the click that stops it lands on the button without
    // pressing it. A second click, with the list at rest, goes through.
    EXPECT_EQ(Play("drag 300 250 300 300 0.1\nclick 300 390").find("pressed"), std::string::npos) << "and does no more";
    EXPECT_NE(Play("click 300 390").find("pressed"), std::string::npos);

    Play("wheel -2");
    EXPECT_GT(top(), released);
    view->SetPosition({0, 1});
    Scroll(view, 0.5f, 0.2f);
    RunSeconds(0.3f);
    // Half a second's way of its range is no matter here: the tween of 0.2 s has to end exactly on
    // its target, undisturbed by the speed left from before.
    EXPECT_EQ(view->Position().y, 0.5f);

    auto track = view->Object().Child("Track");
    EXPECT_TRUE(track->Active());
    // Only the first row stays, 100 high in a view of 200.
    Destroy(view->Content->Object().Child("Second"));
    RunSeconds(2);
    EXPECT_FALSE(track->Active()) << "there is nothing to scroll";
    EXPECT_EQ(top(), 400) << "what fits stays at the top";
    EXPECT_EQ(view->Position().y, 1);
    // With nothing to scroll a position means nothing, so neither this call nor the pull after it
    // may leave the content away from the top.
    view->SetVerticalPosition(0);
    Play("press 300 350\nmove 300 300\nmove 300 250\nrelease\nwait 1");
    EXPECT_EQ(top(), 400);

    // Refilled and moved to its end in one go.
    auto content = view->Content;
    for (auto& row : content->Object().Children()) Destroy(row);
    for (int i = 0; i < 9; i++) Make("Row", &content->Object())->Add<UIRect>();
    // No frame has run since the rows changed, so this call has to lay them out first. The
    // destroyed rows must not count: nine new ones of 100 each, with the last at the bottom edge,
    // put the top at 200 + 900 = 1100. The frame afterwards must not shift it.
    view->SetVerticalPosition(0);
    EXPECT_EQ(top(), 200 + 9 * 100);
    RunFrames(1);
    EXPECT_EQ(top(), 200 + 9 * 100);
    EXPECT_TRUE(track->Active());
}

// One finger pulls, and whoever hears that a drag has begun hears its end.
TEST_F(ControlsTest, DragsOfScrollLists) {
    auto view = Add<ScrollView>(
        {300, 300},
        R"({"UIRect": {"Size": [200, 200]}, "ScrollView": {"Content": "Content"}, "children": [{"name": "Content", "UIRect": {"Size": [200, 900]}}]})");
    view->DragBegan.Register(view, [] { journal->Write("began"); });
    view->DragEnded.Register(view, [] { journal->Write("ended"); });
    // One report and one frame for each step, since the order in which the two fingers come is
    // what is tested.
    auto frame = [&](int finger, TouchPhase phase, float y) {
        Input->ReportTouch(finger, phase, {300, y});
        RunFrames(1);
        return view->Content->Position().y;
    };
    frame(0, TouchPhase::Began, 250);
    // The second finger goes down inside the view while the first has not yet moved far enough to
    // pull.
    frame(1, TouchPhase::Began, 380);
    frame(0, TouchPhase::Moved, 280);
    float start = frame(0, TouchPhase::Moved, 290);
    frame(1, TouchPhase::Moved, 330);
    // Finger 1 has moved by 60 and the content by nothing; then 5 pixels of finger 0 move it by
    // exactly 5.
    EXPECT_EQ(frame(1, TouchPhase::Moved, 320), start);
    EXPECT_EQ(frame(0, TouchPhase::Moved, 295), start + 5);
    frame(1, TouchPhase::Ended, 320);
    EXPECT_EQ(journal->Take(), "began");
    // The list goes away under the finger, and the end of the drag is told at once. When the
    // finger is really lifted, it must not be told again.
    view->Object().SetActive(false);
    EXPECT_EQ(journal->Take(), "ended");
    frame(0, TouchPhase::Ended, 295);
    EXPECT_EQ(journal->Take(), "");
}

TEST_F(ControlsTest, TextFields) {
    auto field = Add<TextField>({300, 200}, R"({
        "template": "Interface/TextField", "ControlProbe": {},
        "TextField": {"MaxCharacters": 8, "Change": [{"target": "/", "operation": "Wrote"}], "End": [{"target": "/", "operation": "Pressed"}]}
    })");
    EXPECT_TRUE(field->Placeholder->Object().Active());
    EXPECT_EQ(Play("type lost"), "") << "nobody writes";
    EXPECT_EQ(Play("click 300 200\ntype Grün"), "wrote 'Grün'");
    EXPECT_TRUE(field->Focused());
    EXPECT_EQ(field->Shown->Text(), "Grün");
    EXPECT_FALSE(field->Placeholder->Object().Active());
    EXPECT_TRUE(field->CaretMark->Object().Active());
    // Left and backspace take the "ü" and leave the caret after "Gr". Of the six typed letters
    // five fit, as "Gr", "ößche" and the old "n" make eight. The last typed "n" is dropped, so the
    // caret stands at 7, before the old one. An umlaut counts as one character.
    EXPECT_EQ(Play("key left\nkey backspace\ntype ößchen"), "wrote 'Grn', wrote 'Größchen'") << "eight characters";
    EXPECT_EQ(field->Caret(), 7);
    // Delete at the very end has nothing to take, so it doesn't report a change.
    EXPECT_EQ(Play("key home\nkey delete\nkey end\nkey delete"), "wrote 'rößchen'");
    // The operation named under "End" is heard once, and the "x" that comes after it finds nobody
    // who writes.
    EXPECT_EQ(Play("key return\ntype x"), "pressed");
    EXPECT_FALSE(field->Focused());
    EXPECT_EQ(Pointer->Selected(), nullptr);

    EXPECT_EQ(Play("click 300 200\nclick 800 500"), "pressed") << "a press beside it ends the writing";
    field->Focus();
    // The field stops writing in each of these ways, and the listeners of its end hear of it right
    // away, without a frame between.
    field->Object().SetActive(false);
    EXPECT_EQ(journal->Take(), "pressed");
    field->Object().SetActive(true);
    field->Focus();
    field->SetInteractable(false);
    EXPECT_EQ(journal->Take(), "pressed");
    field->SetInteractable(true);
    field->Focus();
    canvas->Add<CanvasGroup>()->Interactable = false;
    EXPECT_EQ(Play("type x"), "pressed") << "whoever is switched off takes no text";
    // The tab and the line break are left out, which makes "abc<b>". The second call sets that
    // same text and so tells nothing, and the journal has a single entry. What looks like markup
    // stays as plain text.
    field->Set("a\tb\nc<b>");
    field->Set("abc<b>");
    field->SetSilently("quiet");
    EXPECT_EQ(journal->Take(), "wrote 'abc<b>'");
}

TEST_F(ControlsTest, WhatIsTypedIntoAMarkedFieldTakesThePlaceOfItsText) {
    auto field = Add<TextField>(
        {300, 200},
        R"({"template": "Interface/TextField", "TextField": {"Text": "10", "Accepts": "WholeNumber", "MarksAll": true}})");
    // The whole "10" is marked when the field gets the focus, so the result is "12", not "1012".
    Play("click 300 200\ntype 12\nkey return");
    EXPECT_EQ(field->Text(), "12");
    Play("click 300 200\nkey end\ntype 5\nkey return");
    EXPECT_EQ(field->Text(), "125") << "a key that moves the caret ends it";
    // The refused "x" must leave the mark in place: the backspace then takes all of "125", not
    // just its last digit.
    Play("click 300 200\ntype x\nkey backspace");
    EXPECT_EQ(field->Text(), "") << "what it doesn't accept changes nothing";
}

TEST_F(ControlsTest, NumbersInTextFields) {
    auto field = Add<TextField>({300, 200}, R"({"template": "Interface/TextField", "ControlProbe": {}})");
    struct Case {
        TextInput accepts;
        const char *typed, *taken;
    };
    // What doesn't fit is left out sign by sign, and the rest closes up. A minus counts only at
    // the beginning, a decimal has one point, the first, and digits of other scripts are not
    // taken.
    for (auto [accepts, typed, taken] : std::initializer_list<Case>{{TextInput::WholeNumber, "-1a2.5-", "-125"},
                                                                    {TextInput::WholeNumber, "5-٣", "5"},
                                                                    {TextInput::Decimal, "-1.2.5", "-1.25"},
                                                                    {TextInput::Decimal, "1e5", "15"}}) {
        field->Accepts = accepts;
        field->Set(typed);
        EXPECT_EQ(field->Text(), taken) << typed;
    }
    field->Focus();
    field->SetCaret(0);
    // The text is "15" from the last case. The "3" goes in front of it, and the minus then comes
    // second, where it isn't accepted.
    Input->ReportText("3-");
    RunFrames(1);
    EXPECT_EQ(field->Text(), "315");
}

// The caret stands where the next character goes, and a click sets it there.
TEST_F(ControlsTest, Carets) {
    auto field = Add<TextField>(
        {300, 200}, R"({"template": "Interface/TextField", "ControlProbe": {}, "TextField": {"Text": "Hello"}})");
    auto caret = [&] { return field->CaretMark->Object().Position().x; };
    field->Focus();
    RunFrames(1);
    // Taken with the focus and after a frame, as the mark is placed for a field that is being
    // written in. The caret starts at the end of "Hello".
    float end = caret();
    field->SetCaret(2);
    RunFrames(1);
    float middle = caret();
    EXPECT_GT(end, middle + 20);
    // Beyond the last letter the caret goes to the end, 5; close to a gap between letters it goes
    // to that gap.
    Play("click " + ToText(end + 50) + " 200");
    EXPECT_EQ(field->Caret(), 5);
    Play("click " + ToText(middle + 2) + " 200");
    EXPECT_EQ(field->Caret(), 2);

    float start = field->Shown->Object().Position().x;
    field->Set("A text that is much longer than its field");
    // 100 is more than the text has, so the caret goes to its end, which lies outside the field
    // until the text is shifted to the left.
    field->SetCaret(100);
    RunFrames(1);
    Vector3 corners[4];
    field->Shown->Object().Find<UIRect>()->ParentRect()->WorldCorners(corners);
    EXPECT_LE(caret(), corners[2].x) << "it stays in view";
    EXPECT_LT(field->Shown->Object().Position().x, start);
    // Once nobody writes, the text is shown from its beginning again.
    field->Unfocus();
    RunFrames(1);
    EXPECT_EQ(field->Shown->Object().Position().x, start);
}

TEST_F(ControlsTest, DropDowns) {
    auto choice = Add<DropDown>({300, 500}, R"({
        "template": "Interface/DropDown", "ControlProbe": {},
        "DropDown": {"Options": ["English", "Deutsch", "Français"], "Index": 7, "Change": [{"target": "/", "operation": "Chose"}]}
    })");
    // The items stand beside their template under one parent and carry the text of their option as
    // name. They are there only while the list is open.
    auto item = [&](const char* name) { return choice->ItemTemplate->Parent()->Child(name); };
    auto clickOn = [&](const char* name) {
        Vector3 place = item(name)->Position();
        return "click " + ToText(place.x) + " " + ToText(place.y);
    };
    EXPECT_EQ(choice->Index(), 2) << "kept in range";
    EXPECT_EQ(choice->Caption->Text(), "Français");
    // The wait lets the list open and lay out its items, because clickOn reads their places when
    // the next script is put together.
    EXPECT_EQ(Play("click 300 500\nwait 0.1"), "");
    ASSERT_TRUE(choice->IsOpen());
    EXPECT_TRUE(item("Français")->Find<Toggle>()->On());
    EXPECT_EQ(Play(clickOn("English")), "chose 0");
    EXPECT_FALSE(choice->IsOpen());
    EXPECT_EQ(choice->Caption->Text(), "English");
    EXPECT_EQ(item("English"), nullptr);

    Play("click 300 500\nwait 0.1");
    // Choosing what is already chosen closes the list but is no change, so nobody is called.
    EXPECT_EQ(Play(clickOn("English")), "") << "the same again";
    EXPECT_FALSE(choice->IsOpen());
    auto beside = Add<Button>({900, 100}, R"({"UIRect": {}, "Button": {}})");
    beside->Clicked.Register(beside, [] { journal->Write("beside"); });
    // The press is used up by closing the list. The button under it gets the next one.
    EXPECT_EQ(Play("click 300 500\nwait 0.1\nclick 900 100"), "");
    EXPECT_FALSE(choice->IsOpen()) << "a press beside it only closes the list";
    EXPECT_EQ(Play("click 900 100"), "beside");

    // The index is 0 here. -3 is brought to 0 and changes nothing, 99 becomes 2 and is told, and
    // the silent 1 is not.
    choice->Set(-3);
    choice->Set(99);
    choice->SetSilently(1);
    EXPECT_EQ(journal->Take(), "chose 2");
    // With one option left the index 1 is out of range and goes to 0, which counts as a change.
    choice->SetOptions({"Only"});
    EXPECT_EQ(journal->Take(), "chose 0");
    // An empty list is allowed: the index rests at 0, although there is no option for it, and the
    // caption is cleared.
    choice->SetOptions({});
    EXPECT_EQ(choice->Index(), 0);
    EXPECT_EQ(choice->Caption->Text(), "");
}

// The list opens to the side that has room, no longer than that, and shows the present choice.
TEST_F(ControlsTest, DropDownsOpenWhereThereIsRoom) {
    auto choice = Add<DropDown>({300, 650}, R"({"template": "Interface/DropDown"})");
    struct Case {
        float y;
        int options;
        bool isUp;
    };
    // Three options open downwards unless the button is as low as 100. Fifty fit on neither side,
    // so the side with more room gets them: below at 400, above at 300 on a screen 720 high.
    for (auto [y, options, isUp] :
         {Case{650, 3, false}, {100, 3, true}, {400, 3, false}, {400, 50, false}, {300, 50, true}}) {
        choice->Object().Find<UIRect>()->SetPosition({300, y});
        choice->SetOptions(std::vector<std::string>(std::size_t(options), "Animal"));
        // First, middle and last, for fifty options 0, 25 and 49, so the list has to scroll to its
        // start, into its middle and to its end.
        for (int index : {0, options / 2, options - 1}) {
            choice->SetSilently(index);
            choice->Open();
            RunFrames(1);
            Vector3 list[4], button[4], item[4];
            choice->List->Find<UIRect>()->WorldCorners(list);
            choice->Object().Find<UIRect>()->WorldCorners(button);
            // Child 0 is the item template, so option 0 is child 1.
            choice->ItemTemplate->Parent()->Child(index + 1)->Find<UIRect>()->WorldCorners(item);
            // Corner 0 is the lower left and corner 1 the upper left. An upward list stands with
            // its lower edge on the button's upper one, and a downward list hangs from the
            // button's lower edge.
            EXPECT_NEAR(isUp ? list[0].y : list[1].y, isUp ? button[1].y : button[0].y, 0.01f) << y << " " << options;
            EXPECT_GT(list[0].y, -0.01f) << y << " " << options;
            EXPECT_LT(list[1].y, 720.01f) << y << " " << options;
            // The chosen item lies wholly inside the list, which a long list can only reach by
            // scrolling before it is first shown.
            EXPECT_GT(item[0].y, list[0].y) << index;
            EXPECT_LT(item[1].y, list[1].y) << index;
            choice->Close();
        }
    }
}
