// The smaller objects of a level file: goals, weights, spawners, areas and the managers of what drops and emerges.
#include "board/level/files/json_values.h"
#include "board/level/files/level_json.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/dropdown_manager.h"
#include "board/model/game_resource_manager.h"
#include "board/model/objective_weight_model.h"
#include "board/obstacles/hippo_mode.h"

using engine::Json;

// ---------------------------------------------------------------------- Goals

namespace {
// The value passed in is the answer when the key is missing. A number that names no member of the
// enum throws, so that no unknown type gets into the level.
template <class E> E ReadEnum(const Json& object, const char* key, E value) {
    int number = int(value);
    if (::Read(object, key, number) && engine::NameOf(E(number)).empty())
        throw engine::JsonError("line " + std::to_string(object.line) + ": " + key + " can't be " +
                                std::to_string(number));
    return E(number);
}
}

// The enums are stored as numbers, so renumbering their members would change the meaning of
// existing level files.
void Goal::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("GoalType", int(GoalType));
    writer("Color", int(Color));
    writer("BlockType", int(BlockType));
    writer("Value", Value);
    writer.EndObject();
}
Goal Goal::FromJsonData(const Json& json) {
    Goal goal;
    goal.GoalType = ReadEnum(level::Object(json), "GoalType", goal.GoalType);
    goal.BlockType = ReadEnum(json, "BlockType", goal.BlockType);
    // The colour goes through intToColor instead of ReadEnum, so a number without a name doesn't
    // throw here. Without the key the goal keeps its starting colour.
    int color = 0;
    if (::Read(json, "Color", color)) goal.Color = intToColor(color);
    ::Read(json, "Value", goal.Value);
    return goal;
}

// ---------------------------------------------------------------------- Weights

void BlockValuePair::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("b", Block);
    // Weights are kept to two decimals, so one of 0.004 is written as 0.0 and is gone after a
    // copy.
    writer("p", Rounded(Value));
    writer.EndObject();
}
// A pair may end up without a usable block. AppendPieces drops a pair whose block is null, while
// Append keeps whatever comes.
BlockValuePair BlockValuePair::FromJson(const Json& json) {
    BlockValuePair pair;
    pair.Block = BlockModel::FromJsonData(level::Object(json).Find("b"));
    ::Read(json, "p", pair.Value);
    return pair;
}

namespace level {
// List and Object hand back a reference into the json they were given, so it must outlive the
// result. Readers call them on first use of a value, and the direct accesses after that rely on
// the check.
const std::vector<Json>& List(const Json& json) {
    if (json.kind != Json::List) ThrowExpected(json, "a list");
    return json.items;
}
const Json& Object(const Json& json) {
    if (json.kind != Json::Object) ThrowExpected(json, "an object");
    return json;
}
// The limit keeps later sums of coordinates within an int, and a value cut from 5,000,000 to
// 1,000,000 still lies off any board, whose sides end at 256. The cut also applies to what into
// held before if the key is missing; the answer only tells whether it was there.
bool ReadCoordinate(const Json& object, std::string_view key, int& into) {
    constexpr int far = 1'000'000;
    bool found = ::Read(object, key, into);
    into = std::clamp(into, -far, far);
    return found;
}
// Entries are added behind those already in the table, and nothing is cleared first.
void Append(const Json& json, BlockTable& table) {
    for (auto& item : List(json)) table.push_back(BlockValuePair::FromJson(item));
}
void Append(const Json& json, BlockQueue& queue) {
    for (auto& item : List(json)) queue.push_back(BlockModel::FromJsonData(&item));
}

// Only blocks of the swap layer count as pieces. Others cost a warning and their own entry, not
// the whole level, unlike values of the wrong kind, which throw.
static bool IsPiece(const BlockPtr& block, const Json& entry) {
    if (block && block->TileLayer == TileModel::SWAP_LAYER) return true;
    Log::Warning("LevelDefinition", "line {0}: only pieces come out of a spawner. This entry is left out", entry.line);
    return false;
}
void AppendPieces(const Json& json, BlockTable& table) {
    for (auto& item : List(json))
        if (auto pair = BlockValuePair::FromJson(item); IsPiece(pair.Block, item)) table.push_back(pair);
}
void AppendPieces(const Json& json, BlockQueue& queue) {
    for (auto& item : List(json))
        if (auto block = BlockModel::FromJsonData(&item); IsPiece(block, item)) queue.push_back(block);
}

// Keys and items run in parallel, so index i belongs to the same entry in both. A name that
// ColorFromString doesn't know gives NONE and is skipped with a warning, but a known colour whose
// weight is no number throws.
std::shared_ptr<ColorRatio> ReadColorRatio(const Json& json) {
    auto ratio = std::make_shared<ColorRatio>();
    for (std::size_t i = 0; i < Object(json).keys.size(); i++) {
        auto color = SpawnerModel::ColorFromString(json.keys[i]);
        if (color == BlockColors::NONE)
            Log::Warning("LevelDefinition", "line {0}: no colour is called {1}", json.items[i].line, json.keys[i]);
        else
            ::Read(json.items[i], (*ratio)[color]);
    }
    return ratio;
}
// A ratio without any weight becomes null, so callers need to test only the pointer to know
// whether there are starting colours.
std::shared_ptr<ColorRatio> ReadStartingColors(const Json& json) {
    auto ratio = ReadColorRatio(json);
    return ratio->HasWeight() ? ratio : nullptr;
}
void Write(JsonWriter& writer, const ColorRatio& ratio) {
    writer.BeginObject();
    // Colours are written by name, and ColorFromString must find the same name again, so renaming
    // a member of the enum makes older files lose its weight.
    for (auto& [color, weight] : ratio) writer(engine::NameOf(color), Rounded(weight));
    writer.EndObject();
}
}

void ObjectiveWeightModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer(JSON_WEIGHT_DISTR, BlockWeightDistribution);
    writer(BLANKET_WEIGHT, BlanketWeight);
    writer.EndObject();
}
std::shared_ptr<ObjectiveWeightModel> ObjectiveWeightModel::FromJson(const Json& json) {
    auto weight = std::make_shared<ObjectiveWeightModel>();
    if (auto* pairs = level::Object(json).Find(JSON_WEIGHT_DISTR))
        level::Append(*pairs, weight->BlockWeightDistribution);
    ::Read(json, BLANKET_WEIGHT, weight->BlanketWeight);
    return weight;
}

// ---------------------------------------------------------------------- Spawners

void SpawnerModel::ColorRatioMapToJson(JsonWriter& writer, std::string_view rootKey, const ColorRatioTable& map) {
    writer.Key(rootKey);
    writer.BeginObject();
    // The outer keys are just running numbers in the order of the map. The real key goes inside
    // the entry under COLOR_RATIO_SWITCH, from where ParseColorRatioJson takes it. The ratios are
    // dereferenced, so none may be null.
    int number = 0;
    for (auto& [key, ratio] : map) {
        writer.Key(std::to_string(number++));
        writer.BeginObject();
        writer(COLOR_RATIO_SWITCH, key);
        writer.Key(COLOR_RATIO_DICT);
        level::Write(writer, *ratio);
        writer.EndObject();
    }
    writer.EndObject();
}
std::shared_ptr<ColorRatioTable> SpawnerModel::ParseColorRatioJson(const Json& json) {
    auto map = std::make_shared<ColorRatioTable>();
    for (std::size_t i = 0; i < level::Object(json).keys.size(); i++) {
        auto& entry = level::Object(json.items[i]);
        // Both keys are needed for the newer form. With them, entry "0" is filed under the text of
        // its COLOR_RATIO_SWITCH; otherwise the outer key is the real one and the entry itself is
        // read as the weights.
        auto *key = entry.Find(COLOR_RATIO_SWITCH), *ratio = entry.Find(COLOR_RATIO_DICT);
        // Older files have the weights right here.
        std::string from = json.keys[i];
        if (key && ratio) ::Read(*key, from);
        (*map)[from] = level::ReadColorRatio(key && ratio ? *ratio : entry);
    }
    return map;
}
BlockColors SpawnerModel::ColorFromString(std::string_view name) {
    return engine::EnumOf<BlockColors>(name).value_or(BlockColors::NONE);
}

