#include "board/model/block_model.h"
#include "board/level/goal_tracker_model.h"
#include "board/model/board_config.h"
#include "board/obstacles/blankets.h"
#include "board/rules/board_model.h"
#include "engine/base/random.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

static const engine::Register<BlockModel> registered("BlockModel");

using enum BlockTypes;

template <class E> static std::string Lower(E value) { return engine::ToLower(engine::NameOf(value)); }

std::string_view BlockModel::TypeString() const { return engine::NameOf(_type); }
std::string_view BlockModel::ColorString() const { return engine::NameOf(Color); }

void BlockModel::Dispose() {
    BreakEvent.Dispose();
    ClearPathEvent.Dispose();
    ChangeTypeEvent.Dispose();
    RainbowImpactEvent.Dispose();
    BoosterRainbowImpactEvent.Dispose();
    ChangeColorEvent.Dispose();
    RoarburstPassiveMeterEvent.Dispose();
}

void BlockModel::SetType(BlockTypes type) {
    _type = type;
    ChangeTypeEvent.Invoke();
}

void BlockModel::ChangeColor(BlockColors color) {
    Color = color;
    ChangeColorEvent.Invoke();
}

void BlockModel::SetCount(int count) {
    count = std::max(count, 1);
    if (count > _count) CountJustChanged = true;
    _count = count;
    UpdateCount.Invoke();
}

std::string BlockModel::ToString() const {
    if (Color == BlockColors::NONE) {
        if (_type == MATCH) return "any";
        // RANDOM is "random"
        return (CanHaveAnyColor(_type) ? "any_" : "") + Lower(_type);
    }
    if (_type == MATCH) return Lower(Color);
    if (IsPowerUp()) return "any_" + Lower(_type);
    return (CanHaveColor(_type) ? Lower(Color) + "_" : "") + Lower(_type);
}

std::string BlockModel::BlockName() const {
    std::string name = ToString();
    // what old names carry behind them
    for (std::string_view token : {"_plus2", "_timed"}) {
        std::string found;
        for (std::string_view rest = name; !rest.empty();) {
            auto part = rest.substr(0, rest.find('_'));
            if (part.find(token.substr(1)) != part.npos) found += "_", found += part;
            rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        }
        if (auto place = name.find(found.empty() ? token : found); place != name.npos)
            name.erase(place, found.empty() ? token.size() : found.size());
    }
    return name;
}

std::string BlockModel::TypeStrFromTypeColor(BlockTypes type, BlockColors color) {
    bool hasVariants = DoesBlockHaveAnyVariants(type);
    if (color != BlockColors::NONE) {
        if (type == MATCH) return Lower(color);
        if (type == DROP)
            return color == BlockColors::BLUE     ? "drop_2"
                   : color == BlockColors::RED    ? "drop"
                   : color == BlockColors::ORANGE ? "drop_3"
                                                  : Lower(color);
        return (hasVariants ? Lower(color) + "_" : "") + Lower(type);
    }
    if (hasVariants) return "any_" + Lower(type);
    switch (type) {
    case MATCH: return "any";
    case ROCK: return "rocks";
    case GOLD: return "gold_showing";
    case FLOWER: return "flower_showing";
    default: return Lower(type);
    }
}

bool BlockModel::IsContained() const {
    auto* tile = MyTileModel();
    return tile && tile->ContainerBlock();
}

void BlockModel::ClearPath() {
    MovePath.clear();
    ClearPathEvent.Invoke();
}

bool BlockModel::Break(float delay, bool ignoreEffect) {
    if (!Breakable() || Broken) return Broken;
    auto self = Keep();
    Broken = true;
    IgnoreBreakEffect = ignoreEffect;
    if (auto* board = MyBoardModel()) board->BreakBlockEvent(*this, ignoreEffect, delay);
    if (auto* tile = MyTileModel()) tile->RemoveBlockFromLayer(TileLayer);
    BreakEvent.Invoke(delay);
    return true;
}

void BlockModel::BreakAsButterflyCombo(TileModel* tile, BoardModel*, float delay) {
    if (tile) BreakFromButterflyEvent.Invoke(delay, tile->X(), tile->Y());
}

void BlockModel::SetNumInCombo() {
    auto* combo = DestroyCombo();
    if (!combo) return;
    auto place =
        std::find_if(combo->matches.begin(), combo->matches.end(), [this](auto& block) { return block.get() == this; });
    NumInCombo = place == combo->matches.end() ? 0 : int(place - combo->matches.begin());
}

bool BlockModel::CanSpreadGrass() {
    auto* tile = SpreadGrass ? nullptr : MyTileModel();
    if (tile && tile->GrassBlock() && tile->IsSwapLayerExposed()) SpreadGrass = true;
    return SpreadGrass;
}

void BlockModel::TakeOver(const BlockModel& from) {
    BoardPos = from.BoardPos;
    _type = from._type;
    Color = from.Color;
    TileLayer = from.TileLayer;
    LastMove = from.LastMove;
    Swappable = from.Swappable;
    Broken = from.Broken;
    _properties = from._properties;
    _ownMatchable = from._ownMatchable;
    _ownBreakable = from._ownBreakable;
    Transportable = from.Transportable;
    MovePath = from.MovePath;
    StepCount = from.StepCount;
    BalanceTime = from.BalanceTime;
    IgnoreBreakEffect = from.IgnoreBreakEffect;
    CountJustChanged = from.CountJustChanged;
    CollectForGoal = from.CollectForGoal;
    IsNiceSpawn = from.IsNiceSpawn;
    IsAttachmentFromSpawn = from.IsAttachmentFromSpawn;
    _pointValue = from._pointValue;
}

