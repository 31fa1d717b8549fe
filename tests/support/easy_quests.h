#pragma once
#include "app/config/game_config.h"
#include "app/rewards/daily_quest_config.h"
#include <algorithm>

// Players get the first quests of the list that ships. These move to its beginning, since a test completes them by wins and
// the animal's power.
inline void PutEasyQuestsFirst() {
    std::ranges::stable_partition(GameConfig::instance().DailyQuests->Quests, [](auto& quest) {
        using enum DailyQuest::QuestType;
        return quest.Type == COMPLETE_ALL_QUESTS || quest.Type == WIN_LEVELS_WITH_ANIMAL ||
               quest.Type == MOVES_REMAINING || quest.Type == USE_ROARBURST_ABILITY;
    });
}
