/*
 * Turns the moves left after a level into breakers, sets them off, and goes on in rounds until
 * nothing more breaks or is left to fire. Play schedules one Shoot for each move that finds a
 * tile, then FireAll. From there the board's events drive it: OnBoardState waits for
 * AWAITING_MOVE, and GoOn fires power-ups, starts another Play or ends. The timed steps hang on
 * the menu's object, while the state sits in one static Celebration. The callback has to be set
 * before PlayBonusMoves, since a pass can complete at once.
 */
#include "board/screens/fanfare_controller.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/game/level_rewards.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/spawner_model.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/random_tiles.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/specials/fanfare.h"
#include "board/screens/hud/moves_view.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/scores.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "services/haptic_feedback.h"
#include "services/sound_manager.h"

using BoardState = BoardModel::BoardState;
using Effect = Ref<EffectController>;

namespace {
// Places of flights lie in front of the board.
constexpr float flightDepth = -85;

// The one object serves level after level, so menu, board and effect are held as Refs and tested
// before use. Play resets the shot counter and Fire the count of broken blocks.
class Celebration : public engine::Owner {
public:
    void Play();
    void Skip();
    FanfareController::OnFanfareComplete Done;

private:
    void Schedule(int shots, Vector3 counter, bool paysCoins);
    void Shoot(const Ref<TileModel>& tile, const BlockPtr& breaker, Vector3 counter);
    void FireAll();
    void Fire();
    void OnBoardState(BoardState state);
    void GoOn();
    void OnBlockBreak(TileModel*, BlockModel*, bool, float) { _broken++; }
    void Listen(BoardModel* board);
    void End();
    void Complete();

    // They own all steps, so that a skip ends them.
    Ref<InGameMenuController> _menu;

    // Set only while this object listens to the board; Listen(nullptr) clears it.
    Ref<BoardModel> _board;
    Effect _movesCounterEffect;
    // Shots that have flown in this pass. StartOnRivalPath uses it to choose the next cell.
    int _shotsFired = 0;

    // Blocks of this round.
    int _broken = 0;
};
constinit Global<Celebration> celebration;
}

void FanfareController::SetFanFareCompleteCb(OnFanfareComplete done) { celebration->Done = std::move(done); }
void FanfareController::PlayBonusMoves() { celebration->Play(); }
void FanfareController::SkipCascade() { celebration->Skip(); }

// ---------------------------------------------------------------------- A pass

void Celebration::Play() {
    auto* level = BoardUtil::InGameModel();
    auto* board = BoardUtil::BoardModel();
    _menu = InGameMenuController::instance();
    if (!_menu || !level || !board) return End();
    auto& moves = *level->MyMovesModel;
    int shots = std::max(moves.MovesLeft(), 0);
    // With no moves but a power-up on the board the pass still runs: no shot is scheduled, and
    // FireAll queues the power-ups.
    if (!shots && !board->Fanfare.HasPowerUp()) return End();
    _menu->ShowSkip();
    // The coins for the moves that were left are paid already. Those that pieces bring during the feast pay none.
    bool paysCoins = !moves.IsUsingFanfareMoves();
    // Set only after paysCoins has been read. When GoOn calls Play again the flag is still set, so
    // that pass marks no coins.
    moves.SetUsingFanfareMoves(true);
    _shotsFired = 0;
    auto panel = _menu->MovesPanelLandscape;
    auto label = panel ? panel->MovesLabel : nullptr;
    if (!label) Log::Debug("FanfareController", "Could not retrieve moves counter position");
    Vector3 counter = label ? label->Object().Position() : Vector3();
    if (shots && board->Walkers.MyCompanionMode != BoardModel::CompanionMode::RACE)
        _movesCounterEffect = ParticleManager::Play(EffectId::MovesCounterEffect, counter, {}, -1, &_menu->Object());
    Schedule(shots, counter, paysCoins);
}

