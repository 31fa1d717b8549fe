/*
 * Checks what depends on the date, on the device and on files in the content folder: released
 * levels, notices of coming content, the quality tier and the list of bundles. The tests write
 * their own records, set the clock or the device, and then ask the config classes. Clock and
 * device have to be set before the question, since the answers follow from them.
 */
#include "app/config/bundle_config.h"
#include "app/config/content_loader.h"
#include "app/config/content_release_config.h"
#include "app/config/game_config.h"
#include "app/config/quality_config.h"
#include "app/start/content_notifier.h"
#include "engine/platform/device.h"
#include "engine/render/screen.h"
#include "services/notifications/notification_service.h"
#include "services/service_manager.h"
#include "tests/engine/scene/content_folder.h"

namespace {

// Midnight UTC on the first of each month, in seconds. The clock takes milliseconds, hence the
// factor 1000 below.
constexpr std::int64_t march = 1772323200, april = 1775001600; // 2026

class ContentReleaseTest : public ContentFolderTest {
protected:
    // April stands before March to show that the order in the file doesn't decide. One milestone
    // has no date, one has a date that doesn't exist, and March names no level.
    ContentReleaseTest() {
        engine::Time->SetStepped(true);
        Write("ContentReleaseConfig.record", R"({"ContentReleaseConfig": {
            "BaseUnlockedContent": {"MaxLevelUnlockedByMilestone": 10},
            "ContentMilestones": [
                {"Name": "April", "UnlockInfo": {"MaxLevelUnlockedByMilestone": 30}, "Timeline": {"YearMonthDay": [2026, 4, 1]}},
                {"Name": "Some day", "UnlockInfo": {"MaxLevelUnlockedByMilestone": 99}},
                {"Name": "Never", "UnlockInfo": {"MaxLevelUnlockedByMilestone": 99}, "Timeline": {"YearMonthDay": [2026, 2, 30]}},
                {"Name": "March", "Timeline": {"YearMonthDay": [2026, 3, 1], "HourMinuteSecond": [0, 0, 0]}}
            ]}})");
    }
};

TEST_F(ContentReleaseTest, MilestonesReleaseLevelsAtTheirDates) {
    // A milestone counts from the second after its date: at march it is still the base's 10. March
    // then gives 51 without naming a level, and April lowers that to 30, so the latest milestone
    // wins and not the highest level. The undated 99 stays out even at april * 2.
    for (auto [moment, level] :
         {std::pair(march, 10), {march + 1, 51}, {april, 51}, {april + 1, 30}, {april * 2, 30}}) {
        engine::Time->SetWallTime(moment * 1000);
        EXPECT_EQ(ContentLoader::MaxLevel(), level) << moment;
        EXPECT_EQ(ContentLoader::MaxChapter(), GameConfig::instance().MaxReleaseChapter);
    }
    EXPECT_NE(Logged().find("The milestone Never has an impossible date and counts as undated."), std::string::npos);
}

TEST_F(ContentReleaseTest, WhatIsStillToComeIsAnnounced) {
    Write("GameConfig.record",
          R"({"GameConfig": {"Notifications": {"more": {"ImageUrl": "https://example.com/more.png"}}}})");
    ContentNotifier::Register();
    auto& service = dynamic_cast<NotificationService&>(ServiceManager::NotificationService());
    // The handler exists only once Register has run; at() throws otherwise.
    auto& notifier = service.Handlers.at(NotificationCategory::NewContent);
    auto announced = [&](std::int64_t moment) {
        engine::Time->SetWallTime(moment * 1000);
        std::string text;
        for (auto& notice : notifier->SetupNotifications({.NotificationId = "more", .TitleMessage = "levels"}))
            text += std::to_string(notice.DelayInSeconds) + " " + notice.Title + " " + notice.ImageUrl + " ";
        return text;
    };
    // 17 days of 86400 seconds make 1468800. March is past by then and isn't announced.
    EXPECT_EQ(announced(april - 17 * 86400), "1468800 *levels* https://example.com/more.png ");
    // A milestone due at this very moment is no longer to come.
    EXPECT_EQ(announced(april), "");
    EXPECT_EQ(announced(march - 1),
              "2678401 *levels* https://example.com/more.png 1 *levels* https://example.com/more.png ");
}

TEST_F(ContentReleaseTest, EachDeviceGetsItsTier) {
    Write("QualityConfig.record", R"({"QualityConfig": {"UltraHigh": {"Name": "UltraHigh"}, "High": {"Name": "High"},
        "Medium": {"Name": "Medium"}, "Low": {"Name": "Low"}}})");
    struct Case {
        const char* model;
        int apiLevel;
        float density;
        const char* tier;
    };
    // A known model goes before the numbers: SM-G955 is UltraHigh in spite of level 20 and density
    // 100. "My SM-A50" shows that the name may stand inside a longer one. For other phones, level
    // 20 keeps even density 600 at Medium, and 220 is just enough for Medium.
    for (auto& [model, apiLevel, density, tier] : {Case{"moto g(7)", 33, 480, "Medium"},
                                                   {"moto g(5)", 33, 480, "Low"},
                                                   {"My SM-A50", 33, 480, "Low"},
                                                   {"SM-G955", 20, 100, "UltraHigh"},
                                                   {"Phone", 21, 445, "High"},
                                                   {"Phone", 20, 600, "Medium"},
                                                   {"Phone", 33, 220, "Medium"},
                                                   {"Phone", 33, 219.9f, "Low"}}) {
        engine::Device->Model = model;
        engine::Device->ApiLevel = apiLevel;
        engine::Device->ScreenDensity = density;
        // The tier is chosen when the instance is made, so the device has to be described first.
        QualityConfig::CreateInstance();
        EXPECT_EQ(QualityConfig::Current().Name, tier) << model;
        EXPECT_EQ(engine::NameOf(engine::Screen->Quality()), tier);
    }
    engine::Device->ScreenDensity = 500;
    QualityConfig::SetLowPower();
    std::string tiers;
    // Each tier is noted before moving on. The cycle climbs and starts over at Low after
    // UltraHigh.
    for (int i = 0; i < 4; i++) {
        tiers += QualityConfig::Current().Name + " ";
        QualityConfig::Cycle();
    }
    EXPECT_EQ(tiers, "Medium High UltraHigh Low ");
}

TEST_F(ContentReleaseTest, ABrokenListOfBundlesIsEmpty) {
    // The text breaks off inside a key. Even the bundle whose name was already complete isn't
    // kept.
    Write("BundleConfig.json", R"({"bundles": [{"bundleName": "animals", "chap)");
    EXPECT_TRUE(BundleConfig::config().bundles.empty());
    EXPECT_FALSE(BundleConfig::Get("animals"));
    EXPECT_TRUE(Logged().starts_with("Malformed json file."));
}
}
