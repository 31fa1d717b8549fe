/*
 * Drives the level editor's side panels as a maker would, by presses, typed fields and clicks on
 * the board, and checks what reaches the level, its JSON file and the tutorial files. Tests come
 * in by two roads: scene paths given to Press, Write and Part, and panel objects from Panel whose
 * handlers are called directly. Both end in the shared Editing, whose LevelDef and Board() hold
 * the level under edit. A test that changes those models by hand then usually calls NewBoard or
 * Record, so that the panels show the change or undo has a step to go back to. Saving is checked
 * by comparing file texts, mostly line by line, because levels and tutorials should change only
 * where somebody edited them.
 */
#include "board/level/in_game_model.h"
#include "board/level/moves_model.h"
#include "board/level/spawner_model.h"
#include "board/model/dropdown_manager.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/hints/hint.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/drop_down.h"
#include "story/tutorials/ftue_coaching.h"
#include "story/tutorials/ftue_pointer.h"
#include "story/tutorials/ftue_scrim.h"
#include "story/tutorials/scrim.h"
#include "tests/tools/editors/editor_test.h"
#include "tools/editors/delta/delta_panel.h"
#include "tools/editors/panels/area_panel.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/board_lists.h"
#include "tools/editors/panels/goal_edits.h"
#include "tools/editors/panels/goals_panel.h"
#include "tools/editors/panels/loot_editor.h"
#include "tools/editors/panels/piece_tip.h"
#include "tools/editors/panels/spawner_panel.h"
#include "tools/editors/panels/weight_panels.h"
#include "tools/editors/playtest/level_list.h"
#include "tools/editors/tutorial/edit_windows.h"
#include "tools/editors/tutorial/tutorial_file.h"
#include "tools/editors/tutorial/tutorial_panel.h"
#include "ui/tutorials.h"
#include <csignal>
#include <sys/resource.h>

namespace {
class EditorPanelsTest : public EditorTest {
protected:
    void SetUp() override { OpenOnCopy(); }

    // Builds the scene path of a part on one of the right-hand pages. On("Level",
    // "RewardPanel/Score1") gives "Right/LevelPage/View/Content/RewardPanel/Score1", so a page is
    // named here without its ending "Page".
    static std::string On(const std::string& page, const std::string& part) {
        return "Right/" + page + "Page/View/Content/" + part;
    }
    // Looks an object up by its name alone, wherever it is in the scene, and takes the component T
    // from it. The result is null when there is no such object.
    template <class T> Ref<T> Panel(const std::string& name) {
        auto object = engine::FindObject(name);
        return object ? object->Find<T>() : nullptr;
    }
    // The path has to lead to an object with a text field of its own, since nothing here checks
    // for null.
    std::string TextOf(const std::string& path) { return Part(path)->Find<engine::TextField>()->Text(); }
    // Puts an empty spawner straight into the level's map, past the panel and past Record. Tests
    // that need the panel to list it rebuild the board with NewBoard afterwards. The key and the
    // Name must be the same text, because cells refer to a spawner by its Name.
    void MakeSpawner(const std::string& name) {
        Editing->LevelDef->LevelSpawners[name] = std::make_shared<SpawnerModel>();
        Editing->LevelDef->LevelSpawners[name]->Name = name;
    }
};

// No file can grow meanwhile.
class FullDisk {
public:
    // Sets the file size limit of the whole process to zero, so while an instance lives, a write
    // that would make a regular file longer fails, whoever does it. Keep its scope as small as the
    // step that has to fail.
    FullDisk() {
        // By default going over the limit raises SIGXFSZ, which ends the process. Ignored, it
        // leaves the write to fail with an error that the editor can report. The signal stays
        // ignored after the destructor.
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &_usual);
        // Only the soft limit drops to 0. The hard limit keeps its value, because an ordinary
        // process that lowers it can't raise it again, and the destructor has to restore what was
        // there.
        rlimit none{0, _usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &_usual); }

private:
    rlimit _usual{};
};

// What nobody edited stays as the file has it, and one number changes one value.
TEST_F(EditorPanelsTest, SavingChangesOnlyWhatWasEdited) {
    // Walks through all level files. The last five characters, the length of ".json", are cut off,
    // since a level is imported by its bare name, such as "mt_6".
    for (auto& file : engine::Files->List(engine::Files->Content() + "/JsonCompressed")) {
        ASSERT_TRUE(Editing->ImportLevelCompressed(file.substr(0, file.size() - 5)));
        // An import may leave a message open. It is closed here, before the pages behind it are
        // pressed.
        if (Part("ErrorPopup")->Active()) Press("ErrorPopup/Plate/Buttons/Close");
        // Every page and every tutorial tab is opened once, because filling a form must not count
        // as an edit. A form that wrote its own defaults back would show up in the comparison of
        // files below.
        for (auto page : {"Areas", "Drops", "Animals", "Belts", "Tutorial"})
            Press("Right/PageTabs/" + std::string(page) + "Page");
        for (auto tab : {"Input", "Scrim", "Pointer", "Hint", "Create"})
            Press(On("Tutorial", "TutorialPanel/Tabs/") + tab);
        Press("Right/PageTabs/LevelPage");
        // Nothing was edited, so this save has to leave the file byte for byte as it was.
        editor->OnSaveCompressed();
        // Take hands out the lines logged so far and empties the log, so each level answers only
        // for its own lines.
        for (auto& line : log.Take()) EXPECT_EQ(line.find("Could not get sprite"), line.npos) << file << ": " << line;
        for (auto& goal : Editing->LevelDef->Goals)
            EXPECT_NE(PieceTip::KindOf(GoalEdits::NameOf(goal)), "") << file << ": a goal has no words";
    }
    auto tutorials = Panel<TutorialPanel>("TutorialPanel");
    // Choosing a tutorial just shows it. If that alone left work to lose, the maker would be asked
    // about changes nobody made.
    for (auto& name : TutorialFile::Names()) {
        tutorials->OnTutorialSelect(name);
        EXPECT_FALSE(tutorials->HasWorkToLose()) << name;
    }
    // Compares everything below the content folder with the source, not just the levels, so a
    // tutorial or any other file that was written by the way is found, too.
    for (auto& file : engine::Files->ListBelow(engine::Files->Content()))
        EXPECT_TRUE(engine::Files->Read(engine::Files->Content() + "/" + file) ==
                    engine::Files->Read(SourceDir("/content/") + file))
            << file << " differs";
    // The number is first set to 3 and saved, which gives a text with a known value and revision
    // to start from. The second save, with 4, is the one that is measured.
    Editing->ImportLevelCompressed("mt_6");
    Write(On("Level", "ColorPanel/Fields/RED"), "3");
    editor->OnSaveCompressed();
    std::string old = FileText("mt_6");
    Write(On("Level", "ColorPanel/Fields/RED"), "4");
    editor->OnSaveCompressed();
    // Both replacements cut exactly as many characters as they look for: "RED": 3.0 has 10 with
    // its quotes, and "rev": 2 has 8. The expected text is thus the old one with 3.0 turned into
    // 4.0 and the revision raised from 2 to 3, and a saved change costs one revision.
    auto at = old.find("\"RED\": 3.0");
    ASSERT_NE(at, old.npos) << old;
    old.replace(at, 10, "\"RED\": 4.0");
    old.replace(old.find("\"rev\": 2"), 8, "\"rev\": 3");
    EXPECT_EQ(FileText("mt_6"), old);
}

// One number in any form changes one line of a level, and its revision. Comments and order stay.
TEST_F(EditorPanelsTest, EachFormChangesOneLineOfEachLevel) {
    // Raises the first number of each form by one, in each level, and counts the lines that differ
    // afterwards. The text is compared as a sorted set of lines, so the test notices what changed
    // but not where it moved.
    auto spawners = Panel<SpawnerPanel>("SpawnerPanel");
    auto areas = Panel<FocalPtsPanel>("PointsPanel");
    // A comma at the end only says that something follows.
    auto linesOf = [](const std::string& text) {
        // Cuts one comma at the end of a line: ends_with gives 1 or 0, which is taken off the
        // length. Otherwise an entry added after the last one would also seem to change the line
        // before it.
        std::vector<std::string> lines;
        for (auto line : engine::Split(text, '\n'))
            lines.emplace_back(line.substr(0, line.size() - line.ends_with(',')));
        // set_difference below needs both of its inputs sorted.
        std::ranges::sort(lines);
        return lines;
    };
    // Lines that are in text but not in from. Equal lines are counted: if text has one three times
    // and from has it twice, one is left over.
    auto missing = [&](const std::string& text, const std::string& from) {
        std::vector<std::string> lines;
        std::ranges::set_difference(linesOf(text), linesOf(from), std::back_inserter(lines));
        return lines;
    };
    for (auto& file : engine::Files->List(engine::Files->Content() + "/JsonCompressed")) {
        auto name = file.substr(0, file.size() - 5);
        ASSERT_TRUE(Editing->ImportLevelCompressed(name));
        auto before = FileText(name);
        // Compares with the state after the previous check, not with the file as it was opened,
        // and then moves on. Each form is therefore charged only with its own lines. An edit in
        // place shows as one line gone and one made, so the larger of the two counts is held
        // against the limit.
        auto check = [&](const std::string& form, const std::string& now, std::size_t most) {
            auto gone = missing(before, now), made = missing(now, before);
            EXPECT_FALSE(made.empty()) << name << " " << form;
            EXPECT_LE(std::max(gone.size(), made.size()), most) << name << " " << form << testing::PrintToString(made);
            before = now;
        };
        // The forms of an area have nothing to write to while no area is chosen, so the first one
        // is selected if the level has any.
        bool hasAreas = !areas->FocalPointObjects.empty();
        if (hasAreas) areas->SelectEntry(areas->FocalPointObjects[0]);
        // The tutorial page is left out here, as its edits go into the tutorial's own file.
        for (auto page : {"Level", "Areas", "Drops", "Animals", "Belts"})
            for (auto& panel : Part("Right/" + std::string(page) + "Page")->FindAllBelow<EditorPanel>()) {
                auto form = panel->Object().Name();
                // Only the first text field of a form is tried. A form without one, or whose first
                // field holds no number, is skipped.
                auto field = panel->Object().FindBelow<engine::TextField>();
                auto number = field ? engine::ToNumber(field->Text()) : std::nullopt;
                bool isOfArea = form == "PointsPanel" || form == "FocalHippoPanel";
                if (!number || (isOfArea && !hasAreas)) continue;
                // Goes the way of a maker who types: focus, text, and then leaving the field. One
                // more than the shown number is a real change whatever the level held.
                field->Focus();
                field->Set(engine::ToText(*number + 1));
                field->Unfocus();
                // File.With gives the text that would be saved without saving it. The revision
                // stays as it is, so one changed line is the limit here.
                check(form, Editing->File.With(*Editing->LevelDef), 1);
            }
        // The spawner form hands over what it holds only on a save, so this check needs a real
        // one. That raises the revision as well, hence two lines instead of one.
        spawners->OnSpawnerClicked("default");
        spawners->OnEdit();
        EditorFields::Show(spawners->Maker->DropBlocksBoardLimit, 77);
        editor->OnSaveCompressed();
        check("SpawnerMaker", FileText(name), 2);
    }
}

