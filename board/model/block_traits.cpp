/*
 * Answers what kind of block a type and a colour make: their names, and the yes-or-no questions
 * that the rules ask about them. Names come in two ways, from a piece itself (ToString, BlockName)
 * and from a bare type and colour (TypeStrFromTypeColor). Both rest on CanHaveAnyColor, so a type
 * added there can change names as well as answers. A change of type or colour is stored first,
 * then told to the cell, then to the listeners.
 */
#include "board/model/block_traits.h"
#include "board/level/goal_tracker_model.h"
#include "board/model/board_config.h"
#include "board/obstacles/blankets.h"
#include "board/rules/board_model.h"
#include "core/constants/sprite_names.h"
#include "engine/base/random.h"
#include "engine/base/text.h"

using enum BlockTypes;

template <class E> static std::string Lower(E value) { return engine::ToLower(engine::NameOf(value)); }

// Goes through the events one by one, so an event added to PieceEvents needs its line here too.
void PieceEvents::Dispose() {
    BreakEvent.Dispose();
    ClearPathEvent.Dispose();
    ChangeTypeEvent.Dispose();
    RainbowImpactEvent.Dispose();
    BoosterRainbowImpactEvent.Dispose();
    ChangeColorEvent.Dispose();
    RoarburstPassiveMeterEvent.Dispose();
    BreakFromButterflyEvent.Dispose();
    UpdateCount.Dispose();
    StationaryBlockBlockingEvent.Dispose();
}

std::string_view BlockTraits::TypeString() const { return engine::NameOf(_type); }

std::string_view BlockTraits::ColorString() const { return engine::NameOf(Color); }

// The new type is in place before the cell and then the listeners are told, so whoever looks at
// the piece from there finds it. Writing to _type directly tells neither.
void BlockTraits::SetType(BlockTypes type) {
    _type = type;
    TellCell();
    Events.Invoke(&PieceEvents::ChangeTypeEvent);
}

// Giving it the colour that it already has still tells both. Assigning Color directly tells
// nobody.
void BlockTraits::ChangeColor(BlockColors color) {
    Color = color;
    TellCell();
    Events.Invoke(&PieceEvents::ChangeColorEvent);
}

std::string BlockTraits::ToString() const {
    if (Color == BlockColors::NONE) {
        if (_type == MATCH) return "any";
        // RANDOM is named "random".
        return (CanHaveAnyColor(_type) ? "any_" : "") + Lower(_type);
    }
    if (_type == MATCH) return Lower(Color);
    // Small ones are called by their type alone, whatever their colour.
    if (IsPowerUp() && CanHaveAnyColor(_type)) return "any_" + Lower(_type);
    // A red SHOE whose class is no power-up becomes "red_shoe". A small breaker can't have a
    // colour and gives just its type.
    return (CanHaveColor(_type) ? Lower(Color) + "_" : "") + Lower(_type);
}

// Cuts out the parts between underscores that hold "plus2" or "timed": "red_plus2" has the parts
// "red" and "plus2", so "_plus2" goes and "red" is left. A name without such parts comes back
// unchanged.
std::string BlockTraits::BlockName() const {
    std::string name = ToString();
    // Old names carry these behind them.
    for (std::string_view token : {"_plus2", "_timed"}) {
        std::string found;
        // rest looks into name itself, so name may change only after this loop.
        for (std::string_view rest = name; !rest.empty();) {
            auto part = rest.substr(0, rest.find('_'));
            if (part.find(token.substr(1)) != part.npos) found += "_" + std::string(part);
            // The last part has no underscore behind it. Without the min the cut would go one past
            // the end.
            rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        }
        if (auto place = name.find(found.empty() ? token : found); place != name.npos)
            name.erase(place, found.empty() ? token.size() : found.size());
    }
    return name;
}

// Unlike ToString this keeps the colour of a power-up: ROCKET with BLUE gives "blue_rocket" here,
// while a power-up piece calls itself "any_rocket". MYSTERY_BOX counts as having no variants and
// is "mystery_box" with or without a colour.
std::string BlockTraits::TypeStrFromTypeColor(BlockTypes type, BlockColors color) {
    bool hasVariants = DoesBlockHaveAnyVariants(type);
    if (color != BlockColors::NONE) {
        if (type == MATCH) return Lower(color);
        if (type == DROP && color == BlockColors::RED) return "drop";
        if (type == DROP && color == BlockColors::BLUE) return "drop_2";
        if (type == DROP && color == BlockColors::ORANGE) return "drop_3";
        // In the other colours a DROP shares the name of the plain piece.
        if (type == DROP) return Lower(color);
        return (hasVariants ? Lower(color) + "_" : "") + Lower(type);
    }
    // MATCH, ROCK, GOLD and FLOWER have no variants, so they get past this to their own names
    // below.
    if (hasVariants) return "any_" + Lower(type);
    switch (type) {
    case MATCH: return "any";
    case ROCK: return "rocks";
    case GOLD: return "gold_showing";
    case FLOWER: return "flower_showing";
    default: return Lower(type);
    }
}

