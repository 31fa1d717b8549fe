/*
 * Supplies the empty list of friends for a player without any, and tells by the known ids whether
 * a contact is the player.
 */
#include "services/social/social_service.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

const std::vector<SocialPlayer>& ISocialService::AppFriends() const {
    static const std::vector<SocialPlayer> nobody;
    return nobody;
}

bool ISocialService::IsLocal(const SocialFriend& contact) const {
    // An empty id would match one of the player's that isn't known yet.
    if (contact.Id.empty()) return false;
    auto& client = ServiceManager::QuboClient();
    auto* profile = MyProfile();
    return contact.Id == client.ClientId() || contact.Id == client.SocialId() || (profile && contact.Id == profile->Id);
}
