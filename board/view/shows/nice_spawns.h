#pragma once
#include "board/view/shows/board_show.h"

class EffectController;

// The spawners that hold something good for the player glow until it has come.
class NiceSpawns : public BoardShow {
public:
    using BoardShow::BoardShow;
    void ShowNiceSpawnEffect();

private:
    void Listen() override { Hear(_board->NiceSpawnQueueClearedEvent, &NiceSpawns::OnNiceSpawnQueueCleared); }
    void OnNiceSpawnQueueCleared();
    void highlightNiceSpawnRow(const std::vector<Vector3>& spawnerPositions, float delay);
    std::vector<Ref<EffectController>> _niceSpawnerEffects;
};
