#include "tools/devtools/tests/level_editor_tests.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "engine/scene/added_scene.h"
#include "tools/editors/level/basic_panel.h"
#include "tools/editors/level/level_editing.h"

static const Register<LevelEditorTestController> controller("LevelEditorTestController");

// ---------------------------------------------------------------------- The editor

void LevelEditorTestController::OnStart() { Start(&LevelEditorTestController::LoadEditor); }

Routine LevelEditorTestController::LoadEditor() {
    auto scene = engine::AddScene("LevelEditor");
    co_await engine::For(scene);
    auto object = engine::FindObject(LEVEL_EDITOR_CONTROLLER);
    editorController = object ? object->Find<LevelEditorController>() : nullptr;
    if (!editorController) co_return;
    if (editorController->Initialized)
        OnEditorInitialized();
    else
        editorController->LevelEditorInitialized.Register(this, &LevelEditorTestController::OnEditorInitialized);
}

void LevelEditorTestController::OnEditorInitialized() {
    LevelEditorLoaded = true;
    TestEnvReady.Invoke();
    editorController->LevelEditorInitialized.UnRegister(this, &LevelEditorTestController::OnEditorInitialized);
}
void LevelEditorTestController::OnDestroyed() {
    if (editorController)
        editorController->LevelEditorInitialized.UnRegister(this, &LevelEditorTestController::OnEditorInitialized);
}

// ---------------------------------------------------------------------- The base of its tests

void LevelEditorTestBase::OnCreated() {
    auto object = engine::FindObject(TEST_CONTROLLER);
    if (object) _moderator = object->Find<LevelEditorTestController>();
}
void LevelEditorTestBase::OnStart() {
    Assert::That(bool(_moderator), "No existing Test Controller in the scene! Please make sure one is present when "
                                   "running the test.");
    if (!_moderator) return;
    if (_moderator->LevelEditorLoaded) return setupTest();
    _moderator->TestEnvReady.Register(this, &LevelEditorTestBase::OnReady);
}
void LevelEditorTestBase::OnReady() {
    _moderator->TestEnvReady.UnRegister(this, &LevelEditorTestBase::OnReady);
    setupTest();
}
void LevelEditorTestBase::OnDestroyed() {
    if (_moderator) _moderator->TestEnvReady.UnRegister(this, &LevelEditorTestBase::OnReady);
}

namespace {

// A row or column more or less on each side: what stays has its pieces, and these know where they are.
class BoardResizeTest : public LevelEditorTestBase {
    using Tiles = std::vector<std::unique_ptr<TileModel>>;
    struct Step {
        void (BasicPanel::*press)();
        Vector2Int grows, offset;
        const char* passed;
    };

    void setupTest() override {
        Assert::That(Editing->LevelDef->BoardModel != nullptr, "Unable to find BoardModel instance in the level.");
        auto object = engine::FindObject("BasicPanel");
        auto panel = object ? object->Find<BasicPanel>() : nullptr;
        Assert::That(bool(panel), "Error during test setup: Unable to find BasicPanel in the scene.");
        if (!panel || !Editing->LevelDef->BoardModel) return Fail("there is no editor");
        for (auto& step : {Step{&BasicPanel::AddRowTop, {0, 1}, {0, 0}, "Vertical Extension Test Passed"},
                           Step{&BasicPanel::AddColLeft, {1, 0}, {1, 0}, "Horizontal Extension Test Passed"},
                           Step{&BasicPanel::SubtractRowBottom, {0, -1}, {0, 1}, "Vertical Reduction Test Passed"},
                           Step{&BasicPanel::SubtractColRight, {-1, 0}, {0, 0}, "Horizontal Reduction Test Passed"}}) {
            auto& old = Editing->Board();
            Vector2Int size(old.TileWidth, old.TileHeight);
            Tiles before;
            for (int y = 0; y < size.y; y++)
                for (int x = 0; x < size.x; x++) before.push_back(std::make_unique<TileModel>(old.TileAt(x, y)));
            ((*panel).*step.press)();
            Check(size, before, step);
            Log::Info(this, step.passed);
        }
        Pass();
    }

    static void Check(Vector2Int old, const Tiles& before, const Step& step) {
        auto& board = Editing->Board();
        auto size = old + step.grows;
        Assert::That(board.TileWidth == size.x, "Incorrect resize! Expected width: {0} value gotten: {1}", size.x,
                     board.TileWidth);
        Assert::That(board.TileHeight == size.y, "Incorrect resize! Expected height: {0} value gotten: {1}", size.y,
                     board.TileHeight);
        bool isExtension = step.grows.x + step.grows.y > 0;
        auto [width, height] = isExtension ? std::pair(old.x, old.y) : std::pair(size.x, size.y);
        for (int x = 0; step.offset.x + x < width; x++)
            for (int y = 0; step.offset.y + y < height; y++) {
                Vector2Int far = Vector2Int(x, y) + step.offset, now = isExtension ? far : Vector2Int(x, y);
                Vector2Int then = isExtension ? Vector2Int(x, y) : far;
                auto* tile = board.GetTile(now);
                Assert::That(tile && tile->HasSameBlocks(before[std::size_t(then.y * old.x + then.x)].get()),
                             std::string(isExtension ? "Board extension error: " : "Board reduction error: ") +
                                 (tile ? tile->ToString() : "none") + " did not match expected result");
                auto* piece = tile ? tile->GetBlockFromLayer(TileModel::SWAP_LAYER) : nullptr;
                Assert::That(!piece || piece->BoardPos == now, "Block coordinates did not update correctly!");
            }
    }
};
const Register<BoardResizeTest> boardResizeTest("BoardResizeTest");
}
