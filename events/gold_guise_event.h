#pragma once
#include "app/config/events/gold_guise_config.h"
#include "events/social_event.h"

class BlockModel;

// The player earns a golden animal: each toy that is found in the levels of the event is gold. From half of the goal on
// the animal can be bought, and gets cheaper with what is found.
class GoldGuiseEvent : public SocialEvent {
public:
    explicit GoldGuiseEvent(GoldGuiseEventConfig config);
    ~GoldGuiseEvent() override;

    // The one that runs, or none.
    static engine::Ref<GoldGuiseEvent> Get();

    const GoldGuiseEventConfig& Config() const { return _gold; }
    int GoldProgress() const { return _currentGold; }
    float GetFillPercentage() const;

    // What the animal costs now.
    int Price() const;

    // One of its levels.
    std::string PickLevel() const;

    // The player has got the animal.
    void Collect();
    bool Purchase();

    // For developers: some more gold.
    void Debug_Collect();

    std::string Name() const override;
    void Init() override;
    bool GoalsMet() const override { return _gold.GoldGoal > 0 && _currentGold >= _gold.GoldGoal; }
    bool IsComplete() const override { return RewardsReceived(); }

    // Who has found all the gold still gets the animal after the last day. One that only a later version of the game
    // knows waits for that.
    bool IsActive() const override;
    void ShowIntro() override;
    void ShowRewards() override;
    void ShowEventInfo() override;
    void HandleLevelStart(const CurrentLevel& level) override;
    void HandleLevelWon(const CurrentLevel& level) override;
    void HandleLevelComplete(bool won, const CurrentLevel& level) override;
    void SetActive(bool active) override;

protected:
    gs::data::Dictionary ToPersistedObject() const override;
    void LoadPersistedData() override;

private:
    void handlePopsicleCollected(const std::shared_ptr<BlockModel>&) { _levelProgress++; }
    void FavorAnimal();
    GoldGuiseEventConfig _gold;
    int _currentGold = 0, _levelProgress = 0;

    // One of its levels is in play. It counts also when the last day ends meanwhile.
    bool _isPlayed = false;
};
