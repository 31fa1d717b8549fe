#include "social/chat/clan_gifting_service.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "app/player/player_timers.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "core/util/read_field.h"
#include "core/util/time.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/social/clan_service.h"
#include "social/chat/gifting_access.h"
#include "social/friends/other_players.h"

static const Register<ClanGiftingService> registered("ClanGiftingService");
static const DefaultService<IClanGiftingService, ClanGiftingService> usual("ChatGiftingService");

using CGUtil::ReadField, gs::data::Dictionary;

// In the player's state: what the open request asks for, such as "ROCKET:1".
static constexpr auto GIFT_WISH = "main.gift.Wish";

// ---------------------------------------------------------------------- The player's state

// Moments lie there as ticks.
static std::int64_t SecondsIn(const char* key) {
    return CGUtil::GetUTCSecondsFromDateTime({PlayerState::GetLong(key), gs::data::DateTime::Utc});
}
static std::int64_t Ticks(std::int64_t seconds) { return CGUtil::GetDateTimeFromSeconds(seconds).Ticks; }

static std::string UsedKey(std::string_view giftId) { return GameConst::GIFT_USED_PREFIX + std::string(giftId); }

// What the game can give that is asked for. Wishes come from outside, so the count is the game's own.
static const SerializedRedeemableItem* Offered(const gs::data::Value& wish) {
    auto gift = GiftIn(wish);
    if (!gift) return nullptr;
    auto& offered = GameConfig::instance().ClanGifts;
    auto same = std::ranges::find(offered, *gift);
    if (same == offered.end()) same = std::ranges::find(offered, gift->Id, &SerializedRedeemableItem::Id);
    return same == offered.end() ? nullptr : &*same;
}

void ClanGiftingService::OnCreated() {
    Load();
    ServiceManager::ChatService().ChatMessageReceivedEvent.Register(this, &ClanGiftingService::OnMessage);
    ServiceManager::ClanService().MyClanUpdatedEvent.Register(this, &ClanGiftingService::AskForMissedGift);
    PlayerState::PlayerStateChanged().Register(this, &ClanGiftingService::Load);
    constexpr float retry = 30;
    engine::Schedule->Timer(this, retry, retry, [this] { AskForMissedGift(); });
    AskForMissedGift();
}
void ClanGiftingService::OnDestroyed() {
    ServiceManager::ChatService().ChatMessageReceivedEvent.UnRegister(this, &ClanGiftingService::OnMessage);
    ServiceManager::ClanService().MyClanUpdatedEvent.UnRegister(this, &ClanGiftingService::AskForMissedGift);
    PlayerState::PlayerStateChanged().UnRegister(this, &ClanGiftingService::Load);
}

void ClanGiftingService::Load() {
    if (PlayerState::HasValue(GameConst::GIFT_RESET_TIME)) _resetTime = SecondsIn(GameConst::GIFT_RESET_TIME);
    if (PlayerState::HasValue(GameConst::GIFT_REQUEST_TIME)) _requestTime = SecondsIn(GameConst::GIFT_REQUEST_TIME);
    auto pending = PlayerState::GetString(GameConst::GIFT_PENDING);
    auto gift = pending == "NONE" ? std::nullopt : GiftIn(pending);
    _pendingGift = gift ? RedeemableItem::Create(*gift) : nullptr;
    _requested = PlayerState::GetString(GameConst::GIFT_REQUEST);
    _giftGiver = PlayerState::GetString(GameConst::GIFT_PLAYER);
    OnGiftUpdateEvent.Invoke();
}

// ---------------------------------------------------------------------- The day

void ClanGiftingService::OnUpdate() {
    if (!PlayerState::HasState()) return;
    auto now = CGUtil::GetLocalSeconds();
    // A day that lies further ahead than the next one was noted with a wrong clock.
    if (_resetTime > NextReset(now)) NoteReset(NextReset(now));
    if (_resetTime < now) ResetDay(now);
}

