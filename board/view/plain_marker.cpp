/*
 * Makes a flat marker from a named template under a given parent, then swaps its picture and turns
 * it.
 */
#include "board/view/plain_marker.h"
#include "board/model/game_resource_manager.h"
#include "engine/render/renderer.h"

static const Register<PlainMarker> registered("PlainMarker");

Ref<PlainMarker> PlainMarker::Spawn(std::string_view name, const Ref<SceneObject>& parent) {
    auto* manager = GameResourceManager::instance();
    auto made = manager ? manager->SpawnGameObject(name) : nullptr;
    if (made) made->SetParent(parent, Keep::LocalValues);
    return made ? made->Find<PlainMarker>() : nullptr;
}

void PlainMarker::Describe(Fields& fields) {
    SpriteObject::Describe(fields);
    fields("Pictures", Pictures);
}

void PlainMarker::Show(std::size_t picture, float angle) {
    // An index past the end keeps the old picture, but the turn still applies.
    if (picture < Pictures.size()) SetSprite(Pictures[picture]);
    if (_childTransform) _childTransform->SetLocalAngles({0, 0, angle});
}

float BendAngle(int side, int otherSide) {
    // True when otherSide is the next one clockwise. Sides 1 and 0 give 90 in either order; 0 and
    // 3 give 0, the picture as drawn.
    bool isFirst = (side + 3) % 4 == otherSide;
    return 90 * float(isFirst ? side : otherSide);
}
