/*
 * Builds named events from moments in the game and sends them to the Qubo client. A typical method
 * passes alternating keys and values to Track, adding the next level, the room or the coins as
 * they stand at that moment. Track turns texts without data into nulls and packs everything into a
 * list. trackEventInternal then checks that list, makes a dictionary of it, sends it and writes it
 * to the log. GameBalance fills its list by itself, because its keys vary at run time.
 * TutorialStep also leaves a mark in PlayerState, so that a step is told once.
 */
#include "services/analytics/gs_analytics.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/game_config.h"
#include "app/config/local_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "core/log/log.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "gs/core/log/discreet.h"
#include "gs/data/format.h"
#include "services/analytics/round_info.h"
#include "services/plugins/tavik_manager.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/social/mail_service.h"
#include "services/social/social_service.h"

using gs::data::Data;
using gs::data::Dictionary;
using gs::data::List;

// Nothing below refers to these two objects. They are here for what their constructors do when the
// program sets up its statics, so they are not dead code.
static const Register<GSAnalytics> registered("GSAnalytics");
static const DefaultService<IAnalytics, GSAnalytics> usual("Analytics");

// Both are defined here and not in the header, where RoundInfo is only declared: the unique_ptr
// that holds it needs the full type to delete it.
GSAnalytics::GSAnalytics() = default;
GSAnalytics::~GSAnalytics() = default;

// ---------------------------------------------------------------------- The way of an event

// Empty if the list is as it should be.
static std::string FaultsIn(const List& parameters) {
    if (!parameters) return "(Parameter list is null)";
    std::string nulls;
    bool isKeyMissing = false;
    for (std::size_t i = 0; i < parameters.Count(); i++) {
        // Nulls are noted at both keys and values, but a null value alone is no fault: ("a", null)
        // passes.
        if (!parameters[i].IsNull()) continue;
        nulls += gs::data::Format("(Parameter {0} is null)", i);
        // Keys stand at even places, so only a null there spoils the list.
        isKeyMissing |= i % 2 == 0;
    }
    bool isOdd = parameters.Count() % 2;
    if (!isKeyMissing && !isOdd) return {};
    // For (null, 1, "b", null) the text names parameters 0 and 3. The message about an odd count
    // appears only when there is no null to name.
    return nulls.empty() ? "(Parameter list is odd.  Needs one parameter type per value.)" : nulls;
}

// Whoever makes the game can collect the steps that a new player goes through.
static void RecordStep(const std::string& line) {
    auto config = LocalConfig::instance();
    // Without a config, or with the switch off, no file is touched.
    if (!config || !config->RecordGameSteps) return;
    engine::FileWriter(engine::Files->Persistent() + "/GameTutSteps.txt", true).Write(line + "\n");
}

void GSAnalytics::trackEventInternal(std::string_view eventId, const List& parameters) {
    // Has to come before the loop below, which reads parameters[i + 1] and relies on an even count
    // and on keys that are not null.
    if (auto faults = FaultsIn(parameters); !faults.empty()) return Log::Error(this, "Parameter list error:" + faults);
    auto values = Dictionary::New(parameters.Count() / 2);
    // A key that comes twice keeps its later value.
    for (std::size_t i = 0; i < parameters.Count(); i += 2) values.Set(parameters[i].Text(), parameters[i + 1]);
    // The client adds to the values, and the line tells that, too.
    ServiceManager::QuboClient().TrackEvent(eventId, values);
    // A lambda, so that the text is put together only if the log or the step file wants it. It
    // refers to the values and must run after TrackEvent to show what was added.
    auto line = [&] { return "Analytics event triggered: " + std::string(eventId) + "\n" + gs::log::Discreet(values); };
    if (Log::CanLog(this, LogLevel::Debug)) Log::Debug(this, line());
    if (eventId == "GAME_TUTORIALSTEP") RecordStep(line());
}

