/*
 * Brings the model of one cutscene figure, ties it to the timeline and hands it on at the end.
 * Spawn asks the loader for the prefab; the answer parents the model, so the rest finds it as
 * child 0 of this object. PauseAnim, PlayPauseAnim and ResumeAnim work in that order around a stop
 * of the timeline and share _pauseAnim. GoOver then moves the model to the world, and UID tells
 * OnDestroyed whether something is still to be given back to the loader.
 */
#include "story/cutscenes/cutscene_object.h"
#include "animals/animal_base.h"
#include "app/game/game_manager.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "effects/blob_shadow.h"
#include "engine/render/renderer.h"
#include "engine/render/tweens.h"
#include "engine/scene/frame.h"
#include "services/assets/asset_loader.h"
#include "story/cutscene_manager.h"
#include "world/walking_figure.h"
#include "world/world_manager.h"

static const Register<CutsceneObject> registered("CutsceneObject");

void CutsceneObject::Describe(Fields& fields) {
    ENGINE_FIELDS(Name, HasAnimatorTrack, PersistenceId, PersistenceAnim, IsAnimalParent, LightingType, UseBlobShadow,
                  UseWorldHeight, GroundHeight);
}

// ---------------------------------------------------------------------- The model

std::string CutsceneObject::GetPrefabName() const {
    // "Boat.prefab" stays as it is; "Boat" becomes "Boat.prefab".
    if (Name.find(".prefab") != std::string::npos) return Name;
    return (Name.empty() ? Object().Name() : Name) + ".prefab";
}

std::string CutsceneObject::GetLayer() const {
    switch (LightingType) {
    case ObjectLightingType::CHARACTER: return GameConst::UL_CUTSCENE;
    case ObjectLightingType::ENVIRONMENT: return GameConst::UL_CUTSCENE_ENVIRONMENT;
    }
    Log::Error(this, "Lighting type does not exist" + std::to_string(int(LightingType)));
    return "";
}

void CutsceneObject::Spawn() { Load(GetPrefabName()); }

void CutsceneObject::Load(const std::string& prefabName) {
    auto answer = [self = Ref<CutsceneObject>(this), prefabName](const Ref<SceneObject>& model) {
        // The model can arrive after this object is gone, which is why the answer holds a Ref and
        // asks it first.
        if (!self) return;
        if (model) {
            model->SetParent(&self->Object());
            CGUtil::ResetTransformLocal(model);
            CGUtil::SetLayerAll(model, self->GetLayer());
            self->OnLoaded(model);
            self->SetUpShadow(model);
            if (self->HasAnimatorTrack) self->LinkAnimatorToTimelineAssetByName();
        } else {
            Log::Error(self.Get(), "Failed to load cutscene object " + prefabName);
        }
        // Comes last, so that listeners find the model parented, layered and linked.
        self->LoadedEvent.Invoke();
    };
    // Without a loader nothing would ever answer.
    if (!Manager || !Manager->LoaderObj) return answer({});
    UID = AssetLoader::Spawn<AssetLoader>(Manager->LoaderObj, prefabName, answer);
}

void CutsceneObject::SetUpShadow(const Ref<SceneObject>& model) {
    auto animal = model->FindBelow<AnimalBase>();
    // Most animals have a drawn one.
    if (animal && !UseBlobShadow) CGUtil::SetActive(CGUtil::FindChildRecursive(&animal->Object(), "Shadow"), false);
    auto shadow = animal ? animal->Object().FindBelow<BlobShadow>() : nullptr;
    // A model without an AnimalBase ends here and keeps its shadow as the prefab has it.
    if (!shadow) return;
    if (!UseBlobShadow) shadow->EnableBlobShadow(false);
    shadow->UseWorldHeight = UseWorldHeight;
    shadow->WorldHeight = GroundHeight;
}

void CutsceneObject::GoOver() {
    auto model = Object().Child(0);
    auto world = GameManager->CurrentWorld;
    if (!model || !world) return;
    if (PersistenceId.empty()) return FadeAway(model);
    // Whatever the world holds under this id makes room before the new model is added.
    world->WorldObjects.DeleteObjectByID(PersistenceId);
    PersistedObjectModel kept;
    kept.id = PersistenceId;
    kept.prefabName = GetPrefabName();
    kept.lightingType = LightingType;
    kept.anim = PersistenceAnim;
    kept.isAnimalParent = IsAnimalParent;
    world->WorldObjects.AddObject(kept, model, AssetLoader::UnRef(Manager->LoaderObj, model));
}

