#pragma once
#include <memory>
#include <string>

class ILoader;

// Somebody whom the player knows from a social network.
struct SocialFriend {
    std::string Id, Name;

    // Empty when there is no picture.
    std::string PictureLocation;

    // Whether the friend plays the game, too.
    bool IsInApp = false;

    // None when there is no picture, or no way to get it.
    std::shared_ptr<ILoader> ImageLoader{};
};
