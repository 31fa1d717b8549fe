#pragma once
#include "events/steps/event_steps.h"
#include "ui/base_menu_controller.h"

namespace engine {
class Button;
class Canvas;
class Image;
class Label;
}

// An event is over. The player opens a chest, and up to three rewards come out. It only shows them.
class EventCompleteMenu : public BaseMenuController, public IRewardsScreen {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void InitRewards(const RewardsToShow& rewards) override;

    // The chest was tapped.
    void OpenChest();

    // Opens the chest, too, then closes the menu.
    void ButtonPressed();
    void DismissPanel();

    Ref<engine::Canvas> MainCanvas;
    Ref<engine::Label> TitleText, EventInfoText;
    Ref<engine::Button> OkayButton;
    Ref<SceneObject> ChestLocator;

    // For one, two and three rewards.
    using Icons = std::vector<Ref<engine::Image>>;
    using Labels = std::vector<Ref<engine::Label>>;
    Icons Rewards1Icons, Rewards2Icons, Rewards3Icons;
    Labels Rewards1Labels, Rewards2Labels, Rewards3Labels;

private:
    void LoadChest();
    void SetButton(const char* term);
    void LoadRewardInfo(const std::vector<std::shared_ptr<RedeemableItem>>& rewards);
    void PlayChestAnimation(std::string_view state);

    // Of the present count. None where there are no places for so many.
    const Icons* IconsOfCount() const;

    Ref<SceneObject> _chestObject;
    Ref<engine::Animator> _chestAnim;
    bool _opened = false;
    int _rewardCount = 0;
};
