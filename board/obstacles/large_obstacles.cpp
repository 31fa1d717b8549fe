/*
 * Gives large obstacles their shapes, takes their hits and manages those on the board. One
 * obstacle is shared by several tiles and listed once in OnBoard, so AddLargeObstacleAt and
 * RemoveLargeObstacle have to keep tiles, list and animal counters in step. Animals and baskets
 * leave with their last hit. Amulets only mark themselves broken and join a queue, which
 * LargeAmuletActions empties one by one and MiniAmuletAction all at once, by colour.
 */
#include "board/obstacles/large_obstacles.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/hippo_mode.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/rainbows.h"
#include "engine/base/registry.h"

static const engine::Register<LargeObstacles> registeredLargeObstacles("LargeObstacles");

using engine::Register;
using enum BlockTypes;
static const Register<LargeSnakeModel> largeSnake("LargeSnakeModel");
static const Register<SmallSnakeModel> smallSnake("SmallSnakeModel");
static const Register<CrocModel> croc("CrocModel");
static const Register<CrocMirrorModel> crocMirror("CrocMirrorModel");
static const Register<HippoModel> hippo("HippoModel");
static const Register<LargeAmuletModel> amulet("LargeAmuletModel");
static const Register<FruitBasketModel> basket("FruitBasketModel");
static const Register<MiniAmuletModel> miniAmulet("MiniAmuletModel");

// The cells depend on the type, so InitLocations has to come after BeObstacle.
LargeObstacleModel::LargeObstacleModel(BlockTypes type, int breaks) {
    BeObstacle(type, TileModel::STATIONARY_LAYER);
    Breaks = breaks;
    _pointValue = GameConst::POINTVAL_HIPPO_GOAL;
    InitLocations();
}

LargeObstacleModel::~LargeObstacleModel() {
    // AddBubble registers a plain pointer to this object, and a swap after its end would call into
    // freed memory.
    if (auto* board = MyBoardModel()) board->SwapEvent.UnRegister(this, &LargeObstacleModel::onSwap);
}

void LargeObstacleModel::TakeOver(const LargeObstacleModel& from) {
    LayeredBlockModel::TakeOver(from);
    _direction = from._direction;
    // They match the facing copied above, so the two have to be taken over together.
    Locations = from.Locations;
}

void LargeObstacleModel::Describe(engine::Fields& fields) {
    LayeredBlockModel::Describe(fields);
    fields("Direction", _direction);
}

// The shapes are drawn for an animal that looks DOWN, with its tail above it. The others are that one, turned.
LargeObstacleModel::Cells LargeObstacleModel::GetLocationsForPos(BlockTypes type, Vector2Int anchor, Direction facing) {
    // The tail cell (0, 2) becomes (-2, 0) for RIGHT, (2, 0) for LEFT and (0, -2) for UP, so it
    // always lies opposite to where the animal looks.
    auto turned = [facing](Vector2Int cell) {
        switch (facing) {
        case Direction::RIGHT: return Vector2Int(-cell.y, cell.x);
        case Direction::LEFT: return Vector2Int(cell.y, -cell.x);
        case Direction::UP: return -cell;
        default: return cell;
        }
    };
    // The shape is turned around the anchor first and moved afterwards. A CROC at (5, 5) that
    // looks RIGHT gets (5, 6), (5, 5), (4, 5) and (3, 5).
    auto placed = [&](std::initializer_list<Vector2Int> shape) {
        Cells cells;
        for (auto cell : shape) cells.push_back(anchor + turned(cell));
        return cells;
    };
    switch (type) {
    case LSNAKE: return placed({{0, 0}, {0, 1}, {0, 2}, {0, 3}});
    case SSNAKE: return placed({{0, 0}, {0, 1}, {0, 2}});
    // For both crocodiles the first cell is the one beside the anchor, so the front of the list
    // isn't the anchor.
    case CROC: return placed({{1, 0}, {0, 0}, {0, 1}, {0, 2}});
    case CROCMIRROR: return placed({{-1, 0}, {0, 0}, {0, 1}, {0, 2}});
    // The order of the cells is kept, but the square itself moves with the facing: from (5, 5),
    // RIGHT covers (5, 5), (5, 6), (4, 5), (4, 6), and DOWN covers (5, 5), (5, 6), (6, 5), (6, 6).
    case HIPPO:
        // Column by column, whichever way it looks.
        if (facing == Direction::RIGHT || facing == Direction::LEFT) return placed({{0, 0}, {1, 0}, {0, 1}, {1, 1}});
        return placed({{0, 0}, {0, 1}, {1, 0}, {1, 1}});
    // These ignore the facing, and their anchor is the cell with the lowest x and y.
    case LARGE_AMULET:
    case FRUIT_BASKET: return {anchor, anchor + Vector2Int(0, 1), anchor + Vector2Int(1, 0), anchor + Vector2Int(1, 1)};
    default: return {};
    }
}

