#pragma once
#include "animals/animal_emotion_icons.h"
#include "core/constants/item_kinds.h"
#include "core/events/event.h"
#include "core/util/vector2_int.h"
#include "ui/foreground_manipulator.h"

class Hint;
namespace engine {
class Button;
class Canvas;
class UIRect;
}

// A panel of a tutorial, at the top of its template in Menus/FTUE_Menu/_UsedTutorials. It asks by its events, and
// TutorialManager, which plays it, answers. What else stands on the panel speaks through it, too.
class FTUEObject : public Component {
public:
    using MoveableTutorialItem = ::ForegroundManipulator::MoveableTutorialItem;
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // The name of the panel that follows. Empty for the last one.
    std::string NextTutorial;

    // Without a canvas there is nothing to see, and the tutorial goes on.
    Ref<engine::Canvas> MyCanvas;
    float PlaneDistance = 4;

    // The animal that speaks stays for the next panel.
    bool KeepAnimal = false;

    // Of the dark layer. One that doesn't fade out is followed by another that doesn't fade in.
    bool FadeIn = true, FadeOut = true;
    float FadeInSeconds = 0;

    // Nothing of it is seen before the board rests: what the last panel led to plays out first.
    bool WaitsForBoard = false;

    // In a level it waits for the first move, so that nobody has to listen to two lessons before it.
    bool FollowsMove = false;

    // The button "ContinueButton" sleeps for so long: half a second where the panel can be skipped, else a second
    // and a half. The panel sets it.
    float ShowContinueDelay = 0;

    // Behind the text. It slides down when the button wakes.
    Ref<engine::UIRect> BackerRT;

    std::string VoiceOverName;

    // An arrow of the panel that is put on what was lifted above the dark, and how far away from its middle.
    bool AlignArrowWithScrim = false;
    Ref<engine::UIRect> TutorialArrow;
    Vector2 TutorialArrowOffset;

    // ------------------------------------------------------------------ Set by whoever plays the panel
    bool Skippable = false;
    Ref<class ForegroundManipulator> ForegroundManipulator;

    // The dark of the panel before. It goes in the first frame that shows this one.
    Ref<SceneObject> DarkBefore;

    // The move that the board would suggest now.
    std::shared_ptr<Hint> HintContext;

    // The panel says a line of a story. Nothing follows it.
    void SetStoryMode(const std::string& animal, const std::string& locKey, DialogueAnimType animType,
                      const std::string& newTask);
    bool StoryMode = false;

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

    void AllowBoardInput(const std::vector<Vector2Int>* cells) { AllowBoardInputEvent.Invoke(cells); }
    void AllowBoosterInput(BoosterType booster) { AllowBoosterInputEvent.Invoke(booster); }
    void ChangeHint(std::shared_ptr<Hint> hint, float showDelay);
    void DisableHint() { HintDisabledEvent.Invoke(); }
    void MoveItemToForeground(MoveableTutorialItem item) { MoveItemToForegroundEvent.Invoke(item); }

    // ------------------------------------------------------------------ What the panel's own parts hear
    // The screen has another size, and whether it stands upright.
    OzmEvent<bool> OrientationChangedEvent;

    // The panel goes, within so many seconds.
    OzmEvent<float> TutorialEndedEvent;

    static constexpr float ORIENTATION_OFFSET = 40;
    void OrientationChanged(bool isPortrait);
    void TutorialEnded(float fadeTime) { TutorialEndedEvent.Invoke(fadeTime); }

    // ------------------------------------------------------------------ For its buttons and clips
    void OnNext();
    void EnableNextBtn();
    void DisableNextBtn();
    bool IsNextBtnAsleep() const;
    void changeNextBtnFontShadow(Color color);
    void PostAnalytics();
    void SetTutorialName(std::string name) { _analyticsOverride = std::move(name); }
    void EndChatTutorial();

    // The screen of the clans shows the tab that comes next.
    void ShowNextPackTab();

    // ------------------------------------------------------------------ For the rest of the game
    void Display(Ref<SceneObject> gui);
    void AlignTutorialArrow(MoveableTutorialItem item);

    // Whether it darkens the screen, and lifts something above that.
    ENGINE_INNER_ENUM(ScrimOptions, None, NoObject, WithObject)
    ScrimOptions GetScrim() const;

private:
    void Show(bool shows);
    Routine ShowWhenTheBoardRests();
    void LeaveTheLastPanel();

    Ref<engine::UIRect> _piecePanel, _infoPanel;
    Ref<engine::Button> _continueBtn;
    std::string _analyticsOverride;
};

bool HasTutorialPanel(const std::string& tutorial);

// The panel that follows a panel. Empty after the last one.
std::string NextTutorialOf(const std::string& tutorial);
bool FollowsMove(const std::string& tutorial);

// Whether the panel is dark from its first frame on when it follows a dark one.
bool KeepsDark(const std::string& tutorial);

// All cells that a tutorial lights, through all of its panels.
std::vector<Vector2Int> LightCellsOfTutorial(const std::string& tutorial);
