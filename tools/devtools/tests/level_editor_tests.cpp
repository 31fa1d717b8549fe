/*
 * Tests the level editor by working its panels and then looking at the board that is being edited.
 * A controller adds the editor's scene and waits until the editor is initialized, then sets a flag
 * and raises an event. A test finds that controller when it is created and, on start, either goes
 * ahead at once if the flag is set or waits for the event. One test resizes the board step by
 * step, the other edits the weights of blocks and saves them.
 */
#include "tools/devtools/tests/level_editor_tests.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "core/util/objects.h"
#include "engine/scene/added_scene.h"
#include "engine/ui/control.h"
#include "tools/editors/level/basic_panel.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/weight_panels.h"

static const Register<LevelEditorTestController> controller("LevelEditorTestController");

// ---------------------------------------------------------------------- The editor

void LevelEditorTestController::OnStart() { Start(&LevelEditorTestController::LoadEditor); }

// The scene must have finished loading before its objects can be found. If the controller is not
// among them, the routine ends without raising TestEnvReady.
Routine LevelEditorTestController::LoadEditor() {
    auto scene = engine::AddScene("LevelEditor");
    co_await engine::For(scene);
    auto object = engine::FindObject(LEVEL_EDITOR_CONTROLLER);
    editorController = object ? object->Find<LevelEditorController>() : nullptr;
    if (!editorController) co_return;
    // The editor may have been initialized while the scene was loading. Its event would then come
    // too late to be heard, so the handler is called directly.
    if (editorController->Initialized)
        OnEditorInitialized();
    else
        editorController->LevelEditorInitialized.Register(this, &LevelEditorTestController::OnEditorInitialized);
}

// The flag serves tests that start after this point, the event those already waiting. On the
// direct path the handler was never registered, so UnRegister is also called for one that isn't
// there.
void LevelEditorTestController::OnEditorInitialized() {
    LevelEditorLoaded = true;
    TestEnvReady.Invoke();
    editorController->LevelEditorInitialized.UnRegister(this, &LevelEditorTestController::OnEditorInitialized);
}
// Needed if this goes away before the editor is initialized, as the event would still hold the
// handler.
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
    // Checked again after the assert, so that nothing below uses an empty reference should the
    // assert return.
    if (!_moderator) return;
    if (_moderator->LevelEditorLoaded) return setupTest();
    _moderator->TestEnvReady.Register(this, &LevelEditorTestBase::OnReady);
}
// Unregisters first, so that a further event can't set up the same test twice.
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
    // The size changes by grows. When the board gets larger, offset is what is added to a piece's
    // old cell to give the new one; when it gets smaller, it is added to the new cell to give the
    // old one.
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
        // Each step starts from the board that the last one left, so their order matters. A board
        // of 9 by 9 becomes 9 by 10, 10 by 10, 10 by 9 and at last 9 by 9 again.
        for (auto& step : {Step{&BasicPanel::AddRowTop, {0, 1}, {0, 0}, "Vertical Extension Test Passed"},
                           Step{&BasicPanel::AddColLeft, {1, 0}, {1, 0}, "Horizontal Extension Test Passed"},
                           Step{&BasicPanel::SubtractRowBottom, {0, -1}, {0, 1}, "Vertical Reduction Test Passed"},
                           Step{&BasicPanel::SubtractColRight, {-1, 0}, {0, 0}, "Horizontal Reduction Test Passed"}}) {
            // Size and tiles are noted before the button is pressed, because the board they come
            // from is what the press changes.
            auto& old = Editing->Board();
            Vector2Int size(old.TileWidth, old.TileHeight);
            Tiles before;
            // Stored row by row, which Check relies on when it finds a tile at y * width + x with
            // the old width.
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
        // The sign of the sum is enough because each step changes just one side: {0, -1} gives -1,
        // a reduction.
        bool isExtension = step.grows.x + step.grows.y > 0;
        auto [width, height] = isExtension ? std::pair(old.x, old.y) : std::pair(size.x, size.y);
        for (int x = 0; step.offset.x + x < width; x++)
            for (int y = 0; step.offset.y + y < height; y++) {
                // For AddColLeft with offset {1, 0}, the old cell {0, 0} is compared with the new
                // {1, 0}. For SubtractRowBottom with offset {0, 1}, the new cell {0, 0} is
                // compared with the old {0, 1}.
                Vector2Int far = Vector2Int(x, y) + step.offset, now = isExtension ? far : Vector2Int(x, y);
                Vector2Int then = isExtension ? Vector2Int(x, y) : far;
                auto* tile = board.GetTile(now);
                Assert::That(tile && tile->HasSameBlocks(before[std::size_t(then.y * old.x + then.x)].get()),
                             std::string(isExtension ? "Board extension error: " : "Board reduction error: ") +
                                 (tile ? tile->ToString() : "none") + " did not match expected result");
                // Equal blocks are not enough: a piece also stores its own position, which must
                // follow the move. A tile without a piece in this layer passes.
                auto* piece = tile ? tile->GetBlockFromLayer(TileModel::SWAP_LAYER) : nullptr;
                Assert::That(!piece || piece->BoardPos == now, "Block coordinates did not update correctly!");
            }
    }
};
const Register<BoardResizeTest> boardResizeTest("BoardResizeTest");

