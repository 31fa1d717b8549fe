#include "core/constants/menus.h"
#include "core/engine.h"
#include "engine/ui/canvas.h"
#include "services/device_manager.h"
#include "ui/menu_manager.h"

namespace {

// Keeps a frame around the title's artwork as large as the screen wants it: its sides may go beyond the edges. Who comes
// from the world sees that until the whole title is there.
class TitleController : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(ImageT, CanvasT, View);
        fields("ImageRatio", imageRatio);
    }
    void OnStart() override { UpdateImageSize(); }
    void OnUpdate() override {
        if (CanvasT && CanvasT->Size() != PreviousCanvasScale) UpdateImageSize();
        if (View && !View->Enabled()) ShowWhenWhole();
    }

private:
    static bool Shows(const SceneObject& object) {
        auto canvas = object.Find<engine::Canvas>();
        return canvas && canvas->Shows();
    }
    void ShowWhenWhole() {
        auto menu = MenuManager->GetMenu(GameConst::Menu_MainMenu);
        if (!Shows(Object()) || (menu && !Shows(*menu))) return;
        View->SetEnabled(true);
        if (auto group = menu ? menu->Find<engine::CanvasGroup>() : nullptr) group->Alpha = 1;
    }

    void UpdateImageSize() {
        if (!ImageT || !CanvasT) return;
        PreviousCanvasScale = CanvasT->Size();
        float width = PreviousCanvasScale.x * (DeviceManager::IsSquareScreenRatio() ? 1.4f : 1.2f);
        ImageT->SetSize({width, width * imageRatio});
    }

    Ref<engine::UIRect> ImageT, CanvasT;
    Ref<engine::Camera> View;
    Vector2 PreviousCanvasScale;

    // Height by width.
    float imageRatio = 0.53940886f;
};
const Register<TitleController> registered("TitleController");
}
