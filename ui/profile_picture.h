#pragma once
#include "app/player/social_friend.h"
#include "core/engine.h"

namespace engine {
class Image;
class Sprite;
}

// Lets the sprite or image beside it show the picture of a friend, as soon as that has come.
class ProfilePicture : public Component {
public:
    void Init(SocialFriend contact);
    void OnDestroyed() override { StopWaiting(); }

private:
    void Show();
    void SuccessLoadImage(bool, ILoader*);
    void StopWaiting();
    SocialFriend _friend;
    Ref<engine::Sprite> _renderer;
    Ref<engine::Image> _image;
};
