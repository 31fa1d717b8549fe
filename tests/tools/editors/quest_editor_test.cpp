/*
 * Drives the quest editor the way a user does, by pressing buttons and filling fields in its
 * scene, and then compares the quest file on disk with what it should hold. Most tests write a
 * small quest file, open the scene, act on the panel, press Save and read the file back. The
 * shared fixture works in a folder of its own, and its helpers find objects by path under the
 * panel, so the paths here have to match the scene. The graph tests build on the same fixture and
 * look at boxes and edges, while the last test opens the quest panel over the level editor and
 * uses that editor's fixture. A quest file has to be written before the scene opens, or be brought
 * in later with Revert.
 */
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "board/model/game_resource_manager.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/platform/app.h"
#include "engine/render/text/label.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "progression/feat_chain.h"
#include "services/achievement_service.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "tests/tools/editors/editor_test.h"
#include "tools/editors/quests/object_map_fields.h"
#include "tools/editors/quests/quest_graph.h"
#include "tools/editors/quests/quest_io.h"
#include "tools/editors/quests/quest_panel.h"
#include "tools/editors/quests/quest_popups.h"
#include "tools/editors/quests/quest_validation.h"
#include "tools/editors/widgets.h"
#include <csignal>

namespace {
using gs::data::Data, gs::data::Dictionary, gs::data::JSON;
using Lines = std::vector<std::string>;

// The quest editor, on quests of its own.
class QuestEditorTest : public FolderTest {
protected:
    // The content is copied first and the engine is then pointed at the copy, so saving or
    // breaking the quest file in a test leaves the source folder as it was.
    QuestEditorTest() {
        std::filesystem::copy(SourceDir("/content"), folder + "/content", std::filesystem::copy_options::recursive);
        engine::Files->SetFolders(folder + "/content", folder + "/kept", folder + "/temporary");
        engine::Screen->SetSize(1280, 720);
    }
    // ASSERT_TRUE in a helper returns from the helper alone. The test goes on after a failure
    // here, so later failures can be mere consequences of the first one.
    void WriteFile(const std::string& text) { ASSERT_TRUE(engine::Files->Write(File(), text)); }
    // The result of Read is dereferenced without a check, so the file has to exist. An empty file
    // is fine and gives an empty string.
    std::string FileText() { return *engine::Files->Read(File()); }
    std::string File() { return folder + "/content/Configs/QuestConfig.json"; }

    // Formulas count as wrong until the client is initialised, so the wait comes before anything
    // is typed or saved. The three frames after it let the scene settle.
    void Open() {
        ASSERT_TRUE(engine::LoadScene("QuestEditor"));
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::QuboClient().IsGSInitialized(); }));
        engine::RunFrames(3);
    }
    void OpenWith(const std::string& quests) {
        WriteFile(quests);
        Open();
    }

    // What a maker does.
    static Ref<SceneObject> Part(const std::string& path) {
        // The object is looked up again on each call, so a path stays usable after the panel has
        // rebuilt its rows.
        return engine::FindObject("QuestEditor/Panel")->Child(path);
    }
    // The button may sit on the named object or below it. One frame runs after the press, so
    // callers can check the outcome at once.
    static void Press(const std::string& path) {
        ASSERT_TRUE(Part(path)) << path;
        Part(path)->FindBelow<engine::Button>(Self::Include)->Press();
        engine::RunFrames(1);
    }
    // No frame runs here, unlike in Press. Tests that look at the panel right after a Write
    // therefore expect it to react within Set itself.
    static void Write(const std::string& path, const std::string& text) {
        ASSERT_TRUE(Part(path)) << path;
        Part(path)->FindBelow<engine::TextField>(Self::Include)->Set(text);
    }
    // Dialogs exist in the scene while they are hidden, so finding one proves little. Checking
    // that it is active shows that the step before really asked for a name.
    static void Answer(const std::string& dialog, const std::string& text) {
        ASSERT_TRUE(Part(dialog)->Active());
        Write(dialog + "/Plate/Input", text);
        Press(dialog + "/Plate/Buttons/Ok");
    }
    // Goes by the Id of the list element and not by an object path, so quest names with dots or
    // spaces need no special care. Gives an empty reference for an unknown id, which Choose and
    // PressOn assert on and which tests can use directly.
    static Ref<SceneObject> Row(const std::string& id) {
        for (auto& each : *Part("List/All/Rows/View/Content")->Find<ObjectMapList>())
            if (each->Id == id) return &each->Object();
        return {};
    }
    // Sets the toggle on rather than flipping it, so choosing the quest that is already chosen
    // does not switch it off.
    static void Choose(const std::string& id) {
        ASSERT_TRUE(Row(id)) << id;
        Row(id)->Find<engine::Toggle>()->Set(true);
        engine::RunFrames(1);
    }
    static void PressOn(const std::string& id, const char* button) {
        ASSERT_TRUE(Row(id)) << id;
        Row(id)->Child(button)->Find<engine::Button>()->Press();
        engine::RunFrames(1);
    }
    // Each id is followed by a space, the last one too: quests a and b give "a b ", and an empty
    // list gives "". The order is that of the rows, so comparisons check the order as well.
    static std::string Ids() {
        std::string ids;
        for (auto& each : *Part("List/All/Rows/View/Content")->Find<ObjectMapList>()) ids += each->Id + " ";
        return ids;
    }
    static std::string TextOf(const std::string& path) { return Part(path)->Find<engine::Label>()->Text(); }
    // An empty string means that the error dialog is hidden. Its text is read only while it is
    // active, so an old message left in the label isn't taken for a new error.
    static std::string Error() {
        return Part("ErrorDialog")->Active() ? TextOf("ErrorDialog/Plate/Body/Text") : std::string();
    }
    // A quest on a single line with one requirement and no rewards. The unlock formula is pasted
    // in unescaped, so it must not contain quotes or backslashes.
    static std::string Quest(const std::string& unlock) {
        return R"({"unlock": {"eval": ")" + unlock + R"("}, "completion": {"r": {"eval": "coins", "target": 2}}})";
    }
    // Compares by line number and returns the new text of each line that differs, or "" where the
    // new text has ended. An inserted line shifts the rest: "a\nb" against "a\nc\nb" gives "c" and
    // "b". It suits edits that keep the number of lines.
    static Lines Changed(const std::string& before, const std::string& after) {
        auto a = engine::Split(before, '\n'), b = engine::Split(after, '\n');
        Lines changed;
        for (std::size_t i = 0; i < std::max(a.size(), b.size()); i++)
            if (i >= a.size() || i >= b.size() || a[i] != b[i]) changed.emplace_back(i < b.size() ? b[i] : "");
        return changed;
    }

    // The clone name doesn't tell several rows apart. A test with more than one requirement takes
    // the children of Content by index instead.
    static constexpr auto requirement = "List/Quest/Root/Parts/Requirements/Rows/View/Content/QuestRequirement(Clone)";
    static constexpr auto reward = "List/Quest/Root/Parts/Rewards/Rows/View/Content/QuestReward(Clone)";
    LogLines log;
};

