/*
 * Describes the collection events of players and clans, and the section that gathers all events
 * that come once. It also turns the kind of pieces that a goal names into text for players, and
 * the stored rewards of a stage into items.
 */
#include "app/config/events/collection_config.h"
#include "app/store/redeemable_item.h"
#include "core/text/localizer.h"
#include "engine/base/record.h"

std::string CollectionGoal::GetTextFromBlockName(std::string_view blockName) {
    static constexpr std::string_view colors[] = {"red", "orange", "yellow", "green", "blue", "purple"};
    // A colour has to match the whole name. "purple_bomb_breaker" is therefore no colour and goes
    // on to the table below, where "bomb_breaker" makes it bombs.
    for (auto color : colors)
        if (blockName == color) return Localizer::Key("collect_" + std::string(color));
    static constexpr std::pair<std::string_view, const char*> kinds[] = {
        {"row_breaker", "collect_lines"}, {"column_breaker", "collect_lines"}, {"line_breaker", "collect_lines"},
        {"x_breaker", "collect_crosses"}, {"bomb_breaker", "collect_bombs"},   {"rocket", "collect_rockets"},
        {"shoe", "collect_shoes"},        {"cocoon", "collect_ice"},           {"metal_rock", "collect_stones"}};
    for (auto& [part, term] : kinds)
        if (blockName.find(part) != blockName.npos) return Localizer::Key(term);
    // An unknown kind is shown by its raw name.
    return std::string(blockName);
}

void CollectionGoal::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, Amount); }

std::vector<std::shared_ptr<RedeemableItem>> CollectionTier::Rewards() const {
    return RedeemableItem::Create(_serializedRewards);
}
// Index and Collected are no stored fields, and neither is the Progress of the goal.
void CollectionTier::Describe(engine::Fields& fields) { ENGINE_FIELDS(Goal, _serializedRewards); }

void CollectionEventConfig::Describe(engine::Fields& fields) {
    // Describe isn't virtual and hides that of the base, so the shared times and levels have to be
    // passed on by this call.
    SocialEventConfig::Describe(fields);
    ENGINE_FIELDS(_newLevelsOnly, Tiers, UpsellRewards, ProductId);
}

void CollectionConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Events); }

void TeamCollectionEventConfig::Describe(engine::Fields& fields) {
    SocialEventConfig::Describe(fields);
    ENGINE_FIELDS(_newLevelsOnly, _goal, _configId);
}
void TeamCollectionConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Events); }

void EventConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Collection, TeamCollection, GoldGuise, BalloonPlatform);
    // The keys of these two differ from their members' names, so they are written out instead of
    // listed in ENGINE_FIELDS.
    fields("ReziRivOruruzo", Mine);
    fields("ZaduduvAzuzod", Catwalk);
}
