/*
 * Picks one of two diverged player states by comparing counters that grow with play. A loss worth
 * telling is noted in the device's state, where TakeLossNotice later finds it and clears it.
 */
#include "app/player/state_branch.h"
#include "app/player/device/device_mail.h"
#include "app/player/device/device_state.h"
#include "core/constants/state_keys.h"
#include "gs/data/data.h"
#include <array>

namespace {

constexpr auto lossKey = "lost_progress";

// What only grows while somebody plays. What counts most comes first.
constexpr std::array progressKeys{GameConst::PLAYER_LEVEL_COMPLETE, GameConst::PLAYER_LIFETIME_USED_LEAVES,
                                  GameConst::PLAYER_LIFETIME_PAID_COINS, GameConst::PLAYER_LIFETIME_LEAVES,
                                  GameConst::PLAYER_LIFETIME_BONUS_COINS};
using Progress = std::array<std::int64_t, progressKeys.size()>;

// A counter that is missing or doesn't convert counts as 0, so older or empty states can still be
// compared.
Progress ProgressIn(const gs::data::Dictionary& state) {
    Progress progress;
    for (std::size_t i = 0; i < progress.size(); i++)
        progress[i] = gs::data::TryConvert<std::int64_t>(gs::data::Data::Opt<gs::data::Value>(state, progressKeys[i]))
                          .value_or(0);
    return progress;
}
}

namespace PlayerState {

bool KeepsOwn(const gs::data::Dictionary& own, const gs::data::Dictionary& stored, const gs::data::Dictionary& common) {
    Progress here = ProgressIn(own), there = ProgressIn(stored), before = ProgressIn(common);
    // Arrays compare from the first element on: level 12 with 5 leaves beats level 11 with 900. On
    // a full tie the stored state is kept.
    bool keepsOwn = here > there;
    auto& kept = keepsOwn ? here : there;
    auto& lost = keepsOwn ? there : here;
    // A counter is a loss if the dropped state is ahead of both the kept one and the common start.
    // With 60 before, 70 kept and 80 dropped it is; with 80 before, nothing new was earned there.
    for (std::size_t i = 0; i < kept.size(); i++)
        if (lost[i] > kept[i] && lost[i] > before[i]) DeviceState::SetValue(lossKey, true);
    DeviceState::ReturnMail(keepsOwn ? stored : own, keepsOwn ? own : stored);
    return keepsOwn;
}

bool TakeLossNotice() {
    bool isLost = DeviceState::GetValue<bool>(lossKey);
    if (isLost) DeviceState::DeleteKey(lossKey);
    return isLost;
}
}
