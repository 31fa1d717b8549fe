#include "animals/animal_base.h"
#include "board/model/game_resource_manager.h"
#include "core/util/objects.h"
#include "engine/render/renderer.h"

static const Register<AnimalBase> registered("AnimalBase");

Ref<engine::Animator> AnimalBase::Anim() {
    if (!_anim) _anim = Object().FindBelow<engine::Animator>(Self::Include, Hidden::Include);
    return _anim;
}
Ref<SceneObject> AnimalBase::Root() {
    for (auto& child : Object().Children())
        if (child->Find<engine::Animator>()) return child;
    return {};
}
Ref<SceneObject> AnimalBase::Spine() {
    if (!_spine) _spine = CGUtil::FindChildRecursive(&Object(), "spine_1");
    return _spine;
}
void AnimalBase::PlayAnim(std::string_view animation, float fadeSeconds) {
    if (auto animator = Anim(); animator && animator->HasState(animation))
        animator->CrossFadeSeconds(animation, fadeSeconds);
}
void AnimalBase::AssignSilhouetteMaterial() {
    auto* resources = GameResourceManager::instance();
    if (!resources || !resources->SilhouetteMaterial) return;
    for (auto& part : Object().FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include))
        part->SetSharedMaterial(resources->SilhouetteMaterial);
}
