/*
 * Counts hits off blocks that have several layers, and turns names such as "rocks_3" into such
 * blocks by copying a prototype and setting its hits. The shared Break lowers Breaks and hands
 * over to BlockModel::Break with the last layer. Ice and rocks call it first and then deal with
 * what lay beneath, while the magic hat replaces it and counts nothing. Constructors set what
 * Break relies on, such as whether a block can be broken at all.
 */
#include "board/obstacles/layered_blocks.h"
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/board_model.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

using engine::Register;
// Nothing below uses these objects; constructing them at program start is their whole purpose,
// with one name for each class.
static const Register<LayeredBlockModel> layered("LayeredBlockModel");
static const Register<IceModel> ice("IceModel");
static const Register<WaffleModel> waffle("WaffleModel");
static const Register<BoxModel> box("BoxModel");
static const Register<RockModel> rock("RockModel");
static const Register<MetalRockModel> metalRock("MetalRockModel");
static const Register<StatueModel> statue("StatueModel");
static const Register<StationaryColorBlockModel> colorBlock("StationaryColorBlockModel");
static const Register<MagicHatModel> hat("MagicHatModel");
static const Register<FlanModel> flan("FlanModel");
static const Register<MobileMetalRockModel> mobileRock("MobileMetalRockModel");
static const Register<GrassModel> grass("GrassModel");

// Reads a single digit: "rocks_3" gives 3, while "ice" and an empty name give 1.
static int LastDigit(std::string_view name) {
    return !name.empty() && name.back() >= '0' && name.back() <= '9' ? name.back() - '0' : 1;
}

void LayeredBlockModel::Describe(engine::Fields& fields) {
    BlockModel::Describe(fields);
    ENGINE_FIELDS(Breaks);
}

std::string LayeredBlockModel::ShortName() const { return engine::ToLower(TypeString()); }

// True means that no layer is left, not that this hit removed one. With Breaks at 2, the first hit
// leaves 1 and answers false, the second breaks the block and answers true, and a third changes
// nothing but still answers true. An unbreakable block with layers keeps them and answers false.
bool LayeredBlockModel::Break(float delay, bool ignoreEffect) {
    if (Breakable() && Breaks > 0) {
        auto self = Keep();
        if (--Breaks == 0) {
            BlockModel::Break(delay, ignoreEffect);
        } else {
            // A block that counts as one doesn't report its earlier layers to the board; its own
            // listeners still hear of them below.
            if (auto* board = CountAsOne() ? nullptr : MyBoardModel())
                board->BreakBlockEvent(*this, ignoreEffect, delay);
            Events.Invoke(&PieceEvents::BreakEvent, delay);
        }
    }
    return Breaks == 0;
}

bool LayeredBlockModel::IsLayeredBlock(std::string_view name) {
    constexpr std::string_view stems[] = {"rocks",       "waffle",     "box",         "ice",
                                          "flan",        "metal_rock", "cocoon",      "web_builder",
                                          "colored_pie", "vine",       "covercannon", "stationary_color_block",
                                          "statue",      "cage"};
    // Whatever ends in its hits, such as "nest_2", needs no place in the list.
    auto digits = name.find_last_not_of("0123456789");
    // In "nest_2" the last character that isn't a digit is the underscore at 4, and a digit
    // follows, so it passes. "nest2" and "nest_" fail here and depend on the stems.
    if (digits != name.npos && digits + 1 < name.size() && name[digits] == '_') return true;
    return std::any_of(std::begin(stems), std::end(stems), [&](auto stem) { return name.find(stem) != name.npos; });
}

// Cuts at the last underscore: "metal_rock_3" copies the prototype "metal_rock" and gets 3 hits.
std::shared_ptr<LayeredBlockModel> LayeredBlockModel::FromStringName(std::string_view name) {
    auto split = name.rfind('_');
    if (!IsLayeredBlock(name) || split == name.npos || split == 0 || name[0] == '_') return nullptr;
    // Looks behind the first underscore: "rocks_" has nothing there and "rocks__3" has another
    // underscore, so both are refused.
    if (auto second = name.find('_') + 1; second == name.size() || name[second] == '_') return nullptr;
    auto* prototypes = GameResourceManager::instance();
    auto block = std::dynamic_pointer_cast<LayeredBlockModel>(
        prototypes ? prototypes->CopyPrototype(name.substr(0, split)) : nullptr);
    if (block) block->Breaks = LastDigit(name);
    return block;
}

