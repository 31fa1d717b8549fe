#pragma once
#include "engine/base/global.h"
#include "engine/base/owner.h"
#include <memory>
#include <vector>

class RedeemableItem;

// A live event whose players get something into their next level for the levels that they have won.
class IStreakEvent : public engine::Owner {
public:
    virtual ~IStreakEvent() = default;
    virtual std::vector<std::shared_ptr<RedeemableItem>> GetInLevelBonuses() const = 0;
};

// Those that run now. An event puts itself here while it does.
struct RunningStreakEvents {
    engine::Ref<IStreakEvent> WinStreak, SlowAndSteady;
};
inline constinit engine::Global<RunningStreakEvents> StreakEvents;
