/*
 * Starts tweens on a scene object by handing the scheduler either a property or a step function. A
 * property is a pair of functions, made from templates, that read and write one vector of the
 * object or a single axis of it. Moves, scales and turns to given angles take this way through
 * Run, while turns by an amount go through TurnBy, which keeps its own starting rotation. With a
 * null object both give back an empty Tween.
 */
#include "engine/scene/tweens.h"

namespace engine {

namespace {

SceneObject& At(void* target) { return *static_cast<SceneObject*>(target); }

// A property is one of the object's vectors, or one axis of it: 0, 1, 2 or Whole.
using Getter = Vector3 (SceneObject::*)() const;
using Setter = void (SceneObject::*)(Vector3);
constexpr int Whole = 3;

// Fills three floats for a whole vector and one for an axis, matching the count in PropertyOf.
template <Getter get, int axis> void Read(void* target, float* values) {
    Vector3 now = (At(target).*get)();
    const float all[] = {now.x, now.y, now.z};
    if constexpr (axis == Whole)
        std::copy(all, all + 3, values);
    else
        *values = all[axis];
}
template <Getter get, Setter set, int axis> void Write(void* target, const float* values) {
    if constexpr (axis == Whole) {
        (At(target).*set)({values[0], values[1], values[2]});
    } else {
        // The vector is read anew at each write and only one axis replaced, so tweens on other
        // axes can run at the same time. At (1, 2, 3), writing 5 to axis 1 sets (1, 5, 3).
        Vector3 next = (At(target).*get)();
        float* all[] = {&next.x, &next.y, &next.z};
        *all[axis] = *values;
        (At(target).*set)(next);
    }
}

// The count must agree with what Read and Write touch, 3 floats or 1. The last flag marks values
// as angles, for which a tween takes the shorter way.
template <Getter get, Setter set, int axis, bool angles = false>
constexpr Property PropertyOf{axis == Whole ? 3 : 1, Read<get, axis>, Write<get, set, axis>, angles};

template <int axis> constexpr const Property& World =
    PropertyOf<&SceneObject::Position, &SceneObject::SetPosition, axis>;
template <int axis> constexpr const Property& Local =
    PropertyOf<&SceneObject::LocalPosition, &SceneObject::SetLocalPosition, axis>;
template <int axis> constexpr const Property& Size =
    PropertyOf<&SceneObject::LocalScale, &SceneObject::SetLocalScale, axis>;
template <int axis> constexpr const Property& WorldAngles =
    PropertyOf<&SceneObject::Angles, &SceneObject::SetAngles, axis, true>;
template <int axis> constexpr const Property& LocalAngles =
    PropertyOf<&SceneObject::LocalAngles, &SceneObject::SetLocalAngles, axis, true>;

Tween Run(const Ref<SceneObject>& object, const Property& property, Vector3 to, float seconds) {
    // The address of x stands for an array of up to three floats. `to` is a parameter, so that
    // address holds only during this call.
    return object ? Schedule->Move(object, property, object.Get(), &to.x, seconds) : Tween();
}
Tween Run(const Ref<SceneObject>& object, const Property& property, float to, float seconds) {
    // The number goes into x whatever the axis, because a property of one axis takes its value
    // from the first float. MoveY to 5 passes (5, 0, 0), and Write puts the 5 into y.
    return Run(object, property, Vector3(to, 0), seconds);
}

// Turns by an amount from where the object stands when the delay has passed.
Tween TurnBy(const Ref<SceneObject>& object, Vector3 axis, float degrees, float seconds, bool local) {
    if (!object) return {};
    auto step = [target = object.Get(), axis, local, begun = false, start = Quaternion()](float angle) mutable {
        // The start is taken at the first step, not when the tween is made. Each step then turns
        // from it by the whole angle so far, so rounding doesn't add up and 720 degrees really
        // turn twice.
        if (!std::exchange(begun, true)) start = target->LocalRotation();
        Quaternion turn = AngleAxis(angle, axis);
        // On the right of the start, the turn is about the object's own axis; on the left, about
        // one of the world. Below a parent with rotation P the world rotation should be turn * P *
        // start, so the local one is Inverse(P) * turn * P * start. P is read at each step, as the
        // parent may turn meanwhile.
        if (local)
            target->SetLocalRotation(start * turn);
        else if (auto parent = target->Parent())
            target->SetLocalRotation(Inverse(parent->Rotation()) * turn * parent->Rotation() * start);
        else
            target->SetLocalRotation(turn * start);
    };
    return Schedule->Value(object, 0.f, degrees, seconds, std::move(step));
}
}

Tween Move(Ref<SceneObject> object, Vector3 to, float seconds) { return Run(object, World<Whole>, to, seconds); }
Tween MoveX(Ref<SceneObject> object, float to, float seconds) { return Run(object, World<0>, to, seconds); }
Tween MoveY(Ref<SceneObject> object, float to, float seconds) { return Run(object, World<1>, to, seconds); }
Tween MoveLocal(Ref<SceneObject> object, Vector3 to, float seconds) { return Run(object, Local<Whole>, to, seconds); }
Tween MoveLocalX(Ref<SceneObject> object, float to, float seconds) { return Run(object, Local<0>, to, seconds); }
Tween MoveLocalY(Ref<SceneObject> object, float to, float seconds) { return Run(object, Local<1>, to, seconds); }
Tween MoveLocalZ(Ref<SceneObject> object, float to, float seconds) { return Run(object, Local<2>, to, seconds); }
Tween Scale(Ref<SceneObject> object, Vector3 to, float seconds) { return Run(object, Size<Whole>, to, seconds); }
Tween Scale(Ref<SceneObject> object, float to, float seconds) {
    return Run(object, Size<Whole>, {to, to, to}, seconds);
}
Tween ScaleX(Ref<SceneObject> object, float to, float seconds) { return Run(object, Size<0>, to, seconds); }
Tween ScaleY(Ref<SceneObject> object, float to, float seconds) { return Run(object, Size<1>, to, seconds); }
Tween ScaleZ(Ref<SceneObject> object, float to, float seconds) { return Run(object, Size<2>, to, seconds); }
Tween Turn(Ref<SceneObject> object, Vector3 degrees, float seconds) {
    return Run(object, WorldAngles<Whole>, degrees, seconds);
}
Tween TurnLocal(Ref<SceneObject> object, Vector3 degrees, float seconds) {
    return Run(object, LocalAngles<Whole>, degrees, seconds);
}
Tween TurnZ(Ref<SceneObject> object, float degrees, float seconds) {
    return Run(object, WorldAngles<2>, degrees, seconds);
}
Tween TurnLocalZ(Ref<SceneObject> object, float degrees, float seconds) {
    return Run(object, LocalAngles<2>, degrees, seconds);
}
Tween TurnAround(Ref<SceneObject> object, Vector3 axis, float degrees, float seconds) {
    return TurnBy(object, axis, degrees, seconds, false);
}
Tween TurnAroundLocal(Ref<SceneObject> object, Vector3 axis, float degrees, float seconds) {
    return TurnBy(object, axis, degrees, seconds, true);
}
}
