#pragma once
#include "board/level/files/weights.h"
#include "board/obstacles/containers.h"

// A piece that counts the player's moves and does something when its time is up.
class TimedBlockModel : public BlockModel {
public:
    static constexpr const char* JSON_TIMER_TICK = "timer";
    OzmEvent<> TimerTickEvent;
    int StepsToTrigger = 0;
    bool TimerActive = false;

    void TimerTick();
    virtual void TriggerEffect() = 0;
    void ToJson(JsonWriter& writer) const override;
    void TakeOver(const TimedBlockModel& from) {
        BlockModel::TakeOver(from);
        StepsToTrigger = from.StepsToTrigger, TimerActive = from.TimerActive;
    }
    // "timed-5" is 5
    static int GetTimeTickNumber(std::string_view token);
    void Describe(engine::Fields& fields);
};

// A reward for who breaks it in time, else a penalty.
class MysteryBoxModel : public TimedBlockModel {
public:
    MysteryBoxModel() { _type = BlockTypes::MYSTERY_BOX, _pointValue = 500; }
    bool IsSpecialType() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;
    void TriggerEffect() override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Lies around an empty cell, into which it brings special pieces of its pool.
class GatewayModel : public ContainerModel {
public:
    static constexpr const char* JSON_POWERUP_SPAWNS = "l_t";
    // given by the board
    std::shared_ptr<BlockTable> PowerupSpawns;
    int PowerupPoolId = 0;

    GatewayModel();
    CellLock MyLockType() const override { return CellLock::Exposed; }
    std::string ShortName() const override { return "gateway"; }
    std::string ToString() const override { return ShortName(); }
    // hits what stands in it
    bool Break(float delay, bool ignoreEffect) override;
    bool WarpIn();
    void ToJson(JsonWriter& writer) const override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const GatewayModel& from) { ContainerModel::TakeOver(from), PowerupPoolId = from.PowerupPoolId; }
};
