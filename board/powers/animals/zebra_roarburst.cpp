// A herd of zebras crosses the board from corner to corner. All pieces on its way take on the same colour.
#include "animals/animal_base.h"
#include "animals/mesh_material_controller.h"
#include "board/level/board_util.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/rules/areas/random_tiles.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/level_menu.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/util/random.h"
#include "effects/camera_shake.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include "services/assets/asset_loader.h"

namespace {
// The pieces and the herd run on separate timers that never meet. What keeps them together is that
// both are worked out from StepTime, LeadTime and WalkTime, and that both use _colorPick. A change
// to the path or speed must therefore go through these shared values.
class ZebraRoarburstAbility : public BasicRoarburstAbility {
public:
    void Describe(Fields& fields) override {
        BasicRoarburstAbility::Describe(fields);
        ENGINE_FIELDS(ZebraTraverseSpeed, StartingPoints);
    }
    void Reregister() override {
        BasicRoarburstAbility::Reregister();
        // Takes up the board's state event again, without which the ability would not learn that
        // it may go.
        FollowBoard();
    }
    void OnDestroyed() override {
        BasicRoarburstAbility::OnDestroyed();
        if (_bm) _bm->BoardStateChangeEvent.UnRegister(this, &ZebraRoarburstAbility::BoardStateEventHandler);
        // Ends the herd's moves and the camera's shake too, if the ability goes before they are
        // over.
        SendHerdAway();
    }

    // In cells a second.
    float ZebraTraverseSpeed = 4;

    // Where each zebra comes onto the board, on its way to the lower right.
    std::vector<Vector2Int> StartingPoints{{-1, 7}, {0, 8}, {1, 9}};

private:
    // How far before the board they start, and how far they walk in each direction.
    static constexpr int ZEBRA_ANIM_START_OFFSET = 4, MAX_BOARD_SIZE = 9,
                         Way = MAX_BOARD_SIZE + 2 * ZEBRA_ANIM_START_OFFSET;

    // With the default speed of 4 a step takes 0.25 seconds, the lead 1 and the whole way of 17
    // cells 4.25. A speed of zero or less would break the divisions, so fixed times stand in: 0.1,
    // 0.5 and 2.
    bool Walks() const { return ZebraTraverseSpeed > 0; }
    float StepTime() const { return Walks() ? 1 / ZebraTraverseSpeed : 0.1f; }
    float LeadTime() const { return Walks() ? float(ZEBRA_ANIM_START_OFFSET) / ZebraTraverseSpeed : 0.5f; }
    float WalkTime() const { return Walks() ? float(Way) / ZebraTraverseSpeed : 2; }

    // The one in the middle leads, and the others follow it on both sides.
    int PlacesBehind(std::size_t zebra) const { return std::abs(int(StartingPoints.size() / 2) - int(zebra)); }

    // ------------------------------------------------------------------ Their way
    struct Passed {
        BlockPtr piece;
        float time;
    };
    void executeAbility() override {
        if (!_bm || !_bv) return;
        // Chosen once for the pieces, the tint of the zebras and their trails.
        _colorPick = _bm->RandomTiles.GetRandomColorOnBoard();
        std::vector<Passed> passed;
        for (std::size_t i = 0; i < StartingPoints.size(); i++) FollowLane(i, passed);
        // Each piece keeps its own time; only the order in which the timers are set changes.
        CGUtil::ShuffleList(passed);
        // The colour of a pet is its kind, which a goal may ask for.
        for (auto& [piece, time] : passed)
            if (piece->Type() != BlockTypes::DROP) Recolor(piece, time);
        // The last pieces change colour some time after a zebra has passed, so that delay is added
        // to the walk.
        switchState(WalkTime() + (Walks() ? Visuals().ZebraRoarburstBlockChangeDelay : 0));
    }

