// The elephant hoses the board: its pieces whirl into a new order, and those of one colour take on another.
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/rules/areas/spawners.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/shows/hints_and_shuffles.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/constants/shader_values.h"
#include "core/util/random.h"
#include "effects/camera_shake.h"
#include "effects/particle_manager.h"
#include "effects/screen_filter.h"
#include "services/sound_manager.h"

namespace {
// Deals the shufflable pieces anew among their own cells, and only then recolours them. At the
// start executeAbility gathers cells and pieces, chooses the two colours, locks the board and
// marks the pieces that will change. After a delay Shuffle settles the new order in the model and
// lets the view show it, and Recolor follows when that show ends. The water runs beside this on
// its own timers, which take their times from the same visual settings. The object destroys itself
// once the board awaits a move and the drying time after the release has passed, whichever comes
// last.
class ElephantRoarburstAbility : public BasicRoarburstAbility {
    using Colors = std::vector<BlockColors>;
    using Effect = engine::SpawnRef<EffectController>;

public:
    void Reregister() override {
        BasicRoarburstAbility::Reregister();
        FollowBoard();
    }
    // The power may go before its effects have ended. They are separate objects, so each one that
    // is left is destroyed by hand, and the board must no longer call a handler of this object.
    void OnDestroyed() override {
        BasicRoarburstAbility::OnDestroyed();
        if (_bm) _bm->BoardStateChangeEvent.UnRegister(this, &ElephantRoarburstAbility::BoardStateEventHandler);
        for (auto& effect : _colorChangeEffect)
            if (effect) engine::Destroy(&effect->Object());
        if (_waterSprayFX) engine::Destroy(&_waterSprayFX->Object());
    }

private:
    // Asked of the piece, while CanShuffleTile is asked of its cell. Both must agree, or the piece
    // stays where it is. An empty cell gives null and is left out too.
    static bool canShuffleBlock(const BlockModel* block) {
        return block && !block->IsAlternator() && !block->IsContained();
    }

    void executeAbility() override {
        SoundManager::PlaySFX(SFXNames::ROARBURST_EMMA);
        if (!_bm || !_bv) return;
        Colors onBoard;
        // The upper bounds are exclusive. Cells and pieces are added in pairs, so both lists stay
        // equally long.
        for (int y = _bm->ActiveMinY; y < _bm->ActiveMaxY; y++)
            for (int x = _bm->ActiveMinX; x < _bm->ActiveMaxX; x++) {
                auto* tile = _bm->GetActiveTile(x, y);
                auto* piece = _bm->GetSwappableBlock(x, y);
                if (tile && TileModel::CanShuffleTile(*tile) && canShuffleBlock(piece)) {
                    _tiles.push_back(tile);
                    _pieces.push_back(piece->Keep());
                }
                // Colours are noted even from swappable pieces that may not be shuffled. Such
                // pieces keep their colour, as only those in _pieces are changed later.
                if (piece && piece->Color != BlockColors::NONE &&
                    std::ranges::find(onBoard, piece->Color) == onBoard.end())
                    onBoard.push_back(piece->Color);
            }
        // The colours must be known before MarkPieces, which picks the pieces by the old one and
        // the effect by the new one.
        ChooseColors(std::move(onBoard));
        FollowBoard();
        LockBoard();
        MarkPieces();
        ReleasesLater();
        After(Visuals().ElephantStartShuffleDelay, [this] { Shuffle(); });
    }

