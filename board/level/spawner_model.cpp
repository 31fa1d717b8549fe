/*
 * Decides which piece falls next and in which colour. SpawnBlock asks one source after another,
 * from favours and the forced queue through goals to the weighted table, and takes a plain piece
 * by colour ratio if none of them delivers. Colours are drawn by weight from ColorRatios, which
 * the Update methods exchange as moves are made or objectives progress, depending on
 * DynamicBalanceMode. The spawner also remembers its latest colours to break up long runs, so the
 * order of calls affects what comes.
 */
#include "board/level/spawner_model.h"
#include "board/level/goal_tracker_model.h"
#include "board/level/level_definition.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/dropdown_manager.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/board_model.h"
#include "core/constants/sprite_names.h"
#include "core/util/random.h"
#include "core/util/text.h"
#include <cmath>

static const engine::Register<SpawnerModel> registered("SpawnerModel");

using engine::Random;

namespace {
// The last number that was drawn for a colour, by any spawner.
constinit engine::Global<int> lastDraw;

// In hundredths. What is too small or too large counts as the nearest that can be drawn.
int NearestWeight(float hundredths) {
    // A weight of -2 makes -200 hundredths and counts as 1, one of 60 makes 6000 and counts as
    // 5000.
    bool isNegative = hundredths < 0;
    Log::Warning("SpawnerModel",
                 isNegative ? "ColorRatio was negative, setting to 1" : "ColorRatio exceeded expected maximum of 50");
    return isNegative ? 1 : 5000;
}
// The result is never negative, which DrawColor relies on to have its ends in rising order.
inline int WeightOf(float weight) {
    float hundredths = weight * 100;
    if (hundredths <= -1 || hundredths > 5000) [[unlikely]]
        return NearestWeight(hundredths);
    // Rounded up.
    int whole = int(hundredths);
    // A weight of 0.125 makes 12.5 hundredths and becomes 13, so a tiny share above zero can still
    // be drawn. Zero stays zero.
    return whole + (float(whole) < hundredths);
}
}

SpawnerModel::SpawnerModel()
    : Name("default"), ColorRatios(LevelDefinition::DefaultColorRatios()), ForcedQueue(std::make_shared<BlockQueue>()),
      SpawnTable(std::make_shared<BlockTable>()),
      GoalTrackers(std::make_shared<std::vector<std::shared_ptr<GoalTrackerModel>>>()) {}

// The tables themselves are new, their entries are the same: a live event that exchanges colours reaches them all.
SpawnerModel::SpawnerModel(const SpawnerModel& spawner)
    : Owner(spawner), Name(spawner.Name),
      DColorRatioMap(spawner.DColorRatioMap ? std::make_shared<ColorRatioTable>(*spawner.DColorRatioMap) : nullptr),
      ForcedQueue(spawner.ForcedQueue ? std::make_shared<BlockQueue>(*spawner.ForcedQueue) : nullptr),
      SpawnTable(spawner.SpawnTable ? std::make_shared<BlockTable>(*spawner.SpawnTable) : nullptr),
      DynamicSpawnTable(spawner.DynamicSpawnTable), RestrictedEntries(spawner.RestrictedEntries),
      DropBlocksBoardLimit(spawner.DropBlocksBoardLimit), DropBlocksColumnLimit(spawner.DropBlocksColumnLimit),
      ShoeMgr(spawner.ShoeMgr ? std::make_shared<DropdownManager>(*spawner.ShoeMgr) : nullptr),
      WildboxMgr(spawner.WildboxMgr ? std::make_shared<DropdownManager>(*spawner.WildboxMgr) : nullptr),
      GoalTrackers(std::make_shared<std::vector<std::shared_ptr<GoalTrackerModel>>>()),
      _originalSpawnTableCopy(spawner.SpawnTable ? std::make_shared<BlockTable>(*spawner.SpawnTable) : nullptr) {
    // The ratio in use isn't taken over from the source: the copy starts again from its own map,
    // which has to be set by now. Its list of goal trackers starts out empty too.
    InitColorRatio();
}

