#pragma once
#include "core/engine.h"
#include "core/util/vector2_int.h"
#include "ui/foreground_manipulator.h"
#include <string_view>

class BoardModel;

// What any part of the game may ask of tutorials, and want from them:
//     if (auto tutorials = Tutorials::instance()) tutorials->PlayTutorial("BuildFTUE-1", false, true);
// They are played by the TutorialManager (story/tutorials), which knows nearly all that it explains and so stands above
// it. Without one, nothing plays.
class Tutorials : public Component {
public:
    using MoveableTutorialItem = ForegroundManipulator::MoveableTutorialItem;

    // None where tutorials can't be played.
    static Ref<Tutorials> instance();
    void OnCreated() override;

    // Developers can do without what is explained to new players.
    static bool HelpsBeginners();

    // ------------------------------------------------------------------ What plays
    static bool IsPlayingTutorial();
    static bool IsPlayingHintTutorial();
    static bool IsPlayingMeterFilledTutorial();
    static bool IsSwapTutorial();
    static bool IsAnimalInfoTutorial();

    // Something is pointed out, whether a panel shows or not.
    static bool HasLiftedItems();

    // One of both.
    static bool HasTutorials() { return IsPlayingTutorial() || HasLiftedItems(); }

    // A level goes on below a hint. A lightbox waits for a swap.
    static bool IsHintTutorial(std::string_view name);
    static bool IsSequenceTutorial(std::string_view name);
    static bool IsLightboxTutorial(std::string_view name);
    static bool IsBoosterTutorial(std::string_view name);

    Ref<SceneObject> CurrentlyPlaying;

    // ------------------------------------------------------------------ Playing
    // One that plays already ends first.
    virtual void PlayTutorial(std::string_view name, bool isSkippable, bool fadesIn) = 0;

    virtual void EndCurrentTutorial(bool sendAnalytics, bool despawnAnimal) = 0;
    static void EndCurrentTutorial();

    // The player leaves the board, which doesn't go on.
    virtual void LeaveBoard() = 0;

    // ------------------------------------------------------------------ Where it plays
    // The board of the level in play. None outside levels.
    Ref<BoardModel> MyBoardModel;

    // All cells that a tutorial lights, through all of its panels.
    virtual std::vector<Vector2Int> LightCellsOf(const std::string& tutorial) const = 0;

    // Of the present screen, which sets it before it plays a tutorial.
    Ref<ForegroundManipulator> MyForegroundManipulator;
    bool ParentToManipulator = false;
    virtual void ForceMoveItemToForeground(MoveableTutorialItem item) = 0;
};
