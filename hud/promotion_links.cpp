/*
 * Carries out the action that a promotion names. Follow reads the type and branches to a purchase,
 * gifts, a web page, a sign-in or a menu. Gifts and purchased items alike pass through GiftOf,
 * which enforces the limits before PlayerState is asked to add anything. Reward screens wait for
 * WhenWorldIsQuiet, while the settings and the inbox go through OpenInTurn, which waits only in
 * some game states.
 */
#include "hud/promotion_links.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include "board/screens/in_game_menu_controller.h"
#include "core/constants/menus.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/text.h"
#include "engine/platform/services.h"
#include "gs/crm/promotion_limits.h"
#include "gs/data/data.h"
#include "hud/gs_customer_relationship_manager.h"
#include "hud/status_menu.h"
#include "services/service_manager.h"
#include "services/social/social_service.h"
#include "social/social_panel_controller.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"
#include "ui/transition_manager.h"

using gs::data::Data, gs::data::Dictionary, gs::data::List;
using Crm = GSCustomerRelationshipManager;
using Rewards = std::vector<std::shared_ptr<RedeemableItem>>;

// The same as for letters from the makers.
static constexpr int mostKinds = 10, mostOfAKind = 1440;

// Null for what can't be given.
static std::shared_ptr<RedeemableItem> GiftOf(const Dictionary& data) {
    // Read as text, so that a bad amount can be logged as it came. It then goes on as 0, and the
    // check below accepts only 1 to 1440: 1440 passes, 1441 gives null.
    auto text = Data::Opt<std::string>(data, "amount");
    auto amount = gs::data::TryConvert<int>(text);
    if (!amount) Log::Error(typeid(Crm), "invalid amount for gift_item: " + text);
    auto gift = RedeemableItem::Create(Data::Opt<std::string>(data, "subtype"), amount.value_or(0));
    // An unknown subtype is recognized by its class, since Create answers with a
    // NullRedeemableItem for it.
    bool isKnown = !dynamic_cast<NullRedeemableItem*>(gift.get());
    if (isKnown && gift->Amount() >= 1 && gift->Amount() <= mostOfAKind) return gift;
    Log::Warning(typeid(Crm), "A promotion can't give " + gift->ToString());
    return nullptr;
}

// Keeps the order and skips entries that are incomplete or refused. Only accepted gifts count
// towards the limit of 10: if 2 of 12 entries are refused, the other 10 are all given, while an
// eleventh good one is dropped without a log line.
Rewards PromotionLinks::getGifts(const List& items) {
    Rewards gifts;
    for (const gs::data::Value& item : items) {
        auto data = item.AsDictionary();
        if (!data || !data.Has("amount") || !data.Has("subtype")) continue;
        auto gift = gifts.size() < mostKinds ? GiftOf(data) : nullptr;
        if (gift) gifts.push_back(gift);
    }
    return gifts;
}

// Adds the gifts without a reward screen, for links that already lead the player elsewhere.
static void Give(const Rewards& gifts, const char* reason) {
    if (!gifts.empty()) PlayerState::AddGameBonus(gifts, reason, false);
}

// Around a level the rewards would open below its screens.
static void ShowInTurn(const RewardsToShow& rewards) {
    WhenWorldIsQuiet([rewards] { GameManager->PushState(std::make_shared<ActionRewardsMenu>(rewards)); });
}
static void GiveAndShow(const Rewards& gifts, const char* reason) {
    // The screen appears only if the bonus was really added, so it never shows gifts that
    // PlayerState has refused.
    if (gifts.empty() || !PlayerState::AddGameBonus(gifts, reason, false)) return;
    ShowInTurn({.Rewards = gifts, .Title = Localizer::Key("admin_gift")});
}

// Something for coins.
static bool Buy(const Dictionary& data) {
    int price = Data::Opt<int>(data, "price");
    // A price below 1 is refused, so a promotion can't use the shop to hand something out for
    // nothing.
    if (!data.Has("subtype") || price < 1) return false;
    auto item = GiftOf(data);
    if (!item) return false;
    if (PlayerState::Exchange(Crm::CRM_POWERUP_EXCHANGE_ID, ResourceType::Coins, price, {item})) {
        ShowInTurn({.Rewards = {item}, .AreFound = true});
        return true;
    }
    // A warning also opens the leaves that cover the way out of a level.
    if (PlayerState::GetCoinCurrency() < price)
        MenuManager->PushMenuState(GameConst::Menu_OutOfCoinsMenu, GameStateGroup::WARNING);
    // Also reached when the exchange fails although there are coins enough. Then no menu opens.
    return false;
}

