/*
 * Names the members of each quest record for the engine's field description, so that a record
 * added later needs its own list here too.
 */
#include "app/rewards/quest_records.h"
#include "engine/base/registry.h"

void QuestUnlock::Describe(engine::Fields& fields) { ENGINE_FIELDS(eval); }
void QuestRequirement::Describe(engine::Fields& fields) { ENGINE_FIELDS(eval, target, label); }
void QuestReward::Describe(engine::Fields& fields) { ENGINE_FIELDS(type, value, id); }
void Quest::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(unlock, completion, rewards, icon, name, chain, target, order);
}