std::string GSAnalytics::LevelCd() {
    // With 41 as the highest completed level this gives "42", within the limits of ClampLevel. It
    // follows the player's progress, not the level in play, so a replay of level 5 still reports
    // 42.
    return std::to_string(GameConfig::ClampLevel(PlayerState::MaxLevelCompleted() + 1));
}
// Outside a level this is an empty text, which Track sends as a text and not as null.
std::string GSAnalytics::RoomId() { return GameManager->CurrentLevel ? GameManager->CurrentLevel->Name() : ""; }
std::string GSAnalytics::AttemptsAt(int levelNumber) {
    // A level without a record, or with no attempts yet, gives an empty text instead of "0".
    auto record = PlayerState::GetLevelRecord(levelNumber);
    return record && record->Attempts > 0 ? std::to_string(record->Attempts) : "";
}
std::string GSAnalytics::RoundId() {
    // Outside a level the record of number 0 is looked up, which gives an empty text if there is
    // none.
    return AttemptsAt(GameManager->CurrentLevel ? GameManager->CurrentLevel->Num : 0);
}
int GSAnalytics::Coins() { return PlayerState::GetCoinCurrency(); }

// ---------------------------------------------------------------------- The app

void GSAnalytics::AppInitStart() { Track("APP_INIT_START"); }
void GSAnalytics::AppInitEnd() { Track("APP_INIT_END"); }

void GSAnalytics::AppTimeSpan(Text name, double seconds) {
    // Whole milliseconds, cut and not rounded: 1.2345 seconds become "1234".
    Track("APP_TIMESPAN", "item_id", name, "timespan", std::to_string(std::int64_t(seconds * 1000)));
}
void GSAnalytics::AppConfig(Text kind, Text value) { Track("APP_CONFIG", "config_id", kind, "config_val", value); }

void GSAnalytics::SessionData(SessionType type, Text clientId, Text locale, Text tokenId, Text advertiserId) {
    // The number of the Reachability value picks the name, so the order here must match that enum:
    // 1 gives ReachableViaCarrierDataNetwork. A new enum value needs an entry here as well.
    constexpr const char* connections[] = {"NotReachable", "ReachableViaCarrierDataNetwork",
                                           "ReachableViaLocalAreaNetwork"};
    Track("SESSION_DATA", "session_type", engine::NameOf(type), "backend_id", clientId, "token_id", tokenId, "tavik",
          TavikManager::Get(), "loc", locale, "advertiser_id", advertiserId, "connection_type",
          connections[int(engine::Device->Reachability)]);
}
void GSAnalytics::AppError(Text errorCode, Text errorDescription) {
    Track("APP_ERROR", "error_cd", errorCode, "error_desc", errorDescription, "external_error_cd", 0);
}

void GSAnalytics::AppPopupShowed(Text popupCode, Text popupSource) {
    Track("APP_POPUP_SHOWED", "popup_cd", popupCode, "level_cd", LevelCd(), "src", popupSource);
}
void GSAnalytics::AppPopupClicked(Text popupCode, Text click) {
    Track("APP_POPUP_CLICKED", "popup_cd", popupCode, "click_cd", click, "level_cd", LevelCd());
}
// The same event as the overload above, with the product added and the click taken from an enum
// instead of free text.
void GSAnalytics::AppPopupClicked(Text popupCode, Text product, ClickType click) {
    Track("APP_POPUP_CLICKED", "popup_cd", popupCode, "product_sku", product, "click_cd", engine::NameOf(click),
          "level_cd", LevelCd());
}

void GSAnalytics::AppItemShowed(Text item) {
    Track("APP_ITEM_SHOWED", "item_id", item, "level_cd", LevelCd(), "room_id", RoomId());
}
void GSAnalytics::AppItemClicked(Text item) {
    Track("APP_ITEM_CLICKED", "item_id", item, "level_cd", LevelCd(), "room_id", RoomId());
}
void GSAnalytics::AppItemClickedWithData(Text item, const Dictionary& data) {
    Track("APP_ITEM_CLICKED", "item_id", item, "level_cd", LevelCd(), "room_id", RoomId(), "data_params", data);
}

