#pragma once
#include "board/rules/board_model.h"
#include "core/constants/item_kinds.h"
#include "ui/base_menu_controller.h"

class AnimalBoosterMeter;
class AnimalHiRes;
class BoardAnimalAnimations;
class GoalTrackerModel;
class MovesModel;
class ResourceTrackerModel;
class ScoreModel;
struct ChatMessageModel;
struct EffectData;
namespace engine {
class Button;
class Canvas;
class CanvasGroup;
class Image;
class Label;
}

// All that stands around the board of a level: moves, goals and score, the player's animal, and short shows such as a
// word of praise. BoardScene::MenuController finds it. The view of the level calls the five Init operations of its panels
// first, then InitPanel.
class InGameMenuController : public BaseMenuController {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // ------------------------------------------------------------------ Set-up: in_game_menu_controller.cpp
    void InitScore(ScoreModel* score);
    void InitMoves(MovesModel& moves);
    void InitPhases(int phases);
    void InitResources(const std::vector<std::shared_ptr<ResourceTrackerModel>>& trackers);
    void InitGoals(const std::vector<std::shared_ptr<GoalTrackerModel>>& trackers);
    void InitPanel();
    void AnimateMainView(bool inToView);

    // Follows the present board, or no longer does.
    void Register();
    void UnRegister();

    void PausePressed();

    // The level is won, and its end plays.

    // ------------------------------------------------------------------ The animal: board_animal.cpp
    // Without an animal the player's own is loaded. A booster's show hands back the one that it has borrowed.
    void LoadBoardAnimal(Ref<SceneObject> animal, bool animalSwap);

    // The player's current animal comes in place of the one that is there.
    void SwapAnimal();
    Ref<SceneObject> GetBoardAnimal() const { return _boardAnimal; }

    // He gets what the player has chosen for him.
    void AnimalPressed();

    // ------------------------------------------------------------------ Short shows: hud_shows.cpp
    void AnimateWordPopup(int cascadeAmount);
    std::string GetComplimentaryText(int cascadeAmount);
    void AnimateCompText(std::string_view textComp);
    void AnimateWinPopup();
    void AnimateShufflePopup();
    void ShowSkip();
    void HideSkip();
    void SkipBonusCascade();
    void ShowLowMoves(bool show);

    // Darkens the board's surroundings, or in the foreground all but the animal.
    void ShowPowerupBacker(bool show, bool foreground);

    // What is seen behind the board. None before it has come.
    Ref<engine::Image> GetBackgroundImage() const;

    // How bright the background is, from 0 to 1.
    void BackgroundTintCallback(float value);

    // ------------------------------------------------------------------ What flies to its counter: hud_flights.cpp
    void OnAnimalBoosterMovesCounter();
    void PlayMovesFlyEffect(Vector3 sourcePos);
    void DisableMovesCounterAutoUpdate();
    void SetMovesCounters(int prevValue, int newValue, float delay);

    // Bought boosters fly to their button, and what comes with more moves to the animal.
    void PlayBoostPurchaseEffect(const EffectData& effectData, Ref<SceneObject> effectSource,
                                 Ref<engine::Image> iconImage, BoosterType boosterType, Ref<engine::CanvasGroup> canvas,
                                 int count);
    void PlayExtraRewardToAnimalEffect(Ref<SceneObject> effectSource, Ref<engine::Image> iconImage,
                                       Ref<engine::CanvasGroup> canvas, int count);
    Ref<SceneObject> GetBoosterFXLoc(BoosterType type) const;

    // The number of moves that are left. None without one.
    Ref<SceneObject> GetMovesCounter() const;

    // Where collected pieces fly to when there is a single goal.
    Vector3 GetGoalImageScreenPosition() const;

    // ------------------------------------------------------------------ The clan: gift_requests.cpp
    void ChatButtonPressed();
    void HandleChatRequest();
    void SendClanItemPressed();

    // ------------------------------------------------------------------ Its parts
    Ref<class ScoreView> ScorePanelLandscape;
    Ref<class MovesView> MovesPanelLandscape;
    Ref<class PhaseController> PhasePanelLandscape;
    Ref<class ResourcePanel> ResourcePanelLandscape;
    Ref<class GoalsPanel> GoalPanelLandscape;

    // What the animal's power waits for.
    Ref<AnimalBoosterMeter> MyAnimalBoosterMeter;

    // The buttons of the boosters, in the order of the configuration.
    Ref<engine::CanvasGroup> PowerupPanelLandscape;

    Ref<engine::Canvas> MainCanvas, PowerupBackerCanvas;
    Ref<engine::CanvasGroup> PowerupBackerFade;
    Ref<engine::Label> LevelLabelLandscape, ScoreLabelLandscape;
    Ref<engine::Button> PauseButton, ChatButton, ChatItemSendButton;
    Ref<SceneObject> AnimalLocator, TapAnimalArrow, SkipButton, TurtleTracksUILandscape, ChatNoticeBadge;

    // On a path without end: the track above the board, and whom the player has just passed.
    Ref<SceneObject> PathTrack, YouPassedCanvas;

    // What is seen behind a path without end, in place of the usual background.
    std::shared_ptr<Template> EndlessBackground;
    Ref<engine::Label> FriendOnPathText, FriendOnPathName;

    // The word of praise.
    Ref<SceneObject> ComplimentaryObject;
    Ref<engine::Label> ComplimentaryText;

    // A request from the clan, with the gift that is asked for.
    Ref<SceneObject> ChatRequestBox;
    Ref<engine::Label> ChatRequestLabel;
    Ref<engine::Image> ChatItemIcon;

private:
    void loadGameboardBackgroundForBiome();
    void ShowBackground(Ref<SceneObject> background);
    void PlaceBackground(Ref<SceneObject> background);
    void ShowLevelNumber();
    void IntroDone() { _introDoneFlag = true; }
    void OnBoardChanged(BoardModel::BoardState state);
    void onClansDisabled();
    void MakeRoomForCoins(const std::string& menu);

    void initBoardAnimal(Ref<SceneObject> animal, bool animalSwap);
    void PlaceBoardAnimal();
    void doAnimalSwapAnims();

    void PopulateCompText();
    void ShowGiftRequestBox(const ChatMessageModel& message);
    void ClearSendClanItem();

    Ref<BoardModel> _followed;
    Ref<SceneObject> _backgroundObj, _boardAnimal, _swappedOutAnimal;
    Ref<AnimalHiRes> _animalController;
    Ref<BoardAnimalAnimations> _boardAnimalAnimations;
    bool _youWinFlag = false, _introDoneFlag = false, _usingBooster = false;
    float _backgroundTint = 1;

    // Keys of texts, which are also the names of sounds.
    std::vector<std::string> _midCascadeNames, _highCascadeNames;

    std::shared_ptr<ChatMessageModel> _currentRequest;
};