// Gives the level one of everything that the panels can edit, then writes each field in turn and
// looks for its value in the level's text. After every case one undo has to bring back both text
// and field, so the cases don't depend on each other.
TEST_F(EditorPanelsTest, EachFieldWritesItsValueAndNoOther) {
    auto& level = *Editing->LevelDef;
    auto& board = Editing->Board();
    board.Conveyors.ConveyorLinks = {{1, 1, 2, 2}};
    board.Objectives.ObjectiveWeight = std::make_shared<ObjectiveWeightModel>();
    board.Objectives.ObjectiveWeight->BlockWeightDistribution = {{NewBlock("waffle_1"), 1}};
    board.Loot.LootPools = {std::make_shared<BlockTable>(BlockTable{{NewBlock("red"), 1}})};
    board.Spawners.ShoeMgr = std::make_shared<DropdownManager>();
    board.Spawners.ShoeMgr->TotalDropdowns = board.Spawners.ShoeMgr->MaxDropdownsOnBoard = 1;
    // A manager of its own, copied from the one for shoes. If both shared one object, a total of 9
    // for shoes would also appear for wildboxes.
    board.Spawners.WildboxMgr = std::make_shared<DropdownManager>(*board.Spawners.ShoeMgr);
    board.HippoModeMgr = std::make_shared<HippoModeManager>();
    board.HippoModeMgr->MaxOnBoard = 1;
    for (auto kind : {BlockTypes::HIPPO, BlockTypes::CROC, BlockTypes::LSNAKE, BlockTypes::SSNAKE})
        board.HippoModeMgr->AddAnimalManager({kind, 1, 1});
    level.Goals = {{Goal::GoalTypes::Break, BlockColors::NONE, BlockTypes::HIPPO, 6, 0}};
    // The models above were set behind the editor's back. Only with the board made anew do the
    // panels have rows for them, and the steps below press and look up those rows.
    Editing->NewBoard(Editing->LevelDef);
    Press(On("Belts", "BlanketPanel/Add"));
    Press(On("Areas", "PointsPanel/Add"));
    auto areas = Panel<FocalPtsPanel>("PointsPanel");
    // A new area is chosen at once. The cases for colours, animals and weights of an area rely on
    // that.
    ASSERT_EQ(areas->CurrentIndex, 0);
    Press(On("Areas", "FocalGoalsPanel/Add"));
    engine::RunFrames(2);

    // One field by its path, the text typed into it, and the piece of the level's text that must
    // be there afterwards and not before.
    struct Case {
        std::string field, value, written;
    };
    // Rows get their names while the editor runs, so a row is found by its place and its name read
    // from the scene. With an empty field the path ends at the row itself, ready for "/X" or
    // "/FromX".
    auto row = [this](const std::string& panel, int i, const std::string& field) {
        auto rows = Part(panel);
        return panel + "/" + rows->Child(i)->Name() + (field.empty() ? "" : "/" + field);
    };
    auto blanket = row(On("Belts", "BlanketPanel/Rows"), 0, "");
    auto link = row(On("Belts", "ConveyorPanel/Rows"), 0, "");
    const std::vector<Case> cases{
        {On("Level", "ColorPanel/Fields/GREEN"), "2.5", "\"GREEN\": 2.5"},
        {On("Level", "RewardPanel/Score1"), "501", "501"},
        {On("Level", "RewardPanel/Score2"), "1001", "1001"},
        {On("Level", "RewardPanel/Score3"), "1501", "1501"},
        {On("Level", "SuggestedPanel/Fill"), "11", "\"RoarburstAmount\": 11"},
        {On("Level", "SuggestedPanel/MinTrigger"), "12", "\"RoarburstTriggerMin\": 12"},
        {On("Level", "SuggestedPanel/MaxTrigger"), "13", "\"RoarburstTriggerMax\": 13"},
        {On("Level", "SuggestedPanel/ObjectiveChance"), "14", "\"RoarburstSpawnNearObjectiveChance\": 14"},
        {On("Level", "SuggestedPanel/BreakerChance"), "15", "\"RoarburstSpawnNearBreakerChance\": 15"},
        {On("Areas", "PointsPanel/Colours/Fields/BLUE"), "4", "\"BLUE\": 4.0"},
        {On("Areas", "FocalHippoPanel/All/Max"), "3", "\"Max\": 3"},
        {On("Areas", "BoardBlockWeightPanel/Blankets"), "1.5", "\"blanket_weight\": 1.5"},
        {row(On("Areas", "BoardBlockWeightPanel/Panel"), 0, "Value"), "7", "\"p\": 7.0"},
        {On("Drops", "SpecialDropPanel/shoesPanel/MaxOnBoardInput"), "2", "\"MaxOnBoard\": 2"},
        {On("Drops", "SpecialDropPanel/shoesPanel/MovesToSpawnInput"), "3", "\"MoveToSpawn\": 3"},
        {On("Drops", "SpecialDropPanel/shoesPanel/TotalDrops"), "9", "\"Total\": 9"},
        {On("Drops", "SpecialDropPanel/wildboxPanel/TotalDrops"), "8", "\"Total\": 8"},
        {row(On("Drops", "lootPanel/Pieces"), 0, "Value"), "6", "\"p\": 6.0"},
        {On("Animals", "HippoModePanel/All/Max"), "4", "\"Max\": 4"},
        {On("Animals", "HippoModePanel/Hippo/Total"), "5", "\"Total\": 5"},
        {On("Animals", "HippoModePanel/Hippo/Max"), "6", "\"Max\": 6"},
        {On("Animals", "HippoModePanel/Hippo/Bubbles"), "7", "\"TotalBubbles\": 7"},
        {On("Animals", "HippoModePanel/Hippo/MaxBubbles"), "8", "\"MaxBubbles\": 8"},
        {blanket + "/X", "3", "\"X\": 3"},
        {blanket + "/Y", "4", "\"Y\": 4"},
        {blanket + "/W", "2", "\"W\": 2"},
        {blanket + "/H", "5", "\"H\": 5"},
        {blanket + "/Goal/Value", "17", "\"Value\": 17"},
        {link + "/FromX", "3", "\"fx\": 3"},
        {link + "/FromY", "4", "\"fy\": 4"},
        {link + "/ToX", "5", "\"tx\": 5"},
        {link + "/ToY", "6", "\"ty\": 6"},
    };
    // The order within a case matters. Wrong text has to leave the level alone and mark the field,
    // the shown text has to take the mark away, and only then is the new value written.
    for (auto& [field, value, written] : cases) {
        SCOPED_TRACE(field);
        ASSERT_TRUE(Part(field));
        auto before = Text(), shown = TextOf(field);
        // A text that is there from the start would prove nothing, so a new case needs a value
        // that the level doesn't contain yet.
        ASSERT_EQ(before.find(written), before.npos) << "it is there already";
        Write(field, "abc");
        EXPECT_EQ(Text(), before);
        EXPECT_TRUE(Part(field + "/Wrong")->Active());
        Write(field, shown);
        EXPECT_FALSE(Part(field + "/Wrong")->Active()) << "the mistake is mended";
        // A mistake directly before the right value must not leave a step of its own, because the
        // single undo below has to lead all the way back to the text before both.
        Write(field, "abc");
        Write(field, value);
        EXPECT_NE(Text().find(written), std::string::npos) << Text();
        EXPECT_FALSE(Part(field + "/Wrong")->Active());
        editor->OnUndo();
        EXPECT_EQ(Text(), before);
        EXPECT_EQ(TextOf(field), shown);
    }

    // Whatever else can be written reaches the level, too, but for what only shows or waits for a button.
    areas->CurrentFocalPoint()->HippoModeMgr = std::make_shared<HippoModeManager>(*Editing->Board().HippoModeMgr);
    // The animals of the area were set by hand. Record makes them part of the state that undo
    // returns to; without it the first undo in the loop would lead to a text from before them.
    Editing->Record();
    areas->InitWithData();
    for (auto page : {"Level", "Areas", "Drops", "Animals", "Belts"})
        for (auto& field : Part("Right/" + std::string(page) + "Page")->FindAllBelow<engine::TextField>()) {
            auto name = field->Object().Name(), of = field->Object().Parent()->Name();
            // Skipped are the sum of all animals, which only shows what the kinds add up to, and
            // the recipe's input fields, which wait for its Save. Width and Height also change
            // nothing by being typed.
            bool isSum = of == "All" && name == "Total", isRecipe = name == "InputField";
            if (name == "Width" || name == "Height" || isSum || isRecipe) continue;
            SCOPED_TRACE(std::string(page) + "/" + of + "/" + name);
            auto before = Text();
            field->Focus();
            // The same "3" goes into every field, so this only works as long as no field tried
            // here already holds a 3.
            field->Set("3");
            field->Unfocus();
            EXPECT_NE(Text(), before);
            editor->OnUndo();
            EXPECT_EQ(Text(), before);
        }
}

// ---------------------------------------------------------------------- Spawners