void GSAnalytics::AppItemLoadStart(Text item) {
    // An empty name means that there is nothing to load, so no start is told.
    if (!item.empty()) Track("APP_ITEMLOAD_START", "item_id", item, "level_cd", LevelCd());
}
void GSAnalytics::AppItemLoadEnd(int levelNumber) {
    // The number is sent as text, so that item_id has the same type as in the other overload.
    // There is no response here.
    Track("APP_ITEMLOAD_END", "item_id", std::to_string(levelNumber), "level_cd", LevelCd());
}
void GSAnalytics::AppItemLoadEnd(Text item, bool didLoad) {
    Track("APP_ITEMLOAD_END", "item_id", item, "response", didLoad ? "y" : "n", "level_cd", LevelCd());
}

// ---------------------------------------------------------------------- The story

void GSAnalytics::TutorialStep(Text step, Text source) {
    // Names of steps can hold dots, and are no paths.
    auto told = StateKey("tracking.funnel", step);
    // The mark depends on the step alone: the same step from another source sends nothing.
    if (PlayerState::HasValue(told)) return;
    Track("GAME_TUTORIALSTEP", "tutorial_name", step, "src", source, "level_cd", LevelCd(), "room_id", RoomId());
    // Set once the event has been handed over. Track returns no result, so the mark doesn't tell
    // whether the event was accepted.
    PlayerState::SetValue(told, 1);
}

void GSAnalytics::ProceduralEnded(Text storyName, int numSkips) {
    // The number of skips travels as click_cd, where other popups send the name of a click.
    Track("APP_POPUP_CLICKED", "popup_cd", "taptoskip_procedural_end", "story_name", storyName, "click_cd", numSkips,
          "level_cd", LevelCd());
}
void GSAnalytics::ChoiceSelected(Text taskId, int index, bool firstTime) {
    Track("APP_POPUP_CLICKED", "popup_cd", "choiceSelected_" + std::string(taskId), "click_cd", std::to_string(index),
          "src", firstTime, "level_cd", LevelCd());
}
void GSAnalytics::ChoiceSaved(Text taskId, int index, bool firstTime) {
    auto saved = "choiceSaved_" + std::string(taskId);
    Track("APP_POPUP_CLICKED", "popup_cd", saved, "click_cd", std::to_string(index), "src", firstTime, "level_cd",
          LevelCd());
    // A first choice also counts as a step of the tutorial, under the same name as the popup: task
    // "bench" gives "choiceSaved_bench". TutorialStep drops it if that step was told before.
    if (firstTime) TutorialStep(saved, "customize");
}
void GSAnalytics::CutsceneEnded(Text cutscene, bool skipped, double completion) {
    // The share is sent as text with two decimals: 0.5 becomes "0.50".
    Track("APP_POPUP_CLICKED", "popup_cd", "taptoskip_cutscene_end", "cutscene_name", cutscene, "click_cd", skipped,
          "completion", gs::data::Format("{0:0.00}", completion), "level_cd", LevelCd());
}
void GSAnalytics::TaskUpgradeButtonPressed(int parkIndex, Text task, Text animal, int index) {
    // AnimalFavorited reports the same popup_cd; click_cd, "task" here and "favorite" there, tells
    // the two apart.
    Track("APP_POPUP_CLICKED", "park", std::to_string(parkIndex), "task", task, "animal", animal, "index",
          std::to_string(index), "popup_cd", "MultiTaskMenu", "click_cd", "task", "level_cd", LevelCd());
}

// ---------------------------------------------------------------------- Animals

