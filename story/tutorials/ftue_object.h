#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "core/events/event.h"
#include "core/util/vector2_int.h"
#include "story/tutorials/foreground_manipulator.h"

class Hint;
namespace engine {
class Canvas;
}

// A panel of a tutorial, at the top of its template in Menus/FTUE_Menu/_UsedTutorials. It asks by its events, and
// TutorialManager, which plays it, answers.
class FTUEObject : public Component {
public:
    using MoveableTutorialItem = ::ForegroundManipulator::MoveableTutorialItem;
    void Describe(Fields& fields) override;
    void OnStart() override;

    // The name of the panel that follows. Empty for the last one.
    std::string NextTutorial;

    // The tutorial that the player has been through with this panel. It won't come again.
    std::string TutorialCompleteKey;

    // Without a canvas there is nothing to see, and the tutorial goes on.
    Ref<engine::Canvas> MyCanvas;

    // The animal that speaks stays for the next panel.
    bool KeepAnimal = false;

    bool FadeIn = true;
    float FadeInSeconds = 0;

    // ------------------------------------------------------------------ Set by whoever plays the panel
    bool Skippable = false;
    Ref<class ForegroundManipulator> ForegroundManipulator;

    // The move that the board would suggest now.
    std::shared_ptr<Hint> HintContext;

    // ------------------------------------------------------------------ What the panel asks for
    // It is done. The next panel's name, or an empty one, and whether this one could be skipped.
    OzmEvent<std::string, bool> ContinueEvent;

    // Only these cells react. Null means all.
    OzmEvent<const std::vector<Vector2Int>*> AllowBoardInputEvent;

    OzmEvent<BoosterType> AllowBoosterInputEvent;

    // The board suggests this move after so many seconds, or none.
    OzmEvent<std::shared_ptr<Hint>, float> HintChangedEvent;
    OzmEvent<> HintDisabledEvent;

    OzmEvent<MoveableTutorialItem> MoveItemToForegroundEvent;

    // It goes, within so many seconds.
    OzmEvent<float> TutorialEndedEvent;

    void OnNext();
    void AllowBoardInput(const std::vector<Vector2Int>* cells) { AllowBoardInputEvent.Invoke(cells); }
    void AllowBoosterInput(BoosterType booster) { AllowBoosterInputEvent.Invoke(booster); }
    void ChangeHint(std::shared_ptr<Hint> hint, float showDelay);
    void DisableHint() { HintDisabledEvent.Invoke(); }
    void MoveItemToForeground(MoveableTutorialItem item) { MoveItemToForegroundEvent.Invoke(item); }
    void TutorialEnded(float fadeTime) { TutorialEndedEvent.Invoke(fadeTime); }
};

// The dark of a panel, with the cells of the board that it leaves light.
class FTUEScrim : public Component {
public:
    void Describe(Fields& fields) override;
    std::vector<Vector2Int> CustomMaskCoordinates1, CustomMaskCoordinates2, CustomMaskCoordinatesExtra;
};

bool HasTutorialPanel(const std::string& tutorial);

// The panel that follows a panel. Empty after the last one.
std::string NextTutorialOf(const std::string& tutorial);

// All cells that a tutorial lights, through all of its panels.
std::vector<Vector2Int> LightCellsOfTutorial(const std::string& tutorial);
