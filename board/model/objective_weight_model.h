#pragma once
#include "board/level/files/weights.h"

// How far the player has got with the objectives of a level or of one area, which steers what its spawners give:
// clearing a piece adds its weight, placing one takes it away. At 1 everything that counted at the start is cleared.
class ObjectiveWeightModel : public engine::Owner {
public:
    static constexpr const char *JSON_WEIGHT_DISTR = "bw_distr", *BLANKET_WEIGHT = "blanket_weight";
    struct Count {
        BlockModel::Kind Kind;
        int Number = 0;
    };
    using Counts = std::vector<Count>;

    // Kinds of pieces and their weights, as the level has them.
    BlockTable BlockWeightDistribution;

    // The weight of all blankets together.
    float BlanketWeight = 0;
    int NumBlankets = 0;

    // The board whose spawners it steers, from the time that it is in force.
    engine::Ref<BoardModel> MyBoardModel;

    // Answers every kind in its order, with none counted yet.
    Counts GetActiveObjectives() const;
    void CalculateWeightedValues(const Counts& counts);

    // What the block counts as.
    std::optional<BlockModel::Kind> GetWeightedObjective(const BlockModel& block) const;

    // A piece of that kind was cleared, or else placed.
    void UpdateProgress(BlockModel::Kind kind, bool advance);
    void UpdateProgressFromBlanket();

    // Takes all weights away, and the progress with them.
    void Clear();

    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<ObjectiveWeightModel> FromJson(const engine::Json& json);

private:
    struct Share {
        BlockModel::Kind kind;

        // The weight of one piece, and of all that were cleared.
        float weight = 0, progress = 0;
    };
    void Broadcast() const;

    // In the order of the distribution.
    std::vector<Share> _shares;
    float _blanketWeight = 0, _blanketProgress = 0;
};
