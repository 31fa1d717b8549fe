#pragma once
#include "core/records/config.h"
#include <string>
#include <vector>

namespace engine {
class Picture;
}

// Somebody whom the player meets in the story. All texts are terms.
struct FriendData {
    std::string Name, NameLocalizerKey, DescriptionLocalizerKey, TitleLocalizerKey;
    std::shared_ptr<engine::Picture> Sprite;
    std::vector<std::string> FunFactLocalizerKeys;

    // The task of the story that brings the friend into the journal.
    std::string TaskUnlock;

    void Describe(engine::Fields& fields);
};

// The friends in the journal.
class FriendsTabConfig : public CorvaneConfig {
public:
    // None without content/FriendsTabConfig.record.
    static engine::Ref<FriendsTabConfig> instance();
    void Describe(engine::Fields& fields) override;

    std::vector<FriendData> Friends;

    // The tab is there once this chapter is over.
    int ShowAfterChapterNum = 0;
};
