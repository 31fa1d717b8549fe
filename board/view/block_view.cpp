/*
 * Ties a view from the pool to the model of one block and answers its events with effects and
 * tweens. InitFromBlockModel begins such a life: it lets go of the former model, sets picture and
 * nodes, and listens to the new one. A usual end runs from Break over DestroyBlock to
 * DespawnBlock, and OnDespawned then clears model, cell and counter for the next use. Delayed
 * steps raise _pendingBreaks at once, so IsBreaking already holds while they wait.
 */
#include "board/view/block_view.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/view/block_pictures.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/board_words.h"
#include "core/constants/placement.h"
#include "core/constants/sfx_names.h"
#include "core/constants/sprite_names.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/particles.h"
#include "engine/render/picture.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"

using BlockModifier = BlockModel::BlockModifier;
using enum BlockTypes;

static const Register<BlockView> registered("BlockView");

void BlockView::Describe(Fields& fields) {
    FallingBlock::Describe(fields);
    ENGINE_FIELDS(SpritesFromAtlas, SpriteForCollection, UseDepth, HasSpecular, UseBlockOffset, BlockOffset);
}

const BlockPtr& BlockView::Model() {
    if (!_model && !_isInScene) _model = NewBlock(Object().Name());
    return _model;
}

// ---------------------------------------------------------------------- Its model

void BlockView::InitFromBlockModel(BlockModel& model) {
    // Has to come before _model is replaced, since it takes the handlers off the events of the
    // model held until now.
    UnregisterForEvents();
    _model = model.Keep();
    Object().SetTag("block");
    HasMoved = false;
    _pendingBreaks = 0;
    _otherPictures.clear();
    _isSwapAnimationPlaying = false;

    auto* board = model.MyBoardModel();
    if (board && board->TopState() != BoardModel::TopBoardState::GAMEOVER) {
        if (!model.IsAttachmentFromSpawn) {
            ShowModifiers(false);
        } else {
            // The impact shows after 0.1 seconds and the modifier 0.15 later, so 0.25 after the
            // start.
            engine::After(&Object(), 0.1f, [this] {
                ParticleManager::Play(EffectId::RoarburstPassiveImpactFastEffect, Object().Position(), {}, -1,
                                      &Object());
                engine::After(&Object(), 0.15f, [this] { ShowModifiers(false); });
            });
        }
    }
    // The colourless picture comes first.
    auto place = std::size_t(int(model.Color) + 1);
    // Colour 2 asks for the picture at 3. A block with a single picture falls back to the first.
    if (!SpritesFromAtlas.empty()) SetSprite(SpritesFromAtlas[place < SpritesFromAtlas.size() ? place : 0]);
    UpdateMaterial(false);
    RegisterForEvents();
    SetUpNodes();
    RefreshZDepth();
    InitBlockIdleEffect();
    // Must follow SetUpNodes, which moves the child back to zero and would wipe out the offset.
    if (UseBlockOffset && _childTransform) _childTransform->SetLocalPosition({0, 0, BlockOffset});
    if (model.IsNiceSpawn)
        ParticleManager::Play(EffectId::NiceSpawnNewBlockEffect, Object().Position(), {}, -1, &Object());
    if (model.Type() == MATCH) SetupShader();
    if (model.Count() > 1) OnCountChanged();
}

// A former life may have left the child swollen by the flash, or shrunk and moved by a combo, so
// all of that is reset. Only bomb breakers and rockets get an animator; one found on another type
// is switched off.
void BlockView::SetUpNodes() {
    if (!_childTransform) return;
    _childTransform->SetLocalRotation({});
    _childTransform->SetLocalScale(1);
    _childTransform->SetLocalPosition({});
    auto animator = _localTransform->Find<engine::Animator>();
    bool isAnimated = _model->Type() == BOMB_BREAKER || _model->Type() == ROCKET;
    if (isAnimated && !animator) animator = _localTransform->Add<engine::Animator>();
    if (!animator) return;
    animator->SetEnabled(isAnimated);
    auto* manager = GameResourceManager::instance();
    if (isAnimated && manager) animator->SetController(manager->GetAnimation(_model->TypeString()));
}

// Each event of the model with what answers it.
template <class F> void BlockView::ForEachEvent(F&& each) {
    // Registering and unregistering both walk this list, so an event added here is also taken off
    // again.
    each(_model->Events->BreakEvent, &BlockView::Break);
    each(_model->Events->BreakFromButterflyEvent, &BlockView::BreakFromButterfly);
    each(_model->Events->ClearPathEvent, &BlockView::ClearPath);
    each(_model->Events->ChangeTypeEvent, &BlockView::ChangeType);
    each(_model->Events->RainbowImpactEvent, &BlockView::OnRainbowImpact);
    each(_model->Events->BoosterRainbowImpactEvent, &BlockView::OnBoosterRainbowImpact);
    each(_model->Events->ChangeColorEvent, &BlockView::OnColorChange);
    each(_model->Events->UpdateCount, &BlockView::OnCountChanged);
    each(_model->Events->RoarburstPassiveMeterEvent, &BlockView::OnRoarburstPassiveMeter);
}

