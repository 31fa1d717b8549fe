#pragma once
#include "core/util/vector2_int.h"
#include "gs/data/value.h"
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Counts what happens in a level, for the report at its end. It also follows the pieces and animals that matter for the
// goal, and can tell them as short masks.
class RoundInfo {
public:
    // Cells in masks lie below this in both directions.
    static constexpr int MAX_BOARD_SIZE = 32;

    // The positions are those to follow.
    RoundInfo(std::vector<Vector2Int> heatmapPositions, std::string_view animalPowerupId);

    // Pieces that broke because others had fallen; how many times pieces broke, over all moves; the moves in which they did
    // so at least twice more by themselves; and the moves by that number.
    int TotalBreaksFromCascade = 0, NumCascades = 0, TotalCascades = 0;
    gs::data::Dictionary CascadeTypes = gs::data::Dictionary::New();

    // Special pieces: how they went off, and how they were made.
    int BreakersSwiped = 0, BreakersDoubleTapped = 0, BreakersCreatedByAnimal = 0, CombinationCount = 0;
    int RowBreakersCreated = 0, ColumnBreakersCreated = 0, ButterfliesCreated = 0, BombsCreated = 0,
        RainbowsCreated = 0;

    int ShuffleCount = 0;

    // What the player was reminded of, and what was used and bought.
    bool ReminderRocket = false, ReminderCross = false, ReminderSwap = false;
    int RocketUseCount = 0, CrossUseCount = 0, RainbowUseCount = 0, SwapUseCount = 0, BombUseCount = 0;
    int BonusTimeMovesLeft = 0, ExtraMovesPurchasedCount = 0, NumBoostersPurchased = 0;

    // The power of the chosen animal. It comes with the level, so it is no help.
    std::string SelectedAnimal;
    int NumRoarburstMeterFills = 0, NumRoarburstMeterUses = 0;
    float PercentRoarburstMeter = 0;
    gs::data::List MovesPerFill = gs::data::List::New();

    // Milliseconds since 1970.
    const std::int64_t StartTime;

    // The level that was next when it began, and the leaves the player had. A win is stored, and has brought its
    // leaf, before the round is reported.
    std::string LevelCd;
    int Leaves = 0;

    void AddCascade(int numCascades);
    void AddMovesForFill(int moves);

    // A piece that was followed is collected.
    void record(Vector2Int position);

    // An animal has come up at a position that is followed, or has left, after so many moves.
    void AddHippoSpawn(Vector2Int position, int movesMade);
    void AddHippoDespawn(Vector2Int position, int movesMade);

    // A mask for each animal that has left, or without animals for each piece that was never collected.
    std::vector<std::string> getHeatmapInfo() const;

    // Six characters: two digits for the moves, then the number and the cell of the object, each in two digits of base 32.
    static std::string toMask(int moveCount, int objectId, int x, int y);

    // Whether boosters or bought moves have helped.
    bool GetAssisted() const;

    // Before the first move neither is a number.
    float GetAverageCascades(int movesMade) const { return float(NumCascades) / float(movesMade); }
    float GetCascadeBreaksPerMove(int movesMade) const { return float(TotalBreaksFromCascade) / float(movesMade); }

private:
    struct HeatmapSpawnEvent {
        int SpawnIndex, SpawnMove;

        // -1 until it has left.
        int DespawnMove = -1;
    };

    // The number of an object is its place in the list. -1, with a warning, for one that isn't followed.
    int IndexOf(Vector2Int position, std::string_view warning) const;

    std::vector<Vector2Int> _indexedHeatmapPositions;
    std::vector<HeatmapSpawnEvent> _heatmapSpawnEvents;
    std::vector<int> _clearedPositions;
};
