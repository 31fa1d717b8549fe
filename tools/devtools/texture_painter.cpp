/*
 * Lets the user paint the blend map of a land with the mouse, move a camera around it and set the
 * brush on a panel. Dabs are placed before two canvas cameras, and Merge combines their pictures
 * into FinalRT, which the land's material reads until OnDestroyed puts the old map back. Once
 * brushCounter reaches MAX_BRUSH_COUNT, Bake turns the map into the canvases' background and drops
 * the dabs and undo steps. The panel passes its slider values on to the painter, which holds the
 * brush's state.
 */
#include "tools/devtools/texture_painter.h"
#include "core/util/time.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/platform/files.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/photo.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"
#include "gs/data/format.h"

static const Register<TexturePainter> painter("TexturePainter");
static const Register<TexturePainterCameraController> cameraController("TexturePainterCameraController");
static const Register<TexturePainterGUI> painterGui("TexturePainterGUI");

using engine::Key::Mouse0, engine::Key::Mouse2;

void TexturePainter::Describe(Fields& fields) {
    ENGINE_FIELDS(PaintableMesh, BakeTexturePath, MapSize, RGBBrushContainer, AlphaBrushContainer, BrushEntity,
                  IsActive, BakeToDiffuse, SceneCamera, RGBCanvasCam, AlphaCanvasCam, BakeCamera, RGBPlane, AlphaPlane,
                  BakePlane);
    fields("ActivatePainter", &TexturePainter::ActivatePainter);
    fields("Undo", &TexturePainter::Undo);
    fields("SaveTexture", &TexturePainter::SaveTexture);
}

// ---------------------------------------------------------------------- Start and end

void TexturePainter::OnStart() {
    // All pictures must exist before the set-up below, which hands them to materials and cameras.
    for (auto* picture : {&FinalRT, &AlphaRT, &RGBRT, &BakeRT, &_background})
        *picture = engine::RenderTexture::Make(MapSize, MapSize, false);
    _merging = engine::Material::Make("MergeCanvases");
    // Only the alpha picture is bound here; the colours reach this material as the source of the
    // pass in Merge.
    _merging->SetTexture("_AlphaTex", AlphaRT);
    if (PaintableMesh)
        SetUpLand();
    else
        Log::Debug(this, "Paintable mesh not attached");
    SetUpCanvases();
}

void TexturePainter::SetUpLand() {
    // HitTest accepts only mesh colliders, so without this one the brush would never find the
    // land.
    PaintableMesh->Object().Add<engine::MeshCollider>();
    // This is the shared material and not a copy, so the changes made here outlast the painter
    // unless OnDestroyed takes them back.
    targetMat = PaintableMesh->SharedMaterial();
    if (!targetMat) return;
    // The ring that shows the brush.
    targetMat->SetKeyword("BRUSH", true);
    // Read before the next line replaces it. The old map is needed twice: as the first background
    // of the canvases and to restore the material at the end.
    targetTexture = targetMat->TextureOf("_BlendMapTex");
    targetMat->SetTexture("_BlendMapTex", FinalRT);
    if (!BakeCamera || !BakePlane) return;
    constexpr float side = 10;
    // The lower bound keeps a tiling of 0 from dividing by zero in the lines below.
    float tiles = std::max(targetMat->TextureScale("_TerrainTex").x, 0.01f);
    // With a tiling of 5, Size becomes 10 / 2 / 5 = 1 and the plane's scale 10 / 5 = 2, so view
    // and plane shrink together.
    BakeCamera->Size = side / 2 / tiles;
    BakeCamera->Target = BakeRT;
    // The camera stays off between saves; SaveTexture asks it for a single picture.
    BakeCamera->SetEnabled(false);
    BakePlane->Object().SetLocalScale(side / tiles);
    // A copy, so that the saved picture has no ring while the land keeps its own. It is taken
    // after FinalRT was put in, so that it shows the painted map.
    auto flat = targetMat->Copy();
    flat->SetKeyword("BRUSH", false);
    BakePlane->SetSharedMaterial(flat);
}

void TexturePainter::SetUpCanvases() {
    if (RGBCanvasCam) RGBCanvasCam->Target = RGBRT;
    if (AlphaCanvasCam) AlphaCanvasCam->Target = AlphaRT;
    // SetUpLand fills targetTexture, so it has to run first. Without an old map the planes keep
    // the image they have.
    if (!targetTexture || !RGBPlane || !AlphaPlane) return;
    // Both begin with the map that the land had.
    RGBPlane->Image = AlphaPlane->Image = targetTexture;
}

