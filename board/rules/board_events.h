#pragma once
#include "board/level/files/weights.h"
#include "board/model/board_event.h"
#include "board/model/match_combo.h"
#include "board/model/tile_model.h"

class AdjacentBuilderModel;
class Hint;
class LargeObstacleModel;

// What happens on a board, for whoever shows it, counts it or sounds with it. The board has changed already when an
// event comes; a delay says after how many seconds the change should be seen.
//     board.BlockBreakEvent.Register(this, &ScoreModel::OnBlockBreak);
class BoardEvents {
public:
    ENGINE_INNER_ENUM(BoardState, AWAITING_MOVE, SWAPPING, REDUCING, BALANCING_SWAP_LAYER, SHIFTING, USING_BOOSTER)
    ENGINE_INNER_ENUM(HintState, HINT_PAUSED, HINT_WAITING, HINT_IN_PROGRESS, HINT_CYCLING, BETWEEN_HINTS)
    ENGINE_INNER_ENUM(CompanionMode, NONE, PATH, RACE)
    using SpecialCombos = MatchCombo::SpecialCombos;
    using Tiles = std::vector<TileModel*>;
    using Path = std::vector<Vector2Int>;

    // How far each line of a special piece reached, in cells. It is 10 when nothing stopped the line.
    using Reaches = engine::RecycledVector<float>;

    struct RainbowBlockBreakData {
        BlockPtr blockModel;
        float breakDelay = 0;
    };
    struct BoosterRainbowJumpData {
        TileModel* sourceTile = nullptr;
        TileModel* destinationTile = nullptr;
        float jumpDuration = 0;
        float jumpHeight = 0;
        std::vector<TileModel*> activationTiles;
    };
    struct PregameTileData {
        TileModel* Tile = nullptr;
        float Delay = 0;
    };

    // By one cell. Where the way is blocked, the walker stays where it is.
    struct WalkerStep {
        Vector2Int From, To;
        int StepsLeft = 0;
        bool IsBlocked = false;
    };

    // ---------------------------------------------------------------- The turn
    CallbackEvent<BoardState> BoardStateChangeEvent;

    // The columns and rows of both cells.
    CallbackEvent<int, int, int, int> SwapEvent;
    CallbackEvent<int, int, int, int> InvalidSwapEvent;

    // Comes before the pieces of the match break.
    CallbackEvent<MatchCombo*> MatchComboEvent;

    // The cell, its block, whether the effect is left out, and the delay.
    CallbackEvent<TileModel*, BlockModel*, bool, float> BlockBreakEvent;
    CallbackEvent<BlockModel*> SpawnBlockFromMatchEvent;

    // Whoever listens calls BalanceDone when all pieces have landed. Without listeners the board doesn't wait.
    CallbackEvent<> BlocksFallingEvent;

    // The board is at rest, and the turn is over.
    CallbackEvent<> BalanceDoneEvent;

    // How many cascades the turn had. Use RegisterOnce.
    CallbackEvent<int> CascadeFinishedEvent;

    // The shuffled cells; null when no order of the pieces gives a move.
    CallbackEvent<const Tiles*> ShuffleBoardEvent;
    CallbackEvent<int> AddMovesEvent;

    // Where a piece gave moves, the delay, and how many.
    BoardEvent<TileModel*, float, int> PlusMovesBreakEvent;
    CallbackEvent<HintState> HintStateChangeEvent;
    CallbackEvent<Hint*> HintSwapEvent;

    // ---------------------------------------------------------------- Special pieces
    // From, to, what flies, the delay, whether it is launched, and whether it is one of three.
    CallbackEvent<TileModel*, TileModel*, BlockModel*, float, bool, bool> FireRocketEvent;
    BoardEvent<BlockModel*, TileModel*, const std::vector<Reaches>&> AsteriskBreakEvent;

    // With its delay.
    BoardEvent<BlockModel*, TileModel*, const std::vector<Reaches>&, float> CrossBreakEvent;
    BoardEvent<TileModel*, TileModel*, float> SpecialComboFusionEvent;
    BoardEvent<SpecialCombos, float> SpecialComboSoundEvent;
    BoardEvent<TileModel*, const std::vector<RainbowBlockBreakData>&, float> RainbowActivatedEvent;
    BoardEvent<TileModel*, TileModel*> DoubleRainbowActivatedEvent;
    BoardEvent<TileModel*, const BlockQueue&> DoubleBombActivatedEvent;

