#include "app/rewards/quest_records.h"
#include "engine/base/registry.h"

void QuestUnlock::Describe(engine::Fields& fields) { fields("eval", eval); }
void QuestRequirement::Describe(engine::Fields& fields) {
    fields("eval", eval);
    fields("target", target);
    fields("label", label);
}
void QuestReward::Describe(engine::Fields& fields) {
    fields("type", type);
    fields("value", value);
    fields("id", id);
}
void Quest::Describe(engine::Fields& fields) {
    fields("unlock", unlock);
    fields("completion", completion);
    fields("rewards", rewards);
    fields("icon", icon);
    fields("name", name);
    fields("chain", chain);
    fields("target", target);
    fields("order", order);
}