TEST_F(QuestEditorTest, ASaveChangesOnlyWhatWasEdited) {
    Open();
    auto before = FileText();
    // Saving without an edit must give back the same bytes, layout included. This comes first
    // because the comparison of single lines below relies on it.
    Press("Bar/Save");
    EXPECT_EQ(Error(), "");
    EXPECT_EQ(FileText(), before);
    Choose("wins_1");
    Write(std::string(requirement) + "/Target", "4");
    Press("Bar/Save");
    // One line differs although the whole file was written. Setting the target back to 3
    // afterwards must restore the exact original text, so an edit leaves no trace in the layout.
    EXPECT_EQ(Changed(before, FileText()),
              Lines{R"(        "completion": {"wins": {"eval": "stats.global.wins", "target": 4}},)"});
    Write(std::string(requirement) + "/Target", "3");
    Press("Bar/Save");
    EXPECT_EQ(FileText(), before);
}

TEST_F(QuestEditorTest, CommentsStayWhenAQuestGetsAnotherName) {
    // The text has comments after two opening braces and a key that contains a dot. A save that
    // simply wrote the parsed data out again would lose the comments, and one that took "b.b" for
    // a path would miss the quest.
    OpenWith("{ // all\n    \"a\": { // the first\n        \"unlock\": {\"eval\": \"true\"}\n    },\n    \"b.b\": "
             "{\"unlock\": "
             "{\"eval\": \"true\"}}\n}\n");
    PressOn("a", "Rename");
    Answer("EntryDialog", "first fruit");
    // After the rename the row is known by its new id. The edit of the formula then has to find
    // its place in the file under a key that the file doesn't have yet.
    Choose("first fruit");
    Write("List/Quest/Root/Head/Unlock/Input", "coins > 5");
    PressOn("b.b", "Rename");
    Answer("EntryDialog", "c.c");
    Press("Bar/Save");
    EXPECT_EQ(FileText(),
              "{ // all\n    \"first fruit\": { // the first\n        \"unlock\": {\"eval\": \"coins > 5\"}\n    "
              "},\n    \"c.c\": {\"unlock\": {\"eval\": \"true\"}}\n}\n");
}

TEST_F(QuestEditorTest, QuestsAreMadeRenamedAndDeleted) {
    OpenWith("{\"a.b\": " + Quest("true") + ", \"c\": " + Quest("true") + "}");
    EXPECT_EQ(TextOf("List/All/Count"), "2 total quests");
    Press("List/All/New");
    Answer("EntryDialog", "d");
    // A new quest goes to the end of the list, and the count follows before anything is saved.
    EXPECT_EQ(Ids(), "a.b c d ");
    EXPECT_EQ(TextOf("List/All/Count"), "3 total quests");
    Press("Bar/Save");
    auto saved = JSON::Parse<Dictionary>(FileText());
    // A new quest starts with one requirement, one reward and an unlock formula that is valid, so
    // it can be saved without further edits.
    EXPECT_EQ(JSON::Stringify(*saved.Find("d")),
              R"({"completion":{"requirement1":{"target":1,"eval":"first_launch","label":""}},)"
              R"("rewards":{"reward1":{"type":"None","id":"","value":1}},"unlock":{"eval":"true"}})");

    // No quest takes the place of another.
    Press("List/All/New");
    Answer("EntryDialog", "a.b");
    EXPECT_EQ(Error(), "There is a quest 'a.b' already.");
    Press("ErrorDialog/Plate/Buttons/Ok");
    PressOn("c", "Rename");
    Answer("EntryDialog", "a.b");
    EXPECT_EQ(Error(), "There is a quest 'a.b' already.");
    Press("ErrorDialog/Plate/Buttons/Ok");
    // Both refused names leave the list as it was: neither a second a.b nor a renamed c appears.
    EXPECT_EQ(Ids(), "a.b c d ");

    Choose("a.b");
    EXPECT_TRUE(Part("List/Quest/Root")->Active());
    PressOn("a.b", "Delete");
    EXPECT_EQ(TextOf("ConfirmationDialog/Plate/Description"), "Are you sure you want to delete a.b?");
    Press("ConfirmationDialog/Plate/Buttons/Cancel");
    EXPECT_EQ(Ids(), "a.b c d ");
    PressOn("a.b", "Delete");
    Press("ConfirmationDialog/Plate/Buttons/Ok");
    EXPECT_EQ(Ids(), "c d ");
    EXPECT_FALSE(Part("List/Quest/Root")->Active()) << "what was shown is gone";

    // The deletion was never saved, and the file still holds the three quests from the save above.
    // Reverting therefore brings a.b back at its old place.
    Press("Bar/Revert");
    Press("ConfirmationDialog/Plate/Buttons/Ok");
    EXPECT_EQ(Ids(), "a.b c d ");
    Press("Bar/Save");
    EXPECT_EQ(JSON::Parse<Dictionary>(FileText()).Count(), 3u);
}

