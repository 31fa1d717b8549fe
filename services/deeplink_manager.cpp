/*
 * Receives the links that open the app and turns those that name a valid promotion into a present.
 * The manager registers with the client once the server's time is known, then logs, keeps and
 * passes on each link. The handler consumes the promotion at once when the device matches, or only
 * after the social network has confirmed the account.
 */
#include "services/deeplink_manager.h"
#include "app/config/game_config.h"
#include "app/store/offers/promotion.h"
#include "app/store/offers/promotion_helper.h"
#include "core/log/log.h"
#include "core/util/text.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"
#include "gs/core/client.h"
#include "gs/core/log/discreet.h"
#include "gs/core/system/deeplink_handlers.h"
#include "gs/core/util/utils.h"
#include "services/qubo_client.h"
#include "services/response_code.h"
#include "services/service_manager.h"
#include "services/social/social_login.h"

DeeplinkManager::DeeplinkManager(gs::Client* client) {
    _handlers.push_back(std::make_unique<IncentiveHandler>());
    // Without a client no links arrive by themselves, but CheckHandlers still works when called
    // directly.
    if (!client) return;
    ServiceManager::QuboClient().ServerTimeDependentCallback(
        this, [this, client] { client->OnDeepLink().Register(this, &DeeplinkManager::CheckHandlers); });
}

// The ids in a link are as good as a password, so the log shows only their ends.
static std::string WithoutIds(std::string_view url) {
    std::string shown;
    for (std::size_t begin = 0; begin < url.size();) {
        // The link is cut at each "?" and "&", so "x?promo=a&d=123" gives "x", "promo=a" and
        // "d=123". The last piece ends at the end of the text, which puts begin beyond it and ends
        // the loop.
        std::size_t end = std::min(url.find_first_of("?&", begin), url.size());
        std::string_view piece = url.substr(begin, end - begin);
        std::string name = engine::ToLower(piece.substr(0, 2));
        bool isId = name == "d=" || name == "s=";
        shown += isId ? name + gs::log::EndOf(piece.substr(2)) : std::string(piece);
        if (end < url.size()) shown += url[end];
        begin = end + 1;
    }
    return shown;
}

void DeeplinkManager::CheckHandlers(const std::string& url) {
    Log::Debug("DeeplinkManager", "url link fired: " + WithoutIds(url));
    _lastUrl = url;
    // A link that can't be read doesn't keep the others from hearing of it.
    for (auto& handler : _handlers) engine::Guard("following a link", [&] { handler->HandleUrl(url); });
}

// ---------------------------------------------------------------------- Presents

static const Promotion* Find(std::string_view id) {
    auto& promotions = GameConfig::instance().Promos;
    return promotions && !id.empty() ? promotions->Find(id) : nullptr;
}

void IncentiveHandler::HandleUrl(const std::string& deepLink) {
    // Keys and values are all in lower case from here on, which is why the device's own id is
    // lowered too before it is compared.
    auto query = gs::util::Utils::ParseQueryString(engine::ToLower(deepLink));
    auto* id = query.Find("promo");
    // "p" counts only when "promo" is absent, not when "promo" names an unknown promotion.
    if (!id) id = query.Find("p");
    auto* promotion = id ? Find(*id) : nullptr;
    if (!promotion || !PromotionHelper::ValidatePromotion(*id, promotion)) return;
    if (promotion->ValidationStyle != PromotionValidationType::Self)
        return Log::Warning("IncentiveHandler", "Unknown promo validation style: {0}", int(promotion->ValidationStyle));
    // A link may carry both ids. If the device's doesn't match, the account still gets its chance.
    auto *device = query.Find("d"), *account = query.Find("s");
    if (device && *device == engine::ToLower(engine::Device->UniqueId()))
        PromotionHelper::Consume(*id, *promotion);
    else if (account && ServiceManager::SocialLogin().IsLoggedIn())
        AskForAccount(*account, *id);
}

void IncentiveHandler::AskForAccount(const std::string& socialId, const std::string& promotionId) {
    auto account = CGUtil::ReplaceAll(socialId, "fb", "");
    ServiceManager::SocialLogin().ValidateId(account, this, [promotionId](ResponseCode answer) {
        // The answer comes later, so the promotion is looked up again by its id instead of holding
        // a pointer into the configuration during the wait.
        auto* promotion = Find(promotionId);
        if (answer == ResponseCode::Ok && promotion) PromotionHelper::Consume(promotionId, *promotion);
    });
}
