/*
 * Drives the cheat window by played keys and through its component, then reads back the texts it
 * shows. The fixture starts it over the Controls scene, and the helpers reach its parts by their
 * paths, so they depend on the names in its layout. What a command has done is read from
 * CheatConsole, whose log the window shows. The tests go through typing and completion, the
 * cutting of the log into texts, the order and colours of groups, and the room that the log takes
 * from the buttons.
 */
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/platform/services.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/scene/scenes.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tools/devtools/cheat_gui.h"

namespace {
class CheatGuiTest : public FolderTest {
protected:
    void SetUp() override {
        engine::Screen->SetSize(1280, 720);
        engine::LoadScene("Controls");
        CheatGui::Start();
        engine::RunFrames(3);
        gui = engine::FindComponent<CheatGui>();
        ASSERT_TRUE(gui);
    }
    void Play(const char* script) {
        engine::Input->Play(script);
        // Waits until the script has been played, then two frames more, so that the window has
        // dealt with the last key before a test looks at it.
        engine::RunUntil([] { return !engine::Input->Playing(); });
        engine::RunFrames(2);
    }
    Ref<SceneObject> Part(const char* path) { return gui->Object().Child(path); }
    std::string Completion() { return Part("Panel/Entry/Completion")->Find<engine::Label>()->Text(); }
    Ref<engine::TextField> Field() { return Part("Panel/Entry/Command")->Find<engine::TextField>(); }
    std::vector<std::string> LogTexts() {
        std::vector<std::string> texts;
        for (auto& line : Part("Panel/Log/View/Content")->Children())
            texts.push_back(line->Find<engine::Label>()->Text());
        return texts;
    }
    static std::vector<std::string> NamesBelow(const Ref<SceneObject>& parent) {
        std::vector<std::string> names;
        // Hidden children count too, as the buttons of a closed group are inactive. The first
        // label found in or below a child is taken as its name.
        for (auto& child : parent->Children())
            names.push_back(child->FindBelow<engine::Label>(Self::Include, Hidden::Include)->Text());
        return names;
    }
    LogLines log;
    Ref<CheatGui> gui;
};

TEST_F(CheatGuiTest, KeysOpenItAndCompleteWhatIsTyped) {
    EXPECT_FALSE(gui->IsOpen());
    Play("hold control\nkey space\nfree control");
    ASSERT_TRUE(gui->IsOpen());
    EXPECT_TRUE(CheatConsole::IsOpen());
    // "Debug" comes first, and what belongs to no group after it.
    auto content = Part("Panel/Cheats/View/Content");
    EXPECT_EQ(NamesBelow(content), (std::vector<std::string>{"Debug", "Events", "Env"}));
    auto group = content->Child(0)->Find<CheatGroup>();
    auto buttons = content->Child(0)->Child("Buttons");
    EXPECT_FALSE(buttons->Active());
    group->OnToggle();
    EXPECT_EQ(NamesBelow(buttons), (std::vector<std::string>{"TimeScale", "ClearCache", "UnloadUnused"}));

    Field()->Focus();
    Play("type un");
    EXPECT_EQ(Completion(), "UnloadUnused");
    Play("key tab");
    EXPECT_EQ(Field()->Text(), "UnloadUnused");
    // "UnloadUnused" has 12 letters, so the caret stands behind the last one.
    EXPECT_EQ(Field()->Caret(), 12);
    EXPECT_EQ(Completion(), "");
    Play("key return");
    EXPECT_EQ(CheatConsole::Logs().back().Condition, "Resources unloaded");
    EXPECT_TRUE(Field()->Focused());
    // A completion shows only while it adds something. A whole name in other letters, a command
    // with a space after it and an empty field get none; a text that fits no command gets a
    // message in its place.
    for (auto [text, completion] :
         {std::pair("UNLOADUNUSED", ""), {"no", "no command found"}, {"env ", ""}, {"", ""}}) {
        Field()->Set(text);
        EXPECT_EQ(Completion(), completion) << text;
    }
    Field()->Set("nothing of the kind");
    // Nothing fits this text, so tab leaves it as it is. Return runs nothing and doesn't clear it
    // either: the newest line is still that of the command before.
    Play("key tab\nkey return");
    EXPECT_EQ(Field()->Text(), "nothing of the kind");
    EXPECT_EQ(CheatConsole::Logs().back().Condition, "Resources unloaded");

    // It stays while scenes come and go. A command closes it.
    engine::LoadScene("Look");
    engine::RunFrames(2);
    ASSERT_TRUE(gui && gui->IsOpen());
    // The first button is TimeScale, as listed above. It gives the command no number, and the
    // speed becomes 8.
    buttons->Child(0)->Find<engine::Button>()->Press();
    EXPECT_EQ(engine::Time->TimeScale(), 8);
    EXPECT_FALSE(gui->IsOpen());
}

TEST_F(CheatGuiTest, TheLogIsCutAndColored) {
    auto before = LogTexts().size();
    CheatConsole::AppendLog(std::string(20000, 'x'), "trace", LogInfo::Kind::Warning);
    auto texts = LogTexts();
    // A text holds 10000 characters with its tags: 16 for the opening one, 8 for the closing one,
    // which leaves 9976 of the 20000 letters.
    EXPECT_EQ(texts.back(), "<color=\"yellow\">" + std::string(9976, 'x') + "</color>");
    // The next ones begin a new text, and share it.
    CheatConsole::AppendLog("one", "", LogInfo::Kind::Exception);
    CheatConsole::AppendLog("two");
    EXPECT_EQ(LogTexts().back(), "<color=\"red\">one</color>\n<color=\"white\">two</color>");
    // Two lines of 9000 don't fit into one text of 10000, so each begins a new one. The oldest
    // texts have to go, and the count stops at MaxLogCount, or at what it was before if that was
    // more.
    for (int i = 0; i < 9; i++) CheatConsole::AppendLog(std::string(9000, 'a'));
    EXPECT_EQ(LogTexts().size(), std::max(before, std::size_t(gui->MaxLogCount)));

    CheatConsole::AppendLog("three", "where it came from");
    Play("hold control\nkey c\nfree control");
    // Skips the 9000 letters of the line before with its line break, which makes 9001, and 14
    // characters that stand ahead of them. A line with a trace is copied with the trace below it.
    EXPECT_EQ(engine::Services->Calls.back().substr(14 + 9001), "three\nwhere it came from\n");
    EXPECT_EQ(CheatConsole::Logs().back().Condition, "Copied to clipboard.");
}

TEST_F(CheatGuiTest, GroupsTakeTheirPlaceAndColour) {
    auto add = [&](const std::string& name, const std::string& group) {
        gui->AddButton(
            name, 0, [](auto) {}, group);
    };
    // With these eight groups there is surely a place 9. It lies eight places after place 1 and so
    // has to repeat its colour.
    for (int i = 0; i < 8; i++) add("a" + std::to_string(i), "Group " + std::to_string(i));
    add("dearest", "Favorite");
    auto content = Part("Panel/Cheats/View/Content");
    EXPECT_EQ(NamesBelow(content).front(), "Favorite");
    // This group begins open, while "Debug" begins closed.
    EXPECT_TRUE(content->Child(0)->Child("Buttons")->Active());
    EXPECT_EQ(NamesBelow(content)[1], "Debug");
    auto color = [&](int place) { return content->Child(place)->Child("Title")->Find<engine::Renderer>()->Tint(); };
    // There are eight colours.
    EXPECT_EQ(color(1), color(9));
    EXPECT_NE(color(1), color(2));
}

TEST_F(CheatGuiTest, TheLogGrowsIntoTheRoomOfTheButtons) {
    auto height = [&](const char* path) { return Part(path)->Find<engine::UIRect>()->Size().y; };
    float log = height("Panel/Log"), cheats = height("Panel/Cheats");
    // The upper edge of the log. It has to stay where it is, so the 120 are won at the lower edge,
    // where the buttons give up the same height.
    float top = Part("Panel/Log")->Find<engine::UIRect>()->OffsetMax().y;
    gui->OnLogExpandToggle();
    EXPECT_EQ(height("Panel/Log"), log + 120);
    EXPECT_EQ(height("Panel/Cheats"), cheats - 120);
    EXPECT_EQ(Part("Panel/Log")->Find<engine::UIRect>()->OffsetMax().y, top);
    gui->OnLogExpandToggle();
    EXPECT_EQ(height("Panel/Log"), log);
}
}