SpawnerModel::SpawnerModel(std::shared_ptr<ColorRatioTable> colorRatioMap, std::shared_ptr<BlockTable> spawnTable,
                           std::shared_ptr<BlockQueue> forcedQueue, BlockQueue restricted,
                           engine::OrderedMap<std::shared_ptr<BlockTable>> dynamicSpawnTable, int dropBlocksColumnLimit,
                           int dropBlocksBoardLimit)
    : Name("Custom"), DColorRatioMap(std::move(colorRatioMap)),
      ForcedQueue(forcedQueue ? std::move(forcedQueue) : std::make_shared<BlockQueue>()),
      SpawnTable(spawnTable ? std::move(spawnTable) : std::make_shared<BlockTable>()),
      DynamicSpawnTable(std::move(dynamicSpawnTable)), RestrictedEntries(std::move(restricted)),
      DropBlocksBoardLimit(dropBlocksBoardLimit), DropBlocksColumnLimit(dropBlocksColumnLimit),
      GoalTrackers(std::make_shared<std::vector<std::shared_ptr<GoalTrackerModel>>>()) {
    InitColorRatio();
}

// ---------------------------------------------------------------------- One piece

BlockPtr SpawnerModel::SpawnBlock(int dropBlocksOnBoard, int dropBlocksOnColumn) {
    // CanSpawnDrop reads these two numbers, so they have to be set before any source is asked.
    currentDropBlocksOnBoard = dropBlocksOnBoard;
    currentDropBlocksOnColumn = dropBlocksOnColumn;
    // The order is the priority. A source that has nothing to give returns null and leaves the
    // choice to the next one. The last always makes a piece, so the block isn't null from there
    // on.
    BlockPtr block = GetBlockFromPassiveSpawns();
    if (!block) block = GetBlockFromNiceSpawns();
    if (!block) block = GetBlockFromForcedQueue();
    if (!block) block = SpawnGoal();
    if (!block) block = GetBlockFromSpawnEntries();
    if (!block) block = GetBlockFromColorRatio();

    if (block->Type() == BlockTypes::MYSTERY_BOX)
        if (auto* timed = dynamic_cast<TimedBlockModel*>(block.get())) TimedBlockSpawnedEvent.Invoke(timed);
    DropdownManager* manager = nullptr;
    if (block->Type() == BlockTypes::SHOE) manager = ShoeMgr.get();
    if (block->Type() == BlockTypes::WILDBOX) manager = WildboxMgr.get();
    // Counted here, whichever source the piece came from. As long as OnBoard isn't zero, SpawnGoal
    // forces no further one.
    if (manager) {
        manager->OnBoard++;
        manager->NotSpawned--;
        manager->MovesSinceLastCollect = 0;
    }
    if (MyBoardModel && MyBoardModel->Objectives.ActiveWeightBalance)
        MyBoardModel->Objectives.ActiveWeightBalance->UpdateProgress(block->MyKind(), false);
    // The game is asked last, and so only for a plain piece without a meter, which can take the
    // modifier.
    if (block->Type() == BlockTypes::MATCH && !block->Has(BlockModel::BlockModifier::METER) &&
        IBoardGame::Get().TakeBahBahPiece())
        block->Set(BlockModel::BlockModifier::BAHBAH);
    // Stands at the end so that the colour it remembers is the one the piece leaves with.
    handleFrequentColorSpawns(*block);
    return block;
}

namespace {
// A favour: a special piece of the first type in the queue.
BlockPtr TakeFavour(std::vector<BlockTypes>& queue, const ColorRatio& colors, BoardModel* board) {
    // Callers make sure that the queue isn't empty. If there is no model for the type, the entry
    // stays in front for a later try.
    auto block = GameResourceManager::instance()->GetBlockModel(queue.front());
    if (!block) return nullptr;
    block->ChangeColor(SpawnerModel::GetColorFromRatio(colors));
    block->IsNiceSpawn = true;
    queue.erase(queue.begin());
    if (board && queue.empty()) board->NiceSpawnQueueClearedEvent.Invoke();
    return block;
}
}

