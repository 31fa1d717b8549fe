/*
 * Shows a toy under the ice, which wiggles now and then until it is collected. CollectEvent then
 * leads one of two ways: if AnimalLoaded has given the view a bird, the view turns invisible and
 * the bird is revealed; if not, the toy swells, flies to its goal and is despawned there. The
 * views share a count of those in flight, which puts later ones in front. EndFlight gives a view's
 * place in it back, whether the view is despawned or destroyed.
 */
#include "board/view/obstacles/popsicle_view.h"
#include "app/game/current_level.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/obstacles/popsicles.h"
#include "board/view/board_scene.h"
#include "board/view/creatures/parakeet_creature.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/placement.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "services/assets/asset_loader.h"

static const Register<PopsicleView> registered("PopsicleView");

// How many fly at this moment. Each is seen before those that set out earlier.
static constinit engine::Global<int> flyingPopsicles;

void PopsicleView::Describe(Fields& fields) {
    BlockView::Describe(fields);
    ENGINE_FIELDS(_squareSprite, _largeSquareSprite, _TwoByOneSprite, _squareSpriteGold, _largeSquareSpriteGold,
                  _TwoByOneSpriteGold);
}

PopsicleModel* PopsicleView::MyPopsicleModel() const { return ModelAs<PopsicleModel>(); }

void PopsicleView::InitFromBlockModel(BlockModel& model) {
    BlockView::InitFromBlockModel(model);
    if (MyPopsicleModel()) chooseSprite();
    // The first wait is a random share of the full time, so that toys made together don't wiggle
    // together.
    WiggleIn(BoardConfig::instance().ParakeetHiddenWiggleSeconds * engine::Chance->Share());
}

// The cell stretches the view over all that it covers.
void PopsicleView::chooseSprite() {
    if (!_childTransform) return;
    int width = MyPopsicleModel()->Width, height = MyPopsicleModel()->Height;
    bool isGold = CurrentLevel::IsLocation(LevelLocation::GOLDGUISE);
    // Two by one is wide, as 1 == 2 / 2, and one by two is tall. Squares have been seen to
    // separately, and other shapes log a warning.
    bool isWide = height == width / 2, isTall = width == height / 2;
    if (width == height) {
        auto& large = isGold ? _largeSquareSpriteGold : _largeSquareSprite;
        auto& small = isGold ? _squareSpriteGold : _squareSprite;
        SetSprite(width > 1 ? large : small);
    } else if (isWide || isTall) {
        SetSprite(isGold ? _TwoByOneSpriteGold : _TwoByOneSprite);
        // The cell stretches a wide view by 2 and 1, and this adds 1 and 2, so the picture is
        // enlarged evenly. For a tall one the quarter turn lays the doubled side across, with the
        // same result.
        _childTransform->SetLocalScale({1, 2, 1});
        if (isTall) _childTransform->SetLocalAngles({0, 0, -90});
    } else {
        Log::Warning(this,
                     "Unsupported sprite dimension: (" + std::to_string(width) + "x" + std::to_string(height) + ")");
    }
}

void PopsicleView::RegisterForEvents() {
    BlockView::RegisterForEvents();
    if (auto* popsicle = MyPopsicleModel()) Hear(popsicle->CollectEvent, &PopsicleView::Collect);
}

// ---------------------------------------------------------------------- Under the ice

void PopsicleView::WiggleIn(float seconds) {
    // One timer at a time: a new wait replaces the one before.
    _wiggle.Cancel();
    _wiggle = engine::After(&Object(), seconds, [this] { wiggleSprite(); });
}

void PopsicleView::wiggleSprite() {
    if (!_childTransform) return;
    engine::TurnLocalZ(_childTransform, _childTransform->LocalAngles().z + 5, 0.3f).With(Ease::InOutQuad).PingPong(4);
    // Sets the next wiggle itself, after half to all of the configured time. Without a child
    // transform the chain ends above.
    WiggleIn(BoardConfig::instance().ParakeetHiddenWiggleSeconds * engine::Chance->Range(0.5f, 1.f));
}

void PopsicleView::Highlight(float delay, bool playEffect) {
    auto show = [this](EffectId id, float after, float nearer) {
        engine::After(&Object(), after,
                      [this, id, nearer] { ParticleManager::Play(id, Object().Position() - Vector3(0, 0, nearer)); });
    };
    // With a delay of 1 the first effect, if wanted, comes at 1 second, and the rune and the
    // lifted sprite at 1.75. A smaller z is nearer to the viewer, hence the subtraction in show.
    constexpr float near = GameConst::COMBO_EFFECTS_OFFSET, revealTime = 0.75f;
    if (playEffect) show(EffectId::RoarburstPassiveRevealEffect, delay, near + 3);
    auto* popsicle = MyPopsicleModel();
    bool isSquare = !popsicle || popsicle->Width == popsicle->Height;
    show(isSquare ? EffectId::ParakeetRuneRevealEffect1x1 : EffectId::ParakeetRuneRevealEffect2x1, delay + revealTime,
         near);
    engine::After(&Object(), delay + revealTime, [this, playEffect] {
        if (!_childTransform) return;
        // The layer is remembered because the sprite is in the foreground only for a while. It
        // goes back when the second tween ends, 1.1 seconds later. Without the effect the sprite
        // keeps its size but is still lifted.
        std::string layer = GetSpriteSortingLayer();
        SetSpriteSortingLayer("Foreground");
        Vector3 scale = _childTransform->LocalScale();
        engine::Scale(_childTransform, scale * (playEffect ? 1.1f : 1), 0.1f).With(Ease::OutBack);
        engine::Scale(_childTransform, scale, 0.1f).Delay(1).With(Ease::InOutQuad).Then(this, [this, layer] {
            SetSpriteSortingLayer(layer);
        });
    });
}

