/*
 * Keeps one handler on the social service's MyPlayerUpdatedEvent between Init and Shutdown,
 * together with a flag that tells whether it is there.
 */
#include "app/player/player_manager.h"
#include "app/config/game_config.h"
#include "services/service_manager.h"
#include "services/social/social_service.h"

static constinit engine::Global<bool> initialized;

bool PlayerManager::Initialized() { return *initialized; }
void PlayerManager::Init() {
    // Init can run again: taking the handler off first keeps it from being registered twice. The
    // flag is set after this, since Shutdown clears it.
    Shutdown();
    *initialized = true;
    ServiceManager::SocialService().MyPlayerUpdatedEvent.Register(&PlayerManager::RefreshLocalPlayer);
    RefreshLocalPlayer();
}
void PlayerManager::Shutdown() {
    *initialized = false;
    ServiceManager::SocialService().MyPlayerUpdatedEvent.UnRegister(&PlayerManager::RefreshLocalPlayer);
}

// The first use of the service makes it, and it reads the profile.
void PlayerManager::RefreshLocalPlayer() { ServiceManager::SocialService(); }

int PlayerManager::getPlayerDisplayLevel(int levelAchieved) { return GameConfig::ClampLevel(levelAchieved + 1); }
