#pragma once
#include "board/screens/in_game_view.h"
#include "board/screens/out_of_moves/event_losses.h"
#include "board/screens/out_of_moves/moves_offer.h"
#include "ui/steps/menu_steps.h"
#include <optional>

class OOMHelp;
class OOMItems;
class OOMPrice;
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

    void InitPanel(Ref<InGameView> gameView);

    // Whether the player's animal is about to throw what comes with the moves that were just chosen.
    static bool WillAnimalThrow();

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
    Ref<class OOMPrice> OOMPrice;
    Ref<class OOMHelp> OOMHelp;
    Ref<engine::Button> CloseButton, ContinueButton;
    std::vector<Ref<class Localize>> Titles;
    std::vector<Ref<engine::Label>> DescriptionText;
    Ref<engine::Label> YouTraveledText, BestScoreText;

    // One group of buttons shows at a time.
    Ref<SceneObject> NormalButtons, CloseButtons, RetryButtons, FirstLevelButtons, HardlevelUnstuckerButtons;

private:
    void ChooseOffer();
    void BorrowAnimal();
    Routine WalkToPanel();
    void CallAnimal();
    void ShowDescription();
    void ShowButtons();
    void ShowGoals();
    void ShowPrice();
    bool HasHelp() const;

    bool Decide();
    void applyAddedMovesToBoard(int previous, int added, const Ref<engine::Image>& origin);
    float doContinueAnimation(const Ref<engine::Image>& origin);
    float DistributePower(float from);
    float DistributeExtraRewards(float from);
    float animateSpriteToDestination(const RedeemableItem& item, const Ref<engine::Image>& icon, float from);
    void FadeBacker();
    void SendAnimalHome(float delay);
    void Leave();
    void CloseOutOfMoves();

    Ref<InGameView> _gameView;
    Ref<InGameMenuController> _gameUI;
    std::optional<MovesOffer> _offer;
    EventLosses _losses;
    bool _isFirstLevel = false, _isDecided = false;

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