void BlockModel::Describe(engine::Fields& fields) {
    fields("Type", _type);
    fields("Color", Color);
    fields("TileLayer", TileLayer);
    fields("Swappable", Swappable);
    fields("Matchable", _ownMatchable);
    fields("Breakable", _ownBreakable);
    fields("Transportable", Transportable);
    fields("CollectForGoal", CollectForGoal);
    fields("IsAttachmentFromSpawn", IsAttachmentFromSpawn);
    fields("Points", _pointValue);
    constexpr std::pair<const char*, BlockModifier> carried[] = {
        {"PlusTwo", BlockModifier::PLUS2}, {"Stun", BlockModifier::STUN},   {"Coin", BlockModifier::COIN},
        {"Gem", BlockModifier::GEM},       {"Meter", BlockModifier::METER}, {"BahBah", BlockModifier::BAHBAH}};
    for (auto& [name, modifier] : carried) fields(name, _properties[std::size_t(modifier)]);
}

bool BlockModel::CanHaveAnyColor(BlockTypes type) {
    switch (type) {
    case ROW_BREAKER:
    case COLUMN_BREAKER:
    case X_BREAKER:
    case BOMB_BREAKER:
    case ROCKET:
    case SHOE:
    case MYSTERY_BOX:
    case STATIONARY_COLOR_BLOCK: return true;
    default: return false;
    }
}
bool BlockModel::CanHaveColor(BlockTypes type) {
    return CanHaveAnyColor(type) || type == MATCH || type == WILDBOX || type == DROP;
}
bool BlockModel::DoesBlockHaveAnyVariants(BlockTypes type) {
    return type == WILDBOX || type == MINI_AMULET ||
           (CanHaveAnyColor(type) && type != MYSTERY_BOX && type != STATIONARY_COLOR_BLOCK);
}
bool BlockModel::IsPowerUpType(BlockTypes type) {
    switch (type) {
    case ROW_BREAKER:
    case COLUMN_BREAKER:
    case X_BREAKER:
    case BOMB_BREAKER:
    case SMALL_X_BREAKER:
    case SMALL_BOMB_BREAKER:
    case ROCKET: return true;
    default: return false;
    }
}
bool BlockModel::IsDoubleTapToActivate(BlockTypes type) {
    return IsPowerUpType(type) || (type == RAINBOW && BoardConfig::instance().DoubleTapRainbow);
}
bool BlockModel::IsAnimalType(BlockTypes type) {
    return type == HIPPO || type == CROC || type == LSNAKE || type == SSNAKE || type == CROCMIRROR;
}
bool BlockModel::IsDefaultSpawnEntry(const BlockModel& block) {
    return block.Color == BlockColors::NONE && block._type == MATCH && !block.HasModifier();
}
bool BlockModel::IsTimedBlock(const BlockModel* block) { return block && block->_type == MYSTERY_BOX; }
bool BlockModel::IsTimedBlock(std::string_view name) { return name.find("mystery_box") != name.npos; }

bool BlockModel::IsGoalBlock(const BlockModel& block, const std::vector<std::shared_ptr<GoalTrackerModel>>* goals) {
    if (!goals || block._type == SHOE) return block._type == SHOE;
    return std::any_of(goals->begin(), goals->end(), [&](auto& tracker) {
        auto& goal = tracker->MyGoal;
        return goal.BlockType == block._type && (goal.Color == block.Color || goal.Color == BlockColors::NONE);
    });
}

bool BlockModel::IsAnyColoredType(const BlockModel* block) {
    return block && block->Color == BlockColors::NONE && block->_type != DROP && CanHaveColor(block->_type);
}
bool BlockModel::CanShuffleBlock(const BlockModel* block) {
    if (!block || block->IsAlternator() || block->IsContained()) return false;
    auto type = block->_type;
    return type != DROPDOWN && type != SHOE && type != FLAN && type != BLOCK_HIDER && type != DROP;
}
bool BlockModel::CanReplaceAsPregameBooster(const BlockModel* block) {
    if (!block || block->IsAlternator() || block->IsContained()) return false;
    auto type = block->_type;
    return type != RAINBOW && type != DROPDOWN && type != SHOE && type != BLOCK_HIDER;
}
bool BlockModel::IsBreakableRainbow(const BlockModel* piece, const BlockModel* breaker, bool ignoreEffect) {
    return piece && piece->IsRainbow() && (ignoreEffect || (breaker && IsAnimalType(breaker->_type)));
}
bool BlockModel::IsBlockUnderBlancket(const BlockModel* block) {
    auto* board = block ? block->MyBoardModel() : nullptr;
    return board && std::any_of(board->Blankets.OnBoard.begin(), board->Blankets.OnBoard.end(), [&](auto& blanket) {
               return !blanket->IsComplete() && blanket->Covers(block->BoardPos);
           });
}
BlockTypes BlockModel::GetRandomPowerUp() {
    constexpr BlockTypes types[] = {ROW_BREAKER, COLUMN_BREAKER, X_BREAKER, BOMB_BREAKER, ROCKET};
    return types[engine::Random->Range(0, int(std::size(types)))];
}
