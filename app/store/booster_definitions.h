#pragma once
#include "core/constants/item_kinds.h"
#include "core/records/rewards.h"
#include <string_view>

// What the configuration says of boosters: from when on players have a kind, and what they get once when they reach it.
// A level below 0 is never reached; such a kind is there only where a level of the editor is tried out. What they cost stands in content/GameConfig.record,
// by the names that end in "Exchange".

// A kind of booster to use in a level. GameConfig lists them in the order of their buttons.
struct BoosterDefinition {
    BoosterType Type = BoosterType::ROCKET;

    // Among the main levels. In that level it can already be used.
    int UnlockAtLevel = 0;

    SerializedRedeemableItem OneTimeAward;
    void Describe(engine::Fields& fields);
};

// A kind of booster to take along into a level.
struct PregameBoosterDefinition {
    PregameItemType Type = PregameItemType::None;
    int UnlockLevel = 0;
    SerializedRedeemableItem OneTimeReward;
    void Describe(engine::Fields& fields);

    // None for a kind that the configuration doesn't list.
    static const PregameBoosterDefinition* GetBooster(PregameItemType type);

    bool IsUnlocked() const;
    void tryGiveOneTimeAward() const;
};

namespace PlayerState {
// Gives the award for a kind of booster, and never again.
void GiveOneTimeAward(std::string_view kind, const SerializedRedeemableItem& award);
}
