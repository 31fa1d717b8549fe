#pragma once
#include "core/events/event.h"
#include <functional>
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

    // None when there is no such clan.
    virtual void Fetch(const std::string& /*clanId*/, const std::function<void(std::shared_ptr<ClanModel>)>& callback) {
        callback(nullptr);
    }

    // Both answer whether that worked.
    virtual void Join(const ClanModel& /*clan*/, const std::function<void(bool)>& callback) { callback(false); }
    virtual void Leave(const std::function<void(bool)>& callback) { callback(false); }

    // Another clan, or other members.
    OzmEvent<> MyClanUpdatedEvent;
};