// STATIONARY_COLOR_BLOCK and the small breakers have no entry, so callers must expect an empty
// answer.
std::string_view BlockTraits::GeneralName(BlockTypes type) {
    switch (type) {
    case MATCH: return SpriteNames::ANY;
    case ROW_BREAKER: return SpriteNames::ANY_ROW_BREAKER;
    case COLUMN_BREAKER: return SpriteNames::ANY_COLUMN_BREAKER;
    case X_BREAKER: return SpriteNames::ANY_X_BREAKER;
    case BOMB_BREAKER: return SpriteNames::ANY_BOMB_BREAKER;
    case RAINBOW: return SpriteNames::RAINBOW;
    case ROCKET: return SpriteNames::ANY_ROCKET;
    case SHOE: return SpriteNames::ANY_SHOE;
    case MYSTERY_BOX: return SpriteNames::ANY_MYSTERY_BOX;
    default: return {};
    }
}

bool BlockTraits::CanHaveAnyColor(BlockTypes type) {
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

// WILDBOX and DROP take a colour, yet ToString doesn't put "any_" before them when they have none.
bool BlockTraits::CanHaveColor(BlockTypes type) {
    return CanHaveAnyColor(type) || type == MATCH || type == WILDBOX || type == DROP;
}

bool BlockTraits::DoesBlockHaveAnyVariants(BlockTypes type) {
    return type == WILDBOX || type == MINI_AMULET ||
           (CanHaveAnyColor(type) && type != MYSTERY_BOX && type != STATIONARY_COLOR_BLOCK);
}

bool BlockTraits::IsPowerUpType(BlockTypes type) {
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

bool BlockTraits::IsDoubleTapToActivate(BlockTypes type) {
    // The settings are asked only for a RAINBOW; a power-up is answered before that.
    return IsPowerUpType(type) || (type == RAINBOW && BoardConfig::instance().DoubleTapRainbow);
}

bool BlockTraits::IsAnimalType(BlockTypes type) {
    return type == HIPPO || type == CROC || type == LSNAKE || type == SSNAKE || type == CROCMIRROR;
}

bool BlockTraits::IsDefaultSpawnEntry(const BlockModel& block) {
    return block.Color == BlockColors::NONE && block.Type() == MATCH && !block.HasModifier();
}

bool BlockTraits::IsTimedBlock(const BlockModel* block) { return block && block->Type() == MYSTERY_BOX; }

// Finds the words anywhere, so "any_mystery_box" counts too. The name has to be in lower case.
bool BlockTraits::IsTimedBlock(std::string_view name) { return name.find("mystery_box") != name.npos; }

bool BlockTraits::IsGoalBlock(const BlockModel& block, const std::vector<std::shared_ptr<GoalTrackerModel>>* goals) {
    // A SHOE is a goal even without a list. Without a list nothing else is.
    if (!goals || block.Type() == SHOE) return block.Type() == SHOE;
    return std::any_of(goals->begin(), goals->end(), [&](auto& tracker) {
        auto& goal = tracker->MyGoal;
        // A goal without a colour takes its type in every colour: ROCKET with NONE counts a red
        // one and a blue one.
        return goal.BlockType == block.Type() && (goal.Color == block.Color || goal.Color == BlockColors::NONE);
    });
}

bool BlockTraits::IsAnyColoredType(const BlockModel* block) {
    return block && block->Color == BlockColors::NONE && block->Type() != DROP && CanHaveColor(block->Type());
}

bool BlockTraits::CanShuffleBlock(const BlockModel* block) {
    if (!block || block->IsAlternator() || block->IsContained()) return false;
    auto type = block->Type();
    // What isn't named here may be shuffled, so a new type that must stay put has to be added.
    return type != DROPDOWN && type != SHOE && type != FLAN && type != BLOCK_HIDER && type != DROP;
}

// Differs from CanShuffleBlock in three types: RAINBOW is refused here, while FLAN and DROP are
// let through.
bool BlockTraits::CanReplaceAsPregameBooster(const BlockModel* block) {
    if (!block || block->IsAlternator() || block->IsContained()) return false;
    auto type = block->Type();
    return type != RAINBOW && type != DROPDOWN && type != SHOE && type != BLOCK_HIDER;
}

bool BlockTraits::IsBreakableRainbow(const BlockModel* piece, const BlockModel* breaker, bool ignoreEffect) {
    // With ignoreEffect the breaker isn't looked at and may be null.
    return piece && piece->IsRainbow() && (ignoreEffect || (breaker && IsAnimalType(breaker->Type())));
}

bool BlockTraits::IsBlockUnderBlancket(const BlockModel* block) {
    auto* board = block ? block->MyBoardModel() : nullptr;
    return board && std::any_of(board->Blankets.OnBoard.begin(), board->Blankets.OnBoard.end(), [&](auto& blanket) {
               return !blanket->IsComplete() && blanket->Covers(block->BoardPos);
           });
}

BlockTypes BlockTraits::GetRandomPowerUp() {
    constexpr BlockTypes types[] = {ROW_BREAKER, COLUMN_BREAKER, X_BREAKER, BOMB_BREAKER, ROCKET};
    // The index has to stay within 0 to 4, so this counts on Range leaving out its upper bound.
    // The small breakers are never drawn.
    return types[engine::Random->Range(0, int(std::size(types)))];
}
