/*
 * Turns the weights of the kinds into shares of one whole and adds up the shares of cleared pieces
 * into a single number for the board's objectives. GetActiveObjectives lists the kinds with zero
 * counts. CalculateWeightedValues takes such a list once the numbers are in it and builds _shares;
 * until then UpdateProgress finds no share and does nothing.
 */
#include "board/model/objective_weight_model.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/board_model.h"

static const engine::Register<ObjectiveWeightModel> registered("ObjectiveWeightModel");

ObjectiveWeightModel::Counts ObjectiveWeightModel::GetActiveObjectives() const {
    Counts counts;
    for (auto& entry : BlockWeightDistribution)
        if (entry.Block) counts.push_back({entry.Block->MyKind()});
    return counts;
}

// With weights 3 and 1, no blankets, and 6 and 2 pieces, the sum is 4. One piece of the first kind
// is then worth 3 / 4 / 6 = 0.125.
void ObjectiveWeightModel::CalculateWeightedValues(const Counts& counts) {
    float sum = NumBlankets > 0 ? BlanketWeight : 0;
    for (auto& entry : BlockWeightDistribution)
        if (entry.Block) sum += entry.Value;
    _shares.clear();
    _blanketProgress = 0;
    // Without a positive sum there is nothing to divide by, and the shares stay empty.
    if (sum <= 0) return;
    if (NumBlankets > 0) _blanketWeight = BlanketWeight / sum / float(NumBlankets);
    // A kind without a piece here has no share.
    for (auto& entry : BlockWeightDistribution) {
        auto count = std::find_if(counts.begin(), counts.end(),
                                  [&](auto& count) { return entry.Block && entry.Block->MyKind() == count.Kind; });
        if (count != counts.end() && count->Number > 0)
            _shares.push_back({count->Kind, entry.Value / sum / float(count->Number)});
    }
}

std::optional<BlockModel::Kind> ObjectiveWeightModel::GetWeightedObjective(const BlockModel& block) const {
    std::optional<BlockModel::Kind> any;
    // An exact kind wins at once. A colourless one is kept until the end, so the order of the
    // shares doesn't matter.
    for (auto& share : _shares) {
        if (share.kind == block.MyKind()) return share.kind;
        if (share.kind == BlockModel::Kind{block.Type(), BlockColors::NONE}) any = share.kind;
    }
    return any;
}

void ObjectiveWeightModel::UpdateProgress(BlockModel::Kind kind, bool advance) {
    using enum BlockTypes;
    auto share = std::find_if(_shares.begin(), _shares.end(), [&](auto& share) { return share.kind == kind; });
    if (!MyBoardModel || MyBoardModel->Objectives.NewWeightBalanceMethod || share == _shares.end()) return;
    // Placing a flan, a block hider or a vine costs nothing, yet the total is still sent.
    if (advance)
        share->progress += share->weight;
    else if (kind.Type != FLAN && kind.Type != BLOCK_HIDER && kind.Type != VINE)
        share->progress -= share->weight;
    Broadcast();
}

void ObjectiveWeightModel::UpdateProgressFromBlanket() {
    _blanketProgress += _blanketWeight;
    Broadcast();
}

void ObjectiveWeightModel::Clear() { _shares.clear(); }

void ObjectiveWeightModel::Broadcast() const {
    float total = _blanketProgress;
    for (auto& share : _shares) total += share.progress;
    Log::Debug(this, "Objective Progress is: {0}", total);
    if (MyBoardModel) MyBoardModel->Objectives.broadcastProgress(total);
}
