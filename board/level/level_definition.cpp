/*
 * Writes a level as JSON, reads it back, and answers what kind of level it is. FromJson parses the
 * text and passes the compressed form to Read, the other to FromLegacyJson. Read depends on its
 * order: the board comes first, because the custom spawners and the areas are then put into it,
 * and the checks that log warnings come last, when the board is complete. A key that the text
 * lacks leaves its member as it was, which is why ToJson can leave out empty lists.
 */
#include "board/level/level_definition.h"
#include "board/level/files/json_values.h"
#include "board/level/files/level_json.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/constants/scores.h"
#include "core/util/text.h"

static const engine::Register<BoardFocalPointModel> registered("BoardFocalPointModel");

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
    writer(BOARD_MODEL_KEY, BoardModel);
    if (!Goals.empty()) writer("Goals", Goals);
    writer("RoarburstAmount", RoarburstAmount);
    writer("RoarburstTriggerMin", RoarburstTriggerMin);
    writer("RoarburstTriggerMax", RoarburstTriggerMax);
    writer("RoarburstSpawnNearObjectiveChance", RoarburstSpawnNearObjectiveChance);
    writer("RoarburstSpawnNearBreakerChance", RoarburstSpawnNearBreakerChance);
    if (!LevelSpawners.Empty()) {
        writer.Key(LEVEL_SPAWNERS_KEY);
        writer.BeginObject();
        for (auto& [name, spawner] : LevelSpawners) writer(name, spawner);
        writer.EndObject();
    }
    // An empty list is left out for a reason: Read sets IsLongLevel as soon as it finds the key.
    if (FocalPoints && !FocalPoints->empty()) writer("FocalPoints", FocalPoints);
    writer("RewardScores", RewardScores);
    writer("SuggestedAnimals", SuggestedAnimals);
    if (!Tutorial.empty()) writer("Tutorial", Tutorial);
    writer.EndObject();
    return writer.Text();
}

// ---------------------------------------------------------------------- Reading

std::shared_ptr<LevelDefinition> LevelDefinition::FromJson(std::string_view text, bool compressed,
                                                           std::string_view file) {
    // Parsing gets the file's name itself and stays outside the try. Only errors from reading the
    // parsed values get the name put in front below.
    auto json = Json::Parse(text, file);
    try {
        if (!compressed) return FromLegacyJson(level::Object(json));
        auto made = std::make_shared<LevelDefinition>();
        made->Read(level::Object(json), text);
        return made;
    } catch (const engine::JsonError& error) {
        throw engine::JsonError(std::string(file) + ": " + error.what());
    }
}

// A later version may know more blocks, so a cell only goes without what is unknown.
static void TellUnknownBlocks(const BoardModel& board, const Json& tiles, const std::string& level) {
    // The smaller of the two sizes ends the loop, so a list that doesn't fit the board can't lead
    // past either. Tiles are stored row by row: on a board 11 wide, item 25 is the cell (3, 2).
    for (int i = 0; i < std::min(int(tiles.items.size()), board.TileWidth * board.TileHeight); i++) {
        auto& tile = board.TileAt(i % board.TileWidth, i / board.TileWidth);
        auto* blocks = tile.Active ? tiles.items[std::size_t(i)].Find("b") : nullptr;
        if (!blocks) continue;
        for (auto& entry : blocks->items) {
            // A block is written either as an object with a name or as the bare name.
            auto* name = entry.kind == Json::Object ? entry.Find("name") : &entry;
            // A block is made just to learn whether its name is known, and is dropped again.
            if (name && !name->text.empty() && !NewBlock(name->text))
                Log::Warning("LevelDefinition", "{0}: no piece is called {1}, so the cell ({2}, {3}) goes without it",
                             level, name->text, tile.X(), tile.Y());
        }
    }
}