// Others go on asking about a quest that has a new name, and a deleted one isn't missed without a word.
TEST_F(QuestEditorTest, FormulasFollowAQuestToItsNewName) {
    // These formulas hold near misses on purpose. In quests.ab.a the quest is ab, which merely
    // begins with a, and the last a is a field. In x.quests.a the word quests isn't the start of
    // the path, so no quest is meant.
    OpenWith("{\"a\": " + Quest("true") + ", \"ab\": " + Quest("quests.a.state >= 4 && quests.a.age > quests.ab.a") +
             ", \"c\": " + Quest("x.quests.a") + "}");
    PressOn("a", "Rename");
    Answer("EntryDialog", "a new one");
    PressOn("ab", "Rename");
    Answer("EntryDialog", "b");
    Press("Bar/Save");
    EXPECT_EQ(Error(), "");
    auto saved = JSON::Parse<Dictionary>(FileText());
    // The name with spaces can't follow a dot, so it is put in brackets and quotes, while b keeps
    // the dotted form. Both renames meet in this one formula: quests.a became quests["a new one"],
    // and quests.ab.a became quests.b.a with its last a untouched.
    EXPECT_EQ(Data::Get<std::string>(saved, "b.unlock.eval"),
              "quests[\"a new one\"].state >= 4 && quests[\"a new one\"].age > quests.b.a");
    EXPECT_EQ(Data::Get<std::string>(saved, "c.unlock.eval"), "x.quests.a");
    // The warning names the quest b by its new name. It leaves out c, whose x.quests.a doesn't
    // refer to the deleted quest.
    PressOn("a new one", "Delete");
    EXPECT_EQ(TextOf("ConfirmationDialog/Plate/Description"),
              "Are you sure you want to delete a new one? It is missed in the formulas of b.");
}

TEST_F(QuestEditorTest, TheWindowStaysOpenForWhatIsNotSaved) {
    OpenWith("{\"a\": " + Quest("true") + "}");
    bool isKept = false;
    PressOn("a", "Rename");
    Answer("EntryDialog", "b");
    // The handler answers through the flag it is given: true keeps the window open. The rename
    // hasn't been saved, so the editor must ask first, and Cancel must leave the rename in place.
    engine::App->Closing.Invoke(isKept);
    EXPECT_TRUE(isKept);
    ASSERT_TRUE(Part("ConfirmationDialog")->Active());
    Press("ConfirmationDialog/Plate/Buttons/Cancel");
    EXPECT_EQ(Ids(), "b ");

    // Somebody else has written the file.
    auto theirs = "{\"z\": " + Quest("true") + "}";
    WriteFile(theirs);
    // The file no longer holds what the editor loaded, so Save asks instead of writing. Until Ok
    // is pressed the other text stays on disk; afterwards it is replaced as a whole, and z is
    // gone.
    Press("Bar/Save");
    ASSERT_TRUE(Part("ConfirmationDialog")->Active());
    EXPECT_EQ(FileText(), theirs);
    Press("ConfirmationDialog/Plate/Buttons/Ok");
    EXPECT_EQ(FileText(), "{\"b\": " + Quest("true") + "}");
}

TEST_F(QuestEditorTest, AQuestTakesTheNameOfADeletedOne) {
    OpenWith("{\n    \"a\": " + Quest("true") + ",\n    \"b\": " + Quest("coins > 5") +
             ",\n    \"c\": " + Quest("leaves") + "\n}\n");
    // The quest on show is neither the deleted nor the renamed one. This way the test sees what
    // those two steps do to a panel that shows something else.
    Choose("c");
    PressOn("b", "Delete");
    Press("ConfirmationDialog/Plate/Buttons/Ok");
    PressOn("a", "Rename");
    Answer("EntryDialog", "b");
    Press("Bar/Save");
    // The saved b has the formula "true" of the former a and stands in its place. Had the save
    // matched quests by name alone, the formula "coins > 5" or the position of the deleted b could
    // have survived.
    EXPECT_EQ(FileText(), "{\n    \"b\": " + Quest("true") + ",\n    \"c\": " + Quest("leaves") + "\n}\n");
    // The new name has emptied the panel.
    EXPECT_FALSE(Part("List/Quest/Root")->Active());
    Choose("c");
    EXPECT_TRUE(Part("List/Quest/Root")->Active());
}

