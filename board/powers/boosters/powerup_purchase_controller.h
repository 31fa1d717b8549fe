#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"

class BoosterGameModel;
namespace engine {
class Button;
class Canvas;
class Label;
}

// Sells a booster during a level: what it does, and what it costs.
class PowerupPurchaseController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Init(BoosterGameModel& booster);
    void PurchasePressed();
    void ClosePressed();

    Ref<engine::Canvas> MyCanvas;
    Ref<engine::Label> TitleLabel, DescriptionLabel, CostLabel;
    Ref<SceneObject> PowerUpBanner_Single, PowerUpBanner_Bomb, PowerUpBanner_Rainbow, PowerUpBanner_Cross,
        PowerUpBanner_Meter, PowerUpBanner_Swap;
    Ref<engine::Button> PurchaseButton;

private:
    void ShowBooster(BoosterType type);
    void SetUsable(bool isUsable);

    // It belongs to the controller of the boosters, which may go first.
    BoosterGameModel* _booster = nullptr;

    // That of the level that opened the menu.
    Ref<class BoardModel> _board;

    // Most banners show the animal that stands beside the board.
    Ref<class BoardAnimalAnimations> _boardAnimal;
};
