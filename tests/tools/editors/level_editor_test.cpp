/*
 * Drives the level editor as a maker would and checks the level that results, mostly by comparing
 * its JSON text before and after. Some tests send scripts of mouse and keys, others call the
 * selector and the controller directly through Take, Add and Remove. All work on the level held by
 * the global Editing, so a piece has to be taken before it is added, and a change made past the
 * controls is followed by Record where a test saves it. Saves go to files in a copy of the
 * content, which are read back to see what was written or left alone.
 */
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/moves_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "engine/base/text.h"
#include "engine/platform/app.h"
#include "engine/render/camera.h"
#include "engine/render/text/label.h"
#include "tests/support/allocations.h"
#include "tests/support/rounds.h"
#include "tests/tools/editors/editor_test.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/goal_edits.h"
#include "tools/editors/panels/piece_tip.h"
#include "tools/editors/playtest/level_list.h"
#include <ranges>

namespace {
// The editor, on a copy of the game's content.
class LevelEditorTest : public EditorTest {
protected:
    // Runs before each test, so each opens the scene again and may replace or delete level files
    // in the copy while those of the source tree stay as they are.
    void SetUp() override { OpenOnCopy(); }

    // Chooses by the same call as a click on the picture. The choice stays until another is made,
    // so several Adds may follow one Take.
    static void Take(const std::string& name) { BlockSelector::Find()->OnGamePieceClicked(name); }
    // As one click of the mouse.
    void Add(int x, int y) {
        // A count of zero makes this call the start of a new click. Otherwise it could pass for a
        // further cell of the drag before it.
        Editing->DragCount = 0;
        editor->AddToTile(Cell(x, y));
    }
    void Remove(int x, int y) {
        Editing->DragCount = 0;
        editor->RemoveFromTile(Cell(x, y));
    }
    // Gives the pixels of a cell as two whole numbers with a space between, for use in a script.
    // They hold for the camera as it stands at the call, so ask again after the view has moved.
    // There is no space at the end, so callers add their own.
    static std::string PlaceOf(int x, int y) {
        auto eye = engine::Camera::Main();
        auto place = eye->WorldToScreen(BoardScene::GameBoard()->ToWorld({float(x), float(y), 0}));
        return std::to_string(int(place.x)) + " " + std::to_string(int(place.y));
    }
};

// What a maker does from nothing to the first test play, with mouse and keyboard alone.
TEST_F(LevelEditorTest, ALevelIsMadeSavedAndPlayed) {
    // Asked for before the level exists, since after the save the next free name would be another
    // one.
    auto name = LevelFile::NextFreeName();
    ASSERT_FALSE(LevelFile::Exists(name));
    // Two backspaces from the end remove at most two characters, which is enough to replace a
    // number below 100. A longer one would keep its first digits.
    auto write = [](const char* place, const char* text) {
        Play("click " + std::string(place) + "\nkey end\nkey backspace\nkey backspace\ntype " + text + "\nkey return");
    };
    Play("click 48 698");
    // Width, height and moves, in this order. With 8 by 9 the far corner is the cell (7, 8), and
    // 25 is the count that the test play has to start with.
    write("700 347", "8");
    write("700 305", "9");
    write("700 263", "25");
    Play("click 700 220");
    ASSERT_EQ(Editing->Board().TileWidth, 8);
    // Four holes, a row of mats, and two boxes.
    Play("click 329 574\nclick " + PlaceOf(0, 0) + "\nclick " + PlaceOf(7, 0) + "\nclick " + PlaceOf(0, 8) +
         "\nclick " + PlaceOf(7, 8));
    // The drag covers x from 1 to 5 in row 4, so it lays five mats, and the goal that comes with
    // them must ask for 5.
    Play("click 197 607\ndrag " + PlaceOf(1, 4) + " " + PlaceOf(5, 4) + " 0.4");
    Play("click 164 607\nclick " + PlaceOf(2, 2) + "\nclick " + PlaceOf(5, 2));
    EXPECT_FALSE(Cell(7, 8).Active);
    EXPECT_TRUE(Cell(5, 2).GetBox());
    ASSERT_EQ(Editing->LevelDef->Goals.size(), 2u) << "the mats bring their goal";
    EXPECT_EQ(Editing->LevelDef->Goals[1].Value, 5);
    // The first click opens the form for the name and the second confirms it unchanged, so the
    // level gets the name that was free at the start.
    Play("click 223 698\nwait 0.2\nclick 700 325");
    ASSERT_TRUE(LevelFile::Exists(name));
    EXPECT_FALSE(Editing->IsUnsaved());
    auto& levels = Part("Right/ImportPanel")->Find<LevelBtnsPanel>()->LevelBtns();
    // Exactly one button: the new level has to appear in the list without a restart, and must not
    // be listed twice.
    EXPECT_EQ(std::ranges::count(levels, name, [](auto& button) { return button->Name(); }), 1);
    auto made = Text();
    // Reading the file and writing it out again gives the level in the editor, so the save has
    // lost nothing.
    EXPECT_EQ(LevelDefinition::FromJson(FileText(name))->ToJson(), made);

    engine::Input->Play("click 1209 697");
    ASSERT_TRUE(AwaitMove());
    // Time alone must not use up moves. After these seconds there are still 25, and three drags
    // later 22.
    engine::RunSeconds(4);
    EXPECT_EQ(BoardUtil::InGameModel()->MyMovesModel->MovesLeft(), 25);
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(AwaitMove());
        DragAPiece();
    }
    engine::RunSeconds(3);
    EXPECT_EQ(BoardUtil::InGameModel()->MyMovesModel->MovesLeft(), 22);
    engine::Input->Play("click 44 702");
    engine::RunSeconds(1);
    // Part and the calls below go through the pointer that this sets, so the controller is looked
    // up again after the test play.
    AwaitEditor();
    EXPECT_EQ(Text(), made);
    // The last edit was the box at (5, 2). One undo takes it away, so neither the save nor the
    // test play counts as a step.
    editor->OnUndo();
    EXPECT_FALSE(Cell(5, 2).GetBox()) << "its steps are still there";
    EXPECT_EQ(Editing->LevelDef->FileName, name) << "and it keeps its name";
    EXPECT_EQ("mt_" + std::to_string(Editing->LevelDef->LevelNumber), name);
}