TEST_F(QuestEditorTest, PartsOfAQuestComeAndGo) {
    OpenWith("{\"a\": " + Quest("true") + "}");
    Choose("a");
    Press("List/Quest/Root/Parts/Requirements/New");
    Press("List/Quest/Root/Parts/Requirements/New");
    Press("List/Quest/Root/Parts/Rewards/New");
    // The rows are collected before the deletion, so rows[2] goes on meaning the third requirement
    // after the second has been removed.
    auto rows = Part("List/Quest/Root/Parts/Requirements/Rows/View/Content")->Children();
    ASSERT_EQ(rows.size(), 3u);
    rows[1]->Child("Delete")->Find<engine::Button>()->Press();
    rows[2]->Child("Condition")->FindBelow<engine::TextField>()->Set("leaves");
    auto type = Part(reward)->Child("Type")->FindBelow<engine::DropDown>();
    EXPECT_EQ(type->Options[0], "None");
    // The list is set by index, so the name is first looked up among the options and the test
    // doesn't depend on their order.
    type->Set(int(std::ranges::find(type->Options, "RAINBOW") - type->Options.begin()));
    Write(std::string(reward) + "/Amount", "3");
    Press("Bar/Save");
    EXPECT_EQ(Error(), "");
    auto saved = JSON::Parse<Dictionary>(FileText());
    // The two new requirements were named requirement2 and requirement3. Deleting the first of
    // them doesn't renumber the other, so requirement3 follows r directly.
    EXPECT_EQ(JSON::Stringify(Data::Get<Dictionary>(saved, "a.completion")),
              R"({"r":{"eval":"coins","target":2},"requirement3":{"target":1,"eval":"leaves","label":""}})");
    EXPECT_EQ(JSON::Stringify(Data::Get<Dictionary>(saved, "a.rewards")),
              R"({"reward1":{"type":"RAINBOW","id":"","value":3}})");
}

// Three fields name the thing that a reward unlocks. Each shows what the others chose.
TEST_F(QuestEditorTest, TheFieldsOfAThingAgree) {
    OpenWith("{\"a\": " + Quest("true") + "}");
    Choose("a");
    Press("List/Quest/Root/Parts/Rewards/New");
    auto things = Part(reward)->Child("Things");
    auto unlock = things->Child("Unlock")->FindBelow<engine::TextField>();
    auto booster = things->Child("Booster")->FindBelow<engine::DropDown>();
    auto animal = things->Child("Animal")->FindBelow<engine::DropDown>();
    // Joins the text field, the booster list and the animal list in this order. "RAINBOW RAINBOW
    // NONE" means that the text and the booster agree and that no animal is chosen.
    auto shown = [&] {
        auto choice = [](auto& list) { return list->Options[std::size_t(list->Index())]; };
        return unlock->Text() + " " + choice(booster) + " " + choice(animal);
    };
    auto choose = [](auto& list, const char* name) {
        list->Set(int(std::ranges::find(list->Options, name) - list->Options.begin()));
    };
    choose(booster, "RAINBOW");
    EXPECT_EQ(shown(), "RAINBOW RAINBOW NONE");
    // A thing is a booster or an animal, not both. Choosing Zebra has to rewrite the text and also
    // put the booster list back to NONE.
    choose(animal, "Zebra");
    EXPECT_EQ(shown(), "Zebra NONE Zebra");
    // The same link in the other direction: typed text selects the matching booster and clears the
    // animal.
    unlock->Set("BOMB");
    EXPECT_EQ(shown(), "BOMB BOMB NONE");
}

TEST_F(QuestEditorTest, LookingAtAQuestLeavesItAsItIs) {
    // The rewards hold a type and an id that the editor doesn't know, and one is empty. Fields
    // filled from such data could easily write a default back into it.
    auto text =
        R"({"a": {"unlock": {"eval": "true"}, "rewards": {"r": {"type": "Stranger", "id": "nobody"}, "s": {}}},)"
        R"( "b": {"unlock": {"eval": "a"}, "completion": {"r": {"eval": "b"}}}})";
    OpenWith(text);
    // Going from a to b and back fills the same panel with different quests. A field that stored
    // its value while being filled would change one of them, and the comparison of the whole text
    // would show it.
    for (auto* id : {"a", "b", "a"}) Choose(id);
    Press("Bar/Save");
    EXPECT_EQ(Error(), "");
    EXPECT_EQ(FileText(), text);
}

