#pragma once
#include "core/engine.h"

// Lifts parts of a screen above the dark of a tutorial, and puts them back. A screen without such parts has the plain
// form, which lifts nothing.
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

    virtual void MoveToForegroundCanvas(MoveableTutorialItem) {}
    virtual bool IsOnForegroundLayer(MoveableTutorialItem) const { return false; }
    virtual bool HasItems() const { return false; }
    virtual void RestoreAllItemsToOriginalHierarchy() {}
};