TEST_F(EditorPanelsTest, ASaveMakesANewSpawnerOrChangesOneAndNeverBoth) {
    // The names "0" and "2" leave a gap on purpose. New spawners take the lowest free number, so
    // the first becomes "1" and the second "3".
    MakeSpawner("0");
    MakeSpawner("2");
    Editing->NewBoard(Editing->LevelDef);
    auto panel = Panel<SpawnerPanel>("SpawnerPanel");
    auto& form = *panel->Maker;
    // Lists the names in the order of the map, which is the order in which they were added: "0 2 1
    // 3 " and not sorted.
    auto names = [] {
        std::string all;
        for (auto& [name, spawner] : Editing->LevelDef->LevelSpawners) all += name + " ";
        return all;
    };
    panel->OnNew();
    form.OnSave();
    panel->OnNew();
    form.OnSave();
    EXPECT_EQ(names(), "0 2 1 3 ");

    // New, and then Edit: the record "3" gets the limit, and no other comes.
    panel->OnNew();
    // Edit has to make the form forget that it was opened for a new spawner. Otherwise this save
    // would add a fifth name instead of changing "3", the one made last and still selected.
    panel->OnEdit();
    EditorFields::Show(form.DropBlocksBoardLimit, 7);
    form.OnSave();
    EXPECT_EQ(names(), "0 2 1 3 ");
    // The next edit goes on from there.
    panel->OnEdit();
    EditorFields::Show(form.DropBlocksColumnLimit, 5);
    form.OnSave();
    // Find gives a pointer to the map's shared pointer, so two stars lead to the spawner. It would
    // be null for a name that is missing.
    auto& edited = **Editing->LevelDef->LevelSpawners.Find("3");
    EXPECT_EQ(edited.DropBlocksBoardLimit, 7);
    EXPECT_EQ(edited.DropBlocksColumnLimit, 5);

    // The form of the board's own spawner takes nothing that would be lost.
    panel->OnEdit();
    // A named spawner can restrict pieces and have tables for later moves. The board's own one
    // can't keep these, so its form hides them rather than letting a maker fill them in vain.
    EXPECT_TRUE(form.RestrictedPanel->Object().ActiveInTree());
    panel->OnSpawnerClicked("default");
    EXPECT_FALSE(form.RestrictedPanel->Object().ActiveInTree());
    EXPECT_FALSE(form.DynamicSpawnTableKeys[1]->Object().ActiveInTree());
    panel->OnSpawnerClicked("3");
    form.OnSave();

    // A copy of the board's own one gives the same pieces.
    Editing->Board().Spawners.DropBlocksBoardLimit = 4;
    // The copy is named "4", since "0" to "3" are taken by now. It must bring along the limit and
    // the colour weights of the board's own spawner.
    panel->OnSpawnerClicked("default");
    panel->OnClone();
    form.OnSave();
    auto& copy = **Editing->LevelDef->LevelSpawners.Find("4");
    EXPECT_EQ(copy.DropBlocksBoardLimit, 4);
    EXPECT_FALSE(copy.DColorRatioMap->Empty());
    // Deletes the selected spawner, which is the copy just saved. "3" is then selected again for
    // the cells below.
    panel->OnDelete();
    panel->OnSpawnerClicked("3");

    // Cells take it, and none keeps the name of one that is gone.
    Editing->SetTypePlacing("spawner");
    editor->AddToTile(Cell(2, 8));
    ASSERT_EQ(Cell(2, 8).GetSpawnerTop()->Name, "3");
    panel->OnDelete();
    // Deleting a spawner also goes through the cells that used it and gives them "default", so no
    // cell points to a name the level doesn't have.
    EXPECT_EQ(Cell(2, 8).GetSpawnerTop()->Name, "default");
    EXPECT_EQ(names(), "0 2 1 ");
    // Whoever picks one places it. From aside nothing can come.
    Editing->SetTypePlacing("red");
    // Picking a spawner in the list has to take over from "red", the piece in hand before. With
    // the left side chosen a click then places nothing, and the status line tells why.
    panel->OnSpawnerClicked("1");
    panel->SelectLeft();
    editor->AddToTile(Cell(2, 8));
    EXPECT_EQ(Cell(2, 8).GetSpawnerTop()->Name, "default");
    engine::RunFrames(1);
    EXPECT_EQ(Part("Status/Hint")->Find<engine::Label>()->Text(),
              "Nothing is placed: cells take spawners from above only");
}

// What a form was filled with belongs to its level.
TEST_F(EditorPanelsTest, ASpawnersFormClosesWithItsLevel) {
    MakeSpawner("0");
    Editing->NewBoard(Editing->LevelDef);
    auto panel = Panel<SpawnerPanel>("SpawnerPanel");
    // Asks for the form's own active flag and not for the whole tree, so the answer doesn't depend
    // on which page is in front.
    auto isOpen = [&] { return panel->Maker->Object().Active(); };
    panel->OnSpawnerClicked("0");
    panel->OnEdit();
    EditorFields::Show(panel->Maker->DropBlocksBoardLimit, 77);
    // Adding a row changes the board but not the level, so the form and the 77 typed into it have
    // to survive it.
    Press("Edges/AddRowTop");
    EXPECT_TRUE(isOpen()) << "it is still the same level";
    // It has a spawner of that name, too.
    ASSERT_TRUE(Editing->ImportLevelCompressed("ed_1"));
    EXPECT_FALSE(isOpen());
    // Deleting the spawner whose form is open closes the form as well, as there is nothing left to
    // save it into.
    panel->OnEdit();
    panel->OnDelete();
    EXPECT_FALSE(isOpen()) << "nobody hears its Save any more";
}

// One number of a spawner is one line of the file, whatever else the file says of it.
TEST_F(EditorPanelsTest, ASpawnersNumberChangesOneLine) {
    auto path = LevelFile::PathOf("ed_1");
    // The comment at the top is kept in the comparison below, so a save that drops comments shows
    // up as a changed number of lines.
    auto text = "// By hand.\n" + FileText("ed_1");
    // Finds the start of a spawner's entry by its first keys. The new key is put into the same
    // line, so the file has something that the edited number must not disturb.
    auto at = text.find("\"DropBlocksColumnLimit\": 100, \"DropBlocksBoardLimit\": 100, \"ST\"");
    ASSERT_NE(at, text.npos);
    text.insert(at, "\"RestrictedSpawns\": [\"any_shoe\"], ");
    ASSERT_TRUE(engine::Files->Write(path, text));
    ASSERT_TRUE(Editing->ImportLevelCompressed("ed_1"));
    auto panel = Panel<SpawnerPanel>("SpawnerPanel");
    panel->OnSpawnerClicked("0");
    panel->OnEdit();
    EditorFields::Show(panel->Maker->DropBlocksBoardLimit, 77);
    panel->Maker->OnSave();
    editor->OnSaveCompressed();
    auto was = engine::Split(text, '\n');
    auto now = FileText("ed_1");
    auto is = engine::Split(now, '\n');
    // Checked first, because the loop below runs over the new lines and reads the old ones at the
    // same index.
    ASSERT_EQ(is.size(), was.size()) << now;
    std::size_t changed = 0;
    // Each comparison adds 1 or 0. Exactly two lines may differ, so the number and the restricted
    // piece share one line before and after.
    for (std::size_t i = 0; i < is.size(); i++) changed += is[i] != was[i];
    EXPECT_EQ(changed, 2u) << "the spawner and the revision\n" << now;
    auto spawner = *LevelDefinition::FromJson(now)->LevelSpawners.Find("0");
    EXPECT_EQ(spawner->DropBlocksBoardLimit, 77);
    ASSERT_FALSE(spawner->RestrictedEntries.empty());
    EXPECT_EQ(spawner->RestrictedEntries[0]->ToString(), "any_shoe");
}

// What was typed into an open form counts for a save and for a test play, as after its own Save.
TEST_F(EditorPanelsTest, WhatWasTypedForASpawnerIsNeverLost) {
    // Opens the form in every way and saves untouched, then tries text that can't be read, and
    // last lets a save, a click on another spawner and a test play each take over a number that
    // was typed but not confirmed.
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_6"));
    auto panel = Panel<SpawnerPanel>("SpawnerPanel");
    auto& form = *panel->Maker;
    auto shipped = FileText("mt_6");
    for (auto open : {&SpawnerPanel::OnNew, &SpawnerPanel::OnClone, &SpawnerPanel::OnEdit}) {
        ((*panel).*open)();
        // The form is open during this save. Being open is no change, so not even the revision may
        // rise.
        editor->OnSaveCompressed();
        EXPECT_EQ(FileText("mt_6"), shipped) << "nobody has changed it";
    }
    // Neither a save nor a test play may go on past a limit that is no number. Both leave the form
    // open and the file untouched.
    EditorFields::Show(form.DropBlocksBoardLimit, "many");
    editor->OnSaveCompressed();
    EXPECT_EQ(Part("ErrorPopup/Plate/Message")->Find<engine::Label>()->Text(),
              "A red field of the spawner's form can't be read. Mend it, or cancel the form.");
    editor->TestLevel();
    engine::RunFrames(2);
    // The test play would leave the editor and take its objects along, so that editor is still
    // there shows that it didn't start.
    ASSERT_TRUE(editor && form.Object().Active());
    EXPECT_EQ(FileText("mt_6"), shipped);
    editor->OnDiscard();
    Press("Question/Plate/Buttons/No");
    ASSERT_TRUE(form.Object().Active());
    // The form was opened last by OnEdit for the board's own spawner, so the 7 is looked for in
    // the board's spawners and not among the named ones.
    EditorFields::Show(form.DropBlocksBoardLimit, 7);
    editor->OnSaveCompressed();
    EXPECT_EQ(LevelDefinition::FromJson(FileText("mt_6"))->BoardModel->Spawners.DropBlocksBoardLimit, 7);
    // The 8 belongs to a spawner that isn't in the level yet. Clicking "default" saves it first,
    // as "0", and only then fills the form with the other one, whose limit is still 7.
    panel->OnNew();
    EditorFields::Show(form.DropBlocksBoardLimit, 8);
    panel->OnSpawnerClicked("default");
    ASSERT_TRUE(Editing->LevelDef->LevelSpawners.Has("0"));
    EXPECT_EQ((*Editing->LevelDef->LevelSpawners.Find("0"))->DropBlocksBoardLimit, 8);
    EXPECT_EQ(form.DropBlocksBoardLimit->Text(), "7") << "the form shows the other one";
    EditorFields::Show(form.DropBlocksBoardLimit, 9);
    editor->TestLevel();
    EXPECT_EQ(Editing->Board().Spawners.DropBlocksBoardLimit, 9);
}

