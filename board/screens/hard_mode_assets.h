#pragma once
#include "core/engine.h"

enum class LevelDifficulty : int;

// Dresses a screen for a hard level. It does so when it is created, for the level that is entered, or when somebody asks
// for it. What is dressed once stays so.
class HardModeAssets : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void InitHardMode();
    void InitWithDifficulty(LevelDifficulty difficulty);

    // The first are there on easy levels only.
    std::vector<Ref<SceneObject>> ItemsToTurnOff, HardModeItems, SuperHardModeItems;

    // Waits until somebody asks.
    bool ManualInit = false;
};
