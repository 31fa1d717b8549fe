/*
 * Keeps the display data of other players and publishes that of the player here. Ids go through
 * RegisterId into a queue, Fetch asks the server for them, and Receive stores the answer and tells
 * those who listen for a player. Names and pictures are then looked up without asking again, with
 * social contacts before server data. In the other direction, changes to the player are sent
 * through Begin, which keeps a mark in the player's state until they have succeeded; a timer sends
 * again while it is set.
 */
#include "social/friends/player_display_data_tracker.h"
#include "app/player/player_names.h"
#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "gs/clients/display/async_op_display_manager.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/social/social_picture_loader.h"
#include "services/social/social_service.h"

static const Register<PlayerDisplayDataTracker> registered("PlayerDisplayDataTracker");
static const DefaultService<IPlayerDisplayDataTracker, PlayerDisplayDataTracker> usual("PlayerDisplayDataTracker");

// In the player's state: the server hasn't confirmed yet what others shall see.
static constexpr auto PENDING_PLAYER_CHANGE = "display_player_change";

void PlayerDisplayDataTracker::OnCreated() {
    constexpr float REFRESH_TIMEOUT = 30;
    GlobalEvent->PlayerMaxLevelChanged.Register(this, &PlayerDisplayDataTracker::updatePlayer);
    GlobalEvent->PlayerIconChanged.Register(this, &PlayerDisplayDataTracker::updatePlayer);
    GlobalEvent->PlayerNameChanged.Register(this, &PlayerDisplayDataTracker::OnNameChanged);
    ServiceManager::QuboClient().SocialConnectEvent.Register(this, &PlayerDisplayDataTracker::OnSocialConnect);
    ServiceManager::SocialService().AppFriendsUpdatedEvent.Register(this,
                                                                    &PlayerDisplayDataTracker::OnAppFriendsUpdated);
    engine::Schedule->Timer(this, 0, REFRESH_TIMEOUT, [this] { PublishAgain(); });
}
void PlayerDisplayDataTracker::OnDestroyed() {
    GlobalEvent->PlayerMaxLevelChanged.UnRegister(this, &PlayerDisplayDataTracker::updatePlayer);
    GlobalEvent->PlayerIconChanged.UnRegister(this, &PlayerDisplayDataTracker::updatePlayer);
    GlobalEvent->PlayerNameChanged.UnRegister(this, &PlayerDisplayDataTracker::OnNameChanged);
    auto& client = ServiceManager::QuboClient();
    client.SocialConnectEvent.UnRegister(this, &PlayerDisplayDataTracker::OnSocialConnect);
    // These two are registered in Init, not in OnCreated.
    client.SocialConnectEvent.UnRegister(this, &PlayerDisplayDataTracker::checkClientId);
    client.ConfigChangedEvent.UnRegister(this, &PlayerDisplayDataTracker::checkClientId);
    ServiceManager::SocialService().AppFriendsUpdatedEvent.UnRegister(this,
                                                                      &PlayerDisplayDataTracker::OnAppFriendsUpdated);
}

// ---------------------------------------------------------------------- Asking

void PlayerDisplayDataTracker::RegisterId(std::string_view playerId) {
    // The set lets an id into the queue just once: registering "a" twice leaves one "a" pending.
    // Empty ids are dropped.
    if (playerId.empty() || !_trackedIds.emplace(playerId).second) return;
    _pendingIds.emplace_back(playerId);
}
void PlayerDisplayDataTracker::UnregisterIds(const Ids& playerIds) {
    // The data stays known. The id merely counts as new, so the next RegisterId queues it again.
    for (auto& id : playerIds) _trackedIds.erase(id);
}

