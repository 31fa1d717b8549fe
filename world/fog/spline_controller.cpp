/*
 * Moves a point along a list of poses and works out its position and rotation between them. SetT
 * and Move place the walker and publish the result in Current; both rely on _splineStep, which
 * changes t, crosses into the neighbouring stretch and refreshes _splinePos, Head and Tail. The
 * searches walk the same state from start to end, so they lose the walker's place: call SetT
 * afterwards if it is still needed.
 */
#include "world/fog/spline_controller.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "engine/geometry/spline.h"

using engine::Vector3;

SplineController::SplineController(std::vector<PRTransform> points) : _points(std::move(points)) {
    _isValid = _points.size() > 3;
    SetT(0);
}

void SplineController::SetT(float splineT) {
    // Written as a negation, so that NaN is refused along with negative numbers.
    if (!_isValid || !(splineT >= 0)) return;
    int last = int(_points.size()) - 1;
    p1 = int(std::min(splineT, float(last)));
    t = splineT - float(p1);
    // The end belongs to the last stretch: with 5 poses, 4 or more becomes p1 = 3 and t = 1, as no
    // stretch begins at the last pose.
    if (p1 >= last) {
        p1 = last - 1;
        t = 1;
    }
    p0 = std::max(0, p1 - 1);
    p2 = std::min(p1 + 1, last);
    p3 = std::min(p1 + 2, last);
    // A step of 0 moves nothing, but works out the pose, Head and Tail for the new place.
    _splineStep(0);
    Current = _splinePos;
}

bool SplineController::Advance() {
    int last = int(_points.size()) - 1;
    if (p1 >= last - 1) return false;
    p1++;
    p0 = p1 - 1;
    p2 = p1 + 1;
    p3 = std::min(p1 + 2, last);
    return true;
}
bool SplineController::Retreat() {
    if (p1 == 0) return false;
    p1--;
    p0 = std::max(0, p1 - 1);
    p2 = p1 + 1;
    // Needs no clamp: p1 was at most last - 1 before it was lowered, so p1 + 2 is still a valid
    // index.
    p3 = p1 + 2;
    return true;
}

float SplineController::_splineStep(float step) {
    t += step;
    if (t >= 1)
        t = Advance() ? t - 1 : 1;
    else if (t < 0)
        t = Retreat() ? t + 1 : 0;
    Head = p1 == 0 && t == 0;
    Tail = p1 == int(_points.size()) - 2 && t == 1;
    auto at = [this](int index) -> auto& { return _points[std::size_t(index)]; };
    Vector3 last = _splinePos.pos;
    float share = std::clamp(t, 0.f, 1.f);
    _splinePos.pos = _useLinear ? engine::Lerp(at(p1).pos, at(p2).pos, share)
                                : engine::CatmullRom(at(p0).pos, at(p1).pos, at(p2).pos, at(p3).pos, t);
    _splinePos.rot = engine::Slerp(at(p1).rot, at(p2).rot, share);
    return Distance(last, _splinePos.pos);
}

const PRTransform& SplineController::Move(float dist) {
    if (!_isValid || !(std::abs(dist) > 0)) return Current;
    constexpr float MaxStep = 0.1f;
    float stretch = Distance(_points[std::size_t(p1)].pos, _points[std::size_t(p2)].pos), left = std::abs(dist);
    // If the stretch is long enough, the first step is the exact share on a straight line: 4 units
    // of 10 give 0.4. Otherwise it feels its way in tenths.
    float step = std::copysign(stretch >= left && stretch > 0 ? left / stretch : MaxStep, dist);
    while (left > 0) {
        float from = GetT(), moved = _splineStep(step);
        // At the end of the path the point stands still, and without this the loop would not
        // finish.
        if (moved == 0) break;
        if (moved <= left * 1.0001f) {
            left -= moved;
            continue;
        }
        // Too far: the last step is shorter, and the next stretch may be much longer than this one.
        _splineStep(from - GetT());
        // Moved 2 units with 0.5 left: the next try takes a quarter of the step.
        step *= left / moved;
    }
    Current = _splinePos;
    return Current;
}

// Samples 20 points per stretch and compares them on x and z alone, so height does not count. On a
// tie the earlier one wins.
PRTransform SplineController::GetNearestTransform(Vector3 pos) {
    SetT(0);
    auto distance = [&] { return std::hypot(_splinePos.pos.x - pos.x, _splinePos.pos.z - pos.z); };
    PRTransform best = _splinePos;
    float least = distance();
    while (_isValid && !Tail) {
        _splineStep(0.05f);
        if (distance() >= least) continue;
        least = distance();
        best = _splinePos;
    }
    return best;
}

float SplineController::GetTPosition(Vector3 pos) {
    SetT(0);
    float best = std::numeric_limits<float>::max(), answer = 0;
    auto lean = engine::AngleAxis(GameConfig::instance().Cam->LevelAngleOffset, {1, 0, 0});
    while (_isValid && !Tail) {
        _splineStep(0.1f);
        Vector3 way = pos - _splinePos.pos, look = _splinePos.rot * (lean * Vector3(0, 0, 1));
        // The distance weighed by how far the place is from the line of sight. At 10 units,
        // straight ahead scores 0, 60 degrees aside scores 5, and anything beside or behind scores
        // 10. The lowest score wins.
        float distance = (1 - std::max(0.f, Dot(look, engine::Normalized(way)))) * Length(way);
        if (distance >= best) continue;
        best = distance;
        answer = GetT();
    }
    return answer;
}

std::vector<PRTransform> SplineController::GenPoints(const std::vector<PRTransform>& nodes) {
    std::vector<PRTransform> found;
    if (nodes.empty() || _points.empty()) return found;
    // The start comes first, so the list is one longer than the nodes.
    found.push_back(_points.front());
    for (auto& node : nodes) found.push_back(GetNearestTransform(node.pos));
    return found;
}
std::vector<float> SplineController::GenTPositions(const std::vector<PRTransform>& nodes) {
    std::vector<float> found;
    for (auto& node : nodes) found.push_back(GetTPosition(node.pos));
    return found;
}
