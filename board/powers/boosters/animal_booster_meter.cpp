/*
 * Counts broken pieces towards a goal and turns a full count into a throw by the animal. Init
 * takes the goal from the level or the animal's configuration. After that a counted piece raises
 * _fillAmount at once, flies to the meter, and raises _shownAmount, the bar and the text only when
 * it lands, so the two counts differ while pieces are in the air. Near the goal the animal winds
 * up; spawnPowerUps later locks the board, waits for the animal, drains the meter and starts the
 * throw.
 */
#include "board/powers/boosters/animal_booster_meter.h"
#include "app/config/animals/animal_config.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/level/level_definition.h"
#include "board/model/board_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/animal_power.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/view/block_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/level_menu.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"

static const Register<AnimalBoosterMeter> registered("AnimalBoosterMeter");

// How far below the goal the animal winds up.
constexpr int boosterThrowReadyAmount = 3;

// The bar in units of the interface: its two ends, and what comes between them when it is full.
constexpr float endsWidth = 10, fullWidth = 124;

AnimalBoosterMeter* AnimalBoosterMeter::instance() {
    return engine::FindComponent<AnimalBoosterMeter>(Hidden::Include).Get();
}

void AnimalBoosterMeter::Describe(Fields& fields) {
    ENGINE_FIELDS(Meter, TipPanel, MeterEffect, Fill, GoalImage, PowerIconNeeded, PowerIconReward, PowerIcon2Reward,
                  FillAmountText, PowerNeededLabel, PowerRewardLabel, FillEffect, FullEffect, MeterPulseEffect);
    fields("Pressed", &AnimalBoosterMeter::Pressed);
}

// The level being played is one past the last completed, hence the minus 1: with
// LevelToShowInGameMeter at 10, a player who has completed 9 has the meter. Outside the MAIN
// location progress doesn't matter.
bool AnimalBoosterMeter::IsActive() {
    return PlayerState::MaxLevelCompleted() >= GameConfig::instance().LevelToShowInGameMeter - 1 ||
           !CurrentLevel::IsLocation(LevelLocation::MAIN);
}

// ---------------------------------------------------------------------- Start and end

void AnimalBoosterMeter::OnStart() {
    // Its entrance may have begun already.
    if (Meter && !_init) Meter->SetLocalScale({0, 1, 1});
}

void AnimalBoosterMeter::Init(float delay) {
    _init = true;
    _board = BoardUtil::BoardModel();
    if (_board) _board->SwapEvent.Register(this, &AnimalBoosterMeter::OnSwap);
    if (Meter) Meter->SetLocalScale({0, 1, 1});
    SetMeterFill(0, 0.1f);
    auto* animal = AnimalConfig::Find(PlayerState::GetCurrentAnimal());
    if (!animal || !animal->AdditiveRoarburst) return;
    _additiveData = &*animal->AdditiveRoarburst;
    // _additiveData has to be set by now, as ReregisterForEvents listens for breaks only when it
    // is.
    ReregisterForEvents();
    auto* level = BoardUtil::GetLevelDef();
    // The level's own amount wins over the animal's unless it is 0: a level with 30 and an animal
    // with 20 give 30, a level with 0 gives 20.
    int value = level && level->RoarburstAmount ? level->RoarburstAmount : _additiveData->FillNum;
    // One that is full from the start would fire after every turn.
    if (value < 1) return;
    _goal = Goal{Goal::GoalTypes::Break, _additiveData->BlockColor, _additiveData->BlockType, value};
    if (GoalImage)
        GoalImage->SetPicture(
            BlockView::GetSpriteFromBlockTypeAndColor(_additiveData->BlockType, _additiveData->BlockColor));
    if (Fill) {
        constexpr Color colors[BlockColorCount] = {{0.22f, 0.54f, 1}, {1, 0.22f, 0.36f}, {0.35f, 1, 0.25f},
                                                   {1, 0.8f, 0.25f},  {0.75f, 0.25f, 1}, {1, 1, 0.25f}};
        int color = int(_additiveData->BlockColor);
        Fill->SetTint(color < 0 ? Color{1, 0, 0} : colors[color]);
    }
    // Comes after the goal and its picture are set: ShowTip reads _goal unchecked and copies the
    // picture from GoalImage.
    ShowTip();
    _fillAmount = _shownAmount = _movesToFill = 0;
    CGUtil::SetText(FillAmountText, "0/" + std::to_string(value));
    AnimateIn(delay);
    _canCollect = true;
}

