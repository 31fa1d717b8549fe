#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "story/dialog_from_localization.h"
#include "world/world_animal_hiding.h"

namespace engine {
class CanvasGroup;
class Label;
class UIRect;
}
class BlinkObject;
class WorldAnimalAnimations;
class ZkDialogBoxSpeaker;
class ZkDialogTask;
class ZkTypingText;

// A line to be played. With `Zoom` the camera goes close to the animal that says it, which is seen there instead of its
// portrait.
struct ZkDialogText {
    ZkDialogText(std::string_view key, bool zoom) : Localization(key), Zoom(zoom) {}
    DialogFromLocalization Localization;
    bool Zoom = false;
};

// The box in which the animals of a story talk: portraits at both sides, the text in between. Whoever opens the menu says
// what comes next:
//     box->InitWithAnimals({"Lion", "None", "Zebra"});
//     box->ContinueEvent.Register(...);   // the player has read it
//     box->PlayEntry({"opening_1", false});
//     ...
//     box->EndEntry();
//     box->Close();
class ZkDialogBox : public Component {
public:
    // The one that is open, or none.
    static Ref<ZkDialogBox> Find();

    // In the order of the places: left front, left back, right front, right back, right last, left last. Names that no
    // animal has leave theirs empty.
    void InitWithAnimals(const std::vector<std::string>& animals);

    void PlayEntry(const ZkDialogText& entry);
    void EndEntry();

    // Lets the listener of a line show what it thinks of it.
    void React(const DialogFromLocalization& line);

    // Ends a close view. ZoomOutEvent comes when the camera is back, at once where it never left.
    void ReturnCameraToWorldPosition();

    void ContinuePressed();
    void Close();

    // The player goes on, or the box begins to close.
    OzmEvent<> ContinueEvent;
    OzmEvent<> ZoomOutEvent;

    // From then on no line is played.
    bool IsClosing = false;
    bool IsUsingWorldCam() const { return _isUsingWorldCam; }

    void Describe(Fields& fields) override;
    void OnCreated() override;

    // Whoever takes the menu away, the camera comes back.
    void OnDestroyed() override;

    Ref<engine::CanvasGroup> MainCanvasGroup;
    std::vector<Ref<ZkDialogBoxSpeaker>> Speakers;

    // The text of those at the left, and of those at the right.
    struct Panel {
        Ref<engine::Label> MainText;
        Ref<ZkTypingText> TypingText;
        Ref<engine::CanvasGroup> TextCanvasGroup;
        Ref<engine::UIRect> TextCanvasRT;
        Ref<BlinkObject> ContinueArrow;
    };
    Panel Left, Right;

    // Taller on screens that are nearly square.
    Ref<engine::UIRect> ScalePanelRT;

    // Copied for each task that a line announces.
    Ref<ZkDialogTask> TaskClone;

    // How far the camera stays from the animal in a close view, back and up.
    float ZoomInDistance = 12;

    // Darkens the land behind the portraits, so it is gone in a close view.
    Ref<engine::CanvasGroup> Shade;

private:
    Ref<ZkDialogBoxSpeaker> getSpeakerByName(std::string_view name) const;
    void highlightSpeaker(const ZkDialogText& entry);
    void OutroSpeakers();
    void ClearPanels();
    void handleTypingComplete();
    void OnTap();
    void moveCameraToAnimal(const ZkDialogText& entry);
    void OnCameraBack();
    void LeaveCloseView();

    // The animal of the close view goes on with its life, unseen while the talk lasts.
    void ReleaseAnimal();
    void showTasks(const std::vector<std::string>& taskIds);
    void hideTasks();

    std::vector<Ref<ZkDialogTask>> _tasks;
    WorldAnimalHiding _animals;

    // The side in use.
    Panel* _panel = nullptr;

    bool _canContinue = false;
    double _lineStart = 0;
    Ref<ZkDialogBoxSpeaker> _curSpeaker;

    // Where the camera was before a close view, and whether it was on its track there.
    bool _isUsingWorldCam = true, _wasOnTrack = true;
    Vector3 _originalCamPos;
    engine::Quaternion _originalCamRot, _originalAnimalRot;
    Ref<WorldAnimalAnimations> _originalSpeakerAnim;
    bool _wasStrolling = false;
};
