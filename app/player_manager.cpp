/*
 * Listens for changes of the player's social profile between Init and Shutdown, and touches the
 * social service so that the profile is read.
 */
#include "app/player_manager.h"
#include "app/game_manager.h"
#include "app/service_manager.h"
#include "social/social_service.h"

static constinit engine::Global<bool> initialized;

bool PlayerManager::Initialized() { return *initialized; }
void PlayerManager::Init() {
    // Takes off the handler of an earlier Init before it is registered again.
    Shutdown();
    *initialized = true;
    ServiceManager::SocialService().MyPlayerUpdatedEvent.Register(&PlayerManager::RefreshLocalPlayer);
    // The event tells of later changes, so the first refresh is made by hand.
    RefreshLocalPlayer();
}
void PlayerManager::Shutdown() {
    *initialized = false;
    ServiceManager::SocialService().MyPlayerUpdatedEvent.UnRegister(&PlayerManager::RefreshLocalPlayer);
}

void PlayerManager::RefreshLocalPlayer() { ServiceManager::SocialService(); } // its first use makes it, and it reads the profile

// One past the level achieved, 41 after 40, within what ClampLevel allows.
int PlayerManager::getPlayerDisplayLevel(int levelAchieved) { return GameManager::ClampLevel(levelAchieved + 1); }
