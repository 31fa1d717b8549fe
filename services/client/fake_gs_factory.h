#pragma once
#include "services/client/fake_crm.h"

// Makes the promotions that tests inside the app work with. Each call makes new ones: the first of a queue, which leads to
// the others by its NextEvent. The game shows only the first; a test can hand it the others one by one.
struct FakeGSFactory {
    using Event = std::shared_ptr<FakeCustomerRelationshipEvent>;

    static constexpr const char* TEST_CRM_PATH = "Menus/TESTING CRM/";
    static constexpr const char* TEST_IAP_PATH = "Menus/TESTING IAP/";
    static constexpr const char* TEST_CRM_BADGE = "TestCrmBadge";
    static constexpr const char* TEST_IAP_POPUP = "TestAppPurchasePopup";
    static constexpr const char* TEST_FULL_PAGE_CRM = "TestFullPageCrm";

    static Event CreateGameLaunchEventQueue();
    static Event CreateMapReadyEventQueue() { return CreateGameLaunchEventQueue(); }
    static Event CreateFakeBadgeEventQueue();
    static Event CreateBackToMapEventQueue();
    static Event CreatePlayScreenEventQueue();
    static Event CreateOutOfCurrencySaleEvent();

    // A badge, an offer for real money and, if all is to be tested, a promotion for each thing that one can ask for: whole
    // ones, incomplete ones and such that ask for what isn't there.
    static Event CreatePopupEventQueue(bool testAll = true);
    static Event CreateGameEndEventQueue() { return CreatePopupEventQueue(); }

    static std::shared_ptr<FakePopup> CreateFakeCrmBadge();
    static std::shared_ptr<FakePopup> CreateFakeFullPagePopup();

    // Null if there is none.
    static std::shared_ptr<Template> GetFakeIAPPopup();

    // The queue that belongs to a trigger. Null for an unknown one.
    using Maker = Event (*)();
    static Maker MakerFor(std::string_view trigger);
};
