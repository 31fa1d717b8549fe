/*
 * Places and scales ground shadows, in two independent components. One creates its shadow from a
 * template under the figure and, late in each frame, puts it on the ground and shrinks it with the
 * figure's height. The other moves a shadow that is already in the scene: the start records scale,
 * caster position and offset, and each update follows the caster once it has moved far enough.
 */
#include "effects/blob_shadow.h"
#include "core/constants/resource_names.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "engine/render/renderer.h"

static const Register<BlobShadow> blobShadow("BlobShadow");
static const Register<BlobShadowController> blobShadowController("BlobShadowController");

void BlobShadow::Describe(Fields& fields) {
    ENGINE_FIELDS(Attachment, Mesh, MaxHeight, UseWorldHeight, WorldHeight, ScaleMultiplier);
}

void BlobShadow::OnCreated() {
    auto shadow = engine::Resources->Load<Template>(GameConst::BLOB_SHADOW_PREFAB);
    // Without a template or a figure no shadow object exists, and the late update then does
    // nothing.
    if (!shadow || !Attachment) return;
    _shadowRoot = Attachment->AddChild("ShadowRoot");
    _shadowObject = engine::Instantiate(shadow, _shadowRoot);
    CGUtil::ResetTransformLocal(_shadowObject);
    _shadowChildObject = _shadowObject->Child(0);
    if (!_shadowChildObject) return;
    _startScale = _shadowChildObject->LocalScale();
    // A mesh 2 units wide with a multiplier of 1 gives a scale of 2. The width is measured once,
    // here.
    if (Mesh) _startScale = ScaleMultiplier * Mesh->WorldBounds().size.x;
    _shadowChildObject->SetLocalScale(_startScale);
}

void BlobShadow::EnableBlobShadow(bool enable) { CGUtil::SetActive(_shadowObject, enable); }

void BlobShadow::OnLateUpdate() {
    if (!_shadowObject) return;
    // The root hangs on the figure and would turn with it. This comes before the position is read,
    // because turning the root can move the shadow.
    _shadowRoot->SetRotation({});
    Vector3 place = _shadowObject->Position();
    float ground = UseWorldHeight ? WorldHeight : Object().Position().y;
    _shadowObject->SetPosition({place.x, ground, place.z});
    if (!Attachment || MaxHeight <= 0 || !_shadowChildObject) return;
    // At a MaxHeight of 3, a figure 1.5 above the ground gives 0.5 and half the size. Below the
    // ground the clamp keeps the full size.
    float risen = std::clamp((Attachment->Position().y - ground) / MaxHeight, 0.f, 1.f);
    _shadowChildObject->SetLocalScale(_startScale * (1 - risen));
}

// ---------------------------------------------------------------------- A shadow of the scene

void BlobShadowController::Describe(Fields& fields) {
    ENGINE_FIELDS(BlobShadow, ShadowCaster, ShadowSprite, MaintainOffset, LightDirection, ScaleFactor, StandardHeight,
                  UpdateBias, UseWorldHeight, WorldHeight);
}

void BlobShadowController::OnStart() {
    // The multiplier is 0 on the axis of the light and 1 on the others, so scaling by it removes
    // the height.
    switch (LightDirection) {
    case Direction::None: _offsetMultiplier = {1, 1, 1}; break;
    case Direction::X: _offsetMultiplier = {0, 1, 1}; break;
    case Direction::Y: _offsetMultiplier = {1, 0, 1}; break;
    case Direction::Z: _offsetMultiplier = {1, 1, 0}; break;
    default: Log::Error(this, "Light direction is invalid");
    }
    if (BlobShadow) _startScale = BlobShadow->LocalScale();
    if (ShadowCaster) _currentCasterPosition = ShadowCaster->Position();
    SetInitial();
}

Vector3 BlobShadowController::CasterPlace() const {
    Vector3 place = ShadowCaster->Position();
    return UseWorldHeight ? place : Object().ToLocal(place);
}

void BlobShadowController::SetInitial() {
    if (!BlobShadow || !ShadowCaster) return;
    // Both places must be in the same space, so the choice here mirrors CasterPlace.
    _startingOffset = CasterPlace() - (UseWorldHeight ? BlobShadow->Position() : BlobShadow->LocalPosition());
    if (!MaintainOffset) {
        BlobShadow->SetLocalPosition(BlobShadow->LocalPosition() + Scaled(_startingOffset, _offsetMultiplier));
        // The shadow now lies below the caster, so nothing is left to subtract in Follow.
        _startingOffset = {};
    }
    if (!UseWorldHeight) return;
    Vector3 place = BlobShadow->Position();
    BlobShadow->SetPosition({place.x, WorldHeight, place.z});
}

void BlobShadowController::OnUpdate() {
    if (!BlobShadow || !ShadowCaster || !ShadowSprite) return;
    bool isSeen = ShadowCaster->ActiveInTree();
    ShadowSprite->SetEnabled(isSeen);
    Vector3 place = ShadowCaster->Position();
    if (!isSeen || Distance(place, _currentCasterPosition) <= UpdateBias) return;
    // Set only when a move is accepted. Slow steps therefore add up, and a caster that moved while
    // hidden is caught up with once it is seen.
    _currentCasterPosition = place;
    Follow();
}

void BlobShadowController::Follow() {
    // Comes first, since local places depend on this object's rotation.
    Object().SetRotation({});
    Vector3 caster = CasterPlace(), place = Scaled(_offsetMultiplier, caster - _startingOffset);
    if (UseWorldHeight)
        BlobShadow->SetPosition({place.x, WorldHeight, place.z});
    else
        BlobShadow->SetLocalPosition({place.x, BlobShadow->LocalPosition().y, place.z});
    // The inverse multiplier leaves only the light's axis: for Y, a caster at (2, 5, 3) gives (0,
    // 5, 0), and with a StandardHeight of 1 the height is 4.
    Vector3 along = Scaled(caster, Vector3(1, 1, 1) - _offsetMultiplier);
    float height = std::abs(along.x + along.y + along.z) - StandardHeight;
    if (height <= 0 || ScaleFactor <= 0) return BlobShadow->SetLocalScale(_startScale);
    // With a scale of 1 and a factor of 0.1, height 4 shrinks the shadow to 0.6. From height 10 on
    // the limit holds, so x ends at 0 and doesn't turn negative.
    float shrink = std::min(height, _startScale.x / ScaleFactor) * ScaleFactor;
    BlobShadow->SetLocalScale(_startScale - Vector3(shrink, shrink, shrink));
}
