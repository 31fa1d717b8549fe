#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "core/events/event.h"

class BoosterGameModel;
class EffectController;
namespace engine {
class Image;
class Label;
class Toggle;
}

// The button of a kind of booster: how many the player owns, and whether the next tap on the board uses one. Without any
// it sells them; before its level it shows a lock.
class PowerupMenuObject : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    void InitFromBoosterModel(BoosterGameModel& booster);

    // None when the configuration has fewer kinds than there are buttons.
    BoosterGameModel* model() const { return _model; }
    BoosterType Type() const;

    void OnPressed();

    // Tells of it each time, so that a reset reaches everybody. With the backer, all but the board gets darker while a
    // booster is chosen.
    void SetSelected(bool isSelected, bool setPowerupBacker);
    bool IsSelected() const { return _isSelected; }

    void SetInteractable(bool isInteractable);

    // It can be pressed a moment after the board is ready, once the animal is back in its place, too.
    void SetBoardReady(bool isReady);
    void SetAnimalReady() { _animalReady = true; }
    void DisableFromUse();

    void setAmountText(int amount);
    void ShowAmountText(bool show);

    // The glow of a tutorial's booster fades once it is chosen.
    void endTutorialHighlight();

    OzmEvent<BoosterGameModel*> BoosterSelectedEvent, BoosterDeselectedEvent;

    // Whether its count follows the inventory at once. What was bought is counted up while it arrives, and so is what
    // comes with more moves.
    bool AutoUpdate = true, OutOfMovesExtraReward = false;

    // How it is shown on the board that the booster is used. The rainbow has another way for two at once.
    std::shared_ptr<Template> Sequence, AlternativeSequence;

    Ref<engine::Toggle> PowerupToggle;
    Ref<engine::Label> AmountText, LockedText;
    Ref<engine::Image> PowerupIcon;

    // The count lies on the badge; the plus is shown in place of a count of 0. The tip with the locked text pops up at a
    // tap. The reminder says that now is the time.
    Ref<SceneObject> Badge, PlusButton, LockedIcon, LockedTip, ReminderEffect;

private:
    void Refresh();
    void ShowLock(bool isLocked);
    void ShowTutorialHighlight();
    void ShowReminder();
    void HideReminder();
    void Enable();
    void TellWhenUnlocked();

    void OnBoosterChanged(BoosterType type);
    void OnAnimalReturned();
    void OnTutorialDismissed(const std::string& name);
    void OnMenuPushed(const std::string& name);
    void OnMenuPopped(const std::string& name);
    void OnMovesLeftChanged(int, int, float) { ShowReminder(); }

    // Counts up from a number after a while, and can be used again later still.
    void CountUp(int from, int steps, float delay, float untilUsable);
    void ShowStep(int amount);

    // Belongs to the controller.
    BoosterGameModel* _model = nullptr;
    Ref<EffectController> _highlightEffect, _tutorialHighlight;
    int _displayAmount = 0;
    bool _isSelected = false, _boardReady = false, _animalReady = false, _valueChangeLock = false;
};
