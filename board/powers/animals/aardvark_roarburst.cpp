// The aardvark leaps around the board, bursts into it, and sweeps through a part of it with its tongue, back and forth.
#include "app/config/quality_config.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/rules/specials/rockets.h"
#include "board/view/board_camera_local.h"
#include "board/view/board_mask_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/util/objects.h"
#include "core/util/random.h"
#include "effects/camera_shake.h"
#include "effects/screen_filter.h"
#include "engine/render/renderer.h"
#include "engine/scene/spawn.h"
#include <cmath>

namespace {
// Works with two areas: the first bursts at once, the second is shared out among the sweeps of the
// tongue. executeAbility schedules the breaks and gathers the pieces that animate later sways, so
// it has to run first. Breaks and pictures are timed separately but from the same delays and the
// same swipes, and a change to one side's timing has to be made on the other too.
class AardvarkRoarburstAbility : public BasicRoarburstAbility {
public:
    void Describe(Fields& fields) override {
        BasicRoarburstAbility::Describe(fields);
        ENGINE_FIELDS(swipes, AardvarkAnimCenter, TonguePicture);
    }
    void Init(std::string_view animalName) override {
        // A copy of the configured areas, because executeAbility shuffles the tongue's cells.
        _breaks = Visuals().ArdvarkBreaks;
        BasicRoarburstAbility::Init(animalName);
    }
    void OnDestroyed() override {
        auto mask = BoardScene::Frame().Mask;
        // The position is known only if FrameBoard has moved the mask, so an ability that ended
        // before that restores nothing.
        if (_originalMaskPosition && _bv && mask) {
            _bv->FadeExternalBorder(false);
            _bv->CreateBoardMask(0.3f);
            mask->Object().SetPosition(*_originalMaskPosition);
        }
        BasicRoarburstAbility::OnDestroyed();
    }

    // When the tongue strikes, in seconds after it has come out.
    std::vector<float> swipes{0, 0.667f, 1.33f};

    // The middle of the attack.
    Vector2Int AardvarkAnimCenter{4, 7};

    // As long as the board, hanging from its pivot.
    std::shared_ptr<engine::Picture> TonguePicture;

private:
    // ------------------------------------------------------------------ What breaks
    // First the burst, then what the tongue reaches.
    bool HasAreas() const { return _breaks.size() >= 2; }
    // This and Tongue index without a check: ask HasAreas first.
    RoarburstBreak& Burst() { return _breaks[0]; }
    RoarburstBreak& Tongue() { return _breaks[1]; }

    void executeAbility() override {
        FrameBoard();
        if (!_bm || !_bv || !HasAreas()) return;
        constexpr float cascade = 0.1f, untilAllHasBurst = 1;
        // Each sweep takes pieces here and there.
        CGUtil::ShuffleList(Tongue().Tiles);
        BreakAreaWithSource(Burst(), {4, 8}, cascade);
        // Gathered before the sweeps are scheduled. Cells without a piece are left out, so this
        // list can be shorter than the list of cells.
        for (auto offset : Tongue().Tiles) {
            auto cell = GetXY(offset);
            if (auto piece = getBlock(cell.x, cell.y)) _blocks.push_back(piece);
        }
        // Whole-number bounds give each cell to exactly one sweep: 20 cells in 3 sweeps make 0 to
        // 5, 6 to 12 and 13 to 19. With fewer cells than sweeps some ranges are empty, and their
        // loop doesn't run.
        int cells = int(Tongue().Tiles.size()), sweeps = int(swipes.size());
        for (int i = 0; i < sweeps; i++)
            breakTongueSweep(cells * i / sweeps, cells * (i + 1) / sweeps - 1, Tongue().Delay + swipes[std::size_t(i)],
                             i % 2 == 0);
        _bm->Rockets.FirePendingRockets();
        // Leaves one second after the last strike: a tongue delay of 2 and a last swipe at 1.33
        // make 4.33 seconds. Without swipes it is one second in all.
        switchState(untilAllHasBurst + (swipes.empty() ? 0 : Tongue().Delay + swipes.back()));
    }

    void FrameBoard() {
        constexpr float behind = 50;
        auto frame = BoardScene::Frame();
        if (!frame.Mask || !_bv) return;
        auto size = _bv->GetActiveTileDimensions();
        _bv->CreateExternalBorders(size.x, size.y);
        _bv->FadeExternalBorder(true);
        _bv->CreateExternalBordersMask();
        auto& mask = frame.Mask->Object();
        // Has to be read before the mask is moved, since OnDestroyed puts it back to exactly this
        // place.
        _originalMaskPosition = mask.Position();
        mask.SetPosition(mask.Position() + Vector3(0, 0, behind));
    }

    // Some of the tongue's cells, column by column.
    void breakTongueSweep(int start, int end, float delay, bool xPositive) {
        constexpr float cascade = 0.025f;
        for (int i = start; i <= end; i++) {
            auto cell = GetXY(Tongue().Tiles[std::size_t(i)]);
            // Counts from the side where the sweep begins. Going left, column 8 breaks first and
            // column 2 follows 6 * 0.025 = 0.15 seconds later.
            int column = xPositive ? cell.x : 8 - cell.x;
            _bm->BreakBlock(cell.x, cell.y, delay + cascade * float(column), {.fromMatch = true});
        }
    }

