// The ram runs below three parts of the board, leaps up and strikes them with its head. The first pieces that it strikes
// bring coins.
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/rules/specials/rockets.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/util/board_cameras.h"
#include "core/util/random.h"
#include "effects/camera_shake.h"
#include "effects/particle_manager.h"
#include "effects/screen_filter.h"
#include "engine/ui/ui_rect.h"

namespace {
constexpr auto ANIM_INTRO = "GB_Roarburst_Intro_Left_01", ANIM_END = "GB_Roarburst_End_Left_01",
               ANIM_HIT_1 = "GB_Roarburst_Hit_Left_01", ANIM_L2R_HIT2WALK = "GB_Roarburst_L2R_Hit2Walk_Left_01",
               ANIM_L2R_WALK2HIT = "GB_Roarburst_L2R_Walk2Hit_Left_01", ANIM_L2R_WALK = "GB_Roarburst_L2R_Walk_Left_01",
               ANIM_R2L_HIT2WALK = "GB_Roarburst_R2L_Hit2Walk_Left_01",
               ANIM_R2L_WALK2HIT = "GB_Roarburst_R2L_Walk2Hit_Left_01", ANIM_R2L_WALK = "GB_Roarburst_R2L_Walk_Left_01";

// Where the ram is and what it does, step by step. All of it belongs to the ram, which comes home in any case.
class RamRun {
public:
    // Nothing waits in this class. Each call sets timers and moves that begin _time seconds from
    // now, then pushes _time on, so the calls must come in the order of the run. The ram and its
    // root must exist. The timers hold their own references, because the RamRun itself is gone as
    // soon as the ability has planned the run.
    explicit RamRun(const Ref<AnimalHiRes>& ram) : _ram(ram), _figure(ram->Root()), _time(untilItRuns) {
        _ram->PlayAnim(ANIM_INTRO);
    }

    // To a place at the foot of the board, up until its head is in that row, and down again.
    void Slam(Vector3 foot, int row, bool toLeft) {
        constexpr float headHeight = 1.85f;
        Face(toLeft);
        // The first walk follows the intro, so there is no blow to turn away from, and it takes
        // 0.4 seconds instead of 0.3.
        if (std::exchange(_isFirst, false)) {
            Play(ANIM_L2R_WALK, 0.05f);
            Move(foot, 0.4f);
        } else {
            Play(toLeft ? ANIM_R2L_HIT2WALK : ANIM_L2R_HIT2WALK);
            _time += turn;
            Play(toLeft ? ANIM_R2L_WALK : ANIM_L2R_WALK);
            Move(foot, walk);
        }
        Play(toLeft ? ANIM_R2L_WALK2HIT : ANIM_L2R_WALK2HIT);
        _time += turn;
        Play(ANIM_HIT_1);
        // The body stops short of the row by the height of the head: for row 5 it rises 3.15, and
        // for row 1 it stays at the foot. With three blows the head arrives after 2.387, 4.441 and
        // 6.495 seconds. The pieces break by the template's delays instead, so a change to these
        // times calls for a change there.
        Move(foot + Vector3(0, std::max(float(row) - headHeight, 0.f), 0), jump);
        _time += stunned;
        Move(foot, fall);
    }
    void GoHome(Vector3 home) {
        // Home is taken to lie on the left: the ram walks there mirrored and turns round only once
        // it has arrived.
        Face(true);
        Play(ANIM_R2L_HIT2WALK);
        _time += turn;
        Play(ANIM_R2L_WALK);
        Move(home, walk);
        Face(false);
        Play(ANIM_END);
    }

private:
    static constexpr float untilItRuns = 1.55f, walk = 0.3f, turn = 0.267f, jump = 0.17f, fall = 0.37f, stunned = 0.68f;
    void Play(const char* animation, float fade = 0.1f) {
        // The animation is kept as a bare pointer until the timer fires, so pass only string
        // constants.
        engine::After(_figure, _time, [ram = _ram, animation, fade] {
            if (ram) ram->PlayAnim(animation, fade);
        });
    }
    // Drawn figures walk to the right.
    void Face(bool toLeft) {
        engine::After(_figure, _time, [figure = _figure, toLeft] {
            // The sign is set from the absolute width, so facing the same way twice changes
            // nothing: 0.8 becomes -0.8 and stays so.
            Vector3 scale = figure->LocalScale();
            figure->SetLocalScale({std::abs(scale.x) * (toLeft ? -1.f : 1.f), scale.y, scale.z});
        });
    }
    void Move(Vector3 to, float seconds) {
        // The delay must be read before _time moves on, or the move would start when it should
        // end.
        engine::Move(_figure, to, seconds).Delay(_time);
        _time += seconds;
    }
    Ref<AnimalHiRes> _ram;
    Ref<SceneObject> _figure;
    float _time;
    bool _isFirst = true;
};

class RamRoarburstAbility : public BasicRoarburstAbility {
public:
    void Describe(Fields& fields) override {
        BasicRoarburstAbility::Describe(fields);
        ENGINE_FIELDS(Random1, Random2, Targeted, NumCoinsPerHit);
    }
    void OnDestroyed() override {
        BasicRoarburstAbility::OnDestroyed();
        // The blurs are played on the board's root and may still be waiting for their delay, so
        // they are cancelled by hand.
        for (auto& blur : _radialBlurs) blur.Cancel();
    }

