/*
 * Stands between the game and ClanManagerAccess: requests are passed on if clan access exists and
 * refused otherwise. MyClan() also keeps the chat connected to the clan's channel. Progress of the
 * player is only marked when it happens; a timer calls Check, which sends it to the clan and
 * clears the mark once that has succeeded.
 */
#include "social/clans/clan_service.h"
#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/social/chat_service.h"
#include "social/clans/clan_manager_access.h"

static const Register<ClanService> registered("ClanService");
static const DefaultService<IClanService, ClanService> usual("ClanService");

// In the player's state: the clan doesn't know yet how far the player is.
static constexpr auto PENDING_PLAYER_CHANGE = "clan_player_change";

void ClanService::OnCreated() {
    constexpr float UPDATE_TIMING = 5;
    // These only leave a mark, so many changes between two checks become a single update.
    GlobalEvent->PlayerMaxLevelChanged.Register(this, &ClanService::MarkChange);
    GlobalEvent->LeavesChanged.Register(this, &ClanService::MarkChange);
    MyClanUpdatedEvent.Register(this, &ClanService::FollowClan);
    engine::Schedule->Timer(this, 0, UPDATE_TIMING, [this] { Check(); });
}
void ClanService::OnDestroyed() {
    GlobalEvent->PlayerMaxLevelChanged.UnRegister(this, &ClanService::MarkChange);
    GlobalEvent->LeavesChanged.UnRegister(this, &ClanService::MarkChange);
}

// ---------------------------------------------------------------------- The player's clan

std::shared_ptr<ClanModel> ClanService::MyClan() {
    // Besides returning the clan, this moves the chat along. From clan a to clan b it disconnects
    // a and connects b; from no clan to b it only connects.
    auto* access = ServiceManager::QuboClient().ClanAccess();
    if (!access) return nullptr;
    auto clan = access->Clan();
    std::string channel = clan ? clan->UniqueID : "";
    if (channel == _clanChannel) return clan;
    // Stored before the chat is touched, so that a call of MyClan() from there ends at the
    // comparison above.
    auto before = std::exchange(_clanChannel, channel);
    auto& chat = ServiceManager::ChatService();
    if (!before.empty()) chat.Disconnect(before);
    if (!channel.empty()) chat.Connect(channel);
    return clan;
}

std::shared_ptr<ClanPlayerModel> ClanService::MyClanPlayer() {
    auto clan = MyClan();
    if (!clan) return nullptr;
    // Who has a social id is a member by that one.
    auto& client = ServiceManager::QuboClient();
    // The first id that is found wins, so the order matters. None is found while the clan's record
    // doesn't list the player as a member.
    for (auto& id : {client.SocialId(), client.ClientId()})
        if (auto player = clan->ClanPlayers.find(id); player != clan->ClanPlayers.end()) return player->second;
    return nullptr;
}

void ClanService::MarkChange() {
    // The flag says that something is to be sent, the count which state was sent. Check needs
    // both.
    _changes++;
    PlayerState::SetValue(PENDING_PLAYER_CHANGE, true);
}

void ClanService::Check() {
    // After a start nobody else asks for the clan, and the chat would stay silent.
    MyClan();
    if (!ServiceManager::QuboClient().ClanAccess() || !PlayerState::GetBool(PENDING_PLAYER_CHANGE)) return;
    // If _changes was 3 on sending and is 4 when the answer comes, the flag stays and the next
    // Check sends again. It stays after an error too, for instance when there is no clan.
    UpdatePlayer([self = Ref(this), changes = _changes](const ClanPlayerResult& result) {
        if (self && !result.error && changes == self->_changes) PlayerState::SetValue(PENDING_PLAYER_CHANGE, false);
    });
}

// ---------------------------------------------------------------------- Requests

template <class Callback, class... Parameters, class... Args> void
ClanService::Forward(void (ClanManagerAccess::*operation)(Parameters...), const Callback& callback, Args&&... args) {
    // The callback comes first here and last in the access's methods, because the arguments before
    // it vary in number.
    if (auto* access = ServiceManager::QuboClient().ClanAccess())
        (access->*operation)(std::forward<Args>(args)..., callback);
    else
        Refuse(callback);
}

