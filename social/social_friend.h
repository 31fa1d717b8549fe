#pragma once
#include <string>

// Somebody whom the player knows from a social network.
struct SocialFriend {
    std::string Id, Name;
    std::string PictureLocation; // empty: there is no picture
    bool IsInApp = false;        // plays the game, too
};
