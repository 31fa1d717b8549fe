#pragma once
#include "board/model/mechanic.h"

// A piece that counts the player's moves and does something when its time is up.
class TimedBlockModel : public BlockModel {
public:
    static constexpr const char* JSON_TIMER_TICK = "timer";
    BoardEvent<> TimerTickEvent;
    int StepsToTrigger = 0;
    bool TimerActive = false;

    void TimerTick();
    virtual void TriggerEffect() = 0;
    void ToJson(JsonWriter& writer) const override;
    void TakeOver(const TimedBlockModel& from) {
        BlockModel::TakeOver(from);
        StepsToTrigger = from.StepsToTrigger;
        TimerActive = from.TimerActive;
    }

    // The number of "timed-5" is 5.
    static int GetTimeTickNumber(std::string_view token);
    void Describe(engine::Fields& fields);
};

// A reward for who breaks it in time, else a penalty.
class MysteryBoxModel : public TimedBlockModel {
public:
    MysteryBoxModel();
    bool IsSpecialType() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;
    void TriggerEffect() override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// The timed pieces of a board.
class TimedBlocks : public MechanicOf<TimedBlockModel, TileModel::SWAP_LAYER> {
public:
    using MechanicOf::MechanicOf;
    void TakeUp(TileModel& tile) override;

    // An area begins: its boxes count from now on, and those that stayed behind no longer.
    void StartArea();

    // Counts the move. Nothing waits for it.
    std::optional<float> StepAfterMove() override;

    // A piece that comes during a move counts from the next one on.
    void OnTimedBlockSpawned(TimedBlockModel* block);
};
