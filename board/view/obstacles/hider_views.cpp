/*
 * Shows a container with a piece inside that comes into sight by degrees. The hidden piece is only
 * a picture on a child sprite, switched on by the first break. When the model reports the piece
 * uncovered, the tile view shows the real one and the picture is cleared. Highlight borrows the
 * same sprite for a moment and puts its state back afterwards.
 */
#include "board/view/obstacles/hider_views.h"
#include "board/model/board_config.h"
#include "board/obstacles/hiders.h"
#include "board/view/block_pictures.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/log/assert.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "services/sound_manager.h"

static const Register<BlockHiderView> hider("BlockHiderView");
static const Register<WildboxView> wildbox("WildboxView");

void BlockHiderView::Describe(Fields& fields) {
    LayeredBlockView::Describe(fields);
    ENGINE_FIELDS(HiddenBlockSprite, effectLocators);
}

BlockHiderModel* BlockHiderView::MyBlockHider() const { return ModelAs<BlockHiderModel>(); }

void BlockHiderView::InitFromBlockModel(BlockModel& model) {
    Assert::That(HiddenBlockSprite != nullptr,
                 "Corrupted Prefab! Make sure prefab has a sprite child and it is referenced by parent");
    LayeredBlockView::InitFromBlockModel(model);
    auto* hider = MyBlockHider();
    if (!HiddenBlockSprite) return;
    // An empty basket gets no picture, also to clear one left from an earlier use.
    bool isFilled = hider && hider->HiddenBlock;
    HiddenBlockSprite->SetImage(isFilled ? LevelEditorUtil::GetSpriteForBlockType(hider->HiddenBlock->ToString())
                                         : nullptr);
    // A basket that was already hit when the view is set up shows its piece at once; an untouched
    // one keeps it hidden.
    HiddenBlockSprite->Object().SetActive(isFilled && hider->Breaks < BlockHiderModel::DEFAULT_BREAKS);
}

void BlockHiderView::RegisterForEvents() {
    LayeredBlockView::RegisterForEvents();
    auto* hider = MyBlockHider();
    if (hider && hider->HiddenBlock) Hear(hider->BlockUncoveredEvent, &BlockHiderView::BlockUncovered);
}

void BlockHiderView::Break(float delay) {
    if (HiddenBlockSprite) engine::After(&Object(), delay, [this] { HiddenBlockSprite->Object().SetActive(true); });
    LayeredBlockView::Break(delay);
}

Vector3 BlockHiderView::PlaceOfBreak(int layersLeft) const {
    auto place = std::size_t(layersLeft - 1);
    // With 1 layer left the first locator is used, with 2 the second. At 0 the index would wrap
    // round to a huge number, so that is tested first; such cases take the place the base gives.
    if (layersLeft < 1 || place >= effectLocators.size() || !effectLocators[place])
        return LayeredBlockView::PlaceOfBreak(layersLeft);
    return effectLocators[place]->Position();
}

void BlockHiderView::breakLayer() { Shake(0.4f, 5, BoardConfig::instance().BlockHiderShakeCurve, 0, false, 1); }

// The piece has the place of this view on the cell from now on.
void BlockHiderView::BlockUncovered(BlockModel*, float delay) {
    if (_myTileView) _myTileView->ShowUncoveredBlock(delay);
    // Cleared after the same delay with which the tile view shows the piece, so that picture and
    // piece aren't seen together for long.
    if (HiddenBlockSprite) engine::After(&Object(), delay, [this] { HiddenBlockSprite->SetImage(nullptr); });
}

void BlockHiderView::Highlight(float delay, bool playEffect) {
    if (playEffect) {
        engine::After(&Object(), delay,
                      [this] { ParticleManager::Play(EffectId::RoarburstPassiveRevealEffect, Object().Position()); });
        delay += 1;
    }
    if (!HiddenBlockSprite) return;
    engine::After(&Object(), delay, [this] {
        auto& hidden = HiddenBlockSprite->Object();
        // The state is read when the delay is over rather than at the call, so a break in between
        // is kept: a piece uncovered meanwhile stays visible afterwards.
        bool wasShown = hidden.Active();
        int order = HiddenBlockSprite->SortingOrder();
        Vector3 scale = hidden.LocalScale();
        hidden.SetActive(true);
        // Lifted above the basket, which would otherwise cover a piece that hasn't been uncovered
        // yet.
        HiddenBlockSprite->SetSortingLayer("GamePieceOver");
        HiddenBlockSprite->SetSortingOrder(2);
        engine::Scale(&hidden, 1.5f, 1)
            .With(BoardConfig::instance().GentlePunchCurve)
            .Then(this, [this, wasShown, order, scale] {
                // Undoes all that was changed above. The layer comes from the view and not from a
                // saved value, so a change of layer during the second of growth is respected.
                auto& shown = HiddenBlockSprite->Object();
                shown.SetLocalScale(scale);
                shown.SetActive(wasShown);
                HiddenBlockSprite->SetSortingLayer(GetSpriteSortingLayer());
                HiddenBlockSprite->SetSortingOrder(order);
                // The pulse below moves between 0 and 0.85, so the picture would stay partly
                // transparent without this.
                HiddenBlockSprite->SetAlpha(1);
            });
        engine::Schedule
            ->Value(&Object(), 0.f, 0.85f, 0.5f, [this](float alpha) { HiddenBlockSprite->SetAlpha(alpha); })
            .PingPong(2);
    });
}

// ---------------------------------------------------------------------- Chests

void WildboxView::breakLayer() {
    // Replaces the basket's shake rather than adding to it, since the base isn't called.
    SoundManager::PlaySFX(SFXNames::BREAK_COCONUT_LAYER);
    Shake(0.4f, 20, BoardConfig::instance().BlockHighlightAnimationCurve, 0, false, 1);
}
void WildboxView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_COCONUT); }
