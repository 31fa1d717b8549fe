/*
 * Shows one numbered challenge as done, current or locked, with a picture of its animal. Init
 * switches the backers and buttons and asks for the model. Once that has come, Photograph lets the
 * node's own camera draw it into a texture for a second, after which the last picture stands
 * still. AnimateDone and AnimatePlay later lead the node from one state to the next by timed
 * tweens, and ClearTexture lets go of the picture at the end.
 */
#include "animals/animal_challenge_node.h"
#include "animals/animal_base.h"
#include "animals/animal_icon.h"
#include "app/config/animals/animal_config.h"
#include "app/config/quality_config.h"
#include "core/constants/layers.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "engine/render/camera.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"

static const Register<AnimalChallengeNode> registered("AnimalChallengeNode");

void AnimalChallengeNode::Describe(Fields& fields) {
    ENGINE_FIELDS(BackerActive, BackerLocked, BackerNormal, PlayButton, DoneButton, LockedButton, Animal3DParent,
                  AnimalImage, RTCam);
}

void AnimalChallengeNode::OnCreated() {
    // Taken before anything turns the picture grey, so that AnimatePlay can bring this colour
    // back.
    if (AnimalImage) _tint = AnimalImage->Tint();
}
void AnimalChallengeNode::OnDestroyed() {
    // The tweens run on the parts rather than on this component, so each part is cancelled by
    // itself.
    for (auto& part : {BackerLocked, BackerActive, LockedButton, DoneButton, PlayButton, Ref<SceneObject>(&Object())})
        if (part) engine::CancelTweens(part);
    if (AnimalImage) engine::CancelTweens(&AnimalImage->Object());
}

void AnimalChallengeNode::Init(int num, const AnimalData* data, int currentProgress, const std::string& model,
                               float rotation, Vector2 iconOffset) {
    if (!data) return;
    _data = data;
    // With a progress of 2, challenge 1 is done, 2 is current and 3 is locked, so exactly one of
    // the three shows. If one object of a set is missing, the whole set is left as it is.
    auto show = [&](const Ref<SceneObject>& done, const Ref<SceneObject>& current, const Ref<SceneObject>& locked) {
        if (!done || !current || !locked) return;
        done->SetActive(num < currentProgress);
        current->SetActive(num == currentProgress);
        locked->SetActive(num > currentProgress);
    };
    show(BackerNormal, BackerActive, BackerLocked);
    show(DoneButton, PlayButton, LockedButton);
    // The offset is added to where the picture stands now, so it is relative to its place in the
    // layout.
    if (AnimalImage)
        AnimalImage->Object().SetLocalPosition(AnimalImage->Object().LocalPosition() +
                                               Vector3(iconOffset.x, iconOffset.y, 0));
    // Names of animations count from 1: challenge 0 plays "FTUE_HabitatChallenge_01".
    LoadIcon(model, num > currentProgress, "FTUE_HabitatChallenge_0" + std::to_string(num + 1), rotation);
}

// ---------------------------------------------------------------------- The picture

void AnimalChallengeNode::LoadIcon(const std::string& model, bool isLocked, const std::string& animation,
                                   float rotation) {
    _animName = animation;
    AssetLoader::Spawn<AssetLoader>(&Object(), model, [this, isLocked, rotation](Ref<SceneObject> animal) {
        // The model is shown only if the node has all it takes for a picture: a place, an image
        // and a camera.
        if (animal && Animal3DParent && AnimalImage && RTCam) Photograph(animal, isLocked, rotation);
    });
}