void TexturePainter::ActivatePainter(bool isActive) {
    IsActive = isActive;
    // The ring on the land takes its place.
    engine::Window->ShowCursor(!isActive);
}

void TexturePainter::OnDestroyed() {
    // Null when there was no mesh or it had no material; then nothing was changed that needs
    // restoring.
    if (!targetMat) return;
    targetMat->SetTexture("_BlendMapTex", targetTexture);
    targetMat->SetKeyword("BRUSH", false);
}

// ---------------------------------------------------------------------- Painting

std::optional<Vector2> TexturePainter::HitTest() const {
    constexpr float reach = 200;
    if (!SceneCamera || !RGBCanvasCam) return {};
    // Only the nearest collider within reach counts, so another kind of collider in front of the
    // land hides it from the brush. The answer is a texture coordinate and not a place in the
    // world.
    auto hit = engine::FirstHit(SceneCamera->ScreenToRay(engine::Input->MousePosition()), reach);
    bool isMesh = hit && dynamic_cast<engine::MeshCollider*>(hit->collider.Get());
    return isMesh ? std::optional(hit->uv) : std::nullopt;
}

void TexturePainter::OnUpdate() {
    // The shape of the brush is this share of the map at size 1.
    constexpr float radius = 0.15f;
    // The ring follows the mouse even while IsActive is false. A brush size of 0.5 gives a radius
    // of 0.075. Off the land, the ring keeps its last place.
    if (auto place = targetMat ? HitTest() : std::nullopt)
        targetMat->SetVector("_BrushProp", {place->x, place->y, brushSize * radius, 0});
    // The pictures hold all dabs of the frames before.
    Merge();
    // Bake has to come after Merge, so that the map holds the earlier dabs, and before Paint,
    // whose new dab would be destroyed before a camera had drawn it.
    if (brushCounter >= MAX_BRUSH_COUNT) Bake();
    if (IsActive) Paint();
}

void TexturePainter::Paint() {
    auto& input = *engine::Input;
    // The press decides for the whole stroke: one that begins over the interface paints nothing,
    // even if the mouse then moves onto the land.
    if (input.WasPressed(Mouse0)) _isPainting = !engine::Pointer->IsOverInterface();
    // This adds a dab per frame and not per distance, so a resting mouse piles up dabs in one
    // place.
    if (_isPainting && input.IsHeld(Mouse0)) AddDab();
    if (input.WasReleased(Mouse0)) EndStroke();
}

void TexturePainter::AddDab() {
    constexpr float nearer = 0.001f;
    auto place = HitTest();
    bool isAlpha = mode == PainterBrushMode::ALPHA;
    auto& canvas = isAlpha ? AlphaCanvasCam : RGBCanvasCam;
    // HitTest has already required the colour camera, so with this check `canvas` can't be null
    // wherever a dab is made.
    auto dab = place && AlphaCanvasCam
                   ? engine::Instantiate(BrushEntity, isAlpha ? AlphaBrushContainer : RGBBrushContainer)
                   : nullptr;
    if (dab) {
        // An alpha dab carries its value as grey, because the merge reads the alpha from the red
        // channel of that picture.
        if (auto look = dab->FindBelow<engine::Renderer>())
            look->SetTint(isAlpha ? Color(alphaValue, alphaValue, alphaValue, 1) : brushColor);
        // Subtracting Size moves the coordinates from the corner to the middle of the view: with a
        // Size of 0.5, the coordinate 0.5 lands at 0 and 0 at -0.5. Each later dab lies 0.001
        // nearer, so it covers the earlier ones.
        dab->SetLocalPosition({place->x - canvas->Size, place->y - canvas->Size, -nearer * float(brushCounter)});
        dab->SetLocalScale(brushSize);
        tempBrushList.push_back(dab);
    }
    brushCounter++;
}

void TexturePainter::EndStroke() {
    // A single dab belongs to the stroke that follows.
    if (tempBrushList.size() < 2) return;
    // What is dropped here stays painted.
    if (undoStack.size() >= MAX_UNDOS) undoStack.erase(undoStack.begin());
    // The exchange hands the dabs over and leaves an empty list for the next stroke. With ten
    // steps stored, an eleventh stroke pushes out the first.
    undoStack.push_back({std::exchange(tempBrushList, {})});
}