// Lights up the rival's way, from which its moves fly, and lets it fade again.
static void TintRivalPath(const BoardModel& board, float seconds) {
    auto& config = BoardConfig::instance();
    auto* view = BoardScene::BoardView();
    auto& path = board.Walkers.CurrentRivalPathForFocalPoint;
    for (auto i = std::size_t(std::max(board.Walkers.RivalIndex, 0)); view && i < path.size(); i++) {
        auto tile = view->GetTile(path[i].x, path[i].y, true);
        auto sprite = tile && tile->CompanionTile ? tile->CompanionTile->GetSpriteRenderer() : Ref<engine::Sprite>();
        if (!sprite) continue;
        auto tint = [sprite, color = config.RaceModeBonusPathTint](float share) {
            if (sprite) sprite->SetTint(Lerp(Color(), color, share));
        };
        float fade = config.RaceModeBonusPathTintDuration;
        engine::Schedule->Value(&sprite->Object(), 0.f, 1.f, fade, tint);
        // The fade back starts after the given seconds, counted from now and not from the end of
        // the first fade.
        engine::Schedule->Value(&sprite->Object(), 1.f, 0.f, fade, tint).Delay(seconds);
    }
}

// Makes a column or a row breaker, each in about half of the cases. It keeps the colour of the
// piece it replaces; a piece without one gets a colour drawn by the board's ratios.
static BlockPtr NewBreaker(const BlockModel& replaced, const BoardModel& board) {
    auto breaker = NewBlock(engine::Random->Range(0, 100) < 50 ? "any_column_breaker" : "any_row_breaker");
    if (breaker)
        breaker->Color = replaced.Color != BlockColors::NONE
                             ? replaced.Color
                             : SpawnerModel::GetColorFromRatio(*board.Spawners.ColorRatios);
    return breaker;
}

// Chooses all tiles and makes all breakers at once; only the shots are spread over time. So a tile
// is picked by how the board looks now, not when its shot starts.
void Celebration::Schedule(int shots, Vector3 counter, bool paysCoins) {
    constexpr int tries = 10;
    auto& config = BoardConfig::instance();
    auto& board = *BoardUtil::BoardModel();
    float wait = 0;
    if (board.Walkers.RivalModeActive) {
        // The path stays lit one delay longer than there are shots: with 5 shots, six times
        // BonusDelay. The first shot waits until the tint has faded in.
        TintRivalPath(board, config.BonusDelay * float(shots + 1));
        wait = config.RaceModeBonusPathTintDuration;
    }
    FanfareController::Pieces made;
    for (int i = 0; i < shots; i++) {
        auto* tile = board.RandomTiles.GetTileForBonusMoves(tries);
        // No Shoot is scheduled for such a move, so UseFanFareMove is not called for it in this
        // pass.
        if (!tile) continue;
        auto* piece = tile->SwappableBlock();
        auto breaker = piece ? NewBreaker(*piece, board) : nullptr;
        if (breaker) {
            // Queued before it is on the board, as Shoot places it later. FireAll reads the queue:
            // if it is empty, the power-ups go off instead.
            board.ExplodeQueue.push_back(breaker);
            made.push_back(breaker);
        }
        engine::After(&_menu->Object(), wait + config.BonusDelay * float(i),
                      [=, this, tile = Ref<TileModel>(tile)] { Shoot(tile, breaker, counter); });
    }
    // Has to follow the loop, because the limit on coins is applied to the full list of pieces.
    if (paysCoins) FanfareController::AddFanfareRewardVisual(&made);
    // With 5 shots and no wait, the last one starts after four delays and flies for BonusFlyTime.
    // This step comes after five delays plus the flight and the pause, so that piece has landed.
    engine::After(&_menu->Object(),
                  config.BonusDelay * float(shots) + config.BonusFlyTime + config.BonusFlyExplodeDelay,
                  [this] { FireAll(); });
}

// ---------------------------------------------------------------------- A shot

// From the counter it wobbles on its way, from the rival's path it flies in an arc.
struct Way {
    Vector3 from, to;
    bool isArc = false;
    // They set the sideways and the upward wobble. Shoot draws them from separate ranges, 0 to 5
    // and 5 to 10, so that the two don't run alike.
    float firstSeed = 0, secondSeed = 0;
    Vector3 At(float share) const;
};

