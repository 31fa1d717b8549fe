#pragma once
#include "board/rules/board_model.h"
#include "board/view/level_menu.h"

class AnimalBoosterMeter;
class AnimalHiRes;
class BoardAnimalAnimations;
class GoalTrackerModel;
class MovesModel;
class ResourceTrackerModel;
class ScoreModel;
struct ChatMessageModel;
namespace engine {
class Button;
class Canvas;
class CanvasGroup;
class Image;
class Label;
}

// All that stands around the board of a level: moves, goals and score, the player's animal, and short shows such as a
// word of praise. The view of the level calls the five Init operations of its panels first, then InitPanel.
class InGameMenuController : public LevelMenu {
public:
    // None without a level.
    static InGameMenuController* instance();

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
    void SetPauseButtonInteractable(bool interactable) override;

    // ------------------------------------------------------------------ The animal: board_animal.cpp
    void LoadBoardAnimal(Ref<SceneObject> animal, bool animalSwap) override;
    void SwapAnimal() override;
    void LetAnimalReact() override;
    Ref<SceneObject> GetBoardAnimal() const override { return _boardAnimal; }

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
    static constexpr int FewMoves = 4;
    void ShowLowMoves(bool show);

    void ShowPowerupBacker(bool show, bool foreground) override;
    Ref<engine::Image> GetBackgroundImage() const override;

    // How bright the background is, from 0 to 1.
    void BackgroundTintCallback(float value);

    // ------------------------------------------------------------------ What flies to its counter: hud_flights.cpp
    void OnAnimalBoosterMovesCounter();
    void PlayMovesFlyEffect(Vector3 sourcePos);
    void DisableMovesCounterAutoUpdate();
    void SetMovesCounters(int prevValue, int newValue, float delay);

    void PlayBoostPurchaseEffect(const EffectData& effectData, Ref<SceneObject> effectSource,
                                 Ref<engine::Image> iconImage, BoosterType boosterType, Ref<engine::CanvasGroup> canvas,
                                 int count) override;
    void PlayExtraRewardToAnimalEffect(Ref<SceneObject> effectSource, Ref<engine::Image> iconImage,
                                       Ref<engine::CanvasGroup> canvas, int count);
    Ref<SceneObject> GetBoosterFXLoc(BoosterType type) const override;
    Ref<SceneObject> GetMovesCounter() const override;

    // Where collected pieces fly to when there is a single goal.
    Vector3 GetGoalImageScreenPosition(BlockTypes goal) const;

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

    Ref<engine::Canvas> MainCanvas, PowerupBackerCanvas;
    Ref<engine::CanvasGroup> PowerupBackerFade;
    Ref<engine::Label> LevelLabelLandscape, ScoreLabelLandscape;
    Ref<engine::Button> PauseButton, ChatButton, ChatItemSendButton;
    Ref<SceneObject> AnimalLocator, SkipButton, TurtleTracksUILandscape, ChatNoticeBadge;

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
    void MaskBoard();
    void ShowLevelNumber();
    void IntroDone() { _introDoneFlag = true; }
    void OnBoardChanged(BoardModel::BoardState state);
    void onClansDisabled();
    void OnClanUpdate();
    void MakeRoom(const std::string& menu);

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