void AnimalChallengeNode::Photograph(const Ref<SceneObject>& model, bool isLocked, float rotation) {
    constexpr float seconds = 1;
    int side = QualityConfig::Current().HalfRenderTextures ? 256 : 512;
    _renderAnimalTexture = CGUtil::NewRenderTexture(side, side, true);
    AnimalImage->Source = _renderAnimalTexture;
    RTCam->Target = _renderAnimalTexture;
    // Switched on only after the camera has its texture, or it would draw over the screen.
    RTCam->SetEnabled(true);
    // The parent is turned, because the model's own transform is reset below it.
    Animal3DParent->SetAngles({0, rotation, 0});
    model->SetParent(Animal3DParent);
    CGUtil::ResetTransformLocal(model);
    // Moves all of the model to the layer meant for rendering to textures.
    CGUtil::SetLayerAll(model, GameConst::UL_UI_RENDER_TO_TEXTURE);
    _animal = model->Find<AnimalBase>();
    if (_animal) {
        // No fade, so that the pose is right from the first picture on.
        _animal->PlayAnim(_animName, 0);
        _animal->AssignOrthographicMaterials();
    }
    if (_animal && isLocked && _data) AnimalIcon::TurnGrey(AnimalImage, *_data);
    // The camera runs for a second rather than one frame, so the animation moves that long and
    // then freezes.
    CallIn(seconds, &AnimalChallengeNode::HideCamera);
}

void AnimalChallengeNode::HideCamera() {
    if (RTCam) RTCam->SetEnabled(false);
}
void AnimalChallengeNode::ClearTexture() {
    // Without its picture it would draw over the screen.
    HideCamera();
    if (RTCam) RTCam->Target = nullptr;
    if (AnimalImage) AnimalImage->Source = nullptr;
    // Let go last, when neither the camera nor the image refers to it any more.
    _renderAnimalTexture = nullptr;
}

// ---------------------------------------------------------------------- Moments

static void Grow(const Ref<SceneObject>& part, float seconds, float delay) {
    if (!part) return;
    part->SetActive(true);
    // Set at once and not after the delay, so that the part stays unseen until it grows.
    part->SetLocalScale(0);
    engine::Scale(part, 1, seconds).Delay(delay).With(Ease::OutBack);
}
static void Vanish(const Ref<SceneObject>& part, float delay) {
    constexpr float seconds = 0.2f;
    if (!part) return;
    // Starts from a known state, active and at full size. Afterwards the part is still active,
    // only with size 0.
    part->SetActive(true);
    part->SetLocalScale(1);
    engine::Scale(part, 0, seconds).Delay(delay);
}

// The old parts shrink from 1.0 to 1.2 seconds while the new backer grows until 1.4. The button
// follows from 1.3 to 1.5, without overshooting.
void AnimalChallengeNode::AnimateDone() {
    Vanish(BackerActive, 1);
    Vanish(PlayButton, 1);
    Grow(BackerNormal, 0.4f, 1);
    if (!DoneButton) return;
    DoneButton->SetActive(true);
    DoneButton->SetLocalScale(0);
    engine::Scale(DoneButton, 1, 0.2f).Delay(1.3f);
}

void AnimalChallengeNode::AnimatePlay() {
    // The lock starts to shrink at 1.5 and is gone at 1.7, when the picture swells. At 1.8 that
    // gets its colour back and settles until 2.3, and the play button appears at 1.9.
    constexpr float opens = 1.5f, wakes = 1.7f, shows = 1.9f;
    Vanish(BackerLocked, opens);
    Vanish(LockedButton, opens);
    Grow(BackerActive, 0.4f, opens);
    if (PlayButton) {
        PlayButton->SetActive(false);
        engine::After(PlayButton, shows, [button = PlayButton] { button->SetActive(true); });
    }
    if (!AnimalImage) return;
    // Init may have shown the node as unlocked already, so the picture is turned grey here to have
    // something to wake from.
    if (_data) AnimalIcon::TurnGrey(AnimalImage, *_data);
    auto* picture = &AnimalImage->Object();
    engine::Scale(picture, 1.2f, 0.1f).Delay(wakes).Then(this, [this, picture] {
        // Undoes the grey at the moment of greatest size: the special material goes and the
        // remembered tint returns.
        AnimalImage->SetSharedMaterial(nullptr);
        AnimalImage->SetTint(_tint);
        engine::Scale(picture, 1, 0.5f).With(Ease::OutBack);
    });
}
