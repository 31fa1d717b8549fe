#pragma once
#include "core/engine.h"
#include <memory>
#include <vector>

class ButtonAnimation;
class RedeemableItem;
namespace engine {
class Button;
class Label;
}

// The chest among the buttons around the world, which tell it when to show. It names the level that fills it next. Once
// that is reached, it says so, and a press pays; until then it opens the menu that tells of it.
class SpiritChestButton : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    void SetVisible(bool show);
    void Pressed();

    // Explains the chest to a player who has filled it for the first time.
    void StartTutorial();

    // Shown while rewards wait.
    Ref<SceneObject> Notice;

    Ref<engine::Button> ButtonClick;
    Ref<engine::Label> MilestoneText;
    Ref<class ButtonAnimation> ButtonAnimation;

private:
    void setMilestoneText(int level);
    void setIsRewardReady();
    void SetNoticeVisible(bool visible);
    void onWinLevel(const std::string& animal, int movesLeft);
    void GiveRewards();
    std::vector<std::shared_ptr<RedeemableItem>> giveRewardForLevel(int level);
    void OpenMenu();

    // The player has opened the chest after this button explained it.
    void EndTutorial();
    bool _tutorialPlayed = false;
};