    // ------------------------------------------------------------------ Which colour becomes which
    // It replaces none that the player still collects, and none that hardly ever comes.
    void ChooseColors(Colors onBoard) {
        // Say the balance is red 0.3, blue 0.3, green 0.1 and yellow 0. Yellow is skipped and
        // green is the rare one, which leaves red and blue as new colours. With red, blue and
        // green on the board and blue still collected, only red can be replaced, and it becomes
        // blue.
        Colors spawned;
        auto rare = BlockColors::NONE;
        float least = 0;
        // Without a balance no colour counts as rare, and the new colour falls back to red below.
        if (auto balance = _bm->Spawners.GetCurrentColorBalance())
            for (auto& [color, ratio] : *balance) {
                if (ratio == 0) continue;
                spawned.push_back(color);
                // Of several that are as rare, the last one.
                if (rare == BlockColors::NONE || ratio <= least) {
                    rare = color;
                    least = ratio;
                }
            }
        std::erase(spawned, rare);
        std::erase_if(onBoard, [&](BlockColors color) { return color == rare || IsCollected(color); });
        _oldColor = onBoard.empty() ? BlockColors::RED : CGUtil::PickRandom(onBoard);
        // This level has a fixed choice, whatever its balance says. The old colour is taken out
        // only afterwards, so if red is replaced here, orange is what remains.
        if (GameManager->CurrentLevel && GameManager->CurrentLevel->Name() == "ue_1")
            spawned = {BlockColors::RED, BlockColors::ORANGE};
        std::erase(spawned, _oldColor);
        _newColor = spawned.empty() ? BlockColors::RED : CGUtil::PickRandom(spawned);
    }
    // Only unfinished goals for matches count. As soon as such a goal is met, its colour may be
    // replaced, and without a level no colour is protected.
    static bool IsCollected(BlockColors color) {
        auto* level = BoardUtil::InGameModel();
        return level && std::ranges::any_of(level->GoalTrackers, [color](auto& goal) {
                   return !goal->IsComplete() && goal->GoalType() == BlockTypes::MATCH && goal->MyGoal.Color == color;
               });
    }

    // The colour of a pet is its kind, which a goal may ask for.
    bool IsRecolored(const BlockModel& piece) const {
        // MarkPieces and Recolor share this test, so the pieces that carry the effect are the ones
        // that change.
        return piece.Color == _oldColor && piece.Type() != BlockTypes::DROP;
    }

    void MarkPieces() {
        auto& change = getBlockChangeEffect(_newColor);
        for (auto& piece : _pieces) {
            // The view is found by the piece's cell, which works because the pieces have not been
            // dealt anew yet. The effect is tied to the view's object and goes along when it
            // whirls.
            auto view = IsRecolored(*piece) ? getBlock(piece->X(), piece->Y()) : nullptr;
            if (view)
                _colorChangeEffect.push_back(
                    ParticleManager::Play(change, view->Object().Position(), {}, longest, &view->Object()));
        }
    }
    static const EffectData& getBlockChangeEffect(BlockColors color) {
        return EffectOf(EffectListId::ElephantRoarburstBlockColorChangeEffects,
                        EffectId::ElephantRoarburstBlockColorChangeEffect, color);
    }
    static const EffectData& getBlockChangeEndEffect(BlockColors color) {
        return EffectOf(EffectListId::ElephantRoarburstBlockColorChangeEndEffects,
                        EffectId::ElephantRoarburstBlockColorChangeEndEffect, color);
    }

    // ------------------------------------------------------------------ The pieces whirl
    void Shuffle() {
        constexpr int attempts = 10;
        constexpr float untilItIsSeen = 1;
        for (int attempt = 0; attempt < attempts; attempt++) {
            // Swaps from the back, each piece with one at or before its own place, so that every
            // order can come up. With four pieces, i runs 3, 2, 1.
            for (int i = int(_pieces.size()) - 1; i > 0; i--)
                std::swap(_pieces[std::size_t(i)], _pieces[std::size_t(engine::Chance->Range(0, i + 1))]);
            for (std::size_t i = 0; i < _tiles.size(); i++)
                if (_tiles[i] && _tiles[i]->Active) _tiles[i]->AddBlock(_pieces[i]);
            // The order is tried on the model itself. One without a valid move is shuffled again,
            // and after ten attempts the last one stays.
            if (!_bm || _bm->HasValidMove()) break;
        }
        BoardModel::Tiles shuffled;
        for (auto& tile : _tiles)
            if (tile) shuffled.push_back(tile.Get());
        // The model already has its final order here, and the view only catches up with it.
        // Without a view the length of the spray stands in for the show.
        float seconds =
            _bv ? _bv->ShuffleShow.ElephantRoarburstShuffleBoard(shuffled) : Visuals().ElephantSprayDuration;
        After(seconds, [this] { Recolor(); });
        // Counted from the same moment as Recolor, so the new colours are seen for a second. If
        // the show takes 3 seconds, the pieces change at 3 and the state at 4.
        switchState(seconds + untilItIsSeen);
    }