void GSAnalytics::AnimalUnlocked(Text animal) {
    // The prefix sets animals apart from outfits, which UnlockOutfit sends in the same event under
    // their plain names.
    Track("GAME_ITEMUNLOCK", "item_id", "Animal_" + std::string(animal), "level_cd", LevelCd(), "room_id", RoomId());
}
void GSAnalytics::AnimalFavorited(Text animal, Text before) {
    // The change is nested as a tree under data_params, so it takes one key of the event. These
    // two texts go straight to Data::Obj and not through Sent.
    Track("APP_POPUP_CLICKED", "popup_cd", "MultiTaskMenu", "click_cd", "favorite", "item_id",
          "favorite_" + std::string(animal), "level_cd", LevelCd(), "room_id", RoomId(), "data_params",
          Data::Obj("transition_to", animal, "transition_from", before));
}
void GSAnalytics::AnimalRankAchievement(Text animal, int rank) {
    // Animal "lion" at rank 3 gives "lion_rank_3".
    Track("GAME_ACHIEVEMENT", "level_cd", LevelCd(), "room_id", RoomId(), "achievement_id",
          gs::data::Format("{0}_rank_{1}", animal, rank));
}
void GSAnalytics::AnimalDecorationAchievement(Text animal, int decoration) {
    Track("GAME_ACHIEVEMENT", "level_cd", LevelCd(), "room_id", RoomId(), "achievement_id",
          gs::data::Format("{0}_decoration_{1}", animal, decoration));
}
void GSAnalytics::AnimalCollectionSelected(Text animal) {
    Track("APP_ITEM_CLICKED", "item_id", "AnimalInteract", "animal", animal, "level_cd", LevelCd(), "room_id",
          RoomId());
}
void GSAnalytics::InteractEnded(Text interaction, bool skipped) {
    Track("APP_POPUP_CLICKED", "popup_cd", "taptoskip_interact_end", "interaction_id", interaction, "click_cd", skipped,
          "level_cd", LevelCd());
}
void GSAnalytics::HatSelected(Text animal, Text hat, bool on) {
    Track("APP_ITEM_CLICKED", "item_id", hat, "animal", animal, "on", on, "level_cd", LevelCd(), "room_id", RoomId());
}
void GSAnalytics::UnlockOutfit(int id) {
    auto* outfit = AnimalOutfitConfig::Find(id);
    // An id that the config doesn't know still sends the event, with an empty item_id.
    Track("GAME_ITEMUNLOCK", "item_id", outfit ? outfit->Name : "", "level_cd", LevelCd(), "room_id", RoomId());
}

// ---------------------------------------------------------------------- Belongings

void GSAnalytics::GameBalance(const Dictionary& balance) {
    auto parameters = Data::Arr("hc_bal", Coins(), "level_cd", LevelCd(), "room_id", RoomId());
    // Without a balance the event still goes out with the coins, but without jsize and jitem_bal.
    // GameUserState and SoftLaunchTransition send nothing in that case.
    if (balance)
        for (const gs::data::Value& value : Data::Arr("jsize", int(balance.Count()), "jitem_bal", balance))
            parameters.Add(value);
    trackEventInternal("GAME_BALANCE", parameters);
}
void GSAnalytics::GameUserState(const Dictionary& state) {
    if (state) Track("GAME_USER_STATE", "jsize", int(state.Count()), "jitem_bal", state);
}
void GSAnalytics::SoftLaunchTransition(const Dictionary& previous) {
    if (previous)
        Track("SOFT_LAUNCH_TRANSITION", "level_cd", LevelCd(), "hc_bal", Coins(), "jsize", int(previous.Count()),
              "jitem_prev", previous);
}

void GSAnalytics::GameBonusWithCurrency(Text addReason, ResourceType currency, int amount) {
    bool isHard = currency == ResourceType::Coins;
    // Another currency is only reported in the log. The event is sent all the same, under that
    // currency's name, while hc_bal still tells the coins.
    if (!isHard) Log::Error(this, "we should ONLY be logging GameBonusWithCurrency for hard currency");
    auto name = isHard ? "coins" : engine::NameOf(currency);
    Track("GAME_BONUS", "item_id", name, "level_cd", LevelCd(), "currency_cd", name, "amount", amount, "item_qty", 1,
          "hc_bal", Coins(), "bundle_id", addReason);
}