    // ------------------------------------------------------------------ What is seen of it
    bool KnowsTimes() const { return _breaks.size() == 2; }
    // With any other number of areas the pictures fall back to 0 and 1 second, so that they can
    // still be shown without reading a missing area.
    float BurstTime() { return KnowsTimes() ? Burst().Delay : 0; }
    float TongueTime() { return KnowsTimes() ? Tongue().Delay : 1; }

    void doEffects() override {
        // Leaves out the shock wave alone. The breaks and the camera shakes don't depend on it.
        if (QualityConfig::Current().DisablePostScreenEffects) return;
        auto cell = GetXY(AardvarkAnimCenter);
        auto tile = _bv ? _bv->GetTile(cell.x, cell.y, false) : nullptr;
        // The place is worked out now and handed on by value, so the delayed wave doesn't need the
        // tile to be there still. Without a tile it starts at the origin.
        Vector3 place = tile ? tile->Object().Position() : Vector3();
        engine::After(BoardUtil::BoardRoot(), BurstTime(), [place] {
            constexpr float radius = 0.5f, amplitude = 0.025f, width = 0.1f;
            // The same value at both ends of the curve: strength and width stay constant while the
            // radius grows from 0 to 0.5.
            auto steady = [](float value) { return engine::Curve::Line(0, value, 1, value); };
            ShockWave{
                .radius = engine::Curve::Line(0, 0, 1, radius), .amplitude = steady(amplitude), .size = steady(width)}
                .Play(BoardUtil::BoardRoot(), place);
        });
    }

    void animate() override {
        auto& config = BoardConfig::instance();
        if (auto* pivot = BoardScene::BoardCameraLocal(); pivot && pivot->CrocRoarburstBoardPivot)
            pivot->AnimateAardvarkRoarburstBoard();
        // A random value to either side, so any(2) lies between -2 and 2 and no two shakes look
        // quite alike.
        auto any = [](float most) { return engine::Chance->Range(-most, most); };
        auto* camera = BoardScene::BoardCameraShake();
        if (camera) {
            constexpr float landing = 4, home = 8.3f;
            // Both times include the StartDelay, which is taken off here, as it is from the first
            // jump in Leap.
            camera->ShakeTumble(any(0.02f), -0.1f, any(2), 0.6f, config.MediumCameraShakeCurve, landing - StartDelay);
            camera->ShakeTumble(any(0.02f), -0.05f, 0, 0.5f, config.MediumCameraShakeCurve, home - StartDelay);
        }
        if (_bv)
            _bv->OnBoardImpact({float(AardvarkAnimCenter.x), float(AardvarkAnimCenter.y)},
                               {.amount = 0.2f, .duration = 0.75f, .range = 6, .cascade = 0.01f, .delay = BurstTime()});
        for (std::size_t i = 0; i < swipes.size(); i++) {
            float time = TongueTime() + swipes[i];
            if (camera) camera->ShakeTumble(any(0.05f), any(0.05f), any(2), 0.65f, config.MediumCameraShakeCurve, time);
            // Every sweep sways all gathered pieces, not just those it breaks. Some may be gone,
            // hence the check.
            for (auto& piece : _blocks)
                if (piece) Sway(*piece, time, i % 2 == 0);
            Lick(time, i % 2 == 0);
        }
        Leap();
    }

    // The tongue shoots out, sweeps over the board in an arc, and is gone again. It is part of the animal.
    void Lick(float time, bool toTheRight) {
        constexpr float out = 0.08f, sweep = 0.3f, in = 0.1f, all = out + sweep + in, widest = 42;
        auto mouth = _animal ? CGUtil::FindChildRecursive(&_animal->Object(), "lower_jaw") : nullptr;
        if (!mouth || !TonguePicture) return;
        // Starts early by the time the tongue needs to come out, so that it has its full length at
        // the moment of the strike. Bound to the mouth, as is everything below it.
        engine::After(mouth, time - out, [mouth, toTheRight, picture = TonguePicture] {
            auto tongue = mouth->AddChild("Tongue");
            CGUtil::SetLayerAll(tongue, mouth->Layer());
            auto sprite = tongue->Add<engine::Sprite>();
            sprite->SetImage(picture);
            sprite->SetSortingOrder(1);
            auto move = [tongue, side = toTheRight ? 1.f : -1.f](float seconds) {
                // The smallest of the three wins: the length is half at 0.04 seconds, full from
                // 0.08 to 0.38, and half again at 0.43 of the 0.48 in all.
                float length = std::min({seconds / out, 1.f, (all - seconds) / in});
                // Stays 0 while the tongue comes out and 1 while it goes in, so it turns just in
                // between. Half-way, at 0.23 seconds, it hangs straight; the ends are 42 degrees
                // to either side.
                float share = std::clamp((seconds - out) / sweep, 0.f, 1.f);
                // Kept a little above zero at both ends, where the length itself is 0.
                tongue->SetLocalScale({1, std::max(length, 0.01f), 1});
                tongue->SetLocalAngles({0, 0, side * widest * (2 * share - 1)});
            };
            engine::Schedule->Value(tongue, 0.f, all, all, move).Then(tongue, [tongue] { engine::Destroy(tongue); });
        });
    }

