/*
 * Makes the manager without quests available as gs.quest.NullQuestManager.
 */
#include "gs/quest/null_quest_manager.h"

static const gs::di::Register<gs::quest::NullQuestManager> registered("gs.quest.NullQuestManager");
