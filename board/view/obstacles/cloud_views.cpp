/*
 * Animates clouds whose three layers circle out of step. OscillateClouds drops the circles that
 * run before it starts new ones, so a change of pace is simply another call. On top of this, one
 * builder speeds up for a second while it builds, another picks pictures, effect, pace and size by
 * its model's ticks, and the zooming cloud slides to the tile that its event names. The circles
 * never end by themselves, so disabling or despawning a view has to stop them.
 */
#include "board/view/obstacles/cloud_views.h"
#include "board/model/board_config.h"
#include "board/obstacles/adjacent_builders.h"
#include "board/obstacles/zoom_clouds.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "engine/render/particles.h"
#include "services/sound_manager.h"

static const Register<ObstacleCarrierView> carrier("ObstacleCarrierView");
static const Register<ObstacleBuilderView> builder("ObstacleBuilderView");
static const Register<AdjacentBuilderView> adjacentBuilder("AdjacentBuilderView");
static const Register<ZoomCloudView> zoomCloud("ZoomCloudView");

// ---------------------------------------------------------------------- Clouds

void CloudView::Describe(Fields& fields) {
    ObstacleCarrierView::Describe(fields);
    ENGINE_FIELDS(CloudLayerFront, CloudLayerMid, CloudLayerBack, FrontPictures, DefaultEffect, CloudOscillateAmp,
                  CloudOscillateFrequency, CloudCascadeDelay);
}

void CloudView::InitFromBlockModel(BlockModel& model) {
    // Looked up once and kept for later uses of the view. Hidden emitters are included, so that
    // layer and alpha reach them too.
    if (_snow.empty()) _snow = Object().FindAllBelow<engine::Emitter>(Self::Skip, Hidden::Include);
    ObstacleCarrierView::InitFromBlockModel(model);
    if (HasLayers())
        OscillateClouds(CloudCascadeDelay, CloudOscillateFrequency, CloudOscillateAmp);
    else
        Log::Warning(this, "Cloud layers not attached to " + Object().Name());
    if (!DefaultEffect) Log::Warning(this, "Default effect not attached to " + Object().Name());
}

void CloudView::SetSpriteForBreaks(bool animate) {
    // The base is told not to animate in either case; here the flag decides only about the sound.
    ObstacleCarrierView::SetSpriteForBreaks(false);
    if (animate) SoundManager::PlaySFX(SFXNames::CLOUD_DESTROYED);
    SetSpriteColor(_currentLayer == 2 ? Color(0, 0, 1, 1) : Color(1, 1, 1, 1));
    // One layer left gives picture 0, two give picture 1. At none the index wraps to a huge value
    // and the front picture stays.
    auto place = std::size_t(_currentLayer - 1);
    if (CloudLayerFront && place < FrontPictures.size()) CloudLayerFront->SetImage(FrontPictures[place]);
}

void CloudView::SetSpriteSortingLayer(std::string_view layer) {
    for (auto& snow : _snow)
        if (snow) snow->SetSortingLayer(layer);
    ObstacleCarrierView::SetSpriteSortingLayer(layer);
}
void CloudView::SetAlpha(float alpha) {
    for (auto& snow : _snow)
        if (snow) snow->SetAlpha(alpha);
    ObstacleCarrierView::SetAlpha(alpha);
}

void CloudView::Break(float delay) {
    ObstacleCarrierView::Break(delay);
    engine::After(&Object(), delay, [] { SoundManager::PlaySFX(SFXNames::CLOUD_DESTROYED); });
}

void CloudView::OscillateClouds(float cascadeDelay, float frequency, float amp) {
    if (!HasLayers()) return;
    // The stop comes before the test of the frequency, so a frequency of zero or less leaves the
    // clouds standing, and the division below never sees it.
    StopClouds();
    if (frequency <= 0) return;
    float phase = 0;
    for (auto& layer : {CloudLayerFront, CloudLayerMid, CloudLayerBack}) {
        Ref<SceneObject> cloud = layer->Object();
        // The circle lies in x and y; z is kept, so the layers stay at their depths. With phase 0
        // a cloud starts at (0, amp), with phase 0.25 at (amp, 0).
        auto circle = [cloud, phase, amp](float turn) {
            float angle = 2 * engine::Pi * (phase + turn);
            cloud->SetLocalPosition({amp * std::sin(angle), amp * std::cos(angle), cloud->LocalPosition().z});
        };
        // A frequency of 0.5 makes a turn of 2 seconds. Turn 1 is the same point as turn 0, so the
        // endless repeat shows no jump.
        engine::Schedule->Value(cloud, 0.f, 1.f, 1 / frequency, circle).Repeat(-1);
        phase += cascadeDelay;
    }
}

void CloudView::StopClouds() {
    // Each layer is tested by itself, because this also runs for clouds that don't have all three.
    for (auto& layer : {CloudLayerFront, CloudLayerMid, CloudLayerBack})
        if (layer) engine::CancelTweens(&layer->Object());
}
void CloudView::OnDisabled() {
    StopClouds();
    ObstacleCarrierView::OnDisabled();
}
void CloudView::OnDespawned() {
    StopClouds();
    ObstacleCarrierView::OnDespawned();
}

void ObstacleBuilderView::ShowBuilding() {
    // Three times the pace shortens each turn to a third; after one second the callback puts the
    // usual pace and the effect back.
    OscillateClouds(CloudCascadeDelay, 3 * CloudOscillateFrequency, CloudOscillateAmp);
    if (DefaultEffect) DefaultEffect->StopEffect();
    ParticleManager::Play(EffectId::WebBuilderBuildEffect, Object().Position());
    engine::After(&Object(), 1, [this] {
        OscillateClouds(CloudCascadeDelay, CloudOscillateFrequency, CloudOscillateAmp);
        if (DefaultEffect) DefaultEffect->PlayEffect();
    });
}