TEST_F(QuestEditorTest, NothingIsSavedWhileAFormulaIsWrong) {
    auto text = "{\"a\": " + Quest("true") + ", \"b\": " + Quest("true") + "}";
    OpenWith(text);
    // The panel shows b, then a, then b again before the edit. If a field were still tied to an
    // earlier quest, the message below would name a instead of b.
    Choose("b");
    Choose("a");
    Choose("b");
    auto ring = Part("List/Quest/Root/Head/Unlock/Input/Wrong");
    EXPECT_FALSE(ring->Active());
    Write("List/Quest/Root/Head/Unlock/Input", "maxLevel >=");
    // The ring appears without a frame or a save in between, so the formula is checked as it is
    // typed.
    EXPECT_TRUE(ring->Active());
    Press("Bar/Save");
    EXPECT_EQ(Error(),
              "You cannot save until you correct the following problems:\n<color=maroon>Unlock condition for quest "
              "'b'</color>");
    EXPECT_EQ(FileText(), text);
    Press("ErrorDialog/Plate/Buttons/Ok");
    Write("List/Quest/Root/Head/Unlock/Input", "maxLevel >= 3");
    EXPECT_FALSE(ring->Active());
    Press("Bar/Save");
    EXPECT_NE(FileText(), text);
}

TEST_F(QuestEditorTest, ABrokenFileLeavesTheQuestsThatAreShown) {
    OpenWith("{\"a\": " + Quest("true") + "}");
    // The fault is on the second line of this text, which is why the message is searched for ":2".
    // The failed load must not empty the list, so a stays.
    WriteFile("{\n\"a\": }");
    Press("Bar/Revert");
    Press("ConfirmationDialog/Plate/Buttons/Ok");
    EXPECT_NE(Error().find(":2"), std::string::npos) << Error();
    EXPECT_EQ(Ids(), "a ");
    // An empty one has none, and stays empty.
    WriteFile("");
    Press("Bar/Revert");
    Press("ConfirmationDialog/Plate/Buttons/Ok");
    EXPECT_EQ(Ids(), "");
    Press("Bar/Save");
    // A file without quests is written back as empty text, not as a pair of braces.
    EXPECT_EQ(FileText(), "");
}

TEST_F(QuestEditorTest, ValidationNamesEachWrongFormula) {
    EXPECT_FALSE(QuestValidationUtil::IsExpressionValid("true")) << "without the game's client";
    Open();
    // Each quest is a case of its own: a has one empty and one good requirement, b has no unlock
    // formula, and c isn't a map at all. The last two are reported as wrong unlock conditions
    // instead of being skipped.
    auto quests =
        JSON::LaxParse<Dictionary>("{a:{unlock:{eval:'true'},completion:{x:{eval:''},y:{eval:'coins'}}},b:{},c:5}");
    EXPECT_EQ(QuestValidationUtil::ValidateQuests(quests).Errors,
              (Lines{"Requirement condition 'x' for quest 'a'", "Unlock condition for quest 'b'",
                     "Unlock condition for quest 'c'"}));
    for (auto* good : {"first_launch", "quests.a.state >= 4", "stats.global.wins", "a && b || c > 2"})
        EXPECT_TRUE(QuestValidationUtil::IsExpressionValid(good)) << good;
    // Covers an empty formula, a missing right side, an open bracket and two names with no
    // operator between them.
    for (auto* bad : {"", "a >=", "(a", "a b"}) EXPECT_FALSE(QuestValidationUtil::IsExpressionValid(bad)) << bad;
}

TEST_F(QuestEditorTest, AKeyOfThePlayersStateBecomesTheFormula) {
    OpenWith("{\"a\": " + Quest("true") + "}");
    Choose("a");
    auto state = ServiceManager::QuboClient().State();
    // The state mixes kinds of values on purpose. Of these, wins and open are offered below, while
    // list and half are not.
    Data::Set(state, "zoo", JSON::LaxParse<Dictionary>("{lion:{wins:7,list:[1],half:0.5},open:true}"));
    // A key with a dot that holds a map leads nowhere else.
    Data::Get<Dictionary>(state, "zoo").Set("a.b", Data::Obj("c", 1));
    Press("List/Quest/Root/Head/Unlock/Keys");
    EXPECT_TRUE(Part("SmartSelectionDialog/Plate/Body/Keys/View/Content")->Child(0)->Active())
        << "whatever the formula is";
    // The search text is in capitals and still finds the keys under zoo, so case doesn't matter.
    Write("SmartSelectionDialog/Plate/Input", "ZOO");
    Lines shown;
    for (auto& each : *Part("SmartSelectionDialog/Plate/Body/Keys/View/Content")->Find<ObjectMapList>())
        if (each->Object().Active())
            shown.push_back(each->Id + " " + each->Object().Child("Value")->Find<engine::Label>()->Text());
    // The dot inside the key a.b is escaped with a backslash, which keeps it apart from the dots
    // between levels. Without it the path would read as a map a that holds a map b.
    EXPECT_EQ(shown, (Lines{"zoo.lion.wins Value:<color=lime>7</color>", "zoo.open Value:<color=lime>True</color>",
                            "zoo.a\\.b.c Value:<color=lime>1</color>"}));
    for (auto& each : *Part("SmartSelectionDialog/Plate/Body/Keys/View/Content")->Find<ObjectMapList>())
        if (each->Id == "zoo.lion.wins") each->Object().Find<engine::Toggle>()->Set(true);
    Press("SmartSelectionDialog/Plate/Buttons/Ok");
    Press("Bar/Save");
    EXPECT_EQ(Data::Get<std::string>(JSON::Parse<Dictionary>(FileText()), "a.unlock.eval"), "zoo.lion.wins");
}

