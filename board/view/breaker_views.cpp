/*
 * Shows the special pieces and their blasts. BlastingView lets the first break of a piece plan one
 * blast on its cell, and ShowBlast picks the effect by the model when the delay is over. Shoes
 * sway in a loop that begins with their model and has to be stopped when the view is disabled or
 * goes back.
 */
#include "board/view/breaker_views.h"
#include "board/model/board_config.h"
#include "board/rules/specials/special_pieces.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"

static const Register<RowBreakerView> row("RowBreakerView");
static const Register<ColumnBreakerView> column("ColumnBreakerView");
static const Register<BombBreakerView> bomb("BombBreakerView");
static const Register<XBreakerView> x("XBreakerView");
static const Register<CrossBreakerView> cross("CrossBreakerView");
static const Register<RocketBreakerView> rocket("RocketBreakerView");
static const Register<SmallBombBreakerView> smallBomb("SmallBombBreakerView");
static const Register<SmallXBreakerView> smallX("SmallXBreakerView");
static const Register<ShoeBreakerView> shoe("ShoeBreakerView");

// ---------------------------------------------------------------------- Blasts

static void ShowBlast(const BlockModel& piece, Vector3 place) {
    // The type of the model decides, not that of the view. What is neither row, column nor X gets
    // the effect of a bomb.
    auto effects = ParticleManager::instance();
    if (!effects) return;
    // A line's effect points up. Its distances begin with the way that is then up: that of a row with the left.
    if (auto* rowBreaker = dynamic_cast<const RowBreakerModel*>(&piece))
        effects->CreateLineBreakerEffect(&piece, place, engine::FromAngles({0, 0, 90}), rowBreaker->EffectDistances);
    else if (auto* columnBreaker = dynamic_cast<const ColumnBreakerModel*>(&piece))
        effects->CreateLineBreakerEffect(&piece, place, {}, columnBreaker->EffectDistances);
    else if (auto* xBreaker = dynamic_cast<const XBreakerModel*>(&piece))
        effects->CreateXBreakerEffect(&piece, place, xBreaker->EffectDistances);
    else
        effects->CreateBombEffect(&piece, place);
}

void BlastingView::InitFromBlockModel(BlockModel& model) {
    // The view is used for one piece after another, and each may blast once.
    _isBlastPlanned = false;
    BlockView::InitFromBlockModel(model);
}

void BlastingView::Break(float delay) {
    // IgnoreBreakEffect holds back only the blast; the piece still breaks.
    if (_model && !_model->IgnoreBreakEffect) PlanBlast(delay, LightsUp());
    BlockView::Break(delay);
}

void BlastingView::BreakFromButterfly(float delay, int x, int y) {
    BlockView::BreakFromButterfly(delay, x, y);
    // Neither IgnoreBreakEffect nor LightsUp is asked here, so the cell doesn't light up.
    PlanBlast(delay, false);
}

// The cell keeps what is needed. By the time of the blast this view may show another piece.
void BlastingView::PlanBlast(float delay, bool lightsUp) {
    // The flag is tested last, so a call without a cell or a model doesn't use it up. The first
    // plan wins: a break due in 0.2 s and another in 0.5 s give one blast, after 0.2 s.
    if (!_myTileView || !_model || std::exchange(_isBlastPlanned, true)) return;
    engine::After(_myTileView, delay, [tile = _myTileView, piece = _model, lightsUp] {
        if (lightsUp) tile->TileLightUp();
        ShowBlast(*piece, tile->Object().Position());
    });
}

// ---------------------------------------------------------------------- Shoes

void ShoeBreakerView::InitFromBlockModel(BlockModel& model) {
    SetSpriteSortingLayer("GamePiece");
    BlockView::InitFromBlockModel(model);
    PlayShoeIdleAnimation();
}

void ShoeBreakerView::PlayShoeIdleAnimation() {
    // A sway that still runs is kept, so calling this twice doesn't start a second one.
    if (!_childTransform || _idleAnimTween.Alive()) return;
    _idleAnimTween = engine::Schedule->Value(&Object(), 0.f, 1.f, 4, [this](float share) {
        // Where the curve gives 0.5, the shoe is turned by 5 degrees around y and 3.75 around z.
        float turn = BoardConfig::instance().TokenIdleCurve.At(share);
        _childTransform->SetLocalAngles({0, 10 * turn, 7.5f * turn});
    });
    _idleAnimTween.Repeat(-1);
}
void ShoeBreakerView::StopIdleAnimation() { _idleAnimTween.Cancel(); }

void ShoeBreakerView::OnDespawned() {
    StopIdleAnimation();
    BlockView::OnDespawned();
}
void ShoeBreakerView::OnDisabled() {
    StopIdleAnimation();
    BlockView::OnDisabled();
}
void ShoeBreakerView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_TURTLE_TOKEN); }
