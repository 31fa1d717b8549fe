#pragma once
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hint.h"
#include "board/rules/hints/hints.h"
#include "board/view/board_scene.h"
#include "core/util/board_cameras.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/scene/scenes.h"
#include "engine/ui/controls.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/source_dir.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/level_editor_controller.h"

// A test in the level editor.
class EditorTest : public FolderTest {
protected:
    EditorTest() {
        // A hook of git tells all that it runs where the maker's repository lies, and the tests would commit there.
        for (auto name : {"GIT_DIR", "GIT_COMMON_DIR", "GIT_WORK_TREE", "GIT_INDEX_FILE", "GIT_OBJECT_DIRECTORY"})
            unsetenv(name);
    }

    void Open() {
        ASSERT_TRUE(engine::LoadScene("LevelEditor"));
        AwaitEditor();
    }

    // On a copy of the game's content, so that levels can be saved.
    void OpenOnCopy() {
        std::filesystem::copy(SourceDir("/content"), folder + "/content", std::filesystem::copy_options::recursive);
        engine::Files->SetFolders(folder + "/content", folder + "/kept", folder + "/temporary");
        engine::Screen->SetSize(1280, 720);
        Open();
    }
    void AwaitEditor() {
        ASSERT_TRUE(engine::RunUntil([this] {
            editor = engine::FindComponent<LevelEditorController>();
            return editor && editor->Initialized;
        }));
        engine::RunFrames(2);
    }

    // What a maker does with its parts.
    Ref<SceneObject> Part(const std::string& path) { return editor->Object().Child(path); }
    void Press(const std::string& path) {
        ASSERT_TRUE(Part(path)) << path;
        Part(path)->Find<engine::Button>()->Press();
    }
    void Write(const std::string& path, const std::string& text) {
        auto field = Part(path)->Find<engine::TextField>();
        field->Focus();
        field->Set(text);
        field->Unfocus();
    }

    static void Play(const std::string& script) {
        engine::Input->Play(script);
        ASSERT_TRUE(engine::RunUntil([] { return !engine::Input->Playing(); }));
        engine::RunFrames(2);
    }

    // The board of a test play waits for a move.
    static bool AwaitMove() {
        bool isReady = engine::RunUntil(
            [] {
                auto* board = BoardUtil::BoardModel();
                return board && BoardUtil::InGameModel() && board->IsAtRest() &&
                       board->TopState() == BoardModel::TopBoardState::PLAYABLE;
            },
            60);
        engine::RunSeconds(0.5f);
        return isReady;
    }

    // Makes the weakest move of a test play, with the mouse. Whoever plays well has won too soon.
    static void DragAPiece() {
        auto place = [](int x, int y) {
            auto point =
                BoardCameras::Board()->WorldToScreen(BoardScene::GameBoard()->ToWorld({float(x), float(y), 0}));
            return std::to_string(int(point.x)) + " " + std::to_string(int(point.y)) + " ";
        };
        auto hints = BoardUtil::BoardModel()->Hints.FindAllActiveHintsExternal();
        ASSERT_FALSE(hints.empty());
        auto isWeaker = [](auto& a, auto& b) { return Hint::Compare(a->Priority, b->Priority) < 0; };
        auto& hint = *std::ranges::min_element(hints, isWeaker);
        Play("drag " + place(hint->SourceX, hint->SourceY) + place(hint->DestinationX, hint->DestinationY) + "0.2");
    }

    static std::string Text() { return Editing->LevelDef->ToJson(); }
    static std::string FileText(const std::string& name) { return *engine::Files->Read(LevelFile::PathOf(name)); }
    static TileModel& Cell(int x, int y) { return *Editing->Board().GetTile(x, y); }

    Ref<LevelEditorController> editor;
    LogLines log;
};