void AnimalBoosterMeter::OnDestroyed() {
    UnregisterForEvents();
    if (_board) _board->SwapEvent.UnRegister(this, &AnimalBoosterMeter::OnSwap);
}

void AnimalBoosterMeter::UnregisterForEvents() {
    if (_board) _board->BlockBreakEvent.UnRegister(this, &AnimalBoosterMeter::OnBlockBreak);
}
// Leaves the old board before _board is replaced, which also means that calling this twice doesn't
// register the handler twice.
void AnimalBoosterMeter::ReregisterForEvents() {
    UnregisterForEvents();
    _board = BoardUtil::BoardModel();
    if (_board && _additiveData) _board->BlockBreakEvent.Register(this, &AnimalBoosterMeter::OnBlockBreak);
}

void AnimalBoosterMeter::GameComplete() {
    if (!_init) return;
    _canCollect = false;
    if (TipPanel) {
        engine::CancelTweens(TipPanel);
        TipPanel->SetActive(false);
    }
    // The share comes from _fillAmount, so pieces still in the air count too: 15 of 20 gives 0.75.
    // Both numbers are cast first, since whole numbers would divide to 0.
    if (_goal) ServiceManager::Analytics().SetEndingRoarburstMeter(float(_fillAmount) / float(_goal->Value));
    AnimateOut();
}

// ---------------------------------------------------------------------- It fills

void AnimalBoosterMeter::OnSwap(int, int, int, int) {
    if (!_isFilled) _movesToFill++;
}

void AnimalBoosterMeter::OnBlockBreak(TileModel*, BlockModel* block, bool, float delay) {
    // CanFill is false without a goal, so the lines below may read _goal. It is also false once
    // the count is full, so surplus breaks aren't kept for the next round.
    if (!block || block->Type() == BlockTypes::DROP || !CanFill() || !_canCollect) return;
    // The two add up: a piece of the goal's colour for which FeedsMeter gives 1 brings 2. At 19 of
    // 20 that would make 21, so the sum is cut to 20.
    int charge = (block->Color == _goal->Color) + block->FeedsMeter();
    if (!charge) return;
    _fillAmount = std::min(_fillAmount + charge, _goal->Value);
    ShowFill(block, delay);
}

void AnimalBoosterMeter::ShowFill(BlockModel* block, float delay) {
    constexpr float flight = 0.8f;
    constexpr int sortOrder = 12;
    if (!_goal || !Fill || !FillAmountText) return;
    float wait = 0;
    auto* view = BoardScene::BoardView();
    // Without a block or a tile view nothing flies and wait stays 0; otherwise the bar moves when
    // the piece arrives, delay + 0.8 seconds from now.
    if (auto tile = block && view ? view->GetTile(block->BoardPos.x, block->BoardPos.y, false) : nullptr) {
        auto to = Object().Position() + Vector3{0.5f, 0.5f, 0};
        engine::After(this, delay, [name = block->BlockName(), from = tile->Object().Position(), to] {
            if (auto* board = BoardScene::BoardView()) board->FlyBlockToGoal(name, from, to, flight, sortOrder);
        });
        wait = delay + flight;
    }
    // Each landing carries the count as it was at its own break: two pieces that raise the count
    // from 5 show 6 and then 7, not 7 twice.
    engine::After(this, wait, [this, amount = _fillAmount] { UpdateFill(amount); });
}

void AnimalBoosterMeter::UpdateFill(int amount) {
    // It was drained while the piece flew, or a later piece was faster.
    if (!_goal || amount > _fillAmount || amount <= _shownAmount) return;
    _shownAmount = amount;
    FillAmountText->SetText(std::to_string(amount) + "/" + std::to_string(_goal->Value));
    SetMeterFill(std::clamp(float(amount) / float(_goal->Value), 0.f, 1.f), 0.1f);
    if (FillEffect) FillEffect->PlayEffect();
    // With a goal of 20 the animal winds up at 17. Calls at 18 and 19 do nothing more, and a jump
    // from 16 to 20 skips this branch, which is why spawnPowerUps winds up too.
    if (amount < _goal->Value || _isFilled) {
        if (amount >= _goal->Value - boosterThrowReadyAmount) WindUp();
        return;
    }
    StartGlowEffect();
    _isFilled = true;
    if (MeterPulseEffect) MeterPulseEffect->PlayEffect();
    if (Meter) {
        engine::CancelTweens(Meter);
        auto& punch = GameConfig::instance().Board->GentlePunchCurve;
        engine::Schedule->Value(Meter, 1, 1.4f, 0.5f, [meter = Meter](float scale) { meter->SetLocalScale(scale); })
            .With(punch);
    }
    if (FullEffect) FullEffect->PlayEffect();
}