// ---------------------------------------------------------------------- A bird in its place

void PopsicleView::AnimalLoaded(const Ref<SceneObject>& animalObj) {
    if (!animalObj) return;
    CGUtil::SetLayerAll(animalObj, "BoardBackground");
    auto* popsicle = MyPopsicleModel();
    if (!popsicle) return;
    // The bird gets an object of its own, not one below the view, so that it can fly on when the
    // view is gone.
    MyCreature = SceneObject::Make("popsicleCreature")->Add<ParakeetCreature>();
    animalObj->SetParent(&MyCreature->Object(), Keep::LocalValues);
    animalObj->SetLocalPosition({});
    animalObj->SetLocalScale(BoardConfig::instance().ParakeetModelScale);
    animalObj->SetLocalAngles({0, 180, 0});
    MyCreature->Init(popsicle->Width, popsicle->Height, popsicle->PopsicleId);
    // Puts the bird in its place at once instead of in the next frame.
    OnUpdate();
}

// It never falls. Its bird stays below it until it is free.
void PopsicleView::OnUpdate() {
    if (!MyCreature || MyCreature->IsFreeFromBoard) return;
    auto& bird = MyCreature->Object();
    Vector3 place = Object().Position();
    bird.SetPosition({place.x, place.y, bird.LocalPosition().z});
}

// The view stays unseen as long as the bird flies, which may belong to its loader.
void PopsicleView::FreeCreature() {
    SetAlpha(0);
    if (!MyCreature->IsFreeFromBoard) MyCreature->RevealFromIce();
    GoAfter(ParakeetCreature::LANDING_SECONDS + 0.5f);
}

// ---------------------------------------------------------------------- Free

// The toy itself flies. What glitters about it may be missing.
void PopsicleView::Collect() {
    // A toy in flight can't be collected again, which would count it twice in flyingPopsicles.
    if (_isFlying) return;
    _wiggle.Cancel();
    if (MyCreature) return FreeCreature();
    _isFlying = true;
    _pendingBreaks++;
    // A wiggle that has begun would go on turning the toy during its flight.
    engine::CancelTweens(_childTransform);
    ++*flyingPopsicles;
    if (_myTileView) _myTileView->Release(_model->TileLayer, *this);
    Object().SetParent(BoardUtil::BoardRoot());
    SetSpriteSortingLayer("Foreground");
    // The later one gets the higher order and, below, the smaller z: the first in flight has order
    // 11, the second 12 and one unit nearer.
    SetSpriteSortingOrder(10 + *flyingPopsicles);
    // Out of the area in play, and over the panel of the goals.
    SetSpriteMaskInteraction(engine::MaskMode::None);
    CGUtil::SetLayerAll(&Object(), GameConst::UL_UI);
    Vector3 place = Object().Position();
    place.z -= GameConst::COMBO_EFFECTS_OFFSET + float(*flyingPopsicles);
    Object().SetPosition(place);
    bool isSquare = MyPopsicleModel()->Width == MyPopsicleModel()->Height;
    ParticleManager::Play(isSquare ? EffectId::Rune1x1Effect : EffectId::Rune2x1Effect, place, {}, 1, &Object());
    Vector3 scale = Object().LocalScale();
    // Large ones swell less.
    float swell = scale.x < 3 ? 1.5f : 1.1f;
    engine::Scale(&Object(), {scale.x * swell, scale.y * swell, scale.z}, 0.5f).With(Ease::OutBack).Then(this, [this] {
        FlyToGoal();
    });
}

void PopsicleView::FlyToGoal() {
    Vector3 goal = BoardScene::GetGoalPos(BlockTypes::POPSICLE);
    goal.z -= GameConst::COMBO_EFFECTS_OFFSET;
    Vector3 scale = Object().LocalScale();
    // The longer side ends at 0.5 and the shape is kept: 2 by 1 becomes 0.5 by 0.25. The wait of
    // 0.2 and the 0.3 of shrinking end together with the slide of 0.5 seconds.
    engine::Scale(&Object(), scale * (0.5f / std::max(scale.x, scale.y)), 0.3f).Delay(0.2f).With(Ease::InOutQuad);
    SlideTo(goal, 0.5f).With(Ease::InSine).Then(this, [this] { DespawnBlock(); });
}

// Its level may be left meanwhile.
void PopsicleView::EndFlight() {
    // Despawning and destroying both come here. The exchange lets the count go down once per
    // flight, however often this is called.
    if (std::exchange(_isFlying, false)) {
        --*flyingPopsicles;
        // Collect moved the object to the layer of the panel. It goes back, as the view may be
        // used again.
        CGUtil::SetLayerAll(&Object(), GameConst::UL_BOARD);
    }
    // A bird still bound to the board goes with its view. One that is free is just let go and
    // finishes its flight alone.
    if (MyCreature && !MyCreature->IsFreeFromBoard) engine::Destroy(&MyCreature->Object());
    MyCreature = nullptr;
}

void PopsicleView::OnDespawned() {
    EndFlight();
    if (Object().Find<AssetLoader>()) AssetLoader::DespawnAll(&Object());
    _wiggle.Cancel();
    BlockView::OnDespawned();
}
void PopsicleView::OnDestroyed() {
    EndFlight();
    BlockView::OnDestroyed();
}
