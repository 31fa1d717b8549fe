/*
 * Times the profanity check on one generated name against large generated lists. The seed starts
 * at a fixed value and is passed by reference through FillLists into Word, so the lists and the
 * name are the same in every run.
 */
#include "core/text/profanity_filter.h"
#include "engine/scene/frame.h"
#include <benchmark/benchmark.h>

namespace {

std::string Word(std::uint32_t& seed, int length) {
    std::string word;
    for (int i = 0; i < length; i++) {
        seed = seed * 1664525 + 1013904223;
        // The letter comes from the top eight bits of the seed: 200 gives 200 % 26 = 18, an 's'.
        // Unsigned overflow in the step before simply wraps.
        word += char('a' + (seed >> 24) % 26);
    }
    return word;
}

// As many words and patterns as a whole world of languages needs, and no name that one of them fits.
void FillLists(std::uint32_t& seed) {
    auto& lists = *ProfanityWords::instance();
    for (int i = 0; i < 30000; i++) lists.Words += Word(seed, 9) + ";";
    // Two patterns out of three are anchored with "^"; those whose index divides by three may
    // match anywhere.
    for (int i = 0; i < 2600; i++)
        lists.Patterns += (i ? "|" : "") + std::string(i % 3 ? "^" : "") + Word(seed, 7) + "+";
}

void CheckNames(benchmark::State& state) {
    std::uint32_t seed = 7;
    engine::ResetEngine();
    FillLists(seed);
    std::string name = Word(seed, int(state.range(0)));
    // One check ahead of the loop keeps the work of a first call out of the time.
    benchmark::DoNotOptimize(ProfanityFilter::ContainsProfanity(name));
    for (auto _ : state) benchmark::DoNotOptimize(ProfanityFilter::ContainsProfanity(name));
    state.SetItemsProcessed(state.iterations() * state.range(0));
    engine::ResetEngine();
}
BENCHMARK(CheckNames)->Arg(8)->Arg(10000)->Unit(benchmark::kMicrosecond);
}
