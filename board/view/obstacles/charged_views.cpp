/*
 * Shows three obstacles that charge up: small amulets, wells and snow guns. The model changes
 * first and the picture follows after a delay, so the Break methods read the model at once and
 * hand what they found to a callback. The amulet and the well each keep the effect that shows them
 * at work in a member, and destroy it when they are despawned. The gun only reads its ticks again
 * whenever its model reports something.
 */
#include "board/view/obstacles/charged_views.h"
#include "board/model/board_config.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/large_obstacles.h"
#include "board/view/effects/game_piece_effect.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "services/sound_manager.h"

static const Register<MiniAmuletView> amulet("MiniAmuletView");
static const Register<GeneratorView> generator("GeneratorView");
static const Register<CoverCannonView> cannon("CoverCannonView");

MiniAmuletModel* MiniAmuletView::MyMiniAmuletModel() const { return ModelAs<MiniAmuletModel>(); }
GeneratorModel* GeneratorView::MyGenerator() const { return ModelAs<GeneratorModel>(); }
CoverCannonModel* CoverCannonView::MyCoverCannonModel() const { return ModelAs<CoverCannonModel>(); }

// The piece as it looks while it works. None when effects are off.
static Ref<GamePieceEffectController> ShowWorking(EffectId id, Vector3 place, const engine::Sprite* piece) {
    auto effect = ParticleManager::Play(id, place);
    // The cast gives null both for no effect and for one of another class, so callers have to cope
    // with an empty result.
    auto* shown = dynamic_cast<GamePieceEffectController*>(effect.Get());
    if (shown && piece) shown->SetGamePieceSprite(piece->Image());
    return shown;
}

// Taking the member by reference lets it be emptied here, so a second call does nothing. The
// effect goes at once, without fading.
static void End(Ref<GamePieceEffectController>& effect) {
    if (effect) engine::Destroy(&effect->Object());
    effect = nullptr;
}

// ---------------------------------------------------------------------- Small amulets

void MiniAmuletView::Describe(Fields& fields) {
    LayeredBlockView::Describe(fields);
    ENGINE_FIELDS(Pedals);
}

void MiniAmuletView::SetSpriteForBreaks(bool) {
    auto* model = MyMiniAmuletModel();
    if (!model) return;
    // The count comes straight from the model, so when several hits have landed before the
    // callback runs, their petals light up together.
    _currentLayer = model->Breaks;
    for (std::size_t i = 0; i < Pedals.size(); i++)
        if (Pedals[i]) Pedals[i]->SetActive(int(i) < MiniAmuletModel::NUM_BREAKS - model->Breaks);
}

void MiniAmuletView::Break(float delay) {
    // Read now and not in the callback, since the model may have changed again by the time the
    // delay is over.
    bool isSetOff = LayeredBlock() && LayeredBlock()->Breaks == 0;
    After(delay, [this, isSetOff] {
        // This sets _currentLayer, from which breakLayer works out the petal that has just lit up,
        // so the order matters.
        SetSpriteForBreaks(false);
        breakLayer();
        if (isSetOff) SetOff();
    });
    if (!isSetOff) return;
    // Until the blast is over it is on its way out.
    _pendingBreaks++;
    // The cell is released at once, without waiting for the delay; the view itself stays until
    // DestroyMiniAmuletEvent.
    if (_myTileView) _myTileView->Release(_model->TileLayer, *this);
}

void MiniAmuletView::breakLayer() {
    SoundManager::PlaySFX(SFXNames::MINI_AMULET_MATCHED_AGAINST);
    // NUM_BREAKS - _currentLayer petals are lit, so the newest has the index one below that. Were
    // there 4 breaks in all, the first hit would leave 3 and give index 0.
    int lit = MiniAmuletModel::NUM_BREAKS - 1 - _currentLayer;
    if (lit >= 0 && std::size_t(lit) < Pedals.size() && Pedals[std::size_t(lit)])
        ParticleManager::Play(EffectId::MiniAmuletLightUpEffect, Pedals[std::size_t(lit)]->ToWorld({0, 0.25f, 0}));
}

void MiniAmuletView::SetOff() {
    _activationEffect = ShowWorking(EffectId::MiniAmuletActivateEffect, Object().Position(), GetSpriteRenderer().Get());
}

void MiniAmuletView::RegisterForEvents() {
    LayeredBlockView::RegisterForEvents();
    if (auto* amulet = MyMiniAmuletModel()) Hear(amulet->DestroyMiniAmuletEvent, &MiniAmuletView::destroy);
}

void MiniAmuletView::OnDespawned() {
    End(_activationEffect);
    LayeredBlockView::OnDespawned();
}

// ---------------------------------------------------------------------- Wishing wells

void GeneratorView::Describe(Fields& fields) {
    LayeredBlockView::Describe(fields);
    ENGINE_FIELDS(EffectLocators);
}

void GeneratorView::InitFromBlockModel(BlockModel& model) {
    LayeredBlockView::InitFromBlockModel(model);
    // _currentBreak is the count last read from the model, _currentLayer the one now shown. They
    // differ while hits wait for their delay.
    _currentBreak = _currentLayer;
    if (_currentBreak == 0) Activate();
}