bool LargeObstacleModel::Break(float delay, bool) {
    // Removal takes it from the tiles and from OnBoard, which may hold the last references, and
    // Broken is read after that.
    auto self = Keep();
    auto* board = MyBoardModel();
    // A bubble takes the whole hit: Breaks stays the same, and the kind's bubble count goes down
    // so that SpawnBubbles can give out another.
    if (_hasBubble) {
        _hasBubble = false;
        _bubbleCounter = BUBBLE_COUNT;
        PopBubbleEvent.Invoke(delay);
        if (board && board->HippoModeMgr) board->HippoModeMgr->BubblePoppedForAnimal(ManagerType());
        return Broken;
    }
    // The last hit shows a second later.
    if (Breaks < 2) delay += 1;
    // The caller's wish to ignore the effect isn't passed on; animals always break with false. The
    // cells are freed only when the last layer has gone.
    if (LayeredBlockModel::Break(delay, false) && board) board->LargeObstacles.RemoveLargeObstacle(*this, delay);
    return Broken;
}

// The manager's counters aren't touched here. SpawnBubbles moves them after the call, whereas a
// pop reports itself from Break.
void LargeObstacleModel::AddBubble() {
    _hasBubble = true;
    if (auto* board = MyBoardModel()) board->SwapEvent.RegisterOnce(this, &LargeObstacleModel::onSwap);
    AddBubbleEvent.Invoke();
}
// Which cells were swapped doesn't matter. A pop sets the counter back to BUBBLE_COUNT, and swaps
// take it down from there.
void LargeObstacleModel::onSwap(int, int, int, int) { _bubbleCounter--; }

bool HippoModel::Break(float delay, bool ignoreEffect) {
    // Reported for each call, even if a bubble then takes the hit.
    IBoardReports::Get().HippoHit();
    return LargeObstacleModel::Break(delay, ignoreEffect);
}

namespace {
// Its last hit breaks an amulet, which stays where it is until its turn comes.
bool HitAmulet(LayeredBlockModel& amulet, BlockQueue LargeObstacles::*queue, float delay, bool ignoreEffect) {
    // Both kinds of amulet share this, and the member pointer names the queue they wait in. A
    // large amulet with 8 layers only sends BreakEvent for seven hits; the eighth also marks it
    // broken, queues it and reports it to the board. Later hits find Breaks at 0, so it is never
    // queued twice, and they still answer true.
    auto self = amulet.Keep();
    if (amulet.Breakable() && amulet.Breaks > 0) {
        if (--amulet.Breaks == 0 && !amulet.Broken) {
            amulet.Broken = true;
            if (auto* board = amulet.MyBoardModel()) {
                (board->LargeObstacles.*queue).push_back(self);
                board->BreakBlockEvent(amulet, ignoreEffect, delay);
            }
        }
        amulet.Events.Invoke(&PieceEvents::BreakEvent, delay);
    }
    return amulet.Breaks == 0;
}

// Whether a source hits such an obstacle for the first time.
bool IsNewSource(std::vector<engine::Ref<BlockModel>>& sources, BlockModel* source) {
    // Sources are told apart by object, not by type: two bombs count as two, one bomb that comes
    // back as one.
    engine::Ref<BlockModel> handle = source;
    if (std::find(sources.begin(), sources.end(), handle) != sources.end()) return false;
    // One of a large obstacle's hits has few others after it.
    if (sources.empty()) sources.reserve(16);
    sources.push_back(handle);
    return true;
}
}

LargeAmuletModel::LargeAmuletModel() : LargeObstacleModel(LARGE_AMULET, 8) {
    // The base constructor has set the points of a hippo, so they are replaced here.
    _pointValue = GameConst::POINTVAL_LARGE_AMULET;
    _direction = Direction::DOWN;
}

bool LargeAmuletModel::Break(float delay, bool ignoreEffect) {
    return HitAmulet(*this, &LargeObstacles::BreakAllPieceQueue, delay, ignoreEffect);
}

// If one blast arrives from two of its four cells, it takes a single layer, say from 8 to 7. A hit
// without a source always counts, since there is nothing to compare.
void LargeAmuletModel::BreakLargeAmuletFromSource(float delay, BlockModel* hitSource) {
    if (!hitSource || IsNewSource(_hitSources, hitSource)) Break(delay, false);
}

