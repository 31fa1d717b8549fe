#pragma once
#include "board/model/level/weights.h"
#include "core/callback_event.h"

class DropdownManager;
class TimedBlockModel;

// Stands above a column and gives a new piece whenever its top cell is empty. Spawners named "default" share map, table and queue with the board and so with each
// other: what one column takes is gone for the others.
class SpawnerModel : public engine::Owner {
public:
    ENGINE_INNER_ENUM(ColorBalanceMode, MOVE, OBJECTIVE, PERCENTAGE)
    ENGINE_INNER_ENUM(SpawnerLocation, RIGHT, TOP = 90, LEFT = 180, BOTTOM = 270) // in degrees
    static constexpr const char *COLOR_RATIO_SWITCH = "SWITCH", *COLOR_RATIO_DICT = "DICT", *COLOR_RATIO_MAP_KEY = "DColorRatioMap";

    ColorBalanceMode DynamicBalanceMode = ColorBalanceMode::MOVE; // what its colours and tables follow: the moves made, or the progress
    CallbackEvent<TimedBlockModel*> TimedBlockSpawnedEvent;
    SpawnerLocation MyLocation = SpawnerLocation::TOP;
    std::string Name;
    bool Active = true;

    std::shared_ptr<ColorRatioTable> DColorRatioMap;
    std::shared_ptr<ColorRatio> ColorRatios; // now
    std::shared_ptr<BlockQueue> ForcedQueue; // these come first
    std::shared_ptr<BlockTable> SpawnTable;
    engine::OrderedMap<std::shared_ptr<BlockTable>> DynamicSpawnTable; // by move or progress, like the colours
    std::vector<std::string> Restricted;
    BlockQueue RestrictedEntries;
    int DropBlocksBoardLimit = 0, DropBlocksColumnLimit = 0;
    std::shared_ptr<DropdownManager> ShoeMgr, WildboxMgr; // the board's
    std::shared_ptr<std::vector<std::shared_ptr<GoalTrackerModel>>> GoalTrackers;

    SpawnerModel(); // "default", with all colours alike
    SpawnerModel(const SpawnerModel& spawner);
    SpawnerModel(std::shared_ptr<ColorRatioTable> colorRatioMap, std::shared_ptr<BlockTable> spawnTable, std::shared_ptr<BlockQueue> forcedQueue,
                 BlockQueue restricted, engine::OrderedMap<std::shared_ptr<BlockTable>> dynamicSpawnTable, int dropBlocksColumnLimit, int dropBlocksBoardLimit);

    BlockPtr SpawnBlock(int dropBlocksOnBoard, int dropBlocksOnColumn); // none where nothing can come

    void InitColorRatio();
    void UpdateMoveColorRatio(std::string_view move);
    void UpdateMoveSpawnTable(std::string_view move);
    void UpdateObjectiveColorRatio(float progress);
    bool HasEmptyColorRatio(std::string_view move) const;

    static BlockColors GetColorFromRatio(const ColorRatio& ratio); // RED when no colour has a weight
    static std::string_view GetStringFromRatio(const ColorRatio& ratio);
    static int CountColorsInRatio(const ColorRatio& ratio);

    // Favours of a power
    void AddPassiveSpawn(BlockTypes type) { _passiveSpawns.push_back(type); }
    void SetPassiveSpawnRate(float chance) { _passiveSpawnChance = std::clamp(chance, 0.f, 1.f); }
    bool ShowPassiveSpawnEffect() const;

    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<SpawnerModel> FromJsonData(const engine::Json& json, bool justName);
    static void ColorRatioMapToJson(JsonWriter& writer, std::string_view rootKey, const ColorRatioTable& map);
    static std::shared_ptr<ColorRatioTable> ParseColorRatioJson(const engine::Json& json);
    static BlockColors ColorFromString(std::string_view name);

private:
    BlockPtr GetBlockFromPassiveSpawns();
    BlockPtr GetBlockFromNiceSpawns();
    BlockPtr GetBlockFromForcedQueue();
    BlockPtr SpawnGoal();
    BlockPtr GetBlockFromSpawnEntries();
    BlockPtr GetBlockFromColorRatio() const;
    BlockPtr GetShoeBlock(bool force) const;
    BlockPtr GetWildbox(bool force) const;
    bool CanSpawnDrop() const;
    bool isRestricted(const BlockModel& block) const;
    bool IsBreakingBoardConstraints(const BlockModel& block) const;
    void handleFrequentColorSpawns(BlockModel& block);
    std::shared_ptr<BlockTable> _originalSpawnTableCopy;
    int currentDropBlocksOnBoard = 0, currentDropBlocksOnColumn = 0;
    std::vector<BlockTypes> _passiveSpawns;
    float _passiveSpawnChance = 1;
    std::vector<BlockColors> _recentColors; // the newest first
};
