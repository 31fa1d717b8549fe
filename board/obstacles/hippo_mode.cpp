/*
 * Decides when and where large animals come up. AnimalStep recounts what is on the board, draws
 * among the free places of all kinds, lets ComeUp clear the ground and place the animal, and
 * repeats this until a limit or a lack of places stops it; bubbles are handed out last. Counters
 * exist twice, for the whole board and for each kind, and both have to move together. Between two
 * steps, LargeObstacles and the animals lower them as animals leave and bubbles pop.
 */
#include "board/obstacles/hippo_mode.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/rockets.h"
#include "core/util/random.h"
#include "engine/base/text.h"

using enum BlockTypes;

// The parsers below read parts 1 and 2 of this name back. It never carries the "_num" ending,
// whatever the mode of the manager.
std::string HippoModeSpawner::GetSpriteName(const HippoModeSpawner& spawner) {
    return "hippospawner_" + engine::ToLower(engine::NameOf(spawner.Type)) + "_" +
           engine::ToLower(engine::NameOf(spawner.Direction));
}
// "hippospawner_croc_left" gives CROC. A missing or unknown kind becomes HIPPO, without an error.
BlockTypes HippoModeSpawner::GetTypeFromSpawnerStr(std::string_view name) {
    auto parts = engine::Split(name, '_');
    return parts.size() < 2 ? HIPPO : engine::EnumOf<BlockTypes>(parts[1], engine::Case::Ignored).value_or(HIPPO);
}
// A missing or unknown direction becomes DOWN, whereas a newly made spawner starts with UP.
Direction HippoModeSpawner::GetDirFromSpawnerStr(std::string_view name) {
    auto parts = engine::Split(name, '_');
    return parts.size() < 3 ? ::Direction::DOWN
                            : engine::EnumOf<::Direction>(parts[2], engine::Case::Ignored).value_or(::Direction::DOWN);
}
// It takes exactly four parts: "hippospawner_croc_left_num" is numbered, "hippospawner_croc_num"
// isn't.
bool HippoModeSpawner::IsNumberedSpawner(std::string_view name) {
    auto parts = engine::Split(name, '_');
    return parts.size() == 4 && parts[3] == "num";
}

// The first one at a cell wins, so a second with another kind or direction is dropped.
void HippoModeAnimalManager::AddAnimalSpawn(const HippoModeSpawner& spawner) {
    if (std::none_of(AnimalSpawns.begin(), AnimalSpawns.end(),
                     [&](auto& other) { return other.Origin == spawner.Origin; }))
        AnimalSpawns.push_back(spawner);
}
// SpawnerIndex may point past the end after this. The modulo in GetActiveSpawnLocations brings it
// back into range.
void HippoModeAnimalManager::RemoveAnimalSpawn(Vector2Int cell) {
    std::erase_if(AnimalSpawns, [&](auto& spawner) { return spawner.Origin == cell; });
}
// With three places it runs 0, 1, 2, 0. With none it stays at 0.
void HippoModeAnimalManager::IncrementSpawnerIndex() {
    if (++SpawnerIndex >= int(AnimalSpawns.size())) SpawnerIndex = 0;
}

std::vector<HippoModeSpawner> HippoModeAnimalManager::GetActiveSpawnLocations(const BoardModel& board) const {
    std::vector<HippoModeSpawner> free;
    if (!CanSpawnAnimal()) return free;
    auto isFree = [&](const HippoModeSpawner& spawner) {
        // The whole body counts, not just the anchor: a small snake facing DOWN at (4, 2) needs
        // (4, 2), (4, 3) and (4, 4).
        auto cells = LargeObstacleModel::GetLocationsForPos(spawner.Type, spawner.Origin, spawner.Direction);
        // The tortoise could never come back.
        if (std::any_of(cells.begin(), cells.end(), [&](auto cell) {
                auto* tile = board.GetTile(cell);
                return tile && tile->HasCompanionBlock();
            }))
            return false;
        return std::none_of(board.LargeObstacles.OnBoard.begin(), board.LargeObstacles.OnBoard.end(),
                            [&](auto& obstacle) { return HippoModeManager::Intersects(cells, obstacle->Locations); });
    };
    // In numbered mode the search starts at SpawnerIndex and stops at the first free place. With
    // three places and index 2 it tries 2, 0, 1 and answers one at most. Without places the loop
    // doesn't run, so the modulo never divides by zero.
    for (std::size_t i = 0; i < AnimalSpawns.size(); i++) {
        auto& spawner = AnimalSpawns[NumberedSpawnerMode ? (i + std::size_t(SpawnerIndex)) % AnimalSpawns.size() : i];
        if (!board.IsActiveRange(spawner.Origin.x, spawner.Origin.y) || !isFree(spawner)) continue;
        free.push_back(spawner);
        if (NumberedSpawnerMode) break;
    }
    return free;
}

