#pragma once
#include "board/screens/event_badges.h"
#include "board/screens/postgame/reward_flights.h"

class AnimalHiRes;
class CurrentLevel;
class IconAndLabelObject;
class NextLevelPost;
class PostGameLeaf;
class PostgameProceedButtons;
namespace engine {
class Animator;
class Canvas;
class Label;
}

// The win screen. It shows what the player has got for the win. A tap sends that to its counters, and some seconds do,
// too; then the player is asked what comes next: the next level, whose own screen opens over this one, or the world. It
// is left on one way only, and gives back what it has taken: the world's picture and its camera.
class PostgameMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Init(std::shared_ptr<CurrentLevel> level);

    // Only the first tap counts.
    void Tapped();

    void ContinueButtonPressed() { Return("continue"); }
    void ReturnToThornvaleButtonPressed() { Return("thornvale"); }
    void NextLevelButtonPressed();

    Ref<engine::Canvas> MainCanvas;
    Ref<engine::Animator> CanvasAnimator;
    Ref<engine::Label> TitleText;

    // The texts "pgwin_01" and so on, of which one is drawn.
    int NumWinMessages = 1;

    // Left out on weak devices.
    Ref<SceneObject> TitleEffects;

    Ref<PostGameLeaf> LeafReward;
    Ref<SceneObject> LeafCount;

    // Won at the end of all levels.
    Ref<SceneObject> OutOfLevelsKeyReward;

    // The first is that of the coins, the others are for what live events give. Without a counter to fly to, the coins
    // burst where they are.
    std::vector<Ref<IconAndLabelObject>> Rewards;
    Ref<SceneObject> GoldRewardFly, FlyRewardClone;

    // Where the player's animal dances.
    Ref<SceneObject> AnimalPlace;

    Ref<PostgameProceedButtons> ProceedButtons;
    EventBadges Badges;

private:
    void ShowTitle();
    void ShowRewards();
    Routine AwaitAnimal();
    void BringAnimal();
    void ShowAnimal(bool show);

    Ref<IconAndLabelObject> CoinSlot() const { return Rewards.empty() ? nullptr : Rewards.front(); }

    void Collect();
    void CollectLeaf();
    void CollectCoins();
    void animateFirstWinMedal();

    void HandOver();
    void presentsPushed(const std::string& menu);
    void handleProceedOptions();
    void AskWhatComesNext();

    // False when the screen is left already.
    bool Leave();
    void Return(std::string_view click);
    void OpenNextLevel();
    void playPressed() { _playPressed = true; }
    void pregamePopped(const std::string& menu);
    void OnClose();
    void RemoveMenu();
    void GiveBack();

    std::shared_ptr<CurrentLevel> _curLevel;
    Ref<AnimalHiRes> _animal;
    Ref<NextLevelPost> _whatsNextMenu;
    RewardFlights _flights;
    int _numCoins = 0;
    bool _isMainLevel = false, _isCollected = false, _isLeaving = false, _playPressed = false, _hasTaken = false;
};
