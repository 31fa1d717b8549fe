#pragma once
#include "core/constants/item_kinds.h"
#include "ui/base_menu_controller.h"

struct EffectData;
namespace engine {
class CanvasGroup;
class Image;
}

// What the board and its powers may ask of what stands around them. Moves, goals and the animal's place belong to the
// menu of the level, which stands above them: see InGameMenuController (board/screens/in_game_menu_controller.h).
class LevelMenu : public BaseMenuController {
public:
    // None without a level.
    static LevelMenu* instance();

    // Darkens the board's surroundings, or in the foreground all but the animal.
    virtual void ShowPowerupBacker(bool show, bool foreground) = 0;

    // What is seen behind the board. None before it has come.
    virtual Ref<engine::Image> GetBackgroundImage() const = 0;

    // The number of moves that are left. None without one.
    virtual Ref<SceneObject> GetMovesCounter() const = 0;

    virtual void SetPauseButtonInteractable(bool interactable) = 0;

    // ------------------------------------------------------------------ The animal
    virtual Ref<SceneObject> GetBoardAnimal() const = 0;

    // Without an animal the player's own is loaded. A booster's show hands back the one that it has borrowed.
    virtual void LoadBoardAnimal(Ref<SceneObject> animal, bool animalSwap) = 0;

    // The player's current animal comes in place of the one that is there.
    virtual void SwapAnimal() = 0;

    // It has noticed something on the board, and shows it if nothing else keeps it busy.
    virtual void LetAnimalReact() = 0;

    // Points at the animal while a booster waits for a tap on it.
    Ref<SceneObject> TapAnimalArrow;

    // ------------------------------------------------------------------ The boosters
    // Bought boosters fly to their button, and what comes with more moves to the animal.
    virtual void PlayBoostPurchaseEffect(const EffectData& effectData, Ref<SceneObject> effectSource,
                                         Ref<engine::Image> iconImage, BoosterType boosterType,
                                         Ref<engine::CanvasGroup> canvas, int count) = 0;
    virtual Ref<SceneObject> GetBoosterFXLoc(BoosterType type) const = 0;

    // Their buttons, in the order of the configuration.
    Ref<engine::CanvasGroup> PowerupPanelLandscape;
};
