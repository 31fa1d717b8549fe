/*
 * Checks which promotion links pay, how saved photos are named and written, and that the answer to
 * a shared photo reaches the log. Saving and sharing finish in later frames, so those tests let
 * the engine run before they look at files or log lines.
 */
#include "app/store/offers/promotion.h"
#include "app/store/player_currency.h"
#include "core/log/log_config.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"
#include "engine/render/texture.h"
#include "services/plugins/camera_photo_util.h"
#include "tests/support/game_test.h"

namespace {
class LinksTest : public GameTest {};

TEST_F(LinksTest, ALinkForThisDevicePaysOnce) {
    ReachWorld();
    engine::Device->SetUniqueId("0123456789abcdef");
    Promotion promotion;
    promotion.Rewards = {{"Coins", 25}};
    auto& promotions = GameConfig::instance().Promos;
    for (const char* id : {"one", "two"}) (*promotions)[id] = promotion;
    LogConfig::instance()->AddClass("DeeplinkManager", LogLevel::Debug);
    LogLines log;
    // The links run in this order for one player. Nothing is paid for another device's id, a
    // repeated promo, a missing d, capitals or an unknown name. With both p and promo only one
    // pays, 25 and not 50, and the last entry shows that bare parameters are enough.
    struct {
        const char* link;
        int coins;
    } cases[] = {{"https://a.b/?promo=one&d=fedcba9876543210", 0},
                 {"https://a.b/?promo=one&promo=two&d=0123456789abcdef", 0},
                 {"https://a.b/?promo=one&s=fb0123456789", 0},
                 {"https://a.b/?p=two&promo=one&d=0123456789abcdef", 25},
                 {"HTTPS://A.B/?PROMO=ONE&D=0123456789ABCDEF", 0},
                 {"https://a.b/?promo=unknown&d=0123456789abcdef", 0},
                 {"d=0123456789abcdef&p=two", 25}};
    for (auto [link, coins] : cases) {
        int before = PlayerState::GetCoinCurrency();
        client->Links.CheckHandlers(link);
        EXPECT_EQ(PlayerState::GetCoinCurrency() - before, coins) << link;
        EXPECT_EQ(client->Links.GetUrl(), link);
    }
    auto lines = log.Take();
    // At least one line per link, so that an empty log can't pass the check below.
    EXPECT_GE(lines.size(), std::size(cases));
    // Lower case lets the search find the id from the link in capitals as well.
    for (auto& line : lines) EXPECT_EQ(engine::ToLower(line).find("0123456789"), line.npos) << line;
}

TEST_F(LinksTest, APhotoNeverReplacesAnother) {
    Launch();
    auto photo = [](std::uint8_t shade) { return engine::Texture::FromPixels(1, 1, {shade, shade, shade, 255}); };
    using enum CameraPhotoUtil::Format;
    std::string paths[3];
    // The three names are given out without a frame in between, so they must differ before any
    // file is there.
    for (int i = 0; i < 3; i++) paths[i] = CameraPhotoUtil::SaveScreenShot(*photo(std::uint8_t(i)), RAW);
    engine::RunUntil([&] { return engine::Files->Exists(paths[2]); }, 5);
    EXPECT_TRUE(paths[0].ends_with("/screenshots/critterra_photo_0.raw"));
    engine::Files->Delete(paths[1]);
    // The number 1 is free again after the deletion, yet counting goes on at 3.
    for (const char* next : {"_3.raw", "_4.raw"})
        EXPECT_TRUE(CameraPhotoUtil::SaveScreenShot(*photo(9), RAW).ends_with(next));
    EXPECT_TRUE(CameraPhotoUtil::uniqueFilename(RAW, "Kiwi").ends_with("/Kiwi_photo_0.raw"));
    // The length is given because the text starts with a zero byte, which would otherwise end it.
    EXPECT_EQ(*engine::Files->Read(paths[0]), std::string("\0\0\0\xff", 4));
    EXPECT_EQ(*engine::Files->Read(paths[2]), std::string("\2\2\2\xff", 4));

    // A place where nothing can be written.
    LogLines log;
    // The path goes through a photo as if it were a folder, so the write has to fail.
    CameraPhotoUtil::SaveScreenShot(*photo(1), RAW, "", paths[0] + "/no.raw");
    engine::RunSeconds(0.5f);
    EXPECT_EQ(std::ranges::count_if(log.Take(), [](auto& line) { return line.find("can't be written") != line.npos; }),
              1);
}

TEST_F(LinksTest, WhatThePlayerDecidesAboutASharedPhotoIsHeard) {
    Launch();
    engine::Device->Platform = engine::Platform::Android;
    LogLines log;
    CameraPhotoUtil::ShareScreenShot("a.png");
    engine::RunFrames(2);
    EXPECT_EQ(std::ranges::count(log.Take(), "native share sent"), 1);
}
}
