#pragma once
#include "board/level/files/weights.h"
#include "core/events/callback_event.h"

class DropdownManager;
class TimedBlockModel;

// Stands above a column and gives a new piece whenever its top cell is empty. Spawners named "default" share map, table
// and queue with the board and so with each other: what one column takes is gone for the others.
class SpawnerModel : public engine::Owner {
public:
    ENGINE_INNER_ENUM(ColorBalanceMode, MOVE, OBJECTIVE, PERCENTAGE)
    // As angles in degrees.
    ENGINE_INNER_ENUM(SpawnerLocation, RIGHT, TOP = 90, LEFT = 180, BOTTOM = 270)
    static constexpr const char *COLOR_RATIO_SWITCH = "SWITCH", *COLOR_RATIO_DICT = "DICT",
                                *COLOR_RATIO_MAP_KEY = "DColorRatioMap";

    // What its colours and tables follow: the moves that were made, or the progress.
    ColorBalanceMode DynamicBalanceMode = ColorBalanceMode::MOVE;
    CallbackEvent<TimedBlockModel*> TimedBlockSpawnedEvent;
    SpawnerLocation MyLocation = SpawnerLocation::TOP;
    std::string Name;
    bool Active = true;

    std::shared_ptr<ColorRatioTable> DColorRatioMap;

    // Those that hold now.
    std::shared_ptr<ColorRatio> ColorRatios;

    // These pieces come before all others.
    std::shared_ptr<BlockQueue> ForcedQueue;
    std::shared_ptr<BlockTable> SpawnTable;

    // By move or progress, like the colours.
    engine::OrderedMap<std::shared_ptr<BlockTable>> DynamicSpawnTable;
    std::vector<std::string> Restricted;
    BlockQueue RestrictedEntries;
    int DropBlocksBoardLimit = 0, DropBlocksColumnLimit = 0;

    // The board that it feeds.
    engine::Ref<BoardModel> MyBoardModel;
    std::shared_ptr<DropdownManager> ShoeMgr, WildboxMgr;
    std::shared_ptr<std::vector<std::shared_ptr<GoalTrackerModel>>> GoalTrackers;

    // Is named "default", with all colours alike.
    SpawnerModel();
    SpawnerModel(const SpawnerModel& spawner);
    SpawnerModel(std::shared_ptr<ColorRatioTable> colorRatioMap, std::shared_ptr<BlockTable> spawnTable,
                 std::shared_ptr<BlockQueue> forcedQueue, BlockQueue restricted,
                 engine::OrderedMap<std::shared_ptr<BlockTable>> dynamicSpawnTable, int dropBlocksColumnLimit,
                 int dropBlocksBoardLimit);

    // The goal of animals that drop out at the bottom. While there is one, it has to know how many are on the board.
    const GoalTrackerModel* DropGoal() const;

    // Answers none where nothing can come.
    BlockPtr SpawnBlock(int dropBlocksOnBoard, int dropBlocksOnColumn);

    // The weights of the start. Where the level gives none, those of the board hold.
    void InitColorRatio(std::shared_ptr<ColorRatio> ofBoard = nullptr);
    void UpdateMoveColorRatio(std::string_view move);
    void UpdateMoveSpawnTable(std::string_view move);
    void UpdateObjectiveColorRatio(float progress);
    bool HasEmptyColorRatio(std::string_view move) const;

    // Answers RED when no colour has a weight.
    static BlockColors GetColorFromRatio(const ColorRatio& ratio);

    // Empty when none has.
    static std::string_view GetStringFromRatio(const ColorRatio& ratio);
    static int CountColorsInRatio(const ColorRatio& ratio);

    // ------------------------------------------------------------------ Favours of a power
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

    // The newest comes first.
    std::vector<BlockColors> _recentColors;
};
