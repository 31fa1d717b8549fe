#pragma once
#include <memory>
#include <string>
#include <vector>

class QuestTracker;

// The quests of the day.
class IDailyQuestManager {
public:
    virtual ~IDailyQuestManager() = default;
    virtual void Init() {}

    // In the order in which they came. Those that were collected stay among them.
    virtual std::vector<std::shared_ptr<QuestTracker>> GetActiveQuests() const { return {}; }

    // Those of the day before may stay until the player is back in the quiet world.
    virtual bool IsOfToday(const QuestTracker& /*quest*/) const { return false; }

    virtual bool HasUnclaimedQuests() const { return false; }

    // For a badge, which only says that there is something.
    int GetNumUnclaimedQuests() const { return HasUnclaimedQuests(); }

    // Until the day ends, as a countdown.
    virtual std::string GetTimeLeft() const { return {}; }

    // For developers: the next day's set, and all that is kept of the present one.
    virtual void DEBUG_SelectNewQuests() {}
    virtual std::string DEBUG_PrintState() const { return {}; }
};
