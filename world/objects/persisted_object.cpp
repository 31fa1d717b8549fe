/*
 * Checks each loaded copy against the player's record: without one the whole root is destroyed,
 * otherwise the copy gets the layer and the animation that the record names. The record is read
 * afresh at each load, so a change of it shows at the next one. Animals are taken off before the
 * copies go, since they would go with their parent.
 */
#include "world/objects/persisted_object.h"
#include "animals/animal_base.h"
#include "app/game/game_manager.h"
#include "core/constants/layers.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/standing_picture.h"
#include "engine/animation/animator.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

static const Register<PersistedObject> registered("PersistedObject");

void PersistedObject::OnLoad(const Ref<SceneObject>& copy, const std::string&) {
    _model = PlayerState::GetWorldObject(Id);
    // It was removed while it was away.
    if (!_model) return engine::Destroy(&Object());
    GlobalEvent->WorldObjectEnabled.Invoke(_model->id);
    // Adopt has just put the copy on the plain world layer, so the record's lighting must come
    // after it.
    SetLayer();
    // A cutscene may have left an animal, which has the light and the fog of all others.
    if (copy && copy->FindBelow<AnimalBase>(Self::Include)) StandInFog(*copy);
    playAnim();
    auto world = GameManager->CurrentWorld;
    if (_model->isAnimalParent && world) world->Animals.SetAnimalParent();
}

void PersistedObject::SetLayer() {
    switch (_model->lightingType) {
    case ObjectLightingType::ENVIRONMENT: return CGUtil::SetLayerAll(&Object(), GameConst::UL_WORLD);
    case ObjectLightingType::CHARACTER: return CGUtil::SetLayerAll(&Object(), GameConst::UL_WORLD_CHARACTER);
    }
    Log::Error(this, "Lighting type does not exist" + std::to_string(int(_model->lightingType)));
}

void PersistedObject::playAnim() {
    if (_model->anim.empty()) return;
    // Of several animators only those that know the state play it, from its start.
    for (auto& animator : Object().FindAllBelow<engine::Animator>(Self::Include, Hidden::Include))
        if (animator->HasState(_model->anim)) animator->Play(_model->anim, 0, 0);
}

void PersistedObject::PutDownAnimals() {
    if (!_model || !_model->isAnimalParent) return;
    for (auto& animal : Object().FindAllBelow<WorldAnimalAnimations>(Self::Include, Hidden::Include))
        animal->Object().SetParent({});
}

void PersistedObject::DestroyFromWorld() {
    PlayerState::RemoveWorldObjectById(Id);
    // This asks the copy of the record in _model, so it still works after the removal above.
    PutDownAnimals();
    engine::Destroy(&Object());
}