void AnimalBoosterMeter::WindUp() {
    if (std::exchange(_isBoosterThrowReady, true)) return;
    if (auto* animal = AnimalHiRes::OnBoard())
        if (auto moves = animal->BoardAnimation()) moves->WindUpAdditiveRoarburst(true);
}

// Starts from the share the bar shows now, found by turning the width formula round: 72 wide is
// (72 - 10) / 124 = 0.5. An empty bar has width 0, not the 10 of its ends, so its start comes out
// slightly below 0, and the test for value > 0 keeps the width at 0 there.
void AnimalBoosterMeter::SetMeterFill(float share, float seconds) {
    if (!Fill) return;
    auto bar = Fill->Object().Find<engine::UIRect>();
    if (!bar) return;
    engine::CancelTweens(Fill);
    engine::Schedule->Value(Fill, (bar->Size().x - endsWidth) / fullWidth, share, seconds, [bar](float value) {
        bar->SetSize({value > 0 ? fullWidth * value + endsWidth : 0, bar->Size().y});
    });
}

void AnimalBoosterMeter::FillMeterToFull() {
    if (!_goal) return;
    SoundManager::PlaySFX(SFXNames::ANIMAL_BOOSTER_METER_FULL);
    _fillAmount = _goal->Value;
    ShowFill(nullptr, 0);
}

void AnimalBoosterMeter::drain() {
    if (!Fill) return;
    constexpr float seconds = 0.5f;
    _isBoosterThrowReady = _isFilled = false;
    SetMeterFill(0, seconds);
    if (_goal && FillAmountText)
        engine::Schedule->Value(FillAmountText, float(_goal->Value), 0, seconds,
                                [this, goal = _goal->Value](float value) {
                                    FillAmountText->SetText(std::to_string(int(value)) + "/" + std::to_string(goal));
                                });
    // Pieces still in the air carry older, larger counts, and UpdateFill drops them when it
    // compares them with this 0.
    _fillAmount = _shownAmount = 0;
    AnimateIn(0);
}

// ---------------------------------------------------------------------- It fires

void AnimalBoosterMeter::SpawnPowerUps(int extraRoarburstAmount, int extraRoarburstSecondaryAmount) {
    Start(&AnimalBoosterMeter::spawnPowerUps, extraRoarburstAmount, extraRoarburstSecondaryAmount);
}

// Holds the board until the animal is ready, but only for about 2 seconds, so an animation that
// never reports can't block the level. A rescue brings its own amounts and neither winds up nor
// drains here.
Routine AnimalBoosterMeter::spawnPowerUps(int extraAmount, int extraSecondaryAmount) {
    constexpr float SPAWN_POWERUPS_TIMEOUT = 2;
    if (_board) {
        _board->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
        _board->SetMyState(BoardModel::BoardState::USING_BOOSTER);
    }
    // One that was filled at once finds the animal unprepared.
    if (extraAmount == MeterOnly) WindUp();
    for (float waited = 0; !IsThrowAnimReady && waited < SPAWN_POWERUPS_TIMEOUT; waited += engine::Time->FrameTime())
        co_await engine::NextFrame();
    // WindUp had to come earlier, because drain clears _isBoosterThrowReady to let the next round
    // wind up again. IsThrowAnimReady is cleared too, or the next throw wouldn't wait for the
    // animal.
    if (extraAmount == MeterOnly) drain();
    IsThrowAnimReady = false;
    if (auto* view = BoardScene::BoardView()) {
        ServiceManager::Analytics().IncrementRoarburstMeterFilled(_movesToFill);
        NumTriggers++;
        view->Show<AnimalPower>().DoAdditiveRoarburst(extraAmount, extraSecondaryAmount);
    } else if (_board) {
        // Nobody else will.
        _board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
        _board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    }
}