void PlayerDisplayDataTracker::Fetch(const std::function<void()>& callback) {
    // Until the game services have started, they wait.
    Fetch(ServiceManager::QuboClient().PlayerIdAccess() ? GetPendingIds() : Ids(), callback);
}
void PlayerDisplayDataTracker::Fetch(const Ids& playerIds, const std::function<void()>& callback) {
    auto* access = ServiceManager::QuboClient().PlayerIdAccess();
    // Nothing can be asked for. The callback then waits for the fetches under way, or runs at
    // once, before Fetch returns, if there are none.
    if (playerIds.empty() || !access) {
        if (!callback) return;
        // Somebody else may have asked for the same players a moment ago.
        if (_asked) return _waiting.push_back(callback);
        return callback();
    }
    _asked++;
    access->FetchDisplay(playerIds,
                         [self = Ref(this), callback](const std::optional<std::vector<PlayerData>>& players) {
                             // The data is stored first, so the callback finds it. After a failure
                             // the callback runs as well, and so it does if the tracker is gone;
                             // it must not count on new data.
                             if (self) self->Receive(players);
                             if (callback) callback();
                             // With two fetches under way the first answer brings the count to 1
                             // and the second to 0, which frees those who wait. The list is
                             // emptied beforehand, so a callback may call Fetch and queue a new
                             // one.
                             if (self && --self->_asked == 0)
                                 for (auto& waiting : std::exchange(self->_waiting, {})) waiting();
                         });
}

void PlayerDisplayDataTracker::Receive(const std::optional<std::vector<PlayerData>>& players) {
    // The fetch failed. With a, b and c tracked, a known and c pending, the set becomes a and c,
    // so b can be registered and asked for again.
    if (!players) {
        // Who is named again is asked for again.
        _trackedIds = {_pendingIds.begin(), _pendingIds.end()};
        for (auto& [id, player] : _players) _trackedIds.insert(id);
        return;
    }
    // Listeners are told after the whole answer is stored, so one that looks up another player
    // finds the new data. A player seen for the first time raises no event.
    std::vector<const PlayerData*> changed;
    for (auto& player : *players) {
        auto [known, isNew] = _players.try_emplace(player.PlayerId, player);
        if (!isNew && known->second.Update(player)) changed.push_back(&player);
    }
    for (auto* player : changed)
        if (auto event = _playersDisplayUpdateEvents.find(player->PlayerId); event != _playersDisplayUpdateEvents.end())
            event->second.Tell(*player);
}

void PlayerDisplayDataTracker::OnAppFriendsUpdated() {
    // Built anew, so that a contact who is no longer a friend falls back to the server's data.
    // Contacts must come with their player data.
    _socialFriends.clear();
    for (auto& contact : ServiceManager::SocialService().AppFriends()) {
        _socialFriends[contact.MyPlayerData->PlayerId] = contact;
        RegisterId(contact.MyPlayerData->PlayerId);
    }
    // The braces make an empty callback, not an empty list, so the pending ids are fetched.
    Fetch({});
}

// ---------------------------------------------------------------------- What is known

const PlayerData* PlayerDisplayDataTracker::PlayerOf(std::string_view playerId) const {
    auto player = _players.find(playerId);
    return player == _players.end() ? nullptr : &player->second;
}
std::string PlayerDisplayDataTracker::GetDisplayName(std::string_view playerId) const {
    if (auto contact = _socialFriends.find(playerId); contact != _socialFriends.end())
        return contact->second.MySocialFriend->Name;
    auto* player = PlayerOf(playerId);
    if (!player) return "";
    // The name from a social network comes first, then the spare name if there is one, then the
    // display name. An unknown player gives an empty text.
    auto spare = player->SpareName();
    return spare.empty() ? player->DisplayName : spare;
}

std::shared_ptr<ILoader> PlayerDisplayDataTracker::GetProfilePictureLoader(std::string_view playerId) const {
    if (auto contact = _socialFriends.find(playerId); contact != _socialFriends.end())
        return contact->second.MySocialFriend->ImageLoader;
    auto* player = PlayerOf(playerId);
    // Who has no picture has the address of one for all, and is known by the icon that he has chosen.
    constexpr std::string_view none = gs::display::AsyncOpDisplayManager::defaultDisplayImage;
    if (!player || player->DisplayImage.empty() || player->DisplayImage == none) return nullptr;
    // Kept by address: asking again gives the same loader, and players with the same picture share
    // it.
    auto& loader = _playerImageLoaders[player->DisplayImage];
    if (!loader) loader = std::make_shared<SocialPictureLoader>(player->DisplayImage);
    return loader;
}

