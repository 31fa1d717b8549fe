#pragma once
#include "board/obstacles/waypoints.h"
#include "board/view/sprite_object.h"

class SpawnerModel;

// A pit on the companion's path, which is covered, open or filled.
class PitfallView : public SpriteObject {
public:
    void Describe(Fields& fields) override;
    void InitFromPitfallModel(std::shared_ptr<PitfallModel> pitfall);
    void OnDespawned() override;

    std::shared_ptr<engine::Picture> TrapSetSprite, OpenSprite, ClosedSprite;

private:
    void onChange(PitfallModel::PitState state);
    std::shared_ptr<PitfallModel> _pitfall;
};

// Says in the level editor where pieces come from, and from which spawner. In play it isn't seen.
class SpawnerView : public SpriteObject {
public:
    void InitFromSpawnerModel(const SpawnerModel& spawner);
};
