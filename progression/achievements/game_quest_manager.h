#pragma once
#include "gs/quest/default_quest_manager.h"

// The SDK's quests, as the game wants them: a definition of the server that the game can't read is left out, and when
// none can be evaluated, those that ship take over.
class GameQuestManager : public gs::quest::DefaultQuestManager {
public:
    using DefaultQuestManager::DefaultQuestManager;

    // Without an id, all definitions.
    gs::data::Dictionary GetQuestConfig(Id questId) override;

protected:
    gs::data::Dictionary ResolveDefinitions(const gs::data::Dictionary& configured) override;

private:
    // Those that the game can read. The others are logged.
    static gs::data::Dictionary ReadableOf(const gs::data::Dictionary& definitions);

    // Whether each of the checks works for at least one quest. Single mistakes are logged.
    bool testParseQuests();
    template <class Check> bool TestAny(const char* what, Check check);
    bool checkCompletionRequirementParses(const std::string& questId);
};