void LargeAmuletModel::ExplodeEvent() {
    auto self = Keep();
    auto* board = MyBoardModel();
    // The tile is fetched before the removal because the blast still needs it as its centre.
    if (auto* tile = board ? MyTileModel() : nullptr) {
        auto& config = BoardConfig::instance();
        // Its four cells are freed before the blast starts, so the amulet isn't among what
        // BreakAll finds.
        board->LargeObstacles.RemoveLargeObstacle(*this, 0);
        board->Rainbows.BreakAll(*tile, config.LargeAmuletExplodeEffectDelay + config.LargeAmuletExplodeBreakDelay,
                                 config.DoubleRainbowCascadeMultiplier, this);
    }
    ExplodedEvent.Invoke();
}

FruitBasketModel::FruitBasketModel() : LargeObstacleModel(FRUIT_BASKET, 8) {
    _pointValue = 2000;
    _direction = Direction::DOWN;
}

// This replaces the base version entirely, so neither the bubble nor the extra second of the last
// hit applies. It joins no queue and leaves the board within the last hit.
bool FruitBasketModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    if (Breakable() && Breaks > 0) {
        auto* board = MyBoardModel();
        if (--Breaks == 0) {
            Broken = true;
            IgnoreBreakEffect = ignoreEffect;
            if (auto* tile = MyTileModel()) tile->RemoveBlockFromLayer(TileLayer);
            if (board) board->LargeObstacles.RemoveLargeObstacle(*this, delay);
        }
        // The board hears of each layer that goes, while an amulet reports only its last one.
        if (board) board->BreakBlockEvent(*this, ignoreEffect, delay);
        Events.Invoke(&PieceEvents::BreakEvent, delay);
    }
    return Breaks == 0;
}

void FruitBasketModel::BreakFruitBasketModelFromSource(float delay, BlockModel* hitSource) {
    auto self = Keep();
    // A source counts once, except rockets, which count each time they arrive. IsNewSource stands
    // before the type check so that it records rockets as well.
    if (hitSource && !IsNewSource(_hitSources, hitSource) && hitSource->Type() != ROCKET) return;
    Break(delay, false);
    // Line breakers and bombs take a second layer a moment later: a bomb brings 8 down to 6, and
    // the same bomb again changes nothing. If the first hit was the last one, Breaks is 0 and the
    // second does nothing.
    if (hitSource &&
        (hitSource->Type() == ROW_BREAKER || hitSource->Type() == COLUMN_BREAKER || hitSource->Type() == BOMB_BREAKER))
        Break(delay + 0.1f, false);
}

// The default constructor runs first, and the type, layer and hits given here are set on top of
// it.
MiniAmuletModel::MiniAmuletModel(int breaks) : MiniAmuletModel() {
    BeObstacle(MINI_AMULET, TileModel::STATIONARY_LAYER);
    Breaks = breaks;
}

std::string MiniAmuletModel::ShortName() const { return TypeStrFromTypeColor(MINI_AMULET, Color); }

bool MiniAmuletModel::Break(float delay, bool ignoreEffect) {
    // A queue of its own lets MiniAmuletAction gather several by colour, instead of one explosion
    // per turn.
    return HitAmulet(*this, &LargeObstacles::MiniAmuletQueue, delay, ignoreEffect);
}

// ---------------------------------------------------------------------- The large obstacles of a board

void LargeObstacles::AddLargeObstacleAt(int x, int y, std::shared_ptr<LargeObstacleModel> obstacle, bool isHippo) {
    if (!obstacle) return;
    constexpr int onGround[] = {TileModel::CONVEYOR_LAYER, TileModel::WAFFLE_LAYER, TileModel::GRASS_LAYER};
    // It may reach under ice on other cells, and is only ever collected.
    constexpr int underIce[] = {TileModel::POPSICLE_LAYER};
    std::span<const int> kept = onGround;
    if (isHippo) kept = underIce;
    // Holds the removed blocks until the obstacle stands in their place. Only then does the board
    // forget them, so whatever Forget sets off finds the new state.
    BlockQueue cleared;
    for (auto cell : obstacle->Locations) {
        auto* tile = Board.GetTile(cell);
        if (!tile) {
            Log::Error(this, "Detecting illegal placement of a large square block: {0} at X:{1}, Y: {2}",
                       obstacle->ToString(), x, y);
            continue;
        }
        // A large amulet takes just one block from each cell and leaves the other layers. The rest
        // strip the cell down to the kept layers. That single block can be null, which is why the
        // last loop checks.
        auto gone = obstacle->Type() == LARGE_AMULET ? BlockQueue{tile->RemoveBlock()} : tile->RemoveAllBlocks(kept);
        cleared.insert(cleared.end(), gone.begin(), gone.end());
        // All the cells share this one object, so a hit on any of them reaches the same Breaks.
        tile->SetBlockOnLayer(obstacle, TileModel::STATIONARY_LAYER);
    }
    obstacle->BoardPos = {x, y};
    obstacle->SetMyBoardModel(Board);
    // The pointer is moved away here, so obstacle must not be used below.
    OnBoard.push_back(std::move(obstacle));
    for (auto& block : cleared)
        if (block) Board.Forget(*block);
}

