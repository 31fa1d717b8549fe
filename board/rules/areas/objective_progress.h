#pragma once
#include "board/model/mechanic.h"
#include "board/model/objective_weight_model.h"

class SpawnerModel;

// How far the player has got with the objectives of the level or of the area in play. The spawners give other colours as
// that progresses.
class ObjectiveProgress : public Mechanic {
public:
    using Mechanic::Mechanic;

    // Of the whole level.
    std::shared_ptr<ObjectiveWeightModel> ObjectiveWeight;

    // In force now, or none.
    std::shared_ptr<ObjectiveWeightModel> ActiveWeightBalance;

    // Set by level files: blankets alone move the progress, and no pieces.
    bool NewWeightBalanceMethod = false;

    // An area has weights of its own, or else those of the level.
    void SetObjectWeightForFocalPoint(std::shared_ptr<ObjectiveWeightModel> weight);

    // Tells the spawners.
    void broadcastProgress(float progress);

private:
    void ActivateObjectiveWeight(std::shared_ptr<ObjectiveWeightModel> weight);
    void disableWeightBalance();
};