    void Recolor() {
        for (auto& effect : _colorChangeEffect) {
            if (!effect) continue;
            // Played where the marking effect is now, since that has travelled with its piece. An
            // effect that is already gone is passed over, but its piece still changes colour
            // below.
            ParticleManager::Play(getBlockChangeEndEffect(_newColor), effect->Object().Position());
            effect->StopEffect();
        }
        for (auto& piece : _pieces)
            if (IsRecolored(*piece)) piece->ChangeColor(_newColor);
    }

    // ------------------------------------------------------------------ Water
    void doEffects() override {
        if (!_bm || !_bv) return;
        constexpr float depth = -30, drops = 0.5f, drying = 1;
        Vector2 centre = BoardScene::Middle;
        Vector3 place(centre.x, centre.y, depth);
        // With a start of 2 and a spray of 3 seconds, say, the water on the screen lasts from 2 to
        // 6 and the drops begin at 4.5, while it still fades.
        float start = Visuals().ElephantStartShuffleDelay, spray = Visuals().ElephantSprayDuration;
        After(start, [this, place, spray] { Spray(place, spray); });
        // Either the filter or the two particle effects below show the wet screen, never both. The
        // spray itself comes in both cases.
        if (ScreenFilter::AreAllowed()) return WetPicture(start, spray + drying, start + spray - drops);
        After(start, [place, spray] {
            if (auto splash = ParticleManager::Play(EffectId::ElephantRoarburstScreenSplashEffect, place, {}, longest))
                splash->DelayStopEffect(spray + drying);
        });
        After(start + spray - drops,
              [place] { ParticleManager::Play(EffectId::ElephantRoarburstScreenDropletsEffect, place); });
    }

    // It rises by a cell.
    void Spray(Vector3 place, float seconds) {
        // Kept in a field, because the rise and OnDestroyed need it later. It may end before the
        // rise does, so each step checks it again.
        _waterSprayFX = ParticleManager::Play(EffectId::ElephantRoarburstScreenSprayEffect, place, {}, longest);
        if (!_waterSprayFX) return;
        _waterSprayFX->DelayStopEffect(seconds);
        auto rise = [this, place](float height) {
            if (_waterSprayFX) _waterSprayFX->Object().SetPosition(place + Vector3(0, height, 0));
        };
        engine::Schedule->Value(this, 0.f, 1.f, seconds, rise).With(Visuals().ElephantRoarburstSprayShiftCurve);
    }

    // First all is under water in the new colour, then drops dry on the glass.
    void WetPicture(float start, float waterSeconds, float dropsStart) {
        constexpr float most = 0.1f;
        auto water = std::make_shared<ScreenFilter>(GameConst::SG_FLOAT_WATER_INTENSITY);
        // The tint is read now and not when the water starts, so ChooseColors must have run
        // before. The filter is shared with this function, which keeps it alive as long as the
        // schedule holds the function.
        auto flow = [water, tint = Visuals().GetWaterTintColor(_newColor)](float time) {
            float share = Visuals().ElephantSplashScreenAnimationCurve.At(time);
            // One share drives both colour and strength: at 0.5 the tint is halfway from white to
            // the new colour and the intensity is 0.05.
            engine::GlobalValues->SetColor(GameConst::SG_COL_WATER_TINT, Lerp(Color(1, 1, 1, 1), tint, share));
            water->Set(share * most);
        };
        engine::Schedule->Value(this, 0.f, 1.f, waterSeconds, flow).Delay(start);
        auto drops = std::make_shared<ScreenFilter>(GameConst::SG_FLOAT_DROPS_INTENSITY);
        auto dry = [drops](float time) { drops->Set(Visuals().ElephantDropletAnimationCurve.At(time)); };
        engine::Schedule->Value(this, 0.f, 1.f, Visuals().ElephantWaterFadeDuration, dry).Delay(dropsStart);
    }