void LevelDefinition::Read(const Json& json, std::string_view text) {
    ::Read(json, JSON_LEVEL_EDITOR_VERSION, LevelEditorVersion);
    // The hash covers the whole text, so any change of it gives a new signature, even under the
    // same revision. Without a revision in the text there is no signature from here.
    if (::Read(json, JSON_REVISION, Revision)) Signature = "rev" + std::to_string(Revision) + "-" + CGUtil::MD5(text);
    ::Read(json, "LevelNumber", LevelNumber);
    ::Read(json, "World", World);
    ::Read(json, "InfinitePath", InfinitePath);
    // A name made from the numbers, such as "2_15_ip" for level 15 of world 2 with an endless
    // path. It stays only if the text has no FileName, so the numbers must be read before it.
    FileName = std::to_string(World) + "_" + std::to_string(LevelNumber) + (InfinitePath ? "_ip" : "");
    ::Read(json, "FileName", FileName);
    // The offset is added only to moves that the text gives, not to the default.
    if (::Read(json, "Moves", Moves)) Moves += IBoardGame::Get().AdditionalMovesOffset();
    ::Read(json, "MovePattern", MovePattern);
    ::Read(json, "LocalTier", LocalTier);
    // The leading colons are needed, as the member of the same name hides the type here.
    if (auto* board = json.Find(BOARD_MODEL_KEY)) BoardModel = ::BoardModel::FromJsonData(*board);
    if (auto* goals = json.Find("Goals"))
        for (auto& item : level::List(*goals)) Goals.push_back(Goal::FromJsonData(item));
    ::Read(json, "RoarburstAmount", RoarburstAmount);
    ::Read(json, "RoarburstTriggerMin", RoarburstTriggerMin);
    ::Read(json, "RoarburstTriggerMax", RoarburstTriggerMax);
    ::Read(json, "RoarburstSpawnNearObjectiveChance", RoarburstSpawnNearObjectiveChance);
    ::Read(json, "RoarburstSpawnNearBreakerChance", RoarburstSpawnNearBreakerChance);
    if (auto* spawners = json.Find(LEVEL_SPAWNERS_KEY)) {
        for (std::size_t i = 0; i < level::Object(*spawners).keys.size(); i++)
            LevelSpawners[spawners->keys[i]] = SpawnerModel::FromJsonData(spawners->items[i], false);
        // This works on the tiles of the board, so the board must have been read by now.
        UpdateCustomSpawners();
    }
    if (auto* areas = json.Find("FocalPoints")) {
        IsLongLevel = true;
        FocalPoints = std::make_shared<std::vector<std::shared_ptr<BoardFocalPointModel>>>();
        for (auto& item : level::List(*areas)) FocalPoints->push_back(BoardFocalPointModel::FromJsonData(item));
        // The whole board is played, or the level would be won without a move.
        if (FocalPoints->empty()) FocalPoints = nullptr;
        // The board and the level hold the same list, so a change made through one shows in the
        // other.
        if (BoardModel) BoardModel->Areas.FocalPoints = FocalPoints;
    }
    if (auto* scores = json.Find("RewardScores")) {
        // At most as many scores are read as the array can hold. If the text gives fewer, the rest
        // keep their defaults and LetRise doesn't get them.
        auto given = std::span(RewardScores).first(std::min(level::List(*scores).size(), RewardScores.size()));
        for (std::size_t i = 0; i < given.size(); i++) ::Read(scores->items[i], given[i]);
        LetRise(given);
    }
    if (auto* animals = json.Find("SuggestedAnimals"))
        for (std::size_t i = 0; i < std::min(level::List(*animals).size(), SuggestedAnimals.size()); i++)
            ::Read(animals->items[i], SuggestedAnimals[i]);
    ::Read(json, "Tutorial", Tutorial);
    // There is a board only if its key was found above, so that key can be looked up again without
    // a test. The tiles may still be missing.
    if (auto* tiles = BoardModel ? json.Find(BOARD_MODEL_KEY)->Find("Tiles") : nullptr)
        TellUnknownBlocks(*BoardModel, *tiles, FileName);
    // Asked only now, because it looks at the spawners on the tiles, which UpdateCustomSpawners
    // may have replaced.
    if (BoardModel && PoursOneColor())
        Log::Warning("LevelDefinition", "{0} pours a single colour, so its board matches without end", FileName);
}

std::shared_ptr<LevelDefinition> LevelDefinition::Copy() const {
    // Going through the text gives the copy its own board and spawners. A plain copy of the
    // members would share what the pointers hold.
    auto copy = FromJson(ToJson());
    // Reading adds the moves of the player's test group, and signs the new text.
    copy->Moves = Moves;
    copy->Signature = Signature;
    return copy;
}

// Whether its spawners together know a single colour, and no table of other pieces.
bool LevelDefinition::PoursOneColor() const {
    // One flag for each colour that can come. Filling them all stands for "more than one", so
    // whatever can't be pinned to a single colour ends up as no match.
    std::array<bool, BlockColorCount> colors{};
    auto add = [&](const ColorRatio* ratio) {
        // Without a weight all are alike.
        if (!ratio || !ratio->HasWeight()) return colors.fill(true);
        for (auto& [color, weight] : *ratio) colors[std::size_t(color)] |= weight != 0;
    };
    BoardModel->ForAllTiles([&](TileModel& tile) {
        auto* spawner = tile.GetSpawnerTop().get();
        if (!spawner) return;
        // A spawner called "default" draws on the tables of the board, any other on its own.
        bool common = spawner->Name == "default";
        auto& map = common ? BoardModel->Spawners.ColorRatioMap : spawner->DColorRatioMap;
        auto& table = common ? BoardModel->Spawners.SpawnTable : spawner->SpawnTable;
        // Entries in a spawn table can bring pieces that the ratios don't tell of, so the board
        // isn't taken for one of a single colour.
        if ((table && !table->empty()) || !spawner->DynamicSpawnTable.Empty()) colors.fill(true);
        // Without a map, the common spawner falls back on the board's starting ratio. Another has
        // nothing to go by, and null marks all colours.
        if (!map || map->Empty()) return add(common ? BoardModel->Spawners.InitialColorRatio.get() : nullptr);
        for (auto& [from, ratio] : *map) add(ratio.get());
    });
    // Two spawners that give weight to red alone leave one flag, and the answer is true. If one of
    // them also pours blue there are two, and with no spawner at all there are none; both give
    // false.
    return std::count(colors.begin(), colors.end(), true) == 1;
}

