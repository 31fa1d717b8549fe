#pragma once
#include "world/world_task.h"

// A place for which the player picks one of up to three looks. A story opens the widget for that; later the player can
// change his mind. What is only tried out is a selection (TaskStateManager), which counts for everyone until it is kept.
class ChoiceTask : public WorldTask {
public:
    ENGINE_INNER_ENUM(ChoiceAnimType, None, Bounce, Scale)
    ENGINE_INNER_ENUM(StartingCameraType, Before, Choice)

    struct ChoiceStruct {
        Ref<SceneObject> ChoiceObject;

        // For its button, and for the larger preview.
        std::shared_ptr<engine::Picture> ChoiceSprite, ChoiceScreenSprite;

        void Describe(Fields& fields);
    };

    // How a look answers when it is picked. With pivots the components that animate it do that.
    ChoiceAnimType ChoiceAnim = ChoiceAnimType::Bounce;
    bool BounceAnimPivots = true;

    Ref<SceneObject> BeforeObject;
    float BeforeAnimationEndDelay = 0;

    // The player can't change it later.
    bool DisableBuildMode = false;

    // Of the button for that, from the middle of the place.
    Vector3 BuildModeOffset;

    StartingCameraType StartWithCamera = StartingCameraType::Choice;
    TaskCameraSettings BeforeCameraSettings, ChoiceCameraSettings, BuildingCameraSettings;
    std::vector<ChoiceStruct> Choices;

    // What all looks have in common.
    Ref<SceneObject> SharedObject;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    void PlayTaskVisual(std::string taskId) override;
    void SetTaskVisual() override;
    float ShowAgain() override;

    // -1 as long as nothing was chosen.
    int GetChoiceIndex() const;

    // The player has finished the task before.
    bool IsRechoosing() const { return _isRechoosing; }

    // What the widget asks for: to show a look, to keep it, or to leave things as they were. The first look stays when
    // there was none.
    void ChoiceSelected(int index);
    void SaveChoice();
    void SaveNoChoice();

    // The music of the record that was chosen, or none.
    static void PlayRecordForState(TaskState state);

    // Opens the widget for another choice, or makes one by chance.
    void RedoTaskVisual();
    void RandomizeChoice();

private:
    void enableByIndex(int index);
    bool Shows(const Ref<SceneObject>& object) const;
    float CameraZoomInForChoice(float delay);
    float CameraZoomInBuilding(const Ref<SceneObject>& object, float delay);
    void DoBounce(const Ref<SceneObject>& object, bool move);
    void EndRechoosing();
    bool PlaysRecords() const;

    // Selected since the place was loaded.
    int _currentIndex = -1;

    // It isn't confirmed yet, nor paid for.
    bool _isTriedOut = false;

    bool _isRechoosing = false;
};