// Signs in to the social network, which may bring gifts.
static void Connect(const Dictionary& data) {
    auto& service = ServiceManager::SocialService();
    // An open waiting menu means that something is already under way, so no second login starts.
    // Someone already connected gets no gifts from here.
    if (service.IsSocialConnected() || MenuManager->GetMenu(GameConst::Menu_WaitingMenu)) return;
    MenuManager->PushMenu(GameConst::Menu_WaitingMenu, true);
    // The list is taken out now and kept by the callback, because data is only a reference and may
    // be gone when the login answers. Every result goes to HandleResult, but only Ok brings the
    // gifts.
    service.Login(SocialReferenceType::Crm, [items = Data::Opt<List>(data, "items")](auto& result) {
        MenuManager->HideWaitingMenu();
        ServiceManager::SocialService().HandleResult(result, false);
        if (items && result && result->Status == ResponseCode::Ok)
            Give(PromotionLinks::getGifts(items), Crm::CRM_FB_CONNECT_INCENTIVE);
    });
}

// Between two screens nobody would see them.
static void OpenSettings() {
    if (TransitionManager::HasTransition()) return;
    // In a level the settings are reached through its pause menu. In states not named here, such
    // as TITLE, nothing happens.
    auto state = GameManager->State();
    if (state == GameState::WORLD || state == GameState::SOCIALPANEL) {
        MenuManager->PushMenuState(GameConst::Menu_SettingsMenu, GameStateGroup::WORLD);
    } else if (state == GameState::BOARD) {
        if (auto level = engine::FindComponent<InGameMenuController>()) level->PausePressed();
    }
}

static void OpenInbox() {
    auto buttons = StatusMenu::instance();
    // Only the world has this way to the messages. OpenInTurn calls this at once on the board,
    // where the test fails and the link is dropped, not kept for later.
    if (GameManager->State() == GameState::WORLD && buttons && buttons->SocialPanel)
        buttons->SocialPanel->MessagesButtonPressed();
}

// In the world a message may stand open, or a link lead away as soon as the promotions are over.
static void OpenInTurn(void (*open)()) {
    // In these states open runs immediately. In the others it may run much later, so it must look
    // at the game state again itself, as both functions passed here do.
    constexpr GameState elsewhere[] = {GameState::TITLE, GameState::SOCIALPANEL, GameState::BOARD};
    if (std::ranges::find(elsewhere, GameManager->State()) != std::end(elsewhere))
        open();
    else
        WhenWorldIsQuiet(open);
}

void PromotionLinks::Open(const Dictionary& data) {
    // The link is tested twice. One that passes only together with its appScheme goes to the
    // platform's browser service, one that passes without it goes to OpenUrl, and one that fails
    // with it is logged and dropped.
    auto link = Data::Opt<std::string>(data, "link");
    // The SDK has left out the address of an app that isn't installed.
    if (!gs::crm::MayOpen(link, Data::Opt<std::string>(data, "appScheme")))
        Log::Warning(typeid(Crm), "A promotion leads to no page");
    else if (gs::crm::MayOpen(link, {}))
        CGUtil::OpenUrl(link);
    else
        engine::Services->Browser->Open(link);
}

// Only a purchase that didn't happen answers false. Other types answer true, even if they are
// unknown or lack what they need.
bool PromotionLinks::Follow(const Dictionary& data) {
    // Null data gives an empty type and so ends in the first branch, before anything reads from
    // it.
    auto type = data ? Data::Opt<std::string>(data, "type") : "";
    auto items = data ? Data::Opt<List>(data, "items") : nullptr;
    if (type.empty()) {
        Log::Error(typeid(Crm), "deep_link missing inner type element");
    } else if (type == "store_powerup" || type == "store.powerup") {
        return Buy(data);
    } else if (type == "web_url") {
        // Without a link the gifts are left out as well.
        if (!data.Has("link")) return true;
        Open(data);
        if (items) Give(getGifts(items), Crm::CRM_WEBURL_INCENTIVE);
    } else if (type == "facebook_connect") {
        Connect(data);
    } else if (type == "settings") {
        OpenInTurn(&OpenSettings);
    } else if (type == "inbox") {
        OpenInTurn(&OpenInbox);
    } else if (type == "gift_item") {
        // A single gift has its subtype and amount in data itself. Wrapped in a list, it passes
        // the same checks as several gifts.
        if (data.Has("subtype") && data.Has("amount")) GiveAndShow(getGifts(Data::Arr(data)), Crm::CRM_GIFT_ITEM);
    } else if (type == "gift_multiple_items" || type == "gift_multi_items") {
        if (items) GiveAndShow(getGifts(items), Crm::CRM_GIFT_MULTI_ITEM);
    } else {
        // Known types that need nothing done here. They are listed only to keep them out of the
        // error log.
        constexpr std::string_view withoutAction[] = {"fire_trigger", "store_coin", "store.coin", "world", "level"};
        if (std::ranges::find(withoutAction, type) == std::end(withoutAction))
            Log::Error(typeid(Crm), "unknown deep_link type: " + type);
    }
    return true;
}