// A cell without a swappable piece answers false, and so does one with a plain piece that has a
// block on another layer.
static bool HasOnlyAPlainPiece(const TileModel& tile) {
    auto* piece = tile.SwappableBlock();
    if (!piece || piece->Type() != MATCH) return false;
    for (int layer = 0; layer < TileModel::LAYERS; layer++)
        if (auto* block = tile.GetBlockFromLayer(layer); block && block != piece) return false;
    return true;
}

// What lies where it comes up breaks. Rockets among it fly off at once, since nothing of them will be left. What holds out
// goes under, and so do plain pieces before the level begins: nobody has earned points for them yet.
static void ComeUp(BoardModel& board, const std::shared_ptr<LargeObstacleModel>& animal, Vector2Int anchor) {
    bool hasBegun = board.TopState() != BoardModel::TopBoardState::LOADING;
    BoardModel::Tiles tiles;
    for (auto cell : animal->Locations)
        if (auto* tile = board.GetTile(cell)) {
            // Tiles whose piece isn't broken are listed, too, so HippoBreakEvent gets all the
            // tiles under the body.
            tiles.push_back(tile);
            if (hasBegun || !HasOnlyAPlainPiece(*tile)) board.BreakBlock(cell.x, cell.y, 0, {.source = animal.get()});
        }
    board.Rockets.FirePendingRockets();
    board.LargeObstacles.AddLargeObstacleAt(anchor.x, anchor.y, animal, true);
    if (!animal->Locations.empty()) board.HippoBreakEvent.Invoke(tiles);
}

// Counting from zero corrects both levels of counters at once. TotalSpawns isn't touched, since it
// was already lowered when an animal emerged.
void HippoModeManager::CountAnimals(const BoardModel& board) {
    OnBoard = 0;
    for (auto& manager : AnimalManagers) {
        manager.OnBoard = 0;
        manager.CurrentBubblesOnBoard = 0;
    }
    for (auto& animal : board.LargeObstacles.OnBoard) {
        if (!BlockModel::IsAnimalType(animal->Type()) || !board.IsActiveRange(animal->X(), animal->Y())) continue;
        OnBoard++;
        auto* manager = Find(animal->ManagerType());
        // An animal whose kind has no manager still fills a place in the board's total.
        if (!manager) continue;
        manager->OnBoard++;
        manager->CurrentBubblesOnBoard += animal->HasBubble();
    }
}

bool HippoModeManager::AnimalStep(BoardModel& board) {
    auto& level = board.Level;
    // Once the focal goals are met, neither animals nor bubbles are added, and the counters keep
    // their last values.
    if (level && level->IsLargeBoard() && level->AreFocalGoalsComplete()) return false;
    CountAnimals(board);
    bool emerged = false;
    // A pass either raises OnBoard or leaves the loop, so it ends. With MaxOnBoard 2 and one
    // animal there, one more can emerge.
    while (CanSpawnAnimal()) {
        // Asked anew for each animal, because the one before has taken cells and may have used up
        // its kind's limit.
        auto places = GetActiveSpawnLocations(board);
        if (places.empty()) break;
        // The draw is among places, not kinds: a kind with three free places has three entries, a
        // numbered one has one at most.
        auto place = CGUtil::PickRandom(places);
        std::shared_ptr<LargeObstacleModel> animal;
        switch (place.Type) {
        case HIPPO: animal = std::make_shared<HippoModel>(); break;
        case CROC: animal = std::make_shared<CrocModel>(); break;
        case LSNAKE: animal = std::make_shared<LargeSnakeModel>(); break;
        case SSNAKE: animal = std::make_shared<SmallSnakeModel>(); break;
        case CROCMIRROR: animal = std::make_shared<CrocMirrorModel>(); break;
        default: break;
        }
        // Going on instead would never end if this were the only free place, since no counter
        // would have changed.
        if (!animal) break;
        // ComeUp walks the animal's Locations, so anchor and facing have to be set before it.
        animal->BoardPos = place.Origin;
        animal->SetFacing(place.Direction);
        ComeUp(board, animal, place.Origin);
        board.GetTile(place.Origin)
            ->Events.Invoke(&TileEvents::ReplaceBlockEvent, TileModel::STATIONARY_LAYER, animal.get(), 0);
        // This moves the counters of the kind, and the line with OnBoard that of the board. Both
        // limits are asked again in the next pass: a kind with TotalSpawns 1 is now at 0 and
        // offers no more places.
        IncrementOnBoardForType(animal->ManagerType());
        if (auto* manager = Find(animal->ManagerType())) manager->IncrementSpawnerIndex();
        OnBoard++;
        IBoardReports::Get().HippoSpawned(place.Origin);
        emerged = true;
    }
    // This runs even if nothing emerged, and animals that have just come up can get a bubble as
    // well.
    SpawnBubbles(board);
    return emerged;
}

