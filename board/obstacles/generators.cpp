#include "board/obstacles/generators.h"
#include "board/model/board_config.h"
#include "board/rules/areas/loot.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/special_pieces.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

static const engine::Register<GeneratorModel> registered("GeneratorModel");

GeneratorModel::GeneratorModel() {
    BeObstacle(BlockTypes::GENERATOR, TileModel::STATIONARY_LAYER);
    Breaks = Charges;
    SetBreakable(false);
}

void GeneratorModel::TakeOver(const GeneratorModel& from) {
    LayeredBlockModel::TakeOver(from);
    MyGeneratorType = from.MyGeneratorType;
    Charges = from.Charges ? from.Charges : DEFAULT_CHARGES;
    SpawnCount = from.SpawnCount ? from.SpawnCount : DEFAULT_SPAWN_COUNT;
    IsActive = from.IsActive;
    Breaks = Charges;
}

void GeneratorModel::Describe(engine::Fields& fields) {
    LayeredBlockModel::Describe(fields);
    fields("MyGeneratorType", MyGeneratorType);
    fields("Charges", Charges);
    fields("SpawnCount", SpawnCount);
}

std::string GeneratorModel::ShortName() const {
    return "generator_" + engine::ToLower(engine::NameOf(MyGeneratorType));
}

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
    Breaks = Charges;
    Events.Invoke(&PieceEvents::BreakEvent, 0);
    return true;
}

std::shared_ptr<BlockTable> GeneratorModel::LootSpawnPool() const {
    auto of = [](std::initializer_list<BlockPtr> blocks) {
        auto pool = engine::MakeRecycled<BlockTable>();
        pool->reserve(blocks.size());
        for (auto& block : blocks) pool->push_back({block, 1 / float(blocks.size())});
        return pool;
    };
    switch (MyGeneratorType) {
    case GeneratorType::LINE_BREAKER:
        return of({engine::MakeRecycled<ColumnBreakerModel>(), engine::MakeRecycled<RowBreakerModel>()});
    case GeneratorType::X_BREAKER: return of({engine::MakeRecycled<XBreakerModel>()});
    case GeneratorType::BOMB_BREAKER: return of({engine::MakeRecycled<BombBreakerModel>()});
    case GeneratorType::ROCKET: return of({engine::MakeRecycled<RocketBreakerModel>()});
    case GeneratorType::RAINBOW: return of({engine::MakeRecycled<BlockModel>(BlockColors::NONE, BlockTypes::RAINBOW)});
    case GeneratorType::SHOE: return of({engine::MakeRecycled<ShoeBreakerModel>()});
    }
    return nullptr;
}

bool Generators::SpreadLootFromGenerators() {
    bool any = false;
    for (auto& generator : OnBoard) any |= generator->DropLoot();
    return any;
}
void Generators::DeactivateGenerators() {
    Board.ForAllActiveTiles([](TileModel& tile) {
        if (auto* generator = tile.GetGenerator()) generator->IsActive = false;
    });
}
