#pragma once
#include "board/view/sprite_object.h"

// One flat picture for what lies on the ground and is no block: paths, and the signs of the level editor.
class PlainMarker : public SpriteObject {
public:
    // By the name of its template; none for an unknown one.
    static Ref<PlainMarker> Spawn(std::string_view name, const Ref<SceneObject>& parent);

    void Describe(Fields& fields) override;

    // One of its pictures, turned by so many degrees.
    void Show(std::size_t picture, float angle = 0);

    std::vector<std::shared_ptr<engine::Picture>> Pictures;
};

// How far a picture of a bend is turned that joins its right side and its lower one, so that it joins two others. Sides
// are counted from the right against the clock.
float BendAngle(int side, int otherSide);
