#pragma once
#include "app/player/social_friend.h"
#include "core/engine.h"

// Friends of the social network, of whom the player picks some.
class SelectableFriendList : public Component {
public:
    void Describe(Fields& fields) override { fields("ScrollContent", ScrollContent); }

    // Those who are picked.
    virtual std::vector<SocialFriend> SelectedFriends() const { return {}; }

    // The rows are its children.
    Ref<SceneObject> ScrollContent;
};
