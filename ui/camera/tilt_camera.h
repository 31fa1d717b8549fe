#pragma once
#include "core/engine.h"

// Shifts the camera a little when the device is tilted, so that what stands near moves before what lies far. The land in
// the middle of the view stays where it is. It sits between what moves over the world and the camera itself.
class TiltCamera : public Component {
public:
    // Follows the mean of the last samples, by so many units a second in the overview and less the closer it is.
    bool SmoothingEnabled = true;
    float SmoothSpeed = 30;
    int AveragePoolSize = 4;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;

    // Back to the middle. From then on the device is held the usual way.
    void MoveToCenter(float seconds);

    // While it is locked, the device may be tilted.
    void Lock();
    void Unlock();

private:
    Vector3 Average(Vector3 offset);
    void LookAtLand();

    bool _locked = false, _zeroed = false;
    std::vector<Vector3> _averagePool;
};