std::int64_t ClanGiftingService::NextReset(std::int64_t now) {
    constexpr std::int64_t hour = 3600, day = 24 * hour;
    int at = std::clamp(GameConfig::instance().ClanGiftResetTime, 0, 23);
    return (now / day + 1) * day + at * hour;
}

void ClanGiftingService::NoteReset(std::int64_t time) {
    _resetTime = time;
    PlayerState::SetValue(GameConst::GIFT_RESET_TIME, Ticks(time));
}

void ClanGiftingService::ResetDay(std::int64_t now) {
    NoteReset(NextReset(now));
    for (auto& gift : GameConfig::instance().ClanGifts) PlayerState::SetValue(UsedKey(gift.Id), 0);
    OnGiftUpdateEvent.Invoke();
}

int ClanGiftingService::RemainingGifts(std::string_view giftId) const {
    auto& config = GameConfig::instance();
    auto* limit = config.ClanGiftLimits.Find(giftId);
    return std::max(0, (limit ? *limit : config.ClanMaxGiftsDefault) - PlayerState::GetInt(UsedKey(giftId)));
}

// ---------------------------------------------------------------------- A wish

std::optional<ClanGiftingService::Clan> ClanGiftingService::OwnClan() {
    auto* access = ServiceManager::QuboClient().GiftingAccess();
    auto clan = access ? ServiceManager::ClanService().MyClan() : nullptr;
    if (!clan) return {};
    return Clan{access, clan->UniqueID};
}

std::int64_t ClanGiftingService::NextRequestTime() const {
    auto latest = CGUtil::GetUTCSeconds() + GameConfig::instance().ClanGiftRequestCooldown;
    return PlayerState::DueTime(GameConst::GIFT_REQUEST_TIME, _requestTime, latest);
}
bool ClanGiftingService::CanRequestGift() const {
    return NextRequestTime() <= CGUtil::GetUTCSeconds() && !_pendingGift;
}

void ClanGiftingService::RequestGift(std::string_view gift, std::function<void(const std::string&)> answer) {
    auto clan = OwnClan();
    // Sent later, it would stand in the chat although the player has read that it failed.
    if (!clan || !Offered(gift) || !DeviceManager::IsDeviceConnectedToNetwork()) return answer({});
    std::string wish(gift);
    clan->access->Request(clan->id, wish, {}, [this, clan, wish, answer](bool success, const Dictionary& data) {
        auto* id = success && data ? data.Find("rid") : nullptr;
        if (id && id->IsText() && !id->Text().empty()) {
            Note(std::string(id->Text()), wish);
            return answer(_requested);
        }
        // The wish may stand in the chat all the same.
        AskForWishes(*clan, [this, before = _requested, answer] { answer(_requested == before ? "" : _requested); });
    });
}

void ClanGiftingService::Note(const std::string& request, const std::string& wish) {
    // Whoever presses again while the server is slow has the same wish.
    if (!_requested.empty() && _requested != request) ServiceManager::ChatService().CancelRequest(_requested);
    PlayerState::SetValue(GameConst::GIFT_REQUEST, request);
    PlayerState::SetValue(GIFT_WISH, wish);
    PlayerState::SetValue(GameConst::GIFT_REQUEST_TIME,
                          Ticks(CGUtil::GetUTCSeconds() + GameConfig::instance().ClanGiftRequestCooldown));
    Load();
}

void ClanGiftingService::FulfillRequest(std::string_view requestId, std::string_view gift,
                                        std::function<void(bool)> answer) {
    auto clan = OwnClan();
    auto* offered = Offered(gift);
    if (!clan || !offered || !DeviceManager::IsDeviceConnectedToNetwork()) return answer(false);
    std::string request(requestId), used = UsedKey(offered->Id);
    clan->access->Fulfill(clan->id, request, [=, this](bool success, const Dictionary&) {
        if (success) {
            PlayerState::IncrementInt(used, 1);
            ServiceManager::ChatService().Fulfill(request);
            // Other wishes for the same can't be helped with any more, perhaps.
            OnGiftUpdateEvent.Invoke();
        }
        answer(success);
    });
}

