#pragma once

// The quests of the day.
class IDailyQuestManager {
public:
    virtual ~IDailyQuestManager() = default;
    virtual void Init() {}
};
