#pragma once
#include "events/progression/first_win_event.h"
#include "events/progression/first_win_menus.h"

class PVPLeaderboardItem;
class MeadowRaceEvent;
struct BasicLeaderboardModel;
namespace engine {
class Emitter;
class Image;
}

// How the race stands: a lane for each runner, and below them the gifts for medals. When the player has gained a place,
// the portrait first runs on, and then the lanes change places.
class MeadowRaceMenu : public FirstWinEventMenu {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Close() override;

    // Into the next level, or back to the screen before it.
    void ResumePressed();
    void ShowRules();

    // The models of a rival's lane and of the player's own, and where they stand: from the first down.
    std::shared_ptr<Template> Lane, OwnLane;
    Ref<SceneObject> Lanes;

    // The last gift, before and after it was taken.
    Ref<SceneObject> LastRewardFinished;

protected:
    Ref<BaseEvent> Event() const override;
    OzmEvent<>& StatusChanged() const override;
    void Fill() override;

private:
    void initLeaderboard();
    void AddLane(const BasicLeaderboardModel& row, int finish);
    void Arrange(float seconds);
    std::vector<Ref<PVPLeaderboardItem>> _runners;
    Ref<MeadowRaceEvent> _event;
};

// The rules: what a try is worth, and how many medals are missing for the next gift.
class MeadowRaceInfo : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void ResumePressed();
    std::vector<Ref<engine::Label>> Points;
    Ref<engine::Label> MilestoneText;
};

// A race begins. When the player has read of it, the others are there.
class MeadowRacePopup : public EventMenu {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void ResumePressed();

protected:
    Ref<BaseEvent> Event() const override;
    OzmEvent<>& StatusChanged() const override;
};

// What the level that was won has brought. It goes by itself.
class MeadowRaceBanner : public Component {
public:
    static constexpr float NUMBER_TICK_DELAY = 0.82f;
    void Describe(Fields& fields) override;
    void OnStart() override;
    Ref<BaseMeter> Meter;
    Ref<engine::Label> Points;
    Ref<engine::Image> MedalSprite, HexSymbolImage, MedalShineImage;
    Ref<engine::Emitter> DotExplosionEffect;
    Color HexSymbolColorBronze, HexSymbolColorSilver, HexSymbolColorGold;

    // The meter and its marks.
    Ref<SceneObject> MeterProgressParent, MilestoneClone;
    float TrackLength = 0, TrackOffset = 0;

private:
    void CountUp(int points);
    void ShowMedal(Medal medal);
    void Leave();
};
