#pragma once
#include "board/level/files/weights.h"
#include "board/level/goal.h"
#include "core/util/vector2_int.h"

class HippoModeManager;
class ObjectiveWeightModel;
class SpawnerModel;

// One area of a long level.
class BoardFocalPointModel {
public:
    // Its lower left cell.
    Vector2Int Point;
    int Width = 1, Height = 1;

    // An area has goals of its own.
    std::vector<Goal> Goals;
    std::shared_ptr<ColorRatio> InitialColorRatio;
    std::shared_ptr<ObjectiveWeightModel> ObjectiveWeight;
    std::shared_ptr<HippoModeManager> HippoModeMgr;

    int ActiveMinX() const { return Point.x; }

    // Maxima are exclusive, as on the board.
    int ActiveMaxX() const { return Point.x + Width; }
    int ActiveMinY() const { return Point.y; }
    int ActiveMaxY() const { return Point.y + Height; }
    bool IsActiveRange(int x, int y) const {
        return x >= ActiveMinX() && x < ActiveMaxX() && y >= ActiveMinY() && y < ActiveMaxY();
    }
    void Print() const;
    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<BoardFocalPointModel> FromJsonData(const engine::Json& json);
};

// One level as its file has it. It owns the board, on which the session then plays.
//     auto level = LevelDefinition::FromJson(text);      // throws an engine::JsonError, which begins with the name of the file
class LevelDefinition {
public:
    static constexpr const char *JSON_REVISION = "rev", *JSON_LEVEL_EDITOR_VERSION = "EditorVersion",
                                *LEVEL_SPAWNERS_KEY = "LevelSpawners", *BOARD_MODEL_KEY = "BoardModel";

    int LevelEditorVersion = 1;
    int Revision = 0;

    // "rev7-" and the digest of the text. It is empty without a revision.
    std::string Signature;
    std::string FileName;
    int LevelNumber = 0, World = 0;
    std::string Tutorial;
    std::vector<Goal> Goals;
    int RoarburstAmount = 0, RoarburstTriggerMin = 0, RoarburstTriggerMax = 0, RoarburstSpawnNearObjectiveChance = 0,
        RoarburstSpawnNearBreakerChance = 0;

    // The board has the same list.
    std::shared_ptr<std::vector<std::shared_ptr<BoardFocalPointModel>>> FocalPoints;
    bool IsLongLevel = false;
    std::shared_ptr<class BoardModel> BoardModel;
    int Moves = 10;
    bool InfinitePath = false;

    // How many steps the rival takes after each move.
    std::string MovePattern;
    int LocalTier = 0;
    std::array<int, 3> RewardScores{500, 1000, 1500};
    std::array<std::string, 3> SuggestedAnimals{"Lion", "Elephant", "Aardvark"};
    engine::OrderedMap<std::shared_ptr<SpawnerModel>> LevelSpawners;

    std::string ToJson(bool compressed = true) const;
    static std::shared_ptr<LevelDefinition> FromJson(std::string_view json, bool compressed = true,
                                                     std::string_view file = "a level");
    std::shared_ptr<LevelDefinition> Copy() const;
    std::shared_ptr<LevelDefinition> CopyCompressed() const { return Copy(); }

    static std::shared_ptr<LevelDefinition> EditorDefaultLevel();
    static std::shared_ptr<ColorRatio> DefaultColorRatios();
    static std::shared_ptr<ColorRatioTable> DefaultColorRatioMap();

    // Each cell whose spawner bears the name of a level spawner gets a copy of that one.
    void UpdateCustomSpawners();
    std::string GetLevelType() const;
    std::string GetLevelModeName() const;
    int CalculateMinimumScoreTier() const;
    void Describe(engine::Fields& fields);

private:
    void Read(const engine::Json& json, std::string_view text);
    bool PoursOneColor() const;
    std::string ToLegacyJson() const;
    static std::shared_ptr<LevelDefinition> FromLegacyJson(const engine::Json& json);
};
