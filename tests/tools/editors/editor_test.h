#pragma once
#include "engine/scene/scenes.h"
#include "engine/ui/controls.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tools/editors/level/level_editor_controller.h"

// A test in the level editor.
class EditorTest : public FolderTest {
protected:
    void Open() {
        ASSERT_TRUE(engine::LoadScene("LevelEditor"));
        AwaitEditor();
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

    Ref<LevelEditorController> editor;
    LogLines log;
};
