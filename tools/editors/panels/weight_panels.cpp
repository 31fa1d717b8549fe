/*
 * Shows and stores how much each kind of piece weighs in the progress of a level, for the whole
 * board and for one area. Init copies the weights from the model into the fields; Write builds a
 * fresh weight object from the fields and puts it in place of the old one. An area has to be
 * chosen with SetSelectedFP first; until then its list has no pairs and Write stores nothing.
 * Having no weights at all is kept as a null pointer.
 */
#include "tools/editors/panels/weight_panels.h"
#include "board/obstacles/blankets.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "tools/editors/level/level_editing.h"

static const Register<BoardBlockWeightPanel> ofBoard("BoardBlockWeightPanel");
static const Register<FocalPtBlockWeightPanel> ofArea("FocalPtBlockWeightPanel");

static const BlockTable& PairsOf(const std::shared_ptr<ObjectiveWeightModel>& weight) {
    // Static, because callers get a reference that must outlive this call.
    static const BlockTable none;
    return weight ? weight->BlockWeightDistribution : none;
}
static std::shared_ptr<ObjectiveWeightModel> MakeWeight(BlockTable pairs, float blanket) {
    // No pairs with a blanket weight of 0 give null, but no pairs with 0.5 still give an object.
    if (pairs.empty() && blanket <= 0) return nullptr;
    auto weight = std::make_shared<ObjectiveWeightModel>();
    weight->BlockWeightDistribution = std::move(pairs);
    weight->BlanketWeight = blanket;
    return weight;
}

// ---------------------------------------------------------------------- Of the board

void BoardBlockWeightPanel::Describe(Fields& fields) {
    BlockValueListPanel::Describe(fields);
    ENGINE_FIELDS(BlanketWeightInput);
}

void BoardBlockWeightPanel::Init() {
    bool hasBoard = Editing->LevelDef->BoardModel != nullptr;
    Assert::That(hasBoard, "Board not found in LevelEditorController! Game Scene might be corrupted!");
    auto weight = hasBoard ? Editing->Board().Objectives.ObjectiveWeight : nullptr;
    ShowPairs(PairsOf(weight));
    Show(BlanketWeightInput, weight ? weight->BlanketWeight : 0.f);
}

void BoardBlockWeightPanel::OnSave() {
    OnEdited();
    Log::Info(this, "Board Objective Weight Balanced Saved!");
}

void BoardBlockWeightPanel::Write() {
    if (!Editing->LevelDef->BoardModel) return;
    auto& board = Editing->Board();
    auto& weight = board.Objectives.ObjectiveWeight;
    float blanket = weight ? weight->BlanketWeight : 0;
    auto pairs = GetBlockValueData();
    // Both inputs are taken before the model is touched, so a failed one leaves the old weights as
    // they were.
    if (!Take(BlanketWeightInput, blanket) || !pairs) return;
    weight = MakeWeight(std::move(*pairs), blanket);
    // The object is new, so the blankets on the board are counted again at each write.
    if (weight) weight->NumBlankets = int(board.Blankets.OnBoard.size());
}

// ---------------------------------------------------------------------- Of an area

void FocalPtBlockWeightPanel::SetSelectedFP(std::shared_ptr<BoardFocalPointModel> area) {
    _selected = std::move(area);
    Init();
}
void FocalPtBlockWeightPanel::Init() { ShowPairs(PairsOf(_selected ? _selected->ObjectiveWeight : nullptr)); }

void FocalPtBlockWeightPanel::OnSave() {
    OnEdited();
    Log::Info(this, "Focal Point Objective Weight Balanced Saved!");
}
void FocalPtBlockWeightPanel::Write() {
    auto pairs = GetBlockValueData();
    if (_selected && pairs) _selected->ObjectiveWeight = MakeWeight(std::move(*pairs), 0);
}
