// The player has won a level, or begins anew. All others only ask player_state.cpp how far that is.
#include "app/config/game_config.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/util/numbers.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "services/partners.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

using gs::data::Data;

// Stored by ResetBase with the fresh state.
static constexpr int configVersion = 3;

namespace PlayerState {
void SetMaxLevelCompleted(int level) {
    auto& client = ServiceManager::QuboClient();
    int last = GameConfig::MaxPlayableLevel();
    // A level beyond the last one is reported but not refused: it is stored below as it is.
    if (level > last)
        client.LogCheater(
            gs::data::Format("Trying to set player progress to {0} beyond available level {1}", level, last));
    PlayerChange progress;
    PlayerChange::Tell([=] {
        // Winning the last level already counts as the end. With 200 levels, 199 sends
        // "currentLevel", and 200 or more sends "endOfContentReached".
        if (level < last)
            Partners->Telemetry->SendAnalyticTelemetry("currentLevel", Data::Obj("level", level));
        else
            Partners->Telemetry->SendAnalyticTelemetry("endOfContentReached", Data::Obj("maxLevel", last));
    });
    SetVersionedProgress(level);
    // An unchanged level ends here, before the current level, the server and the event are
    // touched. The versioned progress has been set by then.
    if (!onChangeSetValue(GameConst::PLAYER_LEVEL_COMPLETE, level, false)) return;
    SetCurrentLevel(CGUtil::Sum(level, 1));
    // Reads the current level back, so it has to come after SetCurrentLevel. After a reset to 0 it
    // is 1.
    client.SetIdentifier(ClientRecordType::unlockedLevelId, std::to_string(CurrentLevel()));
    // This is sent beside the batched changes.
    client.UpdateServer();
    PlayerChange::Raise(GlobalEvent->PlayerMaxLevelChanged);
    // Captures nothing and asks for the level when it runs, unlike the telemetry above, which
    // holds on to the level it was given.
    PlayerChange::Tell([] { Partners->Attribution->LevelAchieved(MaxLevelCompleted()); });
}

// Live events that aren't named here forget what they know with their next run.
void ResetBase() {
    Log::Info("PlayerState", "Resetting Player State");
    SetValue(GameConst::GAMECONFIG_VERSION, configVersion);
    for (auto key : {GameConst::AB_TESTS_PREFIX, GameConst::PLAYER_LEVELS_PREFIX}) Remove(key);
    // Takes the same way as a win, so a player who had got further is announced with the event and
    // sent to the server at once.
    SetMaxLevelCompleted(0);
    // Removes only what is named, so new state that a reset should clear has to be added to this
    // list.
    for (auto key : {"main", "habits", "tracking", "inventory", "lifetime", "ftue", "quests", "pch1", "Modifications",
                     "OutfitUnlock", "playerUserName", "animal_world_pos", "out_of_levels_event", "lost_lore_event",
                     "fist_win_event", "win_streak_event", "slow_and_steady_event"})
        Remove(key);
}
}