// A red field holds back whatever else was typed in its panel.
TEST_F(EditorPanelsTest, ASaveWaitsUntilNoFieldIsRed) {
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_6"));
    auto shipped = FileText("mt_6"), colors = On("Level", "ColorPanel/Fields/");
    // With a comma this is no number. The 5 for red is fine by itself, but the fields of a panel
    // are taken together, so it has to wait, too.
    Write(colors + "BLUE", "1,5");
    Write(colors + "RED", "5");
    editor->OnSaveCompressed();
    EXPECT_EQ(FileText("mt_6"), shipped);
    EXPECT_EQ(Part("ErrorPopup/Plate/Message")->Find<engine::Label>()->Text(),
              "The level isn't saved:\n- '1,5' can't be taken. Mend its red field");
    // Mending the one field lets both numbers through: red is 5 and blue 1.5 in the saved file.
    Write(colors + "BLUE", "1.5");
    editor->OnSaveCompressed();
    auto saved = LevelDefinition::FromJson(FileText("mt_6"));
    auto& weights = *saved->BoardModel->Spawners.InitialColorRatio;
    EXPECT_EQ(weights[BlockColors::RED], 5);
    EXPECT_EQ(weights[BlockColors::BLUE], 1.5f);
}

// All that a spawner can be given by the list of pieces, also those that carry something.
TEST_F(EditorPanelsTest, EachPieceThatIsOfferedCanBeChosen) {
    // Uses one row of a new spawner's first table for all pieces, as each choice replaces the last
    // one.
    auto panel = Panel<SpawnerPanel>("SpawnerPanel");
    panel->OnNew();
    auto& table = *panel->Maker->SpawnTablePanels[0];
    table.OnAddBlockValueEntry();
    auto row = table.BlockValueObjects[0];
    auto selector = BlockSelector::Find();
    for (auto& group : Editing->EditorTemplate.SpawnableTypes)
        for (auto& name : group) {
            // The selector answers whoever asked last. Without this call before each click, the
            // piece would go to the hand of the maker and not to the row.
            row->OnChooseType();
            selector->OnGamePieceClicked(name);
            // Pieces that carry a number ask for it first. Confirming at once takes the number
            // that is offered.
            if (selector->NumberParamPopup->Active()) Press("NumInputPopup/Plate/Buttons/confirm");
            ASSERT_TRUE(row->MyBlock()) << name;
            // Only pieces of the swap layer can fall, so the list must not offer any other.
            EXPECT_EQ(row->MyBlock()->TileLayer, TileModel::SWAP_LAYER) << name << " can't come out of a spawner";
            EXPECT_TRUE(name.starts_with(row->PieceName())) << name << " is shown as " << row->PieceName();
        }
}

// The name "colored_pie_3" carries a 3 of its own, and the number typed into the popup has to win
// over it.
TEST_F(EditorPanelsTest, ARowGetsThePieceWithItsNumber) {
    auto panel = Panel<SpawnerPanel>("SpawnerPanel");
    panel->OnNew();
    auto& table = *panel->Maker->SpawnTablePanels[0];
    table.OnAddBlockValueEntry();
    table.BlockValueObjects[0]->OnChooseType();
    BlockSelector::Find()->OnGamePieceClicked("colored_pie_3");
    Write("NumInputPopup/Plate/InputFieldRow/InputField", "5");
    Press("NumInputPopup/Plate/Buttons/confirm");
    // The cast gives null for any other kind of piece, which the next line catches before the
    // number is read.
    auto pie = std::dynamic_pointer_cast<ColoredPieModel>(table.BlockValueObjects[0]->MyBlock());
    ASSERT_TRUE(pie);
    EXPECT_EQ(pie->Breaks, 5);
}

// Where the pointer rests on a piece that hides something, it says what.
TEST_F(EditorPanelsTest, APieceTellsWhatItHides) {
    ASSERT_TRUE(Editing->ImportLevelCompressed("ed_1"));
    Panel<SpawnerPanel>("SpawnerPanel")->OnNew();
    auto& table = *Panel<SpawnerPanel>("SpawnerPanel")->Maker->SpawnTablePanels[0];
    table.OnAddBlockValueEntry();
    auto row = table.BlockValueObjects[0];
    row->OnChooseType();
    auto selector = BlockSelector::Find();
    selector->OnGamePieceClicked("red_wildbox");
    // Entries count from 0 and pools are shown from 1, so the second entry reads "Loot pool: 2"
    // below.
    selector->MultiSelectorPopup->Items->Set(1);
    selector->MultiSelectorPopup->ConfirmSelection();
    engine::RunFrames(2);
    auto popup = row->TypeButton->Object().Find<HoverPopup>()->PopupRect;
    // A fixed place on the screen, in pixels, where the row's type button lies. If the layout of
    // the form changes, the pointer misses the button and these numbers have to be adapted.
    engine::Input->Play("move 381 322");
    engine::RunFrames(5);
    ASSERT_TRUE(popup->Object().ActiveInTree());
    auto line = popup->Object().FindBelow<engine::Label>();
    ASSERT_TRUE(line);
    EXPECT_EQ(line->Text(), "Loot pool: 2");
}

// Fills every part of the form and reads back what its save hands over. In between it tries two
// saves that must be refused, one for a table without its move and one for a limit that is no
// number.
TEST_F(EditorPanelsTest, TheFormHandsOverWhatItShows) {
    auto panel = Panel<SpawnerPanel>("SpawnerPanel");
    auto& form = *panel->Maker;
    SpawnerMaker::Form saved;
    // Keeps a copy of whatever is handed over. As long as saves are refused it stays empty, which
    // is checked further down.
    form.SpawnerSaved.Register(engine::Nobody, [&](const SpawnerMaker::Form& what) { saved = what; });
    panel->OnNew();
    ASSERT_EQ(form.Ratios.size(), 1u);
    form.OnAddRatio();
    form.OnAddRatio();
    EditorFields::Show(form.Ratios[1]->MoveInput, "5");
    // "5" and "5.0" are the same move, although the texts differ. The third row is therefore
    // dropped at the save with a line in the log, and two of the three rows come through.
    EditorFields::Show(form.Ratios[2]->MoveInput, "5.0");
    EditorFields::Show(form.Ratios[1]->ColorInputs[0], "0.5");
    // The row for move 0 ends up with the weights of the row for move 5, with the 0.5 in it. The
    // comparison of "0" and "5" after the save depends on this.
    form.Ratios[1]->Copy(1);
    form.Ratios[0]->Paste(2);
    form.Ratios[0]->Paste(1);
    // Fractions lose a little in their sum, which is no rest.
    auto& table = *form.SpawnTablePanels[0];
    for (auto chance : {"0.15", "0.65", "0.2"}) {
        table.OnAddBlockValueEntry();
        table.BlockValueObjects.back()->SetInputText(chance);
    }
    // A chance of 0.25 leaves 0.75, which the save fills with "any" as a second entry.
    form.SpawnTablePanels[1]->OnAddBlockValueEntry();
    form.SpawnTablePanels[1]->BlockValueObjects.back()->SetInputText("0.25");
    form.OnSave();
    EXPECT_TRUE(form.Object().Active()) << "nobody knows when these pieces come";
    // The second table gets the move from which it counts. It comes back under the key "10".
    EditorFields::Show(form.DynamicSpawnTableKeys[1], "10");
    for (auto name : {"red", "blue", "green"}) {
        form.ForcedQueuePanel->OnAddBlockValueEntry();
        form.ForcedQueuePanel->BlockValueObjects.back()->SetMyBlock(NewBlock(name));
    }
    EditorFields::Show(form.DropBlocksBoardLimit, "many");
    // Throws away what the refused save has logged, so the lines read later come from the next
    // one.
    log.Take();
    form.OnSave();
    EXPECT_TRUE(saved.Colors.Empty()) << "nothing is handed over with a mistake";
    EXPECT_TRUE(form.Object().Active());
    EditorFields::Show(form.DropBlocksBoardLimit, "4");
    log.Take();
    form.OnSave();
    EXPECT_FALSE(form.Object().Active());
    auto lines = log.Take();
    // A double move is only reported and doesn't hold the save back, unlike the unreadable limit
    // before.
    EXPECT_NE(
        std::ranges::find(lines, "SAVE SPAWNER: Could not save ratio because it has same SWITCH as another ratio"),
        lines.end());
    ASSERT_EQ(saved.Colors.Count(), 2u);
    EXPECT_EQ((**saved.Colors.Find("0")), (**saved.Colors.Find("5")));
    EXPECT_EQ(saved.SpawnTable.size(), 3u);
    auto& later = **saved.DynamicSpawnTable.Find("10");
    ASSERT_EQ(later.size(), 2u);
    // The rest is 1 - 0.25 = 0.75. It comes after the rows that were typed.
    EXPECT_FLOAT_EQ(later[1].Value, 0.75f);
    EXPECT_EQ(later[1].Block->ToString(), "any");
    ASSERT_EQ(saved.ForcedQueue.size(), 3u);
    EXPECT_EQ(saved.ForcedQueue[2]->ToString(), "green");
    EXPECT_EQ(saved.MaxDropsPerBoard, 4);
}

