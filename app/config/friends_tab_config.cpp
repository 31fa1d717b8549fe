/*
 * Hands out the friends tab's configuration when it ships, and lists its fields and those of a
 * friend.
 */
#include "app/config/friends_tab_config.h"
#include "engine/render/picture.h"

static const engine::Register<FriendsTabConfig> registered("FriendsTabConfig");

engine::Ref<FriendsTabConfig> FriendsTabConfig::instance() {
    constexpr auto name = "FriendsTabConfig";
    // Asks first, so that a missing asset gives null; callers have to check for it.
    return engine::Resources->Has(name) ? Shipped<FriendsTabConfig>(name) : nullptr;
}

void FriendData::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, NameLocalizerKey, DescriptionLocalizerKey, TitleLocalizerKey, Sprite, FunFactLocalizerKeys,
                  TaskUnlock);
}
void FriendsTabConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Friends, ShowAfterChapterNum); }
