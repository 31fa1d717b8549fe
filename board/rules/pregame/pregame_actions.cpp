/*
 * Carries out the items, with a strategy class for each kind of effect, which
 * PregameActionFactory::Create picks by item type. ChooseTile has to run before Execute, as _tile
 * carries the cell from one to the other. Placing a piece changes the model in ChooseTile and
 * leaves Execute to tell the view; the other strategies change the game in Execute. Some effects
 * wait for the delay, some ignore it, and some hand it on to the block they act on.
 */
#include "board/rules/pregame/pregame_actions.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_game.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/vines.h"
#include "board/rules/areas/random_tiles.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/pregame/pregame.h"

using enum PregameItemType;

namespace {
constexpr int Tries = 1000;

// Needs SetTile before ChooseTile; without a cell neither step does anything. The piece enters the
// model at once, so actions that choose a cell later already meet it there.
class PregamePlacementAction : public IPregameStrategy {
public:
    explicit PregamePlacementAction(PregameItemType type) : _itemType(type) {}
    TileModel* ChooseTile(BoardModel& board) override {
        if (_tile) board.Pregame.SetPregamePieceOnTile(_itemType, *_tile);
        return nullptr;
    }
    // Its view shows the piece after the delay.
    void Execute(BoardModel& board, float delay) override {
        // The step holds the tile and not the action, which may be gone by then:
        // CreatePregameActions drops its actions when it returns.
        if (_tile)
            BoardUtil::After(board, delay, [tile = engine::Ref<TileModel>(_tile)] {
                tile->Events.Invoke(&TileEvents::SwappableBlockChanged);
            });
    }

private:
    PregameItemType _itemType;
};

// None outside a race, so extra moves have no cell there and CreatePregameActions sorts them last.
TileModel* RivalTile(const BoardModel& board) {
    return board.Walkers.MyCompanionMode == BoardModel::CompanionMode::RACE
               ? board.GetActiveTile(board.Walkers.GetRivalLocation())
               : nullptr;
}

class PregameMovesAction : public IPregameStrategy {
public:
    explicit PregameMovesAction(int moves) : _moves(moves) {}
    TileModel* ChooseTile(BoardModel& board) override {
        _tile = RivalTile(board);
        return _tile;
    }
    void Execute(BoardModel& board, float delay) override {
        // In a race the moves item does nothing, and PregameFreezeHareAction takes its part. A
        // count of 0, as PostGameMoves gets, does nothing either.
        if (board.Walkers.MyCompanionMode == BoardModel::CompanionMode::RACE || _moves < 1) return;
        // Holding the board by reference works because After checks its own Ref to the board
        // before it runs the step.
        BoardUtil::After(board, delay, [&board] { board.AnimalBoosterMovesCounterEvent.Invoke(); });
        // The moves follow half a second after the counter event: with a delay of 1 they come at
        // 1.5. The count is copied, as the action may be gone.
        BoardUtil::After(board, delay + 0.5f, [moves = _moves] { IBoardGame::Get().AddMoreMoves(moves); });
    }

private:
    int _moves;
};

// The counterpart of PregameMovesAction for a race. It ignores the delay and grants at once,
// provided that ChooseTile found the rival on an active tile.
class PregameFreezeHareAction : public IPregameStrategy {
public:
    explicit PregameFreezeHareAction(int moves) : _moves(moves) {}
    TileModel* ChooseTile(BoardModel& board) override {
        _tile = RivalTile(board);
        return _tile;
    }
    void Execute(BoardModel& board, float) override {
        if (board.Walkers.MyCompanionMode == BoardModel::CompanionMode::RACE && _tile && _moves >= 1)
            IBoardGame::Get().GrantMovesItem(_moves);
    }

private:
    int _moves;
};

// Clears one obstacle of a kind: `find` answers it on its cell, or none.
class PregameClearAction : public IPregameStrategy {
public:
    using Find = BlockModel* (*)(const TileModel&);
    // With `wholly` a layered obstacle takes as many hits as it has Breaks, otherwise one.
    PregameClearAction(Find find, bool wholly) : _find(find), _wholly(wholly) {}
    TileModel* ChooseTile(BoardModel& board) override {
        // Replaces a cell that SetTile gave, since that one need not hold the obstacle.
        _tile = board.RandomTiles.GetRandomTile([this](TileModel& tile) { return _find(tile) != nullptr; }, Tries);
        return _tile;
    }
    void Execute(BoardModel&, float delay) override {
        // Asked again, because an action that ran in between may have removed the obstacle.
        auto* found = _tile ? _find(*_tile) : nullptr;
        if (!found) return;
        // Holds the block through the loop, in case a hit takes it off its tile.
        BlockPtr block = found->Keep();
        // Read before the first hit, so a change to Breaks can't shorten the loop. A layered block
        // with 3 Breaks gets three hits with the same delay. IsLayered also guards the cast.
        int hits = _wholly && block->IsLayered() ? static_cast<LayeredBlockModel&>(*block).Breaks : 1;
        for (int i = 0; i < hits; i++) block->Break(delay, false);
    }

private:
    // A plain function pointer, so the lambdas passed in can't capture anything.
    Find _find;
    bool _wholly;
};

class PregameClearEggAction : public IPregameStrategy {
public:
    TileModel* ChooseTile(BoardModel& board) override {
        _tile = board.RandomTiles.GetRandomTile([](TileModel& tile) { return tile.HasGold(); }, Tries);
        return _tile;
    }
    void Execute(BoardModel& board, float delay) override {
        auto egg = _tile ? _tile->MyGold() : nullptr;
        if (!egg) return;
        // The gold comes off the tile last, so the calls before that run while it is still in
        // place.
        board.Collectibles.CollectEgg(*_tile, delay);
        egg->Collect(delay);
        IBoardReports::Get().GoldCollected(_tile->BoardPos);
        _tile->SetGold(nullptr);
    }
};

class DiagonalClearance : public IPregameStrategy {
public:
    TileModel* ChooseTile(BoardModel& board) override {
        _tile = board.RandomTiles.GetRandomTile([](TileModel&) { return true; }, Tries);
        return _tile;
    }
    void Execute(BoardModel& board, float) override {
        // The cells hit don't depend on which cell was chosen, but without one nothing happens.
        // For i = 2 they are (2, 2), (2, 3) and (3, 2). The steps form a band along the diagonal,
        // hit no cell twice, and use a delay of 0.
        for (int i = 0; _tile && i <= 8; i++)
            if (board.GetTile(i, i))
                for (auto cell : {Vector2Int(i, i), Vector2Int(i, i + 1), Vector2Int(i + 1, i)})
                    board.BreakBlock(cell.x, cell.y, 0, {.fromMatch = true});
    }
};

class CoinFromCroc : public IPregameStrategy {
public:
    // A cell from outside is ignored, so _tile stays none until ChooseTile finds a piece that can
    // be replaced.
    void SetTile(TileModel*) override {}
    TileModel* ChooseTile(BoardModel& board) override {
        _tile = board.RandomTiles.GetRandomTile(
            [](TileModel& tile) { return tile.Active && tile.SwappableBlock() && tile.CanBeReplaced; }, Tries);
        return _tile;
    }
    void Execute(BoardModel& board, float delay) override {
        // Without a view of the level no coin is given.
        bool isShown = board.Level && board.Level->View;
        auto* piece = _tile && isShown ? _tile->SwappableBlock() : nullptr;
        if (!piece) return;
        // The coin is set at once; the delay goes along with the event.
        piece->Set(BlockModel::BlockModifier::COIN);
        piece->Events.Invoke(&PieceEvents::RoarburstPassiveMeterEvent, delay);
    }
};

std::shared_ptr<IPregameStrategy> Clear(PregameClearAction::Find find, bool wholly = false) {
    return std::make_shared<PregameClearAction>(find, wholly);
}
}

