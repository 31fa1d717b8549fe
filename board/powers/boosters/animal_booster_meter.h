#pragma once
#include "app/config/animals/additive_roarburst_config.h"
#include "board/level/goal.h"
#include "core/engine.h"
#include "engine/base/routine.h"
#include <optional>

class BlockModel;
class BoardModel;
class EffectController;
class TileModel;
struct AnimalData;
namespace engine {
class Image;
class Label;
class Picture;
}

// Fills with each broken piece of the colour that the player's animal likes, and with each paw. Three short of full the
// animal winds up; when it is full, the next settled turn lets the animal throw its pieces onto the board.
class AnimalBoosterMeter : public Component {
public:
    // None without a level.
    static AnimalBoosterMeter* instance();

    // Whether players of this progress have a meter in the present level.
    static bool IsActive();

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // Begins to count, and shows itself after the delay.
    void Init(float delay);

    bool IsFull() const { return _goal && _fillAmount >= _goal->Value; }

    // Not every animal has such a power.
    bool CanFill() const { return _goal && !IsFull(); }

    // Lets the animal act: with what its meter gives, or with the amounts of a rescue, which leave the meter as it is.
    static constexpr int MeterOnly = -1;
    void SpawnPowerUps(int extraRoarburstAmount, int extraRoarburstSecondaryAmount);

    void FillMeterToFull();

    // The level is won: nothing counts any more.
    void GameComplete();

    // The light around the animal when it is ready.
    void StartGlowEffect();
    void StopGlowEffect();

    // While the next board of a way without end comes in.
    void UnregisterForEvents();
    void ReregisterForEvents();

    // Tells what the meter is for.
    void Pressed();

    void drain();

    // Set when the animal stands ready to throw. A throw before the level begins leaves it alone.
    bool IsThrowAnimReady = false, IsPregameBooster = false;

    // How often it has fired in this level.
    int NumTriggers = 0;

    Ref<SceneObject> Meter, TipPanel, MeterEffect;
    Ref<engine::Image> Fill, GoalImage, PowerIconNeeded, PowerIconReward, PowerIcon2Reward;
    Ref<engine::Label> FillAmountText, PowerNeededLabel, PowerRewardLabel;
    Ref<EffectController> FillEffect, FullEffect, MeterPulseEffect;

private:
    void ShowTip();
    void ShowOutput();
    void OnSwap(int x1, int y1, int x2, int y2);
    void OnBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);

    // Sends the piece to the meter first, if there is one.
    void ShowFill(BlockModel* block, float delay);
    void UpdateFill(int amount);
    void WindUp();
    void SetMeterFill(float share, float seconds);
    void AnimateIn(float delay);
    void AnimateOut();
    Routine spawnPowerUps(int extraAmount, int extraSecondaryAmount);

    Ref<EffectController> _animalEffect;
    Ref<BoardModel> _board;
    const AdditiveRoarburstConfig* _additiveData = nullptr;
    std::optional<Goal> _goal;
    int _fillAmount = 0, _shownAmount = 0;

    // Swaps that were made while it wasn't full.
    int _movesToFill = 0;

    bool _init = false, _canCollect = false, _isFilled = false, _isBoosterThrowReady = false;
};
