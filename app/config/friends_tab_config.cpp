#include "app/config/friends_tab_config.h"
#include "engine/render/picture.h"

static const engine::Register<FriendsTabConfig> registered("FriendsTabConfig");

engine::Ref<FriendsTabConfig> FriendsTabConfig::instance() {
    constexpr auto name = "FriendsTabConfig";
    return engine::Resources->Has(name) ? Shipped<FriendsTabConfig>(name) : nullptr;
}

void FriendData::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("NameLocalizerKey", NameLocalizerKey);
    fields("DescriptionLocalizerKey", DescriptionLocalizerKey);
    fields("TitleLocalizerKey", TitleLocalizerKey);
    fields("Sprite", Sprite);
    fields("FunFactLocalizerKeys", FunFactLocalizerKeys);
    fields("TaskUnlock", TaskUnlock);
}
void FriendsTabConfig::Describe(engine::Fields& fields) {
    fields("Friends", Friends);
    fields("ShowAfterChapterNum", ShowAfterChapterNum);
}
