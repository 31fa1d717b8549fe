#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "engine/render/text/label.h"
#include "engine/ui/layout.h"
#include <memory>

namespace engine {
class Picture;
}

// What the player owns, at the top of the screen: coins and leaves. Menus show the counters that they need, and let
// rewards fly to them:
//     ResourcesHUD::ShowTypes({ResourceType::Leaves});
// The HUD of the world makes the bar and owns it. Without one nothing happens.
class ResourcesHUD : public Component {
public:
    using Types = std::vector<ResourceType>;

    // ---------------------------------------------------------------- The bar of the HUD: resources_hud_bar.cpp
    // Coins and leaves, or nothing.
    static void ShowAll(bool show);

    // These and no others. They can wait until a menu that closes has faded: whoever asks finds them shown, and a later
    // call counts.
    static void ShowTypes(const Types& types, float delay = 0);
    static Types GetActiveTypes();

    // Shows those from before a menu again, once it has gone. Who has the world back by then sees all.
    static void Restore(const Types& types, float delay = 0);

    // Shows fewer leaves than the player has, so that the missing ones can fly in or out. Without `remove` it shows the
    // true balance again.
    static void FakeLeafRemove(bool remove, int cost);

    // Where rewards fly to: (0, 0, 0) without a bar.
    static Vector3 GetLeavesPosition();
    static Vector3 GetGoldPosition();

    // The same place for what flies in the world.
    static Vector3 GetHUDScreenPos(ResourceType type);

    // Only coins have one.
    static std::shared_ptr<engine::Picture> GetResourceSprite(ResourceType type);

    // The coins keep their number while others still fly to them. Those that the player has already, but that are still
    // to be seen flying, are left out.
    static void PauseCoinUpdate(int stillFlying = 0);
    static void ResumeCoinUpdate();

    // For so many seconds. Another pause takes its place, so that the counter waits for the last coins.
    static void PauseCoinUpdateFor(float seconds);

    // ---------------------------------------------------------------- A bar
    void HideAll();
    void Show(const Types& types, float delay = 0);
    void ShowGold(bool show, float delay = 0);
    void ShowLeaves(bool show, float delay = 0);
    void ShowSpecial(bool show);

    // Players have no keys in this game.
    void ShowKeys(bool show);

    Types getActiveTypesList() const;
    Vector3 GetLeafIconPosition() const;

    // Writes all balances as they are.
    void UpdateAllText();
    void SetOrder(int order);

    // Whether a press may open the store.
    static bool isStoreClickable();

    // These explain what the counter is good for.
    void LeavesPressed();
    void EventCurrencyPressed();

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    Ref<engine::UIRect> CoinPanel, LeavesPanel, KeyPanel, SpecialPanel, CoinIcon, LeavesIcon;
    Ref<SceneObject> LeafIcon;
    Ref<engine::Label> CoinsText, LeavesText, SpecialText, KeyText;

    // The panels in a row, in the group on the left. The other group is on the right.
    Ref<engine::LineLayout> Layout;
    Ref<engine::UIRect> LayoutRect, LayoutRectRight;

    // What moves to the side in a level, where the middle belongs to the animal.
    Ref<engine::UIRect> Place;

private:
    void OnCoinsChanged();
    void OnLeavesChanged();
    void OnSpecialsChanged();
    void UnregisterCoinUpdate();
    void LeaveOutCoins(int coins);
    void ReRegisterCoinUpdate();
    void WriteLeaves(int leaves);
    void UpdateTopPanelPositions();
    void UpdateTopPanelSizes();
    void JoinUICamera();

    engine::Tween _coinsLand, _coinsLeave, _leavesLeave;
    bool _pauseUpdateCoins = false, _forceLeftToRightLanguage = true;
};