// Plain pieces have a row where they are more than what the chances miss to 1, and none is added to them.
TEST_F(EditorPanelsTest, ATableComesBackAsItWas) {
    // Takes tables through the form and back without touching them. Entries, order and chances
    // must all return as they went in.
    auto& form = *Panel<SpawnerPanel>("SpawnerPanel")->Maker;
    SpawnerMaker::Form saved;
    form.SpawnerSaved.Register(engine::Nobody, [&](const SpawnerMaker::Form& what) { saved = what; });
    auto any = NewBlock("any"), shoe = NewBlock("any_shoe");
    // Each table comes with the number of rows it needs. In the last one "any" has just what the
    // shoe leaves, 1 - 0.25 = 0.75, so it gets no row. With 0.3 beside 0.2 it isn't the rest,
    // which would be 0.8, and has to be shown. Alone in a table it has a row as well.
    for (auto& [table, rows] : {std::pair(BlockTable{{any, 12}, {shoe, 1}}, 2u),
                                {{{shoe, 1}, {any, 12}}, 2u},
                                {{{any, 0.3f}, {shoe, 0.2f}}, 2u},
                                {{{any, 1}}, 1u},
                                {{{shoe, 0.25f}, {any, 0.75f}}, 1u}}) {
        form.InitWithData({.SpawnTable = table});
        EXPECT_EQ(form.SpawnTablePanels[0]->BlockValueObjects.size(), rows);
        form.OnSave();
        // A table whose chances make up less than 1, such as 0.3 and 0.2, must not gain an entry
        // here. The size is checked before the loop reads by index.
        ASSERT_EQ(saved.SpawnTable.size(), table.size());
        for (std::size_t i = 0; i < table.size(); i++) {
            EXPECT_EQ(saved.SpawnTable[i].Block->ToString(), table[i].Block->ToString());
            EXPECT_EQ(saved.SpawnTable[i].Value, table[i].Value);
        }
    }

    // More tables than the form has pages for.
    SpawnerMaker::Form many;
    for (auto from : {"3", "6", "9", "12"})
        many.DynamicSpawnTable[from] = std::make_shared<BlockTable>(BlockTable{{any, 1}});
    // Tables beyond the pages can't be seen in the form, but the save has to hand them over all
    // the same.
    form.InitWithData(many);
    form.OnSave();
    EXPECT_EQ(saved.DynamicSpawnTable.Count(), 4u);
}

// ---------------------------------------------------------------------- Drops, loot and animals

TEST_F(EditorPanelsTest, WhoUsedAPoolFollowsWhenOneGoes) {
    // Pools are referred to by their index from 0, so removing one shifts those behind it. The
    // test sets such an index in five places: the board's rewards, its large loot, a gateway, a
    // hider on a cell and a hider inside a spawner's table.
    auto& loot = Editing->Board().Loot;
    for (auto name : {"red", "blue", "green"})
        loot.LootPools.push_back(std::make_shared<BlockTable>(BlockTable{{NewBlock(name), 1}}));
    loot.RewardPoolId = 2;
    loot.LargeLootPoolId = 1;
    auto gateway = std::make_shared<GatewayModel>();
    gateway->PowerupPoolId = 2;
    Cell(3, 3).AddBlock(gateway);
    auto hider = std::dynamic_pointer_cast<BlockHiderModel>(NewBlock("block_hider"));
    hider->BlockPoolId = 1;
    Cell(5, 5).AddBlock(hider);
    // This one comes after five moves.
    auto later = std::dynamic_pointer_cast<BlockHiderModel>(NewBlock("block_hider"));
    later->BlockPoolId = 2;
    MakeSpawner("0");
    Editing->LevelDef->LevelSpawners["0"]->DynamicSpawnTable["5"] =
        std::make_shared<BlockTable>(BlockTable{{later, 1}});
    Editing->NewBoard(Editing->LevelDef);
    auto panel = Panel<LootEditorPanel>("lootPanel");
    // Pool 1 goes. An index of 2 then becomes 1, an index of 1 becomes -1 for no pool, and smaller
    // ones would stay.
    panel->OnChangePoolSelection(1);
    panel->RemovePool();
    EXPECT_EQ(panel->Selection(), 0);
    // The names follow the new positions: what was "Pool_3" is now "Pool_2".
    EXPECT_EQ(panel->PoolSelection->Options, (std::vector<std::string>{"Pool_1", "Pool_2"}));
    EXPECT_EQ(loot.RewardPoolId, 1);
    EXPECT_EQ(loot.LargeLootPoolId, -1);
    EXPECT_EQ(gateway->PowerupPoolId, 1);
    EXPECT_EQ(hider->BlockPoolId, -1);
    EXPECT_EQ(later->BlockPoolId, 1);
    editor->OnUndo();
    // The board is asked for again here. An undo makes it anew, so the reference taken at the
    // start may be to the old one.
    EXPECT_EQ(Editing->Board().Loot.LootPools.size(), 3u);
    EXPECT_EQ(Editing->Board().Loot.RewardPoolId, 2);

    // Without the pool the board is played as before.
    editor->OnRedo();
    // Plays a move with the pool gone, since an index left pointing past the end would only be
    // used in play.
    editor->TestLevel();
    ASSERT_TRUE(AwaitMove());
    DragAPiece();
    EXPECT_TRUE(AwaitMove());
}

// Checks the counts that the editor derives from the board and from the limits: how many shoes are
// left to drop, and how much a goal for animals asks for.
TEST_F(EditorPanelsTest, CountsWhatIsStillToCome) {
    Cell(4, 4).AddBlock(NewBlock("red_shoe"));
    auto shoes = On("Drops", "SpecialDropPanel/shoesPanel/");
    Write(shoes + "MaxOnBoardInput", "2");
    Write(shoes + "MovesToSpawnInput", "3");
    ASSERT_TRUE(Editing->Board().Spawners.ShoeMgr);
    // Without a total the count starts at the largest int, 2,147,483,647, and the shoe already on
    // the board takes one off. The form shows such a missing total as 0.
    EXPECT_EQ(Editing->Board().Spawners.ShoeMgr->NotSpawned, 2'147'483'646);
    EXPECT_EQ(TextOf(shoes + "TotalDrops"), "0");

    auto animals = On("Animals", "HippoModePanel/");
    Write(animals + "Hippo/Total", "2");
    Write(animals + "Hippo/Max", "1");
    EXPECT_EQ(TextOf(animals + "All/Total"), "2");
    auto& goals = Editing->LevelDef->Goals;
    ASSERT_EQ(goals.back().BlockType, BlockTypes::HIPPO);
    EXPECT_EQ(goals.back().Value, 12);
    // A goal changed to hippos by hand gets the same count as the one that was added when the
    // animals came, so both follow the same rule.
    Panel<SetGoalsPanel>("GoalsPanel")->GoalObjects[0]->OnChooseType();
    BlockSelector::Find()->OnGamePieceClicked("hippo");
    EXPECT_EQ(goals[0].Value, 12);

    // Nobody is asked for animals of which none may be there at once.
    Editing->SetTypePlacing("hippospawner_hippo_down");
    editor->AddToTile(Cell(2, 5));
    // Either limit alone is enough to stop the animals, so each is set to 0 and back to 1. The
    // goal has to fall to 0 and return to 12 both times, even with a spawner for them on the
    // board.
    for (auto most : {"All/Max", "Hippo/Max"}) {
        Write(animals + most, "0");
        EXPECT_EQ(goals[0].Value, 0) << most;
        Write(animals + most, "1");
        EXPECT_EQ(goals[0].Value, 12) << most;
    }
}

TEST_F(EditorPanelsTest, ChancesThatMissSomethingToOneAreFilledUp) {
    // Builds the panel by itself, outside the editor's pages, so it has to be given its template
    // and the parents for its rows first. One object serves for rewards and penalties alike.
    auto object = SceneObject::Make("LootDrops");
    auto panel = object->Add<LootDropPanel>();
    panel->EntryTemplate = engine::Resources->Load<Template>("Interface/Editor/ValueRow");
    panel->RewardPanel = panel->PenaltyPanel = object;
    // Without "any" the chances are 0.25 + 0.5 = 0.75, and "any" has exactly the 0.25 that is
    // missing. It is taken as the rest and gets no row, though it stands in the middle.
    panel->InitWithData({{NewBlock("rainbow"), 0.25f}, {NewBlock("any"), 0.25f}, {NewBlock("red_shoe"), 0.5f}}, {});
    ASSERT_EQ(panel->RewardObjects.size(), 2u) << "the rest has no row";
    auto table = panel->GetLootSpawnTable(true);
    ASSERT_TRUE(table);
    ASSERT_EQ(table->size(), 3u);
    // The rest is worked out again from the rows and put at the end, so the order differs from the
    // one handed in.
    EXPECT_EQ((*table)[2].Value, 0.25f);
    // Now the rows make 0.6 + 0.5 = 1.1. Nothing is missing to 1, so no rest is added.
    panel->RewardObjects[0]->SetInputText("0.6");
    EXPECT_EQ(panel->GetLootSpawnTable(true)->size(), 2u);
    panel->RewardObjects[0]->SetInputText("");
    log.Take();
    // A row without a number gives no table at all, rather than one with a 0 in it.
    EXPECT_FALSE(panel->GetLootSpawnTable(true));
    EXPECT_EQ(log.Take(), std::vector<std::string>{"No value entered for loot spawn entry! Please fix!"});
    // The penalties were set up empty, which also gives no table.
    EXPECT_FALSE(panel->GetLootSpawnTable(false));
}

TEST_F(EditorPanelsTest, ARecipeReplacesTheGoals) {
    auto recipe = On("Level", "RecipePanel/");
    // Fills one row of the recipe: the type, the colour if there is one, and the count. An empty
    // colour leaves that button alone, which is how a row with a missing part is made.
    auto choose = [&](int row, const std::string& type, const std::string& color, const char* count) {
        auto goal = recipe + "Goal" + std::to_string(row);
        Press(goal + "/TypeSelectBtn");
        Press(recipe + "Types/" + type);
        if (!color.empty()) Press(goal + "/ColorSelectBtn");
        if (!color.empty()) Press(recipe + "Colors/" + color);
        Write(goal + "/InputField", count);
    };
    choose(1, "WAFFLE", "", "10");
    choose(2, "MATCH", "GREEN", "7");
    // Of the three rows for matches only this one is complete. The next has no colour and the last
    // a count that can't be read. A waffle needs no colour, so the first row counts.
    choose(3, "MATCH", "", "5");
    choose(4, "MATCH", "BLUE", "many");
    Press(recipe + "Save");
    auto& goals = Editing->LevelDef->Goals;
    ASSERT_EQ(goals.size(), 2u) << "rows that miss a part are left out";
    EXPECT_EQ(goals[0].BlockType, BlockTypes::WAFFLE);
    EXPECT_EQ(goals[0].Color, BlockColors::NONE);
    EXPECT_EQ(goals[1].Color, BlockColors::GREEN);
    // The goals panel has the new rows, and guesses the score from them.
    EXPECT_EQ(Part(On("Level", "RewardPanel/Estimate/Number"))->Find<engine::Label>()->Text(), "10000");
    editor->OnSaveCompressed();
    EXPECT_EQ(Editing->LevelDef->Goals[1].Value, 7);
}

// Whoever goes on with something else has chosen nothing for the goal that asked.
TEST_F(EditorPanelsTest, AGoalsQuestionEndsWhenTheMakerGoesOn) {
    // Each way is something a maker may do while a goal waits for its piece. After it a click in
    // the selector must no longer reach the goal.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"Place", [this] { Press("Left/Modes/Place"); }},
        {"Remove", [this] { Press("Left/Modes/Remove"); }},
        {"a cell in hand", [] { Editing->SetTypePlacing("tile"); }},
        {"Escape", [] { Play("key escape"); }},
        {"undo", [this] { editor->OnUndo(); }},
        {"another level", [] { Editing->ImportLevelCompressed("mt_31"); }},
    };
    for (auto& [way, go] : ways) {
        ASSERT_TRUE(Editing->ImportLevelCompressed("mt_30"));
        // One more move, recorded, gives the undo in the list a step to take back.
        Editing->LevelDef->Moves++;
        Editing->Record();
        Panel<SetGoalsPanel>("GoalsPanel")->GoalObjects[0]->OnChooseType();
        go();
        // Taken after the maker has gone on, because undo and another level may change the goals
        // by themselves. Only what the click adds is of interest.
        auto asked = Editing->LevelDef->Goals[0];
        BlockSelector::Find()->OnGamePieceClicked("rainbow");
        EXPECT_TRUE(Editing->LevelDef->Goals[0].Equals(asked)) << way;
    }
}