    // It is squashed and rocks aside, out of the way of the tongue.
    void Sway(BlockView& piece, float time, bool toTheLeft) {
        auto& config = BoardConfig::instance();
        float delay = time + 0.025f * float(toTheLeft ? 8 - piece.X() : piece.X());
        float turn = engine::Chance->Range(15.f, 20.f);
        // Squashed a little within 0.15 seconds. The second call starts 0.25 seconds after the
        // first and brings it back to its full size.
        piece.ScaleSquashAndStretch(0.95f, 0.15f, delay, false, Ease::OutQuad);
        piece.ScaleSquashAndStretch(1, 0.35f, delay + 0.25f, false, Ease::Linear, config.EaseInQuadOutElastic);
        piece.Shake(1, toTheLeft ? -turn : turn, config.BlockRainbowImpactRotateAnimationCurve, delay, false, 1.1f);
        Vector2Int way = Vector2Int(piece.X(), piece.Y()) - GetXY(AardvarkAnimCenter);
        // The offset from the middle turned by a quarter: a piece two cells to the right, (2, 0),
        // is pushed along (0, 2), or along (0, -2) for the other direction.
        Vector3 aside(float(-way.y), float(way.x), 0);
        piece.OnImpact(Normalized(toTheLeft ? aside * -1 : aside), 0.2f, 20, 0.65f, delay);
    }

    // ------------------------------------------------------------------ Its way around the board
    // Like the animal, it is part of the interface, whose camera draws it over the board. All of it belongs to the animal,
    // which comes home in any case.
    void Leap() {
        auto figure = _animal ? _animal->Root() : nullptr;
        if (!figure || !_bm || !_bv) return;
        // Read before the first jump, as the last hop has to end here.
        Vector3 home = figure->Position();
        // Its middle comes to these places, or it would be above the screen.
        auto at = [board = _bv->Object().Position(), home](float x, float y) {
            constexpr float halfItsHeight = 1.1f;
            return Vector3(board.x + x, board.y + y - halfItsHeight, home.z);
        };
        // The corners of the part that is played, so the jumps fit boards of any size.
        float left = float(_bm->ActiveMinX), right = float(_bm->ActiveMaxX), middle = (left + right) * 0.5f;
        float low = float(_bm->ActiveMinY), high = float(_bm->ActiveMaxY) - 0.5f;
        // The whole figure is seen, in front of what bursts.
        float top = high - 0.9f, step = (top - (low + high + 0.5f) * 0.5f - 2.5f) * 0.5f;

        struct Jump {
            Vector3 to;
            float wait, seconds;
        };
        // Two steps below top - 0.5 is 2 above the middle height, whatever the board: with
        // ActiveMinY 0 and ActiveMaxY 12, top is 10.6, step is 1.05, and this comes to 8 where the
        // middle is 6.
        Vector3 last = at(middle - 0.5f, top - 0.5f - 2 * step);
        float time = 0;
        for (auto& jump :
             {Jump{at(right, low + 2), 1.667f - StartDelay, 0.33f}, Jump{at(left - 1, high - 2), 0.5f, 0.33f},
              Jump{at(middle - 0.5f, top), 0.5f, 0.2f}, Jump{at(middle - 0.5f, top - 0.5f), 1.3f, 0.233f},
              Jump{at(middle - 0.5f, top - 0.5f - step), 0.53f, 0.167f}, Jump{last, 0.513f, 0.167f}}) {
            // A wait counts from the end of the jump before it, so time adds up both. Lengthening
            // one jump moves all later ones, and the hop home with them.
            engine::Move(figure, jump.to, jump.seconds).Delay(time + jump.wait);
            time += jump.wait + jump.seconds;
        }
        constexpr float untilItHops = 1.33f, hop = 0.516f;
        auto fly = [figure, home, last](float share) {
            // A straight line plus an arc that is 1 high half-way and 0 at both ends, so it starts
            // at the last place and lands at home without a jerk.
            figure->SetPosition(Lerp(last, home, share) + Vector3(0, std::sin(engine::Pi * share), 0));
        };
        engine::Schedule->Value(figure, 0.f, 1.f, hop, fly).Delay(time + untilItHops);
    }

    std::vector<RoarburstBreak> _breaks;
    std::vector<engine::SpawnRef<BlockView>> _blocks;

    // Of the board's mask, once it has been moved.
    std::optional<Vector3> _originalMaskPosition;
};
const Register<AardvarkRoarburstAbility> ability("AardvarkRoarburstAbility");

// Shows the areas that the ability breaks, taken from the same configuration. Without one, no hint
// appears.
class AardvarkRoarburstHint : public BasicRoarburstHint {
    void StartHint() override {
        if (auto config = RoarburstVisualConfig::instance()) ShowAreas(config->ArdvarkBreaks);
    }
};
const Register<AardvarkRoarburstHint> hint("AardvarkRoarburstHint");
}