void AnimalBoosterMeter::StartGlowEffect() {
    if (auto* screen = LevelMenu::instance(); screen && BoardScene::BoardView()) {
        screen->ShowPowerupBacker(false, true);
        screen->ShowPowerupBacker(true, false);
    }
    auto* animal = BoardScene::Animal();
    // The light is made once and kept as a child of the figure; later calls only play it again.
    if (auto figure = animal ? animal->Root() : nullptr; figure && !_animalEffect) {
        _animalEffect = ParticleManager::Play(EffectId::RoarburstReadyGlowEffect, figure->Position());
        if (_animalEffect) {
            // Part of the animal, and behind it.
            auto& light = _animalEffect->Object();
            light.SetParent(figure, engine::Keep::LocalValues);
            light.SetSiblingIndex(0);
            light.SetLocalPosition({0, 1.3f, 0.3f});
            light.SetLocalScale(3);
            CGUtil::SetLayerAll(&light, figure->Layer());
        }
    }
    if (!_animalEffect) return;
    _animalEffect->PlayEffect();
    for (auto& part : _animalEffect->Object().FindAllBelow<engine::Renderer>()) part->SetSortingLayer("Default");
}
void AnimalBoosterMeter::StopGlowEffect() {
    if (_animalEffect) _animalEffect->StopEffect();
}

// ---------------------------------------------------------------------- How it comes and goes

void AnimalBoosterMeter::AnimateIn(float delay) {
    if (!Meter) return;
    engine::Scale(Meter, 1, 0.5f).With(Ease::OutBack).Delay(delay).Then(this, [this] {
        CGUtil::SetActive(MeterEffect, true);
    });
}
void AnimalBoosterMeter::AnimateOut() {
    if (!Meter) return;
    engine::CancelTweens(Meter);
    engine::Scale(Meter, 0, 0.5f).With(Ease::OutBack).Then(this, [this] { CGUtil::SetActive(MeterEffect, false); });
}

void AnimalBoosterMeter::Pressed() {
    if (!TipPanel || TipPanel->Active() || !_canCollect) return;
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    TipPanel->SetActive(true);
    TipPanel->SetLocalScale(0);
    engine::Scale(TipPanel, 1, 0.25f).With(Ease::OutBack);
    // The two tweens share the panel but not the time: it grows until 0.25 seconds and shrinks
    // from 3.25 to 3.6. It stays active until then, so further presses are ignored.
    engine::Scale(TipPanel, 0, 0.35f).With(Ease::InBack).Delay(3.25f).Then(this, [this] {
        TipPanel->SetActive(false);
    });
}

void AnimalBoosterMeter::ShowTip() {
    if (PowerIconNeeded && GoalImage) PowerIconNeeded->SetPicture(GoalImage->GetPicture());
    CGUtil::SetText(PowerNeededLabel, std::to_string(_goal->Value));
    if (_additiveData->IconOverride) {
        if (PowerIconReward) PowerIconReward->SetPicture(_additiveData->IconOverride);
        CGUtil::SetText(PowerRewardLabel, Localizer::Times(_additiveData->NumOverride));
    } else if (!_additiveData->Output.empty()) {
        ShowOutput();
    }
}

// Two different kinds at most.
void AnimalBoosterMeter::ShowOutput() {
    auto& output = _additiveData->Output;
    auto show = [](const Ref<engine::Image>& icon, BlockTypes type) {
        if (icon) icon->SetPicture(BlockView::GetSpriteFromBlockTypeAndColor(type, BlockColors::NONE));
    };
    show(PowerIconReward, output[0]);
    // Picks the entry where a second kind can start and compares it with the one before. For {A,
    // A, B} second is 2 and B is shown; for {A, B} it is 1; for {A, A} it is 2, past the end, so
    // the second icon is hidden. Entries after the third matter only for the number.
    std::size_t second = output.size() > 1 && output[1] != output[0] ? 1 : 2;
    bool hasSecond = second < output.size() && output[second] != output[second - 1];
    if (hasSecond) show(PowerIcon2Reward, output[second]);
    CGUtil::SetActive(PowerIcon2Reward, hasSecond);
    CGUtil::SetText(PowerRewardLabel, Localizer::Times(std::int64_t(output.size())));
}