OzmEvent<PlayerData>* PlayerDisplayDataTracker::GetPlayerUpdateEvent(std::string_view playerId) {
    // Creates the event on first asking. Receive merely searches, so players nobody listens for
    // get none.
    return &_playersDisplayUpdateEvents[std::string(playerId)];
}

void PlayerDisplayDataTracker::SetFakeFriends(const std::vector<PlayerData>& players) {
    // Data that is already there isn't overwritten. The ids aren't tracked, so a later RegisterId
    // still asks for them.
    for (auto& player : players) _players.try_emplace(player.PlayerId, player);
}

// ---------------------------------------------------------------------- The player here

void PlayerDisplayDataTracker::Init() {
    auto& client = ServiceManager::QuboClient();
    // The client id may not be there yet; a change of the configuration then leads to the check.
    // The social id can come later still, with the connection.
    if (client.ClientId().empty())
        client.ConfigChangedEvent.Register(this, &PlayerDisplayDataTracker::checkClientId);
    else
        checkClientId();
    client.SocialConnectEvent.Register(this, &PlayerDisplayDataTracker::checkClientId);
}

void PlayerDisplayDataTracker::checkClientId() {
    auto& client = ServiceManager::QuboClient();
    // May run repeatedly, as RegisterId ignores ids that are empty or already tracked.
    RegisterId(client.ClientId());
    RegisterId(client.SocialId());
    Fetch({});
}

void PlayerDisplayDataTracker::OnSocialConnect() {
    auto& client = ServiceManager::QuboClient();
    if (client.ClientId().empty()) return;
    updatePlayerName();
    updatePlayer();
    auto* own = PlayerOf(client.ClientId());
    // The picture's address comes from the player's own record, so it is sent only if that has
    // been fetched before.
    if (auto* access = client.PlayerIdAccess(); access && own && !own->DisplayImage.empty())
        access->UpdateImage(own->DisplayImage, {});
}

void PlayerDisplayDataTracker::OnNameChanged() {
    updatePlayer();
    updatePlayerName();
}

// A change made while others are under way is sent as well, so the last answer counts for all of them.
IPlayerIdentityAccess::Callback PlayerDisplayDataTracker::Begin() {
    // Set before the answer, so the mark is there even if none comes.
    PlayerState::SetValue(PENDING_PLAYER_CHANGE, true);
    _underWay++;
    return [self = Ref(this)](PlayerUpdateResult result) {
        if (!self) return;
        // If name and data are under way and the name fails, the count goes from 2 to 1 and the
        // failure is remembered. The data's success then brings it to 0, but the mark stays. The
        // exchange clears the failure for the next round.
        self->_hasFailed |= result != PlayerUpdateResult::Success;
        if (--self->_underWay) return;
        if (!std::exchange(self->_hasFailed, false)) PlayerState::SetValue(PENDING_PLAYER_CHANGE, false);
    };
}

void PlayerDisplayDataTracker::updatePlayer() {
    auto* access = ServiceManager::QuboClient().PlayerIdAccess();
    if (access) return access->UpdateDisplayData(PlayerData::FromPlayerState(), Begin());
    // Nothing can be sent yet, so the mark leaves it to PublishAgain.
    PlayerState::SetValue(PENDING_PLAYER_CHANGE, true);
}
void PlayerDisplayDataTracker::updatePlayerName() {
    auto name = PlayerState::GetPlayerName();
    // There is no name to publish yet.
    if (name.empty()) return;
    auto* access = ServiceManager::QuboClient().PlayerIdAccess();
    if (access) return access->UpdateName(name, Begin());
    PlayerState::SetValue(PENDING_PLAYER_CHANGE, true);
}

void PlayerDisplayDataTracker::PublishAgain() {
    if (!PlayerState::GetBool(PENDING_PLAYER_CHANGE)) return;
    // The mark doesn't say which of the two failed, so both are sent.
    updatePlayer();
    updatePlayerName();
}