BlockPtr SpawnerModel::GetBlockFromPassiveSpawns() {
    // The chance is drawn last, so an empty queue uses up no random number.
    if (_passiveSpawns.empty() || !GameResourceManager::instance() || Random->Share() > _passiveSpawnChance)
        return nullptr;
    return TakeFavour(_passiveSpawns, *ColorRatios, MyBoardModel.Get());
}
// One request in ten is granted.
BlockPtr SpawnerModel::GetBlockFromNiceSpawns() {
    // TakeFavour erases from the very list that the game hands out, not from one of this spawner.
    auto* favours = IBoardGame::Get().NiceBlocksSpawns();
    if (!favours || favours->empty() || !GameResourceManager::instance() || Random->Range(0, 10) != 0) return nullptr;
    return TakeFavour(*favours, *ColorRatios, MyBoardModel.Get());
}
bool SpawnerModel::ShowPassiveSpawnEffect() const {
    auto* favours = IBoardGame::Get().NiceBlocksSpawns();
    return !_passiveSpawns.empty() || (favours && !favours->empty());
}

BlockPtr SpawnerModel::GetBlockFromForcedQueue() {
    if (!ForcedQueue || ForcedQueue->empty()) return nullptr;
    bool drops = CanSpawnDrop();
    // Takes the first entry that may fall now. If the queue holds a drop and then a plain piece
    // while the column is full of drops, the plain piece goes first and the drop keeps its place
    // until there is room.
    auto entry = std::find_if(ForcedQueue->begin(), ForcedQueue->end(),
                              [&](auto& block) { return block && (drops || block->Type() != BlockTypes::DROP); });
    if (entry == ForcedQueue->end()) return nullptr;
    // The copy and the question about the board both need the entry, so they come before it is
    // erased.
    auto block = (*entry)->Copy();
    // What comes along from the area before stays what it is, special pieces without a colour too.
    bool wasOnBoard = (*entry)->MyBoardModel();
    ForcedQueue->erase(entry);
    if (!BlockModel::CanHaveColor(block->Type()))
        block->ChangeColor(BlockColors::NONE);
    else if (block->Color == BlockColors::NONE && !wasOnBoard)
        block->ChangeColor(GetColorFromRatio(*ColorRatios));
    return block;
}

const GoalTrackerModel* SpawnerModel::DropGoal() const {
    const GoalTrackerModel* goal = nullptr;
    if (!GoalTrackers) return goal;
    // If several trackers want drops, the last one counts.
    for (auto& tracker : *GoalTrackers)
        if (tracker->GoalType() == BlockTypes::DROP) goal = tracker.get();
    return goal;
}

bool SpawnerModel::CanSpawnDrop() const {
    auto* goal = DropGoal();
    // All limits are exclusive. With a board limit of 3, 2 drops on the board and 2 still to
    // collect, none comes, because 2 < 2 fails: those on the board are enough. Without a goal for
    // drops there are none at all.
    return goal && currentDropBlocksOnColumn < DropBlocksColumnLimit &&
           currentDropBlocksOnBoard < DropBlocksBoardLimit && currentDropBlocksOnBoard < goal->GoalsRemaining();
}