// Goes through every block type of the editor's template, places each on a fresh board and removes
// it again. Most of the preparation exists because some types need something in the cell first.
TEST_F(LevelEditorTest, PlacesAndRemovesWhatItOffers) {
    auto offered = Editing->EditorTemplate.BasicBlockTypes;
    auto& others = Editing->EditorTemplate.OtherBlockTypes;
    offered.insert(offered.end(), others.begin(), others.end());
    for (auto& group : offered)
        for (auto& name : group) {
            EXPECT_NE(PieceTip::WordsFor(name), name) << "there are no words for it";
            Editing->NewBoard();
            // A cell that takes it.
            if (name == "flower_showing") Cell(3, 3).AddBlock(NewBlock("rocks_1"));
            // A blocker needs a belt under it, so one is laid by the same clicks that a maker
            // would use.
            if (name == "conveyor_blocker") {
                Take("any");
                BlockSelector::Find()->SelectConveyorType("RIGHT");
                Add(3, 3);
            }
            // A new board is already full of such pieces, so placing another would change nothing.
            // A red one makes the difference visible.
            if (name == "any") Cell(3, 3).AddBlock(NewBlock("red"));
            // Taken after the cell is prepared, so that the comparisons below see only what the
            // piece itself adds and leaves.
            auto before = Text();
            Take(name);
            // Some types ask for a number first. The one offered is accepted, since the editor has
            // to be placing before the click on the cell.
            if (Part("NumInputPopup")->Active()) Press("NumInputPopup/Plate/Buttons/confirm");
            EXPECT_EQ(Editing->MyState, LevelEditing::State::PLACING) << name;
            Add(3, 3);
            auto placed = Text();
            EXPECT_NE(placed, before) << name << " isn't placed";
            // Only the builders and zoomcloud may bring this entry into the level. With any other
            // type it would be a leftover or a mistake.
            bool snows = name.find("builder") != name.npos || name == "zoomcloud";
            EXPECT_EQ(placed.find("max_spr_layer") != placed.npos, snows) << name;
            Remove(3, 3);
            // Nothing is left that wasn't there before.
            auto lines = engine::Split(before, '\n');
            // Gathers the lines that are new compared with the start. A line that vanished or only
            // moved isn't noticed, since each is looked for anywhere in the old text.
            std::string after = Text(), more;
            for (auto& line : engine::Split(after, '\n'))
                if (std::ranges::find(lines, line) == lines.end()) more += std::string(line) + "\n";
            // Looks for the name up to its first underscore, so waffle_1 is sought as "waffle".
            // Without an underscore the whole name is used. Other new lines are allowed.
            bool isGone = more.empty() || more.find(name.substr(0, name.find('_'))) == more.npos;
            EXPECT_TRUE(isGone) << name << " is still there: " << more;
            EXPECT_NE(after, placed) << name;
        }
}

// Whoever rests on a picture, or on a cell, reads what it is.
TEST_F(LevelEditorTest, PicturesHaveNames) {
    auto tip = Part("PieceTip/Plate");
    // The tip is still hidden at this point, so the search has to include hidden objects.
    auto text = tip->FindBelow<engine::Label>(Self::Skip, Hidden::Include);
    Play("move 263 607\nwait 0.6");
    ASSERT_TRUE(tip->Active());
    EXPECT_EQ(text->Text(), "coconut (flan_1)");
    Cell(3, 3).AddBlock(NewBlock("ice_2"));
    Play("move " + PlaceOf(3, 3));
    // Moving to another place hides the tip at once. It comes back only when the pointer has
    // rested there.
    EXPECT_FALSE(tip->Active());
    Play("wait 0.6");
    ASSERT_TRUE(tip->Active());
    EXPECT_EQ(text->Text(), "piece, of any colour (any)\nice under a piece (ice_2)");

    // They are found by these names.
    auto selector = BlockSelector::Find();
    // Sets the filter and joins the names of the buttons that the selector then gives. Each is
    // followed by a space, hence the space at the end of what is expected.
    auto found = [&](const char* part) {
        selector->Filter->Set(part);
        std::string names;
        for (auto& button : selector->Buttons()) names += button->Name() + " ";
        return names;
    };
    // The words say "coconut" and the names say neither, so this finds by the words and without
    // regard to capitals. The next search finds by the name.
    EXPECT_EQ(found("Coconut"), "flan_1 flan_2 ");
    EXPECT_EQ(found("ice_2"), "ice_2 ");
}

// What covers several cells goes with a click on any of them, and so does what the level asked for.
TEST_F(LevelEditorTest, LargeThingsGoFromEachOfTheirCells) {
    Take("hippospawner_hippo_down");
    Add(3, 3);
    ASSERT_EQ(Editing->LevelDef->Goals.back().Value, 6);
    // The spawner was placed at (3, 3) but also covers (4, 4), and a click there has to remove all
    // of it.
    Remove(4, 4);
    EXPECT_TRUE(Editing->Board().HippoModeMgr->GetAllSpawnLocations().empty());
    // The goal stays in the list and only its value drops to 0, so the next spawner can raise it
    // again.
    EXPECT_EQ(Editing->LevelDef->Goals.back().Value, 0) << "nobody can emerge";
    Add(5, 3);
    EXPECT_EQ(Editing->LevelDef->Goals.back().Value, 6);
    Take("hippospawner_croc_down");
    Add(1, 3);
    // Both animals share one goal: 6 for the hippo and 5 for the croc make 11. Removing the croc
    // has to take off just its 5.
    EXPECT_EQ(Editing->LevelDef->Goals.back().Value, 11);
    Remove(1, 3);
    EXPECT_EQ(Editing->LevelDef->Goals.back().Value, 6) << "only the hippo can emerge";
    editor->SetPopsicleSize("2x2");
    Take("popsicle");
    Add(0, 0);
    ASSERT_TRUE(Editing->Board().Popsicles.HasPopsicles());
    // A 2x2 popsicle from (0, 0) reaches to (1, 1), so this clicks the corner opposite to where it
    // was placed.
    Remove(1, 1);
    EXPECT_FALSE(Editing->Board().Popsicles.HasPopsicles());
}