// Has to agree with the cases of toBlockType in pregame.cpp: a type listed here but not there
// would get an action that places nothing.
bool PregameActionFactory::IsPlaceItem(PregameItemType type) {
    return type == PregameBomb || type == PregameRainbow || type == PregameCross || type == PregameLine ||
           type == PregameTortoiseToken || type == PregameButterfly;
}

// The number of moves matters for PregameMoves and PregameFreezeHare alone.
std::shared_ptr<IPregameStrategy> PregameActionFactory::Create(PregameItemType type, int moves) {
    if (IsPlaceItem(type)) return std::make_shared<PregamePlacementAction>(type);
    switch (type) {
    case PregameMoves: return std::make_shared<PregameMovesAction>(moves);
    case PostGameMoves: return std::make_shared<PregameMovesAction>(0);
    case PregameFreezeHare: return std::make_shared<PregameFreezeHareAction>(moves);
    case PregameClearEgg: return std::make_shared<PregameClearEggAction>();
    case PregameClearDiagonalSpecial: return std::make_shared<DiagonalClearance>();
    case PregameCrocTier1: return std::make_shared<CoinFromCroc>();
    case PregameClearCage: return Clear([](const TileModel& tile) { return tile.GetCage(); });
    // The return type is written out because a lambda converts to Find only if it answers exactly
    // BlockModel*, not a pointer to a derived type.
    case PregameClearClay: return Clear([](const TileModel& tile) -> BlockModel* { return tile.GetRockBlock(); });
    case PregameClearCoconut: return Clear([](const TileModel& tile) -> BlockModel* { return tile.GetFlanBlock(); });
    case PregameClearStone: return Clear([](const TileModel& tile) -> BlockModel* { return tile.GetMetalRock(); });
    case PregameClearVine: return Clear([](const TileModel& tile) -> BlockModel* { return tile.GetVine(); });
    case PregameClearWaffle: return Clear([](const TileModel& tile) -> BlockModel* { return tile.WaffleBlock(); });
    case PregameClearCoverCannon:
        return Clear([](const TileModel& tile) -> BlockModel* { return tile.GetCoverCannon(); }, true);
    case PregameClearMysteryPiece:
        return Clear([](const TileModel& tile) -> BlockModel* { return tile.GetBlockHider(); }, true);
    case PregameClearStormCloud:
        return Clear(
            [](const TileModel& tile) {
                // A broken builder isn't found, neither when the cell is chosen nor when Execute
                // asks again.
                auto* block = tile.BuilderBlock();
                return block && block->Type() == BlockTypes::OBSTACLE_BUILDER && !block->Broken ? block : nullptr;
            },
            true);
    // An animal gets one hit, however many Breaks it has left. One with none left isn't chosen.
    case PregameClearFrog:
        return Clear([](const TileModel& tile) -> BlockModel* {
            auto* block = tile.GetStationaryBlock();
            return block && BlockModel::IsAnimalType(block->Type()) && block->Breaks > 0 ? block : nullptr;
        });
    // Answers none without the warning below. CreatePregameActions skips such an item.
    case PregameLowLuckyChest: return nullptr;
    default:
        Log::Warning("PregameActionFactory", "Unsupported PregameItemType: " + std::string(engine::NameOf(type)));
        return nullptr;
    }
}
