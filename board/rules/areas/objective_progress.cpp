/*
 * Lets progress on the objectives decide which colours the spawners give.
 * SetObjectWeightForFocalPoint picks the balance; activating it counts the objective pieces in the
 * area in play, hands the counts to the weight model and puts the spawners in OBJECTIVE mode.
 * broadcastProgress has the spawners work out their colour ratios for a given progress. Activating
 * and disabling both clear the model and broadcast progress 0.
 */
#include "board/rules/areas/objective_progress.h"
#include "board/level/spawner_model.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"

void ObjectiveProgress::SetObjectWeightForFocalPoint(std::shared_ptr<ObjectiveWeightModel> weight) {
    if (!weight) weight = ObjectiveWeight;
    if (weight)
        ActivateObjectiveWeight(std::move(weight));
    else
        disableWeightBalance();
}

void ObjectiveProgress::ActivateObjectiveWeight(std::shared_ptr<ObjectiveWeightModel> weight) {
    weight->MyBoardModel = &Board;
    weight->Clear();
    // ActiveWeightBalance still holds the former balance here, or none. The new one takes its
    // place only after its pieces are counted.
    broadcastProgress(0);
    auto counts = weight->GetActiveObjectives();
    // Large blocks stand on several cells, and count once.
    std::vector<const BlockModel*> large;
    Board.ForAllActiveTiles([&](TileModel& tile) {
        for (int layer = 0; layer < TileModel::LAYERS; layer++) {
            auto* block = tile.GetBlockFromLayer(layer);
            if (!block) continue;
            if (block->IsLarge()) {
                if (std::find(large.begin(), large.end(), block) != large.end()) continue;
                large.push_back(block);
            }
            // An exact kind goes first. If the only amulet objective is a red one, a blue amulet
            // finds no exact match and adds to the red one's number.
            auto counted =
                std::find_if(counts.begin(), counts.end(), [&](auto& count) { return count.Kind == block->MyKind(); });
            // Amulets count together, whatever their colour.
            if (counted == counts.end() && block->Type() == BlockTypes::MINI_AMULET)
                counted = std::find_if(counts.begin(), counts.end(),
                                       [](auto& count) { return count.Kind.Type == BlockTypes::MINI_AMULET; });
            if (counted != counts.end()) counted->Number++;
        }
    });
    weight->CalculateWeightedValues(counts);
    ActiveWeightBalance = std::move(weight);
    // UpdateDefaultSpawners sets the mode to MOVE, so for the spawners it covers this has to come
    // after it.
    Board.Spawners.actionOnSpawners(
        [](SpawnerModel& spawner) { spawner.DynamicBalanceMode = SpawnerModel::ColorBalanceMode::OBJECTIVE; });
}

void ObjectiveProgress::disableWeightBalance() {
    if (!ActiveWeightBalance) return;
    ActiveWeightBalance->Clear();
    broadcastProgress(0);
    ActiveWeightBalance = nullptr;
    Log::Debug(&Board, "Disabling weight balance");
}

void ObjectiveProgress::broadcastProgress(float progress) {
    std::vector<std::string_view> told;
    Board.Spawners.actionOnSpawners([&](SpawnerModel& spawner) {
        auto before = spawner.ColorRatios;
        spawner.UpdateObjectiveColorRatio(progress);
        // As in levels that go by moves, the plain weights of the board stand in for an entry without any.
        if (!spawner.ColorRatios->HasWeight()) spawner.ColorRatios = Board.Spawners.ColorRatios;
        // Compares pointers, not weights: a spawner that still has the same ratio object counts as
        // unchanged. Of spawners with the same name only the first that changed is logged.
        if (spawner.ColorRatios == before || std::find(told.begin(), told.end(), spawner.Name) != told.end()) return;
        told.push_back(spawner.Name);
        if (!Log::CanLog(&Board, LogLevel::Debug)) return;
        std::string weights;
        for (int color = 0; color < BlockColorCount; color++) {
            auto* weight = spawner.ColorRatios->Find(BlockColors(color));
            weights += gs::data::Format(" {0}: {1}", engine::NameOf(BlockColors(color)), weight ? *weight : 0.f);
        }
        Log::Debug(&Board, "Updated {0} spawner on progress {1} new color ratio:\n{2}", spawner.Name, progress,
                   weights);
    });
}
