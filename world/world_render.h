#pragma once
#include "world/world_base.h"
#include "world/world_data_util.h"

// The fog over the world, and the heights of its land.
class WorldRender : public WorldBase {
public:
    void Init(WorldManager& manager) override;
    void Shutdown() { _heights = {}; }

    // Brings the fog up to date: all of it, or with a hint only the tiles whose fog looks alike. A fast one leaves the
    // lights as they are.
    void UpdateMeshes(std::uint32_t bucketKeyHint, bool fast, bool anim);

    // Lights up the tiles of the present chapter, and those that can be opened more.
    void UpdateUpgradeStates(bool animate);

    // The fog over the tiles lifts. With 0 seconds it is gone at once.
    void FadeOutTiles(const WorldTiles& tiles, float seconds);

    // Whether the fog ends some way before the place.
    bool IsClear(engine::Vector3 place) const;

    float GetMapHeight(engine::Vector3 place) const;

private:
    float HeightSample(int x, int y) const;
    HeightMap _heights;
};
