/*
 * Decides how a player known by id is named and pictured. For the local player the name and icon
 * come from the game's own state, for others from the display data tracker.
 */
#include "social/friends/other_players.h"
#include "app/config/animals/player_icon_config.h"
#include "app/player/player_names.h"
#include "app/store/inventory_cosmetics.h"
#include "core/text/localizer.h"
#include "engine/ui/image.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/player_display_data_tracker.h"
#include "ui/picture_updaters.h"
#include "ui/profile_picture.h"

bool OtherPlayers::IsLocal(std::string_view playerId) {
    auto& client = ServiceManager::QuboClient();
    // The client's ids can still be empty, and an empty id would then match them.
    return !playerId.empty() && (playerId == client.ClientId() || playerId == client.SocialId());
}

std::string OtherPlayers::NameOf(std::string_view playerId) {
    // The server learns of a new name a little later.
    if (IsLocal(playerId))
        return PlayerState::IsPlayersNameSet() ? PlayerState::GetPlayerName() : Localizer::Key("player_you");
    return ServiceManager::PlayerDisplayDataTracker().GetDisplayName(playerId);
}

void OtherPlayers::ShowPortrait(const Ref<ImageUpdater>& portrait, std::string_view playerId) {
    if (!portrait) return;
    auto& players = ServiceManager::PlayerDisplayDataTracker();
    auto* icon = IsLocal(playerId) ? InventoryManager::GetCurrentPlayerIcon() : players.GetPlayerIcon(playerId);
    // The icon is set before the loader, because the loader is null for a player without a picture
    // and the default then has to be in place.
    if (icon && icon->Icon) portrait->DefaultSprite = icon->Icon;
    portrait->SetImageFromLoader(players.GetProfilePictureLoader(playerId));
}

void OtherPlayers::ShowPortrait(const Ref<ProfilePicture>& portrait, const SocialFriend& contact) {
    if (!portrait) return;
    // A contact with a picture is left to the portrait itself. Otherwise the chosen icon goes
    // straight onto its image.
    if (contact.ImageLoader) return portrait->Init(contact);
    auto* icon = ServiceManager::PlayerDisplayDataTracker().GetPlayerIcon(contact.Id);
    auto image = portrait->Object().Find<engine::Image>();
    if (icon && image) image->SetPicture(icon->Icon);
}
