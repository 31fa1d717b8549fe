#pragma once
#include "core/events/event.h"
#include <functional>

// Changes of what the player owns that belong together, such as a price and the goods. As long as one of these lives,
// everybody waits to hear of them:
//     PlayerChange purchase;
//     PlayerState::ConsumeByType(ResourceType::Coins, 10);
//     InventoryManager::AddPowerups(BoosterType::BOMB, 1);
// So a listener that fails takes nothing from the player. Its failure is logged, and all others still hear.
class PlayerChange {
public:
    PlayerChange();
    ~PlayerChange();
    PlayerChange(const PlayerChange&) = delete;

    // Tells of what was changed: now, or when all that belongs to it is done. Its captures must live until then.
    static void Tell(std::function<void()> notice);

    // The same for an event that lives longer than the change.
    template <class... Args> static void Raise(OzmEvent<Args...>& event, const std::type_identity_t<Args>&... args) {
        Tell([&event, args...] { event.Invoke(args...); });
    }
};
