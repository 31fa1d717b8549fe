// The light, the borders and the fading of a cell.
#include "board/model/game_resource_manager.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/gold_view.h"
#include "board/view/tile_view.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/picture.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "engine/render/tweens.h"

// ---------------------------------------------------------------------- Light

void TileView::TileLightUp() { ParticleManager::Play(EffectId::PowerupCreationTileEffect, Object().Position()); }
// Asked when the light is ordered, not when it arrives.
void TileView::OnTileLightUp(float delay) {
    // Beams cross cells that belong to no board, too.
    if (!_tile || !_tile->Active) return;
    engine::After(&Object(), delay, [this] { TileLightUp(); });
}

void TileView::ColorChange() {
    if (auto piece = GetSwappableBlock()) piece->Jiggle(1.2f, 0.25f, 0.75f, 0);
}

// ---------------------------------------------------------------------- Fading

namespace {
constexpr float FadeTime = 0.3f;

void FadeView(const Ref<BlockView>& view, float alpha, bool animate) {
    bool shows = alpha == 1;
    // Idle effects are switched, not faded. They go off before a piece fades and come back only in
    // finish, when it is fully shown. Any alpha other than exactly 1 counts as not shown.
    if (!shows) view->SetIdleEffectsActive(false);
    auto finish = [view, alpha, shows] {
        view->SetAlpha(alpha);
        view->SetIdleEffectsActive(shows);
        if (auto& carried = view->Attachment()) carried->Object().SetActive(shows);
        // Its own parts fade with it, and some of them are hidden anyway.
        if (auto& picture = view->GetChildTransform())
            for (int i = view->PartCount(); i < picture->ChildCount(); i++) picture->Child(i)->SetActive(shows);
    };
    if (!animate) return finish();
    // Starts from the present alpha, so a piece that is already half faded does not jump.
    engine::Schedule
        ->Value(&view->Object(), view->GetAlpha(), alpha, FadeTime, [view](float now) { view->SetAlpha(now); })
        .Then(&view->Object(), finish);
}
}

// Sorts the children of the cell by kind. Borders are passed over unless hideTiles is set, blocks
// go through FadeView, and gold and flower are switched on or off without a fade. The rest fade
// out in FadeTime but come back at once, even when animate is set.
void TileView::FadeTo(float alpha, bool hideTiles, bool animate) {
    auto isGold = [](auto& child, auto& marker) { return marker && child == &marker->Object(); };
    for (auto& child : Object().Children()) {
        if (!hideTiles && child->Name().find("border") != std::string::npos) continue;
        if (auto view = child->Find<BlockView>())
            FadeView(view, alpha, animate);
        else if (isGold(child, MyGold) || isGold(child, MyFlower))
            child->SetActive(alpha == 1);
        else
            engine::Fade(child, alpha, animate && alpha != 1 ? FadeTime : 0);
    }
}

void TileView::SetInactive(bool hideTiles, float alpha, bool animate) {
    // Without hideTiles both ground and borders stay as they are. The ground changes at once, also
    // when the rest is animated.
    if (hideTiles && _ground) _ground->SetAlpha(alpha);
    FadeTo(alpha, hideTiles, animate);
}
void TileView::SetActive(bool animate) {
    if (_ground) _ground->SetAlpha(1);
    // Asks for the borders too, since an earlier SetInactive may have faded them.
    FadeTo(1, true, animate);
}

// ---------------------------------------------------------------------- Borders

// What a straight piece leaves free at its end, of the length of a cell. The border can be seen through, so its pieces
// must not lie on each other.
static float RoomForCorner(std::string_view side, std::string_view end) {
    // The end and the kind are looked for as one word, such as _right_bevel, so a bevel at the
    // other end does not count. A side with neither runs its full length there.
    auto has = [&](std::string_view kind) { return side.find(std::string(end) + std::string(kind)) != side.npos; };
    if (has("_bevel")) return 0.35f;
    return has("_corner") ? 0.125f : 0;
}

Ref<engine::Sprite> TileView::createBorder(const char* spriteName, Vector3 position, float angle) {
    auto* manager = GameResourceManager::instance();
    if (!manager) return {};
    // The child bears the name of its sprite. RemoveBorders and FadeTo know borders by that name
    // alone, so a new sprite must begin with border_ as well.
    auto border = Object().AddChild(spriteName);
    border->SetLocalPosition(position);
    border->SetLocalAngles({0, 0, angle});
    std::string_view name = spriteName;
    if (name.ends_with("_straight")) border->SetLocalScale({1, 2, 1});
    auto sprite = border->Add<engine::Sprite>();
    sprite->SetImage(manager->LoadSprite(name));
    sprite->SetSharedMaterial(manager->TileMaterial);
    sprite->SetSortingLayer("Background");
    // Outer arcs lie over inner ones, and both over the straight pieces and the ends of arcs,
    // which stay at -3.
    int order = -3;
    if (name.ends_with("_inner")) order = -2;
    if (name.ends_with("_outer")) order = -1;
    sprite->SetSortingOrder(order);
    sprite->Masking = BoardScene::GetSpriteMaskInteraction(engine::MaskMode::Inside);
    return sprite;
}