// The details must be whole pairs of key and value. An odd number of them makes the whole list
// odd, and trackEventInternal refuses it. The empty currency and amount keep the keys of
// GameBonusWithCurrency present. As the body is here and not in the header, other files can't
// instantiate it.
template <class... T> void GSAnalytics::TrackBonus(Text bundleId, Text itemId, int itemAmount, const T&... details) {
    Track("GAME_BONUS", "bundle_id", bundleId, "item_id", itemId, "item_qty", itemAmount, details..., "room_id",
          RoomId(), "level_cd", LevelCd(), "currency_cd", "", "amount", "", "hc_bal", Coins());
}
void GSAnalytics::GameBonusWithoutCurrency(Text bundleId, Text itemId, int itemAmount) {
    TrackBonus(bundleId, itemId, itemAmount);
}
void GSAnalytics::GameBonusWithoutCurrency(Text bundleId, Text itemId, int itemAmount, int balance) {
    TrackBonus(bundleId, itemId, itemAmount, "item_bal", balance);
}
void GSAnalytics::GameBonusWithDuration(Text bundleId, Text itemId, int itemAmount, int duration) {
    TrackBonus(bundleId, itemId, itemAmount, "duration", duration);
}
void GSAnalytics::GameBonusFromCalendar(Text bundleId, Text itemId, int itemAmount, int balance, int day) {
    TrackBonus(bundleId, itemId, itemAmount, "item_bal", balance, "day", day);
}
void GSAnalytics::RevealTile(int index) {
    // The tile is told by the name alone, as "RevealTile_7" for index 7; there is no bundle_id.
    Track("GAME_BONUS", "item_id", "RevealTile_" + std::to_string(index), "item_qty", 1, "room_id", RoomId(),
          "level_cd", LevelCd(), "currency_cd", "", "amount", "", "hc_bal", Coins());
}

void GSAnalytics::GameAchievement(Text achievementId, Text itemId, Text amount) {
    // The item goes under currency_cd, and the amount is a text that is passed on as it is.
    Track("GAME_ACHIEVEMENT", "currency_cd", itemId, "amount", amount, "level_cd", LevelCd(), "room_id", RoomId(),
          "achievement_id", achievementId);
}
void GSAnalytics::GameSpendResource(Text exchangeId, Text type, int amount, int balance) {
    Track("GAME_POWERUP", "item_id", type, "level_cd", LevelCd(), "room_id", RoomId(), "round_id", RoundId(),
          "item_bal", balance, "item_qty", amount, "bundle_id", exchangeId, "hc_bal", Coins());
}
// The resource type has no name because it isn't used: the cost is reported in coins whatever is
// passed.
void GSAnalytics::GameItemBuy(ResourceType, int currencyCost, Text itemId, int itemAmount, int itemBalance,
                              Text bundleId) {
    Track("GAME_ITEMBUY", "currency_cd", "coins", "amount", currencyCost, "item_id", itemId, "level_cd", LevelCd(),
          "room_id", RoomId(), "round_id", RoundId(), "hc_bal", Coins(), "bundle_id", bundleId, "item_qty", itemAmount,
          "item_bal", itemBalance);
}
void GSAnalytics::PregameBooster(PregameItemType pregameItem) {
    // The quantity is fixed at 1. The balance is read during the call, so it depends on the caller
    // whether this use is already taken off.
    Track("GAME_POWERUP", "item_id", engine::NameOf(pregameItem), "level_cd", LevelCd(), "room_id", RoomId(),
          "round_id", RoundId(), "item_bal", InventoryManager::GetPregameBoosters(pregameItem), "item_qty", 1,
          "unlimited", InventoryManager::GetUnlimitedPregameUsage(pregameItem), "hc_bal", Coins());
}
void GSAnalytics::LevelUp(int level) {
    // The attempts belong to the level that is passed in. RoundId would take those of the level in
    // play, which may be another one or none.
    Track("LEVEL_UP", "room_id", RoomId(), "round_id", AttemptsAt(level), "level_cd", LevelCd(), "hc_bal", Coins());
}

