// The old form of a level: plain dumps of its objects, under the names of their members. Only tools read it. Of a cell
// it keeps five layers.
#include "board/level/files/json_values.h"
#include "board/level/level_definition.h"
#include "board/obstacles/layered_blocks.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "engine/base/record.h"

using engine::Json;

namespace {
// The two lists differ in the type their blocks are restored as: BlockModel here,
// LayeredBlockModel below. The numbers are also the positions in a cell's "Blocks".
constexpr int plainLayers[] = {TileModel::SWAP_LAYER, TileModel::COMPANION_LAYER};
constexpr int layeredLayers[] = {TileModel::STATIONARY_LAYER, TileModel::ICE_LAYER, TileModel::WAFFLE_LAYER};

// Writes the fields registered for T, not for the block's actual class, so what a further subclass
// adds is lost. The comma is set once the text is longer than its opening brace.
template <class T> std::string Dump(const T& block) {
    std::string json = "{";
    for (auto& field : engine::Type::Of<T>()->AllFields()) {
        json += json.size() > 1 ? "," : "";
        engine::AppendQuoted(json, field.name);
        json += ":";
        engine::WriteValue(json, field.In(&block), *field.kind);
    }
    return json + "}";
}
// Builds a plain T, whatever class was dumped. Fields missing from the file keep their defaults.
template <class T> BlockPtr Restore(const Json& json, int layer) {
    T made;
    for (auto& field : engine::Type::Of<T>()->AllFields())
        if (auto* value = json.Find(field.name))
            engine::ReadValue(field.In(&made), *field.kind, *value, "an old level");
    // Set after the fields, so the layer where the block was found wins over a stored one.
    made.TileLayer = layer;
    return made.Copy();
}

// Takes as many values as both sides have: of five in the file a row of three reads the first
// three, and a shorter list leaves the rest of the row untouched. A value that isn't a list
// throws.
template <class T, std::size_t N> void ReadRow(const Json& level, std::string_view key, std::array<T, N>& row) {
    if (auto* list = level.Find(key))
        for (std::size_t i = 0; i < std::min(N, level::List(*list).size()); i++) Read(list->items[i], row[i]);
}

// Carries the flags of a cell in both directions. The defaults here hold for each key that a cell
// lacks.
struct OldTile {
    bool Active = true, InvisibleBrick = false, CanShuffle = true, CanBeReplaced = true;
    void Describe(engine::Fields& fields) { ENGINE_FIELDS(Active, InvisibleBrick, CanShuffle, CanBeReplaced); }
};
}

void Goal::Describe(engine::Fields& fields) { ENGINE_FIELDS(GoalType, Color, BlockType, Value, Id); }

// Both writing and reading follow this list. The scores, animals and board aren't in it, because
// ToLegacyJson and FromLegacyJson handle them by hand.
void LevelDefinition::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(LevelEditorVersion, Revision, FileName, LevelNumber, World, Tutorial, Goals, RoarburstAmount,
                  RoarburstTriggerMin, RoarburstTriggerMax, RoarburstSpawnNearObjectiveChance,
                  RoarburstSpawnNearBreakerChance, Moves, InfinitePath, MovePattern, LocalTier);
}

std::string LevelDefinition::ToLegacyJson() const {
    std::string json = engine::WriteRecord(*this);
    // The record ends in a closing brace. Turning it into a comma lets further members be
    // appended, and each return below has to close the object again.
    json.back() = ',';
    json += "\"RewardScores\":" + engine::WriteRecord(std::vector<int>(RewardScores.begin(), RewardScores.end()));
    json += ",\"SuggestedAnimals\":" +
            engine::WriteRecord(std::vector<std::string>(SuggestedAnimals.begin(), SuggestedAnimals.end()));
    if (!BoardModel) return json + "}";
    json += ",";
    json += "\"BoardModel\":{\"TileWidth\":" + std::to_string(BoardModel->TileWidth) +
            ",\"TileHeight\":" + std::to_string(BoardModel->TileHeight) +
            ",\"CompanionPath\":" + engine::WriteRecord(BoardModel->Walkers.CompanionPath) +
            ",\"RivalPath\":" + engine::WriteRecord(BoardModel->Walkers.RivalPath) + ",\"Tiles\":[";
    // The cells come column by column.
    BoardModel->ForAllTiles([&](TileModel& tile) {
        std::string text =
            engine::WriteRecord(OldTile{tile.Active, tile.InvisibleBrick, tile.CanShuffle, tile.CanBeReplaced});
        // The same step as for the level: the cell's record is opened again to take its blocks.
        text.back() = ',';
        text += "\"Blocks\":[";
        // Every layer gets an entry, null when empty, since the reader finds a layer by its
        // position alone.
        for (int layer = 0; layer < TileModel::LAYERS; layer++) {
            auto* block = tile.GetBlockFromLayer(layer);
            // An empty layer gives null here too, so it falls through to the test of block below.
            auto* layered = dynamic_cast<LayeredBlockModel*>(block);
            text += layer ? "," : "";
            if (layered)
                text += Dump(*layered);
            else
                text += block ? Dump(*block) : "null";
        }
        json += text + "]},";
    });
    // Each cell has left a comma behind it; the last one becomes the end of the list.
    json.back() = ']';
    return json + "}}";
}