// What can't lie together isn't placed, or it would be gone after the next start while its goal stays.
TEST_F(LevelEditorTest, WhatIsPlacedIsThereWhenTheLevelIsOpenedAgain) {
    for (auto [first, second] : {std::pair("fruit_basket", "ice_1"),
                                 {"fruit_basket", "popsicle"},
                                 {"fruit_basket", "waypoint_up"},
                                 {"fruit_basket", "gold_hidden"},
                                 {"fruit_basket", "conveyor_blocker"},
                                 {"gold_hidden", "large_amulet"},
                                 {"gold_hidden", "waffle_1"}}) {
        Editing->NewBoard();
        Take(first);
        Add(3, 3);
        auto before = Text();
        Take(second);
        Add(3, 3);
        // The whole text is compared, so a refused piece must leave no goal behind either.
        EXPECT_EQ(Text(), before) << second << " on " << first;
    }
    // A way through a basket ends it.
    Editing->NewBoard();
    Take("fruit_basket");
    Add(3, 3);
    Editing->SetTypePlacing("companion_tile");
    for (int x : {2, 3, 4}) Add(x, 3);
    // Reading the text and writing it again must change nothing. If way and basket were both kept
    // and one was dropped on reading, the two would differ.
    EXPECT_EQ(LevelDefinition::FromJson(Text())->ToJson(), Text());
    // The way runs along row 3 and never enters this cell. It is free because the basket goes as a
    // whole.
    EXPECT_FALSE(Cell(4, 4).HasLargeObstacle());
}

// Who takes the hare's way leaves the tortoise's as it is, and the reverse.
TEST_F(LevelEditorTest, WaysAreCutOneByOne) {
    Editing->ImportLevelCompressed("mt_15");
    auto& walkers = Editing->Board().Walkers;
    // These are copies, so they keep the ways as loaded while the walkers' own are cut.
    auto tortoise = walkers.CompanionPath, hare = walkers.RivalPath;
    Editing->MyRemoveState = LevelEditing::RemoveState::RIVAL_TILE;
    // The hare's way is to be removed, but the click is on a cell of the tortoise's. That must
    // change nothing for the tortoise.
    Remove(tortoise[1].x, tortoise[1].y);
    EXPECT_EQ(walkers.CompanionPath, tortoise);
    Editing->MyRemoveState = LevelEditing::RemoveState::COMPANION_TILE;
    Remove(hare[1].x, hare[1].y);
    EXPECT_EQ(walkers.RivalPath, hare);
    Remove(tortoise[1].x, tortoise[1].y);
    // With the matching state, a click on the second cell cuts everything from there on and leaves
    // just the start.
    EXPECT_EQ(walkers.CompanionPath.size(), 1u);
    Take("empty_brick");
    Add(hare[1].x, hare[1].y);
    // The cell is a hole in the model now. A frame lets the view follow before its tiles are
    // looked at.
    engine::RunFrames(1);
    auto* board = BoardScene::BoardView();
    for (auto cell : hare)
        EXPECT_EQ(bool(board->GetTile(cell.x, cell.y, true)->CompanionTile), cell == hare[0]) << "it ends at the hole";
}

// Pieces still fall below a hole, and a hole that is filled leaves no spawner among the pieces.
TEST_F(LevelEditorTest, SpawnersStayAboveTheirColumn) {
    auto before = Text();
    auto top = Editing->Board().TileHeight - 1;
    Take("empty_brick");
    Add(2, top);
    Add(2, top - 1);
    Add(4, 3);
    // The two upper cells are holes, so the third from the top is the highest of its column and
    // gets the spawner. Below the hole at (4, 3) none is needed, since cells above it still supply
    // the column.
    EXPECT_TRUE(Cell(2, top - 2).HasSpawner());
    EXPECT_FALSE(Cell(4, 2).HasSpawner());
    Take("any");
    // The lower hole is filled first, so the spawner has to move up by one cell, and by another
    // when the top is filled. The equal text at the end shows that none stayed behind on the way.
    Add(2, top - 1);
    EXPECT_TRUE(Cell(2, top - 1).HasSpawner());
    Add(2, top);
    Add(4, 3);
    EXPECT_EQ(Text(), before);
}

// Notes the text after each edit, then walks through the notes backwards by undo and forwards by
// redo. Pieces, goals, moves and the level's name are mixed, as they share one row of steps.
TEST_F(LevelEditorTest, EachStepCanBeUndoneAndDoneAgain) {
    std::vector<std::string> states{Text()};
    auto note = [&] { states.push_back(Text()); };
    for (int i = 0; i < 9; i++) {
        Take(i % 2 ? "waffle_1" : "box_2");
        Add(i, 2);
        note();
        Press("Right/LevelPage/View/Content/GoalsPanel/Add");
        note();
        Write("Right/LevelPage/View/Content/BasicPanel/Moves", std::to_string(30 + i));
        note();
        Write("Bar/LevelInfo/LevelNum", "mt_" + std::to_string(100 + i));
        note();
    }
    // A goal that has no room is no step.
    auto last = std::unique(states.begin(), states.end());
    states.erase(last, states.end());
    // There are at most 37 states, the first and four for each of nine rounds. Fewer than 30 would
    // mean that edits had gone missing as well, not just goals without room.
    EXPECT_GE(states.size(), 30u);
    // The condition counts down before the body runs, so with 37 states the first undo is compared
    // with states[35] and the last with states[0].
    for (std::size_t i = states.size() - 1; i--;) {
        editor->OnUndo();
        ASSERT_EQ(Text(), states[i]) << "undo " << i;
    }
    // One undo more than there are steps. It must do nothing, or the redos below would be out of
    // step with the notes.
    editor->OnUndo();
    for (std::size_t i = 1; i < states.size(); i++) {
        editor->OnRedo();
        ASSERT_EQ(Text(), states[i]) << "redo " << i;
    }
}