// ---------------------------------------------------------------------- The one that darkens

void AdjacentBuilderView::State::Describe(Fields& fields) {
    ENGINE_FIELDS(Front, Mid, Back, Effect, OscillateAmp, OscillateFrequency, CascadeDelay, Scale);
}

void AdjacentBuilderView::Describe(Fields& fields) {
    ObstacleBuilderView::Describe(fields);
    ENGINE_FIELDS(Light, Medium, Dark, TransitionEffect, ActivateEffect);
}

AdjacentBuilderModel* AdjacentBuilderView::MyAdjacentBuilder() const { return ModelAs<AdjacentBuilderModel>(); }

void AdjacentBuilderView::InitFromBlockModel(BlockModel& model) {
    ObstacleBuilderView::InitFromBlockModel(model);
    // A view may come back with effects from its last use, so they go off before ShowState turns
    // on the one that fits. The time of 0 sets the size at once.
    ResetStateEffects();
    ShowState(0);
}

void AdjacentBuilderView::RegisterForEvents() {
    ObstacleBuilderView::RegisterForEvents();
    auto* cloud = MyAdjacentBuilder();
    if (!cloud) return;
    Hear(cloud->TicksChangedEvent, &AdjacentBuilderView::onTicksChanged);
    Hear(cloud->BuildAdjacentIceEvent, &AdjacentBuilderView::OnBuildAdjacentIce);
}

void AdjacentBuilderView::ResetStateEffects() {
    // ActivateEffect is in the list as well, so going back to a normal state also ends the look of
    // building.
    for (auto& effect : {Light.Effect, Medium.Effect, Dark.Effect, ActivateEffect})
        if (effect) effect->Object().SetActive(false);
}

void AdjacentBuilderView::onTicksChanged(float delay) {
    // The ticks are read when the delay is over, not when the event comes, so the state shown is
    // the latest one.
    engine::After(&Object(), delay, [this] {
        ResetStateEffects();
        if (TransitionEffect) TransitionEffect->PlayEffect();
        ShowState(0.3f);
    });
}

void AdjacentBuilderView::ShowState(float seconds) {
    auto* cloud = MyAdjacentBuilder();
    // Ticks outside 1 to 3 have no state, and the cloud keeps its present look.
    if (!cloud || !HasLayers() || cloud->Ticks < 1 || cloud->Ticks > 3) return;
    // Sorted by ticks, fewest first: 1 tick gives index 0, the dark state, and 3 ticks the light
    // one.
    const State* states[] = {&Dark, &Medium, &Light};
    auto& state = *states[cloud->Ticks - 1];
    // A state may leave pictures out; the layer then keeps the one it had.
    if (state.Front) CloudLayerFront->SetImage(state.Front);
    if (state.Mid) CloudLayerMid->SetImage(state.Mid);
    if (state.Back) CloudLayerBack->SetImage(state.Back);
    if (state.Effect) state.Effect->Object().SetActive(true);
    OscillateClouds(state.CascadeDelay, state.OscillateFrequency, state.OscillateAmp);
    if (seconds > 0)
        engine::Scale(&Object(), state.Scale, seconds);
    else
        Object().SetLocalScale(state.Scale);
}

void AdjacentBuilderView::OnBuildAdjacentIce() {
    auto& config = BoardConfig::instance();
    ResetStateEffects();
    CreateAdjacentTileEffects();
    // This has to follow ResetStateEffects, which would switch it off again.
    if (ActivateEffect) ActivateEffect->Object().SetActive(true);
    if (TransitionEffect) TransitionEffect->PlayEffect();
    // Nothing has to have changed in the ticks: the call is used for its delay, after which the
    // normal state comes back.
    onTicksChanged(config.AdjacentBuilderBuildupDuration + config.AdjacentBuilderRevertDelay);
}

void AdjacentBuilderView::CreateAdjacentTileEffects() const {
    auto* cell = _model ? _model->MyTileModel() : nullptr;
    auto* board = _myTileView ? _myTileView->Board() : nullptr;
    if (!cell || !board) return;
    for (auto* neighbour : cell->GetAdjacentTiles()) {
        auto tile = board->GetTile(neighbour);
        // Neighbours for which the board has no view get no blizzard.
        if (!tile) continue;
        Vector3 place = tile->Object().Position();
        // Only the depth is replaced, so the blizzard stays centred on the tile but is drawn at
        // the depth of GamePieceOver.
        place.z = BoardScene::GetSpriteLayerOffset("GamePieceOver");
        ParticleManager::Play(EffectId::AdjacentBuilderBlizzardEffect, place);
    }
}

// ---------------------------------------------------------------------- The one that dashes

void ZoomCloudView::RegisterForEvents() {
    CloudView::RegisterForEvents();
    if (auto* cloud = ModelAs<ZoomCloudModel>()) Hear(cloud->ZoomEvent, &ZoomCloudView::zoom);
}

void ZoomCloudView::zoom(TileModel* tm) {
    // An event without a tile, or a view that is on none, leads to no board and so to no move.
    auto* board = tm && _myTileView ? _myTileView->Board() : nullptr;
    auto tile = board ? board->GetTile(tm->X(), tm->Y(), true) : nullptr;
    if (!tile) return;
    // The target tile is told before the slide starts, so it already expects this view while the
    // cloud is on its way.
    tile->ExpectBlockAtLayer(TileModel::OBSTACLE_BUILDER_LAYER, this);
    SlideTo(tile->Object().Position(), 1).With(Ease::OutCubic);
}