// Empty queues and tables are left out; on reading, the spawner keeps those it was made with.
void SpawnerModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("Name", Name);
    if (DColorRatioMap) ColorRatioMapToJson(writer, COLOR_RATIO_MAP_KEY, *DColorRatioMap);
    if (ForcedQueue && !ForcedQueue->empty()) writer("FQ", ForcedQueue);
    writer("DropBlocksColumnLimit", DropBlocksColumnLimit);
    writer("DropBlocksBoardLimit", DropBlocksBoardLimit);
    if (!Restricted.empty()) writer("RestrictedSpawns", Restricted);
    if (!RestrictedEntries.empty()) writer("RL", RestrictedEntries);
    if (SpawnTable && !SpawnTable->empty()) writer("ST", SpawnTable);
    if (!DynamicSpawnTable.Empty()) {
        writer.Key("DynamicSpawnTable");
        writer.BeginObject();
        for (auto& [key, table] : DynamicSpawnTable) writer(key, table);
        writer.EndObject();
    }
    writer.EndObject();
}

// With justName the json is the bare name, as cells store it under "s_t", and not an object. The
// rest of the spawner then keeps its starting values.
std::shared_ptr<SpawnerModel> SpawnerModel::FromJsonData(const Json& json, bool justName) {
    auto spawner = std::make_shared<SpawnerModel>();
    if (justName) {
        ::Read(json, spawner->Name);
        return spawner;
    }
    ::Read(level::Object(json), "Name", spawner->Name);
    // The table is filled in place, as is ForcedQueue below, so a new SpawnerModel must already
    // own both. BoardModel::Read makes new ones instead.
    if (auto* table = json.Find("ST")) level::AppendPieces(*table, *spawner->SpawnTable);
    if (auto* tables = json.Find("DynamicSpawnTable"))
        for (std::size_t i = 0; i < level::Object(*tables).keys.size(); i++) {
            auto table = std::make_shared<BlockTable>();
            level::AppendPieces(tables->items[i], *table);
            // Should a key be there twice, the later table replaces the earlier.
            spawner->DynamicSpawnTable[tables->keys[i]] = table;
        }
    if (auto* map = json.Find(COLOR_RATIO_MAP_KEY)) spawner->DColorRatioMap = ParseColorRatioJson(*map);
    if (auto* queue = json.Find("FQ")) level::AppendPieces(*queue, *spawner->ForcedQueue);
    ::Read(json, "DropBlocksColumnLimit", spawner->DropBlocksColumnLimit);
    ::Read(json, "DropBlocksBoardLimit", spawner->DropBlocksBoardLimit);
    if (auto* names = json.Find("RestrictedSpawns"))
        for (auto& item : level::List(*names)) {
            ::Read(item, spawner->Restricted.emplace_back());
            if (auto block = NewBlock(spawner->Restricted.back())) spawner->RestrictedEntries.push_back(block);
        }
    if (auto* entries = json.Find("RL")) level::Append(*entries, spawner->RestrictedEntries);
    return spawner;
}

// ---------------------------------------------------------------------- What drops and emerges

