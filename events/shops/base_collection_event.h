#pragma once
#include "app/player/player_state.h"
#include "core/constants/level_kinds.h"
#include "events/base_event.h"

class BlockModel;

// An event in which players collect pieces of a kind on the board. What a level brings counts once it is won.
class BaseCollectionEvent : public BaseEvent {
public:
    static constexpr auto PROGRESS_KEY = ".p";

    // Raised when the board has come to rest: the kind of pieces, and how many were collected since the last time.
    OzmEvent<std::string, int> FeedbackEvent;

    // With all levels that were won in this run, and in the present level.
    int NumCollected = 0, LevelProgress = 0;

    void SetCollected(int count) {
        NumCollected = count;
        PlayerState::SetValue(EventKey() + PROGRESS_KEY, count);
    }
    int GetCollected() const { return PlayerState::GetInt(EventKey() + PROGRESS_KEY); }

    void Refresh() override {
        if (NumCollected == GetCollected()) return;
        loadExistingData();
        // The other device may not know of the present run. Then one begins.
        _isActive = _isActive && IsActive();
    }

    // No server knows these events, and what they show changes with their goal.
    std::string EventId() const override { return {}; }
    std::shared_ptr<engine::Picture> GetIcon() const override { return nullptr; }

    // Whether finds count in the present level. A run on the endless path isn't won, and brings none.
    bool IsCollecting() const;

    // The last goal of the present level is met. What still breaks there, up to the end of the feast, counts at once.
    static bool IsLevelWon();

    virtual bool IsGoalReached() const = 0;
    virtual std::shared_ptr<engine::Picture> GetGoalSprite() const = 0;

protected:
    // A run begins with new data.
    void StartEvent() override {}

    void registerForEvents() override;
    void unregisterForEvents() override;
    virtual void onCollect(const std::shared_ptr<BlockModel>& piece, const std::string& animal) = 0;
    virtual void onFeedback() = 0;
    virtual void onWinLevel(const std::string& animal, int movesLeft) = 0;
    virtual void onLoseLevel() = 0;
    virtual void onStartLevel(LevelLocation location) = 0;

    // Its window has closed. One that opens later than tomorrow was noted with a wrong clock.
    bool IsTimeOver() const;

    // A notice at that moment, unless it has passed.
    std::vector<NotificationDispatchInfo> NoticeAt(std::int64_t moment, const DynamicDelayNotificationData& data,
                                                   const std::string& imageUrl, const char* link) const;

    // The picture that the configuration has for a notice, or the other one.
    static std::string PictureOf(const DynamicDelayNotificationData& data, const std::string& otherwise);

    // Since the board rested last, and the kind of the last one.
    int _numFeedback = 0;
    std::string _lastPiece;
};