    void animate() override {
        auto* camera = _bm && _bv ? BoardScene::BoardCameraShake() : nullptr;
        if (!camera) return;
        auto& config = BoardConfig::instance();
        // These two delays are fixed numbers. They don't move along when the start or spray times
        // in the visual settings are changed.
        camera->ShakeTumble(-0.01f, -0.05f, -0.1f, 0.35f, config.SmallCameraShakeCurve, 2.667f);
        camera->ShakeTumble(0.065f, 0, 0.25f, 0.4f, config.MediumCameraShakeCurve, 4.133f);
    }

    // ------------------------------------------------------------------ It goes when the board is at rest and all is dry
    void OnBoardReleased() override {
        // The drops are animated by a schedule bound to this object, so it stays for as long as
        // they take to dry.
        After(Visuals().ElephantWaterFadeDuration, [this] { TakeLeave(); });
    }
    void FollowBoard() {
        if (_bm) _bm->BoardStateChangeEvent.RegisterOnce(this, &ElephantRoarburstAbility::BoardStateEventHandler);
    }
    void BoardStateEventHandler(BoardModel::BoardState state) {
        if (state != BoardModel::BoardState::AWAITING_MOVE) return;
        // TakeLeave counts calls and not who makes them. If this handler stayed registered, a
        // second rest of the board could count as the drying and remove the object too early.
        _bm->BoardStateChangeEvent.UnRegister(this, &ElephantRoarburstAbility::BoardStateEventHandler);
        TakeLeave();
    }
    void TakeLeave() {
        // The first call finds false and only sets the flag, the second finds true and destroys
        // the object. The order of the two doesn't matter.
        if (std::exchange(_canDestroy, true)) engine::Destroy(&Object());
    }

    // The power itself ends its effects long before.
    static constexpr float longest = 10;

    // Cells, and the pieces that belong there.
    std::vector<Ref<TileModel>> _tiles;
    // Tied to _tiles by index: Shuffle reorders only this list, and the piece at i then goes to
    // the cell at i. Adding to or removing from just one of them would break the pairing.
    std::vector<BlockPtr> _pieces;

    // Both are NONE until ChooseColors has run.
    BlockColors _oldColor = BlockColors::NONE, _newColor = BlockColors::NONE;
    std::vector<Effect> _colorChangeEffect;
    Effect _waterSprayFX;

    // One of the two that it waits for has come.
    bool _canDestroy = false;
};
const Register<ElephantRoarburstAbility> ability("ElephantRoarburstAbility");

// All of the board whirls around.
class ElephantRoarburstHint : public BasicRoarburstHint {
public:
    void Describe(Fields& fields) override {
        BasicRoarburstHint::Describe(fields);
        ENGINE_FIELDS(RotationArrows);
    }
    void EndHint() override {
        BasicRoarburstHint::EndHint();
        // Fades from the present alpha, so a hint that ends while its arrows are still appearing,
        // at 0.4 say, goes from there to 0 without a jump.
        FadeArrows(RotationArrows ? RotationArrows->Alpha() : 0, 0);
    }
    Ref<engine::Sprite> RotationArrows;

private:
    void StartHint() override {
        // Accepts each offset it is asked about, since the power isn't limited to an area.
        ShowReach([](Vector2Int) { return true; });
        FadeArrows(0, 1);
    }
    void FadeArrows(float from, float to) {
        constexpr float seconds = 0.5f;
        if (!RotationArrows) return;
        RotationArrows->SetAlpha(from);
        engine::Schedule->Value(this, from, to, seconds, [this](float alpha) {
            // Asked again at each step, as the sprite may go away during the half second.
            if (RotationArrows) RotationArrows->SetAlpha(alpha);
        });
    }
};
const Register<ElephantRoarburstHint> hint("ElephantRoarburstHint");
}
