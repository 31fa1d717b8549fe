#pragma once
#include "events/event_menu.h"

class RewardCluster;
namespace engine {
class Image;
}

// The stages of a streak, with all that each brings into the next level. Lists have an entry for each stage.
class WinStreakEventMenu : public EventMenu {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Around a level it only leads on.
    void SetFromPostGame();

    Ref<SceneObject> PlayButton, ContinueButton;
    std::vector<Ref<SceneObject>> Glows, Sparkles;
    std::vector<Ref<engine::Image>> CheckMarks, Trophies;
    std::vector<Ref<RewardCluster>> RewardClusters;

    // After a level that has ended a row, some parts stand in for others: nobody cheers.
    std::vector<Ref<SceneObject>> ForLost, ForOthers;

protected:
    Ref<BaseEvent> Event() const override;
    OzmEvent<>& StatusChanged() const override;
    void Fill() override;

private:
    void DropTrophy(const Ref<engine::Image>& trophy);
};
