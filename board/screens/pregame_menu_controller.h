#pragma once
#include "board/screens/event_badges.h"
#include "core/events/event.h"

class AnimalPinnedHead;
class CurrentLevel;
class ForegroundManipulator;
class PregameBoosterMenuItem;
namespace engine {
class Animator;
class Button;
class Label;
}

// The screen before a level: which one it is, what it asks for, and what the player takes along. Play leads into the
// level; on the screen after a lost one it begins the same level anew.
class PregameMenuController : public Component {
public:
    // The newest.
    static Ref<PregameMenuController> instance();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    void Init(std::shared_ptr<CurrentLevel> level, bool isRetry);

    // The first press of these two counts.
    void PlayButtonPressed();
    void CloseMenu();

    // Where another menu has darkened the screen already.
    void NoDim();

    void NudgeHead();

    // Says what kind of level it is. The movement with which the screen opens calls it.
    void LoadGametype();

    // Play was pressed, and all of it is done.
    OzmEvent<> PlayPressedEvent;

    // The backdrop is there after a lost level, whose board is gone while the world isn't back yet.
    Ref<SceneObject> DimObject, Backdrop, CloseButton;
    Ref<engine::Animator> MainAnim;

    // The title, in the dress of the level.
    Ref<engine::Label> LevelLabel, HardModeTitle, SuperHardModeTitle;

    Ref<engine::Label> GametypeDesc;

    // The model of the slots in the row of goals.
    Ref<SceneObject> GoalPrefab;

    Ref<engine::Button> PlayButton;
    std::vector<Ref<PregameBoosterMenuItem>> PregameBoosters;

    // The first of them that this level unlocks is explained.
    Ref<ForegroundManipulator> FMan;
    void ClearTutorial();

    // No other menu may open while a new booster is about to be explained, or over the level that comes.
    bool TakesTaps() const { return !_isAboutToExplain && !_isLeaving; }

    // Where the level's animal hangs.
    Ref<SceneObject> AnimalIconParent;

    EventBadges Badges;

private:
    void TakeGift();
    void HangHead();

    // Unless an event's menu lies over it, which has animals of its own.
    void ShowAnimal(const std::string& menu);
    void TakeBoosters();
    void TutorialCheck();
    bool ExplainBooster();
    void setPlayButtonInteractable(bool interactable);

    // The head swings fast while the screen is there.
    void SetHeavy(bool heavy);

    std::shared_ptr<CurrentLevel> _level;
    Ref<AnimalPinnedHead> _pinnedHead;
    bool _isRetryMenu = false, _isLeaving = false, _isHeavy = false, _tutorialPlaying = false;
    bool _isAboutToExplain = false;
};
