/*
 * Turns a short touch into a walk: each touch is followed from its beginning, and when it ends as
 * a tap, a ray from the camera finds the place for the Walker.
 */
#include "world/animals/goes_where_tapped.h"
#include "engine/input/input.h"
#include "engine/navigation/walker.h"
#include "engine/physics/colliders.h"
#include "engine/render/camera.h"
#include "engine/ui/pointer.h"

using engine::Input, engine::Pointer, engine::TouchPhase;

static const Register<GoesWhereTapped> goesWhereTapped("GoesWhereTapped");

void GoesWhereTapped::OnUpdate() {
    for (auto& touch : Input->Touches()) {
        if (touch.phase == TouchPhase::Began) {
            _start = touch.position;
            // A second finger that comes down makes the count two, so neither of them ends as a
            // tap.
            _isTap = Input->Touches().size() == 1 && !Pointer->IsOverInterface(touch.finger);
        }
        if (Distance(touch.position, _start) > Pointer->DragThreshold) _isTap = false;
        if (touch.phase != TouchPhase::Ended || !_isTap) continue;
        // During a level nobody sees the world.
        auto camera = engine::Camera::Main();
        if (!camera) continue;
        auto hit = engine::FirstHit(camera->ScreenToRay(touch.position));
        if (hit) Object().Find<engine::Walker>()->GoTo(hit->point);
    }
}