void BlockView::RegisterForEvents() {
    // _listens keeps a second call from registering the same handlers twice.
    if (!_model || std::exchange(_listens, true)) return;
    ForEachEvent([this](auto& event, auto answer) { event.Register(this, answer); });
}

// Another view may show the same model by now.
void BlockView::UnregisterForEvents() {
    // Needs _model, so callers clear that afterwards. A repeated call does nothing.
    if (!_model || !std::exchange(_listens, false)) return;
    _heard.End();
    int others = 0;
    ForEachEvent([&](auto& event, auto answer) {
        event.UnRegister(this, answer);
        // Counts the handlers left on these events once this view is off. Only when there are none
        // may the events be disposed of, or another view of the same model would go deaf.
        others += event.Count();
    });
    if (!others) _model->Events->Dispose();
}

void BlockView::SetMyTileView(Ref<TileView> tile) {
    // The old cell is released before the new one is stored, because LeaveTile works on
    // _myTileView.
    if (_myTileView != tile) LeaveTile();
    _myTileView = tile;
}

void BlockView::LeaveTile() {
    if (_myTileView && _model) _myTileView->Release(_model->TileLayer, *this);
}

// Takes the pictures from the template of the block's present name. They go to _otherPictures,
// which Pictures() prefers, while SpritesFromAtlas stays untouched for the next life. Without a
// template the view keeps its look.
void BlockView::ChangeType() {
    auto* manager = GameResourceManager::instance();
    auto from = manager ? manager->BlockTemplate(_model->BlockName()) : nullptr;
    auto view = from ? from->Root().Find<BlockView>() : nullptr;
    if (!view) return;
    _otherPictures = view->SpritesFromAtlas;
    if (!_otherPictures.empty()) SetSprite(_otherPictures.front());
}

// The cell makes a new view, and this one goes: nothing of it may be touched after that.
void BlockView::OnColorChange() {
    // A copy, because _myTileView is cleared when this view goes back to its pool, and the cell is
    // needed for a second call.
    auto tile = _myTileView;
    if (!tile) return;
    tile->UpdateTileWithSwappableBlock();
    tile->ColorChange();
}

void BlockView::OnCountChanged() {
    // The label is made only when the count first exceeds 1. After that it follows each change,
    // also back down to 1.
    if (!_countObj && _model->Count() > 1) {
        _countObj = CGUtil::Spawn<CountObj>("Prefabs/countObj");
        if (_countObj) {
            _countObj->Object().SetParent(&Object(), Keep::LocalValues);
            _countObj->Object().SetLocalPosition({-0.2f, 0.2f, 0});
        }
    }
    if (_countObj) _countObj->SetCount(_model->Count());
}
void BlockView::RemoveCount() {
    if (_countObj) engine::Destroy(&_countObj->Object());
    _countObj = nullptr;
}

// ---------------------------------------------------------------------- Its end

void BlockView::Break(float delay) {
    _pendingBreaks++;
    engine::After(&Object(), delay, [this] { DestroyBlock(); });
    // The cell is free at once, while the piece stays visible until the delay is over.
    LeaveTile();
}

void BlockView::BreakFromButterfly(float, int x, int y) {
    auto board = _myTileView ? _myTileView->Board() : nullptr;
    // The view moves to the cell at x and y, and SetMyTileView releases the old one. Nothing
    // breaks yet.
    if (board) SetMyTileView(board->GetTile(x, y, false));
}

void BlockView::GoAfter(float delay) {
    _pendingBreaks++;
    engine::After(&Object(), delay, [this] { DespawnBlock(); });
}

void BlockView::GrowAfter(float delay, float seconds) {
    // Set right away, so that nothing is seen during the delay.
    Object().SetLocalScale(0);
    engine::Scale(&Object(), 1, seconds).Delay(delay);
}

void BlockView::DestroyBlock() {
    // Two breaks start two timers. If the first has already sent the view back, the second finds
    // no model.
    if (!_model) return;
    destroySFX();
    collectionEventEffect();
    auto* combo = _model->DestroyCombo();
    // Pieces of a match larger than three fly to the piece where the special one appears. Shoes
    // burst in their place instead.
    if (combo && combo->type != MatchCombo::MatchTypes::MATCH_3 && combo->matchPiece && _model->Type() != SHOE)
        return DestroyFromPowerupCombo();
    if (_model->IgnoreBreakEffect || !_childSprite) return DespawnBlock();
    Burst();
    // Nothing is just gone: its shape flashes white and swells for three frames, then the shards take over.
    constexpr float flashTime = 0.05f;
    SetFlash(1);
    engine::Scale(_childTransform, 1.22f, flashTime);
    // Counts as one more pending break, so the view remains marked as breaking during the flash.
    GoAfter(flashTime);
}

