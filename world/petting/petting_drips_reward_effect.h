#pragma once
#include "core/engine.h"
#include <functional>

class PettingDripController;
namespace engine {
class Picture;
class UIRect;
}

// A present from the world flies from where it was found to the middle of the screen.
//     auto effect = PettingDripsRewardEffect::Create();
//     effect->SetCorrectStartPosition(drip);
//     effect->Play("Coins", 15, [] { ShowMenu(); });
class PettingDripsRewardEffect : public Component {
public:
    // Over the HUD of the world. None without one.
    static Ref<PettingDripsRewardEffect> Create();

    void SetCorrectStartPosition(const PettingDripController& target);

    // It goes by itself. The callback comes in any case, and never inside the call.
    void Play(std::string_view rewardName, int amount, std::function<void()> callback);

    // None for a reward that has no picture here.
    std::shared_ptr<engine::Picture> GetRewardSprite(std::string_view rewardName) const;

    void Describe(Fields& fields) override;

    Ref<engine::UIRect> Canvas, StartPosition, Center;
    std::shared_ptr<engine::Picture> CoinsSprite;

    // Each name has its picture at the same place of the other list.
    std::vector<std::shared_ptr<engine::Picture>> InGameBoosterIcons, PregameBoosterIcons;
    std::vector<std::string> InGameBoosterNames, PregameBoosterNames;

private:
    // Answers how many seconds the pictures fly.
    float Fly(std::string_view rewardName, int amount);
};
