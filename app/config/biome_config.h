#pragma once
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include <vector>

// The parts of the world. Numbers are stored: never change them.
ENGINE_ENUM(BiomeType, STONEY_FALLS, RAINFOREST, SAVANNAH, PINES, JUNGLE)

struct Biome {
    // The colours behind the cards of its animals, evenly spaced.
    std::vector<engine::Color> Gradient;
};

struct BiomeConfig {
    // No part of the world is described yet.
    static const Biome* GetBiome(BiomeType) { return nullptr; }
};
