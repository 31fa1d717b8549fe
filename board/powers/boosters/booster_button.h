#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "core/events/event.h"

class BoosterGameModel;

// The button of a kind of booster. It keeps what the player may do with it now, and tells when the booster is chosen.
class BoosterButton : public Component {
public:
    void Describe(Fields& fields) override;
    void InitFromBoosterModel(BoosterGameModel& booster) { _model = &booster; }

    // None when the configuration has fewer kinds than there are buttons.
    BoosterGameModel* model() const { return _model; }
    BoosterType Type() const;

    // Chooses the booster, or gives it back.
    void Press();

    // Tells of it each time, so that a reset reaches everybody.
    void SetSelected(bool isSelected);
    bool IsSelected() const { return _isSelected; }

    void SetInteractable(bool isInteractable);
    bool IsInteractable() const { return _isInteractable; }

    // It can be pressed a moment after the board is ready.
    void SetBoardReady(bool isReady);
    void DisableFromUse();

    OzmEvent<BoosterGameModel*> BoosterSelectedEvent, BoosterDeselectedEvent;

    // What players see when they use the booster, and what when they use it on a piece that makes it stronger.
    std::shared_ptr<Template> Sequence, AlternativeSequence;

    // Whether its count follows the inventory at once. A purchase that is shown counts up by itself, and so does what
    // comes with more moves.
    bool AutoUpdate = true, OutOfMovesExtraReward = false;

private:
    void Enable() { _isInteractable = _isBoardReady; }

    // Belongs to the controller.
    BoosterGameModel* _model = nullptr;
    bool _isSelected = false, _isInteractable = false, _isBoardReady = false;
};