// A shift moves the content but leaves the size of the board as it is, so resetting the camera
// right afterwards has to bring it back to exactly where it was.
TEST_F(LevelEditorTest, AllOfTheBoardShowsAlsoRightAfterAShift) {
    auto eye = engine::Camera::Main();
    auto place = eye->Object().Position();
    Press("Status/ScalingPanel/OnShiftRight");
    Press("Status/ScalingPanel/ResetCameraPos");
    engine::RunSeconds(0.5f);
    EXPECT_EQ(eye->Object().Position(), place);
}

TEST_F(LevelEditorTest, ADragIsOneStepAndMakesNoBoard) {
    auto level = LevelDefinition::EditorDefaultLevel();
    level->BoardModel = std::make_shared<BoardModel>(32, 32);
    level->BoardModel->FillBoardWithAnyMatchObjects();
    Editing->NewBoard(level);
    engine::RunFrames(3);
    auto before = Text();
    // The far corner lies away from the drag. If its view or its piece is another one afterwards,
    // the whole board was built again, which would be slow at 32 by 32.
    auto far = editor->Display().View()->GetTile(31, 31, true);
    auto piece = far->GetSwappableBlock();
    Take("waffle_1");
    Play("drag " + PlaceOf(4, 5) + " " + PlaceOf(23, 5) + " 1");
    for (int x = 4; x <= 23; x++) EXPECT_TRUE(Cell(x, 5).HasWaffleLayer()) << x;
    EXPECT_TRUE(far && far->GetSwappableBlock() == piece) << "the board was made anew";
    // The drag runs from x 4 to 23, which is 20 cells. They share a single new goal of 20.
    ASSERT_EQ(Editing->LevelDef->Goals.size(), 2u);
    EXPECT_EQ(Editing->LevelDef->Goals[1].Value, 20);
    // One undo takes back all 20 mats together with their goal.
    editor->OnUndo();
    EXPECT_EQ(Text(), before);
    // The button is still held: what is drawn now is a step of its own.
    editor->AddToTile(Cell(4, 5));
    editor->OnUndo();
    EXPECT_EQ(Text(), before);
}

// What goes with a row or column can't be asked for any more.
TEST_F(LevelEditorTest, GoalsFollowTheSizeOfTheBoard) {
    Take("waffle_1");
    for (int y = 0; y < 3; y++) Add(2, y);
    Take("hippospawner_hippo_down");
    Add(4, 1);
    // Gives -1 if there is no goal of this type. A 0 therefore means that the goal is still listed
    // but asks for nothing.
    auto asked = [](BlockTypes type) {
        for (auto& goal : Editing->LevelDef->Goals)
            if (goal.BlockType == type) return goal.Value;
        return -1;
    };
    ASSERT_EQ(asked(BlockTypes::WAFFLE), 3);
    ASSERT_GT(asked(BlockTypes::HIPPO), 0);
    // The mats lie in rows 0 to 2, so taking away the two lowest rows leaves one. The spawner
    // began in row 1 and goes with them.
    for (int rows = 0; rows < 2; rows++) Editing->Resize(ResizeDirection::BOTTOM, false);
    EXPECT_EQ(asked(BlockTypes::WAFFLE), 1);
    EXPECT_EQ(asked(BlockTypes::HIPPO), 0);
}

// Follows a level through saves, questions and changes of name. The order matters, since each part
// starts from the file and the unsaved state that the part before it left.
TEST_F(LevelEditorTest, SavesOnlyWhatChangedAndAsksBeforeItDropsAnything) {
    auto shipped = FileText("mt_6");
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_6"));
    // The file holds a rev, so a save without any change must not even count that up.
    editor->OnSaveCompressed();
    EXPECT_EQ(FileText("mt_6"), shipped);
    EXPECT_FALSE(Editing->IsUnsaved());

    Take("box_3");
    Add(4, 4);
    EXPECT_TRUE(Part("Bar/LevelInfo/Unsaved")->Active());
    // Another level is opened: No keeps this one, with its steps.
    auto list = Part("Right/ImportPanel")->Find<LevelBtnsPanel>();
    auto text = Text();
    list->OnLevelSelected("mt_7", false, nullptr);
    ASSERT_TRUE(Part("Question")->Active());
    Press("Question/Plate/Buttons/No");
    EXPECT_EQ(Text(), text);
    EXPECT_TRUE(Editing->undoManager.CanUndo());
    editor->OnSaveCompressed();
    EXPECT_FALSE(Part("Bar/LevelInfo/Unsaved")->Active());
    EXPECT_NE(FileText("mt_6").find("\"rev\": 2"), std::string::npos);
    // Everything is saved now, so the same choice that led to a question above opens the level at
    // once.
    list->OnLevelSelected("mt_7", false, nullptr);
    EXPECT_EQ(Editing->File.Name(), "mt_7");

    // Another name is another file, which is replaced only after a question.
    Write("Bar/LevelInfo/LevelNum", "mt_6");
    auto saved = FileText("mt_6");
    // The level was opened from mt_7 but is now called mt_6, which exists. The file must stay as
    // it is until the answer.
    editor->OnSaveCompressed();
    ASSERT_TRUE(Part("Question")->Active());
    EXPECT_EQ(FileText("mt_6"), saved);
    Press("Question/Plate/Buttons/Yes");
    EXPECT_NE(FileText("mt_6"), saved);
    // Saving under another name leaves the file it was opened from alone. The comparison is with
    // the source tree, which the test doesn't write to.
    EXPECT_EQ(FileText("mt_7"), *engine::Files->Read(SourceDir("/content/JsonCompressed/mt_7.json")));
    Write("Bar/LevelInfo/LevelNum", "../evil");
    EXPECT_TRUE(Part("Bar/LevelInfo/LevelNum/Wrong")->Active());
    // A refused name is marked at its field, and the level keeps the last valid one.
    EXPECT_EQ(Editing->LevelDef->FileName, "mt_6");

    // A resize can't be undone, but is no less worth for that.
    editor->OnSaveCompressed();
    Press("Edges/AddRowTop");
    list->OnLevelSelected("mt_8", false, nullptr);
    EXPECT_TRUE(Part("Question")->Active());
    EXPECT_EQ(Editing->File.Name(), "mt_6");
}

