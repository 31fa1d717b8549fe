/*
 * Writes a level as compact JSON and reads it back, gives the defaults for new levels, and derives
 * the kind of a level and its lowest score tier. Both directions hand over to the legacy format
 * when compressed is false. Reading fills a fresh LevelDefinition in a fixed order: the board
 * comes before the spawners and the focal points, because both are then passed on to it. The kind
 * and the score depend on the goals and on the paths of the board, so they need a level that is
 * already filled.
 */
#include "board/model/level/level_definition.h"
#include "board/model/board_game.h"
#include "board/model/level/json_values.h"
#include "board/model/level/level_json.h"
#include "board/model/session/spawner_model.h"
#include "board/rules/core/board_model.h"
#include "core/util/text.h"

using engine::Json;

// ---------------------------------------------------------------------- Writing

std::string LevelDefinition::ToJson(bool compressed) const {
    if (!compressed) return ToLegacyJson();
    JsonWriter writer;
    writer.BeginObject();
    writer(JSON_LEVEL_EDITOR_VERSION, LevelEditorVersion);
    writer(JSON_REVISION, Revision);
    writer("FileName", FileName);
    writer("LevelNumber", LevelNumber);
    writer("World", World);
    writer("Moves", Moves);
    writer("InfinitePath", InfinitePath);
    if (!MovePattern.empty()) writer("MovePattern", MovePattern);
    writer("LocalTier", LocalTier);
    // The comma holds the key and its value together in the one branch; a key without its value
    // would spoil the object.
    if (BoardModel) writer.Key(BOARD_MODEL_KEY), BoardModel->ToJson(writer);
    if (!Goals.empty()) {
        writer.Key("Goals");
        writer.BeginList();
        for (auto& goal : Goals) goal.ToJson(writer);
        writer.EndList();
    }
    writer("RoarburstAmount", RoarburstAmount);
    writer("RoarburstTriggerMin", RoarburstTriggerMin);
    writer("RoarburstTriggerMax", RoarburstTriggerMax);
    writer("RoarburstSpawnNearObjectiveChance", RoarburstSpawnNearObjectiveChance);
    writer("RoarburstSpawnNearBreakerChance", RoarburstSpawnNearBreakerChance);
    if (!LevelSpawners.Empty()) {
        writer.Key(LEVEL_SPAWNERS_KEY);
        writer.BeginObject();
        for (auto& [name, spawner] : LevelSpawners) writer.Key(name), spawner->ToJson(writer);
        writer.EndObject();
    }
    // An empty list must not be written, since FromJson takes the mere presence of this key as the
    // sign of a long level.
    if (FocalPoints && !FocalPoints->empty()) {
        writer.Key("FocalPoints");
        writer.BeginList();
        for (auto& area : *FocalPoints) area->ToJson(writer);
        writer.EndList();
    }
    writer.Key("RewardScores");
    writer.BeginList();
    for (int score : RewardScores) writer.Value(score);
    writer.EndList();
    writer.Key("SuggestedAnimals");
    writer.BeginList();
    for (auto& animal : SuggestedAnimals) writer.Value(animal);
    writer.EndList();
    if (!Tutorial.empty()) writer("Tutorial", Tutorial);
    writer.EndObject();
    return writer.Text();
}

// ---------------------------------------------------------------------- Reading

