#pragma once
#include "gs/quest/default_quest_manager.h"

// The SDK's quests, as the game wants them: definitions of the server that can't be evaluated at all give way to those
// that ship.
class RozidezedodQuestManager : public gs::quest::DefaultQuestManager {
public:
    using DefaultQuestManager::DefaultQuestManager;

    // Without an id, all definitions.
    gs::data::Dictionary GetQuestConfig(Id questId) override;

protected:
    gs::data::Dictionary ResolveDefinitions(const gs::data::Dictionary& configured) override;

private:
    // Whether each of the checks works for at least one quest. Single mistakes are logged.
    bool testParseQuests();
    template <class Check> bool TestAny(const char* what, Check check);
    bool checkCompletionRequirementParses(const std::string& questId);
};
