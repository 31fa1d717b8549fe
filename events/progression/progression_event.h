#pragma once
#include "app/config/events/event_configs.h"
#include "events/base_event.h"

enum class LevelLocation : int;

// Levels that the player wins bring the event from stage to stage, and each stage pays once. It ends when the last stage
// is paid, or with its window; what is earned until then is still paid afterwards, before a new run begins.
//
// Other kinds of events count something else in the same way: they override onWinLevel, and keep the stages, the rewards
// and the end.
class ProgressionEvent : public BaseEvent {
public:
    // What stands behind the event's key in the names of its values: what is counted, how many stages were paid, and that
    // nobody has told the player of the present run yet.
    static constexpr auto WINS = ".w", REWARDS = ".r", NEWS = ".news";

    // The one that runs, or none.
    static engine::Ref<ProgressionEvent> instance();

    void SetConfig(const ProgressionEventConfig& config);
    void SetConfig(const WeekdayEventConfig& config);

    std::string EventId() const override { return {}; }
    std::string EventKey() const override { return "progression_event"; }
    OzmEvent<>& EventStatusChanged() const override;
    std::shared_ptr<engine::Picture> GetIcon() const override { return nullptr; }
    void Tapped() override;
    bool IsActive() const override;
    void Refresh() override { setMilestoneForWins(); }
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData& data) override;

    // What the player has counted in this run, and how many stages were paid.
    int GetPlayerWins() const;
    void SetPlayerWins(int wins);
    int GetRewardsCollected() const;

    // The stages, by what they need.
    const std::vector<ProgressionEventMilestone>& Milestones() const { return _milestones; }

    // The next stage to reach. Null after the last one.
    const ProgressionEventMilestone* Milestone() const { return _milestone; }

    // From the stage before to the next one: what it needs, what is counted, and their share. After the last stage the
    // way is done.
    int GetWinsToCompleteMilestone() const { return _milestone ? _milestone->IncrementalWins : 0; }
    int GetWinsTowardsMilestone() const;
    float GetMilestoneProgress() const;

    // From the start to the last stage.
    int GetWinsToCompleteAllMilestones() const { return _milestones.empty() ? 0 : _milestones.back().Wins; }
    float GetTotalProgress() const;

    int GetMilestonesCompleted() const { return GetMilestonesCompletedForWins(GetPlayerWins()); }
    int GetMilestonesCompletedForWins(int wins) const;

    // The stage that needs exactly so many, or null.
    const ProgressionEventMilestone* GetMilestoneForWins(int wins) const;

    // The last one reached, or else the first.
    const ProgressionEventMilestone* GetLastMilestone() const;

    // How it stood before the last level that counted: what the stage needed, and what was counted.
    int GetLastMilestoneWins() const { return _lastMilestoneWins; }
    int GetLastWinsTowardsMilestone() const { return _lastWinsTowardsMilestone; }

    // A level has counted, and no badge has shown it yet.
    bool GetAnimatePostGameWin() const { return _animatePostGameWin; }
    void SetAnimatePostGameWin(bool animate) { _animatePostGameWin = animate; }

    // A stage is reached, and not paid.
    bool CanCollectReward() const override;

    // What the next stage to be paid brings.
    std::vector<SerializedRedeemableItem> GetRewards() const;

    // The same with all stages that are reached together with it.
    std::vector<std::shared_ptr<class RedeemableItem>> GetNextChest() const;

    // Pays it. After the last stage the event ends.
    virtual void CollectReward();

    // Opens the menu that tells of a new run, unless the player has seen one of the event since it began. Answers whether it
    // did.
    bool Announce();

    // The player sees a menu of the event, so it needs no announcement any more.
    void SetKnown();

    // What is written below such a reward, as a term, and whether it comes out of a chest.
    virtual const char* RewardText() const { return "progression_event_reward_text"; }
    virtual bool HasChest(bool /*isLastStage*/) const { return true; }

protected:
    void SetStages(std::shared_ptr<const IScheduleConfig> schedule, std::vector<ProgressionEventMilestone> milestones);

    void StartEvent() override;
    void loadExistingData() override;
    void loadNewData() override;
    void registerForEvents() override;
    void registerForNotifications() override;
    void unregisterForEvents() override;
    void onTick() override;

    // Pays and shows what is owed, now that the world is quiet.
    static void CollectRewardsAction();

    virtual void onWinLevel(const std::string& animal, int movesLeft);
    virtual void onStartLevel(LevelLocation location);
    virtual void setMilestoneForWins();

    // This event, and no other of its kind, counts the present level.
    virtual bool IsInCharge() const;

    // Then there is nothing left to win.
    virtual bool IsAllPaid() const;

    // A stage that one of its kind owes keeps all others from a new run.
    virtual bool IsOwed() const;

    // Whether a level that is won now counts.
    bool CanCount() const;

    // Adds to what is counted, and goes on to the next stage.
    void CountWins(int wins);

    // How often the present level was begun during such events. A key level counts since it was dealt.
    int GetAttempts() const;

    // A notice of the next start, or two hours before the end. None when that is past.
    std::vector<NotificationDispatchInfo> MakeNotice(const DynamicDelayNotificationData& data,
                                                     NotificationCategory start, NotificationCategory end,
                                                     const std::vector<std::string>& replacements) const;

    // The menu that tells of a new run. A tap on the badge opens the same, where the event has no other for that.
    virtual const char* Announcement() const;

    // Opens a screen of the event, which then needs no announcement any more.
    void OpenMenu(std::string menu);

    const ProgressionEventMilestone* _milestone = nullptr;
    bool _animatePostGameWin = false;

private:
    void ClearCounters();
    std::vector<ProgressionEventMilestone> _milestones;

    // They are read each second.
    std::string _winsKey, _rewardsKey;

    int _lastMilestoneWins = 0, _lastWinsTowardsMilestone = 0;
};
