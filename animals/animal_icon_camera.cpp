#include "animals/animal_icon_camera.h"
#include "engine/render/camera.h"

static const Register<CameraSingleFrame> singleFrame("CameraSingleFrame");
static const Register<AnimalIconCamera> iconCamera("AnimalIconCamera");

void CameraSingleFrame::OnCreated() {
    if (auto camera = Object().Find<engine::Camera>()) camera->AfterDraw.Register(this, &CameraSingleFrame::AfterDraw);
}
void CameraSingleFrame::AfterDraw(engine::Camera& camera) {
    camera.Target = nullptr;
    camera.SetEnabled(false);
    PostRenderEvent.Invoke();
}

void AnimalIconCamera::Describe(Fields& fields) {
    fields("Camera", Camera);
    fields("CameraSingleFrame", CameraSingleFrame);
}
