// Blocks as levels store them: a name, or an object with the name and what differs from the prototype.
#include "board/level/files/json_values.h"
#include "board/level/files/level_json.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/areas/loot.h"
#include "board/rules/board_model.h"
#include "core/util/text.h"

using engine::Json;
using Modifier = BlockModel::BlockModifier;

// ---------------------------------------------------------------------- Writing

namespace {
// Writer and reader share this table, so the keys can't drift apart. A new modifier whose absence
// should clear it must also be named in ReadEntry.
constexpr std::pair<const char*, Modifier> modifierKeys[] = {{"p2", Modifier::PLUS2},  {"stun", Modifier::STUN},
                                                             {"rdm", Modifier::SHADE}, {"m", Modifier::METER},
                                                             {"c", Modifier::COIN},    {"bahbah", Modifier::BAHBAH}};
void WriteModifiers(JsonWriter& writer, const BlockModel& block) {
    // The key alone carries the meaning; a modifier the block lacks leaves no trace in the file.
    for (auto& [key, modifier] : modifierKeys)
        if (block.Has(modifier)) writer(key, 1);
}
}

void BlockModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ToString());
    WriteModifiers(writer, *this);
    writer.EndObject();
}
void LayeredBlockModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ShortName());
    // Left out for blocks without breaks of their own; on reading they keep the count that
    // NewBlock gave them.
    if (OwnBreakable()) writer(JSON_BREAKS, Breaks);
    writer.EndObject();
}
void BlockHiderModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ShortName());
    WriteModifiers(writer, *this);
    if (OwnBreakable()) writer(JSON_BREAKS, Breaks);
    // -1 stands for no pool and isn't written. The reader then leaves the id as the new block has
    // it.
    if (BlockPoolId != -1) writer(JSON_HIDDEN_POOL, BlockPoolId);
    // Nests a whole block in this one, which ReadEntry follows by calling itself.
    writer(JSON_HIDDEN_BLOCK, HiddenBlock);
    writer.EndObject();
}
void CoverCannonModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ShortName());
    writer.EndObject();
}
void GatewayModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ToString());
    writer(JSON_POWERUP_SPAWNS, PowerupPoolId);
    writer.EndObject();
    // The entry is already complete here. The check only logs, so a gateway with a bad pool is
    // saved all the same.
    auto* board = MyBoardModel();
    if (!board || board->Loot.LootPools.empty()) return;
    // Below 0 there is none.
    auto pool = std::size_t(PowerupPoolId);
    // A negative id has become a huge number by the cast, so the one comparison catches both ends:
    // -1 is past every size. It must stand before the lookup, which would otherwise read outside
    // the list.
    if (pool >= board->Loot.LootPools.size() || board->Loot.LootPools[pool]->empty())
        Log::Error(this, "Error when saving gateway! Make sure the gateway has a valid loot pool");
}
void LargeObstacleModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ToString());
    writer(JSON_BREAKS, Breaks);
    writer(JSON_X, X());
    writer(JSON_Y, Y());
    writer.EndObject();
}
void PopsicleModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ToString());
    writer(JSON_WIDTH, Width);
    writer(JSON_HEIGHT, Height);
    writer(JSON_POP_ID, PopsicleId);
    writer.EndObject();
}
void TimedBlockModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ToString());
    WriteModifiers(writer, *this);
    writer(JSON_TIMER_TICK, StepsToTrigger);
    writer.EndObject();
}
void WayPointModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("name", ToString());
    writer(JSON_DIRECTION, int(MyDirection));
    writer(JSON_DURABLE, SingleUse);
    writer.EndObject();
}
// Has no name, as belts aren't read by ReadEntry but by ConveyorModelFromJson.
void ConveyorModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("conveyor_type", _myType);
    writer(MY_X, X());
    writer(MY_Y, Y());
    writer(NEXT_X, NextX);
    writer(NEXT_Y, NextY);
    writer.EndObject();
}

// ---------------------------------------------------------------------- Reading