    void FollowLane(std::size_t zebra, std::vector<Passed>& passed) {
        constexpr float flashesApart = 0.1f;
        // Each place behind costs half a step. With three zebras at speed 4 the middle one reaches
        // its first cell after 1 second and the other two after 1.125.
        float time = LeadTime() + StepTime() * float(PlacesBehind(zebra)) * 0.5f, flash = 0;
        // Goes one column right and one row down until it leaves the active area. A cell without a
        // tile still counts as a step, or the times would run ahead of the zebra.
        for (auto cell = GetXY(StartingPoints[zebra]); cell.y >= _bm->ActiveMinY && cell.x < _bm->ActiveMaxX;
             cell += {1, -1}) {
            auto* tile = _bm->GetTile(cell);
            // The piece itself is remembered, not its cell, so it gets its colour even if it has
            // moved by then.
            if (tile && tile->KeepPiece() && (tile->HasSwappableBlock() || tile->HasCage()))
                passed.push_back({tile->KeepPiece(), time});
            // The flashes run ahead of the herd to show the way: the fifth cell lights up after
            // 0.4 seconds, while the leader gets there after 2.
            if (auto view = _bv->GetTile(cell.x, cell.y, false))
                After(flash, [place = view->Object().Position()] {
                    ParticleManager::Play(EffectId::ZebraRoarburstTrailHighlightEffect, place);
                });
            time += StepTime();
            flash += flashesApart;
        }
    }

    // These go on when the power is gone.
    void Recolor(const BlockPtr& piece, float time) {
        auto root = BoardUtil::BoardRoot();
        // Holds the view and the colour by value instead of the ability. The tile is looked up
        // when the effect is due, since the piece may have moved.
        engine::After(root, time, [piece, view = _bv, color = _colorPick] {
            if (auto tile = view ? view->GetTile(piece->X(), piece->Y(), false) : nullptr)
                ParticleManager::Play(getZebraColorChangEffect(color), tile->Object().Position());
        });
        // The effect plays first and the piece changes under it a little later.
        engine::After(root, time + Visuals().ZebraRoarburstBlockChangeDelay,
                      [piece, color = _colorPick] { piece->ChangeColor(color); });
    }
    static const EffectData& getZebraColorChangEffect(BlockColors color) {
        return EffectOf(EffectListId::ZebraRoarburstColorChangeEffects, EffectId::ZebraRoarburstColorChangeEffect,
                        color);
    }
    static const EffectData& getZebraTrailEffect(BlockColors color) {
        return EffectOf(EffectListId::ZebraRoarburstTrailEffects, EffectId::ZebraRoarburstTrailEffect, color);
    }

    // ------------------------------------------------------------------ The herd
    void animate() override {
        if (!_bm || !_bv) return;
        if (auto* camera = BoardScene::BoardCameraShake()) {
            camera->ShakeContinuously(0.015f, 0.5f, 0.1f, 0.5f, 30, 0);
            // Remembers that the shake was started here, so that StopShake leaves alone any it did
            // not start.
            _isShaking = true;
        }
        _bv->OnZebraRoarburstImpact(ZebraTraverseSpeed, 1,
                                    {.amount = 0.15f, .duration = 0.45f, .range = 5, .delay = LeadTime()});
        _bv->ForAllTiles(
            [this](TileView& tile) {
                if (auto piece = tile.GetSwappableBlock()) piece->Rumble(7, WalkTime(), 18, 0);
            },
            false);
        // It rests also when no zebra comes.
        After(WalkTime(), [this] { StopShake(); });
        for (std::size_t i = 0; i < StartingPoints.size(); i++) {
            float behind = float(PlacesBehind(i)) * 0.5f;
            // Half a cell back along the same diagonal for each place behind, which matches the
            // half step in FollowLane.
            Vector3 start = getZebraStartingPos(StartingPoints[i]) + Vector3(-behind, behind, 0);
            auto* screen = LevelMenu::instance();
            if (!screen) continue;
            AssetLoader::SpawnCurrentAnimal<BoardAnimalLoader>(&screen->Object(), true,
                                                               [zebra = Ref<ZebraRoarburstAbility>(this),
                                                                hud = Ref<SceneObject>(&screen->Object()),
                                                                start](Ref<SceneObject> copy) {
                                                                   if (!copy) return;
                                                                   if (zebra) return zebra->Walk(copy, start);
                                                                   // It has come too late.
                                                                   AssetLoader::Despawn(hud, copy);
                                                               });
        }
    }

    Vector3 getZebraStartingPos(Vector2Int point) const {
        constexpr float inFront = -30;
        Vector2Int cell = GetXY(point);
        // Four cells left of and above the starting point, a stretch that takes just LeadTime. If
        // the active area begins at (0, 0), the zebra for (0, 8) starts at (-4, 12) and is at (0,
        // 8) after 1 second at speed 4.
        return _bv->Object().Position() +
               Vector3(float(cell.x - ZEBRA_ANIM_START_OFFSET), float(cell.y + ZEBRA_ANIM_START_OFFSET), inFront);
    }

