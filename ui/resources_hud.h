#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"

// What the player owns, at the top of the screen: coins and leaves. Menus show the counters that they need, and let
// rewards fly to them:
//     ResourcesHUD::ShowTypes({ResourceType::Leaves});
// StatusMenu makes the bar and owns it. Without one nothing happens.
class ResourcesHUD : public Component {
public:
    // Coins and leaves, or nothing.
    static void ShowAll(bool show);

    // These and no others.
    static void ShowTypes(const std::vector<ResourceType>& types);
    static std::vector<ResourceType> GetActiveTypes();

    // Shows fewer leaves than the player has, so that the missing ones can fly in or out. Without `remove` it shows the
    // true balance again.
    static void FakeLeafRemove(bool remove, int cost);

    // Where rewards fly to: (0, 0, 0) without a bar.
    static Vector3 GetLeavesPosition();
    static Vector3 GetGoldPosition();

    // The coins keep their number while others still fly to them.
    static void PauseCoinUpdate();
    static void ResumeCoinUpdate();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    Ref<engine::UIRect> CoinPanel, LeavesPanel, CoinIcon, LeavesIcon;
    Ref<engine::Label> CoinsText, LeavesText;

    // Holds the panels.
    Ref<engine::UIRect> Layout;

private:
    void Show(const std::vector<ResourceType>& types);
    void ShowPanel(const Ref<engine::UIRect>& panel, bool show, float delay);
    void OnCoinsChanged();
    void OnLeavesChanged();
    void WriteLeaves(int leaves);
    void JoinUICamera();

    bool _pauseUpdateCoins = false;
    int _shownCoins = 0, _shownLeaves = 0;
};
