#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class BlockModel;
class CurrentLevel;
class ICollectionEvent;
class IMineEvent;
class ISocialEvent;
class ICatwalkEvent;
namespace engine {
class Picture;
}

// What an event would take from a player who loses the level.
struct PrefailData {
    std::shared_ptr<engine::Picture> Sprite;
    int Amount = 0;
};

// What the present level is worth in an event: a medal, or some books.
struct LevelMedal {
    std::shared_ptr<engine::Picture> Sprite;
    std::string Text;

    // 0 where there is nothing to count.
    int Amount = 0;
};

// All live events.
class ISocialEventsManager {
public:
    virtual ~ISocialEventsManager() = default;
    virtual void Init() {}

    // The player's state begins anew, and so do all events.
    virtual void LoadData() {}

    // The world is there: events whose time has come begin.
    virtual void InitScheduledEvents() {}

    // After a level: those events that had to wait for a clock that can be trusted.
    virtual void InitWaitingEvents() {}

    // Those that run, and those that come next.
    using Events = std::vector<std::shared_ptr<ISocialEvent>>;
    virtual Events GetActiveEvents() const { return {}; }
    virtual Events GetUpcomingEvents() const { return {}; }

    // All that run, also those that come again each week.
    virtual Events GetRunningEvents() const { return GetActiveEvents(); }

    // A link leads to an event. It opens if it is active.
    virtual void OpenEvent(std::string_view /*link*/) {}

    virtual void StartLevel(const CurrentLevel& /*level*/) {}

    // The last goal is met. Then comes the feast, and then CompleteLevel, unless the app ends before.
    virtual void WinLevel(const CurrentLevel& /*level*/) {}
    virtual void CompleteLevel(bool /*won*/, const CurrentLevel& /*level*/) {}

    // A piece was collected, or an animal: its name. And the board has settled after a move.
    virtual void Collect(std::string_view /*name*/) {}
    virtual void CollectFeedback() {}

    // Whoever wants to leave the level is asked, when that would cost something. False when nobody asks; then no
    // callback comes either.
    using Answer = std::function<void()>;
    virtual bool WarnOnGameEnd(const Answer& /*accept*/, const Answer& /*decline*/) { return false; }

    // Whether an event that collects pieces like this one still needs it.
    virtual bool Needs(const BlockModel& /*piece*/) const { return false; }

    // What is at stake in the present level, and what its goals say of it.
    virtual std::vector<PrefailData> GetPrefailData() const { return {}; }
    virtual std::optional<LevelMedal> GetLevelMedal() const { return std::nullopt; }

    // What the level that was won has added to events, in the order of their badges.
    virtual std::vector<PrefailData> GetLevelGains() const { return {}; }

    // Chains the introductions and rewards that are due on GameManager->ActionFSM.
    virtual void ChainEventDialogs() {}

    // Chains there, too, what the player has earned with the levels that were won.
    virtual void ChainEventRewards() {}

    // The event at the end of all levels: the next board of its path without end, or an empty text, whether the time to
    // play is over, and the steps of the player's best run.
    virtual std::string EndOfContentLevel() const { return {}; }
    virtual int EndOfContentBestScore() const { return 0; }
    virtual bool IsEndOfContentTimeOver() const { return false; }

    // Null where there is no such event. See services/live_events.h.
    virtual ICatwalkEvent* CatwalkEvent() { return nullptr; }
    virtual IMineEvent* MineEvent() { return nullptr; }
    virtual ICollectionEvent* CollectionEvent() { return nullptr; }

    // Whether an event has a reward that waits after the level.
    virtual bool IsPendingPostGameRewards() const { return false; }
};
