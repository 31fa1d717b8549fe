/*
 * Shows a pie that is filled slice by slice and bursts when the model says so. The model runs
 * ahead of the picture: a hit has its colour in FilledColors at once, while Break first sends
 * light to the slice and paints it when the light has arrived. ExplodedEvent leads to Explode,
 * which paints what is still missing, starts the wobble and the run of colours, and sets the timer
 * for DestroyBlock. The slices take their tints from tables in BoardConfig, with the number of the
 * colour as the index.
 */
#include "board/view/obstacles/pie_view.h"
#include "board/model/board_config.h"
#include "board/obstacles/hiders.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/effects/pie_slice_effect.h"
#include "board/view/tile_view.h"
#include "core/log/log.h"
#include "effects/particle_manager.h"
#include "effects/point_attractor.h"
#include "engine/render/renderer.h"
#include <cmath>

static const Register<ColoredPieSliceView> slice("ColoredPieSliceView");
static const Register<ColoredPieView> pie("ColoredPieView");

// ---------------------------------------------------------------------- A slice

void ColoredPieSliceView::Describe(Fields& fields) { ENGINE_FIELDS(BaseSpriteRenderer, ShadingSpriteRenderer); }

void ColoredPieSliceView::SetBaseSprite(std::shared_ptr<engine::Picture> picture) {
    if (BaseSpriteRenderer) BaseSpriteRenderer->SetImage(std::move(picture));
}
void ColoredPieSliceView::SetShadingSprite(std::shared_ptr<engine::Picture> picture) {
    if (ShadingSpriteRenderer) ShadingSpriteRenderer->SetImage(std::move(picture));
}

void ColoredPieSliceView::SetSpriteColors(BlockColors color) {
    // Kept even if a renderer is missing, since the tints of the light and of the burst are looked
    // up from it later.
    _currentBlockColor = color;
    if (!BaseSpriteRenderer || !ShadingSpriteRenderer) return;
    auto tints = GetTintColors(color);
    BaseSpriteRenderer->SetTint(tints[0]);
    ShadingSpriteRenderer->SetTint(tints[1]);
}

static Color Of(const std::vector<Color>& table, BlockColors color) {
    // A negative number becomes a very large one here, so the one comparison covers both ends of
    // the table. Outside it the tint is white.
    auto place = std::size_t(int(color));
    return place < table.size() ? table[place] : Color(1, 1, 1, 1);
}

std::array<Color, 2> ColoredPieSliceView::GetTintColors(BlockColors color) const {
    auto& config = BoardConfig::instance();
    auto place = std::size_t(int(color));
    // Both tables must have the colour. If either is too short, a warning is logged and both tints
    // are fully transparent, so nothing is seen of the slice.
    if (place < config.ColorPieBaseColors.size() && place < config.ColorPieShadingColors.size())
        return {config.ColorPieBaseColors[place], config.ColorPieShadingColors[place]};
    Log::Warning(this, "Block color type " + std::string(engine::NameOf(color)) +
                           " out of range with GameConfig color pie shading or base colors.");
    return {Color(0, 0, 0, 0), Color(0, 0, 0, 0)};
}

Color ColoredPieSliceView::GetCurrentBlockTintColor() const {
    return Of(BoardConfig::instance().ColorPieLiteralColors, _currentBlockColor);
}
Color ColoredPieSliceView::GetAdditiveTintColor(BlockColors color) const {
    return Of(BoardConfig::instance().ColorPieAdditiveColors, color == BlockColors::NONE ? _currentBlockColor : color);
}
Color ColoredPieSliceView::GetAdditiveHighlightTintColor(BlockColors color) const {
    return Of(BoardConfig::instance().ColorPieHighlightColors, color == BlockColors::NONE ? _currentBlockColor : color);
}

void ColoredPieSliceView::PlayColorChangeAnimation(int colorCycles, float duration) {
    auto& config = BoardConfig::instance();
    // The run passes through all colours, so both tables must be complete. Otherwise some steps
    // would be transparent and would log a warning in each frame.
    bool hasAllColors =
        std::min(config.ColorPieBaseColors.size(), config.ColorPieShadingColors.size()) >= BlockColorCount;
    if (colorCycles < 1 || !hasAllColors || !BaseSpriteRenderer || !ShadingSpriteRenderer) return;
    // One cycle is a step to the next colour. With 12 cycles a share of 0.3 gives 3.6 steps: 60
    // percent of the way from the third colour after the start to the fourth. The modulo leads
    // from the last colour back to the first. _currentBlockColor isn't touched, so the burst that
    // follows still has the slice's own colour.
    auto change = [this, colorCycles, start = int(_currentBlockColor)](float share) {
        float steps = share * float(colorCycles), whole = std::floor(steps);
        auto at = [&](int step) { return BlockColors((start + int(whole) + step) % BlockColorCount); };
        auto now = GetTintColors(at(0)), next = GetTintColors(at(1));
        BaseSpriteRenderer->SetTint(Lerp(now[0], next[0], steps - whole));
        ShadingSpriteRenderer->SetTint(Lerp(now[1], next[1], steps - whole));
    };
    engine::Schedule->Value(&Object(), 0.f, 1.f, duration, change).With(Ease::InQuad);
}

