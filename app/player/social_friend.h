#pragma once
#include <string>

// Somebody whom the player knows from a social network.
struct SocialFriend {
    std::string Id, Name;
    // empty: there is no picture
    std::string PictureLocation;
    // plays the game, too
    bool IsInApp = false;
};