void CutsceneObject::FadeAway(const Ref<SceneObject>& model) {
    constexpr float seconds = 0.25f;
    // Detached, so that it can outlast this object while it fades.
    model->SetParent({});
    CGUtil::SetLayerAll(model, GameConst::UL_WORLD_CHARACTER);
    // Whoever was carried to the left doesn't turn round now.
    if (auto walking = model->FindBelow<WalkingFigure>()) walking->SetEnabled(false);
    for (auto& part : model->FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include))
        engine::Fade(part, 0, seconds);
    // Loader and id are copied because this object may be gone when the time is up. Setting UID to
    // 0 keeps OnDestroyed from despawning the model in the middle of its fade.
    engine::After(model, seconds,
                  [loader = Manager->LoaderObj, id = std::exchange(UID, 0)] { AssetLoader::Despawn(loader, id); });
}

// What stays in the world is no longer the loader's.
void CutsceneObject::OnDestroyed() {
    if (UID && Manager && !engine::ShuttingDown()) AssetLoader::Despawn(Manager->LoaderObj, UID);
}

// ---------------------------------------------------------------------- Its movements

Ref<engine::Animator> CutsceneObject::getAnimator() const {
    auto model = Object().Child(0);
    return model ? model->FindBelow<engine::Animator>(Self::Include, Hidden::Include) : nullptr;
}
Ref<engine::Animator> CutsceneObject::ShownAnimator() const {
    auto animator = HasAnimatorTrack ? getAnimator() : nullptr;
    return animator && animator->Object().ActiveInTree() && animator->GetController() ? animator : nullptr;
}

// The pointer leads into the director's own list: LinkAnimatorToTimelineAssetByName and ResumeAnim
// change the timeline's clips through it.
CutsceneObject::Track* CutsceneObject::findTrackWithMatchingName() const {
    auto director = Manager ? Manager->Director() : nullptr;
    if (!director || !HasAnimatorTrack) return nullptr;
    for (auto& track : director->Tracks())
        if (track.Kind == engine::Timeline::Kind::Animation && track.Name == Object().Name()) return &track;
    return nullptr;
}

void CutsceneObject::LinkAnimatorToTimelineAssetByName() {
    auto animator = getAnimator();
    auto* track = findTrackWithMatchingName();
    if (!animator || !track) return;
    auto controller = animator->GetController();
    for (auto& clip : track->Clips) {
        if (!controller || clip.Name.empty()) continue;
        // The search doesn't stop at the first hit, so if several layers have a state of this
        // name, the last layer's counts.
        for (auto& layer : controller->Layers())
            if (int state = layer.Find(clip.Name); state >= 0) clip.Animation = layer.states[std::size_t(state)].clip;
        if (!clip.Animation)
            Log::Warning(this, "LinkAnimatorToTimeline: Timeline clip is null in: " + Manager->Object().Name());
    }
    track->Object = &animator->Object();
}

// The clip that shows at a time. Of two that meet there it is the earlier one.
static engine::Timeline::Clip* ClipAt(engine::TimelinePlayer::Track* track, double time) {
    if (track)
        for (auto& clip : track->Clips)
            if (clip.Animation && clip.Start <= time && time <= clip.End()) return &clip;
    return nullptr;
}

void CutsceneObject::PauseAnim(double resumePauseTime) {
    auto* clip = ClipAt(findTrackWithMatchingName(), resumePauseTime);
    // Empty when no clip shows at that moment; PlayPauseAnim then leaves the animator alone.
    _pauseAnim = clip ? clip->Name : "";
    if (!clip) return;
    double length = clip->Animation->Duration();
    // Kept as a share of the length, the form in which PlayPauseAnim hands it to the animator.
    // With a clip that starts at 3, From at 0 and a pause at 4, At gets 1; if it answers 1 and the
    // animation lasts 2, the share is 0.5.
    _normalizeTime = float(clip->Animation->At(resumePauseTime - clip->Start + clip->From) / length);
}
void CutsceneObject::PlayPauseAnim() {
    // Between its clips a figure goes on by itself.
    auto animator = _pauseAnim.empty() ? nullptr : ShownAnimator();
    if (animator) animator->Play(_pauseAnim, 0, _normalizeTime);
}

void CutsceneObject::ResumeAnim(double resumePauseTime) {
    auto animator = ShownAnimator();
    auto* clip = ClipAt(findTrackWithMatchingName(), resumePauseTime);
    // What has moved on to another state begins where the timeline wants it.
    if (!animator || !clip || clip->Name != _pauseAnim || animator->State() != _pauseAnim) return;
    double reached = double(animator->StatePosition()) * clip->Animation->Duration();
    // From is set so that the sum used in PauseAnim, time minus Start plus From, lands on the pose
    // reached. With a clip that starts at 3, a resume at 5 and At answering 0.5, From becomes
    // -1.5, and 5 - 3 - 1.5 is 0.5 again.
    clip->From = clip->Animation->At(reached) - (resumePauseTime - clip->Start);
}