// ---------------------------------------------------------------------- The pie

void ColoredPieView::Describe(Fields& fields) {
    LayeredBlockView::Describe(fields);
    ENGINE_FIELDS(Slices, BaseSprites, SliceSprites, ShadingSprites);
}

ColoredPieModel* ColoredPieView::MyColoredPieModel() const { return ModelAs<ColoredPieModel>(); }

// Some of it may be filled already.
void ColoredPieView::InitFromBlockModel(BlockModel& model) {
    auto* pie = dynamic_cast<ColoredPieModel*>(&model);
    // Slices still wanted plus those already filled: 2 left and 2 filled make a pie of four.
    // SetUpSlices and FillColor check against this number, so it is set before them.
    _slices = pie ? pie->Breaks + int(pie->FilledColors.size()) : 0;
    LayeredBlockView::InitFromBlockModel(model);
    SetUpSlices();
    SetSpriteForBreaks(false);
}

void ColoredPieView::SetUpSlices() {
    // Hidden first, as the view may have shown another pie before. FillColor makes a slice visible
    // again.
    for (auto& slice : Slices)
        if (slice) slice->Object().SetActive(false);
    // Index into the pictures: three slices use the first, four the second. For fewer than three
    // the value is useless, but the check below returns before it is used as an index.
    auto variation = std::size_t(_slices - SLICES_MIN);
    if (_slices < SLICES_MIN || _slices > SLICES_MAX || variation >= BaseSprites.size() ||
        variation >= SliceSprites.size() || variation >= ShadingSprites.size() || int(Slices.size()) < _slices)
        return Log::Warning(this, "Invalid number of color pie slices on " + Object().Name());
    SetSprite(BaseSprites[variation]);
    for (int i = 0; i < _slices; i++) {
        auto& slice = Slices[std::size_t(i)];
        if (!slice) continue;
        slice->SetBaseSprite(SliceSprites[variation]);
        slice->SetShadingSprite(ShadingSprites[variation]);
        // Negative angles turn clockwise. In a pie of four the slices are at 0, -90, -180 and -270
        // degrees.
        slice->Object().SetLocalAngles({0, 0, -360.f / float(_slices) * float(i)});
    }
}

void ColoredPieView::RegisterForEvents() {
    LayeredBlockView::RegisterForEvents();
    if (auto* pie = MyColoredPieModel()) Hear(pie->ExplodedEvent, &ColoredPieView::Explode);
}

// Paints everything the model has filled by now, not just the newest slice. It can therefore be
// called late or more than once, and two hits close together may appear at the same time.
void ColoredPieView::SetSpriteForBreaks(bool) {
    auto* pie = MyColoredPieModel();
    if (!pie) return;
    _currentLayer = pie->Breaks;
    for (std::size_t i = 0; i < pie->FilledColors.size(); i++) FillColor(pie->FilledColors[i], int(i));
}

void ColoredPieView::FillColor(BlockColors color, int sliceNumber) {
    if (sliceNumber >= _slices || sliceNumber >= int(Slices.size()))
        return Log::Warning(this,
                            "Invalid color pie slice number " + std::to_string(sliceNumber) + " on " + Object().Name());
    auto& slice = Slices[std::size_t(sliceNumber)];
    if (!slice) return;
    slice->Object().SetActive(true);
    slice->SetSpriteColors(color);
}

void ColoredPieView::Break(float delay) {
    auto* pie = MyColoredPieModel();
    if (!pie) return;
    // The newest colour is the last one, so with three filled this is slice 2. It is taken now
    // because another hit may add to the list before the delay is over.
    int slice = int(pie->FilledColors.size()) - 1;
    constexpr float trailTime = 0.4f;
    After(delay, [this, slice] { CreateBreakEffect(slice); });
    // The slice is painted when the trail has had its 0.4 seconds. The flash of CreateBreakEffect
    // comes 0.25 seconds after the delay, so it is seen just before.
    After(delay + trailTime, [this] { SetSpriteForBreaks(false); });
    if (pie->Breaks > 0) return;
    // Full, it is on its way out until it bursts.
    _pendingBreaks++;
    if (_myTileView) _myTileView->Release(pie->TileLayer, *this);
}

// In the middle of its outer half.
Vector3 ColoredPieView::PlaceOfSlice(int slice) const {
    // Sine for x and cosine for y measure the angle clockwise from the top, the way the slices are
    // turned. Slice 0 of four is at 45 degrees, about (0.18, 0.18) from the middle. The max keeps
    // a pie without slices from dividing by zero.
    float angle = 2 * engine::Pi * (float(slice) + 0.5f) / float(std::max(_slices, 1));
    return Object().ToWorld(Vector3(std::sin(angle), std::cos(angle)) * 0.25f);
}

static void Tint(const ParticleManager::Effect& effect, Color light, Color bits) {
    // An effect may be missing or have no look to tint. It is then left as it is.
    auto look = effect ? effect->Object().Find<EffectLook>() : nullptr;
    if (!look) return;
    EffectColors colors;
    colors.Light = light;
    colors.Bits = {bits};
    look->WearColors(&colors);
}