    // The template gives their delays. Their cells are chosen anew each time; a blow for which the board has no room keeps
    // none and is left out.
    RoarburstBreak Random1, Random2, Targeted;
    int NumCoinsPerHit = 5;

private:
    // In the order in which the ram comes by.
    std::array<RoarburstBreak*, 3> Blows() { return {&Random1, &Random2, &Targeted}; }

    // Its middle comes first, since coins go to the first cells.
    static std::vector<Vector2Int> get3x3(Vector2Int c) {
        // Other methods take the front cell as the middle of the blow, so the order matters to
        // more than the coins.
        std::vector<Vector2Int> cells;
        for (Vector2Int way : {Vector2Int(0, 0), {-1, 0}, {1, 0}, {0, 1}, {0, -1}, {-1, 1}, {1, 1}, {-1, -1}, {1, -1}})
            cells.push_back(c + way);
        return cells;
    }

    void executeAbility() override {
        if (!_bm || !_bv) return;
        ChooseAreas();
        bool strikes = false;
        // All coins are given out before the first area is broken.
        for (auto* blow : Blows()) {
            AddCoinsToArea(*blow, false, NumCoinsPerHit);
            strikes |= !blow->Tiles.empty();
        }
        if (!strikes) return;
        for (auto* blow : Blows()) BreakArea(*blow);
        _bm->Rockets.FirePendingRockets();
        constexpr float untilAllHasBurst = 0.6f;
        // Targeted comes last in the run, so its delay sets the end. That delay comes from the
        // template and holds even when the blow has no cells: 5 gives 5.6 seconds.
        switchState(Targeted.Delay + untilAllHasBurst);
        Run();
    }

    void ChooseAreas() {
        // Blows never have their middle at the edge.
        std::vector<Vector2Int> candidates;
        // Cells count from the corner of the active area. In one nine cells wide the middles run
        // from 1 to 7; one less than three cells wide or high offers none.
        for (int x = 1; x < _bm->ActiveMaxX - _bm->ActiveMinX - 1; x++)
            for (int y = 1; y < _bm->ActiveMaxY - _bm->ActiveMinY - 1; y++) candidates.push_back({x, y});
        auto choose = [&](RoarburstBreak& blow, Vector2Int middle) {
            blow.Tiles = get3x3(middle);
            // Takes the middle and its four direct neighbours out of the choice, so no later
            // random blow lands there. Areas may still overlap: middles at (3, 3) and (4, 4) share
            // four cells.
            std::erase_if(candidates, [&](Vector2Int cell) {
                return std::abs(cell.x - middle.x) + std::abs(cell.y - middle.y) <= 1;
            });
        };
        // Cells from an earlier burst must go, since an empty list is what marks a blow as left
        // out.
        for (auto* blow : Blows()) blow->Tiles.clear();
        // Chosen first, so that the random blows keep away from it. The target's position counts
        // from the whole board and is brought to the active area: with its corner at (2, 0), (5,
        // 4) becomes (3, 4).
        if (auto* target = _bm->Rockets.GetRocketDestination(false))
            choose(Targeted, target->BoardPos - GetActiveXY(0, 0));
        for (auto* blow : {&Random1, &Random2})
            if (!candidates.empty()) choose(*blow, CGUtil::PickRandom(candidates));
    }

    void Run() {
        auto marker = engine::FindObject("CrocLocBite", Hidden::Include);
        auto foot = marker ? marker->Find<engine::UIRect>() : nullptr;
        auto figure = _animal ? _animal->Root() : nullptr;
        // Only the ram's run is lost here; the areas have already been set to break.
        if (!foot || !figure) return;
        // Read before any move begins, so that the ram returns to where it stood.
        Vector3 home = figure->Position();
        RamRun run(_animal);
        int column = 0;
        for (auto* blow : Blows()) {
            if (blow->Tiles.empty()) continue;
            auto middle = blow->Tiles.front();
            // The marker serves as a measure: it is moved to each cell and its position is read at
            // once, so one marker does for all blows.
            MoveRectTransformToTile(middle, foot);
            // The marker stands beside its cell, and the ram is to be below it.
            constexpr float halfACell = 0.5f;
            // The ram faces left only if this blow lies left of the last one. Columns 2, 6 and 3
            // make it go right, right and left.
            run.Slam(marker->Position() - Vector3(halfACell, 0, 0), middle.y, middle.x < column);
            column = middle.x;
        }
        run.GoHome(home);
    }