namespace {
// Pieces can lie inside each other, but only so deep.
constexpr int MostHidden = 8;

// An entry is either the bare name or an object that holds it. An object without a name gives an
// empty one.
std::string NameIn(const Json& entry) {
    std::string name;
    auto* named = entry.kind == Json::Object ? entry.Find("name") : &entry;
    if (named) ::Read(*named, name);
    return name;
}

// Makes the block from its name, then overwrites only what the entry has keys for; the rest stays
// as NewBlock made it. Answers null when there is no entry or NewBlock gives none. A bare name is
// finished after the first step.
BlockPtr ReadEntry(const Json* entry, int depth) {
    auto block = entry ? NewBlock(NameIn(*entry)) : nullptr;
    if (!block || entry->kind != Json::Object) return block;
    // An absent one clears only some of them.
    for (auto& [key, modifier] : modifierKeys) {
        // Only whether the key is there counts, not its value: "p2": 0 sets the modifier as well.
        bool present = entry->Find(key);
        // Without their keys METER, COIN and BAHBAH are cleared, while PLUS2, STUN and SHADE stay
        // as the name brought them.
        if (present || modifier == Modifier::METER || modifier == Modifier::COIN || modifier == Modifier::BAHBAH)
            block->Set(modifier, present);
    }
    // The cast below has no check of its own and relies on IsLayered.
    if (auto* hits = entry->Find(LayeredBlockModel::JSON_BREAKS); hits && block->IsLayered()) {
        std::string text;
        ::Read(*hits, text);
        auto& breaks = static_cast<LayeredBlockModel&>(*block).Breaks;
        breaks = CGUtil::StringToInt(text);
        // Without any it would match for ever.
        if (block->Type() == BlockTypes::WILDBOX) breaks = std::max(breaks, 1);
    }
    // These casts are separate questions, not a choice of one: a block that is of several of the
    // kinds gets the values of each.
    if (auto* timed = dynamic_cast<TimedBlockModel*>(block.get()))
        ::Read(*entry, TimedBlockModel::JSON_TIMER_TICK, timed->StepsToTrigger);
    if (auto* gateway = dynamic_cast<GatewayModel*>(block.get()))
        ::Read(*entry, GatewayModel::JSON_POWERUP_SPAWNS, gateway->PowerupPoolId);
    if (auto* hider = dynamic_cast<BlockHiderModel*>(block.get())) {
        ::Read(*entry, BlockHiderModel::JSON_HIDDEN_POOL, hider->BlockPoolId);
        if (auto* hidden = entry->Find(BlockHiderModel::JSON_HIDDEN_BLOCK)) {
            // The outermost block has depth 0, so eight can lie inside it. A ninth is left out
            // with a warning, and the blocks around it are kept. The limit also bounds the
            // recursion, whatever the file holds.
            if (depth < MostHidden)
                hider->HiddenBlock = ReadEntry(hidden, depth + 1);
            else
                Log::Warning("BlockModel", "line {0}: pieces are hidden in each other too deeply", hidden->line);
        }
    }
    if (auto* popsicle = dynamic_cast<PopsicleModel*>(block.get())) {
        // Goes through ReadCoordinate, as sizes are added to places later and mustn't overflow.
        level::ReadCoordinate(*entry, PopsicleModel::JSON_WIDTH, popsicle->Width);
        level::ReadCoordinate(*entry, PopsicleModel::JSON_HEIGHT, popsicle->Height);
        ::Read(*entry, PopsicleModel::JSON_POP_ID, popsicle->PopsicleId);
    }
    if (auto* way = dynamic_cast<WayPointModel*>(block.get())) {
        // Read into a plain number first, so that only a value within the enum is cast. NONE
        // itself is allowed; anything else leaves the direction as it was.
        int direction = int(way->MyDirection);
        // SingleUse is looked at only if a direction could be read. An entry without one keeps
        // both defaults.
        if (::Read(*entry, WayPointModel::JSON_DIRECTION, direction)) {
            if (direction >= 0 && direction <= int(Direction::NONE)) way->MyDirection = Direction(direction);
            ::Read(*entry, WayPointModel::JSON_DURABLE, way->SingleUse);
        }
    }
    return block;
}
}

