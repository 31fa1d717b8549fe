#pragma once
#include "app/game/streak_events.h"
#include "events/progression/progression_event.h"

// Whoever wins in a row gets more and more into the next level. A lost level ends the row, and so does a level that is
// left or never ended: the row is taken away when a level begins, and comes back with its win. A stage names all that its
// row brings. It pays nothing else.
class WinStreakEvent : public ProgressionEvent {
public:
    static engine::Ref<WinStreakEvent> instance();

    std::string Name() const override;
    std::string EventKey() const override { return "win_streak_event"; }
    OzmEvent<>& EventStatusChanged() const override;
    void Init() override;

    bool CanCollectReward() const override { return false; }

    // The row that the player has brought into the level.
    std::optional<PrefailData> GetPrefailData() const override;

    using Bonuses = std::vector<std::shared_ptr<RedeemableItem>>;
    Bonuses GetBonusesForWins(int playerWins) const;

    // Those of the last of so many stages. Who has more than there are gets what the last one brings.
    Bonuses GetBonusesForMilestones(int completedMilestones) const;

    Bonuses GetCurrentBonuses() const { return GetBonusesForMilestones(GetMilestonesCompleted()); }

    // For the level that begins.
    Bonuses GetInLevelBonuses() const;

    // The row as it was when the present level began.
    int GetWinsBeforeLevel() const { return _playerWinsBeforeLevel; }

    // A cup for rows of one, two, and more.
    static std::shared_ptr<engine::Picture> GetSpriteForWins(int wins);

    // The last level has brought the player to a new stage, or has ended the row. Whoever shows it switches them off.
    bool newMilestoneReached = false, streakLost = false;

    // The last level has made the row longer, and nobody has seen the tortoise walk there yet.
    bool newStepReached = false;

protected:
    const char* Announcement() const override;
    void loadNewData() override;
    void registerForEvents() override;
    void unregisterForEvents() override;
    void onStartLevel(LevelLocation location) override;
    void onWinLevel(const std::string& animal, int movesLeft) override;

    // After the last stage that one stays.
    void setMilestoneForWins() override;

    // What is left of the row if the level isn't won.
    virtual int WinsAfterLoss() const { return 0; }

    // Where the board finds out what players get.
    virtual engine::Ref<IStreakEvent>& Place() const { return StreakEvents->WinStreak; }

private:
    struct Gifts : IStreakEvent {
        explicit Gifts(const WinStreakEvent& event) : event(event) {}
        Bonuses GetInLevelBonuses() const override { return event.GetInLevelBonuses(); }
        const WinStreakEvent& event;
    };
    void onLoseLevel();
    Gifts _gifts{*this};
    int _playerWinsBeforeLevel = 0;
};
