/*
 * Tries out a dialog, the button that opens it, and a fruit that is dragged with the pointer. The
 * button puts the dialog on the canvas above it and sets the question by a term. A click on Yes or
 * No reaches the dialog's methods through the names given in Describe; the dialog closes itself
 * and tells a yes through its event. The tests make a canvas, play steps as input and look at what
 * is left of the objects.
 */
#include "core/engine.h"
#include "core/events/event.h"
#include "core/text/localize.h"
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "engine/input/input.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/pointer.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

namespace {

// Asks a question, and tells who opened it when the answer is yes.
class QuestionDialog : public Component {
public:
    Ref<Localize> Question;
    OzmEvent<> Agreed;
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Question);
        fields("YesPressed", &QuestionDialog::YesPressed);
        fields("Close", &QuestionDialog::Close);
    }
    void YesPressed() {
        // Destroy leaves the object in place for now, so Agreed can still be invoked after Close.
        // With DestroyNow the event would be gone by then.
        Close();
        Agreed.Invoke();
    }
    void Close() { engine::Destroy(&Object()); }
};
const Register<QuestionDialog> questionDialog("QuestionDialog");

// Opens the dialog. Its pictures are drawn before, so that it is whole in its first frame.
class ResetButton : public Component {
public:
    std::shared_ptr<Template> Dialog;
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Dialog);
        fields("Ask", &ResetButton::Ask);
    }
    void OnStart() override { _drawn = engine::DrawAhead({Dialog}); }
    void Ask() {
        auto canvas = Object().FindAbove<engine::Canvas>();
        auto dialog = engine::Instantiate(Dialog, &canvas->Object());
        dialog->Find<QuestionDialog>()->Question->SetTerm("reset_game");
    }

private:
    std::shared_ptr<engine::Pending> _drawn;
};
const Register<ResetButton> resetButton("ResetButton");

constexpr auto dialogTemplate = R"(
{
    "template": "Interface/Panel",
    "UIRect": {"Size": [560, 300]},
    "QuestionDialog": {"Question": "Question"},
    "children": [
        {"template": "Interface/Title", "name": "Question", "UIRect": {"Top": 50, "Size": [480, 80]}},
        {"template": "Interface/PaperButton", "name": "No", "UIRect": {"Left": 40, "Bottom": 40}, "Term": "no", "Click": "Close"},
        {"template": "Interface/GoldButton", "name": "Yes", "UIRect": {"Right": 40, "Bottom": 40}, "Term": "yes", "Click": "YesPressed"}
    ]
}
)";

class ScreenRecipe : public ContentFolderTest {
protected:
    ScreenRecipe() {
        // The dialog is built from the game's own templates and terms, so the content is read from
        // the sources, while the two other folders belong to the test.
        engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
        canvas = Make("Canvas");
        canvas->Add<engine::Canvas>();
    }
    void Play(std::string_view steps) {
        engine::Input->Play(steps);
        EXPECT_TRUE(engine::RunUntil([] { return !engine::Input->Playing(); }));
    }
    Ref<SceneObject> canvas;
};

// The screen is 1280 x 720, so the dialog's lower left corner is at 360, 210.
TEST_F(ScreenRecipe, TheDialogTellsOfAYes) {
    // The corner follows from (1280 - 560) / 2 and (720 - 300) / 2. Seen from it the clicks are at
    // 120, 70 and 440, 70, which hit No at the left and Yes at the right.
    for (auto [click, agreed] : {std::pair("click 480 280", 0), std::pair("click 800 280", 1)}) {
        int answers = 0;
        auto reset = Make("Reset", canvas)->Add<ResetButton>();
        // Set before the first frame, in which OnStart hands it to DrawAhead.
        reset->Dialog = Template::Read(dialogTemplate, "Menus/Question.template");
        engine::RunFrames(1);
        reset->Ask();
        auto question = canvas->FindBelow<QuestionDialog>();
        question->Agreed.Register(Nobody, [&] { answers++; });
        engine::RunFrames(2);
        Play(click);
        EXPECT_EQ(answers, agreed);
        EXPECT_FALSE(question);
    }
}

TEST_F(ScreenRecipe, TheDialogSpeaksThePlayersLanguage) {
    auto dialog = engine::Instantiate(Template::Read(dialogTemplate, "Menus/Question.template"), canvas);
    dialog->Find<QuestionDialog>()->Question->SetTerm("reset_game");
    ScriptLocalization::SetCurrentLanguage("German");
    for (auto& text : dialog->FindAllBelow<Localize>())
        EXPECT_EQ(text->Object().Find<engine::Label>()->Text(), Localizer::Key(text->Term));
    // The loop would also pass if the labels and Localizer had both kept the old language; a fixed
    // word would not.
    EXPECT_EQ(dialog->Child("Yes/Label")->Find<engine::Label>()->Text(), "Ja");
}

// Follows the finger. Let go over the basket it is gone, elsewhere it flies back.
class Fruit : public Component, public engine::PointerListener {
public:
    bool TakesDrags() const override { return true; }
    void OnDragBegin(const engine::PointerEvent&) override { _home = Object().Position(); }
    void OnDrag(const engine::PointerEvent& event) override {
        // Moving by the way of the finger, and not to its place, keeps the spot where the fruit
        // was grabbed under it.
        Object().SetPosition(Object().Position() + Vector3(event.delta.x, event.delta.y, 0));
    }
    void OnDragEnd(const engine::PointerEvent& event) override {
        // The fruit itself may lie under the finger too, so the elements there are searched by
        // name. The return also keeps a destroyed fruit from being sent home.
        for (auto& element : engine::Pointer->ElementsAt(event.position))
            if (element->Name() == "Basket") return engine::Destroy(&Object());
        engine::Move(&Object(), _home, 0.3f).With(Ease::OutBack);
    }

private:
    Vector3 _home;
};
const Register<Fruit> fruit("Fruit");

TEST_F(ScreenRecipe, FruitGoesIntoTheBasket) {
    auto add = [&](std::string_view json) {
        auto read = Template::Read(json, "Test.template");
        return engine::Instantiate(read, canvas, read->Name());
    };
    add(R"({"name": "Basket", "UIRect": {"Left": 800, "Bottom": 100}, "Image": {}})");
    auto apple = add(R"({"name": "Apple", "UIRect": {"Left": 100, "Bottom": 100}, "Image": {}, "Fruit": {}})");
    engine::RunFrames(2);
    auto home = apple->Position();
    Play("drag 150 150 500 500 0.2");
    // The fruit is about 350 off in both directions when the steps end; its way home takes 0.3 of
    // the next 0.5 seconds.
    EXPECT_GT(engine::Distance(apple->Position(), home), 100);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(apple->Position(), home);
    Play("drag 150 150 850 150 0.2");
    EXPECT_FALSE(apple);
}
}