template <class Operation, class Callback, class... Args>
void ClanService::Order(Operation operation, const Callback& callback, Args&&... args) {
    // For changing, leaving and leading a clan: without a network these are refused at once. The
    // other requests go straight to Forward.
    if (!DeviceManager::IsDeviceConnectedToNetwork()) return Refuse(callback);
    Forward(operation, callback, std::forward<Args>(args)...);
}

using Access = ClanManagerAccess;

void ClanService::Search(const std::optional<std::string>& input, const std::optional<std::string>& region, bool browse,
                         const SearchCallback& callback) {
    using Search = void (Access::*)(const std::optional<std::string>&, const std::optional<std::string>&, bool,
                                    const SearchCallback&);
    // The cast picks one of the two overloads, as a template can't deduce which is meant.
    Forward(Search(&Access::Search), callback, input, region, browse);
}
void ClanService::Search(const std::vector<std::string>& clanIds, const SearchCallback& callback) {
    using Search = void (Access::*)(const std::vector<std::string>&, const SearchCallback&);
    Forward(Search(&Access::Search), callback, clanIds);
}
void ClanService::Fetch(const std::string& clanId, const SearchCallback& callback) {
    Forward(&Access::Fetch, callback, clanId);
}
void ClanService::Create(const ClanModel& clan, const UpdateCallback& callback) {
    // The new clan doesn't know yet how far its founder is.
    UpdateCallback answer = [self = Ref(this), callback](const ClanUpdateResult& result) {
        if (self && !result.error) {
            self->MarkChange();
            self->Check();
        }
        if (callback) callback(result);
    };
    Forward(&Access::Create, answer, clan);
}
void ClanService::Change(const ClanModel& clan, const UpdateCallback& callback) {
    Order(&Access::ChangeClan, callback, clan);
}
void ClanService::UpdatePlayer(const PlayerCallback& callback) { Forward(&Access::UpdatePlayer, callback); }
void ClanService::Join(const ClanModel& clan, const PlayerCallback& callback) {
    // No mark is needed as after founding: the request to join already carries the player's
    // progress.
    Forward(&Access::Join, callback, clan.UniqueID);
}
bool ClanService::HasAsked(const ClanModel& clan) {
    // Without clan access nothing can have been asked, so the answer is no.
    auto* access = ServiceManager::QuboClient().ClanAccess();
    return access && access->HasAsked(clan.UniqueID);
}
void ClanService::Leave(const PlayerCallback& callback) { Order(&Access::Leave, callback); }
void ClanService::AcceptPlayer(PlayerId playerId, const PlayerCallback& callback) {
    Order(&Access::AcceptPlayer, callback, playerId);
}
void ClanService::BanPlayer(PlayerId playerId, const PlayerCallback& callback) {
    Order(&Access::BanPlayer, callback, playerId);
}
void ClanService::DemotePlayer(PlayerId playerId, ClanRank rank, const PlayerCallback& callback) {
    // Goes on as a plain number; the access checks that it is a rank before it uses it.
    Order(&Access::DemotePlayer, callback, playerId, int(rank));
}
void ClanService::DeclinePlayer(PlayerId playerId, const PlayerCallback& callback) {
    Order(&Access::DeclinePlayer, callback, playerId);
}
void ClanService::InvitePlayer(PlayerId playerId, const PlayerCallback& callback) {
    Order(&Access::InvitePlayer, callback, playerId);
}
void ClanService::KickPlayer(PlayerId playerId, const PlayerCallback& callback) {
    Order(&Access::KickPlayer, callback, playerId);
}
void ClanService::PromotePlayer(PlayerId playerId, ClanRank rank, const PlayerCallback& callback) {
    Order(&Access::PromotePlayer, callback, playerId, int(rank));
}
void ClanService::UnbanPlayer(PlayerId playerId, const PlayerCallback& callback) {
    Order(&Access::UnbanPlayer, callback, playerId);
}