// What the file has below a basket doesn't count there. It does once a piece takes the basket's place.
TEST_F(LevelEditorTest, APieceInPlaceOfABasketLeavesTheRestOfTheFile) {
    for (auto [name, x, y] : {std::tuple("mt_46", 1, 1), {"mt_78", 2, 3}}) {
        ASSERT_TRUE(Editing->ImportLevelCompressed(name));
        auto before = FileText(name);
        Take("box_3");
        Add(x, y);
        editor->OnSaveCompressed();
        auto now = FileText(name);
        auto lines = engine::Split(before, '\n');
        int gone = 0;
        // Each old line is looked for anywhere in the new text, so lines that only moved aren't
        // counted as gone. The few that may go belong to the cell that was changed.
        for (auto line : lines) gone += now.find(line) == now.npos;
        EXPECT_LE(gone, 4) << now;
    }
}

// The level remembers more than its name: a save also has to notice that the text of the file is
// no longer what was opened or saved here.
TEST_F(LevelEditorTest, ReplacesWhatOthersWroteOnlyAfterAQuestion) {
    ASSERT_TRUE(Editing->ImportLevelCompressed("mt_6"));
    Take("box_3");
    Add(4, 4);
    // The line in front makes the file differ from what the editor read, and is easy to look for
    // afterwards.
    auto theirs = "// From somebody else.\n" + FileText("mt_6");
    ASSERT_TRUE(engine::Files->Write(LevelFile::PathOf("mt_6"), theirs));
    editor->OnSaveCompressed();
    ASSERT_TRUE(Part("Question")->Active());
    Press("Question/Plate/Buttons/No");
    EXPECT_EQ(FileText("mt_6"), theirs);
    // After No both sides keep what they had: the file its new text and the editor its unsaved
    // change.
    EXPECT_TRUE(Editing->IsUnsaved());
    editor->OnSaveCompressed();
    Press("Question/Plate/Buttons/Yes");
    EXPECT_EQ(FileText("mt_6").find("somebody else"), std::string::npos);
    EXPECT_FALSE(Editing->IsUnsaved());

    // So it is with a level that wasn't changed here, and with one whose file is gone.
    ASSERT_TRUE(engine::Files->Write(LevelFile::PathOf("mt_6"), theirs));
    editor->OnSaveCompressed();
    Press("Question/Plate/Buttons/Yes");
    EXPECT_EQ(FileText("mt_6").find("somebody else"), std::string::npos);
    engine::Files->Delete(LevelFile::PathOf("mt_6"));
    // The file is there again right after the save, with no answer in between, although nothing
    // was changed in the level.
    editor->OnSaveCompressed();
    EXPECT_TRUE(LevelFile::Exists("mt_6"));
}

// Whoever doesn't replace the level of that name is asked for another one. Nothing lies over these questions.
TEST_F(LevelEditorTest, ANameThatIsTakenCanBeExchanged) {
    auto shipped = FileText("mt_6"), free = LevelFile::NextFreeName();
    // The first click opens the form of a spawner and leaves it open. The last must still reach
    // the button of the form for a new level, which makes a board 9 wide.
    Play("click 1046 159\nwait 0.2\nclick 48 698\nwait 0.2\nclick 700 220");
    EXPECT_EQ(Editing->Board().TileWidth, 9) << "the form of a spawner lay over that of a new level";
    Play("click 1046 159\nwait 0.2\nclick 223 698");
    Write("NamePopup/Plate/NameRow/Name", "mt_6");
    Play("click 700 325");
    Press("Question/Plate/Buttons/No");
    // The form is opened again and confirmed without writing anything, so the name that it offers
    // by itself has to be the free one and not mt_6.
    Play("click 223 698\nwait 0.2\nclick 700 325");
    EXPECT_EQ(FileText("mt_6"), shipped);
    EXPECT_TRUE(LevelFile::Exists(free));
}

// Closing the window asks wherever the maker is: in the editor, above it, and in a test play.
TEST_F(LevelEditorTest, TheWindowStaysOpenForWhatIsNotSaved) {
    // Acts as if the window were being closed. The flag starts as false, so only a listener that
    // wants the window to stay can make it true.
    auto isKept = [] {
        bool kept = false;
        engine::App->Closing.Invoke(kept);
        return kept;
    };
    Take("box_3");
    Add(4, 4);
    EXPECT_TRUE(isKept());
    ASSERT_TRUE(Part("Question")->Active());
    Press("Question/Plate/Buttons/No");

    editor->OnQuestsPressed();
    engine::RunFrames(3);
    EXPECT_TRUE(isKept());
    engine::RunFrames(3);
    // Asks for the parents too, so the editor has to be in view again and not only have its
    // question switched on below the quests.
    ASSERT_TRUE(Part("Question")->ActiveInTree()) << "the quests have nothing to ask, the level has";
    Press("Question/Plate/Buttons/No");

    editor->TestLevel();
    ASSERT_TRUE(AwaitMove());
    EXPECT_TRUE(isKept());
    engine::RunFrames(2);
    // Closing during a test play leads back to the editor, which has to be found again before its
    // question can be looked at.
    AwaitEditor();
    ASSERT_TRUE(Part("Question")->Active());
    Press("Question/Plate/Buttons/No");
    EXPECT_TRUE(Cell(4, 4).GetBox());
}

