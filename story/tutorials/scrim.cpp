/*
 * Darkens the screen around light rectangles by writing them, and an alpha, into the material of
 * the scrim's image. ShowMaskFromTileMask turns cells into pixels and hands them to ShowMask,
 * which turns pixels into fractions of the view. Showing and hiding both go through FadeAlpha,
 * whose tween calls SetAlpha. OnCreated has to set the material first, since the other methods
 * write to it.
 */
#include "story/tutorials/scrim.h"
#include "board/view/board_scene.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

static const Register<Scrim> registered("Scrim");

void Scrim::Describe(Fields& fields) { ENGINE_FIELDS(Image, ScrimColor, AttenuationFactor); }

void Scrim::ScrimMask::SetFirst(engine::Vector4 edges) {
    Left1 = edges.x;
    Bottom1 = edges.y;
    Right1 = edges.z;
    Top1 = edges.w;
}
void Scrim::ScrimMask::SetSecond(engine::Vector4 edges) {
    HasSecondRect = true;
    Left2 = edges.x;
    Bottom2 = edges.y;
    Right2 = edges.z;
    Top2 = edges.w;
}

void Scrim::OnCreated() {
    if (Image) Image->SetSharedMaterial(engine::Material::Make(SHADER_NAME));
}

float Scrim::Alpha() const { return Image ? Image->SharedMaterial()->ColorOf("_Color").a : 0; }
void Scrim::SetAlpha(float alpha) {
    if (Image) Image->SharedMaterial()->SetColor("_Color", ScrimColor.WithAlpha(alpha));
}

void Scrim::FadeAlpha(float from, float to, float seconds) {
    // An earlier fade would go on writing its own alpha over this one.
    engine::CancelTweens(this);
    if (seconds <= 0) return SetAlpha(to);
    SetAlpha(from);
    engine::Schedule->Value(this, from, to, seconds, [this](float alpha) { SetAlpha(alpha); });
}
void Scrim::HideMask(float fadeSeconds) { FadeAlpha(ScrimColor.a, 0, fadeSeconds); }

void Scrim::ShowMask(const ScrimMask& mask, float fadeSeconds) {
    if (!Image) return;
    auto& material = *Image->SharedMaterial();
    // A camera may leave a part of the screen to others.
    auto canvas = Image->Object().FindAbove<engine::Canvas>();
    auto eye = canvas ? canvas->SeenBy() : nullptr;
    float width = float(engine::Screen->Width()), height = float(engine::Screen->Height());
    auto part = [&](float x, float y) {
        // Without a camera the whole screen counts: x = 320 at a width of 1280 gives 0.25.
        return eye ? eye->ScreenToViewport({x, y, 0}) : Vector3(x / width, y / height, 0);
    };
    auto set = [&](int number, engine::Vector4 edges) {
        Vector3 lower = part(edges.x, edges.y), upper = part(edges.z, edges.w);
        material.SetVector("_Rect" + std::to_string(number), {lower.x, lower.y, upper.x, upper.y});
    };
    set(1, {mask.Left1, mask.Bottom1, mask.Right1, mask.Top1});
    set(2, mask.HasSecondRect ? engine::Vector4{mask.Left2, mask.Bottom2, mask.Right2, mask.Top2} : engine::Vector4());
    // Numbers 1 and 2 belong to the fixed rectangles, so the first extra one goes to _Rect3.
    int number = 3;
    for (auto& extra : mask.Extras) set(number++, extra);
    FadeAlpha(0, ScrimColor.a, fadeSeconds);
    material.SetFloat("_AttenuationFactor", AttenuationFactor);
}

// The pixels around whole cells.
static engine::Vector4 PixelsOf(float left, float bottom, float right, float top) {
    // Whole numbers are the middles of cells, so cells 2 to 4 reach from 1.5 to 4.5, which is
    // three cells wide.
    Vector3 lower = BoardScene::TileCoordToScreenCoord(left - 0.5f, bottom - 0.5f, false);
    Vector3 upper = BoardScene::TileCoordToScreenCoord(right + 0.5f, top + 0.5f, false);
    return {lower.x, lower.y, upper.x, upper.y};
}

void Scrim::ShowMaskFromTileMask(const ScrimMask& cells, float fadeSeconds) {
    ScrimMask mask;
    mask.SetFirst(PixelsOf(cells.Left1, cells.Bottom1, cells.Right1, cells.Top1));
    // If they were converted, unset edges of 0 would light the cell at 0, 0, from -0.5 to 0.5.
    if (cells.HasSecondRect) mask.SetSecond(PixelsOf(cells.Left2, cells.Bottom2, cells.Right2, cells.Top2));
    for (auto& extra : cells.Extras) mask.Extras.push_back(PixelsOf(extra.x, extra.y, extra.z, extra.w));
    ShowMask(mask, fadeSeconds);
}