BlockPtr SpawnerModel::SpawnGoal() {
    auto due = [&](auto& manager) {
        // The manager's own numbers are tested first, because the recount below goes over the
        // goals of the whole board.
        if (!manager || !manager->ShouldSpawnDropdown() || manager->OnBoard != 0) return false;
        // Many have fallen or broken since the last count.
        if (MyBoardModel) MyBoardModel->Goals.CountGoals();
        int onBoard = 0;
        // Goal pieces of any tracker hold the forced one back, not just those of this manager's
        // type.
        for (auto& tracker : *GoalTrackers) onBoard += tracker->OnBoard;
        return onBoard == 0;
    };
    if (due(ShoeMgr)) {
        std::vector<BlockModel*> goals;
        // Prefers a goal piece from the spawn table, and its Value plays no part in the choice.
        // Only if the table has none does a shoe come.
        if (SpawnTable)
            for (auto& entry : *SpawnTable)
                if (entry.Block && BlockModel::IsGoalBlock(*entry.Block, GoalTrackers.get()))
                    goals.push_back(entry.Block.get());
        // Forced, since the manager has already been asked. A restricted shoe still gives null,
        // and then the spawn table gets its turn.
        if (goals.empty()) return GetShoeBlock(true);
        auto block = CGUtil::PickRandom(goals)->Copy();
        if (BlockModel::IsAnyColoredType(block.get())) block->ChangeColor(GetColorFromRatio(*ColorRatios));
        return block;
    }
    if (due(WildboxMgr)) {
        auto block = GetWildbox(true);
        if (!block) return nullptr;
        // Red remains only if no tracker asks for wildboxes. If several do, the last one sets the
        // colour.
        auto color = BlockColors::RED;
        // Where any colour counts it keeps its own: without one it would match nothing.
        for (auto& tracker : *GoalTrackers)
            if (auto& goal = tracker->MyGoal; goal.BlockType == BlockTypes::WILDBOX)
                color = goal.Color == BlockColors::NONE ? block->Color : goal.Color;
        block->ChangeColor(color);
        return block;
    }
    return nullptr;
}

namespace {
BlockPtr DropdownOf(const DropdownManager* manager, const char* name, bool force, const ColorRatio& colors) {
    // Force overrides the manager's refusal but doesn't replace the manager: without one there is
    // no piece.
    if (!manager || (!force && !manager->ShouldSpawnDropdown())) return nullptr;
    auto block = NewBlock(name);
    if (block) block->ChangeColor(SpawnerModel::GetColorFromRatio(colors));
    return block;
}
}
// The restriction is tested after the colour is drawn, so where only some colours are restricted,
// one try may fail and the next succeed.
BlockPtr SpawnerModel::GetShoeBlock(bool force) const {
    auto block = DropdownOf(ShoeMgr.get(), SpriteNames::ANY_SHOE, force, *ColorRatios);
    return block && !isRestricted(*block) ? block : nullptr;
}
BlockPtr SpawnerModel::GetWildbox(bool force) const {
    auto block = DropdownOf(WildboxMgr.get(), SpriteNames::ANY_WILDBOX, force, *ColorRatios);
    return block && !isRestricted(*block) ? block : nullptr;
}

BlockPtr SpawnerModel::GetBlockFromSpawnEntries() {
    if (!SpawnTable || SpawnTable->empty()) return nullptr;
    float sum = 0, running = 0;
    for (auto& entry : *SpawnTable) sum += entry.Value;
    // The draw falls somewhere on the sum of all values, and the entry whose stretch contains it
    // wins. With values 1, 3 and 6, a share of 0.35 gives 3.5; the running sum is 1, then 4, so
    // the second entry is chosen.
    float draw = sum * Random->Share();
    auto chosen = std::find_if(SpawnTable->begin(), SpawnTable->end(),
                               [&](auto& entry) { return draw < (running += entry.Value); });
    // If the draw isn't below even the full running sum, the last entry takes it.
    auto& entry = chosen == SpawnTable->end() ? SpawnTable->back() : *chosen;
    // An entry without a block, or one held back by its manager, isn't drawn again: null sends
    // SpawnBlock on to a plain piece. Such entries therefore thin out the special ones.
    if (!entry.Block || IsBreakingBoardConstraints(*entry.Block)) return nullptr;
    auto block = entry.Block->Copy();
    if (BlockModel::IsAnyColoredType(block.get())) block->ChangeColor(GetColorFromRatio(*ColorRatios));
    return block;
}
bool SpawnerModel::IsBreakingBoardConstraints(const BlockModel& block) const {
    // A type without a manager is never held back here.
    return (block.Type() == BlockTypes::SHOE && ShoeMgr && !ShoeMgr->ShouldSpawnDropdown()) ||
           (block.Type() == BlockTypes::WILDBOX && WildboxMgr && !WildboxMgr->ShouldSpawnDropdown());
}

