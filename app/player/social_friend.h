#pragma once
#include <string>

// Somebody whom the player knows from a social network.
struct SocialFriend {
    std::string Id, Name;

    // Empty when there is no picture.
    std::string PictureLocation;

    // Whether the friend plays the game, too.
    bool IsInApp = false;
};
