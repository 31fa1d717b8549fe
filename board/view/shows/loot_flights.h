#pragma once
#include "board/view/shows/board_show.h"

// Pieces that fly over the board: what wells and others throw, shoes on their way to the companion, and moves on their way
// to their counter. Nothing waits for them, and each arrives whether effects are on or off.
class LootFlights : public BoardShow {
public:
    using BoardShow::BoardShow;

private:
    void Listen() override;
    void OnSpawnLoots(TileModel* tile, const BlockQueue& loots, const BoardModel::Tiles& locations, float delay,
                      bool meterAdded);
    Ref<SceneObject> SpawnGenericLootEffect(BlockModel& loot, Vector3 origin, Vector3 target);
    void OnBlockBreak(TileModel* tm, BlockModel* bm, bool ignoreEffect, float delay);
    void BreakShoeAndFlyToCharacter(TileView& tv, BlockModel& bm);
    void FlyShoeOnBoard(std::string_view blockName, Vector3 startPos, Vector3 endPos);
    void OnPlusMove(TileModel* tm, float delay, int moves);
};
