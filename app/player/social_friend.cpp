/*
 * A friend from a social network, with a name search that ignores case.
 */
#include "app/player/social_friend.h"
#include "core/log/log.h"
#include "engine/base/text.h"

SocialFriend::SocialFriend(std::string id, std::string name, std::string pictureLocation, bool isInApp,
                           std::shared_ptr<ILoader> imageLoader)
    : Id(std::move(id)), Name(std::move(name)), PictureLocation(std::move(pictureLocation)), IsInApp(isInApp),
      ImageLoader(std::move(imageLoader)) {
    // Checks the member, since the parameter has been moved from. An empty id is logged, and the
    // friend is made all the same.
    if (Id.empty())
        Log::Warning("SocialFriend", "Creating a social friend with a null id.  If you're seeing this you are "
                                     "encountering a bug.");
}

// Both sides are lowered first, so "ANN" finds "Joanna". An empty text is found in every name.
bool SocialFriend::DoesNameContain(std::string_view text) const {
    return engine::ToLower(Name).find(engine::ToLower(text)) != std::string::npos;
}