TEST_F(QuestEditorTest, FieldsStoreOnlyWhatIsAValueOfTheirKind) {
    using enum BackingDataType;
    struct Case {
        BackingDataType type;
        const char *text, *stored;
    };
    // A value must fit as a whole: "12a" isn't cut to 12, and 3000000000 is above 2147483647, the
    // largest 32-bit int. A refused value leaves "{}", so the outer map "a" isn't created either.
    for (auto [type, text, stored] : {Case{Int, "12", R"({"a":{"b":12}})"},
                                      {Int, "12a", "{}"},
                                      {Int, "3000000000", "{}"},
                                      {String, "12a", R"({"a":{"b":"12a"}})"},
                                      {Bool, "TRUE", R"({"a":{"b":true}})"},
                                      {Bool, "yes", "{}"}}) {
        auto record = Dictionary::New();
        ObjectMapElementUtils::UpdateContext("a.b", record, text, type);
        EXPECT_EQ(JSON::Stringify(record), stored) << text;
    }

    // A template with just a toggle and the field on the same object is enough to test the field
    // without the editor's scene.
    engine::Files->Write(folder + "/content/Switch.template", R"({"Toggle": {}, "ObjectMapToggle": {"Toggle": "."}})");
    auto field = engine::Instantiate("Switch")->Find<ObjectMapToggle>();
    std::string told;
    field->ChangedEvent.Register(engine::Nobody, [&](const std::string& text) { told += text + " "; });
    auto first = Data::Obj("on", true), second = Data::Obj("on", false);
    // The same field goes on with another record.
    for (auto& record : {first, second}) field->Init("On", "on", record, Bool);
    field->Object().Find<engine::Toggle>()->Set(true);
    // The two calls of Init report True and False as the toggle takes over each record's value,
    // and the press then reports True. Listeners are thus told of values that come from a record
    // as well.
    EXPECT_EQ(told, "True False True ");
    // The first record still holds true although the toggle went to false for the second one. The
    // field must therefore change over to the new record before it moves the toggle.
    EXPECT_EQ(JSON::Stringify(second) + JSON::Stringify(first), R"({"on":true}{"on":true})");
}

TEST_F(QuestEditorTest, AHintShowsWhileItIsNeeded) {
    Open();
    Choose("wins_2");
    auto field = Part("List/Quest/Root/Head/Unlock/Input")->Find<engine::TextField>();
    auto hint = Part("List/Quest/Root/States");
    EXPECT_FALSE(hint->Active());
    // The hint needs two things at once: focus on the field and a formula that names states. The
    // steps below take away one at a time, and each time the hint has to go.
    field->Focus();
    EXPECT_TRUE(hint->Active()) << "it names states";
    field->Set("coins");
    EXPECT_FALSE(hint->Active());
    field->Set("quests.a.state");
    EXPECT_TRUE(hint->Active());
    field->Unfocus();
    EXPECT_FALSE(hint->Active());

    Press("Bar/Tabs/Graph");
    for (bool isOpen : {false, true}) {
        Part("Graph/Legend/Switch")->Find<engine::Toggle>()->Set(isOpen);
        EXPECT_EQ(Part("Graph/Legend/Colours")->Active(), isOpen);
    }
}

TEST_F(QuestEditorTest, AKillWhileItSavesLeavesAWholeFile) {
    auto before = FileText(), after = before;
    // The text `"target": 3` is 11 characters long, so this swaps its first occurrence for the
    // same text with a 4. The result is what a completed save of the child process looks like.
    after.replace(after.find("\"target\": 3"), 11, "\"target\": 4");
    for (int i = 0; i < 20; i++) {
        auto child = Launch([] {
            QuestIO io;
            io.LoadQuests();
            auto wins = Data::Get<Dictionary>(io.Quests, "wins_1.completion.wins");
            // The target alternates between 4 and 3, since 7 - 4 = 3 and 7 - 3 = 4, so each save
            // really changes the file. The loop has no end of its own; the child stops when it is
            // killed.
            for (int target = 4;; target = 7 - target) {
                wins.Set("target", target);
                io.SaveQuests();
            }
        });
        // The wait grows from 2 ms in the first round to 2000 + 700 * 19 = 15300 microseconds in
        // the last, so the kills land at different moments of a save.
        usleep(useconds_t(2000 + 700 * i));
        // A process can't catch SIGKILL, so the child gets no chance to finish or tidy up.
        // Whatever is on disk then is what the next start would read.
        kill(child, SIGKILL);
        Await(child);
        auto text = FileText();
        EXPECT_TRUE(text == before || text == after) << text;
    }
}

