#pragma once
#include "app/store/store_daily_gift.h"
#include "core/engine.h"
#include <optional>

namespace engine {
class Animator;
class Canvas;
class Image;
class Label;
}

// Hands over the gift of the day. Coins fly to where they are counted before it closes.
class RewardSuccessMenuController : public Component {
public:
    void Init(const DailyGiftItem& gift);

    // The player gets the gift with the first press.
    void ClosePressed();

    void Describe(Fields& fields) override;
    void OnStart() override;

    Ref<engine::Canvas> MainCanvas;
    Ref<engine::Animator> MainAnim;
    Ref<engine::Image> Icon;
    Ref<engine::Label> AmountLabel;

    // Where coins fly to. Without one they fly to the bar of the HUD.
    Ref<SceneObject> Purse;

private:
    // Answers how long they fly, in seconds.
    float FlyCoins(int amount);
    void Close();

    std::optional<DailyGiftItem> _gift;
    bool _isClosing = false;
};
