/*
 * Shows a power's reach with one sprite for each cell and changes their alpha over time. Init
 * moves the hint to the corner of the active area and calls StartHint, where a derived hint can
 * call ShowReach or ShowAreas. These sort the cells into lit and dark ones and start the fades.
 * EndHint stops the fades, goes down from the values reached so far and then destroys the object.
 */
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/rules/board_model.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"

static constexpr float FadeSeconds = 0.5f;

void BasicRoarburstHint::Describe(Fields& fields) { ENGINE_FIELDS(DarkSprite, HighlightSprite, DarkBackgroundAssets); }

void BasicRoarburstHint::Init() {
    if (auto* board = BoardUtil::BoardModel())
        Object().SetLocalPosition({float(board->ActiveMinX), float(board->ActiveMinY), 0});
    StartHint();
}

void BasicRoarburstHint::ShowReach(const std::function<bool(Vector2Int cell)>& isReached) {
    auto& config = BoardConfig::instance();
    float most = config.RoarburstHintHighlightMaxAlpha, least = config.RoarburstHintHighlightMinAlpha;
    for (int x = 0; x < Size; x++)
        for (int y = 0; y < Size; y++) {
            bool isLit = isReached({x, y});
            (isLit ? _highlightTiles : _darkTiles).push_back(CreateSprite(isLit, Vector2Int(x, y)));
        }
    FadeIn();
    auto glow = [this](float alpha) { SetSpritesAlpha(_highlightTiles, alpha); };
    engine::Schedule->Value(this, 0.f, most, FadeSeconds, glow);
    // Waits until the first rise is over, since both write the same alpha. It then swings between
    // most and least without end, until EndHint cancels it.
    engine::Schedule->Value(this, most, least, config.RoarburstHintHighlightFadeSpeed, glow)
        .Delay(FadeSeconds)
        .PingPong(-1);
}

void BasicRoarburstHint::ShowAreas(const std::vector<RoarburstBreak>& areas) {
    // The cells can be compared with the offsets as they are, because Init has put the hint's
    // origin at the active area's corner.
    ShowReach([&](Vector2Int cell) {
        return std::ranges::any_of(areas,
                                   [&](auto& area) { return std::ranges::find(area.Tiles, cell) != area.Tiles.end(); });
    });
}

Ref<engine::Sprite> BasicRoarburstHint::CreateSprite(bool highlight, Vector3 position) {
    auto cell = Object().AddChild(highlight ? "Highlight" : "Dark");
    CGUtil::SetLayerAll(cell, GameConst::UL_BOARD);
    cell->SetLocalPosition(position);
    auto sprite = cell->Add<engine::Sprite>();
    sprite->SetImage(highlight ? HighlightSprite : DarkSprite);
    sprite->SetSortingLayer("Foreground");
    Color color = highlight ? BoardConfig::instance().RoarburstHintHighlightColor : Color(1, 1, 1, 1);
    // Begins invisible, so that nothing flashes up before the first step of the fade.
    sprite->SetTint(color.WithAlpha(0));
    return sprite;
}

// A tint value of 0.3 gives an alpha of 0.7: the lower the value, the darker the surroundings.
float BasicRoarburstHint::DarkAlpha() { return 1 - BoardConfig::instance().BackgroundTintValue; }

void BasicRoarburstHint::Darken(float share) {
    _darkness = share;
    SetSpritesAlpha(DarkBackgroundAssets, DarkAlpha() * share);
    SetSpritesAlpha(_darkTiles, DarkAlpha() * share);
}

void BasicRoarburstHint::FadeIn() {
    Darken(0);
    engine::Schedule->Value(this, 0.f, 1.f, FadeSeconds, [this](float share) { Darken(share); });
}

// Who lets go early sees it fade from as far as it had come.
void BasicRoarburstHint::EndHint() {
    // The running fades and the endless glow would otherwise go on writing the same alphas as the
    // fade below.
    engine::CancelTweens(&Object());
    // The lit cells always get their alpha together, so the first one speaks for all. Without a
    // lit cell there is nothing to fade, and 0 will do.
    float glow = _highlightTiles.empty() || !_highlightTiles.front() ? 0 : _highlightTiles.front()->Alpha();
    // The start values are copied, since Darken overwrites _darkness at each step. From a darkness
    // of 0.6, a share of 0.5 gives 0.3.
    auto fade = [this, glow, dark = _darkness](float share) {
        Darken(dark * share);
        SetSpritesAlpha(_highlightTiles, glow * share);
    };
    engine::Schedule->Value(this, 1.f, 0.f, FadeSeconds, fade).Then(this, [this] { engine::Destroy(&Object()); });
}

void BasicRoarburstHint::SetSpritesAlpha(const std::vector<Ref<engine::Sprite>>& sprites, float alpha) {
    for (auto& sprite : sprites)
        if (sprite) sprite->SetAlpha(alpha);
}
