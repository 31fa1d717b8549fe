#pragma once
#include "animals/care/animal_interact_scene_loader.h"
#include "animals/care/interaction_state.h"
#include "ui/camera_effects.h"

class AnimalDetailPanel;
namespace engine {
class Canvas;
class Image;
class Label;
class Picture;
class UIRect;
}

// The menu "AnimalInteractPopup": the player looks after one animal. It is washed, plays, eats or tries on clothes, and
// in the album of all animals it is stroked. The controller has the buttons and the foam, and leads from step to step
// (interaction_state.h); a scene of its own holds the animal and its toys.
class AnimalInteractController : public AnimalVisit {
public:
    using OpenType = AnimalInteractManager::OpenType;
    using StateType = AnimalInteractManager::InteractStateType;
    using ActionType = AnimalInteractManager::InteractActionType;

    // None while no animal is visited.
    static Ref<AnimalInteractController> instance();

    void Describe(Fields& fields) override;
    void Init(const std::string& animalToShow, OpenType openType) override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // ------------------------------------------------------------------ Steps
    // None when the visit is over.
    std::shared_ptr<AnimalInteractInteractionState> InteractionState() const;

    void EnterState(StateType type);

    // Answers false, and changes nothing, when the present step doesn't lead there.
    bool TransitionTo(StateType next, bool popCurrent);

    void ExitCurrentState();
    void PerformAction(ActionType action);
    void ClosePressed() { PerformAction(ActionType::Close); }
    void InitiateClose() { TransitionTo(StateType::Closing, true); }

    // ------------------------------------------------------------------ Buttons
    void SkipPressed();
    void BubblesToyPressed();
    void SkateboardToyPressed();
    void BananaButtonPressed();
    void DressUpSelectionConfirmed();

    // ------------------------------------------------------------------ Foam
    // Where there is some already, it only gives way.
    void SpawnBubbleAtLocation(Vector3 position, const Ref<SceneObject>& parent);

    void WashAwayBubblesAtLocation(Vector2 pixel);
    void WashAwayAllBubbles();
    void RemoveBubble(Ref<AnimalScrubbingBubble> bubble);
    bool IsAnimalCoveredInBubbles() const;
    bool IsRinsingFinished() const;

    // ------------------------------------------------------------------ Toys
    // The player has thrown the ball.
    void BallToyActivated();

    void HideBallToy();
    void GiveBackBall();
    void UpdateBallCounter();
    void CancelToyAnims();

    // After a message that lay over the visit.
    void ResumeAnimalFullAnimation();

    void ItemDragEnded();
    void SetBananaButtonActive(bool active);
    void SetBananaCount(int count);
    void UpdateAnimalDetail();

    // ------------------------------------------------------------------ Parts of the menu. Each may be missing
    Ref<engine::Canvas> MainCanvas;
    Ref<engine::UIRect> CanvasRect;
    Ref<AnimalInteractSceneLoader> InteractSceneLoader;
    Ref<SceneObject> CloseButton, BubblesButton, BananaButton, BallCounter, SkateboardButton, DressUpButtonsContainer,
        DressUpConfirmButton, HandBanana, HandSkate, HandBubble, SkipButton, EnergyDrinkText;
    std::shared_ptr<engine::Picture> BananaSprite;
    Ref<engine::Label> BananaCount, BallCount;
    int BananasToEat = 10;

    // Flies from the button for bananas to the animal's mouth.
    Ref<engine::Image> DraggingItem;

    Ref<AnimalDetailPanel> AnimalDetailCtrl;

private:
    void LoadAnimalScene();
    void OnAnimalLoaded();
    void OnToysLoaded();
    void OnLoadFailed() { LeaveAtOnce(StateType::QuickClose); }
    void LeaveAtOnce(StateType end);
    void CheckForReveal();
    bool SetUpOutfitButtons();

    void ShowSkipButton();
    void UpdateWash(StateType state);
    void PlayWashItself(StateType state);
    void PlayItself(StateType state);

    void OnAnimationEndedEvent(const std::string& name);
    void OnEnteredStateEvent(StateType state);
    void OnExitedStateEvent(StateType state);
    void OnSkateboardActivated();
    void OnOutfitSelected(const OutfitData* outfit);

    OpenType _interactionType = OpenType::Washing;

    // As reports call the visit: what for, and whom.
    std::string _reportedName;

    bool _animalsLoaded = false, _toysLoaded = false;

    // Seconds since it was opened, whether the player could skip the visit, and whether he did.
    float _skipTimer = 0;
    bool _skipShowed = false, _skipped = false;

    WorldHiding _worldHiding;
};