std::shared_ptr<LevelDefinition> LevelDefinition::FromJson(std::string_view text, bool compressed) {
    auto json = Json::Parse(text, "a level");
    level::Object(json);
    if (!compressed) return FromLegacyJson(json);
    auto made = std::make_shared<LevelDefinition>();
    auto& l = *made;
    ::Read(json, JSON_LEVEL_EDITOR_VERSION, l.LevelEditorVersion);
    // The hash covers the whole text, so two texts with equal revisions but different content get
    // different signatures. Revision 7 gives "rev7-" and then the hash. Without a revision the
    // signature keeps its default.
    if (::Read(json, JSON_REVISION, l.Revision)) l.Signature = "rev" + std::to_string(l.Revision) + "-" + CGUtil::MD5(text);
    ::Read(json, "LevelNumber", l.LevelNumber);
    ::Read(json, "World", l.World);
    ::Read(json, "InfinitePath", l.InfinitePath);
    // World 3 and level 12 give "3_12", or "3_12_ip" on the infinite path. The three values must
    // be read before this, and a FileName in the text must be read after it to replace the derived
    // one.
    l.FileName = std::to_string(l.World) + "_" + std::to_string(l.LevelNumber) + (l.InfinitePath ? "_ip" : "");
    ::Read(json, "FileName", l.FileName);
    // The offset is added only to a number that the level itself gives: 20 moves and an offset of
    // 2 make 22.
    if (::Read(json, "Moves", l.Moves)) l.Moves += IBoardGame::Get().AdditionalMovesOffset();
    ::Read(json, "MovePattern", l.MovePattern);
    ::Read(json, "LocalTier", l.LocalTier);
    // Inside this class the plain name BoardModel means the member, so the type needs the leading
    // colons.
    if (auto* board = json.Find(BOARD_MODEL_KEY)) l.BoardModel = ::BoardModel::FromJsonData(*board);
    if (auto* goals = json.Find("Goals"))
        for (auto& item : level::List(*goals)) l.Goals.push_back(Goal::FromJsonData(item));
    ::Read(json, "RoarburstAmount", l.RoarburstAmount);
    ::Read(json, "RoarburstTriggerMin", l.RoarburstTriggerMin);
    ::Read(json, "RoarburstTriggerMax", l.RoarburstTriggerMax);
    ::Read(json, "RoarburstSpawnNearObjectiveChance", l.RoarburstSpawnNearObjectiveChance);
    ::Read(json, "RoarburstSpawnNearBreakerChance", l.RoarburstSpawnNearBreakerChance);
    if (auto* spawners = json.Find(LEVEL_SPAWNERS_KEY)) {
        for (std::size_t i = 0; i < level::Object(*spawners).keys.size(); i++)
            l.LevelSpawners[spawners->keys[i]] = SpawnerModel::FromJsonData(spawners->items[i], false);
        // Needs the board that was read above, for it replaces spawners on the tiles.
        l.UpdateCustomSpawners();
    }
    if (auto* areas = json.Find("FocalPoints")) {
        // Set by the key alone, even when its list is empty.
        l.IsLongLevel = true;
        l.FocalPoints = std::make_shared<std::vector<std::shared_ptr<BoardFocalPointModel>>>();
        for (auto& item : level::List(*areas)) l.FocalPoints->push_back(BoardFocalPointModel::FromJsonData(item));
        // Level and board share one vector, so a focal point that is added through either shows up
        // in both.
        if (l.BoardModel) l.BoardModel->FocalPoints = l.FocalPoints;
    }
    // Scores beyond the size of RewardScores are ignored, and places without a score in the text
    // keep their defaults.
    if (auto* scores = json.Find("RewardScores"))
        for (std::size_t i = 0, count = std::min(level::List(*scores).size(), l.RewardScores.size()), last = 0; i < count; i++) {
            int score = 0;
            ::Read(scores->items[i], score);
            // Scores of 500, 300 and 900 become 500, 501 and 900, and a first score of 0 becomes
            // 1. The test for score > 0 is needed because a negative number turns huge when it is
            // cast to size_t and would pass the first comparison.
            last = std::size_t(score) > last && score > 0 ? std::size_t(score) : last + 1; // each above the one before
            l.RewardScores[i] = int(last);
        }
    // Limited in the same way as the scores: surplus names are dropped.
    if (auto* animals = json.Find("SuggestedAnimals"))
        for (std::size_t i = 0; i < std::min(level::List(*animals).size(), l.SuggestedAnimals.size()); i++) ::Read(animals->items[i], l.SuggestedAnimals[i]);
    ::Read(json, "Tutorial", l.Tutorial);
    return made;
}

// ---------------------------------------------------------------------- Defaults and questions

std::shared_ptr<ColorRatio> LevelDefinition::DefaultColorRatios() {
    auto ratio = std::make_shared<ColorRatio>();
    // Equal weights favour no colour. The cast expects the colours to be numbered from 0 without
    // gaps.
    for (int i = 0; i < BlockColorCount; i++) (*ratio)[engine::NameOf(BlockColors(i))] = 1;
    return ratio;
}
std::shared_ptr<ColorRatioTable> LevelDefinition::DefaultColorRatioMap() {
    return std::make_shared<ColorRatioTable>(std::initializer_list<ColorRatioTable::Entry>{{"0", DefaultColorRatios()}});
}

