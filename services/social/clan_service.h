#pragma once
#include "core/events/event.h"
#include <memory>
#include <string>

struct ClanModel {
    std::string UniqueID, ClanName, Badge;
};

// The player's clan, and the search for one.
class IClanService {
public:
    virtual ~IClanService() = default;

    // None when the player is in no clan.
    virtual std::shared_ptr<ClanModel> MyClan() const { return nullptr; }

    // Another clan, or other members.
    OzmEvent<> MyClanUpdatedEvent;
};