// Its ends are named against the clock, as seen from the middle of the cell.
void TileView::CreateStraightBorder(std::string_view side, Vector3 position, float angle, std::string_view from,
                                    std::string_view to) {
    if (side.empty()) return;
    auto sprite = createBorder("border_straight", position, angle);
    // The size below is taken from the image, so without one the piece is left as it is.
    if (!sprite || !sprite->Image()) return;
    float atFrom = RoomForCorner(side, from), atTo = RoomForCorner(side, to);
    auto& object = sprite->Object();
    // The object is already stretched by 2, so the length is divided by that. With a bevel at the
    // first end and a corner at the other, 1 - 0.35 - 0.125 = 0.525 is left, and the height set is
    // 0.2625.
    sprite->Size = {sprite->Image()->Size().x / 100, (1 - atFrom - atTo) / object.LocalScale().y};
    // Moves the middle away from the end that needs more room. In the same case that is (0.35 -
    // 0.125) / 2 = 0.1125 towards the second end, turned to lie along the side.
    object.SetLocalPosition(position + object.LocalRotation() * Vector3(0, (atFrom - atTo) / 2));
}

void TileView::RemoveBorders() {
    for (auto& child : Object().Children())
        if (child->Name().starts_with("border_")) engine::Destroy(child);
}

void TileView::SetBorders(std::string_view top, std::string_view right, std::string_view bottom,
                          std::string_view left) {
    // The lines run at 0.56 from the middle, 0.06 beyond the edge of the cell at 0.5. The bevels
    // lie as far inside it, at 0.44.
    constexpr float side = 0.56f, corner = 0.44f;
    // The angle turns the upper end of the piece towards the end named last. At 90 it points left,
    // so the top runs from right to left. Angle and names must be changed together.
    CreateStraightBorder(top, {0, side}, 90, "_right", "_left");
    CreateStraightBorder(right, {side, 0}, 0, "_bottom", "_top");
    CreateStraightBorder(bottom, {0, -side}, -90, "_left", "_right");
    CreateStraightBorder(left, {-side, 0}, 180, "_top", "_bottom");

    constexpr auto inner = "border_cor_inner", outer = "border_cor_outer";
    struct Piece {
        std::string_view side;
        const char* asked;
        const char* sprite;
        Vector3 position;
        float angle;
    };
    // Corners are read from top and bottom only. Left and right meet the same four, and would draw
    // each of them twice.
    const Piece pieces[] = {
        {top, "_left_corner", inner, {-side, side}, 90},       {top, "_right_corner", inner, {side, side}, 0},
        {top, "_left_bevel", outer, {-corner, side}, 0},       {top, "_right_bevel", outer, {corner, side}, 90},
        {bottom, "_left_corner", inner, {-side, -side}, 180},  {bottom, "_right_corner", inner, {side, -side}, -90},
        {bottom, "_left_bevel", outer, {-corner, -side}, -90}, {bottom, "_right_bevel", outer, {corner, -side}, 180}};
    for (auto& piece : pieces) {
        if (piece.side.find(piece.asked) == piece.side.npos) continue;
        createBorder(piece.sprite, piece.position, piece.angle);
        // This compares addresses, not letters. It holds because the table is filled from the same
        // constant.
        if (piece.sprite != inner) continue;
        // The ends of its arc lie along the cell. As one picture with a hole for the cell they would show a seam there.
        createBorder("border_cor_start", piece.position, piece.angle);
        createBorder("border_cor_end", piece.position, piece.angle);
    }
}

// ---------------------------------------------------------------------- For the level editor

namespace {

// A text over a cell, while the editor shows chances.
class MatchProbability : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(ProbText);
        // Offered by name, so that ToggleMatchProbability can send the board to it without knowing
        // the class.
        fields("Init", &MatchProbability::Init);
    }
    void Init(const Ref<SceneObject>& board) {
        _board = board ? board->Find<BoardView>() : nullptr;
        if (ProbText) ProbText->SetText("10%");
    }
    Ref<engine::Label> ProbText;

private:
    Ref<BoardView> _board;
};

const Register<MatchProbability> matchProbability("MatchProbability");

}

void TileView::ToggleMatchProbability(bool show) {
    constexpr auto name = "MP";
    if (!show) {
        if (auto shown = CGUtil::FindChildRecursive(&Object(), name)) engine::Destroy(shown);
        return;
    }
    auto* manager = GameResourceManager::instance();
    auto made = manager ? manager->SpawnGameObject("MatchProbability") : nullptr;
    if (!made) return;
    // The name given here is the one by which the text is found again when it is to be hidden.
    made->SetName(name);
    made->SetParent(&Object(), Keep::LocalValues);
    CGUtil::ResetTransformLocal(made);
    if (_board) made->Send("Init", Ref<SceneObject>(_board->Object()));
}

std::vector<Ref<TileView>> TileView::GetSurroundingTiles() const {
    std::vector<Ref<TileView>> tiles;
    if (!_board) return tiles;
    // Goes column by column from x - 1, and leaves out the cell itself, where both steps are 0. An
    // inner cell gets eight neighbours; where the board has no tile, none is added, so a place in
    // the list does not tell the direction.
    for (int x = -1; x <= 1; x++)
        for (int y = -1; y <= 1; y++)
            if (auto tile = x || y ? _board->GetTile(X() + x, Y() + y, false) : nullptr) tiles.push_back(tile);
    return tiles;
}