    void doEffects() override {
        // Uses the cells that ChooseAreas left behind, so it has something to show only after that
        // has run.
        for (auto* blow : Blows())
            if (!blow->Tiles.empty()) stomp(blow->Tiles.front(), blow->Delay);
    }

    void stomp(Vector2Int coord, float delay) {
        auto cell = GetXY(coord);
        auto tile = _bv ? _bv->GetTile(cell.x, cell.y, false) : nullptr;
        Vector3 place = tile ? tile->Object().Position() : Vector3();
        // This timer hangs on the board's root and holds only the place, so it does not need the
        // ability to be alive.
        engine::After(BoardUtil::BoardRoot(), delay, [place] {
            constexpr float speed = 1.5f, inFront = -30;
            if (!BoardCameras::Board()) return;
            ShockWave{.radius = Visuals().RamRoarburstShockWaveRadiusCurve,
                      .amplitude = Visuals().RamRoarburstShockWaveAmplitudeCurve,
                      .size = Visuals().RamRoarburstShockWaveSizeCurve,
                      .seconds = 1 / speed}
                .Play(BoardUtil::BoardRoot(), place);
            ParticleManager::Play(EffectId::RamRoarburstStompEffect, {place.x, place.y, inFront});
        });
        if (_bv)
            _bv->OnBoardImpact({float(cell.x), float(cell.y)},
                               {.amount = 0.3f, .duration = 0.75f, .range = 12, .cascade = 0.005f, .delay = delay});
        if (auto* camera = BoardScene::BoardCameraShake()) {
            // Gives a size within the range and then a random sign, so the shake is never near
            // zero: 0.05 to 0.15 becomes that or -0.15 to -0.05.
            auto any = [](float from, float to) {
                return engine::Chance->Range(from, to) * (engine::Chance->Share() < 0.5f ? -1.f : 1.f);
            };
            float up = any(0.05f, 0.15f), aside = any(0.05f, 0.15f), roll = any(0.5f, 1.5f);
            camera->ShakeTumble(up, aside, roll, 0.75f, BoardConfig::instance().LargeCameraShakeCurve, delay);
        }
        if (ScreenFilter::AreAllowed())
            _radialBlurs.push_back(
                ScreenFilter::Blur(BoardUtil::BoardRoot(), place, 0.04f, 0.35f, Visuals().RamRoarburstsBlurEaseCurve)
                    .Delay(delay));
    }

    std::vector<Tween> _radialBlurs;
};
const Register<RamRoarburstAbility> ability("RamRoarburstAbility");

// Nobody knows where the ram will strike, so one area after the other lights up and fades.
class RamRoarburstHint : public BasicRoarburstHint {
    void StartHint() override {
        // Sprites are stored column by column, and Flash relies on it: with a Size of 9, cell (2,
        // 3) is at 2 * 9 + 3 = 21.
        for (int x = 0; x < Size; x++)
            for (int y = 0; y < Size; y++) {
                _highlightTiles.push_back(CreateSprite(true, Vector2Int(x, y)));
                _darkTiles.push_back(CreateSprite(false, Vector2Int(x, y)));
            }
        FadeIn();
        // The first area must be chosen before the first Flash reads _middle.
        MoveOn();
        constexpr float untilItIsDark = 0.5f;
        // Each leg ends with the lit sprites at zero and the dark ones back at full, so the area
        // can jump elsewhere unseen.
        engine::Schedule
            ->Value(this, 0.f, 1.f, BoardConfig::instance().RoarburstHintHighlightFadeSpeed,
                    [this](float time) { Flash(time); })
            .Delay(untilItIsDark)
            .Repeat(-1)
            .OnLeg(this, [this] { MoveOn(); });
    }
    // Flash reaches one cell to each side without checking, so the middle must stay between 1 and
    // Size - 2.
    void MoveOn() { _middle = {engine::Chance->Range(1, Size - 1), engine::Chance->Range(1, Size - 1)}; }
    void Flash(float time) {
        float most = BoardConfig::instance().RoarburstHintHighlightMaxAlpha;
        for (int x = _middle.x - 1; x <= _middle.x + 1; x++)
            for (int y = _middle.y - 1; y <= _middle.y + 1; y++) {
                auto cell = std::size_t(x * Size + y);
                // The two layers cross over: at a time of 0.25 the dark sprite has a quarter of
                // its alpha and the lit one three quarters of its own.
                if (_darkTiles[cell]) _darkTiles[cell]->SetAlpha(DarkAlpha() * time);
                if (_highlightTiles[cell]) _highlightTiles[cell]->SetAlpha((1 - time) * most);
            }
    }
    Vector2Int _middle;
};
const Register<RamRoarburstHint> hint("RamRoarburstHint");
}
