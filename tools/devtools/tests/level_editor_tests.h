#pragma once
#include "core/events/event.h"
#include "engine/testing/integration_test.h"
#include "tools/editors/level/level_editor_controller.h"

// Brings the level editor into a scene of tests, and tells when it can be used.
class LevelEditorTestController : public Component {
public:
    static constexpr auto LEVEL_EDITOR_CONTROLLER = "LevelEditorController";
    void OnStart() override;
    void OnDestroyed() override;
    bool LevelEditorLoaded = false;
    OzmEvent<> TestEnvReady;

private:
    Routine LoadEditor();
    void OnEditorInitialized();
    Ref<LevelEditorController> editorController;
};

// A test of the editor, which begins when that is there.
class LevelEditorTestBase : public engine::IntegrationTest {
public:
    static constexpr auto TEST_CONTROLLER = "TestController";
    std::string_view Scene() const override { return "LevelEditorTests"; }
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

protected:
    virtual void setupTest() = 0;

private:
    void OnReady();
    Ref<LevelEditorTestController> _moderator;
};
