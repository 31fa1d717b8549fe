#pragma once
#include "events/event_menu.h"

class RewardCluster;
namespace engine {
class ScrollView;
class UIRect;
}

// A place on the tortoise's track: a step, and what whoever stands there gets.
class SlowAndSteadyMenuMilestone : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const std::vector<std::shared_ptr<class RedeemableItem>>& rewards, bool claimed, int index,
              bool isCheckpoint);

    void ShowClaimed(bool claimed);

    // The next win leads there.
    void ShowNext(bool isNext);

    Ref<SceneObject> Parent, CheckpointFlag;
    Ref<RewardCluster> RewardMilestone;

    // What goes up and down with the way.
    Ref<SceneObject> Ground;

    // Holds the rewards, and grows with them.
    Ref<engine::UIRect> Sign;
    float WiderWithEachGift = 0;

    // What shows at the next step, and at those that were reached.
    Ref<SceneObject> Next;
    std::vector<Ref<SceneObject>> Reached;
};

// The tortoise's track, a step for each won level. Whoever drags it sees the hills pass.
class SlowAndSteadyEventMenu : public EventMenu {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // The track was dragged: 0 is its start, 1 its end.
    void HandleValueChanged(float position);

    Ref<engine::Label> EventSubText;
    Ref<engine::ScrollView> ScrollRect;
    Ref<engine::UIRect> FinishLine, DirectionArrowClone, Tortuga;
    Ref<SlowAndSteadyMenuMilestone> MilestoneClone;
    std::vector<Ref<SceneObject>> Footprints;
    Ref<RewardCluster> CurrentRewards, AllCompleteRewards;

    // The land behind the track, from far to near, and how far each moves along with the whole track.
    Ref<engine::UIRect> Mountains, Bushes;
    float MountainSpeed = 20, BushSpeed = 50;

    Ref<SceneObject> AllComplete;

    // Lengths of the track, in its own units: a step, and where the tortoise, the finish and the signs stand behind it.
    float MilestoneIncrement = 150, TortugaOffset = 155, TortugaStart = 125, FinishLineOffset = 170;
    float DirectionOffset = 350, DirectionIncrement = 300;

    // Every other step lies so much higher.
    float MilestoneRise = 0;

protected:
    Ref<BaseEvent> Event() const override;
    OzmEvent<>& StatusChanged() const override;
    void Fill() override;

private:
    void LayTrack(int steps, int all);
    void PlaceTortoise(int steps, int all, const Ref<SlowAndSteadyMenuMilestone>& arrived);
    float RiseOf(int step) const { return step % 2 == 0 ? MilestoneRise : 0; }
    void ShowBonuses(int steps, int all);
    float _mountainsStart = 0, _bushesStart = 0;
};

// What a lost level would cost: the present bonuses, an arrow down, and those that would be left.
class SlowAndSteadyOOM : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    Ref<RewardCluster> RewardsCurrent, RewardsNew;
    Ref<SceneObject> DownArrow;

private:
    void ShowLoss();
};