BlockPtr SpawnerModel::GetBlockFromColorRatio() const {
    return engine::MakeRecycled<BlockModel>(GetColorFromRatio(*ColorRatios), BlockTypes::MATCH);
}

bool SpawnerModel::isRestricted(const BlockModel& block) const {
    // An entry restricts its own type only, either in its own colour or in every colour if its
    // text contains "any".
    return std::any_of(RestrictedEntries.begin(), RestrictedEntries.end(), [&](auto& entry) {
        return entry && entry->Type() == block.Type() &&
               (entry->Color == block.Color || entry->ToString().find("any") != std::string::npos);
    });
}

// ---------------------------------------------------------------------- Colours

namespace {
std::optional<BlockColors> DrawColor(const ColorRatio& ratio) {
    // Where the share of each colour ends. A ratio names a colour only once.
    std::array<int, BlockColorCount + 1> ends;
    int total = 0;
    auto* end = ends.data();
    for (auto& entry : ratio) {
        total += WeightOf(entry.second);
        *end++ = total;
    }
    // An empty ratio, or one with only zeros, has no place to draw; the callers choose what that
    // means.
    if (total < 1) {
        Log::Warning("SpawnerModel", "Trying to get GetStringFromRatio from empty ratio");
        return {};
    }
    int draw = Random->Range(0, total);
    // The last draw serves only the warning and doesn't change the result. With a total of 1 the
    // draw is always 0, so a repeat says nothing.
    if (total != 1 && draw == *lastDraw)
        Log::Warning("SpawnerModel", "We got the same result, likelihood should be: {0}", 1 / float(total));
    *lastDraw = draw;
    // The number of ends passed is the index of the colour. A colour of weight zero ends where the
    // one before it does, so it is skipped.
    auto ended = std::count_if(ends.data(), end, [&](int place) { return place <= draw; });
    return ratio.begin()[ended].first;
}
}

std::string_view SpawnerModel::GetStringFromRatio(const ColorRatio& ratio) {
    auto color = DrawColor(ratio);
    return color ? engine::NameOf(*color) : std::string_view();
}
// Unlike GetStringFromRatio, which returns an empty text, this always yields a colour: red if
// nothing can be drawn.
BlockColors SpawnerModel::GetColorFromRatio(const ColorRatio& ratio) {
    return DrawColor(ratio).value_or(BlockColors::RED);
}
int SpawnerModel::CountColorsInRatio(const ColorRatio& ratio) {
    return int(std::count_if(ratio.begin(), ratio.end(), [](auto& entry) { return entry.second > 0; }));
}

// No colour comes too often in a row. The colour of pets and wildboxes is that of their goal, so these keep it.
void SpawnerModel::handleFrequentColorSpawns(BlockModel& block) {
    int most = BoardConfig::instance().MaxSpawnInARow;
    // Zero or less turns the limit off, and then no colours are remembered either.
    if (most <= 0) return;
    bool free =
        block.Color != BlockColors::NONE && block.Type() != BlockTypes::DROP && block.Type() != BlockTypes::WILDBOX;
    auto last = _recentColors.begin() + std::min(std::ptrdiff_t(most), std::ssize(_recentColors));
    // A run needs as many remembered colours as the limit. With a limit of 2 and two reds
    // remembered, a third red is drawn anew.
    if (free && last - _recentColors.begin() == most &&
        std::all_of(_recentColors.begin(), last, [&](auto color) { return color == block.Color; })) {
        // Works on a copy, because the ratio itself is shared with the map. If no other colour has
        // any weight, the piece keeps its own.
        auto others = *ColorRatios;
        if (float* own = others.Find(block.Color)) *own = 0;
        if (CountColorsInRatio(others)) block.ChangeColor(GetColorFromRatio(others));
    }
    // The newest stands in front, as the test above expects. Pieces that keep their colour are
    // remembered too, so one of another colour interrupts a run.
    _recentColors.insert(_recentColors.begin(), block.Color);
    if (std::ssize(_recentColors) > most + 1) _recentColors.pop_back();
}