// A child process saves again and again until it is killed at some moment, and the file must be
// readable each time. SIGKILL can't be caught, so the child gets no chance to finish or tidy up.
TEST_F(LevelEditorTest, AFileIsWholeWheneverTheEditorIsKilled) {
    for (int i = 0; i < Rounds(30); i++) {
        Editing->ImportLevelCompressed("mt_6");
        auto before = FileText("mt_6");
        auto child = Launch([&] {
            // Every round writes another number of moves, since a save without a change would
            // leave the file alone and there would be nothing to interrupt.
            for (int moves = 1;; moves++) {
                Write("Right/LevelPage/View/Content/BasicPanel/Moves", std::to_string(moves));
                editor->OnSaveCompressed();
            }
        });
        // On a busy machine the child may do nothing for long.
        while (FileText("mt_6") == before) usleep(100);
        // The wait grows by 700 microseconds a round, from 500 in the first to 20,800 when i is
        // 29, so that the kill falls on different moments of a save.
        usleep(useconds_t(500 + i * 700));
        kill(child, SIGKILL);
        // The child has to be gone before the file is read, and before the next round starts from
        // it.
        Await(child);
        ASSERT_TRUE(LevelFile::Read(FileText("mt_6"), "mt_6")) << i;
    }
}

TEST_F(LevelEditorTest, ALevelWithErrorsIsNotWritten) {
    Editing->ImportLevelCompressed("mt_6");
    auto before = FileText("mt_6");
    // A number that no level can have is taken nowhere.
    Write("Right/LevelPage/View/Content/BasicPanel/Moves", "-5");
    EXPECT_TRUE(Part("Right/LevelPage/View/Content/BasicPanel/Moves/Wrong")->Active());
    EXPECT_GT(Editing->LevelDef->Moves, 0);
    // Set past the controls. The step from (2, 3) to (2, 4) is straight, while the one to (3, 5)
    // is diagonal and so breaks the way.
    Editing->Board().Walkers.CompanionPath = {{2, 3}, {2, 4}, {3, 5}};
    // Empties the log, so that the lines taken below come from this save alone.
    log.Take();
    editor->OnSaveCompressed();
    EXPECT_EQ(FileText("mt_6"), before);
    // The refused save must not mend the way on its own: all three cells are still there for the
    // maker to correct.
    EXPECT_EQ(Editing->Board().Walkers.CompanionPath.size(), 3u);
    ASSERT_TRUE(Part("ErrorPopup")->Active());
    auto lines = log.Take();
    EXPECT_TRUE(std::ranges::count(lines, "Invalid path connection found between (2, 4) and (3, 5)"));
}

// What may be meant so is saved, and told.
TEST_F(LevelEditorTest, ASaveTellsWhatIsOdd) {
    // Closes the message of the save before, as it would otherwise be taken for that of this one.
    // Gives an empty text if the save had nothing to tell. The level has to be saved in either
    // case.
    auto save = [this] {
        if (Part("ErrorPopup")->Active()) Press("ErrorPopup/Plate/Buttons/Close");
        editor->OnSaveCompressed();
        EXPECT_FALSE(Editing->IsUnsaved());
        return Part("ErrorPopup")->Active() ? Part("ErrorPopup/Plate/Message")->Find<engine::Label>()->Text() : "";
    };
    // Gives the level something unsaved without touching its pieces or goals, so that what the
    // save tells comes from the level as it was loaded.
    auto change = [this] { Write("Right/LevelPage/View/Content/BasicPanel/Moves", "40"); };
    Editing->ImportLevelCompressed("mt_20");
    change();
    EXPECT_EQ(save(), "mt_20 is saved, but look at this:\n- Nothing falls into these cells, since they have "
                      "spawners: (0, 19), (8, 19)");
    // An area begins without goals, and where somebody walks none is needed.
    Editing->ImportLevelCompressed("mt_6");
    change();
    EXPECT_EQ(save(), "");
    Press("Right/AreasPage/View/Content/PointsPanel/Add");
    EXPECT_EQ(save(), "mt_6 is saved, but look at this:\n- Area 1 has no goal: it is won before its first move");
    Editing->ImportLevelCompressed("mt_9");
    ASSERT_TRUE(Editing->LevelDef->Goals.empty());
    change();
    EXPECT_EQ(save(), "");
    // The level has had no goals all along. Nothing was said as long as somebody walked, so
    // clearing the way is what brings the message.
    Editing->Board().Walkers.CompanionPath.clear();
    Editing->Record();
    EXPECT_EQ(save(), "mt_9 is saved, but look at this:\n- The level has no goal: it is won before its first move");
    // Pieces fall without end, but no more mats come.
    Editing->LevelDef->Goals = {GoalEdits::GetGoalFromTypeStr("red", 500),
                                GoalEdits::GetGoalFromTypeStr("waffle_1", 3)};
    Editing->Record();
    EXPECT_EQ(save(), "mt_9 is saved, but look at this:\n- A goal asks for 3, but the board has only 0: mat (waffle)");
    // Nor does an animal emerge without a place.
    Write("Right/AnimalsPage/View/Content/HippoModePanel/Hippo/Max", "1");
    Write("Right/AnimalsPage/View/Content/HippoModePanel/Hippo/Total", "2");
    Editing->LevelDef->Goals[1] = GoalEdits::GetGoalFromTypeStr("hippo", 12);
    // Keeps just the red and the hippo goal, so that no further one can add a line to the message.
    Editing->LevelDef->Goals.resize(2);
    Editing->Record();
    EXPECT_EQ(save(), "mt_9 is saved, but look at this:\n- A goal asks for 12, but the board has only 0: animal that "
                      "emerges (hippo)");
    // Others lie in other areas.
    Editing->ImportLevelCompressed("mt_11");
    // Index 1 is the second area, which the message calls area 2. Its boxes are asked for 12 times
    // with 7 there, and every other goal is set to 1 so that it stays below its count.
    for (auto& goal : (*Editing->LevelDef->FocalPoints)[1]->Goals)
        goal.Value = goal.BlockType == BlockTypes::BOX ? 12 : 1;
    Editing->Record();
    EXPECT_EQ(save(), "mt_11 is saved, but look at this:\n- A goal asks for 12, but area 2 has only 7: crate (box)");
    // A toy is collected and never breaks.
    Editing->ImportLevelCompressed("mt_7");
    for (int i = 0; i < 2; i++) Press("Right/BeltsPage/View/Content/BlanketPanel/Add");
    Editing->Board().Blankets.OnBoard[0]->Goal = GoalEdits::GetGoalFromTypeStr("any_rocket", 1);
    Editing->Board().Blankets.OnBoard[1]->Goal = GoalEdits::GetGoalFromTypeStr("popsicle", 1);
    Editing->Record();
    // Only the second of the two blankets is named, so a goal for rockets is one that can be
    // counted. Blankets are numbered from 1 in the message.
    EXPECT_EQ(save(), "mt_7 is saved, but look at this:\n- Blanket 2 never lifts, since it can't count this: toy in "
                      "the ice (popsicle)");
    // An egg under a rock stays there.
    Editing->ImportLevelCompressed("mt_8");
    Take("rocks_1");
    Add(4, 4);
    editor->TakeMark("gold_showing");
    Add(4, 4);
    EXPECT_EQ(save(), "mt_8 is saved, but look at this:\n- Remember to cover all the eggs with snow!");
}

