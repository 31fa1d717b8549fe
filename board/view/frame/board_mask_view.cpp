/*
 * Builds up to two rectangular frames around the play area and textures them with the level's
 * background: an opaque one that reaches far out, and a soft one that fades inwards.
 * CreateBoardMask waits, takes the background, tries again while its texture is not drawn, and
 * then makes both frames and places the sprite mask. CreateExternalBorderMask makes only the
 * opaque frame, without a delay. MakeFrame relies on the texture and corners that TakeBackground
 * stores, and gives each frame a copied material and a controller that follows the camera.
 */
#include "board/view/board_mask_view.h"
#include "board/model/board_config.h"
#include "board/view/frame/board_mask_uv_controller.h"
#include "board/view/level_menu.h"
#include "core/util/objects.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"
#include "engine/ui/image.h"
#include <numbers>

static const Register<BoardMaskView> registered("BoardMaskView");

void BoardMaskView::Describe(Fields& fields) {
    ENGINE_FIELDS(BoardMaskFeatherMaterial, BoardMaskOpaqueMaterial, SpriteMask);
}

void BoardMaskView::OnDestroyed() {
    Delete(_feather);
    Delete(_opaque);
}

void BoardMaskView::CreateBoardMask(Vector3 position, Vector3 scale, float delay) {
    _isComing = true;
    engine::After(&Object(), delay, [this, position, scale] {
        TakeBackground();
        // Its picture is as large as the screen. A phone draws it for a second, and no frame shall wait for that.
        constexpr float soon = 0.05f;
        // The retry passes on the position and scale as they came, before grow is added, so the
        // area does not swell with each try.
        if (_backgroundTexture && !_backgroundTexture->IsDrawn()) return CreateBoardMask(position, scale, soon);
        _isComing = false;
        constexpr float gap = 0.15f;
        // The soft edge ends 0.15 outside the area. With a feather of 0.5, grow is 0.65: an area
        // from 0 to 9 gets a frame hole from -0.65 to 9.65, and the fade runs inwards from there
        // to -0.15 and 9.15.
        float feather = BoardConfig::instance().BoardMaskFeatherWidth, grow = gap + feather;
        Vector2 from{position.x - grow, position.y - grow}, size{scale.x + 2 * grow, scale.y + 2 * grow};
        CreateFeatherMesh(Length(Vector2(feather, feather)), from, size);
        CreateOpaqueMesh(from, size);
        PlaceSpriteMask(from, size);
    });
}

void BoardMaskView::CreateExternalBorderMask(Vector3 position, Vector3 scale) {
    // A soft frame from an earlier CreateBoardMask would otherwise stay around the old area.
    Delete(_feather);
    Vector2 from{position.x, position.y}, size{scale.x, scale.y};
    CreateOpaqueMesh(from, size);
    PlaceSpriteMask(from, size);
}

void BoardMaskView::TakeBackground() {
    auto* menu = LevelMenu::instance();
    auto image = menu ? menu->GetBackgroundImage() : nullptr;
    auto* rect = image ? image->Object().Find<engine::UIRect>().Get() : nullptr;
    if (!rect || !image->GetPicture()) return;
    Vector3 corners[4];
    rect->WorldCorners(corners);
    auto& picture = *image->GetPicture();
    _backgroundTexture = picture.InTexture();
    _backgroundMin = corners[0];
    _backgroundMax = corners[2];
    // Above the picture its rectangle only goes on with the upper edge, and so does the texture.
    _backgroundMax.y = engine::Lerp(corners[0].y, corners[2].y, picture.Size().y / rect->Size().y);
}

void BoardMaskView::PlaceSpriteMask(Vector2 playAreaMin, Vector2 playAreaScale) {
    if (!SpriteMask) return;
    // Its picture is 0.16 units wide.
    constexpr float perUnit = 6.25f;
    auto& mask = SpriteMask->Object();
    mask.SetActive(true);
    mask.SetPosition({playAreaMin.x, playAreaMin.y, BoardConfig::instance().BoardMaskZ});
    // 1 / 0.16 = 6.25, so an area 8 wide gets scale 50, and 50 * 0.16 is 8 again.
    mask.SetLocalScale({playAreaScale.x * perUnit, playAreaScale.y * perUnit, 1});
}

// From the lower left one against the clock.
static std::array<Vector2, 4> CornersOf(Vector2 from, Vector2 to) {
    return {from, Vector2(to.x, from.y), to, Vector2(from.x, to.y)};
}

