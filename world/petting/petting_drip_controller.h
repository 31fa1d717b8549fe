#pragma once
#include "app/config/world/petting_drips_config.h"
#include "core/engine.h"
#include "gs/data/value.h"
#include <functional>

// Stands on whoever may have a small present for the player: an animal, or a mended place with a coin over it.
//     drip->TryReward([lion] { lion->GoOn(); });
class PettingDripController : public Component {
public:
    PettingDripType type = PettingDripType::Characters;

    // The one that the tutorial of its kind points at.
    bool isTutorialNode = false;

    // The next touch gives a present for certain.
    bool overrideChance = false;

    // When the player had the last present of this kind. The earliest date means never.
    gs::data::DateTime cooldownStart;

    // Gives a present when one is due. The player has it at once; the callback comes when it has been shown, and never
    // inside the call.
    bool TryReward(std::function<void()> callback);

    // Whether the pause after the last present is over.
    bool CheckCooldown();

    // From where a present flies.
    Vector3 Center() const;
};