void HippoModeSpawner::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("Type", int(Type));
    writer("Dir", int(Direction));
    writer("X", Origin.x);
    writer("Y", Origin.y);
    writer.EndObject();
}
HippoModeSpawner HippoModeSpawner::FromJsonData(const Json& json) {
    HippoModeSpawner spawner;
    spawner.Type = ReadEnum(level::Object(json), "Type", spawner.Type);
    spawner.Direction = ReadEnum(json, "Dir", spawner.Direction);
    // Read into a local first, so that an entry with only one of the two coordinates leaves Origin
    // whole at its starting value instead of half changed.
    Vector2Int origin;
    if (level::ReadCoordinate(json, "X", origin.x) && level::ReadCoordinate(json, "Y", origin.y))
        spawner.Origin = origin;
    return spawner;
}
void HippoModeAnimalManager::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("Max", MaxOnBoard);
    writer("Total", TotalSpawns);
    writer("Type", int(Type));
    writer("MaxBubbles", MaxBubblesOnBoard);
    writer("TotalBubbles", TotalBubbles);
    if (NumberedSpawnerMode) writer("Num", "True");
    if (!AnimalSpawns.empty()) writer("AnimalSpawns", AnimalSpawns);
    writer.EndObject();
}
HippoModeAnimalManager HippoModeAnimalManager::FromJsonData(const Json& json) {
    HippoModeAnimalManager manager;
    // This amount isn't part of the file, so a manager that is read always gets 5.
    manager.DefaultBirdAmount = 5;
    ::Read(level::Object(json), "Max", manager.MaxOnBoard);
    ::Read(json, "Total", manager.TotalSpawns);
    manager.Type = ReadEnum(json, "Type", manager.Type);
    ::Read(json, "MaxBubbles", manager.MaxBubblesOnBoard);
    ::Read(json, "TotalBubbles", manager.TotalBubbles);
    // Only the presence of the key counts. ToJson writes the text "True" and leaves the key out
    // when the mode is off, so "Num": false would turn it on.
    manager.NumberedSpawnerMode = json.Find("Num");
    if (auto* spawners = json.Find("AnimalSpawns"))
        for (auto& item : level::List(*spawners)) manager.AddAnimalSpawn(HippoModeSpawner::FromJsonData(item));
    return manager;
}
void HippoModeManager::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("Max", MaxOnBoard);
    writer.Key("Managers");
    writer.BeginObject();
    // The key repeats the type for the reader of the text. FromJsonData goes through the items
    // without looking at their keys and takes the type from inside each manager.
    for (auto& manager : AnimalManagers) writer(std::to_string(int(manager.Type)), manager);
    writer.EndObject();
    writer.EndObject();
}
std::shared_ptr<HippoModeManager> HippoModeManager::FromJsonData(const Json& json) {
    auto manager = std::make_shared<HippoModeManager>();
    ::Read(level::Object(json), "Max", manager->MaxOnBoard);
    if (auto* managers = json.Find("Managers"))
        for (auto& item : level::Object(*managers).items)
            manager->AddAnimalManager(HippoModeAnimalManager::FromJsonData(item));
    return manager;
}

// ---------------------------------------------------------------------- Areas

void BoardFocalPointModel::ToJson(JsonWriter& writer) const {
    // Writes the optional parts only when they are there: empty goals are skipped, the ratio is
    // tested because it is dereferenced, and the writer leaves out null pointers for the last two.
    writer.BeginObject();
    writer("x", Point.x);
    writer("y", Point.y);
    writer("h", Height);
    writer("w", Width);
    if (!Goals.empty()) writer("Goals", Goals);
    if (InitialColorRatio) {
        writer.Key("ratio");
        level::Write(writer, *InitialColorRatio);
    }
    writer("objectives", ObjectiveWeight);
    writer("HippoModeMgr", HippoModeMgr);
    writer.EndObject();
}
std::shared_ptr<BoardFocalPointModel> BoardFocalPointModel::FromJsonData(const Json& json) {
    auto area = std::make_shared<BoardFocalPointModel>();
    // The answers are ignored, since a missing key simply keeps the starting value. Position and
    // size are both held within a million, so a corner such as Point.x + Width stays within two
    // million.
    level::ReadCoordinate(level::Object(json), "x", area->Point.x);
    level::ReadCoordinate(json, "y", area->Point.y);
    level::ReadCoordinate(json, "h", area->Height);
    level::ReadCoordinate(json, "w", area->Width);
    if (auto* goals = json.Find("Goals"))
        for (auto& item : level::List(*goals)) area->Goals.push_back(Goal::FromJsonData(item));
    // A ratio without weight gives null here, just as a missing key does, and is then not written
    // again.
    if (auto* ratio = json.Find("ratio")) area->InitialColorRatio = level::ReadStartingColors(*ratio);
    if (auto* weight = json.Find("objectives")) area->ObjectiveWeight = ObjectiveWeightModel::FromJson(*weight);
    // The area has a manager of its own, in the same form as the board's and under the same key.
    if (auto* manager = json.Find("HippoModeMgr")) area->HippoModeMgr = HippoModeManager::FromJsonData(*manager);
    return area;
}