// ---------------------------------------------------------------------- Blankets and areas

// An empty row between belts is no link, and the links below it stay in theirs.
TEST_F(EditorPanelsTest, LinksStandWhereTheyWereWritten) {
    auto& panel = *Panel<ConveyorPanel>("ConveyorPanel");
    // Types into one field of one row. The field is named by a pointer to member, so the same
    // steps serve all four coordinates.
    auto write = [&](std::size_t row, Ref<engine::TextField> ConveyorLinkEntry::*field, const char* text) {
        auto input = (*panel.Rows.at(row)).*field;
        input->Focus();
        input->Set(text);
        input->Unfocus();
    };
    // Writes each link as four digits, FromX, FromY, ToX and ToY. "2006 " is a link from (2, 0) to
    // (0, 6).
    auto links = [] {
        std::string text;
        for (auto& link : Editing->Board().Conveyors.ConveyorLinks)
            text += std::to_string(link.FromX) + std::to_string(link.FromY) + std::to_string(link.ToX) +
                    std::to_string(link.ToY) + " ";
        return text;
    };
    panel.OnPlusBtn();
    panel.OnPlusBtn();
    // Fields left empty count as 0 once any other of the row is filled. The first row has nothing
    // at all and gives no link.
    write(1, &ConveyorLinkEntry::fx, "2");
    write(1, &ConveyorLinkEntry::ty, "6");
    EXPECT_EQ(links(), "2006 ");
    ASSERT_EQ(panel.Rows.size(), 2u);
    // The first row now becomes a link and has to come before the other, since links are in the
    // order of their rows and not in the order of typing.
    write(0, &ConveyorLinkEntry::fy, "7");
    EXPECT_EQ(links(), "0700 2006 ");
    editor->OnUndo();
    EXPECT_EQ(links(), "2006 ");
    editor->OnRedo();
    // Takes away the first row with its link. The second must move up with its own numbers, which
    // the 2 in its field shows.
    panel.Rows[0]->OnRemove();
    EXPECT_EQ(links(), "2006 ");
    ASSERT_EQ(panel.Rows.size(), 1u);
    EXPECT_EQ(panel.Rows[0]->fx->Text(), "2");
    // The file would have no link with it.
    write(0, &ConveyorLinkEntry::tx, "-1");
    EXPECT_EQ(links(), "2006 ");
    EXPECT_TRUE(panel.Rows[0]->tx->Object().Child("Wrong")->Active());
}

// A file knows only scores that rise.
TEST_F(EditorPanelsTest, ScoresRiseAtOnce) {
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_6"));
    auto score = [](int i) { return On("Level", "RewardPanel/Score" + std::to_string(i)); };
    // A score that isn't above the one before it is raised to one more: 5 after 9000000 becomes
    // 9000001, and 0 after that 9000002. The field shows the raised number immediately.
    for (auto [i, written, shown] : {std::tuple(1, "9000000", "9000000"), {2, "5", "9000001"}, {3, "0", "9000002"}}) {
        Write(score(i), written);
        EXPECT_EQ(TextOf(score(i)), shown);
    }
    editor->OnSaveCompressed();
    EXPECT_FALSE(Editing->IsUnsaved());
    auto saved = FileText("mt_6");
    // The scores that were saved must be the ones that are shown. If the file raised them further
    // by itself, this second save would change it again.
    editor->OnSaveCompressed();
    EXPECT_EQ(FileText("mt_6"), saved);
}

TEST_F(EditorPanelsTest, AMistakeLeavesAllBlankets) {
    auto panel = On("Belts", "BlanketPanel/");
    Press(panel + "Add");
    Press(panel + "Add");
    // Both rows may bear the same name, and then "#2" picks the second. If no such part is found,
    // the name is the row's own and is used as it is.
    auto row = panel + "Rows/" + Part(panel + "Rows")->Child(1)->Name() + "#2/";
    if (!Part(row + "W")) row = panel + "Rows/" + Part(panel + "Rows")->Child(1)->Name() + "/";
    // Three cells wide from column 0, the blanket reaches cell (2, 0), which the check below uses
    // to tell that the width has arrived.
    Write(row + "W", "3");
    auto text = Text();
    auto& blankets = Editing->Board().Blankets.OnBoard;
    ASSERT_EQ(blankets.size(), 2u);
    EXPECT_TRUE(Cell(2, 0).GetBlanket());
    // No number, wider than the board, nothing at all, and the smallest int, which would overflow
    // if it were negated or added to carelessly. All must leave both blankets as they were.
    for (auto wrong : {"x", "99", "0", "-2147483648"}) {
        Write(row + "W", wrong);
        EXPECT_EQ(Text(), text) << wrong;
        EXPECT_TRUE(Part(row + "W/Wrong")->Active()) << wrong;
    }
    // One that is pushed over the edge is red itself, so that a save waits for it.
    Write(row + "W", "3");
    Write(row + "X", std::to_string(Editing->Board().TileWidth - 1));
    EXPECT_EQ(Text(), text);
    EXPECT_TRUE(Part(row + "X/Wrong")->Active());
    // The mistakes above left no steps, so one undo takes back the width of 3 and uncovers the
    // cell.
    editor->OnUndo();
    EXPECT_FALSE(Cell(2, 0).GetBlanket());
}

// Gives the middle one of three areas its own goals, colours and weights, and then removes it. Its
// neighbours must neither share these nor be lost.
TEST_F(EditorPanelsTest, AreasHaveGoalsColoursAndWeightsOfTheirOwn) {
    auto panel = Panel<FocalPtsPanel>("PointsPanel");
    for (int i = 0; i < 3; i++) Press(On("Areas", "PointsPanel/Add"));
    // Fetches the list anew on each call, so it shows the areas as they are after every press.
    auto areas = [] { return *Editing->LevelDef->FocalPoints; };
    ASSERT_EQ(areas().size(), 3u);
    // Level and board hold the very same list, not two equal ones. An edit through one is seen by
    // the other.
    EXPECT_EQ(Editing->Board().Areas.FocalPoints, Editing->LevelDef->FocalPoints);
    panel->SelectEntry(panel->FocalPointObjects[1]);
    Press(On("Areas", "FocalGoalsPanel/Add"));
    Write(On("Areas", "PointsPanel/Colours/Fields/RED"), "5");
    Press(On("Areas", "FocalPtBlockWeightPanel/Add"));
    EXPECT_EQ(areas()[1]->Goals.size(), 1u);
    EXPECT_TRUE(areas()[1]->InitialColorRatio && areas()[1]->ObjectiveWeight);
    EXPECT_FALSE(areas()[2]->InitialColorRatio || areas()[2]->ObjectiveWeight);
    EXPECT_EQ(Part(On("Level", "SpawnerPanel/Balance/Text"))->Find<engine::Label>()->Text(), "OBJECTIVE");
    // Kept to recognise the third area by its identity when it has moved up to index 1.
    auto last = areas()[2];
    panel->FocalPointObjects[1]->OnRemove();
    ASSERT_EQ(areas().size(), 2u);
    EXPECT_EQ(areas()[1], last);
    EXPECT_EQ(panel->CurrentIndex, -1);
    // With none chosen there is nothing to change.
    auto text = Text();
    // The index is -1 after the removal. A colour typed now has no area to go to and must not land
    // in another one.
    Write(On("Areas", "PointsPanel/Colours/Fields/RED"), "9");
    EXPECT_EQ(Text(), text);
    for (auto form : {"FocalHippoPanel", "FocalPtBlockWeightPanel"}) EXPECT_FALSE(Part(On("Areas", form))->Active());
}

// ---------------------------------------------------------------------- The tutorial