void HippoModeManager::SpawnBubbles(BoardModel& board) {
    for (auto& obstacle : board.LargeObstacles.OnBoard) {
        // In another area nobody sees it.
        if (!board.IsActiveRange(obstacle->X(), obstacle->Y())) continue;
        auto* manager = Find(obstacle->ManagerType());
        // HasBubble is asked again for each animal, as the counters change in the loop. With 3
        // bubbles left, at most 2 at once and 1 there, a single animal gets one, which leaves 2
        // and 2.
        if (!manager || !obstacle->CanAddBubble() || !manager->HasBubble()) continue;
        obstacle->AddBubble();
        manager->CurrentBubblesOnBoard++;
        manager->TotalBubbles--;
    }
}

// The pointer leads into the vector, so it must not be kept across AddAnimalManager, which can
// move the elements. The kind is compared as it is: a CROCMIRROR has to go through GetManagerType
// first.
HippoModeAnimalManager* HippoModeManager::Find(BlockTypes type) {
    auto manager =
        std::find_if(AnimalManagers.begin(), AnimalManagers.end(), [&](auto& other) { return other.Type == type; });
    return manager == AnimalManagers.end() ? nullptr : &*manager;
}
void HippoModeManager::AddAnimalManager(const HippoModeAnimalManager& manager) {
    if (!Find(manager.Type)) AnimalManagers.push_back(manager);
}
// Places of mirrored crocodiles are looked for in the manager of CROC.
void HippoModeManager::RemoveAnimalSpawn(Vector2Int cell, BlockTypes type) {
    if (auto* manager = Find(GetManagerType(type))) manager->RemoveAnimalSpawn(cell);
}
// Limits of the kinds are applied here, but not the board's MaxOnBoard, which AnimalStep checks
// itself.
std::vector<HippoModeSpawner> HippoModeManager::GetActiveSpawnLocations(const BoardModel& board) const {
    std::vector<HippoModeSpawner> all;
    for (auto& manager : AnimalManagers)
        for (auto& spawner : manager.GetActiveSpawnLocations(board)) all.push_back(spawner);
    return all;
}
std::vector<HippoModeSpawner> HippoModeManager::GetAllSpawnLocations() const {
    std::vector<HippoModeSpawner> all;
    for (auto& manager : AnimalManagers)
        all.insert(all.end(), manager.AnimalSpawns.begin(), manager.AnimalSpawns.end());
    return all;
}
// An emerged animal is taken from TotalSpawns for good: DecrementOnBoardForType gives back the
// place on the board, not the spawn.
void HippoModeManager::IncrementOnBoardForType(BlockTypes type) {
    auto* manager = Find(type);
    if (!manager) return;
    manager->OnBoard++;
    manager->TotalSpawns--;
}
void HippoModeManager::DecrementOnBoardForType(BlockTypes type) {
    if (auto* manager = Find(type)) manager->OnBoard--;
}
// This makes room for another bubble at the next step. TotalBubbles was already lowered when this
// one was given.
void HippoModeManager::BubblePoppedForAnimal(BlockTypes type) {
    if (auto* manager = Find(type)) manager->CurrentBubblesOnBoard--;
}
int HippoModeManager::GetTotalSpawns() const {
    int total = 0;
    for (auto& manager : AnimalManagers) total += manager.TotalSpawns;
    return total;
}
// Animals already on the board aren't in it. Two hippos and three crocodiles to come make 2 * 6 +
// 3 * 5 = 27.
int HippoModeManager::GetGoalCount() const {
    int hits = 0;
    for (auto& manager : AnimalManagers) hits += manager.TotalSpawns * GetBreaksForAnimalType(manager.Type);
    return hits;
}
// Both crocodiles take the default of 5.
int HippoModeManager::GetBreaksForAnimalType(BlockTypes type) {
    switch (type) {
    case HIPPO: return 6;
    case LSNAKE: return 4;
    case SSNAKE: return 3;
    default: return 5;
    }
}
// An empty list meets nothing, so a kind without a shape is never blocked by an obstacle.
bool HippoModeManager::Intersects(const std::vector<Vector2Int>& a, const std::vector<Vector2Int>& b) {
    return std::any_of(a.begin(), a.end(), [&](auto cell) { return std::find(b.begin(), b.end(), cell) != b.end(); });
}
// Both delays are doubled: 0.5 and 0.25 make 1.5.
float HippoModeManager::HippoEmergeDelay() {
    auto& config = BoardConfig::instance();
    return (config.HippoEmergeDelay + config.HippoEmergeBreakDelay) * 2;
}
