#pragma once
#include "core/util/pose.h"
#include <vector>

// Walks along a path of poses, on straight or smooth lines. A place on the path is a number: 2.5 is halfway from the third
// pose to the fourth. A path needs more than three poses.
//     SplineController walker(poses);
//     walker.Move(4);
//     camera->SetPosition(walker.Current.pos);
class SplineController {
public:
    SplineController() = default;
    explicit SplineController(std::vector<PRTransform> points);

    void SetInterpolation(bool linear) { _useLinear = linear; }
    float GetT() const { return float(p1) + t; }
    void SetT(float splineT);

    // Goes so many units on, or back, and answers where it is then.
    const PRTransform& Move(float dist);
    PRTransform Current;

    // It stands at the start, or at the end.
    bool Head = false, Tail = false;

    // The pose on the path that is nearest on the map, and where on the path one looks best at a place.
    PRTransform GetNearestTransform(engine::Vector3 pos);
    float GetTPosition(engine::Vector3 pos);

    // The same for several places. The first list begins with the start of the path.
    std::vector<PRTransform> GenPoints(const std::vector<PRTransform>& nodes);
    std::vector<float> GenTPositions(const std::vector<PRTransform>& nodes);

    static float SmoothStep(float t) { return t * t * (3 - 2 * t); }
    static float SmootherStep(float t) { return t * t * t * (t * (6 * t - 15) + 10); }

private:
    // One step. Answers how far the point on the path has moved.
    float _splineStep(float step);
    bool Advance();
    bool Retreat();

    std::vector<PRTransform> _points;

    // The poses around the present stretch, which leads from p1 to p2, and how far along it is.
    int p0 = 0, p1 = 0, p2 = 0, p3 = 0;
    float t = 0;

    bool _isValid = false, _useLinear = true;
    PRTransform _splinePos;
};
