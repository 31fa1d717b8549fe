#pragma once
#include "board/level/files/weights.h"
#include "board/model/mechanic.h"
#include "board/obstacles/layered_blocks.h"

// Is charged by hits, and then showers the board with special pieces.
class GeneratorModel : public LayeredBlockModel {
public:
    ENGINE_INNER_ENUM(GeneratorType, LINE_BREAKER, X_BREAKER, BOMB_BREAKER, ROCKET, RAINBOW, SHOE)
    static constexpr int DEFAULT_CHARGES = 3, DEFAULT_SPAWN_COUNT = 3;
    GeneratorType MyGeneratorType = GeneratorType::LINE_BREAKER;
    int Charges = DEFAULT_CHARGES, SpawnCount = DEFAULT_SPAWN_COUNT;

    // It ends when the goals are met.
    bool IsActive = true;

    GeneratorModel();
    bool Break(float delay, bool ignoreEffect) override;

    // Answers false if it isn't charged, or not on the part that is played.
    bool DropLoot();
    std::shared_ptr<BlockTable> LootSpawnPool() const;

    // For example "generator_line_breaker".
    std::string ShortName() const override;
    std::string ToString() const override { return ShortName(); }
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const GeneratorModel& from);
    void Describe(engine::Fields& fields);
};

// The generators of a board.
class Generators : public MechanicOf<GeneratorModel, TileModel::STATIONARY_LAYER> {
public:
    using MechanicOf::MechanicOf;

    // Whether any was charged. What they threw waits for Loot::ProcessLootQueue.
    bool SpreadLootFromGenerators();

    // The goals are met.
    void DeactivateGenerators();
};
