#pragma once
#include "board/model/block_model.h"
#include "board/model/directions.h"

// Levels on which large animals emerge: hippos, crocodiles and snakes. A manager of the board has one for each kind,
// with the places where it can come up.

class HippoModeSpawner {
public:
    // Where the anchor of the animal will stand.
    Vector2Int Origin;
    BlockTypes Type = BlockTypes::HIPPO;
    ::Direction Direction = ::Direction::UP;
    void ToJson(JsonWriter& writer) const;
    static HippoModeSpawner FromJsonData(const engine::Json& json);

    // The editor's markers: "hippospawner_croc_left", with "_num" behind it for those that are used in turn.
    static std::string GetSpriteName(const HippoModeSpawner& spawner);
    static BlockTypes GetTypeFromSpawnerStr(std::string_view name);
    static ::Direction GetDirFromSpawnerStr(std::string_view name);
    static bool IsNumberedSpawner(std::string_view name);
};

class HippoModeAnimalManager {
public:
    std::vector<HippoModeSpawner> AnimalSpawns;

    // Places are taken in turn, not at random.
    bool NumberedSpawnerMode = false;
    int SpawnerIndex = 0;

    // How many are still to come, may be there at once, and are there now.
    int TotalSpawns = 0, MaxOnBoard = 0, OnBoard = 0;
    int TotalBubbles = 0, MaxBubblesOnBoard = 0, CurrentBubblesOnBoard = 0;
    int DefaultBirdAmount = 0;
    BlockTypes Type = BlockTypes::HIPPO;

    HippoModeAnimalManager() = default;
    HippoModeAnimalManager(BlockTypes type, int max, int total) : TotalSpawns(total), MaxOnBoard(max), Type(type) {}

    // There is one at each place.
    void AddAnimalSpawn(const HippoModeSpawner& spawner);
    void RemoveAnimalSpawn(Vector2Int cell);
    bool HasBubble() const { return TotalBubbles >= 1 && CurrentBubblesOnBoard < MaxBubblesOnBoard; }
    bool CanSpawnAnimal() const { return TotalSpawns >= 1 && OnBoard < MaxOnBoard; }

    // Answers those that are free now, on the part of the board that is played.
    std::vector<HippoModeSpawner> GetActiveSpawnLocations(const BoardModel& board) const;
    void IncrementSpawnerIndex();
    bool IsValid() const { return (TotalSpawns > 0 && MaxOnBoard > 0) || !AnimalSpawns.empty(); }
    void ToJson(JsonWriter& writer) const;
    static HippoModeAnimalManager FromJsonData(const engine::Json& json);
};

class HippoModeManager {
public:
    // There is one for each kind, in the order in which they came.
    std::vector<HippoModeAnimalManager> AnimalManagers;
    int MaxOnBoard = 0, OnBoard = 0;

    // Animals emerge until a limit is reached, and some get bubbles. Answers whether any emerged.
    bool AnimalStep(BoardModel& board);

    HippoModeAnimalManager* Find(BlockTypes type);

    // Does nothing if there is one of its kind.
    void AddAnimalManager(const HippoModeAnimalManager& manager);
    void RemoveAnimalSpawn(Vector2Int cell, BlockTypes type);
    std::vector<HippoModeSpawner> GetActiveSpawnLocations(const BoardModel& board) const;
    std::vector<HippoModeSpawner> GetAllSpawnLocations() const;
    bool CanSpawnAnimal() const { return OnBoard < MaxOnBoard; }
    void IncrementOnBoardForType(BlockTypes type);
    void DecrementOnBoardForType(BlockTypes type);
    void BubblePoppedForAnimal(BlockTypes type);
    int GetTotalSpawns() const;

    // How many hits the animals to come will take.
    int GetGoalCount() const;
    static int GetBreaksForAnimalType(BlockTypes type);
    static BlockTypes GetManagerType(BlockTypes type) {
        return type == BlockTypes::CROCMIRROR ? BlockTypes::CROC : type;
    }
    static bool Intersects(const std::vector<Vector2Int>& a, const std::vector<Vector2Int>& b);
    static float HippoEmergeDelay();
    bool IsValid() const { return MaxOnBoard > 0 || !AnimalManagers.empty(); }
    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<HippoModeManager> FromJsonData(const engine::Json& json);

private:
    // Those that a level begins with count, too. Those that stayed behind in the last area don't any more.
    void CountAnimals(const BoardModel& board);
    void SpawnBubbles(BoardModel& board);
};
