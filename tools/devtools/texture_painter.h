#pragma once
#include "core/engine.h"
#include "engine/physics/colliders.h"
#include "engine/ui/controls.h"

namespace engine {
class Camera;
class Image;
class Material;
class MeshView;
class Renderer;
class RenderTexture;
class Texture;
}

ENGINE_ENUM(PainterBrushMode, PAINT, ALPHA)

// Paints the map by which a piece of land mixes its grounds. Each dab is a small object before one of two cameras: one for
// the colours of the map, one for its alpha. In every frame both pictures become the map, so the land shows at once what
// is painted. When there are too many dabs, they become the background of both.
class TexturePainter : public Component {
public:
    static constexpr int MAX_BRUSH_COUNT = 1000;
    static constexpr std::size_t MAX_UNDOS = 10;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void SetBrushMode(PainterBrushMode brushMode) { mode = brushMode; }
    void SetBrushSize(float size) { brushSize = size; }
    void SetBrushColor(Color color) { brushColor = color; }
    void SetAlphaValue(float value) { alphaValue = value; }

    // While somebody paints, the mouse has no cursor of its own.
    void ActivatePainter(bool isActive);

    // Takes the last stroke back.
    void Undo();

    // Writes the land as it looks, seen from above, into a PNG.
    void SaveTexture();
    void ClearBrushes();

    int BrushCount() const { return brushCounter; }
    const std::shared_ptr<engine::RenderTexture>& Map() const { return FinalRT; }

    // Whether anything is painted, and whether anything is saved.
    bool IsActive = true, BakeToDiffuse = false;

    // Where the PNG goes, in the project's folder.
    std::string BakeTexturePath;

    // How many pixels the map has on each side.
    int MapSize = 512;

private:
    using Picture = std::shared_ptr<engine::RenderTexture>;
    struct UndoElement {
        std::vector<Ref<SceneObject>> brushes;
    };

    void SetUpLand();
    void SetUpCanvases();
    std::optional<Vector2> HitTest() const;
    void Paint();
    void AddDab();
    void EndStroke();
    void Merge() const;
    void Bake();

    Ref<engine::MeshView> PaintableMesh, RGBPlane, AlphaPlane, BakePlane;
    Ref<SceneObject> RGBBrushContainer, AlphaBrushContainer;
    std::shared_ptr<Template> BrushEntity;
    Ref<engine::Camera> SceneCamera, RGBCanvasCam, AlphaCanvasCam, BakeCamera;

    std::shared_ptr<engine::Material> targetMat, _merging;
    std::shared_ptr<engine::Texture> targetTexture;
    Picture FinalRT, AlphaRT, RGBRT, BakeRT, _background;

    PainterBrushMode mode = PainterBrushMode::PAINT;
    float brushSize = 1, alphaValue = 1;
    Color brushColor{0, 0, 0, 0};

    // Dabs since the last time that they became the background.
    int brushCounter = 0;

    // The press began on the land and not on the panel.
    bool _isPainting = false;

    // The oldest first.
    std::vector<UndoElement> undoStack;
    std::vector<Ref<SceneObject>> tempBrushList;
};

// Lets the mouse lead the camera around the land: with the middle button it moves aside, with Alt it turns, and with
// Control as well it comes nearer, as with the wheel.
class TexturePainterCameraController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override { Init(); }
    void OnEnabled() override { Init(); }
    void OnLateUpdate() override;

    Ref<SceneObject> target;
    Vector3 targetOffset;
    float distance = 5, maxDistance = 20, minDistance = 0.6f, xSpeed = 200, ySpeed = 200;
    int yMinLimit = -80, yMaxLimit = 80, zoomRate = 40;
    float panSpeed = 0.3f, zoomDampening = 5;
    float Pitch() const { return yDeg; }

private:
    void Init();
    void Turn(Vector2 mouse, float seconds);
    void MoveAside(Vector2 mouse);
    float xDeg = 0, yDeg = 0, currentDistance = 0, desiredDistance = 0;
    engine::Quaternion rotation;
};

// The panel beside the land.
class TexturePainterGUI : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void UpdateSizeSlider();

    // 0 is red, 1 green, 2 blue.
    void UpdateColorSlider(int channel);
    void UpdateAlphaSlider();
    void OnModePressed(int mode);
    void OnBakeToggleChanged(bool on);
    void SaveTexture();
    void Undo();

    Ref<TexturePainter> Painter;
    Ref<engine::Slider> AlphaSlider, SizeSlider, RSlider, GSlider, BSlider;
    Ref<engine::Image> PaintButton, AlphaButton;
    Ref<engine::Button> SaveButton;
    Ref<engine::Label> RLabel, GLabel, BLabel, ALabel;
};
