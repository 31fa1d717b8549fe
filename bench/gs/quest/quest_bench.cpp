/*
 * Times one round of quest checks in a fully started game with many active quests. It builds quest
 * definitions and a matching state tree, starts the game with both, lets it run for a while,
 * activates the quests and confirms that all are in progress. Only then is the round repeated
 * under the clock.
 */
#include "engine/base/clock.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/data/data.h"
#include "gs/quest/quest_manager.h"
#include <benchmark/benchmark.h>
#include <filesystem>
#include <unistd.h>

using namespace gs;
using data::Data;

namespace {

// What the checks cost that run at every change in the world, with so many quests under way. Each has two requirements,
// which hold but for the last one.
void RunChecks(benchmark::State& state) {
    std::string folder = std::filesystem::temp_directory_path() / ("quest_bench_" + std::to_string(getpid()));
    engine::Files->SetFolders(folder, folder + "/kept", folder + "/temporary");
    auto quests = data::Dictionary::New();
    for (int i = 0; i < state.range(0); i++) {
        // Quest 21 looks at group1.value21. The tree below gives it 21 + 5 = 26, so 26 + 1 * 2 >=
        // 5 holds, as does level 5 > 3.
        std::string place = "group" + std::to_string(i % 20) + ".value" + std::to_string(i);
        auto first = Data::Obj("eval", place + " + bonus * 2 >= 5 && level > 3");
        // With 300 quests a group has 15 values, and the largest sum, in group 19, is 2460. That
        // is far below the target, so no quest completes during the measurement.
        auto second = Data::Obj("eval", "sum(for x in group" + std::to_string(i % 20) + " : x)", "target", 1'000'000);
        quests.Set("quest" + std::to_string(i),
                   Data::Obj("completion", Data::Obj("a", first, "b", second), "unlock", Data::Obj("eval", "true")));
    }
    auto tree = Data::Obj("level", 5, "bonus", 1);
    // The paths must match those in the expressions above, with the same 20 groups.
    for (int i = 0; i < state.range(0); i++)
        Data::Set(tree, "group" + std::to_string(i % 20) + ".value" + std::to_string(i), i + 5);
    engine::Time->SetStepped(true);
    GS::Init(Data::Obj("gameId", "garden", "version", 2, "platform", "android", "appVersion", "1.0", "locale", "en",
                       "store", "android", "state0", tree, "config0", Data::Obj("__gs", Data::Obj("quests", quests)),
                       "di", Data::Obj("gs.configurationv2.ConfigurationV2", "gs.configurationv2.NullConfigurationV2")),
             engine::Nobody, [] {});
    engine::RunSeconds(2);
    auto& manager = GS::Api().QuestManager();
    manager.RunChecks();
    for (auto entry : quests) manager.ActivateQuest(std::string(entry.key));
    // If some quests had not started or were already finished, the loop would time less work than
    // intended.
    if (manager.GetQuestStates(quest::QuestState::InProgress).Count() != quests.Count())
        state.SkipWithError("the quests aren't under way");
    for (auto _ : state) manager.RunChecks();
    GS::Reset();
    engine::ResetEngine();
    std::filesystem::remove_all(folder);
}
BENCHMARK(RunChecks)->Arg(300)->Unit(benchmark::kMicrosecond);
}
