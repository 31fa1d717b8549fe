/*
 * Tallies one level and turns the cells it follows into short text masks. The constructor sorts
 * these cells once, and from then on an object is known by its place in that list: record,
 * AddHippoSpawn and AddHippoDespawn look the place up through IndexOf and store just the number.
 * getHeatmapInfo turns the numbers back into cells and has toMask write them, so the list must
 * keep its order.
 */
#include "services/analytics/round_info.h"
#include "app/store/inventory_boosters.h"
#include "core/log/assert.h"
#include "engine/base/clock.h"
#include "gs/data/format.h"
#include <algorithm>

static std::string TextOf(Vector2Int cell) {
    return gs::data::Format("({0:F1}, {1:F1})", float(cell.x), float(cell.y));
}

RoundInfo::RoundInfo(std::vector<Vector2Int> heatmapPositions, std::string_view animalPowerupId)
    : SelectedAnimal(animalPowerupId), StartTime(engine::Time->WallTime()),
      _indexedHeatmapPositions(std::move(heatmapPositions)) {
    // The highest row comes first.
    std::ranges::stable_sort(_indexedHeatmapPositions, {}, [](Vector2Int cell) { return cell.x - 100 * cell.y; });
}

// A call with 3 raises TotalCascades and the count under "2"; a call with 1 counts under "0" and
// leaves TotalCascades alone.
void RoundInfo::AddCascade(int numCascades) {
    if (numCascades >= 2) TotalCascades++;
    auto type = std::to_string(numCascades - 1);
    auto* count = CascadeTypes.Find(type);
    CascadeTypes.Set(type, count ? count->As<int>() + 1 : 1);
}

void RoundInfo::AddMovesForFill(int moves) {
    NumRoarburstMeterFills++;
    MovesPerFill.Add(moves);
}

int RoundInfo::IndexOf(Vector2Int position, std::string_view warning) const {
    auto found = std::ranges::find(_indexedHeatmapPositions, position);
    if (found != _indexedHeatmapPositions.end()) return int(found - _indexedHeatmapPositions.begin());
    Log::Warning("RoundInfo", std::string(warning) + TextOf(position));
    return -1;
}

void RoundInfo::record(Vector2Int position) {
    int index = IndexOf(position, "Flag created from an unknown spawn point: ");
    if (index >= 0) _clearedPositions.push_back(index);
}
void RoundInfo::AddHippoSpawn(Vector2Int position, int movesMade) {
    int index = IndexOf(position, "Hippo was spawned from an unknown spawn point: ");
    if (index >= 0) _heatmapSpawnEvents.push_back({index, movesMade});
}
// Up at move 2, gone at 5 and up again at 7: leaving at 9 skips the first event, whose DespawnMove
// is set, and closes the second.
void RoundInfo::AddHippoDespawn(Vector2Int position, int movesMade) {
    constexpr auto warning = "Hippo was despawned from an unknown spawn point: ";
    int index = IndexOf(position, warning);
    if (index < 0) return;
    // Of several animals that came up at one place the one that is still there leaves.
    auto here = std::ranges::find_if(
        _heatmapSpawnEvents, [index](auto& event) { return event.SpawnIndex == index && event.DespawnMove == -1; });
    if (here != _heatmapSpawnEvents.end())
        here->DespawnMove = movesMade;
    else
        Log::Warning("RoundInfo", warning + TextOf(position));
}

std::vector<std::string> RoundInfo::getHeatmapInfo() const {
    std::vector<std::string> masks;
    auto add = [&](int moves, int index) {
        auto cell = _indexedHeatmapPositions[std::size_t(index)];
        masks.push_back(toMask(moves, index, cell.x, cell.y));
    };
    for (auto& event : _heatmapSpawnEvents)
        if (event.DespawnMove != -1) add(event.DespawnMove - event.SpawnMove, event.SpawnIndex);
    // One spawn event is enough to leave out the uncollected pieces, even if no animal has left
    // and the result is empty.
    if (!_heatmapSpawnEvents.empty()) return masks;
    for (int index = 0; index < int(_indexedHeatmapPositions.size()); index++)
        if (std::ranges::find(_clearedPositions, index) == _clearedPositions.end()) add(0, index);
    return masks;
}

// At least two digits.
static std::string InBase32(int number) {
    constexpr auto digits = "0123456789ABCDEFGHIJKLMNOPQRSTUV";
    std::string text;
    // The lowest digit is found first, so each new one goes in front. 0 gives "00", 37 gives "15"
    // and 1023 gives "VV"; 1024 would take a third character.
    for (auto rest = unsigned(std::max(number, 0)); rest || text.size() < 2; rest /= 32)
        text.insert(text.begin(), digits[rest % 32]);
    return text;
}

// The limits keep each part at two characters. Moves 2, object 5 and cell (3, 4) give "02", "05"
// and, from 3 + 32 * 4 = 131, "43".
std::string RoundInfo::toMask(int moveCount, int objectId, int x, int y) {
    auto check = [](std::string_view name, int value, int end) {
        Assert::That(value >= 0, "{0} underflow: {1}", name, value);
        Assert::That(value < end, "{0} overflow: {1}", name, value);
    };
    check("MoveCount", moveCount, 100);
    check("Index", objectId, 1024);
    check("X", x, MAX_BOARD_SIZE);
    check("Y", y, MAX_BOARD_SIZE);
    return gs::data::Format("{0:D2}", moveCount) + InBase32(objectId) + InBase32(x + MAX_BOARD_SIZE * y);
}

bool RoundInfo::GetAssisted() const {
    using enum PregameItemType;
    // Read from the inventory during the call and not kept in the round, so the answer depends on
    // when it is asked.
    for (auto booster : {RainbowSpawnBooster, BombSpawnBooster, ButterflyMultiplierBooster})
        if (InventoryManager::GetPregameUsage(booster) || InventoryManager::GetUnlimitedPregameUsage(booster))
            return true;
    return ExtraMovesPurchasedCount > 0 ||
           RocketUseCount + SwapUseCount + RainbowUseCount + BombUseCount + CrossUseCount > 0;
}