// Reads the plain members first, then the two rows, then the board. Without a board, or with a
// size that is missing or out of range, the level is returned with what has been read so far.
std::shared_ptr<LevelDefinition> LevelDefinition::FromLegacyJson(const Json& json) {
    auto made = std::make_shared<LevelDefinition>(engine::ReadRecord<LevelDefinition>(json, "an old level"));
    ReadRow(json, "RewardScores", made->RewardScores);
    ReadRow(json, "SuggestedAnimals", made->SuggestedAnimals);
    auto* board = json.Find(BOARD_MODEL_KEY);
    int width = 0, height = 0;
    if (!board || !::Read(*board, "TileWidth", width) || !::Read(*board, "TileHeight", height)) return made;
    // Checked before the board is made. It bounds the memory a file can ask for and keeps width *
    // height at 65536 or less, which fits an int.
    if (width < 1 || height < 1 || width > 256 || height > 256) return made;
    made->BoardModel = std::make_shared<::BoardModel>(width, height);
    auto& walkers = made->BoardModel->Walkers;
    for (auto [key, path] : {std::pair("CompanionPath", &walkers.CompanionPath), {"RivalPath", &walkers.RivalPath}})
        if (auto* cells = board->Find(key)) *path = engine::ReadRecord<BoardModel::Path>(*cells, "an old level");
    auto* tiles = board->Find("Tiles");
    if (!tiles) {
        Log::Error("BoardModel", "Error parsing BoardModel json - no Tiles exist");
        return made;
    }
    // Surplus entries are ignored, and cells beyond the end of a short list stay as the board made
    // them.
    for (std::size_t i = 0; i < std::min(level::List(*tiles).size(), std::size_t(width * height)); i++) {
        // Column by column, as they were written: with a height of 9, entry 21 lies at x 2, y 3.
        // Dividing by the width would mix up boards that aren't square.
        auto* tile = made->BoardModel->GetTile(int(i) / height, int(i) % height);
        auto& item = tiles->items[i];
        auto old = engine::ReadRecord<OldTile>(item, "an old level");
        tile->Active = old.Active;
        if (old.InvisibleBrick) tile->AddInvisibleBrick();
        tile->CanShuffle = old.CanShuffle;
        tile->CanBeReplaced = old.CanBeReplaced;
        auto* blocks = item.Find("Blocks");
        // Answers null for a cell without blocks, for a list too short and for the null of an
        // empty layer, so the loops below leave such layers alone.
        auto blockOn = [&](int layer) -> const Json* {
            return blocks && std::size_t(layer) < blocks->items.size() &&
                           blocks->items[std::size_t(layer)].kind == Json::Object
                       ? &blocks->items[std::size_t(layer)]
                       : nullptr;
        };
        for (int layer : plainLayers)
            if (auto* block = blockOn(layer)) tile->SetBlockOnLayer(Restore<BlockModel>(*block, layer), layer);
        for (int layer : layeredLayers)
            if (auto* block = blockOn(layer)) tile->SetBlockOnLayer(Restore<LayeredBlockModel>(*block, layer), layer);
    }
    // Both steps have to come after the loop, when all blocks lie on their layers.
    made->BoardModel->Popsicles.PopulatePopsicles();
    made->BoardModel->InitAfterJsonParse();
    return made;
}
