#include "board/view/plain_marker.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/waypoints.h"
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

template <class Model, class Event, class Answer>
void PlainMarker::Follow(std::shared_ptr<Model> model, Event Model::*event, Answer answer) {
    auto handler = (model.get()->*event).Register(this, answer);
    _leaveModel = [model, event, handler] { (model.get()->*event).UnRegister(handler); };
}

void PlainMarker::GoAfter(float delay) {
    engine::After(&Object(), delay, [this] { DespawnBlock(); });
}

void PlainMarker::OnDespawned() {
    if (auto leave = std::exchange(_leaveModel, nullptr)) leave();
    SpriteObject::OnDespawned();
}

void PlainMarker::ShowGold(std::shared_ptr<GoldModel> gold) {
    Follow(std::move(gold), &GoldModel::CollectGoldEvent, [this](float delay) { GoAfter(delay); });
}

void PlainMarker::ShowPitfall(std::shared_ptr<PitfallModel> pitfall) {
    Show(std::size_t(pitfall->MyState()));
    Follow(std::move(pitfall), &PitfallModel::PitStateChanged,
           [this](PitfallModel::PitState state) { Show(std::size_t(state)); });
}

void PlainMarker::ShowBlanket(std::shared_ptr<BlanketModel> blanket) {
    Vector2 size(float(blanket->Width), float(blanket->Height));
    Object().SetLocalPosition({float(blanket->X) + (size.x - 1) / 2, float(blanket->Y) + (size.y - 1) / 2, 0});
    if (_childSprite) _childSprite->Size = size;
    Follow(std::move(blanket), &BlanketModel::RemoveBlanketEvent, [this](float delay) { GoAfter(delay); });
}

void PlainMarker::Show(std::size_t picture, float angle) {
    if (picture < Pictures.size()) SetSprite(Pictures[picture]);
    if (_childTransform) _childTransform->SetLocalAngles({0, 0, angle});
}

float BendAngle(int side, int otherSide) {
    bool isFirst = (side + 3) % 4 == otherSide;
    return 90 * float(isFirst ? side : otherSide);
}