void TexturePainter::Undo() {
    if (undoStack.empty()) return Log::Info(this, "No more steps left to Undo");
    // Destroying the objects is enough: the canvases are drawn without them and a later Merge
    // carries that into the map. brushCounter stays as it is, so new dabs still lie before all
    // that remain.
    for (auto& dab : undoStack.back().brushes) engine::Destroy(dab);
    undoStack.pop_back();
}

// ---------------------------------------------------------------------- The map

// The colours of one picture, and the red of the other as alpha.
void TexturePainter::Merge() const { engine::DrawPass(*RGBRT, FinalRT.get(), _merging.get()); }

void TexturePainter::Bake() {
    // The background needs a picture of its own, because Merge overwrites FinalRT in every frame.
    engine::DrawPass(*FinalRT, _background.get());
    if (RGBPlane) RGBPlane->Image = _background;
    if (AlphaPlane) AlphaPlane->Image = _background;
    ClearBrushes();
}

// Called without Bake before it, this takes the dabs off the map instead of keeping them as
// background.
void TexturePainter::ClearBrushes() {
    brushCounter = 0;
    // Going through the containers also reaches the dabs whose undo step was dropped, which no
    // list holds any more.
    for (auto& container : {RGBBrushContainer, AlphaBrushContainer})
        if (container)
            for (auto& dab : container->Children()) engine::Destroy(dab);
    // The steps refer to objects destroyed above, so there is nothing left to take back.
    undoStack.clear();
    tempBrushList.clear();
    auto now = CGUtil::LocalFromTimeStamp(CGUtil::GetEpochMilliseconds());
    Log::Info(this, "<color=red>Warning</color>: Undo stack cleared to preserve memory (@ {0})", now);
}

void TexturePainter::SaveTexture() {
    if (!targetMat || !BakeCamera || !BakePlane || !BakeToDiffuse) return;
    if (BakeTexturePath.empty()) return Log::Info(this, "Skipping Bake Texture because path field empty");
    // The camera is switched off, so without this call BakeRT would hold an older picture or none.
    BakeCamera->DrawOnce();
    auto path = engine::Files->Project() + "/" + BakeTexturePath;
    if (!engine::Files->Replace(path, engine::EncodePng(*BakeRT))) Log::Error(this, "{0} can't be written", path);
}

// ---------------------------------------------------------------------- The land

namespace {
// Gives its object a piece of land with hills. Its texture coordinates run over all of it, from 0 to 1.
class HillyLand : public Component {
public:
    float Side = 10, Height = 0.7f;
    int Cells = 48;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Side, Height, Cells); }
    void OnCreated() override {
        auto mesh = std::make_shared<engine::Mesh>();
        mesh->Triangles.resize(1);
        // A side of 48 cells has 49 points, which makes 2401 points and 4608 triangles in all.
        int row = Cells + 1;
        for (int i = 0; i < row * row; i++) {
            Vector2 place(float(i % row) / float(Cells), float(i / row) / float(Cells));
            mesh->Positions.push_back({(place.x - 0.5f) * Side, HeightAt(place), (place.y - 0.5f) * Side});
            mesh->Uvs.push_back(place);
            mesh->Colors.push_back(LightAt(place));
            // Points in the last column or row begin no square; their indices would wrap into the
            // next row or run past the end.
            if (i % row == Cells || i / row == Cells) continue;
            // Two triangles for each square. With 48 cells, point 0 gives 0, 49, 1 and 1, 49, 50.
            mesh->Triangles[0].insert(mesh->Triangles[0].end(), {i, i + row, i + 1, i + 1, i + row, i + row + 1});
        }
        if (auto view = Object().Find<engine::MeshView>()) view->SharedMesh = mesh;
    }

private:
    float HeightAt(Vector2 place) const {
        // The waves add up to at most 1.4, so a Height of 0.7 keeps the land between -0.98 and
        // 0.98.
        return Height * (std::sin(place.x * 7) * std::cos(place.y * 6) + 0.4f * std::sin(place.x * 15 + place.y * 11));
    }
    // From the upper left. Slopes that look away are darker.
    Color LightAt(Vector2 place) const {
        constexpr float step = 0.01f;
        // Compares the height a little to the lower right. Ground that rises that way faces the
        // upper left and gets a positive slope: 0.5 gives a light of 1.06, flat ground 0.95, and
        // -1 is held at 0.78.
        float slope = (HeightAt(place + Vector2(step, -step)) - HeightAt(place)) / (step * Side);
        float light = std::clamp(0.95f + 0.22f * slope, 0.78f, 1.06f);
        return {light, light, light, 1};
    }
};
const Register<HillyLand> hillyLand("HillyLand");
}