// Takes a block that leaves the board early out of its queue, so that it doesn't go off later. A
// pie's ExplodedEvent is sent without the explosion, because listeners still wait for it.
void LargeObstacles::Remove(const BlockModel& gone) {
    for (auto* queue : {&BreakAllPieceQueue, &MiniAmuletQueue}) {
        auto found = std::ranges::find(*queue, &gone, &BlockPtr::get);
        if (found == queue->end()) continue;
        // This copy keeps the block alive after the erase, for the calls below.
        auto block = *found;
        queue->erase(found);
        // It would still be seen, since its picture waits for the same moment.
        if (auto* amulet = dynamic_cast<MiniAmuletModel*>(block.get())) amulet->Destroy();
        if (auto* pie = dynamic_cast<ColoredPieModel*>(block.get())) pie->ExplodedEvent.Invoke();
    }
}

// It changes OnBoard, so a loop over that list must not break obstacles directly.
void LargeObstacles::RemoveLargeObstacle(LargeObstacleModel& obstacle, float delay) {
    auto keep = obstacle.Keep();
    for (auto cell : obstacle.Locations)
        if (auto* tile = Board.GetTile(cell)) tile->RemoveBlockFromLayer(obstacle.TileLayer);
    // Both the total and the kind's counter go down, mirroring AnimalStep. Amulets and baskets
    // were never counted there.
    if (Board.HippoModeMgr && BlockModel::IsAnimalType(obstacle.Type())) {
        Board.HippoModeMgr->OnBoard--;
        Board.HippoModeMgr->DecrementOnBoardForType(obstacle.ManagerType());
        IBoardReports::Get().HippoDespawned(obstacle.BoardPos);
    }
    // The entry is found by its anchor, not by its pointer, so BoardPos has to be unchanged since
    // it was added. If there is none, the event below is still sent.
    auto same =
        std::find_if(OnBoard.begin(), OnBoard.end(), [&](auto& other) { return other->BoardPos == obstacle.BoardPos; });
    if (same != OnBoard.end()) OnBoard.erase(same);
    Board.DestroyLargeBlockEvent.Invoke(&obstacle, delay);
}

void LargeObstacles::ResetLayeredRemoval() {
    for (auto& obstacle : OnBoard) obstacle->LayerRemoved = false;
}

// One obstacle goes off per call, the oldest first. The answer is true as long as there was one,
// so the caller can come back for the next.
bool LargeObstacles::LargeAmuletActions() {
    if (BreakAllPieceQueue.empty()) return false;
    auto block = BreakAllPieceQueue.front();
    // It leaves the queue before it explodes: its blast may add others to the queue or have blocks
    // removed from it.
    BreakAllPieceQueue.erase(BreakAllPieceQueue.begin());
    if (auto* amulet = dynamic_cast<LargeAmuletModel*>(block.get())) amulet->ExplodeEvent();
    if (auto* pie = dynamic_cast<ColoredPieModel*>(block.get())) pie->ExplodeEvent();
    return true;
}

bool LargeObstacles::MiniAmuletAction() {
    // The queue is emptied up front, so amulets that break during these bursts wait for the next
    // call.
    auto waiting = std::exchange(MiniAmuletQueue, {});
    if (waiting.empty()) return false;
    // Those of one colour burst together.
    while (!waiting.empty()) {
        std::vector<std::shared_ptr<MiniAmuletModel>> group;
        auto color = BlockColors::NONE;
        // Going backwards, an erase doesn't shift the entries still to be visited. From red, blue,
        // red the first round takes both reds, starting with the last, and the second takes the
        // blue. The last entry always goes, so the outer loop ends.
        for (std::size_t i = waiting.size(); i-- > 0;) {
            if (color != BlockColors::NONE && waiting[i]->Color != color) continue;
            color = waiting[i]->Color;
            if (auto amulet = std::dynamic_pointer_cast<MiniAmuletModel>(waiting[i])) group.push_back(amulet);
            waiting.erase(waiting.begin() + std::ptrdiff_t(i));
        }
        // This piece is never put on the board here. It just tells the burst which colour to look
        // for.
        auto target = std::make_shared<BlockModel>(color, MATCH);
        Board.Rainbows.BreakMiniAmuletsByColor(group, target.get(), 0);
    }
    return true;
}