// Starts with the defaults, so ColorRatios is set whatever the map holds. The entry "0" is
// preferred, otherwise the first one. The ratio of the board steps in only if that entry has no
// weight; without a map the defaults stay.
void SpawnerModel::InitColorRatio(std::shared_ptr<ColorRatio> ofBoard) {
    ColorRatios = LevelDefinition::DefaultColorRatios();
    if (!DColorRatioMap || DColorRatioMap->Empty()) return;
    auto* start = DColorRatioMap->Find("0");
    if (!start) start = &DColorRatioMap->begin()->second;
    if ((*start)->HasWeight())
        ColorRatios = *start;
    else if (ofBoard)
        ColorRatios = std::move(ofBoard);
}

bool SpawnerModel::HasEmptyColorRatio(std::string_view move) const {
    auto* entry = DColorRatioMap ? DColorRatioMap->Find(move) : nullptr;
    return !entry || !(*entry)->HasWeight();
}

void SpawnerModel::UpdateMoveColorRatio(std::string_view move) {
    if (DynamicBalanceMode != ColorBalanceMode::MOVE || !DColorRatioMap) return;
    // A move without an entry changes nothing, so a ratio stays in force until a move with a key
    // of its own comes.
    if (auto* entry = DColorRatioMap->Find(move)) ColorRatios = *entry;
}
void SpawnerModel::UpdateMoveSpawnTable(std::string_view move) {
    if (DynamicBalanceMode != ColorBalanceMode::MOVE) return;
    if (auto* entry = DynamicSpawnTable.Find(move)) SpawnTable = *entry;
}

void SpawnerModel::UpdateObjectiveColorRatio(float progress) {
    if (DynamicBalanceMode != ColorBalanceMode::OBJECTIVE) return;
    // A key that isn't a number is logged and skipped; the others still count.
    auto thresholdOf = [&](const std::string& key, const char* where) {
        float value = 0;
        if (CGUtil::FloatTryParse(key, value)) return std::optional(value);
        Log::Error(this, "Unable to parse " + key + " value in " + where);
        return std::optional<float>();
    };
    // The order of the map matters. With keys "0" and "0.5" and a progress of 0.6 both apply, and
    // the later one stays. A negative key works the other way round and applies at or below its
    // value.
    if (DColorRatioMap)
        // The last that applies wins.
        for (auto& [key, ratio] : *DColorRatioMap)
            if (auto from = thresholdOf(key, "color ratio map");
                from && (*from >= 0 ? progress >= *from : progress <= *from))
                ColorRatios = ratio;

    if (DynamicSpawnTable.Empty()) return;
    std::string_view best = "0";
    float bestValue = 0;
    // Here the highest threshold that progress has reached wins, in whatever order the keys stand.
    // With "0.25" and "0.5", a progress of 0.3 picks "0.25".
    for (auto& [key, table] : DynamicSpawnTable)
        if (auto from = thresholdOf(key, "dynamic spawn table"); from && *from > bestValue && *from <= progress) {
            best = key;
            bestValue = *from;
        }
    // Below the first positive threshold this looks for a table under "0". If there is none, the
    // table from before any exchange comes back, provided that a copy was kept.
    if (auto* table = DynamicSpawnTable.Find(best))
        SpawnTable = *table;
    else if (_originalSpawnTableCopy)
        SpawnTable = _originalSpawnTableCopy;
}