// With all charges still needed this passes 0, the empty well, and one more for each hit.
void GeneratorView::SetSpriteForBreaks(bool) { SetSpriteForLayers(GeneratorModel::DEFAULT_CHARGES - _currentLayer); }

void GeneratorView::Break(float delay) {
    auto* model = MyGenerator();
    if (!model || model->Breaks == _currentBreak) return;
    // The exchange stores the new count and yields the old: from 3 to 2 the change is -1, and a
    // refill from 0 to 3 gives +3.
    int change = model->Breaks - std::exchange(_currentBreak, model->Breaks);
    After(delay, [this, change] { ShowFilling(change); });
}

// Hits don't show in the order in which they came.
void GeneratorView::ShowFilling(int change) {
    SoundManager::PlaySFX(SFXNames::WISHINGWELL_MATCH);
    // Adding changes gives the same end in whatever order the callbacks run: from 1, a -1 and a +3
    // lead to 3 either way.
    _currentLayer += change;
    SetSpriteForBreaks(true);
    auto place = std::size_t(_currentLayer);
    if (place < EffectLocators.size() && EffectLocators[place])
        ParticleManager::Play(EffectId::GeneratorBreakEffect, EffectLocators[place]->Position());
    auto& config = BoardConfig::instance();
    // Activate checks the layer again when its delay is over, as the count may have gone up
    // meanwhile.
    if (_currentLayer == 0) engine::After(&Object(), config.GeneratorActivateDelay, [this] { Activate(); });
    if (_currentLayer != MyGenerator()->Charges) return;
    constexpr float most = 0.5f;
    // The opening animation may finish, but holds things up by half a second at most: with 0.8
    // seconds left the wait is 0.5, with 0.2 it is 0.2.
    float rest = _activateEffect ? std::min(most, _activateEffect->getRemainingPlayBackTime(0, "Activate")) : most;
    engine::After(&Object(), rest + config.GeneratorEndDelay, [this] { Deactivate(); });
}

void GeneratorView::Activate() {
    if (_activateEffect || _currentLayer > 0) return;
    SoundManager::PlaySFX(SFXNames::WISHINGWELL_HOVER);
    _activateEffect = ShowWorking(EffectId::GeneratorActivateEffect, Object().Position() - Vector3(0, 0, 29.5f),
                                  GetSpriteRenderer().Get());
    // As a child of the view, the effect moves along with it.
    if (_activateEffect) _activateEffect->Object().SetParent(&Object());
}

// Filled again meanwhile, it goes on hovering.
void GeneratorView::Deactivate() {
    if (!_activateEffect || _currentLayer == 0) return;
    constexpr float fadeTime = 1.5f;
    _activateEffect->StopEffect();
    _activateEffect->DestroyEffect(fadeTime);
    // Emptied while the old effect still fades, so that the next Activate isn't turned away
    // because of it.
    _activateEffect = nullptr;
    engine::After(&Object(), fadeTime, [] { SoundManager::StopSFX(SFXNames::WISHINGWELL_HOVER); });
}

void GeneratorView::playTendrilHoverAnimation() {
    if (_activateEffect) _activateEffect->PlayAnimation(1, "GeneratorTendril");
}

void GeneratorView::OnDespawned() {
    End(_activateEffect);
    LayeredBlockView::OnDespawned();
}

// ---------------------------------------------------------------------- Snow guns

void CoverCannonView::Describe(Fields& fields) {
    LayeredBlockView::Describe(fields);
    ENGINE_FIELDS(Count);
}

void CoverCannonView::InitFromBlockModel(BlockModel& model) {
    LayeredBlockView::InitFromBlockModel(model);
    // The number and colour are set right away, without waiting for the first event.
    onTicksChanged();
}

// Never so small that its number can't be read.
void CoverCannonView::SetSpriteForBreaks(bool) { Object().SetLocalScale(0.55f + 0.15f * float(_currentLayer)); }

void CoverCannonView::onTicksChanged() {
    constexpr Color soon[] = {{1, 1, 1, 1}, {1, 0.56f, 0.47f, 1}, {1, 0.87f, 0.45f, 1}, {0.75f, 0.9f, 1, 1}};
    auto* model = MyCoverCannonModel();
    if (!model) return;
    // Negative ticks become 0 before the conversion, which would otherwise make them huge.
    auto ticks = std::size_t(std::max(model->Ticks, 0));
    // Ticks 1 to 3 have colours of their own. Anything above falls back to entry 0, so 5 ticks
    // look as white as 0.
    SetSpriteColor(soon[ticks < std::size(soon) ? ticks : 0]);
    CGUtil::SetText(Count, std::to_string(ticks));
}

void CoverCannonView::RegisterForEvents() {
    LayeredBlockView::RegisterForEvents();
    auto* model = MyCoverCannonModel();
    if (!model) return;
    Hear(model->UpdateTicks, &CoverCannonView::onTicksChanged);
    Hear(model->FireEvent, &CoverCannonView::onFire);
}
