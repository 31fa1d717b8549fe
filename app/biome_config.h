#pragma once
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include <vector>

// The parts of the world. Numbers are stored: never change them.
ENGINE_ENUM(BiomeType, STONEY_FALLS, RAINFOREST, SAVANNAH, PINES, JUNGLE)

struct Biome {
    std::vector<engine::Color> Gradient; // behind the cards of its animals; evenly spaced
};

struct BiomeConfig {
    static const Biome* GetBiome(BiomeType) { return nullptr; } // none is described yet
};