    void Walk(const Ref<SceneObject>& zebra, Vector3 start) {
        constexpr float haste = 1.25f, size = 0.75f;
        zebra->SetPosition(start);
        zebra->SetLocalScale(size);
        CGUtil::SetLayerAll(zebra, GameConst::UL_BOARD);
        // Over all pieces.
        zebra->Add<engine::SortingGroup>()->SortingLayer = "Booster";
        if (auto figure = zebra->Find<AnimalBase>()) {
            if (auto animator = figure->Anim()) {
                animator->Speed = haste;
                // A random point in the walk keeps the zebras from stepping in time with each
                // other.
                animator->Play("W_Walk_01", 0, engine::Chance->Share());
            }
            auto materials = Visuals().ZebraRoarburstTintBody ? figure->MatController() : nullptr;
            if (auto tint = materials ? materials->getTintMaterial(_colorPick) : nullptr)
                materials->AssignExternalMat(tint, false);
        }
        // Listed before it sets out, so that SendHerdAway finds it whenever the end comes.
        _zebras.push_back(zebra);
        engine::SpawnRef<EffectController> trail =
            ParticleManager::Play(getZebraTrailEffect(_colorPick), zebra->Position(), zebra->Rotation(), -1, zebra);
        if (trail) trail->Object().SetLocalPosition({0, 0, -0.5f});
        engine::Move(zebra, start + Vector3(float(Way), float(-Way), 0), WalkTime()).Then(this, [this, trail] {
            auto effects = ParticleManager::instance();
            // The trail hangs on the zebra, so it is moved over to the particle manager before the
            // zebra is despawned and can fade out there.
            if (trail && effects) {
                trail->StopEffect();
                trail->Object().SetParent(&effects->Object());
            }
            SendHerdAway();
        });
    }

    // All leave with the first one that has crossed the board.
    void SendHerdAway() {
        auto* screen = LevelMenu::instance();
        // The list is emptied first, so a second call, such as the one from OnDestroyed, finds no
        // zebra to despawn again.
        for (auto& zebra : std::exchange(_zebras, {})) {
            if (!zebra) continue;
            // A move still under way must not go on with a figure that has been given back.
            engine::CancelTweens(zebra);
            if (screen) AssetLoader::Despawn(&screen->Object(), zebra);
        }
        StopShake();
    }
    void StopShake() {
        constexpr float seconds = 0.2f;
        // The flag is cleared as it is read, so the camera is told to stop only once, though both
        // the timer and SendHerdAway come here.
        auto* camera = std::exchange(_isShaking, false) ? BoardScene::BoardCameraShake() : nullptr;
        if (camera) camera->StopShake(seconds, 0);
    }

    // ------------------------------------------------------------------ It goes when the board is at rest
    void switchState(float delay) override {
        // Listens before the base sets the end in motion, so that the board's coming to rest is
        // not missed.
        FollowBoard();
        BasicRoarburstAbility::switchState(delay);
    }
    // Left empty on purpose: the release of the board does not end this power, the handler below
    // does.
    void OnBoardReleased() override {}
    void FollowBoard() {
        if (_bm) _bm->BoardStateChangeEvent.RegisterOnce(this, &ZebraRoarburstAbility::BoardStateEventHandler);
    }
    void BoardStateEventHandler(BoardModel::BoardState state) {
        if (state == BoardModel::BoardState::AWAITING_MOVE) engine::Destroy(&Object());
    }

    std::vector<Ref<SceneObject>> _zebras;
    BlockColors _colorPick = BlockColors::NONE;
    bool _isShaking = false;
};
const Register<ZebraRoarburstAbility> ability("ZebraRoarburstAbility");

// The herd's way from corner to corner.
class ZebraRoarburstHint : public BasicRoarburstHint {
    void StartHint() override {
        // A step right and down leaves x + y unchanged, so each lane has one sum: (-1, 7), (0, 8)
        // and (1, 9) give 6, 8 and 10. The hint lights the whole band from 6 to 10. Other
        // StartingPoints need other bounds here.
        constexpr int first = 6, last = 10;
        ShowReach([](Vector2Int cell) { return cell.x + cell.y >= first && cell.x + cell.y <= last; });
    }
};
const Register<ZebraRoarburstHint> hint("ZebraRoarburstHint");
}
