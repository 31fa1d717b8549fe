/*
 * Generators use up their charges as they are hit and throw loot once none is left. Break only
 * counts down; the drop waits until SpreadLootFromGenerators calls DropLoot, which then refills
 * the charges. The loot comes from a pool that is chosen by the generator's type and built on
 * first use.
 */
#include "board/obstacles/generators.h"
#include "board/model/board_config.h"
#include "board/rules/areas/loot.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/special_pieces.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"
#include <map>

static const engine::Register<GeneratorModel> registered("GeneratorModel");

GeneratorModel::GeneratorModel() {
    BeObstacle(BlockTypes::GENERATOR, TileModel::STATIONARY_LAYER);
    Breaks = Charges;
    SetBreakable(false);
}

void GeneratorModel::TakeOver(const GeneratorModel& from) {
    LayeredBlockModel::TakeOver(from);
    MyGeneratorType = from.MyGeneratorType;
    // A zero in the source is replaced by the default. Breaks then starts full, whatever the
    // source had left.
    Charges = from.Charges ? from.Charges : DEFAULT_CHARGES;
    SpawnCount = from.SpawnCount ? from.SpawnCount : DEFAULT_SPAWN_COUNT;
    IsActive = from.IsActive;
    Breaks = Charges;
}

void GeneratorModel::Describe(engine::Fields& fields) {
    LayeredBlockModel::Describe(fields);
    ENGINE_FIELDS(MyGeneratorType, Charges, SpawnCount);
}

std::string GeneratorModel::ShortName() const {
    return "generator_" + engine::ToLower(engine::NameOf(MyGeneratorType));
}

// With 3 charges, three hits bring Breaks to 0, and further ones are ignored until DropLoot
// refills it. The answer stays false, because a hit doesn't destroy the generator.
bool GeneratorModel::Break(float delay, bool ignoreEffect) {
    if (!IsActive || Breaks <= 0) return false;
    Breaks--;
    Events.Invoke(&PieceEvents::BreakEvent, delay);
    if (auto* board = MyBoardModel()) board->BreakBlockEvent(*this, ignoreEffect, delay);
    return false;
}

bool GeneratorModel::DropLoot() {
    auto* board = MyBoardModel();
    if (!board || Breaks >= 1 || !board->IsActiveRange(X(), Y())) return false;
    board->Loot.DropLoot(X(), Y(), SpawnCount, *this, true, LootSpawnPool(),
                         BoardConfig::instance().GeneratorTendrilDelay);
    // Refilled before the event goes out, so that listeners find the full count.
    Breaks = Charges;
    Events.Invoke(&PieceEvents::BreakEvent, 0);
    return true;
}

static std::shared_ptr<BlockTable> MakePool(GeneratorModel::GeneratorType type) {
    using Kind = GeneratorModel::GeneratorType;
    auto of = [](std::initializer_list<BlockPtr> blocks) {
        auto pool = std::make_shared<BlockTable>();
        // Equal weights that add up to 1: the two pieces of LINE_BREAKER get 0.5 each.
        for (auto& block : blocks) pool->push_back({block, 1 / float(blocks.size())});
        return pool;
    };
    switch (type) {
    case Kind::LINE_BREAKER:
        return of({engine::MakeRecycled<ColumnBreakerModel>(), engine::MakeRecycled<RowBreakerModel>()});
    case Kind::X_BREAKER: return of({engine::MakeRecycled<XBreakerModel>()});
    case Kind::BOMB_BREAKER: return of({engine::MakeRecycled<BombBreakerModel>()});
    case Kind::ROCKET: return of({engine::MakeRecycled<RocketBreakerModel>()});
    case Kind::RAINBOW: return of({engine::MakeRecycled<BlockModel>(BlockColors::NONE, BlockTypes::RAINBOW)});
    case Kind::SHOE: return of({engine::MakeRecycled<ShoeBreakerModel>()});
    }
    return nullptr;
}

// What drops is a copy, so all generators of a type share their pool.
std::shared_ptr<BlockTable> GeneratorModel::LootSpawnPool() const {
    static constinit engine::Global<std::map<GeneratorType, std::shared_ptr<BlockTable>>> pools;
    // The first request for a type creates a null entry, which the next line fills.
    auto& pool = (*pools)[MyGeneratorType];
    if (!pool) pool = MakePool(MyGeneratorType);
    return pool;
}

bool Generators::SpreadLootFromGenerators() {
    bool any = false;
    // Each generator gets its turn, since |= doesn't stop at the first drop.
    for (auto& generator : OnBoard) any |= generator->DropLoot();
    return any;
}
void Generators::DeactivateGenerators() {
    Board.ForAllActiveTiles([](TileModel& tile) {
        // From then on Break ignores hits, so the charges no longer go down.
        if (auto* generator = tile.GetGenerator()) generator->IsActive = false;
    });
}