// Light flies from the match to its place in the pie.
void ColoredPieView::CreateBreakEffect(int slice) {
    auto* pie = MyColoredPieModel();
    // With no colour filled Break passes -1, and nothing is shown.
    if (slice < 0 || std::size_t(slice) >= std::min(Slices.size(), pie->FilledColors.size())) return;
    auto* board = _myTileView ? _myTileView->Board() : nullptr;
    auto source = pie->GetLasBreakSource();
    auto from = board ? board->GetTile(source.x, source.y, false) : nullptr;
    Vector3 to = PlaceOfSlice(slice);
    auto color = pie->FilledColors[std::size_t(slice)];
    Color light = Slices[std::size_t(slice)]->GetAdditiveHighlightTintColor(color);
    Color bits = Slices[std::size_t(slice)]->GetAdditiveTintColor(color);
    // If the tile of the match isn't found there is no trail, but the slice still lights up.
    if (from) {
        auto trail = ParticleManager::Play(EffectId::ColorPieSliceLightTrailEffect, from->Object().Position());
        Tint(trail, light, bits);
        if (trail)
            for (auto& attractor : trail->Object().FindAllBelow<ParticleGravitateToPoint3D>(Self::Include))
                attractor->setDestination(to);
    }
    // The place and the tints are copied, so the flash doesn't depend on what the pie looks like
    // by then.
    engine::After(&Object(), 0.25f, [to, light, bits] {
        Tint(ParticleManager::Play(EffectId::ColorPieSliceLightUpEffect, to), light, bits);
    });
}

void ColoredPieView::Explode() {
    if (_myTileView) _myTileView->Release(_model->TileLayer, *this);
    // The light of the last slice may still be on its way.
    SetSpriteForBreaks(false);
    auto& config = BoardConfig::instance();
    ParticleManager::Play(EffectId::ColorPieBuildUpEffect, Object().Position());
    for (int i = 0; i < std::min(_slices, int(Slices.size())); i++) {
        auto& slice = Slices[std::size_t(i)];
        if (!slice) continue;
        // NONE stands for the colour that the slice has. SetSpriteForBreaks has just set it, even
        // for the last slice.
        Tint(ParticleManager::Play(EffectId::colorPieSliceBuildUpEffect, PlaceOfSlice(i)),
             slice->GetAdditiveHighlightTintColor(BlockColors::NONE), slice->GetAdditiveTintColor(BlockColors::NONE));
        slice->PlayColorChangeAnimation(config.ColorPieBuildupColorCycles, config.ColorPieBuildupDuration);
    }
    constexpr float turn = 8, turnTime = 0.05f;
    // Goes to -8 degrees first and then swings between there and 8. The timer below, not the
    // swing, decides when the pie goes.
    engine::TurnLocalZ(&Object(), -turn, turnTime).With(Ease::OutQuad).Then(this, [this] {
        engine::TurnLocalZ(&Object(), turn, turnTime).With(Ease::OutQuad).PingPong(-1);
    });
    // As long as the run of colours, so the burst comes at its end.
    After(config.ColorPieBuildupDuration, [this] { DestroyBlock(); });
}

void ColoredPieView::DestroyBlock() {
    ParticleManager::Play(EffectId::BlockBreakColoredPieEffect, Object().Position());
    // The bursts need the slices and the place of the pie, so they are made before the view is
    // despawned.
    CreateColorPieSliceExplosionEffect();
    DespawnBlock();
}

void ColoredPieView::CreateColorPieSliceExplosionEffect() {
    float depth = BoardScene::GetSpriteLayerOffset("Booster") + BoardConfig::instance().ColorPieSliceExplosionOffsetZ;
    for (int i = 0; i < std::min(_slices, int(Slices.size())); i++) {
        // The middle of the slice again, now in degrees and negative for clockwise: -45 for slice
        // 0 of four.
        float angle = -360 / float(_slices) * (float(i) + 0.5f);
        auto effect = ParticleManager::Play(EffectId::ColorPieSliceExplodeEffect,
                                            PlaceOfSlice(i) + Vector3(0, 0, depth), engine::FromAngles({0, 0, angle}));
        auto* burst = dynamic_cast<ColorPieSliceEffectController*>(effect.Get());
        if (!burst || !Slices[std::size_t(i)]) continue;
        burst->TintColor(Slices[std::size_t(i)]->GetCurrentBlockTintColor());
        // The more slices, the narrower each burst: 1 for four, 0.5 for five, a third for six.
        // Three would divide by zero, so the effect keeps its own size there.
        if (_slices > SLICES_MIN) burst->SetStartSize(1 / float(_slices - SLICES_MIN), 1, 1);
    }
}

void ColoredPieView::OnDespawned() {
    // The run of colours belongs to the objects of the slices, not to that of the pie, so it is
    // stopped on each of them. Otherwise it could go on tinting them when the view is used again.
    for (auto& slice : Slices)
        if (slice) engine::CancelTweens(&slice->Object());
    LayeredBlockView::OnDespawned();
}
