// The crocodile leaps around the board and bites: first an area, then pieces here and there, which rattle before they
// break.
#include "board/model/board_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/rules/specials/rockets.h"
#include "board/view/block_view.h"
#include "board/view/board_camera_local.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "core/util/random.h"
#include "effects/camera_shake.h"
#include "effects/particle_manager.h"

namespace {
// Times every break, tremor and rattle of the power from one moment instead of waiting for one
// step to end before the next. Once called, executeAbility frames the board, orders the breaks of
// Break1 and then, through BreakSome, those of shuffled tiles outside it, each with its own delay.
// The end time that BreakSome works out goes to switchState. The camera and the dust read the same
// timing fields, so a changed field moves the matching parts together.
class CrocodileRoarburstAbility : public BasicRoarburstAbility {
public:
    void Describe(Fields& fields) override {
        BasicRoarburstAbility::Describe(fields);
        ENGINE_FIELDS(Break1, RandomCount, Jump, WallLand01, Land01, ShakeStart01, ShakeStart02, ShakeStart03,
                      ShakeStart04, Land02);
    }
    // The frame stays up while the power lives and is taken down only here. Without a frame of its
    // own the power leaves the borders and the mask alone.
    void OnDestroyed() override {
        if (_bv && _isFramed) {
            _bv->FadeExternalBorder(false);
            _bv->CreateBoardMask(0.3f);
        }
        BasicRoarburstAbility::OnDestroyed();
    }

    // What it surely breaks, and how many pieces beside that.
    RoarburstBreak Break1;
    // An upper limit. Only tiles with a swappable block count towards it, and a board with fewer
    // of them simply yields fewer.
    int RandomCount = 10;

    // In seconds: its leap and where it comes down, and when the random pieces rattle.
    float Jump = 0.3f, WallLand01 = 0.733f, Land01 = 1.47f, Land02 = 5.1f;
    float ShakeStart01 = 1.8f, ShakeStart02 = 2.4f, ShakeStart03 = 3, ShakeStart04 = 3.67f;

private:
    void executeAbility() override {
        if (!_bv) return;
        auto size = _bv->GetActiveTileDimensions();
        _bv->CreateExternalBorders(size.x, size.y);
        _bv->FadeExternalBorder(true);
        _bv->CreateExternalBordersMask();
        // Noted before the board model is checked, so that OnDestroyed clears the frame even when
        // nothing gets broken.
        _isFramed = true;
        if (!_bm) return;
        auto candidates = TilesBesideBreak1();
        BreakArea(Break1);
        // The chance lies here alone: BreakSome takes the tiles from the front of the list.
        CGUtil::ShuffleList(candidates);
        float end = BreakSome(candidates);
        _bm->Rockets.FirePendingRockets();
        switchState(end);
    }

    BoardModel::Tiles TilesBesideBreak1() const {
        BoardModel::Tiles tiles;
        _bm->ForAllActiveTiles([&](TileModel& tile) {
            // Break1 lists its tiles as offsets from the first active cell. If that cell is at (2,
            // 1), the tile at (5, 1) has the offset (3, 0).
            Vector2Int offset = tile.BoardPos - GetActiveXY(0, 0);
            bool isBitten = std::ranges::find(Break1.Tiles, offset) != Break1.Tiles.end();
            if (tile.Active && !isBitten) tiles.push_back(&tile);
        });
        return tiles;
    }

    // One after the other. Answers when the last one has burst.
    float BreakSome(const BoardModel::Tiles& tiles) {
        constexpr float untilItBreaks = 0.2f, apart = 0.05f, bursting = 0.2f;
        float lastRattle = ShakeStart04;
        int broken = 0;
        for (auto* tile : tiles) {
            if (auto piece = getBlock(tile->X(), tile->Y())) {
                piece->ShakeCrocodileBlock(15, 0.75f, false, ShakeStart01);
                piece->ShakeCrocodileBlock(-20, 0.75f, true, ShakeStart02);
                piece->ShakeCrocodileBlock(25, 0.75f, true, ShakeStart03);
                // The first three rattles start together for all pieces. Only this last one is
                // staggered, and the break follows it by 0.2 seconds.
                piece->ShakeCrocodileBlock(-30, 1, true, lastRattle);
            }
            // A tile without a swappable block may rattle and uses up a step of time, but it
            // neither breaks nor counts.
            if (tile->HasSwappableBlock()) {
                _bm->BreakBlock(tile->X(), tile->Y(), lastRattle + untilItBreaks, {.fromMatch = true});
                broken++;
            }
            // Leaves before the next step is added, so the answer fits the last piece. With the
            // default values and ten swappable tiles in front, the tenth rattles at 3.67 + 9 *
            // 0.05 = 4.12, breaks at 4.32 and has burst at 4.52.
            if (broken >= RandomCount) break;
            lastRattle += apart;
        }
        return lastRattle + untilItBreaks + bursting;
    }

    void animate() override {
        auto& config = BoardConfig::instance();
        if (auto* camera = BoardScene::BoardCameraShake()) {
            camera->ShakeTumble(-0.05f, -0.1f, 0, 0.35f, config.SmallCameraShakeCurve, Jump);
            camera->ShakeTumble(0.15f, 0.1f, 1, 0.5f, config.MediumCameraShakeCurve, WallLand01);
            camera->ShakeTumble(0.05f, -0.1f, -1, 0.5f, config.MediumCameraShakeCurve, Land01);
            camera->ShakeTumble(-0.04f, -0.04f, 1, 0.45f, config.MediumCameraShakeCurve, Land02);
        }
        if (auto* pivot = BoardScene::BoardCameraLocal()) pivot->AnimateCrocRoarburstBoard();
        // The ripple has the delay of Break1, so it sets off with the bite and not with a landing.
        if (_bv)
            _bv->OnBoardImpact(
                {8, 0}, {.amount = 0.2f, .duration = 0.5f, .range = 8, .cascade = 0.005f, .delay = Break1.Delay});
    }

    void doEffects() override {
        After(Jump, [this] {
            auto spine = _animal ? _animal->Spine() : nullptr;
            if (!spine) return;
            Vector3 place = spine->Position();
            // Across the board the dust follows the spine, which the leap has moved, but its
            // height is that of the animal's object.
            place.y = _animal->Object().Position().y;
            ParticleManager::Play(EffectId::CrocRoarburstChargeEffect, place);
        });
    }

    // Whether the board has its frame for this power.
    bool _isFramed = false;
};
const Register<CrocodileRoarburstAbility> ability("CrocodileRoarburstAbility");
}