// ---------------------------------------------------------------------- The camera

void TexturePainterCameraController::Describe(Fields& fields) {
    ENGINE_FIELDS(target, targetOffset, distance, maxDistance, minDistance, xSpeed, ySpeed, yMinLimit, yMaxLimit,
                  zoomRate, panSpeed, zoomDampening);
}

static float AngleBetween(Vector3 a, Vector3 b) {
    constexpr float degrees = 57.29578f;
    // Rounding can push the product slightly past 1, where acos has no result, hence the clamp.
    // The angle lies between 0 and 180 and has no sign.
    return std::acos(std::clamp(engine::Dot(engine::Normalized(a), engine::Normalized(b)), -1.f, 1.f)) * degrees;
}

// Runs on start and whenever the component is enabled. Once a target exists, it only reads
// distance and angles anew from where the camera stands.
void TexturePainterCameraController::Init() {
    auto& eye = Object();
    if (!target) {
        target = SceneObject::Make("Cam Target");
        if (!target) return;
        // Straight ahead of the camera at `distance`, so that the first update doesn't make the
        // view jump.
        target->SetPosition(eye.Position() + eye.Rotation() * Vector3(0, 0, distance));
    }
    // All three begin equal, so the damping has no way to make up at first.
    distance = currentDistance = desiredDistance = engine::Distance(eye.Position(), target->Position());
    rotation = eye.Rotation();
    xDeg = AngleBetween({1, 0, 0}, rotation * Vector3(1, 0, 0));
    yDeg = AngleBetween({0, 1, 0}, rotation * Vector3(0, 1, 0));
}

void TexturePainterCameraController::Turn(Vector2 mouse, float seconds) {
    constexpr float step = 0.02f;
    xDeg += mouse.x * xSpeed * step;
    yDeg -= mouse.y * ySpeed * step;
    // Whole turns are taken off before the limits apply; with the default limits, 85 degrees
    // becomes 80.
    yDeg = std::clamp(std::fmod(yDeg, 360.f), float(yMinLimit), float(yMaxLimit));
    // Covers only a part of the way per frame: at 60 frames a second and a damping of 5, about 8
    // percent. The cap stops a long frame from overshooting.
    rotation =
        engine::Slerp(Object().Rotation(), engine::FromAngles({yDeg, xDeg, 0}), std::min(seconds * zoomDampening, 1.f));
    Object().SetRotation(rotation);
}

void TexturePainterCameraController::MoveAside(Vector2 mouse) {
    auto view = Object().Rotation();
    target->SetRotation(view);
    // The target moves against the mouse along the camera's own axes, and the camera follows it in
    // OnLateUpdate, so the land seems to be dragged along.
    target->SetPosition(target->Position() - view * Vector3(mouse.x * panSpeed, mouse.y * panSpeed, 0));
}

void TexturePainterCameraController::OnLateUpdate() {
    // So far the land moves under the mouse, and so near the wheel brings it.
    constexpr float perPixel = 0.05f, perStep = 0.1f, whileDragging = 0.125f;
    if (!target) return;
    auto& input = *engine::Input;
    float seconds = engine::Time->FrameTime();
    Vector2 mouse = input.MouseDelta() * perPixel;
    bool isAlt = input.IsHeld(engine::Key::LeftAlt);
    if (input.IsHeld(Mouse2)) {
        if (isAlt && input.IsHeld(engine::Key::LeftControl))
            desiredDistance -= mouse.y * seconds * float(zoomRate) * whileDragging * std::abs(desiredDistance);
        else if (isAlt)
            Turn(mouse, seconds);
        else
            MoveAside(mouse);
    }
    // The step grows with the distance, so it is coarse from afar and fine up close. One unit of
    // the wheel at 60 frames a second and the default rate changes it by about 7 percent.
    desiredDistance -= input.MouseWheel() * perStep * seconds * float(zoomRate) * std::abs(desiredDistance);
    desiredDistance = std::clamp(desiredDistance, minDistance, maxDistance);
    currentDistance = engine::Lerp(currentDistance, desiredDistance, std::min(seconds * zoomDampening, 1.f));
    // Comes last, because Turn may have changed the rotation and MoveAside the target. The camera
    // sits behind the target along its view.
    Object().SetPosition(target->Position() - (rotation * Vector3(0, 0, currentDistance) + targetOffset));
}