// Another swap is taught, by clicks alone: its light, its hand, what reacts and what is suggested.
TEST_F(EditorPanelsTest, ATutorialTeachesTheSwapThatWasClicked) {
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_1"));
    auto file = TutorialFile::PathOf("first_lightbox_1");
    auto text = *engine::Files->Read(file);
    auto tabs = On("Tutorial", "TutorialPanel/Tabs/");
    // Opening every tab fills every window. The save after it must not write the tutorial's file.
    for (auto tab : {"Input", "Scrim", "Pointer", "Hint", "Create"}) Press(tabs + tab);
    editor->OnSaveCompressed();
    EXPECT_EQ(*engine::Files->Read(file), text) << "nobody edited it";

    Press("Right/PageTabs/TutorialPage");
    ASSERT_EQ(Editing->MyState, LevelEditing::State::TUTORIAL);
    // Clicks the given cells with the mouse. Each cell is turned into a place on the screen by the
    // camera, the clicks are played as one script, and the lambda waits until it is done. A failed
    // wait leaves only the lambda, not the test.
    auto click = [](std::initializer_list<Vector2Int> cells) {
        std::string script;
        for (auto cell : cells) {
            auto place = engine::Camera::Main()->WorldToScreen(
                BoardScene::GameBoard()->ToWorld({float(cell.x), float(cell.y), 0}));
            script += "click " + std::to_string(int(place.x)) + " " + std::to_string(int(place.y)) + "\n";
        }
        engine::Input->Play(script);
        ASSERT_TRUE(engine::RunUntil([] { return !engine::Input->Playing(); }));
    };
    // The first click on a cell that is chosen already takes it away.
    Press(tabs + "Input");
    // These are the two cells of the old swap, so both clicks take a cell away and none is left
    // that reacts. The save has to refuse that.
    click({{4, 4}, {4, 5}});
    editor->OnSaveCompressed();
    EXPECT_EQ(*engine::Files->Read(file), text) << "nobody could play on";
    Press("ErrorPopup/Plate/Buttons/Close");
    click({{6, 1}, {6, 2}});
    Press(tabs + "Scrim");
    // The first four cells are the old light and go out, and the other four are the new one. The
    // order between the two groups keeps the mask from being mixed with leftovers.
    click({{3, 5}, {4, 5}, {5, 5}, {4, 4}, {5, 2}, {6, 2}, {7, 2}, {6, 1}});
    Press(tabs + "Pointer");
    click({{4, 4}, {4, 5}, {6, 1}, {6, 2}});
    Press(tabs + "Hint");
    // The first cell chosen after the old ones are gone becomes the source and the next the
    // destination, so (6, 1) and (6, 2) have to come before the two that react with them.
    click({{4, 4}, {4, 5}, {3, 5}, {5, 5}, {6, 1}, {6, 2}, {5, 2}, {7, 2}});
    // No number of seconds, so the old one stays.
    Write(On("Tutorial", "TutorialPanel/HintWindow/Delay"), "soon");
    EXPECT_TRUE(Part(On("Tutorial", "TutorialPanel/HintWindow/Delay/Wrong"))->Active());
    editor->OnSaveCompressed();
    auto now = *engine::Files->Read(file);
    auto was = engine::Split(text, '\n'), is = engine::Split(now, '\n');
    // Coordinates are changed in place. The number of lines stays, and the only lines that may
    // differ are those that hold an "x".
    ASSERT_EQ(is.size(), was.size()) << now;
    for (std::size_t i = 0; i < is.size(); i++)
        EXPECT_TRUE(is[i] == was[i] || was[i].find("\"x\"") != was[i].npos) << "changed without need: " << is[i];
    // The template may still be in memory from before the save. Releasing it makes the load below
    // read the file that was just written.
    engine::Resources->ReleaseUnused();
    auto written = engine::Resources->Load<Template>("Menus/FTUE_Menu/_UsedTutorials/first_lightbox_1");
    auto hint = written->Root().Find<FTUEHintDisplay>()->ToHint();
    EXPECT_EQ(Vector2Int(hint->SourceX, hint->SourceY), Vector2Int(6, 1));
    EXPECT_EQ(Vector2Int(hint->DestinationX, hint->DestinationY), Vector2Int(6, 2));
    EXPECT_EQ(written->Root().Find<FTUEAllowInput>()->CustomAllowedMoveablePieces,
              (std::vector<Vector2Int>{{6, 1}, {6, 2}}));
    // The search takes in the root itself and hidden objects, since the hand needn't be active in
    // the stored panel.
    auto hand = written->Root().FindBelow<FTUEPointer>(Self::Include, Hidden::Include);
    EXPECT_EQ(hand->SourceCoordinate, Vector2Int(6, 1));
    EXPECT_EQ(hand->DestinationCoordinate, Vector2Int(6, 2));
    // All four lit cells are in one mask. The second one must be empty, or a part of the old light
    // would still shine.
    EXPECT_EQ(written->Root().FindBelow<FTUEScrim>()->CustomMaskCoordinates1.size(), 4u);
    EXPECT_EQ(written->Root().FindBelow<FTUEScrim>()->CustomMaskCoordinates2.size(), 0u);
    written = nullptr;

    editor->TestLevel();
    ASSERT_TRUE(engine::RunUntil([] { return Tutorials::IsPlayingTutorial(); }, 30)) << "the test play teaches nothing";
    auto taught = Tutorials::instance()->CurrentlyPlaying->Find<FTUEHintDisplay>();
    EXPECT_EQ(taught->SourceCoordinate, Vector2Int(6, 1));
    engine::RunFrames(2);
    auto speech = taught->Object().Child("Screen/BottomPanel")->Find<engine::UIRect>();
    EXPECT_GT(speech->Position().y, 0) << "it lies over the swap";
    // The bar of the test play takes 36 of 720 pixels.
    auto light = taught->Object().FindBelow<Scrim>()->Image->SharedMaterial()->Vector("_Rect1");
    // The light's y is a fraction of the board's view, which is 720 - 36 = 684 pixels high here.
    // Row 1 is the lowest that is lit, and its edge lies half a cell before its middle, at 0.5.
    // One pixel of rounding is allowed.
    EXPECT_NEAR(light.y * 684, BoardScene::TileCoordToScreenCoord(5, 0.5f, false).y, 1) << "it misses its cells";
}

// With a booster to press, every swap stays free and the button to go on away.
TEST_F(EditorPanelsTest, ATutorialMayAskForABooster) {
    // Turns the tutorial of this level into one that asks for a booster, by the lists and toggles
    // of its windows, and then looks at the running tutorial to see that the settings arrived.
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_5"));
    Press("Right/PageTabs/TutorialPage");
    Press(On("Tutorial", "TutorialPanel/Tabs/Input"));
    auto window = engine::FindComponent<InputEditWindow>();
    EXPECT_FALSE(window->MyToggle->On());
    // The first entry leaves no cell that reacts. The toggle has to go on by itself then, or the
    // player could not get any further.
    window->InputDropdown->Set(0);
    EXPECT_TRUE(window->MyToggle->On()) << "no cell reacts, and none can be chosen";
    window->MyToggle->Set(false);
    window->InputDropdown->Set(1);
    Press(On("Tutorial", "TutorialPanel/Tabs/Hint"));
    auto hints = engine::FindComponent<HintEditWindow>();
    EXPECT_FALSE(hints->MyToggle->On());
    // The hint is off at first and has to be running in the test play, which the last check looks
    // at.
    hints->MyToggle->Set(true);
    editor->OnSaveCompressed();
    editor->TestLevel();
    ASSERT_TRUE(engine::RunUntil([] { return Tutorials::IsPlayingTutorial(); }, 30));
    engine::RunSeconds(1);
    auto taught = Tutorials::instance()->CurrentlyPlaying;
    EXPECT_EQ(taught->Find<FTUEAllowInput>()->GameBoardInputSetting, FTUEAllowInput::BoardInputSetting::AllowAnyMove);
    EXPECT_FALSE(taught->Child("Screen/ContinueButton")->Active());
    EXPECT_TRUE(taught->Find<FTUEHintDisplay>()->Enabled());
}

// What was changed on a tutorial goes only into its file, or after a question.
TEST_F(EditorPanelsTest, ChangesOfATutorialAreNeverLostInSilence) {
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_2"));
    auto panel = Panel<TutorialPanel>("TutorialPanel");
    auto file = TutorialFile::PathOf("first_lightbox_1");
    auto text = *engine::Files->Read(file);
    // Hands the tile to the panel directly instead of playing a mouse click, so it works whatever
    // lies over the board.
    auto click = [&](int x, int y) { panel->OnSelect(editor->Display().View()->GetTile(x, y, true), false); };
    auto isUnsaved = [&] { return Part("Bar/LevelInfo/Unsaved")->Active(); };
    Press("Right/PageTabs/TutorialPage");
    panel->OnTutorialSelect("first_lightbox_1");
    Press(On("Tutorial", "TutorialPanel/Tabs/Input"));
    click(7, 7);
    ASSERT_TRUE(panel->HasWorkToLose());
    // The level takes the tutorial as it is now.
    panel->OnTutorialSet();
    // Putting the tutorial into the level and taking it out again by undo both concern the level.
    // The work on the tutorial itself has to outlast either, and the mark for unsaved work stays
    // on.
    EXPECT_TRUE(panel->HasWorkToLose());
    EXPECT_TRUE(isUnsaved());
    editor->OnUndo();
    EXPECT_TRUE(panel->HasWorkToLose());
    EXPECT_TRUE(isUnsaved());

    auto list = Part("Right/ImportPanel")->Find<LevelBtnsPanel>();
    // Three ways to leave the tutorial: choosing another, clearing it, and opening another level.
    // Each must ask first, and No must keep the work.
    const std::function<void()> ways[] = {[&] { panel->OnTutorialSelect("ForceTutSeq"); },
                                          [&] { panel->OnTutorialClear(); },
                                          [&] { list->OnLevelSelected("mt_7", false, nullptr); }};
    for (auto& leave : ways) {
        leave();
        ASSERT_TRUE(Part("Question")->Active());
        Press("Question/Plate/Buttons/No");
        EXPECT_TRUE(panel->HasWorkToLose());
    }
    // The last way was an import. Answered with No, it must not have opened the other level.
    EXPECT_EQ(Editing->File.Name(), "mt_2");
    ways[2]();
    Press("Question/Plate/Buttons/Yes");
    EXPECT_EQ(Editing->File.Name(), "mt_7");
    EXPECT_FALSE(isUnsaved());
    // Yes drops the changes and leaves. It doesn't write them.
    EXPECT_EQ(*engine::Files->Read(file), text);

    // A test play asks for them, too, whatever is wrong with the level.
    panel->OnTutorialSelect("first_lightbox_1");
    Press(On("Tutorial", "TutorialPanel/Tabs/Input"));
    click(7, 7);
    editor->TestLevel();
    Press("Question/Plate/Buttons/No");
    // Gives a test play that started in spite of the No time to leave the editor, so the next
    // check would notice it.
    engine::RunFrames(2);
    ASSERT_TRUE(editor);
    EXPECT_EQ(*engine::Files->Read(file), text);
    {
        // The block ends the shortage right after the answer. The write of the tutorial fails in
        // it, and the work has to stay in the panel with a message.
        FullDisk disk;
        editor->TestLevel();
        Press("Question/Plate/Buttons/Yes");
    }
    engine::RunFrames(2);
    ASSERT_TRUE(editor) << "the test play would show the old tutorial";
    EXPECT_TRUE(panel->HasWorkToLose());
    EXPECT_TRUE(Part("ErrorPopup")->Active());
    // The last step goes from (2, 4) to (3, 5), so it changes both coordinates at once. Whatever
    // becomes of the test play with such a path, the tutorial is written after the Yes.
    Editing->Board().Walkers.CompanionPath = {{2, 3}, {2, 4}, {3, 5}};
    editor->TestLevel();
    Press("Question/Plate/Buttons/Yes");
    EXPECT_NE(*engine::Files->Read(file), text);
}

