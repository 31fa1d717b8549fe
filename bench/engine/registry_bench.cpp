/*
 * Times calling operations by name, finding a type by name, parsing JSON and reading records from
 * it. Menu and its base Screen describe the operations that Raise looks up and calls. Catalogue
 * and Item describe the data that CatalogueText writes, and ParseJson and ReadRecords take that
 * text through the two steps of reading separately.
 */
#include "engine/base/json.h"
#include "engine/base/record.h"
#include "engine/scene/component.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>

using namespace engine;

namespace {

struct Screen : Component {
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Title);
        fields("OpenPressed", &Screen::OpenPressed);
        fields("ClosePressed", &Screen::ClosePressed);
        fields("SettingsPressed", &Screen::SettingsPressed);
        fields("SetVolume", &Screen::SetVolume);
        fields("Say", &Screen::Say);
    }
    void OpenPressed() { count++; }
    void ClosePressed() { count--; }
    virtual void SettingsPressed() { count++; }
    void SetVolume(float volume) { count += int(volume); }
    void Say(const std::string& text) { count += int(text.size()); }
    std::string Title;
    int count = 0;
};
struct Menu : Screen {
    void Describe(Fields& fields) override {
        // The base describes itself first, which puts its operations into the table of Menu as
        // well.
        Screen::Describe(fields);
        fields("PlayPressed", &Menu::PlayPressed);
    }
    void PlayPressed() { count++; }
    // The table holds a pointer to the virtual function of Screen. Calling it on a Menu still ends
    // up here, so count grows by 2 and not by 1.
    void SettingsPressed() override { count += 2; }
};
const Register<Menu> menu("BenchMenu");

// As a message does: the name is looked up in the type's table, and the function is called with the argument.
void Raise(benchmark::State& state, const char* name, const Argument& argument) {
    Menu target;
    Component& component = target;
    const Type* type = Type::Of<Menu>();
    std::string_view operation = name;
    // A lookup ahead of the count keeps whatever the first one has to prepare out of the
    // allocations.
    type->FindOperation(operation);
    auto before = allocations::Count();
    for (auto _ : state) {
        // Makes the compiler assume that the name may have changed; otherwise it could move the
        // lookup out of the loop.
        benchmark::DoNotOptimize(operation);
        // A name that isn't in the table gives null, so OfAnUnknownName times the failed lookup
        // alone.
        if (auto* found = type->FindOperation(operation)) found->Call(component, argument);
        benchmark::DoNotOptimize(target.count);
    }
    // Divided by the iterations, so this is an average per call and not a total.
    state.counters["allocations"] = double(allocations::Count() - before) / double(state.iterations());
}
BENCHMARK_CAPTURE(Raise, OfABaseClass, "SettingsPressed", Argument());
BENCHMARK_CAPTURE(Raise, WithANumber, "SetVolume", Argument(1.f));
BENCHMARK_CAPTURE(Raise, WithAText, "Say", Argument("a text that is longer than what fits in place"));
BENCHMARK_CAPTURE(Raise, OfAnUnknownName, "HelpPressed", Argument());

void FindTypeByName(benchmark::State& state) {
    std::string_view name = "BenchMenu";
    for (auto _ : state) {
        benchmark::DoNotOptimize(name);
        benchmark::DoNotOptimize(Type::Find(name));
    }
}
BENCHMARK(FindTypeByName);

struct Item {
    std::string Id;
    int Amount = 0;
    float Weight = 0;
    Vector3 Place;
    std::vector<int> Levels;
    void Describe(Fields& fields) { ENGINE_FIELDS(Id, Amount, Weight, Place, Levels); }
};
struct Catalogue {
    std::vector<Item> Items;
    void Describe(Fields& fields) { ENGINE_FIELDS(Items); }
};
std::string CatalogueText() {
    Catalogue catalogue;
    // Item 7 becomes "item_7" with the amount 7, the weight 0.7, the place (1, 7, 3) and the
    // levels 1, 2, 3, 7.
    for (int i = 0; i < 5000; i++)
        catalogue.Items.push_back({"item_" + std::to_string(i), i, float(i) * 0.1f, {1, float(i), 3}, {1, 2, 3, i}});
    std::string text;
    WriteValue(text, &catalogue, KindOf<Catalogue>::kind, 4);
    return text;
}

void ParseJson(benchmark::State& state) {
    std::string text = CatalogueText();
    for (auto _ : state) benchmark::DoNotOptimize(Json::Parse(text, "bench"));
    state.SetBytesProcessed(std::int64_t(text.size()) * state.iterations());
}
BENCHMARK(ParseJson)->Unit(benchmark::kMillisecond);

void ReadRecords(benchmark::State& state) {
    // Parsed once ahead of the loop, so only the step from JSON to records is timed.
    Json json = Json::Parse(CatalogueText(), "bench");
    for (auto _ : state) benchmark::DoNotOptimize(ReadRecord<Catalogue>(json, "bench"));
    // The 5000 has to match the number of items that CatalogueText makes, or the rate is wrong.
    state.SetItemsProcessed(5000 * state.iterations());
}
BENCHMARK(ReadRecords)->Unit(benchmark::kMillisecond);
}
