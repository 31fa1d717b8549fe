/*
 * Puts the parts of a figure into one sorting layer and order, and sets its depth to match. The
 * renderers are cached on creation, so parts added later are missed until FindRenderers runs
 * again.
 */
#include "board/view/creatures/sorted_model.h"
#include "board/view/board_scene.h"
#include "engine/render/renderer.h"

static const Register<SortedModel> registered("SortedModel");

void SortedModel::OnCreated() { FindRenderers(); }
void SortedModel::FindRenderers() {
    _renderers = Object().FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include);
}

void SortedModel::SetSortingLayer(std::string_view layer, int order, int offset) {
    for (auto& part : _renderers) {
        if (!part) continue;
        part->SetSortingLayer(layer);
        part->SetSortingOrder(order);
    }
    // What stands in a group is sorted among itself; the group has its own place.
    for (auto& group : Object().FindAllBelow<engine::SortingGroup>(Self::Include, Hidden::Include)) {
        group->SortingLayer = layer;
        group->SortingOrder = order;
    }
    Vector3 place = Object().LocalPosition();
    // A smaller z is nearer: order 5 and offset 1 give the layer's depth - 2 + 1, one unit nearer.
    place.z = BoardScene::GetSpriteLayerOffset(layer) - 0.4f * float(order) + float(offset);
    Object().SetLocalPosition(place);
}