// Has changes in a spawner's form and in a tutorial at the same time. The photograph takes over
// the first at once, as a save would, but has to ask before it writes the second.
TEST_F(EditorPanelsTest, PhotographingKeepsWhatWasChangedInAForm) {
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_2"));
    auto spawners = Panel<SpawnerPanel>("SpawnerPanel");
    spawners->OnEdit();
    EditorFields::Show(spawners->Maker->DropBlocksBoardLimit, 9);
    auto panel = Panel<TutorialPanel>("TutorialPanel");
    auto file = TutorialFile::PathOf("first_lightbox_1");
    auto text = *engine::Files->Read(file);
    Press("Right/PageTabs/TutorialPage");
    panel->OnTutorialSelect("first_lightbox_1");
    Press(On("Tutorial", "TutorialPanel/Tabs/Input"));
    panel->OnSelect(editor->Display().View()->GetTile(7, 7, true), false);
    ASSERT_TRUE(panel->HasWorkToLose());
    engine::FindComponent<DeltaPanel>()->TakeScreenshot();
    EXPECT_EQ(Editing->Board().Spawners.DropBlocksBoardLimit, 9);
    EXPECT_EQ(*engine::Files->Read(file), text);
    Press("Question/Plate/Buttons/Yes");
    EXPECT_NE(*engine::Files->Read(file), text);
}

// Cells are marked while their page is in front, and elsewhere a click draws.
TEST_F(EditorPanelsTest, TheBoardIsForDrawingOnAllOtherPages) {
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_1"));
    // The mark is a child of the tile's object that is found by its name. A tile that was never
    // marked has none, which counts as not marked.
    auto isMarked = [this](int x = 4, int y = 4) {
        auto& cell = editor->Display().View()->GetTile(x, y, true)->Object();
        auto box = cell.Child(EditWindowBase::SELECTION_BOX_NAME);
        return box && box->Active();
    };
    // The suggested move has more cells than those that react.
    Press(On("Tutorial", "TutorialPanel/Tabs/Hint"));
    EXPECT_TRUE(isMarked(3, 5));
    // A recorded change and its undo make the board and its tiles anew. The marks were on the old
    // tiles, so the panel has to set them again.
    Editing->LevelDef->Moves++;
    Editing->Record();
    editor->OnUndo();
    EXPECT_TRUE(isMarked(3, 5)) << "the board was made anew";
    Press(On("Tutorial", "TutorialPanel/Tabs/Input"));
    // (3, 5) belongs to the suggested move but isn't one of the cells that react, so it tells the
    // two tabs apart.
    EXPECT_FALSE(isMarked(3, 5));
    for (auto other : {"Right/PageTabs/LevelPage", "Bar/Open"}) {
        Press("Right/PageTabs/TutorialPage");
        Press(On("Tutorial", "TutorialPanel/Tabs/Pointer"));
        EXPECT_TRUE(isMarked());
        EXPECT_EQ(Editing->MyState, LevelEditing::State::TUTORIAL);
        Press(other);
        EXPECT_FALSE(isMarked()) << other;
        EXPECT_EQ(Editing->MyState, LevelEditing::State::PLACING) << other;
        // A record and a refill of the panel also happen while another page is in front. Neither
        // may bring the marks back onto a board that is now for drawing.
        Editing->Record();
        Panel<TutorialPanel>("TutorialPanel")->InitWithData();
        EXPECT_FALSE(isMarked()) << other;
    }
    // The picker of animals lies over what can be removed.
    BlockSelector::Find()->OnGamePieceClicked("hippospawner_hippo_down");
    EXPECT_TRUE(Part("Left/AnimalPicker")->Active());
    Press("Left/Modes/Remove");
    EXPECT_FALSE(Part("Left/AnimalPicker")->Active());
}

TEST_F(EditorPanelsTest, PanelsOfAnotherBuildCanBeChosenButNotEdited) {
    // Takes a tutorial that can be put into a level but not opened in the windows, and then one
    // that can be edited.
    auto panel = Panel<TutorialPanel>("TutorialPanel");
    panel->OnOpenTutorialPanel();
    panel->OnTutorialSelect("hippo_demonstration");
    EXPECT_FALSE(panel->HintButton->Interactable());
    panel->OnTutorialSet();
    // The second call sets what is set already. It must neither clear the tutorial nor leave
    // another step, as the single undo at the end has to lead back to none.
    panel->OnTutorialSet();
    EXPECT_EQ(Editing->LevelDef->Tutorial, "hippo_demonstration");
    // Light around the suggested move stays until a cell is chosen in its place.
    panel->OnTutorialSelect("ForceTutSeq");
    panel->OnChangeWindow(TutorialWindow::Scrim);
    using enum FTUEScrim::ScrimSetting;
    EXPECT_EQ(panel->Edited()->FtueScrim->MyScrimSetting, ScrimActiveHint);
    // One chosen cell is enough to switch from the light around the hint to a mask of its own.
    panel->OnSelect(editor->Display().View()->GetTile(2, 2, true), false);
    EXPECT_EQ(panel->Edited()->FtueScrim->MyScrimSetting, ScrimCustomMask);
    editor->OnUndo();
    EXPECT_EQ(Editing->LevelDef->Tutorial, "");
}

// ---------------------------------------------------------------------- All of it

// A level is made from nothing by mouse and keyboard alone, saved and tried out.
TEST_F(EditorPanelsTest, ALevelIsPlayedAsItsPagesSetIt) {
    // Read before the file is deleted, as it is the model that the level made by hand is compared
    // with.
    auto shipped = LevelDefinition::FromJson(FileText("ed_1"));
    ASSERT_TRUE(engine::Files->Delete(LevelFile::PathOf("ed_1")));
    Play(*engine::Files->Read(SourceDir("/tests/tools/editors/make_ed_1.txt")));
    ASSERT_TRUE(LevelFile::Exists("ed_1"));
    // Both sides are read and written out again, so the comparison is about what the levels say
    // and not about comments or spacing in the file.
    EXPECT_EQ(LevelDefinition::FromJson(FileText("ed_1"))->ToJson(), shipped->ToJson());

    // The script ends in a test play, so from here on the board is the one in play and no longer
    // the editor's.
    ASSERT_TRUE(AwaitMove());
    auto& board = *BoardUtil::BoardModel();
    auto* gate = board.GetTile(4, 4)->SwappableBlock();
    EXPECT_TRUE(gate && gate->Type() == BlockTypes::ROW_BREAKER) << "it gives from the second pool";
    // Counts the rainbows on the board. A tile without a swappable piece adds nothing.
    auto rainbows = [&] {
        int count = 0;
        board.ForAllTiles([&](TileModel& tile) {
            auto* piece = tile.SwappableBlock();
            count += piece && piece->Type() == BlockTypes::RAINBOW;
        });
        return count;
    };
    // Reads the weight of red from the first active spawner each time, because the spawner changes
    // its colours in the course of the game.
    auto red = [&] { return *board.Spawners.GetActiveSpawners().front()->ColorRatios->Find(BlockColors::RED); };
    auto& blanket = *board.Blankets.OnBoard.at(0);
    EXPECT_EQ(rainbows(), 0);
    EXPECT_TRUE(board.GetTile(0, 0)->GetBlanket());
    int moves = 0;
    // Plays at least five moves, so that the change of colours is seen, and goes on until the
    // blanket is done. Red weighs 1 for moves 0 to 4 and 3 from move 5 on.
    for (; moves < 5 || !blanket.IsComplete(); moves++) {
        EXPECT_EQ(red(), moves < 5 ? 1 : 3) << moves;
        // Ends the test if the blanket isn't done within the level's moves, where the loop would
        // otherwise wait for a move that never comes.
        ASSERT_GT(BoardUtil::InGameModel()->MyMovesModel->MovesLeft(), 0);
        DragAPiece();
        if (!moves) {
            EXPECT_TRUE(engine::RunUntil([&] { return rainbows() == 1; }, 5)) << "the queued piece comes first";
        }
        ASSERT_TRUE(AwaitMove());
    }
    EXPECT_EQ(red(), 3);
    EXPECT_FALSE(board.GetTile(0, 0)->GetBlanket());
}

// Compares the row objects themselves and not their contents. With 100 rows, one added and one
// removed must leave the other 99 the same objects, in their order.
TEST_F(EditorPanelsTest, OneEditMakesOneRow) {
    auto panel = Panel<BoardBlockWeightPanel>("BoardBlockWeightPanel");
    for (int i = 0; i < 100; i++) panel->OnAddBlockValueEntry();
    auto kept = panel->BlockValueObjects;
    panel->OnAddBlockValueEntry();
    panel->BlockValueObjects[50]->OnRemove();
    kept.erase(kept.begin() + 50);
    kept.push_back(panel->BlockValueObjects.back());
    EXPECT_EQ(panel->BlockValueObjects, kept) << "rows were made anew";
}

// Counts the components of the whole scene after two imports and after a hundred more. The numbers
// have to be equal, so an import that leaves anything behind is found.
TEST_F(EditorPanelsTest, AHundredLevelsLeaveAsMuchAsTwo) {
    auto open = [](int levels) {
        // The two levels take turns, and both runs end on an odd index, 1 and 99, so the same
        // level, "mt_1", is open at each count.
        for (int i = 0; i < levels; i++) Editing->ImportLevelCompressed(i % 2 ? "mt_1" : "ed_1");
        engine::RunFrames(2);
        std::size_t objects = 0;
        for (auto& root : engine::RootObjects())
            objects += root->FindAllBelow<Component>(Self::Include, Hidden::Include).size();
        return objects;
    };
    auto afterTwo = open(2);
    EXPECT_EQ(open(100), afterTwo);
}
}