std::string LayeredBlockModel::TypeFromStringName(std::string_view name) {
    // "colored_pie" is returned whole, since the cut at the last underscore would leave "colored".
    if (!IsLayeredBlock(name) || name == "colored_pie") return std::string(name);
    if (name.find("covercannon") != name.npos) return "covercannon_left";
    // Comes before the cut, which would turn a bare "metal_rock" into "metal".
    if (name.find("metal_rock") != name.npos) return "metal_rock";
    auto split = name.rfind('_');
    return std::string(split == name.npos || name[0] == '_' ? name : name.substr(0, split));
}

int LayeredBlockModel::BreaksFromStringName(std::string_view name) {
    return IsLayeredBlock(name) ? LastDigit(name) : 1;
}

bool IceModel::Break(float delay, bool ignoreEffect) {
    // Held for the whole method, because breaking may release the block while its position and
    // Broken are still read.
    auto self = Keep();
    if (LayeredBlockModel::Break(delay, ignoreEffect))
        if (auto* board = MyBoardModel()) {
            if (delay == 0)
                board->Popsicles.CheckPopsiclesRevealed(X(), Y());
            else
                BoardUtil::After(*board, delay,
                                 [board, x = X(), y = Y()] { board->Popsicles.CheckPopsiclesRevealed(x, y); });
        }
    return Broken;
}

bool RockModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    if (LayeredBlockModel::Break(delay, ignoreEffect)) {
        auto* board = MyBoardModel();
        auto* tile = board ? MyTileModel() : nullptr;
        // The shared Break also answers true for a rock that has no layers left, so a repeated hit
        // can get here. Checking Collected and clearing the tile's flower keep it from being
        // collected twice.
        if (auto flower = tile ? tile->MyFlower() : nullptr; flower && !flower->Collected) {
            board->Collectibles.CollectFlower(*tile, delay);
            flower->Collect(delay);
            tile->SetFlower(nullptr);
        }
    }
    return Broken;
}

MetalRockModel::MetalRockModel() { BeObstacle(BlockTypes::METAL_ROCK, TileModel::STATIONARY_LAYER); }

// Sources of other types, and a missing source, leave the layers alone. Break itself doesn't look
// at the source.
void StatueModel::BreakFromSource(float delay, const BlockModel* hitSource) {
    using enum BlockTypes;
    if (!hitSource) return;
    auto type = hitSource->Type();
    if (type == ROW_BREAKER || type == COLUMN_BREAKER || type == BOMB_BREAKER || type == RAINBOW || type == ROCKET)
        Break(delay, false);
}

StationaryColorBlockModel::StationaryColorBlockModel() {
    _type = BlockTypes::STATIONARY_COLOR_BLOCK;
    TileLayer = TileModel::STATIONARY_LAYER;
    _pointValue = GameConst::SCORE_SIMPLE_OBSTACLE;
}
std::string StationaryColorBlockModel::ShortName() const {
    // Without a colour the name starts with "any", so ToString gives
    // "any_stationary_color_block_2" at two hits.
    return (Color == BlockColors::NONE ? "any" : engine::ToLower(ColorString())) + "_stationary_color_block";
}

MagicHatModel::MagicHatModel() {
    _pointValue = GameConst::SCORE_SIMPLE_OBSTACLE;
    // Stops the shared Break from removing layers; the hat's own Break doesn't ask.
    SetBreakable(false);
}
bool MagicHatModel::Break(float delay, bool ignoreEffect) {
    if (auto* board = MyBoardModel()) board->BreakBlockEvent(*this, ignoreEffect, delay);
    Events.Invoke(&PieceEvents::BreakEvent, delay);
    // False at each hit, since the hat never counts as broken and Breaks stays as it was.
    return false;
}

FlanModel::FlanModel() {
    _type = BlockTypes::FLAN;
    SetMatchable(false);
}
MobileMetalRockModel::MobileMetalRockModel() {
    _type = BlockTypes::MOBILE_METAL_ROCK;
    // The shared Break ignores hits at 0, so without this a new one could not be broken.
    Breaks = 1;
}

GrassModel::GrassModel() {
    _type = BlockTypes::GRASS;
    TileLayer = TileModel::GRASS_LAYER;
    SetBreakable(false);
    SetMatchable(false);
}