// ---------------------------------------------------------------------- Defaults and questions

std::shared_ptr<ColorRatio> LevelDefinition::DefaultColorRatios() {
    auto ratio = std::make_shared<ColorRatio>();
    // Each call makes a new table with equal weights, so a caller can change its own without
    // touching another's.
    for (int i = 0; i < BlockColorCount; i++) (*ratio)[BlockColors(i)] = 1;
    return ratio;
}
std::shared_ptr<ColorRatioTable> LevelDefinition::DefaultColorRatioMap() {
    return std::make_shared<ColorRatioTable>(
        std::initializer_list<ColorRatioTable::Entry>{{"0", DefaultColorRatios()}});
}

std::shared_ptr<LevelDefinition> LevelDefinition::EditorDefaultLevel() {
    auto level = std::make_shared<LevelDefinition>();
    // Gives a new level something to play for at once: break 10 red match pieces.
    level->Goals = {{Goal::GoalTypes::Break, BlockColors::RED, BlockTypes::MATCH, 10, 0}};
    level->LevelNumber = 1;
    level->World = 1;
    level->FileName = "NewLevel";
    level->BoardModel = std::make_shared<::BoardModel>(11, 9);
    level->BoardModel->FillBoardWithAnyMatchObjects();
    return level;
}

void LevelDefinition::UpdateCustomSpawners() {
    if (!BoardModel) return;
    // Tiles are matched by the name of their spawner. Each gets an object of its own made from the
    // definition, so two tiles with the same name don't share one. Names that the level doesn't
    // define keep the spawner they have.
    for (auto& [name, spawner] : LevelSpawners)
        BoardModel->ForAllTiles([&](TileModel& tile) {
            if (tile.GetSpawnerTop() && tile.GetSpawnerTop()->Name == name)
                tile.SetSpawnerTop(std::make_shared<SpawnerModel>(*spawner));
        });
}

namespace {
// What a kind of level is called, by what it asks for.
struct Names {
    // Both callers fill these by position, so a new name has to go in at the same place in their
    // lists.
    const char *order, *path, *race, *waffle, *popsicle, *goo, *gold, *hippo;
};
std::string NameOfKind(const LevelDefinition& level, const Names& names) {
    using enum BlockTypes;
    // Several goals, or a single one of a type not listed, give "monkey" in both sets of names.
    // The paths are asked only when there is no goal.
    if (level.Goals.size() > 1) return "monkey";
    if (level.Goals.size() == 1) switch (level.Goals[0].BlockType) {
        case WAFFLE: return names.waffle;
        case POPSICLE: return names.popsicle;
        case GOO_SPREADER: return names.goo;
        case GOLD: return names.gold;
        case HIPPO: return names.hippo;
        default: return "monkey";
        }
    if (!level.BoardModel || level.BoardModel->Walkers.CompanionPath.empty()) return names.order;
    // A race needs a path for the rival as well as for the companion.
    return level.BoardModel->Walkers.RivalPath.empty() ? names.path : names.race;
}
}
std::string LevelDefinition::GetLevelType() const {
    return NameOfKind(*this, {"order", "path", "race", "waffle", "pop", "goo", "gold", "hippo"});
}
std::string LevelDefinition::GetLevelModeName() const {
    return InfinitePath
               ? ""
               : NameOfKind(*this, {"order", "tortoise", "hare", "panda", "parakeet", "goo", "penguin", "frog"});
}

int LevelDefinition::CalculateMinimumScoreTier() const {
    using enum BlockTypes;
    // A companion's path decides alone, whatever the goals are. The start costs no step, so a path
    // of 6 places is worth 5 times the points.
    if (BoardModel && !BoardModel->Walkers.CompanionPath.empty())
        return GameConst::POINTVAL_PATH_GOAL * (int(BoardModel->Walkers.CompanionPath.size()) - 1);
    int score = 0;
    for (auto& goal : Goals) {
        switch (goal.BlockType) {
        case WAFFLE: score = GameConst::POINTVAL_PANDA_GOAL * goal.Value; break;
        case HIPPO: score = GameConst::POINTVAL_HIPPO_GOAL * goal.Value; break;
        case POPSICLE: score = GameConst::POINTVAL_PARAKEET_GOAL * goal.Value; break;
        case GOLD: score = GameConst::POINTVAL_PENGUIN_GOAL * goal.Value; break;
        default:;
        }
    }
    return score;
}

void BoardFocalPointModel::Print() const { Log::Debug(this, "Point - ({0}, {1})", Point.x, Point.y); }