TEST_F(LevelEditorTest, GoalsAreCountedOnlyWhereAnEditChangedThem) {
    for (auto name : {"ob_12", "ob_14", "ob_17"}) {
        Editing->ImportLevelCompressed(name);
        auto goals = Editing->LevelDef->Goals;
        Take("red");
        Add(0, 0);
        // Only the goals that were loaded are compared. One that the red piece might bring would
        // come after them and isn't looked at.
        for (std::size_t i = 0; i < goals.size(); i++)
            EXPECT_EQ(Editing->LevelDef->Goals[i].Value, goals[i].Value) << name;
    }
}

// The same two keys are pressed twice. In the field they are text, so the box stays and the layer
// is still 0. Outside it they undo the box and go to layer 1.
TEST_F(LevelEditorTest, KeysAreTextWhileSomebodyWrites) {
    auto before = Text();
    Take("box_1");
    Add(1, 1);
    auto field = Part("Bar/LevelInfo/LevelNum")->Find<engine::TextField>();
    engine::Pointer->Select(Part("Bar/LevelInfo/LevelNum"));
    field->Focus();
    Play("key z\nkey [");
    EXPECT_NE(Text(), before);
    EXPECT_EQ(editor->Display().View()->GetVisibleLayerIndex(), 0);
    field->Unfocus();
    Play("key z\nkey [");
    EXPECT_EQ(Text(), before);
    EXPECT_EQ(editor->Display().View()->GetVisibleLayerIndex(), 1);
}

// Nine boxes are nine steps, so the boxes that are left tell how many undos one held key has made.
TEST_F(LevelEditorTest, AHeldKeyGoesOnAfterASecond) {
    Take("box_1");
    for (int x = 0; x < 9; x++) Add(x, 1);
    auto left = [] { return std::ranges::count_if(std::views::iota(0, 9), [](int x) { return Cell(x, 1).GetBox(); }); };
    Play("hold z\nwait 0.9");
    // The press itself undoes one step, and 0.9 seconds are too short for a second.
    EXPECT_EQ(left(), 8);
    Play("wait 0.35");
    // Now the key has been down for about 1.25 seconds. Repeating began after the first one and
    // took three more boxes in the rest, 8 to 5.
    EXPECT_EQ(left(), 5);
    Play("free z\npress 660 30\nkey z\nrelease");
    EXPECT_EQ(left(), 5) << "with a button of the mouse it is no shortcut";
}

TEST_F(LevelEditorTest, KeysLeadFromFieldToFieldAndFromPanelToPanel) {
    // Those for width and height only show.
    Play("click 1044 621\nkey end\ntype 5\nkey tab\nkey end\ntype 6\nkey tab\nkey end\ntype 7\nkey tab\nkey end\n"
         "type 8\nhold shift\nkey tab\nfree shift\nkey end\ntype 9\nkey return");
    auto& level = *Editing->LevelDef;
    // Tab leads from World to LevelNumber to Moves and back to World, which gets 5 and then 8.
    // With shift it returns to Moves, where 9 follows the 7 that was typed behind the 10 already
    // there.
    EXPECT_EQ(level.World, 58);
    EXPECT_EQ(level.LevelNumber, 6);
    EXPECT_EQ(level.Moves, 1079);

    Play("hold control\nkey ]\nfree control");
    EXPECT_EQ(Editing->MyState, LevelEditing::State::REMOVING);
    Play("hold control\nkey '\nfree control");
    EXPECT_EQ(Editing->TypePlacing(), "tile");
}