// Weights of objectives are added, chosen, removed and written like a maker does it, and reach the board.
class ObjectiveWeightEditTest : public LevelEditorTestBase {
    static constexpr auto WEIGHT_PANEL = "BoardBlockWeightPanel";

    void setupTest() override {
        auto object = engine::FindObject(WEIGHT_PANEL);
        _weightPanel = object ? object->Find<BoardBlockWeightPanel>() : nullptr;
        Assert::That(bool(_weightPanel),
                     "BoardBlockWeightPanel does not exist in the scene! Make sure test environment is setup.");
        _panel = CGUtil::FindChildRecursive(object, "Panel");
        Assert::That(bool(_panel), "Corrupted UI structure for BoardBlockWeightPanel. Please check scene hierarchy.");
        if (!_weightPanel || !_panel) return Fail("there is no panel");
        // A reference to the panel's own list, so rows added or removed below show up in it.
        auto& rows = _weightPanel->BlockValueObjects;
        // The count of 1 holds only if the panel starts out empty.
        _weightPanel->OnAddBlockValueEntry();
        Assert::That(_panel->ChildCount() == 1, "Did not add a new entry to UI panel!");
        if (rows.empty()) return Fail("there is no row");
        // The first row is pressed and later removed without a block having been chosen for it.
        // One row, two more and one less leave the two that the sample needs.
        rows[0]->TypeButton->Press();
        _weightPanel->OnAddBlockValueEntry();
        _weightPanel->OnAddBlockValueEntry();
        rows[0]->RemoveButton->Press();
        Assert::That(_panel->ChildCount() == 2, "Did not remove entry from UI panel!");
        const std::vector<BlockPtr> sample{NewBlock("waffle_1"), NewBlock("rocks_1")};
        for (std::size_t i = 0; i < sample.size(); i++) {
            // The panel is given the block but not the row it is for, so the button of that row
            // has to be pressed first.
            rows.at(i)->TypeButton->Press();
            _weightPanel->OnBlockSelectedForEntry(sample[i], sample[i]->ToString());
            // The values follow the index: waffle_1 gets 1 and rocks_1 gets 2. Check expects the
            // same rule.
            rows.at(i)->SetInputText(std::to_string(i + 1));
        }
        _weightPanel->OnSave();
        Check(sample);
        Pass();
    }

    // Reads the weights from the board, not from the panel, so it must come after OnSave. Entries
    // are compared by index, so the order of the rows has to be kept as well.
    static void Check(const std::vector<BlockPtr>& sample) {
        auto& weight = Editing->Board().Objectives.ObjectiveWeight;
        bool isSaved = weight && weight->BlockWeightDistribution.size() == sample.size();
        Assert::That(isSaved, "Weight Balance Data did not correctly save!");
        // Keeps the loop from reading past the end, or through an empty weight, should the assert
        // return.
        if (!isSaved) return;
        for (std::size_t i = 0; i < sample.size(); i++) {
            auto& pair = weight->BlockWeightDistribution[i];
            Assert::That(pair.Block && pair.Block->ToString() == sample[i]->ToString(),
                         "Saved data did not match sample!");
            // Comparing floats exactly is fine here, as small whole numbers have exact float
            // values.
            Assert::That(pair.Value == float(i + 1), "Values did not match with same keys");
        }
    }

    Ref<BoardBlockWeightPanel> _weightPanel;
    Ref<SceneObject> _panel;
};
const Register<ObjectiveWeightEditTest> objectiveWeightEditTest("ObjectiveWeightEditTest");
}
