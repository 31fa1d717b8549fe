#pragma once
#include "core/engine.h"

// Lets a figure of the map walk as the Walker on its object or above moves. It steps as quickly as it goes, and is
// mirrored on its way to the left. Its controller knows the parameter "Walking".
class WalkingFigure : public Component {
public:
    // How fast it goes when its steps have their own length, in units a second.
    float Pace = 1.8f;

    // In a cutscene nobody walks by himself: then it looks where its place takes it.
    bool IsCarried = false;

    void Describe(Fields& fields) override;
    void OnUpdate() override;

private:
    void Turn(const Vector3& velocity, bool isWalking);

    // From 1, as it was drawn, to -1, mirrored. While it turns it is narrower.
    float _side = 1;
    std::optional<Vector3> _lastPlace;
};
