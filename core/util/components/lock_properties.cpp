/*
 * Records an object's place, turn and size at its start and writes the chosen ones back in each
 * late update. A second component only carries a text.
 */
#include "core/util/components/lock_properties.h"
#include "engine/base/registry.h"
#include "engine/scene/object.h"

static const engine::Register<LockProperties> lockProperties("LockProperties");
static const engine::Register<Description> description("Description");

void LockProperties::Describe(engine::Fields& fields) { ENGINE_FIELDS(IsLocal, Position, Rotation, Scale); }

void LockProperties::OnStart() {
    // All three are recorded whatever the switches say, so one turned on later brings back the
    // state at the start. IsLocal has to stay as it is from here on, since values recorded in one
    // space would be written back in the other.
    _lockPosition = IsLocal ? Object().LocalPosition() : Object().Position();
    _lockRotation = IsLocal ? Object().LocalRotation() : Object().Rotation();
    _lockScale = Object().LocalScale();
}

void LockProperties::OnLateUpdate() {
    if (Position && IsLocal) Object().SetLocalPosition(_lockPosition);
    if (Position && !IsLocal) Object().SetPosition(_lockPosition);
    if (Rotation && IsLocal) Object().SetLocalRotation(_lockRotation);
    if (Rotation && !IsLocal) Object().SetRotation(_lockRotation);
    if (Scale) Object().SetLocalScale(_lockScale);
}

void Description::Describe(engine::Fields& fields) { ENGINE_FIELDS(Text); }
