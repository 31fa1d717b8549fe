#pragma once
#include "core/engine.h"

// The pivot of the board's camera. Powers of animals play their own ways of the camera on it, and whoever moved it has it
// put back.
class BoardCameraLocal : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void reset();

    // Clips of the player beside it. Nothing happens for an unknown one.
    void PlayAnimation(std::string_view animationName);
    void AnimateCrocRoarburstBoard() {
        if (CrocRoarburstBoardPivot) PlayAnimation("CrocRoarburstCameraAnimation");
    }
    void AnimateAardvarkRoarburstBoard() { PlayAnimation("AardvarkRoarburstCameraAnimation"); }

    Ref<SceneObject> CrocRoarburstBoardPivot;

private:
    Vector3 _originalPosition;
    engine::Quaternion _originalRotation;
    bool _isKnown = false;
};
