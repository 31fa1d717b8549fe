#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "core/util/vector2_int.h"
#include "ui/tutorials.h"
#include <string_view>

class BoardModel;
class FTUEObject;
class Hint;
struct AnimalData;

// Plays tutorials. Each is a chain of panels, templates in Menus/FTUE_Menu/_UsedTutorials with an FTUEObject at the top:
//     TutorialManager::instance()->PlayTutorial("BuildFTUE-1", false, true);
// On a board only what a panel allows can be touched while it shows, and the move that it waits for leads on. A level
// that is about to begin goes on when its tutorial has ended, or can't be shown.
class TutorialManager : public Tutorials {
public:
    static constexpr float FADE_IN_SECONDS = 0.25f, FADE_OUT_SECONDS = 0.1f;

    static Ref<TutorialManager> instance();
    void Describe(Fields& fields) override;
    void OnDestroyed() override { Listen(false); }

    // ------------------------------------------------------------------ Playing
    void PlayTutorial(std::string_view name, bool isSkippable, bool fadesIn) override;

    // Ends the panel that shows. Without a name the chain is over.
    void PlayNextTutorial(const std::string& name, bool isSkippable);

    using Tutorials::EndCurrentTutorial;
    void EndCurrentTutorial(bool sendAnalytics, bool despawnAnimal) override;

    // Fades the panel out, if there is one. The level goes on.
    void RemoveCurrentTutorial();

    void LeaveBoard() override;

    // Somebody else has destroyed a panel. What it took is given back.
    void PanelIsGone(const FTUEObject& panel);

    // These hide the panel, whose tutorial goes on a little later.
    void ContinueClanTutorial(float delay);
    void ContinueSafariTutorial(float delay, bool resetForeground);
    bool IsPlayingClanTutorial = false;

    // ------------------------------------------------------------------ Where it plays
    // Covers the board, but not while a tutorial plays.
    void SetBoardGooPlane(Ref<SceneObject> plane) { BoardGooPlane = std::move(plane); }

    std::vector<Vector2Int> LightCellsOf(const std::string& tutorial) const override;
    void ForceMoveItemToForeground(MoveableTutorialItem item) override;

    // ------------------------------------------------------------------ The animal that speaks: tutorial_animal.cpp
    // Brings an animal to that place, the lion unless another is named. Answers the id of its load.
    std::uint32_t SpawnFTUEAnimal(Ref<SceneObject> locator, std::string_view animalOverride = {});
    void DespawnAnimal();
    void HideFTUEAnimal();
    bool IsAnimalLOL() const { return _loadingAnimalUID; }
    void InstantiateFTUELightRig(Ref<SceneObject> parent);
    Ref<SceneObject> FTUEAnimal;

private:
    void Wire(FTUEObject& panel, bool isSkippable);
    void TakeBoard(FTUEObject& panel);
    void ReleaseBoard();
    void EndPanel(bool hasNext);
    void LeaveDark(const FTUEObject& panel);
    void AdvanceLevel();
    void GiveItemsBack();

    // To the panel, the board and the boosters.
    void Listen(bool on);
    void OnAllowBoardInput(const std::vector<Vector2Int>* cells);
    void OnAllowBoosterInput(BoosterType type);
    void OnHintOverwridden(std::shared_ptr<Hint> hint, float delay);
    void OnHintDisabled();
    void OnMoveItemToForeground(MoveableTutorialItem item) { ForceMoveItemToForeground(item); }
    void OnValidSwap(int, int, int, int) { GoOn(); }
    void onBoosterActivated(BoosterType, int, int) { GoOn(); }
    void onBoosterSelected(BoosterType type);
    void animalBoosterUsed() { GoOn(); }
    void GoOn();

    void PlaceAnimal(const AnimalData& data);

    Ref<FTUEObject> currentFTUE;
    Ref<SceneObject> _darkBefore;
    Ref<SceneObject> BoardGooPlane;
    std::string _animalTemplateName;
    std::uint32_t _loadingAnimalUID = 0;
    Ref<SceneObject> _animalPlace;
    bool _isAnimalComing = false;
    std::shared_ptr<Template> FTUEWorldLightRig;
    Ref<SceneObject> _ftueWorldLightRig;
};