// ---------------------------------------------------------------------- Friends

void GSAnalytics::SocialClick(SocialReferenceType reference) {
    Track("SOCIAL_CLICK", "social_ref", engine::NameOf(reference), "room_id", RoomId(), "level_cd", LevelCd());
}
void GSAnalytics::SocialConnectStart(SocialReferenceType reference) {
    Track("SOCIAL_CONNECT_START", "social_ref", engine::NameOf(reference), "room_id", RoomId(), "level_cd", LevelCd());
}
void GSAnalytics::SocialConnect(SocialNetworkType network, Text networkId, Text userName, Text userEmail,
                                SocialReferenceType reference, Text lastInviteRequestId) {
    // The player's id goes under facebook_id for every network; network_id tells which one it
    // belongs to.
    Track("SOCIAL_CONNECT", "network_id", engine::NameOf(network), "facebook_id", networkId, "user_name", userName,
          "user_email", userEmail, "social_ref", engine::NameOf(reference), "last_invite_request_id",
          lastInviteRequestId, "room_id", RoomId(), "level_cd", LevelCd());
}
void GSAnalytics::SocialInvite(const std::vector<std::string>& friendIds, Text requestId) {
    // One event per friend, tied together by the request id. An empty list sends nothing.
    for (auto& friendId : friendIds)
        Track("SOCIAL_INVITE", "level_cd", LevelCd(), "room_id", RoomId(), "request_id", requestId, "recipient_id",
              friendId);
}
void GSAnalytics::SocialAskGift(const std::vector<std::string>& friendIds, Text itemId, int amount, Text requestId) {
    // Catches a text without data, not an empty one: "" passes and is sent. The check stands
    // before the loop, so one warning covers all friends.
    if (!itemId.data()) return Log::Warning(this, "Gift is null!");
    for (auto& friendId : friendIds)
        Track("SOCIAL_ASKGIFT", "gift_id", itemId, "recipient_id", friendId, "currency_cd", itemId, "amount", amount,
              "level_cd", LevelCd(), "room_id", RoomId(), "request_id", requestId);
}
// The request id comes before the item here, but last in SocialAskGift. Both are Text, so the
// compiler won't notice if a caller swaps them.
void GSAnalytics::SocialSendGift(const std::vector<std::string>& friendIds, Text requestId, Text itemId, int amount) {
    if (!itemId.data()) return Log::Warning(this, "Gift is null!");
    for (auto& friendId : friendIds)
        Track("SOCIAL_SENDGIFT", "gift_id", itemId, "recipient_id", friendId, "room_id", RoomId(), "amount", amount,
              "level_cd", LevelCd(), "request_id", requestId);
}
void GSAnalytics::SocialReceiveGift(Text senderId, Text itemId, int amount) {
    // Only the sender is required; an item without data is sent as null.
    if (!senderId.data()) return Log::Warning(this, "Sender is null!");
    Track("SOCIAL_RECEIVEGIFT", "gift_id", itemId, "sender_id", senderId, "currency_cd", itemId, "amount", amount,
          "level_cd", LevelCd(), "room_id", RoomId(), "inbox_size", ServiceManager::Mail().Count(), "hc_bal", Coins());
}
void GSAnalytics::SocialShare(SocialShareType type) {
    Track("SOCIAL_SHARE", "share_type_cd", engine::NameOf(type), "level_cd", LevelCd(), "room_id", RoomId());
}
