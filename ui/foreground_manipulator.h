#pragma once
#include "core/engine.h"

namespace engine {
class Camera;
class UIRect;
}

// Lifts parts of a screen above the dark of a tutorial, where they are bright and can be pressed, and puts them back. It
// stands on that screen, whose template names the parts that tutorials may talk about.
class ForegroundManipulator : public Component {
public:
    // What tutorials can talk about. Panels name it.
    ENGINE_INNER_ENUM(MoveableTutorialItem, Invalid, RocketBooster, LineBooster, RainbowBooster, BoosterMeter,
                      AnimalSelectButton, MapPlayButton, AnimalSwapAnimalEntry, PregamePlayButton, FoodStoreButton,
                      InteractButton, PregameAltPlayButton, AnimalInfoPanel, ZoomAnimalButton, AdventureGuide,
                      FoodMainButton, RoarburstBooster, SwapAnimalBooster, FashionRewards, FashionBar,
                      FashionStyleButton, QuestButton, QuestDailyIcon, QuestFeatIcon, MovesPanel, GoalsPanel,
                      BombBooster, FirstTaskButton, PregameRainbow, PregameBomb, PregameButterfly, LiamCard,
                      SpiritChestButton, CustomizeButton, AnimalProfile, HatButton, LeavesUI)

    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Boosters get an arrow, others don't.
    void MoveToForegroundCanvas(MoveableTutorialItem item);
    void MoveToForegroundCanvas(MoveableTutorialItem item, bool hasArrow);
    bool IsOnForegroundLayer(MoveableTutorialItem item) const;
    bool HasItems() const { return !_movedItems.empty(); }

    // Each to its own place, as visible as it was, once the panel has faded.
    void RestoreAllItemsToOriginalHierarchy();

    // None for what this screen doesn't have.
    Ref<engine::UIRect> GetGameObject(MoveableTutorialItem item) const;
    Ref<SceneObject> GetTransform(MoveableTutorialItem item) const;

    // The camera that draws the screen, and shall draw what is said about it.
    Ref<engine::Camera> SeenBy() const;

    // Screens that make a part while they run set it here.
    Ref<engine::UIRect> RocketBooster, LineBooster, RainbowBooster, AnimalBoosterMeter, AnimalSelectButton,
        MapPlayButton, AnimalSwapAnimalEntry, PregamePlayButton, FoodStoreButton, InteractButton, PregameAltButton,
        AnimalInfoButton, ZoomButton, GuideButton, FoodButton, RoarburstBooster, SwapAnimalBooster, FashionRewards,
        FashionBar, FashionStyleButton, QuestButton, QuestDailyIcon, QuestFeatIcon, MovesPanel, GoalsPanel, BombBooster,
        FirstTaskButton, PregameRainbow, PregameBomb, PregameButterfly, LiamCard, SpiritChestButton, CustomizeButton,
        ProfileDetails, HatButton, LeavesUI;

    std::shared_ptr<Template> ArrowPrefab;

private:
    struct ForegroundValueLinker {
        MoveableTutorialItem Item;
        Ref<SceneObject> ItemCanvas, MovedObject;

        // What keeps its place in a row or column meanwhile. None elsewhere.
        Ref<SceneObject> Gap;

        int ChildIndex;
        bool WasActive, WasSeen, HadImage;
    };
    Ref<SceneObject> MakeCanvas(const Ref<SceneObject>& parent);
    Ref<SceneObject> LeaveGap(const engine::UIRect& item);
    void PutBack(std::vector<ForegroundValueLinker>& items);
    void PutBack(const ForegroundValueLinker& moved);
    void ShowArrow(const Ref<SceneObject>& item);

    // In the order in which they were lifted.
    std::vector<ForegroundValueLinker> _movedItems, _returningItems;

    Ref<SceneObject> _arrow;
};