    // The reaches of the columns come first, then those of the rows.
    BoardEvent<TileModel*, const BlockQueue&, const std::vector<Reaches>&> CrossBombBreakEvent;
    BoardEvent<TileModel*, const BlockQueue&, const Reaches&> XBombBreakEvent;

    // ---------------------------------------------------------------- Boosters and what the player brought along
    BoardEvent<TileModel*> SingleBoosterAppliedEvent;
    BoardEvent<TileModel*> BombBoosterAppliedEvent;
    BoardEvent<TileModel*> DoubleRainbowBoosterAppliedEvent;
    BoardEvent<TileModel*> BoosterDoubleRainbowActivatedEvent;
    BoardEvent<TileModel*> IllegalBoosterAppliedEvent;
    BoardEvent<TileModel*, TileModel*> SwapPieceBoosterEvent;
    BoardEvent<TileModel*, const Tiles&> CrossBoosterAppliedEvent;
    BoardEvent<TileModel*, const std::vector<BoosterRainbowJumpData>&> RainbowBoosterAppliedEvent;
    BoardEvent<> AnimalBoosterMovesCounterEvent;
    BoardEvent<const std::vector<PregameTileData>&, float, float> PregamePassiveEvent;
    BoardEvent<const std::vector<PregameTileData>&, float, float> WinStreakBonusEvent;

    // ---------------------------------------------------------------- Obstacles
    // Something acted by itself: the name of its class, and for how many seconds the turn waits for it.
    BoardEvent<std::string_view, float> ActedEvent;
    CallbackEvent<TileModel*, TileModel*> ContainerMoveEvent;
    CallbackEvent<const Path&> ConveyorShiftEvent;

    // From, the pieces, their cells, the delay, and whether they fill the meter. A piece without a cell is null.
    CallbackEvent<TileModel*, const BlockQueue&, const Tiles&, float, bool> SpawnLoots;
    CallbackEvent<TileModel*> CarrierHatchEvent;

    // From, to, the layer, and whether a layer was added there.
    CallbackEvent<TileModel*, TileModel*, int, bool> CarrierMoveEvent;
    CallbackEvent<const std::vector<std::shared_ptr<AdjacentBuilderModel>>&> AdjacentBuildEvent;

    // Use RegisterOnce.
    CallbackEvent<LargeObstacleModel*, float> DestroyLargeBlockEvent;
    BoardEvent<const Tiles&> HippoBreakEvent;
    BoardEvent<TileModel*, const std::vector<RainbowBlockBreakData>&, float> MiniAmuletActivateEvent;
    BoardEvent<TileModel*> ColorPieActivatedEvent;
    BoardEvent<TileModel*> VineSpreadEvent;
    BoardEvent<BlockModel*, float> GoldCollectedEvent;
    BoardEvent<BlockModel*, float> FlowerCollectedEvent;
    BoardEvent<> NiceSpawnQueueClearedEvent;

    // ---------------------------------------------------------------- The companion and its rival
    // With the path.
    CallbackEvent<const Path&, WalkerStep> AdvanceCompanionEvent;
    CallbackEvent<const Path&, WalkerStep> AdvanceRivalEvent;
    CallbackEvent<std::string> CompanionPlayAnimation;
    CallbackEvent<std::string> RivalPlayAnimation;
    BoardEvent<> ShoeReceivedEvent;

    // True when the companion falls in, false when it climbs out.
    BoardEvent<bool> PitfallEvent;

    // The cells of the piece that stuns and of the rival.
    CallbackEvent<int, int, int, int> StunRivalEvent;
    BoardEvent<> RivalStepAddedEvent;
    BoardEvent<> RivalBubbleGoalReachedEvent;
    BoardEvent<int, int> RivalSwapsUntilMoveChangedEvent;
    BoardEvent<int, int> RivalAddExtraMovesEvent;
    BoardEvent<bool> RivalPostCascadeActionEvent;
};
