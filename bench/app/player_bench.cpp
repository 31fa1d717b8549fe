/*
 * Measures how long single reads of the player's state take, with a small and a large number of
 * stored keys. If the time of a read grows with the keys, a lookup depends on the size of the
 * state. The state is filled through the same classes that are read later, on top of a client that
 * holds it in memory.
 */
#include "app/config/animals/outfit_config.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "app/store/inventory_boosters.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "core/constants/state_keys.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "tests/support/source_dir.h"
#include <benchmark/benchmark.h>

namespace {

// Begins with an empty state, and each run sets a new one, so that repetitions don't add up their
// coins.
struct Client : QuboClientInterface {
    gs::data::Dictionary State() const override { return state; }
    gs::data::Dictionary state = gs::data::Dictionary::New();
};

// What screens read in every frame, from the state of somebody who has played for a while.
void ReadWhatThePlayerOwns(benchmark::State& state) {
    engine::ResetEngine();
    engine::Files->SetFolders(SourceDir("/content"), "/tmp", "/tmp");
    ServiceManager::SetQuboClient(std::make_shared<Client>());
    int keys = int(state.range(0));
    // Each round writes four values and puts on one outfit, so 5,000 keys take 1,000 rounds.
    for (int i = 0; i < keys / 5; i++) {
        auto id = std::to_string(i);
        for (auto key :
             {"levels." + id + ".score", "main.tutDone.Tutorial" + id, "inventory.item" + id, "OutfitUnlock." + id})
            PlayerState::SetValue(key, 1);
        InventoryManager::EquipOutfit(i, 32, false);
    }
    // Whoever puts on a hat takes it from the others.
    InventoryManager::EquipOutfit(7, 32, false);
    PlayerState::AddCoinCurrency(50, false);
    PlayerState::TutorialCompleted("Swap", true, false);
    std::int64_t sum = 0;
    for (auto _ : state) {
        sum += PlayerState::GetCoinCurrency();
        sum += InventoryManager::GetPowerups(BoosterType::ROCKET);
        sum += PlayerState::IsTutorialCompleted("Swap");
        sum += InventoryManager::GetCurrentOutfitData(7) != nullptr;
    }
    // One round adds 50 coins, no rockets, 1 for the tutorial and 1 for the outfit, which makes
    // 52.
    if (sum != 52 * std::int64_t(state.iterations())) state.SkipWithError("the player owns something else");
    // Four reads in each iteration, inverted from reads per second to seconds per read.
    state.counters["a read"] =
        benchmark::Counter(4, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(ReadWhatThePlayerOwns)->Arg(5'000)->Arg(50'000)->Iterations(100'000)->Repetitions(3);
}
