#pragma once
#include "core/engine.h"
#include <cstdint>

class AnimalIcon;
class ImageUpdater;
class RedeemableItem;
namespace engine {
class Image;
class Label;
}

// Where the player asks the clan for a gift: the choices, what was given and waits for the next level, or how long it is
// until the next wish.
class ClanGiftRequestPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void ShowRequestPanel();
    void ShowHasItemPanel(const RedeemableItem& gift, const std::string& giver);

    // In UTC.
    void ShowCooldown(std::int64_t nextRequest);

    // The choices in the order of GameConfig::ClanGifts.
    Ref<engine::Image> Icon1, Icon2, Icon3;

    Ref<SceneObject> RequestPanel, HasItemPanel, TimerPanel;
    Ref<engine::Label> TimerLabel, GiftGivenLabel;
    Ref<engine::Image> PendingRewardIcon;
    Ref<ImageUpdater> GifterProfileIcon;
    Ref<AnimalIcon> GifterAnimalIcon;

private:
    void Show(const Ref<SceneObject>& panel);
    void UpdateGiftIcons();
    void CountDown();
    std::int64_t _nextReset = 0;
};
