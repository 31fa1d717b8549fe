#pragma once
#include "core/engine.h"
#include <string_view>

// What an animal can do on the board when its meter is full. The templates lie in content/RoarburstAbilities.

// A power that only one animal has.
class BasicRoarburstAbility : public Component {
public:
    virtual void Init(std::string_view animalName) = 0;
};

// Shows which cells the power would reach, while the player holds the animal.
class BasicRoarburstHint : public Component {
public:
    virtual void Init() = 0;
    virtual void EndHint() = 0;
};
