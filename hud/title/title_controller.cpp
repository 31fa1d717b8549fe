#include "core/engine.h"
#include "engine/ui/ui_rect.h"
#include "services/device_manager.h"

namespace {

// Keeps a frame around the title's artwork as large as the screen wants it: its sides may go beyond the edges.
class TitleController : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(ImageT, CanvasT);
        fields("ImageRatio", imageRatio);
    }
    void OnStart() override { UpdateImageSize(); }
    void OnUpdate() override {
        if (CanvasT && CanvasT->Size() != PreviousCanvasScale) UpdateImageSize();
    }

private:
    void UpdateImageSize() {
        if (!ImageT || !CanvasT) return;
        PreviousCanvasScale = CanvasT->Size();
        float width = PreviousCanvasScale.x * (DeviceManager::IsSquareScreenRatio() ? 1.4f : 1.2f);
        ImageT->SetSize({width, width * imageRatio});
    }

    Ref<engine::UIRect> ImageT, CanvasT;
    Vector2 PreviousCanvasScale;

    // Height by width.
    float imageRatio = 0.53940886f;
};
const Register<TitleController> registered("TitleController");
}