BlockPtr BlockModel::FromJsonData(const Json* entry) { return ReadEntry(entry, 0); }

std::shared_ptr<LargeObstacleModel> LargeObstacleModel::LargeObstacleFromJson(const Json* json) {
    // The cast gives null for a block of another kind, so a wrong name is answered like a missing
    // entry.
    auto obstacle = json ? std::dynamic_pointer_cast<LargeObstacleModel>(NewBlock(NameIn(*json))) : nullptr;
    if (!obstacle) return nullptr;
    if (json->kind == Json::Object) {
        ::Read(*json, JSON_BREAKS, obstacle->Breaks);
        level::ReadCoordinate(*json, JSON_X, obstacle->BoardPos.x);
        level::ReadCoordinate(*json, JSON_Y, obstacle->BoardPos.y);
    }
    // Must wait until the place has been read. It also runs for a bare name, whose obstacle stays
    // at its default place.
    obstacle->InitLocations();
    return obstacle;
}

std::shared_ptr<ConveyorModel> ConveyorModel::ConveyorModelFromJson(const Json& json) {
    auto belt = std::make_shared<ConveyorModel>();
    int type = 0;
    // The type goes through its setter, and only when the file has one. Missing coordinates
    // likewise leave the belt's defaults, so this never answers null.
    if (::Read(json, "conveyor_type", type)) belt->SetMyConveyorType(type);
    level::ReadCoordinate(json, MY_X, belt->BoardPos.x);
    level::ReadCoordinate(json, MY_Y, belt->BoardPos.y);
    level::ReadCoordinate(json, NEXT_X, belt->NextX);
    level::ReadCoordinate(json, NEXT_Y, belt->NextY);
    return belt;
}

void ConveyorLink::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer(JSON_START_X, FromX);
    writer(JSON_START_Y, FromY);
    writer(JSON_END_X, ToX);
    writer(JSON_END_Y, ToY);
    writer.EndObject();
}
std::optional<ConveyorLink> ConveyorLink::ConveyorLinkFromJson(const Json& json) {
    // -1 marks an end that hasn't been read. A link from 2, 3 to 4 with no end row is dropped
    // whole, and so is one that has -1 written in the file.
    ConveyorLink link{-1, -1, -1, -1};
    ::Read(json, JSON_START_X, link.FromX);
    ::Read(json, JSON_START_Y, link.FromY);
    ::Read(json, JSON_END_X, link.ToX);
    ::Read(json, JSON_END_Y, link.ToY);
    if (link.FromX == -1 || link.FromY == -1 || link.ToX == -1 || link.ToY == -1) return {};
    return link;
}

void GoldModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("Hidden", Hidden);
    writer.EndObject();
}
std::shared_ptr<GoldModel> GoldModel::FromJsonData(const Json& json) {
    auto gold = std::make_shared<GoldModel>();
    ::Read(json, "Hidden", gold->Hidden);
    return gold;
}

void BlanketModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("X", X);
    writer("Y", Y);
    writer("W", Width);
    writer("H", Height);
    // A blanket without a goal is written with a default one, so the key is there in all that this
    // writes.
    writer("G", Goal.value_or(::Goal()));
    writer.EndObject();
}
std::shared_ptr<BlanketModel> BlanketModel::FromJsonData(const Json* json) {
    if (!json) return nullptr;
    auto blanket = std::make_shared<BlanketModel>();
    level::ReadCoordinate(*json, "X", blanket->X);
    level::ReadCoordinate(*json, "Y", blanket->Y);
    level::ReadCoordinate(*json, "W", blanket->Width);
    level::ReadCoordinate(*json, "H", blanket->Height);
    // Without the key the goal stays unset, unlike the places and sizes above, which keep the
    // blanket's own defaults.
    if (auto* goal = json->Find("G")) blanket->Goal = ::Goal::FromJsonData(*goal);
    return blanket;
}
