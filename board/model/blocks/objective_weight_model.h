#pragma once
#include "board/model/level/weights.h"

// How far the player has got with the objectives of a level or of one area, which steers what its spawners give: clearing a piece adds its weight, placing one
// takes it away. At 1 everything that counted at the start is cleared.
class ObjectiveWeightModel : public engine::Owner {
public:
    static constexpr const char *JSON_WEIGHT_DISTR = "bw_distr", *BLANKET_WEIGHT = "blanket_weight";
    struct Count {
        BlockModel::Kind Kind;
        int Number = 0;
    };
    using Counts = std::vector<Count>;

    BlockTable BlockWeightDistribution; // kinds of pieces and their weights, as the level has them
    float BlanketWeight = 0;            // of all blankets together
    int NumBlankets = 0;

    Counts GetActiveObjectives() const; // every kind, in its order, with none counted yet
    void CalculateWeightedValues(const Counts& counts);
    std::optional<BlockModel::Kind> GetWeightedObjective(const BlockModel& block) const; // what it counts as
    void UpdateProgress(BlockModel::Kind kind, bool advance);                            // a piece was cleared, or else placed
    void UpdateProgressFromBlanket();
    void Clear(); // no weights, no progress

    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<ObjectiveWeightModel> FromJson(const engine::Json& json);

private:
    struct Share {
        BlockModel::Kind kind;
        float weight = 0, progress = 0; // of one piece; of all that were cleared
    };
    void Broadcast() const;
    std::vector<Share> _shares; // in the order of the distribution
    float _blanketWeight = 0, _blanketProgress = 0;
};
