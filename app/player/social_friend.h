#pragma once
#include <memory>
#include <string>
#include <string_view>

class ILoader;

// Somebody whom the player knows from a social network.
struct SocialFriend {
    SocialFriend() = default;
    explicit SocialFriend(std::string id, std::string name, std::string pictureLocation = {}, bool isInApp = false,
                          std::shared_ptr<ILoader> imageLoader = {});

    std::string Id, Name;

    // Empty when there is no picture.
    std::string PictureLocation;

    // Whether the friend plays the game, too.
    bool IsInApp = false;

    // None when there is no picture, or no way to get it.
    std::shared_ptr<ILoader> ImageLoader;

    // In small or capital letters.
    bool DoesNameContain(std::string_view text) const;
};