// Both forms meet the ends exactly. The arc adds 0 at share 0, 3 at 0.5 and practically 0 at 1.
// The wobble's weight is 0 at both ends, 0.75 at share 0.25 and 1 in the middle.
Vector3 Way::At(float share) const {
    constexpr float arcHeight = 3, half = 3.14159265f, amplitude = 4, speed = 0.5f;
    Vector3 place = Lerp(from, to, std::clamp(share, 0.f, 1.f));
    if (isArc) return place + Vector3(0, std::sin(half * share) * arcHeight, 0);
    // Only in the middle.
    float weight = 1 - (2 * share - 1) * (2 * share - 1);
    auto aside = [&](float seed) { return (2 * engine::Noise(seed, share * speed) - 1) * amplitude * weight; };
    return place + Vector3(aside(firstSeed), aside(secondSeed), 0);
}

// Something that leaves a tail of light behind it.
static void Fly(SceneObject& menu, const Way& way) {
    auto effect = ParticleManager::Play(EffectId::FlyingBonusEffect, way.from, {}, -1, &menu);
    if (!effect) return;
    auto& flying = effect->Object();
    // The tween is tied to the object it moves, which is why it can hold a plain reference. The
    // step after it goes through the Ref, as the effect may be gone.
    engine::Schedule
        ->Value(&flying, 0.f, 1.f, BoardConfig::instance().BonusFlyTime,
                [&flying, way](float share) { flying.SetPosition(way.At(share)); })
        .Then(&flying, [effect] {
            if (effect) effect->StopEffect();
            HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel::Medium);
        });
}

// The cells of the path take turns.
static Vector3 StartOnRivalPath(const BoardModel& board, int shot) {
    auto& path = board.Walkers.CurrentRivalPathForFocalPoint;
    // With 10 cells and the rival at 6 there are 3 to share: shots 0, 1, 2 and 3 start at cells 6,
    // 7, 8 and 6 again. The last cell of the path is left out.
    int ahead = int(path.size()) - board.Walkers.RivalIndex - 1;
    auto* view = BoardScene::BoardView();
    if (ahead <= 0 || !view) return {0, 0, flightDepth};
    auto cell = path[std::size_t(board.Walkers.RivalIndex + shot % ahead)];
    auto tile = view->GetTile(cell.x, cell.y, true);
    if (!tile) return {0, 0, flightDepth};
    Vector3 place = tile->Object().Position();
    ParticleManager::Play(EffectId::RaceModeBonusTileEffect, place);
    return {place.x, place.y, flightDepth};
}

void Celebration::Shoot(const Ref<TileModel>& tile, const BlockPtr& breaker, Vector3 counter) {
    auto* level = BoardUtil::InGameModel();
    if (!tile || !level || !_menu) return;
    // A move whose tile had no piece to replace, or for which no breaker could be made, is still
    // used up, but brings no flight and no points.
    if (!breaker) return level->MyMovesModel->UseFanFareMove();
    SoundManager::PlaySFX(SFXNames::EXTRA_MOVES_FLY);
    // The model has the new piece at once, while its light is still on the way. The event passes
    // on the flight time along with the news.
    tile->AddBlock(breaker);
    tile->Events.Invoke(&TileEvents::SpawnBlockFromFlyingBonusEvent, BoardConfig::instance().BonusFlyTime);

    auto* view = BoardScene::BoardView();
    auto cell = view ? view->GetTile(tile->X(), tile->Y(), true) : nullptr;
    Vector3 to = cell ? cell->Object().Position() : Vector3();
    to.z = flightDepth;
    if (level->MyBoardModel->Walkers.RivalModeActive)
        Fly(_menu->Object(), {StartOnRivalPath(*level->MyBoardModel, _shotsFired), to, true});
    else
        Fly(_menu->Object(), {counter, to, false, engine::Chance->Range(0.f, 5.f), engine::Chance->Range(5.f, 10.f)});
    // Raised after the start has been chosen, so the first shot of a pass counts as 0.
    _shotsFired++;
    level->MyMovesModel->UseFanFareMove();
    level->MyScoreModel->AddPoints(GameConst::EXTRA_MOVES_POINTS, 0);
}

// ---------------------------------------------------------------------- All go off

void Celebration::FireAll() {
    // Listening begins only now, so state changes and broken blocks during the shots don't count
    // for the round.
    Listen(BoardUtil::BoardModel());
    // After the last move only those go off that are there.
    if (_board && _board->ExplodeQueue.empty()) _board->Fanfare.QueuePowerUps();
    Fire();
    if (_movesCounterEffect)
        engine::Destroy(&_movesCounterEffect->Object());
    else
        Log::Debug("FanfareController", "Moves counter effect was never created (probably in race mode)");
}

