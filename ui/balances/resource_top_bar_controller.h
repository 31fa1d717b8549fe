#pragma once
#include "core/engine.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"

class WorldButtons;

// A simpler bar of the player's balances, for menus in which coins are spent (Interface/Purse.template): its panels have
// fixed places, and its numbers change at once.
class ResourceTopBarController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    Ref<WorldButtons> BarController;
    Ref<engine::UIRect> GoldPanel, LeavesPanel, SpecialPanel;
    Ref<engine::Label> CoinsText, LeavesText, SpecialText;

private:
    // Smaller on square screens.
    void AspectCheck();
    void OnCoinsChanged();
    void OnLeavesChanged();
    void OnSpecialsChanged();
    void UpdateTopPanelSizes();
};
