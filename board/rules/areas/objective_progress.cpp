// How far the player has got with the objectives, which steers what the spawners give.
#include "board/level/spawner_model.h"
#include "board/rules/board_model.h"

void BoardModel::SetObjectWeightForFocalPoint(std::shared_ptr<ObjectiveWeightModel> weight) {
    if (!weight) weight = ObjectiveWeight;
    if (weight)
        ActivateObjectiveWeight(ActiveMinX, ActiveMinY, ActiveMaxX, ActiveMaxY, std::move(weight));
    else
        disableWeightBalance();
}

void BoardModel::ActivateObjectiveWeight(int xi, int yi, int xf, int yf, std::shared_ptr<ObjectiveWeightModel> weight) {
    if (!weight) return;
    weight->MyBoardModel = this;
    weight->Clear();
    broadcastProgress(0);
    auto counts = weight->GetActiveObjectives();
    // which stand on several cells, and count once
    std::vector<const BlockModel*> large;
    for (int x = xi; x < xf; x++)
        for (int y = yi; y < yf; y++)
            for (int layer = 0; layer < TileModel::LAYERS; layer++) {
                auto* tile = GetTile(x, y);
                auto* block = tile ? tile->GetBlockFromLayer(layer) : nullptr;
                if (!block) continue;
                if (block->IsLarge()) {
                    if (std::find(large.begin(), large.end(), block) != large.end()) continue;
                    large.push_back(block);
                }
                auto counted = std::find_if(counts.begin(), counts.end(),
                                            [&](auto& count) { return count.Kind == block->MyKind(); });
                // of any colour
                if (counted == counts.end() && block->Type() == BlockTypes::MINI_AMULET)
                    counted = std::find_if(counts.begin(), counts.end(),
                                           [](auto& count) { return count.Kind.Type == BlockTypes::MINI_AMULET; });
                if (counted != counts.end()) counted->Number++;
            }
    weight->CalculateWeightedValues(counts);
    ActiveWeightBalance = std::move(weight);
    actionOnSpawners(
        [](SpawnerModel& spawner) { spawner.DynamicBalanceMode = SpawnerModel::ColorBalanceMode::OBJECTIVE; });
}

void BoardModel::disableWeightBalance() {
    if (!ActiveWeightBalance) return;
    ActiveWeightBalance->Clear();
    broadcastProgress(0);
    ActiveWeightBalance = nullptr;
    Log::Debug(this, "Disabling weight balance");
}

void BoardModel::broadcastProgress(float progress) {
    std::vector<std::string_view> told;
    actionOnSpawners([&](SpawnerModel& spawner) {
        auto before = spawner.ColorRatios;
        spawner.UpdateObjectiveColorRatio(progress);
        if (spawner.ColorRatios == before || std::find(told.begin(), told.end(), spawner.Name) != told.end()) return;
        told.push_back(spawner.Name);
        if (!Log::CanLog(this, LogLevel::Debug)) return;
        std::string weights;
        for (auto color : {"BLUE", "RED", "GREEN", "ORANGE", "PURPLE", "YELLOW"}) {
            auto* weight = spawner.ColorRatios->Find(color);
            weights += std::string(" ") + color + ": " + gs::data::Format("{0}", weight ? *weight : 0.f);
        }
        Log::Debug(this, "Updated {0} spawner on progress {1} new color ratio:\n{2}", spawner.Name, progress, weights);
    });
}