TEST_F(QuestEditorTest, PlayersMeetWhatWasSaved) {
    Open();
    Choose("wins_1");
    Write(std::string(requirement) + "/Target", "4");
    Press("Bar/Save");
    BeginAnew();
    // The folders are set again after the fresh start, so the game reads the same copied content
    // that the editor has just saved.
    engine::Files->SetFolders(folder + "/content", folder + "/kept", folder + "/temporary");
    auto& feats = ServiceManager::Achievement();
    feats.Init();
    engine::Instantiate(engine::Resources->Load<Template>("Prefabs/Machines"));
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::QuboClient().IsGSInitialized(); }));
    auto chains = feats.GetFeats();
    auto isOfWins = [](auto& each) { return each->GetAllFeats().front()->ChainId == "wins"; };
    // The iterator is dereferenced without a check, so the content has to have a chain called
    // "wins".
    auto chain = *std::ranges::find_if(chains, isOfWins);
    auto first = chain->GetAllFeats().front();
    // The number in the text comes from the target, so "Win 4 levels" shows that the edited value
    // reached the game.
    EXPECT_EQ(Localizer::Key(first->Name, {std::to_string(first->ProgressTarget)}), "Win 4 levels");

    // Who has won 60 levels gets all steps of the chain, one after the other.
    PlayerState::Init();
    PlayerState::SetMaxLevelCompleted(60);
    for (int i = 0; i < 60; i++) feats.Stats.IncrementIntStat("wins", 1);
    std::string claimed;
    int coins = 0;
    // There are more rounds than steps. A round whose step isn't completed is skipped, so the
    // extra ones show that nothing can be collected beyond wins_3.
    for (int i = 0; i < 5; i++) {
        GlobalEvent->AchievementCheck.Invoke("");
        auto step = chain->GetCurrentFeat();
        if (AchievementExtensions::GetState(step) != AchievementState::Completed) continue;
        claimed += step->AchievementId + " ";
        for (auto& reward : step->Rewards) coins += reward->Type() == "Coins" ? reward->Amount() : 0;
        AchievementExtensions::Collect(step);
    }
    EXPECT_EQ(claimed, "wins_1 wins_2 wins_3 ");
    // Coins are added up from the rewards while they are collected. Equality means that each was
    // paid once and that the player began with none.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
}

// ---------------------------------------------------------------------- The graph

class QuestGraphTest : public QuestEditorTest {
protected:
    static Ref<SceneObject> Content() { return Part("Graph/Ground/View/Content"); }
    // The position of a box is its middle, so half the size is taken off to get the corner. A
    // middle of (100, 50) with a size of 40 by 20 gives the corner (80, 40).
    static engine::Rect RectOf(const Ref<SceneObject>& object) {
        auto rect = object->Find<engine::UIRect>();
        return {rect->Position().x - rect->Size().x / 2, rect->Position().y - rect->Size().y / 2, rect->Size().x,
                rect->Size().y};
    }
    // The order of the children is kept, which the test that presses the second box relies on.
    static std::vector<Ref<SceneObject>> Named(const std::string& name) {
        auto all = Content()->Children();
        std::erase_if(all, [&](auto& each) { return each->Name() != name; });
        return all;
    }
};

TEST_F(QuestGraphTest, EveryEdgeLeadsFromABoxToABox) {
    OpenWith(*engine::Files->Read(SourceDir("/tests/tools/editors/quests.json")));
    for (auto [width, height] : {std::pair(1280, 720), {2340, 1080}}) {
        engine::Screen->SetSize(width, height);
        Press("Bar/Tabs/Graph");
        auto boxes = Named("QuestBox(Clone)"), edges = Named("QuestEdge(Clone)");
        ASSERT_EQ(boxes.size(), 24u);
        EXPECT_EQ(edges.size(), 23u);
        for (auto& a : boxes)
            for (auto& b : boxes) {
                auto one = RectOf(a), other = RectOf(b);
                // Two boxes are apart if their corners differ by at least a full width or a full
                // height. Using the size of one box for both is enough because the loops compare
                // each pair in both orders.
                bool isApart = std::abs(one.x - other.x) >= one.width || std::abs(one.y - other.y) >= one.height;
                EXPECT_TRUE(a == b || isApart);
            }
        // The side says which edge of a box is meant: -1 is 28 below its middle and 1 is 28 above.
        // The small tolerance absorbs rounding from the sine and cosine.
        auto isAtABox = [&](Vector2 point, float side) {
            return std::ranges::any_of(boxes, [&](auto& box) {
                auto middle = box->template Find<engine::UIRect>()->Position();
                return std::abs(middle.x - point.x) < 0.1f && std::abs(middle.y + side * 28 - point.y) < 0.1f;
            });
        };
        for (auto& edge : edges) {
            auto rect = edge->Find<engine::UIRect>();
            float angle = edge->LocalAngles().z * 3.14159265f / 180;
            // An edge is a strip that starts at its position, is as long as its width and is
            // turned by its angle. With an angle of -90 degrees and a length of 100 it ends 100
            // straight below its start.
            auto end = rect->Position() + Vector2(std::cos(angle), std::sin(angle)) * rect->Size().x;
            EXPECT_TRUE(isAtABox(rect->Position(), -1));
            EXPECT_TRUE(isAtABox(end, 1));
        }
        // Going back to the list means that the next round opens the graph again, this time with
        // the other screen size.
        Press("Bar/Tabs/List");
    }
}

TEST_F(QuestGraphTest, NoBoxHidesAnother) {
    auto after = [](const char* id) { return Quest(std::string("quests.") + id + ".state >= 4"); };
    // Two separate groups: B and C depend on A, and E depends on D. The risk is that the second
    // group is laid over the first.
    OpenWith("{\"A\": " + Quest("true") + ", \"B\": " + after("A") + ", \"C\": " + after("A") +
             ", \"D\": " + Quest("true") + ", \"E\": " + after("D") + "}");
    Press("Bar/Tabs/Graph");
    std::map<std::string, Vector2> places;
    for (auto& box : Named("QuestBox(Clone)"))
        places[box->Find<GraphMapElement>()->Id] = box->Find<engine::UIRect>()->Position();
    EXPECT_EQ(places["C"].y, places["E"].y);
    // C and E share a row but belong to different groups, so their distance shows whether the
    // groups were kept apart. If both were missing from the map, the comparison of y would still
    // pass with zeros, but this one would fail.
    EXPECT_EQ(places["E"].x - places["C"].x, 234);
    EXPECT_EQ(places["A"], Vector2(127, -73));
}