// ---------------------------------------------------------------------- The panel

void TexturePainterGUI::Describe(Fields& fields) {
    ENGINE_FIELDS(Painter, AlphaSlider, SizeSlider, RSlider, GSlider, BSlider, PaintButton, AlphaButton, SaveButton,
                  RLabel, GLabel, BLabel, ALabel);
    fields("UpdateSizeSlider", &TexturePainterGUI::UpdateSizeSlider);
    fields("UpdateColorSlider", &TexturePainterGUI::UpdateColorSlider);
    fields("UpdateAlphaSlider", &TexturePainterGUI::UpdateAlphaSlider);
    fields("OnModePressed", &TexturePainterGUI::OnModePressed);
    fields("OnBakeToggleChanged", &TexturePainterGUI::OnBakeToggleChanged);
    fields("SaveTexture", &TexturePainterGUI::SaveTexture);
    fields("Undo", &TexturePainterGUI::Undo);
}

void TexturePainterGUI::OnStart() {
    // The painter takes over what the sliders show, so both agree from the first frame. The call
    // for channel 0 also sets green and blue to 0.
    UpdateSizeSlider();
    UpdateColorSlider(0);
    UpdateAlphaSlider();
    OnModePressed(int(PainterBrushMode::PAINT));
    if (Painter) OnBakeToggleChanged(Painter->BakeToDiffuse);
}

void TexturePainterGUI::OnUpdate() {
    constexpr float step = 0.05f;
    if (!SizeSlider) return;
    auto& input = *engine::Input;
    // The keys move the slider and not the brush, so that the panel keeps showing the size in use.
    if (input.WasPressed('[')) SizeSlider->Set(SizeSlider->Value() - step);
    if (input.WasPressed(']')) SizeSlider->Set(SizeSlider->Value() + step);
}

static void Show(const Ref<engine::Label>& label, float value) {
    if (label) label->SetText(engine::Fixed(value, 2));
}

void TexturePainterGUI::UpdateSizeSlider() {
    if (Painter && SizeSlider) Painter->SetBrushSize(SizeSlider->Value());
}
void TexturePainterGUI::UpdateAlphaSlider() {
    if (!Painter || !AlphaSlider) return;
    Painter->SetAlphaValue(AlphaSlider->Value());
    Show(ALabel, AlphaSlider->Value());
}

void TexturePainterGUI::UpdateColorSlider(int channel) {
    if (!Painter || !RSlider || !GSlider || !BSlider) return;
    const struct {
        const Ref<engine::Slider>& slider;
        const Ref<engine::Label>& label;
        Color pure;
    } channels[] = {{RSlider, RLabel, {1, 0, 0, 1}}, {GSlider, GLabel, {0, 1, 0, 1}}, {BSlider, BLabel, {0, 0, 1, 1}}};
    // An unknown channel gives full red and leaves sliders and labels alone.
    if (channel < 0 || channel > 2) return Painter->SetBrushColor({1, 0, 0, 1});
    auto& chosen = channels[channel];
    // The slider sets the alpha and not the brightness: green at 0.4 becomes {0, 1, 0, 0.4}.
    Painter->SetBrushColor(chosen.pure.WithAlpha(chosen.slider->Value()));
    // Their own handlers would choose another colour.
    for (auto& each : channels) {
        if (&each != &chosen) each.slider->SetSilently(0);
        Show(each.label, each.slider->Value());
    }
}

void TexturePainterGUI::OnModePressed(int mode) {
    constexpr Color yellow(1, 0.92f, 0.016f, 1);
    // If either button is missing, the painter keeps its mode.
    if (!Painter || !PaintButton || !AlphaButton) return;
    bool isAlpha = mode == int(PainterBrushMode::ALPHA);
    PaintButton->SetTint(isAlpha ? Color() : yellow);
    AlphaButton->SetTint(isAlpha ? yellow : Color());
    Painter->SetBrushMode(PainterBrushMode(mode));
}

void TexturePainterGUI::OnBakeToggleChanged(bool on) {
    if (Painter) Painter->BakeToDiffuse = on;
    // TexturePainter::SaveTexture does nothing while BakeToDiffuse is off, so the button is
    // disabled along with it.
    if (SaveButton) SaveButton->SetInteractable(on);
}
void TexturePainterGUI::SaveTexture() {
    if (Painter) Painter->SaveTexture();
}
void TexturePainterGUI::Undo() {
    if (Painter) Painter->Undo();
}