void BoardMaskView::CreateFeatherMesh(float borderWidth, Vector2 playAreaMin, Vector2 playAreaScale) {
    Delete(_feather);
    if (!BoardMaskFeatherMaterial) return;
    // Along the diagonals.
    float inwards = borderWidth / std::numbers::sqrt2_v<float>;
    // CreateBoardMask passes the diagonal of a feather-sized square, and the division by the root
    // of two turns it back into the feather's width along each axis.
    Vector2 in{inwards, inwards}, playAreaMax = playAreaMin + playAreaScale;
    _feather = MakeFrame("BoardMaskFeather", *BoardMaskFeatherMaterial, CornersOf(playAreaMin, playAreaMax),
                         CornersOf(playAreaMin + in, playAreaMax - in));
}

void BoardMaskView::CreateOpaqueMesh(Vector2 playAreaMin, Vector2 playAreaScale) {
    Delete(_opaque);
    if (!BoardMaskOpaqueMaterial) return;
    constexpr float beyond = 30;
    // The outer edge lies 30 units beyond the background, so its texture coordinates leave the
    // range 0 to 1: with a background from 0 to 10, the left edge at -30 gets -3.
    Vector2 out{beyond, beyond}, from{_backgroundMin.x, _backgroundMin.y}, to{_backgroundMax.x, _backgroundMax.y};
    _opaque = MakeFrame("BoardMaskOpaque", *BoardMaskOpaqueMaterial, CornersOf(from - out, to + out),
                        CornersOf(playAreaMin, playAreaMin + playAreaScale));
}

// Its colours are clear at the inner corners, which only the soft one shows. Without a background there is nothing to
// show on it.
BoardMaskView::Frame BoardMaskView::MakeFrame(const char* name, const engine::Material& from, const Corners& outer,
                                              const Corners& inner) {
    Vector3 size = _backgroundMax - _backgroundMin;
    // The size must be positive, as the texture coordinates below are divided by it. An empty
    // frame is valid for Delete and SetTint, which both check for null.
    if (!_backgroundTexture || size.x <= 0 || size.y <= 0) return {};
    Frame frame{SceneObject::Make(name), from.Copy()};
    auto view = frame.holder->Add<engine::MeshView>();
    auto& mesh = view->OwnMesh();
    auto add = [&](Vector2 corner, float alpha) {
        mesh.Positions.push_back({corner.x, corner.y, BoardConfig::instance().BoardMaskZ});
        mesh.Uvs.push_back({(corner.x - _backgroundMin.x) / size.x, (corner.y - _backgroundMin.y) / size.y});
        mesh.Colors.push_back({1, 1, 1, alpha});
    };
    // The order of adding fixes the numbers used by the triangles: 0 and 1 are the lower outer
    // corners, 2 and 3 the lower inner ones, then 4 outer and 5 inner at the upper right, 6 outer
    // and 7 inner at the upper left.
    for (int i : {0, 1}) add(outer[std::size_t(i)], 1);
    for (int i : {0, 1}) add(inner[std::size_t(i)], 0);
    for (int i : {2, 3}) {
        add(outer[std::size_t(i)], 1);
        add(inner[std::size_t(i)], 0);
    }
    // Two triangles for each side, in the order lower, right, upper, left, all wound clockwise.
    // The hole in the middle stays free.
    mesh.Triangles = {{0, 2, 1, 2, 3, 1, 1, 3, 4, 3, 5, 4, 4, 5, 6, 5, 7, 6, 6, 7, 0, 7, 2, 0}};

    frame.material->SetTexture("_MainTex", _backgroundTexture);
    frame.material->SetVector("_Background", {_backgroundMin.x, _backgroundMin.y, size.x, size.y});
    view->SetSharedMaterial(frame.material);
    view->SetSortingLayer("Foreground");
    view->SetSortingOrder(-20);
    frame.holder->SetParent(&Object());
    CGUtil::SetLayerAll(frame.holder, "Board");
    auto picture = frame.holder->Add<BoardMaskUVController>();
    // Init writes to the material, so it has to be set first. It is the one the mesh shows, which
    // is how the controller's later changes reach the picture.
    picture->material = frame.material;
    picture->Init(_backgroundMin, _backgroundMax);
    return frame;
}

void BoardMaskView::Delete(Frame& frame) {
    if (frame.holder) engine::Destroy(frame.holder);
    // Emptying the frame lets go of its material and makes a second Delete do nothing.
    frame = {};
}

void BoardMaskView::SetTint(Color color) {
    for (auto* frame : {&_feather, &_opaque})
        if (frame->material) frame->material->SetColor("_Color", color);
}
