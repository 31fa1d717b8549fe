#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class BlockModel;
class CurrentLevel;
class ICollectionEvent;
class IReziRivOruruzoEvent;
class ISocialEvent;
class IZaduduvAzuzodEvent;
namespace engine {
class Picture;
}

// What an event would take from a player who loses the level.
struct PrefailData {
    std::shared_ptr<engine::Picture> Sprite;
    int Amount = 0;
};

// All live events.
class ISocialEventsManager {
public:
    virtual ~ISocialEventsManager() = default;
    virtual void Init() {}

    // The world is there: events whose time has come begin.
    virtual void InitScheduledEvents() {}

    // Those that run, and those that come next.
    using Events = std::vector<std::shared_ptr<ISocialEvent>>;
    virtual Events GetActiveEvents() const { return {}; }
    virtual Events GetUpcomingEvents() const { return {}; }

    // A link leads to an event. It opens if it is active.
    virtual void OpenEvent(std::string_view /*link*/) {}

    virtual void StartLevel(const CurrentLevel& /*level*/) {}
    virtual void CompleteLevel(bool /*won*/, const CurrentLevel& /*level*/) {}

    // Whether an event that collects pieces like this one still needs it.
    virtual bool Needs(const BlockModel& /*piece*/) const { return false; }

    // What is at stake in the present level.
    virtual std::vector<PrefailData> GetPrefailData() const { return {}; }

    // Chains the introductions and rewards that are due on GameManager->ActionFSM.
    virtual void ChainEventDialogs() {}

    // The event at the end of all levels: the next board of its path without end, or an empty text, and whether the time
    // to play is over.
    virtual std::string EndOfContentLevel() const { return {}; }
    virtual bool IsEndOfContentTimeOver() const { return false; }

    // Null where there is no such event. See services/live_events.h.
    virtual IZaduduvAzuzodEvent* ZaduduvAzuzodEvent() { return nullptr; }
    virtual IReziRivOruruzoEvent* ReziRivOruruzoEvent() { return nullptr; }
    virtual ICollectionEvent* CollectionEvent() { return nullptr; }

    // Whether an event has a reward that waits after the level.
    virtual bool IsPendingPostGameRewards() const { return false; }
};