TEST_F(LevelEditorTest, ListsLevelsWithWhatIsInThem) {
    // One of an older version, and one that can't be read.
    auto old = FileText("mt_3"), version = std::string("\"EditorVersion\": 3,");
    ASSERT_NE(old.find(version), std::string::npos);
    // Without this entry the file counts as version 1, which is what the warning says when it is
    // opened.
    old.replace(old.find(version), version.size(), "");
    engine::Files->Replace(folder + "/old_1.json", old);
    engine::Files->Replace(folder + "/bad_1.json", "{\"Moves\": ");
    auto list = Part("Right/ImportPanel")->Find<LevelBtnsPanel>();
    // The same file is given twice and the broken one lies between. One button has to come of it,
    // so a repeated file is listed once and a bad one doesn't stop those after it.
    list->LoadFiles({folder + "/old_1.json", folder + "/bad_1.json", folder + "/old_1.json"});
    ASSERT_EQ(list->LocalLevelBtns().size(), 1u);
    EXPECT_NE(Part("ErrorPopup/Plate/Message")->Find<engine::Label>()->Text().find("bad_1"), std::string::npos);
    list->OnLevelSelected("old_1", true, list->LocalLevelBtns()[0]);
    ASSERT_TRUE(Part("ErrorPopup")->Active());
    EXPECT_EQ(Part("ErrorPopup/Plate/Message")->Find<engine::Label>()->Text(),
              "Warning: The level file 'old_1' is version 1, but the editor is version 3.  When you save, the level "
              "version will be upgraded to 3.");
    Press("ErrorPopup/Plate/Buttons/Close");
    // A save brings it into the project, but not over another level.
    editor->OnSaveCompressed();
    EXPECT_TRUE(LevelFile::Exists("old_1"));
    EXPECT_FALSE(Editing->IsUnsaved());
    engine::Files->Replace(folder + "/mt_4.json", old);
    list->LoadFiles({folder + "/mt_4.json"});
    EXPECT_EQ(list->LocalLevelBtns()[0]->Name(), "mt_4") << "it goes by the names";
    list->OnLevelSelected("mt_4", true, list->LocalLevelBtns()[0]);
    Press("ErrorPopup/Plate/Buttons/Close");
    // The project has its own mt_4. The one from the other folder may replace it only after a
    // question, and No leaves the file as it is.
    auto there = FileText("mt_4");
    editor->OnSaveCompressed();
    EXPECT_TRUE(Part("Question")->Active());
    EXPECT_EQ(FileText("mt_4"), there);
    Press("Question/Plate/Buttons/No");

    // The arrow keys pass over what the search leaves out.
    Press("Bar/Open");
    // Asks every button whether it fits the words, without writing into the search field, so the
    // list itself isn't filtered yet.
    auto matches = [&](const std::string& words) {
        std::vector<std::string> names;
        for (auto& button : list->LevelBtns())
            if (button->Find<EditorLevelButton>()->MatchedSearch(words)) names.push_back(button->Name());
        return names;
    };
    auto races = matches("race&&rival");
    ASSERT_GE(races.size(), 2u);
    for (auto& name : matches("creature")) EXPECT_EQ(std::ranges::count(races, name), 0) << name << " has one path";
    // Two signs ask for both words. With a single one the text is no such condition and fits no
    // level.
    EXPECT_TRUE(matches("race&rival").empty());
    for (auto [word, name] : {std::pair("crate", "mt_7"), {"hippo", "ob_17"}})
        EXPECT_EQ(std::ranges::count(matches(word), name), 1) << word;
    Write("Right/ImportPanel/Search", "race&&rival");
    auto first = std::ranges::find(list->LevelBtns(), races[0], [](auto& button) { return button->Name(); });
    list->OnLevelSelected(races[0], false, *first);
    // A failed load comes between the choice and the keys. The arrows must still know where in the
    // list they are.
    list->LoadFiles({folder + "/bad_1.json"});
    Press("ErrorPopup/Plate/Buttons/Close");
    Play("key down");
    EXPECT_EQ(Editing->File.Name(), races[1]);
    // The first press goes from the second match back to the first. Nothing lies above that, so
    // the second press changes nothing.
    Play("key up\nkey up");
    EXPECT_EQ(Editing->File.Name(), races[0]);
    list->OnReverseLevelOrder();
    // The order is reversed, so the second match now lies above the first and the same key reaches
    // it.
    Play("key up");
    EXPECT_EQ(Editing->File.Name(), races[1]);
    // Whoever answers No to the other column stays in this one.
    Take("box_1");
    Add(0, 0);
    // The box just added is unsaved, so going to the other column asks first. After No, the next
    // key has to go on from the level that is still open.
    Play("key right");
    Press("Question/Plate/Buttons/No");
    Play("key down");
    Press("Question/Plate/Buttons/Yes");
    EXPECT_EQ(Editing->File.Name(), races[0]);
    Write("Right/ImportPanel/Search", "long level");
    EXPECT_TRUE(std::ranges::any_of(list->LevelBtns(), [](auto& button) { return button->Active(); }));
}

TEST_F(LevelEditorTest, ALevelWithAMistakeTellsIt) {
    auto shipped = FileText("mt_7");
    // Reads the message and closes it, so each call proves that a new one has appeared.
    auto message = [this] {
        EXPECT_TRUE(Part("ErrorPopup")->Active());
        auto text = Part("ErrorPopup/Plate/Message")->Find<engine::Label>()->Text();
        Press("ErrorPopup/Plate/Buttons/Close");
        return text;
    };
    auto list = Part("Right/ImportPanel")->Find<LevelBtnsPanel>();
    // Looked up at each use, because the list makes its buttons anew and one kept from before
    // would be out of date.
    auto find = [&] {
        auto& levels = list->LevelBtns();
        auto found = std::ranges::find(levels, "mt_7", [](auto& button) { return button->Name(); });
        return found == levels.end() ? nullptr : *found;
    };
    // It breaks while the list is there, and is still listed when that is made anew.
    engine::Files->Replace(LevelFile::PathOf("mt_7"), "{\n\"Moves\": \n}");
    for (int i = 0; i < 2; i++) {
        list->OnLevelSelected("mt_7", false, find());
        EXPECT_NE(message().find("mt_7:3"), std::string::npos);
        EXPECT_NE(Editing->File.Name(), "mt_7");
        // Makes the list anew from the files. The mark has to be there again, and the second round
        // then tries the new button.
        list->PopulateLevelButtons("");
        ASSERT_TRUE(find() && find()->Child("Wrong")->Active());
    }
    engine::Files->Replace(LevelFile::PathOf("mt_7"), shipped);
    list->OnLevelSelected("mt_7", false, find());
    EXPECT_EQ(Editing->File.Name(), "mt_7");
    // Once the file is mended, opening it is enough to take the mark away. The list isn't made
    // anew in between.
    EXPECT_FALSE(find()->Child("Wrong")->Active());
}

// An editor in which nobody does anything must not allocate at all. The first 60 frames let it
// settle, so that only the steady state is counted.
TEST_F(LevelEditorTest, RestsWithoutMemory) {
    engine::RunFrames(60);
    auto before = allocations::Count();
    engine::RunFrames(30);
    EXPECT_EQ(allocations::Count(), before);
}
}
