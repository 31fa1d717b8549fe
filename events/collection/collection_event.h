#pragma once
#include "app/config/events/collection_config.h"
#include "events/social_event.h"

// An event that counts pieces which break on the board. They are the player's once the level is won.
class SocialCollectionEvent : public SocialEvent {
public:
    // What a turn has brought: the kind, and how many.
    OzmEvent<std::string, int> SendFeedbackEvent;

    // A piece was broken, or something else was collected. Its name.
    virtual void Collect(std::string_view blockName) = 0;

    // The board has settled.
    virtual void ResetCollectedForFeedback() = 0;

    // What the present level has brought so far.
    int LevelProgress() const { return _levelProgress; }

    void HandleLevelStart(const CurrentLevel& level) override;

protected:
    SocialCollectionEvent(SocialEventConfig config, bool newLevelsOnly)
        : SocialEvent(std::move(config)), _newLevelsOnly(newLevelsOnly) {}

    bool canCollect() const;

    // Who leaves the level loses what it has brought.
    void WarnOfLoss(const std::string& goal, std::function<void()> accept, std::function<void()> decline) const;

    void ClearLevel() {
        _levelProgress = _collectedForFeedbackCount = 0;
        _isCounted = false;
    }

    int _levelProgress = 0, _collectedForFeedbackCount = 0;

private:
    bool _newLevelsOnly;

    // Is told at the start of a level: one that was just won is no longer new, and the win that leads to the event is
    // recorded while its last pieces still break.
    bool _isCounted = false;
};

// Each stage wants pieces of one kind, and pays when a level is won with enough of them. After the last one something may
// be bought as well.
class CollectionEvent : public SocialCollectionEvent, public ICollectionEvent {
public:
    explicit CollectionEvent(CollectionEventConfig config);

    // The one that runs.
    static engine::Ref<CollectionEvent> Get();

    std::string Name() const override { return "Collection Event"; }
    void SetActive(bool active) override;

    bool GoalsMet() const override { return !_tiers.empty() && !GetActiveTier(); }
    bool CanShowIntro() const override { return SocialEvent::CanShowIntro() && !GoalsMet(); }
    void ShowIntro() override;

    // Its badge was tapped: only the pictures.
    void ShowEventInfo() override;

    bool CanShowRewards() const override;
    void ShowRewards() override;

    void Collect(std::string_view blockName) override;
    void ResetCollectedForFeedback() override;
    void HandleLevelWon(const CurrentLevel&) override { Keep(_levelProgress); }
    void HandleLevelComplete(bool won, const CurrentLevel& level) override;

    // Whether the present stage still needs such a piece.
    bool Needs(std::string_view blockName) const;

    bool ShouldWarnOnGameEnd() const override { return IsActive() && LevelProgress() > 0; }
    void ShowWarningOnGameEnd(std::function<void()> accept, std::function<void()> decline) override;

    const std::vector<CollectionTier>& Tiers() const { return _tiers; }

    // The stage that counts now. Null after the last one.
    const CollectionTier* GetActiveTier() const;
    const CollectionGoal* GetActiveGoal() const;
    int ActiveIndex() const override { return _activeIndex; }

    std::vector<std::shared_ptr<RedeemableItem>> UpsellRewards() const override;

    // Whether the store has a product for it.
    bool HasOffer() const;

    // It was bought.
    bool Upsold = false;

    void PrintEventStatus() const override;

protected:
    gs::data::Dictionary ToPersistedObject() const override;
    void LoadPersistedData() override;

private:
    bool IsWanted(std::string_view blockName) const;
    void FillStage(int pieces);

    std::vector<CollectionTier> _tiers;
    std::vector<SerializedRedeemableItem> _upsellRewards;
    std::string _productId;
    int _activeIndex = 0;
};