std::shared_ptr<LevelDefinition> LevelDefinition::EditorDefaultLevel() {
    auto level = std::make_shared<LevelDefinition>();
    level->Goals = {{Goal::GoalTypes::Break, BlockColors::RED, BlockTypes::MATCH, 10, 0}};
    level->LevelNumber = level->World = 1;
    level->FileName = "NewLevel";
    level->BoardModel = std::make_shared<::BoardModel>(11, 9);
    level->BoardModel->FillBoardWithAnyMatchObjects();
    return level;
}

// Puts the level's own spawners onto the tiles whose top spawner bears the same name. Other tiles
// keep what they have, and without a board nothing happens. Each tile gets a copy of its own, so
// that a change to one spawner doesn't reach the others.
void LevelDefinition::UpdateCustomSpawners() {
    if (!BoardModel) return;
    for (auto& [name, spawner] : LevelSpawners)
        for (int y = 0; y < BoardModel->TileHeight; y++)
            for (int x = 0; x < BoardModel->TileWidth; x++)
                if (auto* tile = BoardModel->GetTile(x, y); tile->GetSpawnerTop() && tile->GetSpawnerTop()->Name == name)
                    tile->SetSpawnerTop(std::make_shared<SpawnerModel>(*spawner));
}

namespace {
// Filled by position from the two braced lists below, so a new field needs a new word at the same
// place in both.
struct Names { // of a kind of level
    const char *order, *path, *race, *waffle, *popsicle, *goo, *gold, *hippo;
};
// The goals decide first. Several goals, or a single one of a block that isn't listed, give
// "monkey". The paths count only when there are no goals: no companion path gives the order name,
// a companion path alone the path name, and a rival path besides it the race name.
std::string NameOfKind(const LevelDefinition& level, const Names& names) {
    using enum BlockTypes;
    if (level.Goals.size() > 1) return "monkey";
    if (level.Goals.size() == 1) switch (level.Goals[0].BlockType) {
        case WAFFLE: return names.waffle;
        case POPSICLE: return names.popsicle;
        case GOO_SPREADER: return names.goo;
        case GOLD: return names.gold;
        case HIPPO: return names.hippo;
        default: return "monkey";
        }
    if (!level.BoardModel || level.BoardModel->CompanionPath.empty()) return names.order;
    return level.BoardModel->RivalPath.empty() ? names.path : names.race;
}
}
// Shares its decision with GetLevelModeName, and only the words differ: a single POPSICLE goal is
// "pop" here and "parakeet" there.
std::string LevelDefinition::GetLevelType() const { return NameOfKind(*this, {"order", "path", "race", "waffle", "pop", "goo", "gold", "hippo"}); }
std::string LevelDefinition::GetLevelModeName() const {
    // Levels of the infinite path have no mode name, whatever their goals are.
    return InfinitePath ? "" : NameOfKind(*this, {"order", "tortoise", "hare", "panda", "parakeet", "goo", "penguin", "frog"});
}

int LevelDefinition::CalculateMinimumScoreTier() const {
    using enum BlockTypes;
    // A companion path takes precedence over the goals. Each step between its cells is worth 2500,
    // so 5 cells give 10000 and a single cell gives 0.
    if (BoardModel && !BoardModel->CompanionPath.empty()) return 2500 * int(BoardModel->CompanionPath.size()) - 2500;
    int score = 0;
    // A single goal of 3 POPSICLE gives 15000. Blocks that aren't named here are worth 0 and leave
    // the score as it is.
    for (auto& goal : Goals)
        if (int each = goal.BlockType == WAFFLE || goal.BlockType == HIPPO ? 1000 : goal.BlockType == POPSICLE ? 5000 : goal.BlockType == GOLD ? 4000 : 0)
            score = each * goal.Value;
    return score;
}

void BoardFocalPointModel::Print() const { Log::Debug(this, "Point - ({0}, {1})", Point.x, Point.y); }
