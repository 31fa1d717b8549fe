/*
 * Builds made-up promotions for tests out of test templates and fixed data. PopupOf loads a
 * template and sizes it to the screen, PageEvent puts a full-page popup into an event together
 * with a type and its data, and the makers of queues choose these and link the events through
 * NextEvent. MakerFor turns a trigger into a pointer to a maker, so no template is loaded until
 * the caller calls it. Nothing is kept between calls.
 */
#include "services/client/fake_gs_factory.h"
#include "engine/render/screen.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;
using Event = FakeGSFactory::Event;

// A popup that is so large on a screen of 1080 rows.
static std::shared_ptr<FakePopup> PopupOf(const char* name, int size) {
    auto shown = engine::Resources->Load<Template>(std::string(FakeGSFactory::TEST_CRM_PATH) + name);
    auto popup = std::make_shared<FakePopup>(shown, "click");
    // Both sides take the same share of the screen, so the popup has the screen's proportions: 256
    // at 1920 by 1080 gives about 455 by 256. The multiplication has to come first, because size /
    // 1080 in whole numbers would be 0.
    popup->Width = engine::Screen->Width() * size / 1080;
    popup->Height = engine::Screen->Height() * size / 1080;
    return popup;
}
std::shared_ptr<FakePopup> FakeGSFactory::CreateFakeCrmBadge() { return PopupOf(TEST_CRM_BADGE, 256); }
std::shared_ptr<FakePopup> FakeGSFactory::CreateFakeFullPagePopup() {
    auto popup = PopupOf(TEST_FULL_PAGE_CRM, 500);
    popup->X = engine::Screen->Width() / 2;
    popup->Y = engine::Screen->Height() / 2;
    return popup;
}
std::shared_ptr<Template> FakeGSFactory::GetFakeIAPPopup() {
    return engine::Resources->Load<Template>(std::string(TEST_IAP_PATH).append(TEST_IAP_POPUP));
}

static Event PageEvent(const char* type, Dictionary data = {}) {
    // The popup is made anew for each event, so moving or resizing one doesn't touch the others of
    // a queue.
    return std::make_shared<FakeCustomerRelationshipEvent>(FakeGSFactory::CreateFakeFullPagePopup(), type,
                                                           std::move(data));
}

Event FakeGSFactory::CreateGameLaunchEventQueue() {
    // The type in the data is also the end of "map_badge_click_fizzwhirl", the trigger under which
    // MakerFor finds the page behind the badge. Change them together.
    return std::make_shared<FakeCustomerRelationshipEvent>(CreateFakeCrmBadge(), "map_badge",
                                                           Data::Obj("type", "fizzwhirl"));
}
Event FakeGSFactory::CreateFakeBadgeEventQueue() { return PageEvent("map_badge_click_fizzwhirl"); }

// Without a link nothing is opened.
Event FakeGSFactory::CreateBackToMapEventQueue() {
    return PageEvent("deep_link", Data::Obj("type", "web_url", "url", "https://example.org/a"));
}
Event FakeGSFactory::CreatePlayScreenEventQueue() {
    return PageEvent("deep_link", Data::Obj("type", "web_url", "link", "https://example.org/news"));
}
Event FakeGSFactory::CreateOutOfCurrencySaleEvent() {
    return PageEvent("sale", Data::Obj("package", "currencyTier2", "price", 2.99));
}

Event FakeGSFactory::CreatePopupEventQueue(bool testAll) {
    constexpr const char* links[] = {
        R"({"type": "web_url", "url": "https://example.org/a"})",
        R"({"type": "facebook_connect"})",
        R"({"type": "fire_trigger", "trigger": "test"})",
        R"({"type": "gift_item", "subtype": "Leaves", "amount": 25})",
        R"({"type": "gift_item", "subtype": "Invalid", "amount": 1})",
        R"({"type": "gift_item"})",
        R"({"type": "inbox"})",
        R"({"type": "level", "level": 2})",
        R"({"type": "level", "level": 10000})",
        R"({"type": "level"})",
        R"({"type": "gift_multiple_items",
            "items": [{"subtype": "HardCurrency", "amount": 5}, {"subtype": "Leaves", "amount": 25}]})",
        R"({"type": "settings"})",
        R"({"type": "store_coin"})",
        R"({"type": "store_powerup", "price": 50, "amount": 1, "subtype": "Rocket"})",
        R"({"type": "store_powerup", "price": -10, "amount": -2, "subtype": "Missing"})",
        R"({"type": "world", "world": 1})",
        R"({"type": "world", "world": 999})",
        R"({"type": "world"})",
    };
    auto first = CreateGameLaunchEventQueue();
    auto last = PageEvent("sale", Data::Obj("package", "currencyTier3", "price", 9.99, "type", "sale"));
    // An event owns its successor, so whoever holds the first keeps the whole queue alive. With
    // testAll it has 20 events, the badge, the sale and 18 links; without it the first two.
    first->NextEvent = last;
    if (testAll)
        for (auto link : links) {
            // As last moves on to the new tail, the queue keeps the order of the array.
            last->NextEvent = PageEvent("deep_link", JSON::Parse<Dictionary>(link));
            last = last->NextEvent;
        }
    return first;
}

FakeGSFactory::Maker FakeGSFactory::MakerFor(std::string_view trigger) {
    struct Response {
        std::string_view trigger;
        Maker make;
    };
    // A Maker takes no arguments and a function pointer knows no default ones, so
    // CreatePopupEventQueue can't stand here itself; CreateGameEndEventQueue calls it with testAll
    // set.
    static constexpr Response responses[] = {
        {"back_to_map", CreateBackToMapEventQueue},  {"map_badge_click_fizzwhirl", CreateFakeBadgeEventQueue},
        {"game_launch", CreateGameLaunchEventQueue}, {"play_screen", CreatePlayScreenEventQueue},
        {"end_of_content", CreateGameEndEventQueue}, {"out_of_currency", CreateOutOfCurrencySaleEvent},
        {"map_ready", CreateMapReadyEventQueue},
    };
    // The whole trigger must match, upper and lower case included.
    auto found = std::ranges::find(responses, trigger, &Response::trigger);
    return found == std::end(responses) ? nullptr : found->make;
}