// Says that a live event has counted the piece.
void BlockView::collectionEventEffect() {
    if (!ServiceManager::SocialEventsManager().Needs(*_model)) return;
    Vector3 place = Object().Position();
    place.z += BoardScene::GetSpriteLayerOffset("Foreground2") - GameConst::COMBO_EFFECTS_OFFSET - 5;
    ParticleManager::Play(EffectId::CollectionEventTextEffect, place);
}

void BlockView::Burst() {
    auto effects = ParticleManager::instance();
    if (!effects || !_childTransform) return;
    auto burst = effects->CreateBlockBreakEffect(_childTransform->Position(), _model->Color, _model->Type());
    if (burst) CGUtil::SetRenderOrderAll(&burst->Object(), GetSpriteSortingLayer());
}

// Only the child flies and shrinks; the object itself stays. The way is the difference of the
// board positions, with one cell as one unit: from (2, 2) to a match piece at (4, 2) it is two
// units to the right.
void BlockView::DestroyFromPowerupCombo() {
    _pendingBreaks++;
    auto to = _model->DestroyCombo()->matchPiece->BoardPos - _model->BoardPos;
    engine::CancelTweens(&Object());
    if (!_childTransform) return DespawnBlock();
    // Tweens still running would pull the child away from the flight that starts below.
    engine::CancelTweens(_childTransform);
    SetSpriteSortingOrder(GetSpriteSortingOrder() + 1);
    float time = BoardConfig::instance().PowerupCreationMoveTime;
    auto* manager = GameResourceManager::instance();
    static const engine::Curve straight = engine::Curve::Line(0, 0, 1, 1);
    engine::Scale(_childTransform, 0, time).With(manager ? manager->PowerupCreationScaleCurve : straight);
    engine::Move(_childTransform, Object().Position() + to, time)
        .With(manager ? manager->PowerupCreationMoveCurve : straight)
        .Then(this, [this] { DespawnBlock(); });
}

void BlockView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_PIECE); }

void BlockView::DespawnBlock() {
    // Several timers can lead here, and only the first may send the view back.
    if (_despawned) return;
    DestroyEffects();
    if (_attachment) _attachment->DespawnBlock();
    _attachment = nullptr;
    if (_childTransform)
        for (int i = _childTransform->ChildCount(); i-- > PartCount();) engine::Destroy(_childTransform->Child(i));
    FallingBlock::DespawnBlock();
}

void BlockView::OnDespawned() {
    // The order matters: LeaveTile needs both model and cell, and UnregisterForEvents needs the
    // model, so both run before these are cleared.
    EndStrain();
    RemoveCount();
    LeaveTile();
    UnregisterForEvents();
    _model = nullptr;
    _myTileView = nullptr;
    _pendingBreaks = 0;
    FallingBlock::OnDespawned();
}
void BlockView::OnDisabled() {
    FallingBlock::OnDisabled();
    // OnDespawned or OnDestroyed may unregister as well; _listens turns the later call into
    // nothing.
    UnregisterForEvents();
}
void BlockView::OnDestroyed() {
    RemoveCount();
    UnregisterForEvents();
}

// ---------------------------------------------------------------------- It lands

// Flat, a little too tall, a little too flat, at rest: each measured by how hard it hit the ground, against a fall of
// five rows.
void BlockView::BlockLanded(float speed) {
    SoundManager::PlaySFX(SFXNames::PIECE_DROP);
    auto& config = BoardConfig::instance();
    float full = GetFallSpeed(BoardUtil::GetGravity() * GravityConst, 5);
    // Falls of more than five rows squash no harder than that. With full force and a SquishAmount
    // of 0.4, flat is 0.8, tall 1.07 and flatAgain about 0.98; with half the force, flat is 0.9.
    float force = std::clamp(speed / full, 0.f, 1.f);
    float flat = 1 - 0.5f * force * config.SquishAmount;
    float tall = 1 + 0.35f * (1 - flat);
    float flatAgain = 1 - 0.35f * (tall - 1);
    // Starts from the present height, so a landing in the middle of an earlier squash does not
    // jump. SquishTime is the length of one part, not of the whole.
    float part = config.SquishTime, from = _currentSquishAmount;
    if (part <= 0) return ApplySquish(1);
    // In parts of the whole, which are 1, 2, 2 and 2 long.
    auto height = [=](float time) {
        // Each stretch brings its time to 0 to 1 before easing: time 2 is (2 - 1) / 2, halfway
        // from flat to tall.
        if (time < 1) return std::lerp(from, flat, engine::Apply(Ease::OutCubic, time));
        if (time < 3) return std::lerp(flat, tall, engine::Apply(Ease::InOutCubic, (time - 1) / 2));
        if (time < 5) return std::lerp(tall, flatAgain, engine::Apply(Ease::OutCubic, (time - 3) / 2));
        return std::lerp(flatAgain, 1.f, engine::Apply(Ease::OutCubic, (time - 5) / 2));
    };
    // Runs over seven parts, so a SquishTime of 0.05 takes 0.35 seconds. The callback holds its
    // own copy of height, which it needs after this method has returned.
    _squash =
        engine::Schedule->Value(this, 0.f, 7.f, 7 * part, [this, height](float time) { ApplySquish(height(time)); });
}
