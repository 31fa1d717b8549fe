#pragma once
#include "board/screens/in_game_view.h"
#include "board/screens/out_of_moves/event_losses.h"
#include "board/screens/out_of_moves/moves_offer.h"
#include "ui/steps/menu_steps.h"
#include <optional>

class OOMItems;
struct AdditiveRoarburstConfig;
struct UnstuckerRoarburstReward;
struct UnstuckerTier;
namespace engine {
class Animator;
class Button;
class Canvas;
class Image;
class Label;
}

// The player has no moves left. The menu shows what is missing, and offers more moves: for a price, as a present in the
// very first level, or as help after some losses in a row. Closing it ends the level as lost.
class OutOfMovesController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // ------------------------------------------------------------------ What it shows: out_of_moves_controller.cpp
    void InitPanel(Ref<InGameView> gameView);

    // How much help players get who lose again and again. 0 is none.
    int CurrentUnstuckerTier();

    bool CheckPlayerCurrency() const { return _offer && _offer->CanPay(); }
    void UpdateMovesAmount(int moves);
    void UpdateRewardVisuals(std::size_t slot, std::shared_ptr<RedeemableItem> item);

    // ------------------------------------------------------------------ What players choose: out_of_moves/choices.cpp
    // The first choice counts. One that is refused leaves everything as it was.
    void PlayOnPressed();
    void PlayOnFirstLevelPressed();
    void UnstuckerPressed();
    void ClosePressed();
    void SureYesPressed() { CloseOutOfMoves(); }
    void SureNoPressed();

    // ------------------------------------------------------------------ Its parts. What is missing is left out.
    Ref<engine::Animator> MainAnim;
    Ref<engine::Canvas> MyCanvas;
    Ref<SceneObject> Backer, AnimalLocator, InfinitePathObject;
    Ref<class OOMItems> OOMItems;
    Ref<engine::Button> CloseButton, ContinueButton;
    std::vector<Ref<engine::Label>> DescriptionText;
    Ref<engine::Label> YouTraveledText, BestScoreText;

    // One group of buttons shows at a time.
    Ref<SceneObject> NormalButtons, CloseButtons, RetryButtons, FirstLevelButtons, HardlevelUnstuckerButtons;
    std::vector<Ref<SceneObject>> ThoughtBubbles;

    // The price, and a lower one beside it.
    std::vector<Ref<engine::Label>> _coinLabelArray, _coinDynamicLabelArray;
    std::vector<Ref<SceneObject>> _slashArray;
    Ref<SceneObject> PlayOnCoinIcon, PlayOnGemIcon;

    // The moves that are sold, alone or with other things.
    Ref<engine::Image> PlusMoveIcon;
    std::vector<Ref<engine::Image>> PlusMoveIconsDesp;
    int _rewardDisplaySlots = 3;
    std::vector<Ref<SceneObject>> _extraRewardObjects;
    std::vector<Ref<engine::Image>> _extraRewardSprites;
    std::vector<Ref<engine::Label>> _extraRewardLabels;

    // The help: moves, and pieces that the animal throws, of one kind or two.
    Ref<engine::Image> HardlevelUnstuckerExtraMovesIcon, HardlevelUnstuckerRoarburstReward,
        HardlevelUnstuckerExtraReward1, HardlevelUnstuckerExtraReward2;
    Ref<SceneObject> HardlevelUnstuckerExtraRewardPanel;
    Ref<engine::Label> HardlevelUnstuckerRewardLabel;

private:
    void ChooseOffer();
    void BorrowAnimal();
    void CallAnimal();
    void ShowDescription();
    void ShowButtons();
    void ShowGoals();
    void ShowHelp();
    void ShowSnowballs();
    void ShowPower(const AdditiveRoarburstConfig& power);
    void ShowPrice();
    void fillRewards();
    const UnstuckerTier* Tier();
    const UnstuckerRoarburstReward* Power();

    bool Decide();
    void applyAddedMovesToBoard(int previous, int added, const Ref<engine::Image>& origin, bool extraRewards);
    float doContinueAnimation(const Ref<engine::Image>& origin, bool extraRewards);
    float DistributePower(float from);
    float DistributeExtraRewards(float from);
    float animateSpriteToDestination(std::size_t slot, float from);
    void FadeBacker();
    void SendAnimalHome(float delay);
    void Leave();
    void CloseOutOfMoves();

    Ref<InGameView> _gameView;
    Ref<InGameMenuController> _gameUI;
    const struct ContextualBundleOffer* currentOffer = nullptr;
    std::optional<MovesOffer> _offer;
    std::vector<std::shared_ptr<RedeemableItem>> _extraRewardItems;
    Ref<engine::Image> _movesIconFlySource;
    EventLosses _losses;
    int _currentUnstuckerTier = -1;
    bool inited = false, _isFirstLevel = false, _isDecided = false;

    // The animal beside the board visits the menu.
    Ref<SceneObject> _boardAnimal;
    Vector3 _prevAnimalSize{1, 1, 1}, _prevAnimalPos{1, 1, 1};
};

// Opens that menu. Where it doesn't open, the level is lost at once.
class ActionOutOfMovesMenu : public ActionMenu {
public:
    explicit ActionOutOfMovesMenu(Ref<InGameView> inGameView);
    void OnEnter() override;

private:
    Ref<InGameView> _inGameView;
};
