/*
 * Covers text that is typed letter by letter with colour marks, player names put into such text,
 * labels that fit their own size, and the rewriting of Arabic and Thai. TypingTextTest types into
 * one label, through ZkTypingText or an added AutoTypingText, and counts the completions.
 * TextFixerTest works on a bare label with a box of its own and ships a term file for each
 * language before it is chosen. The tests step the frames themselves, so times are game time and
 * do not depend on the speed of the machine.
 */
#include "app/player/player_names.h"
#include "core/text/script_localization.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "tests/support/game_test.h"
#include "tests/support/player_test.h"
#include "ui/blink_object.h"
#include "ui/text/arabic_text.h"
#include "ui/text_fixer.h"
#include "ui/typing_text.h"
#include "ui/widgets/text_components.h"

namespace {

// A label 300 wide on which texts are typed.
class TypingTextTest : public PlayerTest {
protected:
    TypingTextTest() {
        auto canvas = engine::SceneObject::Make("Canvas");
        canvas->Add<engine::Canvas>();
        auto object = canvas->AddChild("Text");
        object->Add<engine::UIRect>()->SetSize({300, 200});
        label = object->Add<engine::Label>();
        typing = object->Add<ZkTypingText>();
        typing->TextLabel = label;
        typing->TypingComplete.Register(engine::Nobody, [this] { completed++; });
    }
    // What can be seen so far.
    std::string Visible() const { return label->Text().substr(0, label->Text().find("<color=#00000000>")); }
    engine::Ref<engine::Label> label;
    engine::Ref<ZkTypingText> typing;
    // Counts over all texts typed by the same component, so a test that starts another one sets it
    // back first.
    int completed = 0;
};

TEST_F(TypingTextTest, MarksColourWordsLetterByLetter) {
    // Letters between two @ are coloured one by one, which lets a word be typed without a tag
    // being torn. A colour such as *P* holds for its own pair only, so the b after it is back to
    // #22803A. An open * takes the rest of the text with it, and "a *b" leaves "a "; a single ^
    // just vanishes.
    struct {
        const char* text;
        const char* shown;
    } cases[] = {
        {"a @b@c", "a <color=#22803A>b</color>c"},
        {"@*r*ab@", "<color=#FF0600>a</color><color=#FF0600>b</color>"},
        {"@*P*a@@b@", "<color=#9A00FF>a</color><color=#22803A>b</color>"},
        {"^<b>^a^</b>^ 1:2", "<b>a</b> 1:2"},
        {"a *b", "a "},
        {"a^", "a"},
        {"@ü@", "<color=#22803A>ü</color>"},
    };
    for (auto& [text, shown] : cases) EXPECT_EQ(TypedText(text).getFinalString(), shown) << text;
    // Tags, the pair of ^ with the d in it and :coin: all go, which leaves a, c, a space and e.
    EXPECT_EQ(TypedText::strippedString("a<b>c</b>^d^ :coin:e"), "ac e");

    TypedText word("@*r*wort@");
    std::vector<std::size_t> red;
    for (int tick = 0; !word.IsComplete(); tick++) {
        word.Advance(1 + tick, 1);
        std::string now = word.Now();
        std::size_t count = 0;
        for (auto at = now.find("#FF0600"); at != now.npos; at = now.find("#FF0600", at + 1)) count++;
        red.push_back(count);
    }
    // The first step shows no red letter, the next four show one more each, and the last one adds
    // nothing but completes the word.
    EXPECT_EQ(red, (std::vector<std::size_t>{0, 1, 2, 3, 4, 4}));
}

// The speed is the same on every device, and no word jumps to another line when it is typed.
TEST_F(TypingTextTest, LinesStandStillWhileTheyAreTyped) {
    std::string text;
    while (engine::CountCharacters(text) < 500) text += "Größe: *b*@süß@, กำลังน้ำ ";
    // Cut by characters, because the Thai and German letters take several bytes in UTF-8 and a cut
    // by bytes could split one.
    text = engine::FirstCharacters(text, 500);
    for (int rate : {30, 60, 240}) {
        SCOPED_TRACE(rate);
        completed = 0;
        typing->Init(text);
        double begin = engine::Time->GameTime();
        std::vector<int> lines;
        // At most four seconds of frames, so a text that never ends fails at the count below
        // instead of running forever.
        for (int frame = 0; !completed && frame < 4 * rate; frame++) {
            engine::RunFrame(1.f / float(rate));
            // An empty label has no lines worth comparing, and taking them as the pattern would
            // make the first letter fail.
            if (label->Text().empty()) continue;
            // The label holds the letters still to come as well, behind a transparent colour, so
            // its lines are those of the whole text from the first letter on.
            auto now = label->Layout().lineStarts;
            if (lines.empty()) lines = now;
            ASSERT_EQ(now, lines) << Visible();
        }
        EXPECT_EQ(completed, 1);
        // The two frames of tolerance shrink with the rate: 2.82 seconds are allowed at 30 frames,
        // 2.76 at 240.
        EXPECT_LE(engine::Time->GameTime() - begin, 2.75 + 2.0 / rate);
        // With a single line there would be nothing that could jump, and the comparison above
        // would prove little.
        EXPECT_GT(lines.size(), 5u);
    }
}

TEST_F(TypingTextTest, TwoLettersComeFirstThenThreeAFrame) {
    typing->Init(std::string(60, 'x'));
    ASSERT_TRUE(engine::RunUntil([&] { return !label->Text().empty(); }, 1));
    EXPECT_EQ(Visible(), "xx");
    engine::RunFrames(3);
    // Two letters and three frames of three make 11, and one more or less is allowed for the frame
    // in which the typing began.
    EXPECT_NEAR(double(Visible().size()), 12, 1);
    typing->StopAndClear();
    engine::RunSeconds(1);
    EXPECT_EQ(label->Text(), "");
    // Stopping is no completion, so whoever waits for TypingComplete is not told.
    EXPECT_EQ(completed, 0);
    // An empty text does complete, or whoever waits for it would wait forever.
    typing->Init("");
    engine::RunSeconds(0.5f);
    EXPECT_EQ(completed, 1);
}

TEST_F(TypingTextTest, ANameIsNoMarkup) {
    PlayerState::SetPlayerName("<color=red>@L*e^o");
    // With true the name loses its <, @, * and ^ and is set between two @ of its own, so it cannot
    // open or close a mark of the sentence around it. With false only the < goes.
    EXPECT_EQ(WithNames("Hi #PLAYER, #BABY!", true), "Hi @color=red>Leo@, @Baby@!");
    EXPECT_EQ(WithNames("Hi #PLAYER!", false), "Hi color=red>@L*e^o!");
}

TEST_F(TypingTextTest, APanelTypesItsOwnText) {
    auto panel = label->Object().Parent()->AddChild("Panel")->Add<engine::UIRect>();
    auto next = label->Object().Parent()->AddChild("Next");
    for (bool isSkipped : {false, true}) {
        SCOPED_TRACE(isSkipped);
        engine::Destroy(label->Object().Find<AutoTypingText>());
        // The text is set before the component is added, because AutoTypingText is given none and
        // takes what the label holds.
        label->SetText("Look: @here@!");
        auto panelText = label->Object().Add<AutoTypingText>();
        panelText->TextLabel = label;
        panelText->TextPanel = panel;
        panelText->ContinueObject = next;
        panelText->AutoAdjustPanelHeight = panelText->IsAutoCompleting = true;
        int over = 0;
        panelText->AutoCompleteEvent.Register(engine::Nobody, [&] { over++; });
        engine::RunSeconds(0.53f);
        EXPECT_FALSE(next->Active() || panelText->IsDone);
        // The height follows the whole text while it is still being typed: 40 more than the text
        // needs, but from 80 to 105. A text 30 high would give 70 and so 80, one 70 high would
        // give 110 and so 105.
        EXPECT_EQ(panel->Size().y, std::clamp(label->PreferredSize().y + 40, 80.f, 105.f));
        if (isSkipped) panelText->SkipToEnd();
        // A skipped text has to be over within a frame or two, the other gets the time to type its
        // last letters.
        engine::RunSeconds(isSkipped ? 0.02f : 0.3f);
        EXPECT_TRUE(next->Active() && panelText->IsDone);
        // The colon of the label's text comes out as a comma, so the expected text is built with
        // one.
        EXPECT_EQ(label->Text(), TypedText("Look, @here@!").getFinalString());
        engine::RunSeconds(1.1f);
        // The event comes once for each text, whether it was skipped or typed to its end.
        EXPECT_EQ(over, 1);
    }
}

TEST_F(TypingTextTest, ATextThatFitsItselfKeepsItsSizeWhileItIsTyped) {
    label->Object().Find<engine::UIRect>()->SetSize({300, 60});
    // Without wrapping, a long text can only fit the 300 by getting smaller.
    label->Style().wrap = false;
    auto size = [&] { return label->Layout().fontSize; };
    label->SetText("A text that needs more than three hundred");
    auto fit = label->Object().Add<BestFit>();
    float fitted = size();
    EXPECT_LT(fitted, 32);
    label->SetText("Short");
    EXPECT_EQ(size(), 32) << "it grows again, and no further";
    engine::Destroy(fit);
    // The frame lets the destroyed BestFit go before the style is set back, so that the second
    // half starts from a label that does not fit itself.
    engine::RunFrames(1);
    label->Style().fitFrom = 0;

    label->SetText("A text that needs more than three hundred");
    label->Object().Add<AutoTypingText>();
    auto typed = label->Object().Add<BestFit>();
    // Next to an AutoTypingText the size is measured once, for the whole text. Otherwise the
    // single A would jump to 32, as "Short" did above, and the letters would shrink while they are
    // typed.
    label->SetText("A");
    EXPECT_EQ(size(), fitted);
    // The panel opens again with another text.
    typed->SetEnabled(false);
    // Switching it on again measures anew, now for the A that the label holds, which fits at 32.
    typed->SetEnabled(true);
    EXPECT_EQ(size(), 32);
}

// ---------------------------------------------------------------------- Languages

class TextFixerTest : public GameTest {
protected:
    TextFixerTest() {
        for (auto language : {"Arabic", "Thai"}) Ship("Terms/" + std::string(language) + ".json", "{\"a\": \"b\"}");
        auto object = engine::SceneObject::Make("Label");
        label = object->Add<engine::Label>();
        label->Box = {200, 60};
        label->Style().align = engine::TextAlign::Left;
    }
    engine::Ref<engine::Label> label;
};

TEST_F(TextFixerTest, ArabicRunsFromTheRight) {
    ASSERT_TRUE(ScriptLocalization::SetCurrentLanguage("Arabic"));
    // Text without Arabic letters is left as it is, on its side too; turning it round would make
    // 052 of 250.
    for (auto number : {"250", "12:45"}) {
        FixedText(label, number);
        EXPECT_EQ(label->Text(), number);
        EXPECT_EQ(label->Style().align, engine::TextAlign::Left);
    }
    // The joined forms of s, l, a and m, the last letter first. Latin names keep their order.
    FixedText(label, "سلام Leo");
    EXPECT_EQ(label->Text(), "Leo ﻡﻼﺳ");
    EXPECT_EQ(label->Style().align, engine::TextAlign::Right);

    std::string text;
    for (int i = 0; i < 100; i++) text += i % 10 ? "سلام " : "كتاب ";
    int measured = 0;
    // The width of 200 is that of the label's box, so that a line which passes here needs no
    // further break in the label.
    auto lines = WrapFromTheRight(ShapeArabic(text), 200, [&](const std::string& line) {
        measured++;
        return label->PreferredSize(line).x;
    });
    // The 100 words may cost 250 measurements, two and a half for each. Measuring is the dear
    // part, and trying each line from its start letter by letter would go far beyond that.
    EXPECT_LE(measured, 250);
    label->SetText(lines);
    EXPECT_EQ(label->Lines(), std::ranges::count(lines, '\n') + 1) << "the label breaks nothing itself";
    EXPECT_GT(label->Lines(), 10);
}

TEST_F(TextFixerTest, ThaiShrinksUntilItFits) {
    ASSERT_TRUE(ScriptLocalization::SetCurrentLanguage("Thai"));
    struct {
        float height, least, most;
    } cases[] = {{60, 10, 31}, {0.5f, 1, 1}};
    for (auto& each : cases) {
        label->Box = {200, each.height};
        // FixedText changes the size and the cut of the label, so both are set back for each case.
        label->Style().size = 32;
        label->Style().cut = true;
        FixedText(label, "กำลังซ่อมสะพานเก่าที่ริมน้ำ");
        // In a box 60 high the text ends somewhere below 32 but stays at 10 or more. In one of
        // half a unit nothing can fit, and the search has to stop at 1 rather than reach 0.
        EXPECT_GE(label->Style().size, each.least);
        EXPECT_LE(label->Style().size, each.most);
        EXPECT_FALSE(label->Style().cut);
    }
}

TEST_F(TypingTextTest, TheArrowStaysAtTheEdgeOfAPaperThatStillOpens) {
    auto arrow = label->Object().AddChild("Arrow");
    auto rect = arrow->Add<engine::UIRect>();
    rect->SetAnchors({1, 0}, {1, 0});
    rect->SetPosition({-20, 20});
    arrow->Add<BlinkObject>()->StartBlink();
    engine::RunSeconds(0.1f);
    // Widened after the blinking began, so an arrow that held on to its first place would stay at
    // 150 - 20 = 130.
    label->Object().Find<engine::UIRect>()->SetSize({600, 200});
    engine::RunSeconds(0.1f);
    // The right edge is now 300 from the middle, and the arrow stands 20 before it.
    EXPECT_NEAR(arrow->LocalPosition().x, 280, 0.01f);
}
}
