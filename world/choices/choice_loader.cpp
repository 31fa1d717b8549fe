/*
 * When it starts, this component gives its canvas the interface camera and fills its image from 0
 * to 1 in 0.6 seconds, and it cancels the image's tweens when destroyed.
 */
#include "world/choices/choice_loader.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "ui/camera_manager.h"

static const Register<ChoiceLoader> registered("ChoiceLoader");

void ChoiceLoader::Describe(Fields& fields) {
    fields("Fill", _fill);
    fields("Canvas", _canvas);
}

void ChoiceLoader::OnStart() {
    if (_canvas) _canvas->Viewer = CameraManager->GetUICamera();
    if (_fill)
        engine::Schedule->Value(_fill, 0.f, 1.f, 0.6f, [fill = _fill](float amount) { fill->FillAmount = amount; });
}
void ChoiceLoader::OnDestroyed() {
    if (_fill) engine::CancelTweens(&_fill->Object());
}
