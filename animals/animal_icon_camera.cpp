/*
 * Takes single pictures of animals with a camera that is switched on for one picture. AimAt
 * prepares the animal and frames it. CameraSingleFrame then compares the atlas's count of missing
 * pictures before and after each draw, and reports the first frame in which none was added.
 */
#include "animals/animal_icon_camera.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "effects/standing_picture.h"
#include "engine/render/atlas.h"
#include "engine/render/camera.h"

static const Register<CameraSingleFrame> singleFrame("CameraSingleFrame");
static const Register<AnimalIconCamera> iconCamera("AnimalIconCamera");

void CameraSingleFrame::OnCreated() {
    auto camera = Object().Find<engine::Camera>();
    if (!camera) return;
    camera->BeforeDraw.Register(this, &CameraSingleFrame::BeforeDraw);
    camera->AfterDraw.Register(this, &CameraSingleFrame::AfterDraw);
}
void CameraSingleFrame::BeforeDraw(engine::Camera&) { _missedBefore = engine::TheAtlas->Missed(); }
void CameraSingleFrame::AfterDraw(engine::Camera& camera) {
    constexpr int mostAttempts = 60;
    bool isWhole = engine::TheAtlas->Missed() == _missedBefore;
    // The camera stays enabled and draws again next frame. After the 60th incomplete frame comes
    // DrawOnce, and the frame after that counts, whole or not.
    if (!isWhole && ++_attempts < mostAttempts) return;
    // Whoever has waited so long gets the rest now: this picture is kept.
    if (!isWhole && _attempts == mostAttempts) return camera.DrawOnce();
    _attempts = 0;
    camera.Target = nullptr;
    camera.SetEnabled(false);
    // Comes last, since a listener may give the camera back, as AnimalIcon does.
    PostRenderEvent.Invoke();
}

void AnimalIconCamera::Describe(Fields& fields) { ENGINE_FIELDS(Camera, CameraSingleFrame); }

void AnimalIconCamera::AimAt(SceneObject& animal) {
    constexpr float shownShare = 0.94f, roomAbove = 0.03f;
    // Drawn animals would turn to whatever camera comes first.
    for (auto& drawn : animal.FindAllBelow<StandingPicture>()) {
        drawn->SetEnabled(false);
        drawn->Object().SetRotation(Camera->Object().Rotation());
    }
    // Its tip would look in from the side.
    CGUtil::SetActive(CGUtil::FindChildRecursive(&animal, "Tail"), false);
    // Measured after the turning and hiding above. With the foot at 0 and the top at 2, Size is
    // 0.94 and the camera goes to 2 + 0.06 - 0.94 = 1.12.
    auto bounds = CGUtil::GetObjectBounds(&animal);
    float top = bounds.center.y + bounds.size.y / 2, height = top - animal.Position().y;
    Camera->Size = height * shownShare / 2;
    auto& viewer = Camera->Object();
    Vector3 place = viewer.Position();
    viewer.SetPosition({place.x, top + height * roomAbove - Camera->Size, place.z});
}
