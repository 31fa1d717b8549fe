#pragma once
#include "core/engine.h"
#include <string>
#include <string_view>

class ImageUpdater;
class ProfilePicture;
struct SocialFriend;

// How lists and chats show a player of whom they know the id.
namespace OtherPlayers {

// The one who plays here has a client id, and maybe a social one.
bool IsLocal(std::string_view playerId);

// Empty as long as nothing is known. Names hold anything: labels show them without tags, or through WithoutTags.
std::string NameOf(std::string_view playerId);

// The picture of a social network, else the icon that the player has chosen.
void ShowPortrait(const Ref<ImageUpdater>& portrait, std::string_view playerId);
void ShowPortrait(const Ref<ProfilePicture>& portrait, const SocialFriend& contact);
}