TEST_F(QuestGraphTest, ShowsStatesAndLeadsToTheList) {
    OpenWith("{\"first\": " + Quest("true") + ", \"new\": " + Quest("quests.first.state >= 4") + "}");
    auto records = Data::Get<Dictionary>(ServiceManager::QuboClient().State(), "quests");
    Data::Set(records, "first.state", 4);
    // The quest "new" is in the file but now has no record in the player's state, which the graph
    // shows as "(Unsaved)". The state 4 of "first" is shown as "Completed".
    records.Remove("new");
    Press("Bar/Tabs/Graph");
    std::string states;
    for (auto& box : Named("QuestBox(Clone)")) states += box->Child("State")->Find<engine::Label>()->Text() + " ";
    EXPECT_EQ(states, "Completed (Unsaved) ");

    auto scale = [] { return Content()->LocalScale().x; };
    // Waits for the played input to end and then gives the graph two frames to take up the new
    // scale.
    auto turn = [](const char* steps) {
        engine::Input->Play(std::string("wheel ") + steps);
        engine::RunUntil([] { return !engine::Input->Playing(); });
        engine::RunFrames(2);
    };
    EXPECT_EQ(scale(), 1);
    // Far more steps than needed in either direction, so the scale must stop at its limits of 0.1
    // and 10.
    turn("-500");
    EXPECT_FLOAT_EQ(scale(), 0.1f);
    turn("500");
    EXPECT_FLOAT_EQ(scale(), 10);

    // The second box is "new", as the order of the states above shows. Pressing it has to leave
    // the graph, fill the panel and mark the row in the list.
    Named("QuestBox(Clone)")[1]->Find<engine::Button>()->Press();
    EXPECT_FALSE(Part("Graph")->Active());
    EXPECT_EQ(Part("List/Quest/Root/Head/Id/Input")->Find<engine::TextField>()->Text(), "new");
    EXPECT_TRUE(Row("new")->Find<engine::Toggle>()->On());
}

TEST_F(QuestGraphTest, ACircleIsShownAndTold) {
    // The formulas name the other quest directly, without "quests." in front, and this still
    // counts as a dependency. Each quest waits for the other, so there is no order in which to lay
    // them out.
    OpenWith("{\"chicken\": " + Quest("egg") + ", \"egg\": " + Quest("chicken") + "}");
    EXPECT_TRUE(Part("ConfirmationDialog")->Active());
    EXPECT_EQ(TextOf("ConfirmationDialog/Plate/Description"),
              "Your quests have a circular dependency!  Please remove the cycle.");
    Press("ConfirmationDialog/Plate/Buttons/Ok");
    EXPECT_FALSE(Part("ConfirmationDialog")->Active());
    Press("Bar/Tabs/Graph");
    EXPECT_TRUE(Part("ConfirmationDialog")->Active()) << "until it is gone";
}

// ---------------------------------------------------------------------- Over the level editor

TEST_F(EditorTest, QuestsLieOverTheLevel) {
    Open();
    auto level = Text();
    Editing->Board().GetTile(3, 3)->AddBlock(NewBlock("red"));
    // Recording makes the new block a step that can be undone. The test needs such a step to tell
    // whether the level editor receives the key.
    Editing->Record();
    auto edited = Text();
    Press("Bar/Quests");
    engine::RunFrames(3);
    ASSERT_TRUE(engine::FindComponent<QuestPanel>());
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::QuboClient().IsGSInitialized(); }));
    EXPECT_TRUE(QuestValidationUtil::IsExpressionValid("coins > 5"));
    auto type = [](const char* keys) {
        engine::Input->Play(keys);
        ASSERT_TRUE(engine::RunUntil([] { return !engine::Input->Playing(); }));
        engine::RunFrames(2);
    };
    // With the quest panel on top, neither the undo key nor a click may reach the level below. If
    // one did, the text of the level would differ from the edited one.
    type("key z\nclick 640 360");
    EXPECT_EQ(Text(), edited) << "its keys rest";
    // What isn't saved isn't dropped without a question.
    auto quests = engine::FindObject("QuestEditor/Panel");
    quests->Child("List/All/Rows/View/Content")->Child(0)->Find<engine::Toggle>()->Set(true);
    quests->Child("List/Quest/Root/Head/Unlock/Input")->Find<engine::TextField>()->Set("coins > 5");
    quests->Child("Bar/Close")->Find<engine::Button>()->Press();
    engine::RunFrames(3);
    // Close alone must leave the panel there, because the formula was changed and not saved. It
    // goes once the question is answered with Ok.
    ASSERT_TRUE(engine::FindComponent<QuestPanel>());
    quests->Child("ConfirmationDialog/Plate/Buttons/Ok")->Find<engine::Button>()->Press();
    engine::RunFrames(3);
    EXPECT_FALSE(engine::FindComponent<QuestPanel>());
    EXPECT_EQ(Editing->MyState, LevelEditing::State::PLACING);
    // The same key now works again and takes back the block, so the level editor kept its undo
    // history while the quests were open.
    type("key z");
    EXPECT_EQ(Text(), level);
}
}