// ---------------------------------------------------------------------- What was given

void ClanGiftingService::RedeemGift(std::string_view giver, std::string_view requestId, std::string_view gift,
                                    std::function<void(bool)> answer) {
    auto clan = OwnClan();
    if (!clan || gift.empty()) return;
    std::string request(requestId), player(giver), wish(gift);
    clan->access->Accept(clan->id, request, [=, this](bool success, const Dictionary&) {
        auto* offered = success && request == _requested ? Offered(wish) : nullptr;
        if (offered) {
            PlayerState::SetValue(GameConst::GIFT_REQUEST, "");
            PlayerState::SetValue(GameConst::GIFT_PENDING, offered->ColonSeparatedString());
            PlayerState::SetValue(GameConst::GIFT_PLAYER, player);
            Load();
        }
        // The line that told of it doesn't come again.
        if (!success) _askedClan.clear();
        if (answer) answer(success);
    });
}

// The chat needn't show for that, and what a line says of the gift doesn't count.
void ClanGiftingService::OnMessage(const ChatMessageModel& message) {
    if (message.Type != ChatType::ReceiveGift || _requested.empty() || message.Id != _requested) return;
    RedeemGift(message.SenderId, _requested, PlayerState::GetString(GIFT_WISH), {});
}

// The chat brings only the last lines, and the one that tells of the gift may be older.
void ClanGiftingService::AskForMissedGift() {
    auto clan = OwnClan();
    if (clan && clan->id != _askedClan) AskForWishes(*clan, [] {});
}

void ClanGiftingService::AskForWishes(const Clan& clan, const std::function<void()>& then) {
    _askedClan = clan.id;
    clan.access->GetItems(clan.id, [this, then, before = _requested](bool success, const Dictionary& data) {
        // What the player has wished for meanwhile may not be in the list.
        if (success && data && _requested == before)
            TakeWishes(ReadField<gs::data::List>(data, "items", gs::data::List::New()));
        else
            _askedClan.clear();
        then();
    });
}

void ClanGiftingService::TakeWishes(const gs::data::List& wishes) {
    // Each wish takes back the one before, so only the player's last one counts.
    Dictionary last;
    for (const gs::data::Value& entry : wishes) {
        auto wish = entry.AsDictionary();
        if (wish && OtherPlayers::IsLocal(ReadField<std::string>(wish, "from"))) last = wish;
    }
    auto id = last ? ReadField<std::string>(last, "rid") : "";
    auto type = last ? ReadField<std::string>(last, "type") : "";
    bool isMissed = !id.empty() && id != _requested && !ReadField<bool>(last, "accepted") && Offered(type);
    if (isMissed && !_pendingGift) Note(id, type);
    if (_requested.empty()) return;
    for (const gs::data::Value& entry : wishes) {
        auto wish = entry.AsDictionary();
        auto giver = wish ? ReadField<std::string>(wish, "by") : "";
        if (giver.empty() || ReadField<std::string>(wish, "rid") != _requested) continue;
        return RedeemGift(giver, _requested, PlayerState::GetString(GIFT_WISH), {});
    }
}

std::shared_ptr<RedeemableItem> ClanGiftingService::GetPreGameGift() {
    // The next one may lie there already, and not every gift is told of by a line.
    _askedClan.clear();
    auto gift = _pendingGift;
    if (!gift) return nullptr;
    PlayerState::SetValue(GameConst::GIFT_PENDING, "");
    PlayerState::SetValue(GameConst::GIFT_PLAYER, "");
    Load();
    return gift;
}

void ClanGiftingService::AwardPreGameGift() {
    auto giver = _giftGiver;
    if (auto gift = GetPreGameGift()) PlayerState::AddFriendClanGift(gift, giver);
}
