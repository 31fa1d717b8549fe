#pragma once
#include "ui/world_buttons.h"
#include <optional>
#include <string>
#include <vector>

struct AnimalData;
struct LoginResult;
enum class LevelLocation : int;
namespace engine {
class Canvas;
class CanvasGroup;
class Image;
class Label;
class Pending;
}

// What is shown around the world: the button that leads into the next level, and those of the other screens. It owns
// the bar of the player's balances. Which buttons show follows GameManager->HUDState(), and none does below a modal
// menu. Each part may be missing; a button whose menu isn't there stays hidden.
class StatusMenu : public WorldButtons {
public:
    // The one that is shown.
    static Ref<StatusMenu> instance();

    // ---------------------------------------------------------------- What shows: hud/status_menu.cpp
    // Shows what belongs to the present state.
    void Animate();
    void AnimateTopMenu(bool inToView);
    void AnimateBottomMenu(bool inToView);

    // Before the first frame: shows all at once, as after a reload.
    void AnimateOnStart() override { _animateOnStart = true; }

    // The buttons make way while a part of the map is explained.
    void ZoneUIShowing(bool showing);

    void ShowEventBadges(bool show) override;
    void ShowSocialPanel(bool show);
    void OnGameStateChanged();
    void OnSocialClosed();
    void ShowSpiritChestButton(bool show);
    void ShowAdventureButton(bool show);
    void ShowSettingsButton(bool inToView);
    void ShowPlayButton(bool show);
    bool HasAlbum() const override;
    void ShowCollectionButton(bool show);
    void ShowCustomizeButton(bool show);
    void ShowInboxButton(bool show);
    void OnMailUpdated();

    // This game has no store of its own.
    void ShowStoreButton(bool show);

    void SetNumNotice(const Ref<engine::Label>& text, bool show);
    void ShowNewTask() override;
    void FixCanvasGroup();
    void HideUpgradeZoneUI();

    // ---------------------------------------------------------------- Presses: hud/hud_buttons.cpp
    void ClearButtonPress() { _buttonPressed = false; }
    void SetEventBadgePressed(bool pressed) override;
    void ClearBadgePress() { _eventBadgePressed = false; }

    void PlayButtonPressed() override;
    bool HasLevel() const override;
    void PointAtPlayButton() override;
    void CollectionPressed();
    void CustomizePressed();
    void InboxPressed();
    void SettingsPressed();
    void BinocularsPressed();
    void JournalPressed() override;
    void SafariButtonPressed();
    void OpenTaskMenu() override;
    void ExplainLeaves() override;
    void ExplainEvents() override;
    void ContinueToCurrentParkPressed();
    void GoToPark();
    void ChooseWorldButton();
    void ZoomPressed();

    // The camera goes with an animal of the world: with the next one in turn where no name is given.
    void FollowAnimal(const std::string& name) override;
    void FollowAnimalTutorial() override;

    void OnReturnToMainMenuPressed();
    void OnLoginCompleted(const std::optional<LoginResult>& result);

    // ---------------------------------------------------------------- Hints: hud/hud_idle.cpp
    // Tells that the player can have an animal, and calls back when that was seen.
    void ShowAnimalUnlockReadyNotification(const std::string& animalName, std::function<void()> whenShown) override;

    // Explains the button that leads to what was chosen. False when that isn't to be explained now.
    bool CheckBuildTutorial();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    Ref<engine::CanvasGroup> GroupCanvas;

    // The bar of the player's balances.
    std::shared_ptr<Template> TopBar;

    // These bring components of their own, which know "SetVisible", "AddTask" and "Pressed".
    Ref<SceneObject> AdventureButton, SpiritChestButton;

    Ref<SceneObject> EventBadgesRightAligned, EventBadgesBottomAligned;
    Ref<class SocialPanelController> SocialPanel;
    Ref<SceneObject> CollectionButton, CustomizeButton, InboxButton, SettingsButton, CRMButton, StoreButton;

    // The play button says what level it leads to. Hard levels wear another dress. After the last one it leads to the
    // hunt for keys, and is grey while that rests.
    Ref<engine::Label> PlayButtonText;
    Ref<SceneObject> PlayButtonKeys;
    Ref<SceneObject> PlayButtonImage, PlayButtonDisabled, PlayButtonGlow, HardModePlayButton, HardModePlayButtonGlow,
        SuperHardModePlayButton, SuperHardModePlayButtonGlow;

    Ref<SceneObject> GuideTutorialArrow, CollectionToolTip;
    Ref<engine::Label> CollectionToolTipText;

    // Inside of badges.
    Ref<engine::Label> CollectionsNumNotice, QuestNumNotice, InboxNumNotice;

    // While an animal is announced, nothing else can be touched.
    Ref<SceneObject> NoClickBlocker;
    Ref<engine::Image> UnlockAnimalNotificationImage;

private:
    void OnMenuChanged(const std::string&) { Animate(); }
    void FadeIn();
    void TutorialDone(const std::string& tutName);
    void ShowHand();
    void ForgetHand();
    void OnLevelStarted(LevelLocation) { ForgetHand(); }
    void ShowCRMButton(bool show);
    static bool HaveMakersWritten();

    // Whether a press of these counts. If so, it is being handled.
    bool TakePress(bool needsBottomBar);

    void checkIdle();
    void CheckAnimals();
    void ShowToolTip(const AnimalData& animal);
    void LeapToButton(SceneObject& card);
    Routine Announce(std::string animalName, std::function<void()> whenShown);

    int _secondsIdle = 0;
    bool _showedTooltip = false, _animateOnStart = false, _isSocialShown = false, _isSocialOpen = false,
         _pointsAtPlay = false, _isBottomShown = false;

    // The screen before a level, and what closes over it, are whole at once.
    std::shared_ptr<engine::Pending> _drawn;
};