void Celebration::Fire() {
    // Reset before the board is set going, because blocks may break within the call itself.
    _broken = 0;
    if (_board) _board->ReduceMatches(nullptr, false);
}

// Leaves the old board before it joins the new one, so the handlers sit on one board at most. Null
// only leaves.
void Celebration::Listen(BoardModel* board) {
    if (_board) {
        _board->BoardStateChangeEvent.UnRegister(this, &Celebration::OnBoardState);
        _board->BlockBreakEvent.UnRegister(this, &Celebration::OnBlockBreak);
    }
    _board = board;
    if (!board) return;
    board->BoardStateChangeEvent.RegisterOnce(this, &Celebration::OnBoardState);
    board->BlockBreakEvent.RegisterOnce(this, &Celebration::OnBlockBreak);
}

// The board finishes its own step first.
void Celebration::OnBoardState(BoardState state) {
    if (state == BoardState::AWAITING_MOVE && _menu) engine::After(&_menu->Object(), 0, [this] { GoOn(); });
}

void Celebration::GoOn() {
    // The state is tested again, as the board may have moved on between its event and this step.
    if (!_board || _board->MyState() != BoardState::AWAITING_MOVE) return;
    // What is left can't be broken: it lies under something.
    if (!_broken) {
        Listen(nullptr);
        return End();
    }
    // Another round on the same board, still listening. Only when no power-up is left does Play
    // look for moves again.
    if (_board->Fanfare.HasPowerUp()) {
        _board->Fanfare.QueuePowerUps();
        return Fire();
    }
    Listen(nullptr);
    Play();
}

// ---------------------------------------------------------------------- The end

void Celebration::End() {
    constexpr float breath = 1;
    if (auto* level = BoardUtil::InGameModel()) level->MyMovesModel->SetUsingFanfareMoves(false);
    // Without a menu the board's root carries the delay. If that is missing too, the callback
    // comes at once, so the level isn't left waiting.
    auto owner = _menu ? Ref<SceneObject>(&_menu->Object()) : BoardUtil::BoardRoot();
    if (!owner) return Complete();
    engine::After(owner, breath, [this] { Complete(); });
}

void Celebration::Complete() {
    if (_menu) _menu->HideSkip();
    if (_movesCounterEffect) engine::Destroy(&_movesCounterEffect->Object());
    // The callback is taken out before it is called. A second Complete then finds nothing to call,
    // and the callback can set a new one without losing it.
    if (auto done = std::exchange(Done, nullptr)) done();
}

void Celebration::Skip() {
    // Comes first, so that a board still breaking its blocks can't start another round after the
    // callback.
    Listen(nullptr);
    Complete();
}

// ---------------------------------------------------------------------- Coins

void FanfareController::AddFanfareRewardVisual(const Pieces* fromMoves) {
    auto* board = BoardUtil::BoardModel();
    auto& config = GameConfig::instance().LevelRewardConfig;
    if (!board || !config || !config->Enabled) return;
    for (auto& reward : config->FanfareRewards) {
        // With a list, only rewards for moves apply, and they mark that list. With null, each
        // reward looks up its own kind of pieces on the board.
        bool isForMoves = fromMoves && reward.FanfareType == PostGameBoardTrackingType::Moves;
        if (fromMoves && !isForMoves) continue;
        auto pieces = isForMoves ? *fromMoves : board->Fanfare.GetBoosterBlocks(reward.FanfareType);
        if (reward.Type != LevelRewardData::LevelRewardType::Coins) {
            Log::Debug("FanfareController", "Unsupported reward type:{0}", engine::NameOf(reward.Type));
            continue;
        }
        // With 5 pieces and MaxReceived 3 the first three pay. A negative limit becomes 0 before
        // the cast, which would otherwise turn it into a huge number.
        for (std::size_t i = 0; i < std::min(pieces.size(), std::size_t(std::max(reward.MaxReceived, 0))); i++)
            pieces[i]->Set(BlockModel::BlockModifier::COIN);
    }
}
