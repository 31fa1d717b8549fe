#pragma once
#include "events/base_event.h"
#include "events/social_event.h"

class TeamCollectionEvent;

// All live events. The configuration names them; each keeps what it knows in the player's state. There are two kinds:
// those with a single window (SocialEvent), which this service turns on and off, and those with a schedule (BaseEvent),
// which begin once the player is in the world and then look after themselves.
//     if (auto event = ProgressionEvent::instance()) event->Tapped();
class SocialEventsManager : public engine::Owner, public ISocialEventsManager {
public:
    // None when another service stands in its place.
    static engine::Ref<SocialEventsManager> instance();

    SocialEventsManager();
    ~SocialEventsManager() override;

    void Init() override;
    void LoadData() override;
    void InitScheduledEvents() override;
    void InitWaitingEvents() override;

    void OpenEvent(std::string_view link) override;

    void StartLevel(const CurrentLevel& level) override;
    void WinLevel(const CurrentLevel& level) override;
    void CompleteLevel(bool won, const CurrentLevel& level) override;
    void Collect(std::string_view name) override;
    void CollectFeedback() override;
    bool Needs(const BlockModel& piece) const override;
    bool WarnOnGameEnd(const Answer& accept, const Answer& decline) override;
    void ChainEventDialogs() override;
    void ChainEventRewards() override;

    Events GetActiveEvents() const override;

    // One of each kind at most.
    Events GetUpcomingEvents() const override;
    Events GetRunningEvents() const override;

    // What the player's clan takes part in. The challenge service makes these.
    std::vector<std::shared_ptr<TeamCollectionEvent>> GetTeamEvents() const;

    std::vector<PrefailData> GetPrefailData() const override;
    std::optional<LevelMedal> GetLevelMedal() const override;
    std::vector<PrefailData> GetLevelGains() const override;
    bool IsPendingPostGameRewards() const override;
    std::string EndOfContentLevel() const override;
    int EndOfContentBestScore() const override;
    bool IsEndOfContentTimeOver() const override;
    ICollectionEvent* CollectionEvent() override;
    ICatwalkEvent* CatwalkEvent() override;
    IMineEvent* MineEvent() override;

    // In the order in which the configuration names them. There are some that don't run.
    using ScheduledEvent = std::shared_ptr<BaseEvent>;
    std::vector<ScheduledEvent> GetScheduledEventsList() const;

    // The first of exactly this class that runs.
    template <class T> engine::Ref<T> GetActiveScheduledEvent() const {
        return static_cast<T*>(Find(typeid(T), [](const BaseEvent& event) { return event.IsActive(); }));
    }

    // The first of exactly this class, also when it doesn't run.
    template <class T> engine::Ref<T> GetScheduledEvent() const {
        return static_cast<T*>(Find(typeid(T), [](const BaseEvent&) { return true; }));
    }

    // All events of a class count under the same keys. So only one of them counts a level, and pays: the one that runs,
    // or else the one that ran last, or the first.
    bool IsInCharge(const BaseEvent& event) const;

    // Whether one of a class still has to pay something.
    bool IsOwed(const std::type_info& kind) const;

    template <class T> engine::Ref<T> GetActiveEvent() const {
        for (auto& owned : _events) {
            SocialEvent& event = *owned;
            if (typeid(event) == typeid(T) && event.IsActive()) return static_cast<T*>(&event);
        }
        return nullptr;
    }

    // Finds it also while there is no network.
    template <class T> engine::Ref<T> GetOpenEvent() const {
        for (auto& owned : _events) {
            SocialEvent& event = *owned;
            if (typeid(event) == typeid(T) && event.IsOpen()) return static_cast<T*>(&event);
        }
        return nullptr;
    }

    // The races that the server offers. Its answers come here.
    void SetPVPEvents(const gs::data::Dictionary& answer);
    bool HasPVPEvent(std::string_view eventId) const { return bool(GetPVPEvent(eventId)); }
    gs::data::Dictionary GetPVPEvent(std::string_view eventId) const;
    std::vector<SerializedRedeemableItem> GetRewardsForPVPEvent(std::string_view eventId) const;

private:
    void LoadEventData();
    void CreateScheduledEvents();

    // Those with a single window, also those of the clan.
    std::vector<std::shared_ptr<SocialEvent>> AllSocialEvents() const;

    // A request that fails, as without a network, is repeated after each level but those of the endless path.
    void AskForPVPEvents();

    // Also a day after the last answer: the server names only the next race, and the game may stay open for weeks.
    bool LacksPVPEvents() const;

    // Makes the races that the server lists, the earliest first.
    void InitPVPEvents();
    void RemoveOldPVPEvents();
    void onTick();
    void onStateChanged();

    BaseEvent* Find(const std::type_info& kind, bool (*isWanted)(const BaseEvent&)) const;

    // In both lists the events of one class stand together.
    std::vector<std::shared_ptr<SocialEvent>> _events;
    std::vector<ScheduledEvent> _scheduledEvents;

    // The server's last answer.
    gs::data::Dictionary _pvpData;
    bool _lacksPVPEvents = false;
    std::int64_t _askedForPVPEvents = 0;

    // The configuration has changed, while events were in use.
    bool _hasNewConfig = false;
};
