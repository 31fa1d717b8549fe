#pragma once
#include "app/config/events/end_of_content_config.h"
#include "events/endless/pvp_event.h"

class InfinitePathTracker;

// A race on a path without end: board follows on board as long as there are moves, and each step counts. The best run is
// what the others see.
class EndOfContentEvent : public PVPEvent {
public:
    explicit EndOfContentEvent(EndOfContentEventConfig config);

    // The one that runs, or none.
    static engine::Ref<EndOfContentEvent> Get();

    // The one that named the last board, also when the app has slept over its end. Without it, the one that runs.
    static engine::Ref<EndOfContentEvent> Played();

    const EndOfContentEventConfig& Config() const { return _path; }

    // Steps of the player's best run.
    int BestScore() const;

    // No new run may begin, or no board is played any more.
    bool IsStartTimeOver() const;
    bool IsPlayTimeOver() const;

    // Seconds until then. 0 outside of the time that they count.
    std::int64_t StartTimeLeft() const { return TimeLeftBefore(_path.StartGameBuffer); }
    std::int64_t PlayTimeLeft() const { return TimeLeftBefore(_path.EndGameBuffer); }

    // The next board of the run in play, or the first of a new one. Empty when no boards are named.
    std::string GetLevelName();

    // A run has ended.
    void CompleteLevel(const InfinitePathTracker* tracker);

    // Whoever comes first gets the finest box.
    static GiftBoxType GetGiftBoxTypeFromRank(int rank);

    // For developers: what a rank is worth, without an end.
    void DEBUG_GiveRewards(int rank);

    std::string Name() const override;
    void Init() override;
    void InitFromJson(const std::string& eventId, const gs::data::Dictionary& entry) override;
    bool IsActive() const override;
    bool GoalsMet() const override;

    // 0 also for players who can't take part.
    std::int64_t TimeToStart() const override;
    void ShowIntro() override;
    void ShowEventInfo() override;
    bool CanShowIntro() const override;
    bool CanShowRewards() const override;
    void SetActive(bool active) override;
    void PrintEventStatus() const override;

protected:
    void successClaimReward(const gs::data::Dictionary& answer) override;

private:
    bool IsOpenToPlayer() const;
    std::int64_t TimeLeftBefore(int buffer) const;
    const std::vector<std::string>& ChooseLevels();
    EndOfContentEventConfig _path;

    // Of the run in play.
    bool _usedDesperation = false;
    std::string _prevLevel;
};
