#pragma once

namespace engine {
class Fields;
}

// What the player may get who pokes the animal beside the board. The chances are those after one failed poke; they grow
// with the square of the failed ones.
struct AnimalPokeConfig {
    float BoosterChance = 0, CoinsChance = 0;
    int BoosterAmount = 0, CoinsAmount = 0;

    // In hours, after each poke that was answered.
    float CooldownPeriod = 0;

    // The first level in which the animal answers.
    int UnlockLevel = 0;

    void Describe(engine::Fields& fields);
};
