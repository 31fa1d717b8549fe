#include "engine/base/text.h"
#include "engine/platform/app.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/ui/gui.h"
#include "engine/ui/image.h"
#include "gs/config/configurationv2/hardcoded_configuration_v2.h"
#include "gs/crm/popup/popup_factory.h"
#include "gs/crm/promotion_limits.h"
#include "gs/crm/v2/customer_relationship_event.h"
#include "gs/crm/v2/kivo_customer_relationship_manager.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/sdk_lines.h"
#include <fstream>
#include <random>

using namespace gs;

namespace {

// In milliseconds, like the wall clock and the cooldowns.
constexpr std::int64_t Day = 86'400'000;

// A PNG of one colour.
std::string Png(int width, int height) {
    // Four bytes a pixel, all 255, which is opaque white.
    std::vector<std::uint8_t> pixels(std::size_t(width * height * 4), 255);
    return engine::EncodePng(*engine::Texture::FromPixels(width, height, pixels));
}

// An app whose promotions come from the stand-in server.
class PromotionsTest : public ConnectedTest {
protected:
    PromotionsTest() {
        // Counts the questions for promotions. A test that sets Disturb itself gives up this
        // count.
        Disturb = [this](const std::string& name, ::backend::HttpAnswer&) { asks += name.starts_with("check"); };
    }
    void Write(const std::string& name, const std::string& text) {
        // A file stream creates no directories, so they have to be there first. The name begins
        // with a slash.
        std::filesystem::create_directories(std::filesystem::path(folder + "/backend" + name).parent_path());
        std::ofstream(folder + "/backend" + name, std::ios::binary) << text;
    }
    void StartPromoted() {
        auto descriptor = Descriptor();
        Data::Set(descriptor, "crm.url", Url());
        // Has to be done before Start, which makes the services from this descriptor. The settings
        // are handed over again at each start.
        if (!hasContentSets) {
            auto classes = Data::Get<data::Dictionary>(descriptor, "di");
            classes.Set("gs.util.GSGameObjectFactory", "gs.util.KivoGameObjectFactory");
            classes.Set("gs.configurationv2.ConfigurationV2", "gs.configurationv2.InjectableHardcodedConfigurationV2");
            configurationv2::InjectableHardcodedConfigurationV2::SetNextGsRoot(
                Data::Obj("cache", Data::Obj("enabled", true, "maxUsage", 1'000'000)));
        }
        Start(descriptor);
        // The rules and links below refer to state.coins and expect 70.
        Set("coins", 70);
        engine::RunSeconds(5);
    }
    crm::KivoCustomerRelationshipManager& Manager() {
        // parseResponse is reached through the class itself. The cast throws if another manager
        // was chosen.
        return dynamic_cast<crm::KivoCustomerRelationshipManager&>(Api().CRM());
    }

    // Hands the client an answer with these events and triggers.
    void Answer(const std::string& events, const std::string& triggers = R"("t": {"type": "seq", "events": ["e"]})") {
        // The counts of the user are empty, so an answer brings no earlier showings with it.
        // Without other triggers, "t" leads to the event "e".
        Manager().parseResponse(R"({"user": {"total": {}, "cooldowns": {}, "completes": {}}, "events": {)" + events +
                                R"(}, "triggers": {)" + triggers + "}}");
    }

    // The ids that a trigger brings, or "-".
    std::string Next(const char* trigger = "t") {
        auto event = Api().CRM().checkForEvent(trigger);
        // hasNext does more than ask: it moves to the next promotion, which is what ends this
        // loop. A row of a and b.1 gives "ab.1".
        std::string ids;
        while (event && event->hasNext()) ids += event->eventId();
        return ids.empty() ? "-" : ids;
    }
    int asks = 0;

    // Where there are none, each picture is downloaded for itself.
    bool hasContentSets = true;
};

TEST_F(PromotionsTest, EachKindOfTriggerPicksInItsOwnWay) {
    StartPromoted();
    auto event = [](const std::string& id) { return "\"" + id + R"(": {"type": "x", "data": {}})"; };
    // Three special events: a link that is no address, an end that is no time, and one that
    // depends on whether "seq" has something to show.
    const std::string unreachable = R"("d": {"type": "x", "data": {"link": "nowhere"}})";
    const std::string unreadable = R"("f": {"type": "x", "data": {}, "endTime": "soon"})";
    const std::string badge = R"("badge": {"type": "x", "data": {}, "linkedTrigger": "seq"})";
    // "seq" gives one event at a time, "wat" all of its events in a row, and "rand" one by weight.
    // An entry of "rand" without a weight can't be drawn.
    Answer(event("a") + "," + event("b.1") + "," + event("c") + "," + unreachable + "," + unreadable + "," + badge,
           R"("seq": {"type": "seq", "events": ["a", "b.1", "c"]}, "wat": {"type": "wat", "events": ["a", "d", "b.1"]},
              "ready": {"type": "seq", "events": ["badge"]},
              "none": {"type": "rand", "events": [{"id": "a"}]}, "odd": {"type": "odd", "events": ["a"]},
              "rand": {"type": "rand", "events": [{"id": "f"}, {"id": "a", "weight": 1}, {"id": "c", "weight": 3}]})");
    std::string inTurn;
    // Asking for the badge looks at "seq" each time but must not move it on. So four rounds give
    // a, b.1, c and a again.
    for (int i = 0; i < 4; i++) {
        EXPECT_EQ(Next("ready"), "badge");
        inTurn += Next("seq");
    }
    EXPECT_EQ(inTurn, "ab.1ca");
    // The event "d" is left out for its link, and the row goes on without it.
    EXPECT_EQ(Next("wat"), "ab.1");
    EXPECT_EQ(Next("none") + Next("odd") + Next("unknown"), "---");
    int heavy = 0;
    // Weights 1 and 3 make c come in three of four draws, 3000 of 4000. Chance spreads that by
    // about 27, so 100 is wide enough.
    for (int i = 0; i < 4000; i++) heavy += Next("rand") == "c";
    EXPECT_NEAR(heavy, 3000, 100);
    // Triggers of an unknown type, or without anything to draw, are listed as well.
    EXPECT_EQ(Api().CRM().GetAvailableTriggers().size(), 6u);
}

TEST_F(PromotionsTest, RulesSayWhenAPromotionMayCome) {
    StartPromoted();
    std::int64_t now = engine::Time->WallTime();
    // The times count from before the first case. All restarts together take a few minutes at
    // most, far less than the day in the first rule.
    auto at = [&](std::int64_t later) { return std::to_string(now + later); };
    struct {
        std::string rule;
        // One sign for each time the trigger is asked, "e" where the promotion comes. "ee-" for a
        // total of 2 means twice and then no more. A delay of 2 turns that round: two askings pass
        // before it comes. A limit of 0 for another trigger doesn't matter to "t", and 0 completes
        // mean no limit.
        const char* answers;
    } cases[] = {
        {R"("startTime": )" + at(Day), "-"},
        {R"("startTime": )" + at(0), "eeee"},
        {R"("endTime": )" + at(-1), "-"},
        {R"("ts": )" + at(-1), "-"},
        {R"("limits": {"total": 2})", "ee-"},
        {R"("limits": {"session": 1})", "e-"},
        {R"("limits": {"triggers": {"t": 3, "other": 0}})", "eee-"},
        {R"("completes": 1)", "e-"},
        {R"("completes": 0)", "eee"},
        {R"("actionIds": [4, 7])", "e-"},
        {R"("limits": {"session": 1}, "analytics": "none")", "e-"},
        {R"("cooldown": 1000)", "e-"},
        {R"("delay": {"t": 2})", "--e"},
        {R"("clientLimitations": ["state.coins >= 70", "currentTime > 5"])", "ee"},
        {R"("clientLimitations": ["state.coins > 70"])", "-"},
        {R"("linkedTrigger": "t")", "-"},
        {R"("linkedTrigger": "nowhere")", "-"},
    };
    for (auto& [rule, answers] : cases) {
        SCOPED_TRACE(rule);
        // A new start for each case, so the limits of a session begin at zero.
        Kill();
        StartPromoted();
        Answer(R"("e": {"type": "x", "data": {}, )" + rule + "}");
        std::string got;
        for (std::size_t i = 0; i < std::strlen(answers); i++) {
            // Must foretell the next line without counting as an asking itself. Otherwise a delay
            // of 2 would be over too early.
            EXPECT_EQ(Api().CRM().isEventAvailable("t"), answers[i] == 'e');
            auto event = Api().CRM().checkForEvent("t");
            got += event ? "e" : "-";
            // The order matters: hasNext moves to the promotion, and then it can be seen and
            // completed.
            if (event && event->hasNext()) event->seen();
            if (event) event->complete();
        }
        EXPECT_EQ(got, answers);
    }
}

// Its time begins when it first comes.
TEST_F(PromotionsTest, AnOfferForTenSecondsEndsHoweverOftenItIsShown) {
    StartPromoted();
    // The campaign ends after three seconds, and may leave the player the whole time.
    for (auto [rule, expected] :
         {std::pair("", "ee-"), {R"(, "endTime": )", "e--"}, {R"(, "assignmentEndtime": true, "endTime": )", "ee-"}}) {
        // Taken anew for each rule, because the rounds before it have moved the clock.
        std::string end = *rule ? std::to_string(engine::Time->WallTime() + 3000) : "";
        Answer(R"("e": {"type": "x", "data": {}, "runTime": 10000)" + (rule + end) + "}");
        std::string answers;
        // Asked after 0, 6 and 12 seconds. Ten seconds of run time allow the first two, and an end
        // after three only the first. With assignmentEndtime that end no longer cuts short an
        // offer that has begun, so there are two again.
        for (int i = 0; i < 3; i++) {
            answers += Next();
            engine::RunSeconds(6);
        }
        EXPECT_EQ(answers, expected) << rule;
    }
}

TEST_F(PromotionsTest, WhatBecameOfAPromotionOutlivesTheApp) {
    Write("/promotions.json", R"({"events": {"e": {"type": "x", "cooldown": 86400000, "completes": 2, "data": {}}},
                                  "triggers": {"t": {"type": "seq", "events": ["e"]}}})");
    std::string days;
    // The first two days show it once each, and then the cooldown of a day holds it back. On the
    // third day the cooldown is over, but its two completes are used up.
    for (int day = 0; day < 3; day++) {
        StartPromoted();
        for (int i = 0; i < 2; i++) {
            auto event = Api().CRM().checkForEvent("t");
            days += event ? "e" : "-";
            if (!event || !event->hasNext()) continue;
            event->seen();
            event->complete();
            engine::RunSeconds(1);
        }
        Kill();
        // A whole day on top of the seconds that the app ran, so the cooldown is certainly over at
        // the next start.
        engine::Time->SetWallTime(engine::Time->WallTime() + Day);
    }
    EXPECT_EQ(days, "e-e---");
}

TEST_F(PromotionsTest, AllDevicesOfAPlayerShareTheirLimits) {
    Write("/promotions.json", R"({"events": {"e": {"type": "x", "cooldown": 86400000, "data": {}}},
                                  "triggers": {"t": {"type": "seq", "events": ["e"]}}})");
    std::string devices;
    for (auto* name : {"a device", "another device"}) {
        device = name;
        StartPromoted();
        // Joins the device to the player that both share. The restart below asks for the
        // promotions as that player.
        Api().SetSocialId("ov1");
        engine::RunSeconds(5);
        Kill();
        StartPromoted();
        auto event = Api().CRM().checkForEvent("t");
        devices += event ? "e" : "-";
        if (event && event->hasNext()) event->seen();
        // Gives the news that it was seen time to reach the server.
        engine::RunSeconds(1);
        // The second device finds no files of the first, so the server alone can tell it about the
        // cooldown.
        DeleteFiles();
    }
    EXPECT_EQ(devices, "e-");
}

TEST_F(PromotionsTest, AsksOnceAMinuteWhateverTheClockSays) {
    StartPromoted();
    asks = 0;
    auto comeBack = [] {
        engine::App->SetPaused(true);
        engine::App->SetPaused(false);
        engine::RunSeconds(1);
    };
    comeBack();
    // Less than a minute has passed since the start, so coming back doesn't ask.
    EXPECT_EQ(asks, 0);
    // A minute measured by this clock would now take a day longer. The question after 60 seconds
    // shows that another clock is used.
    engine::Time->SetWallTime(engine::Time->WallTime() - Day);
    engine::RunSeconds(60);
    comeBack();
    EXPECT_EQ(asks, 1);
    // The part after RESET is encoded as a whole and reads ts=1&x=a%26b. Such a link asks at once,
    // without waiting for the minute.
    Api().OnDeepLink().Invoke("game://CRM/RESET/ts%3D1%26x%3Da%2526b/");
    engine::RunSeconds(1);
    EXPECT_EQ(asks, 2);
    // Without a pause, asking for a trigger may fetch new promotions too, but not while the last
    // ones are fresh. Two hours later they aren't.
    for (int hours : {0, 2}) {
        engine::Time->SetRealTime(engine::Time->RealTime() + hours * 3600);
        Next();
        engine::RunSeconds(1);
        EXPECT_EQ(asks, hours ? 3 : 2) << "a window that stays open";
    }
}

TEST_F(PromotionsTest, FillsLinksAndOpensOnlyPages) {
    StartPromoted();
    struct {
        const char *link, *filled;
    } cases[] = {
        {"https://a.org/{{eventId}}?c={{ state.coins }}&n={{nobody}}", "https://a.org/e?c=70&n="},
        {"https://a.org/{{}}{{a-b}}", "https://a.org/{{}}{{a-b}}"},
        {"file:///etc/passwd", "-"},
        {"other://app", "-"},
    };
    for (auto [link, filled] : cases) {
        Answer(R"("e": {"type": "x", "data": {"appScheme": "other", "link": ")" + std::string(link) + "\"}}");
        auto event = Api().CRM().checkForEvent("t");
        EXPECT_EQ(event ? Data::Get<std::string>(event->data(), "link") : "-", filled);
    }
}

// The clock was ahead by a year when the promotion was shown.
TEST_F(PromotionsTest, AWrongClockHidesAnOfferForNoLongerThanItsPause) {
    StartPromoted();
    std::int64_t now = engine::Time->WallTime();
    std::string answers;
    // Shown a year ahead, its pause would last until day 366. Back at day 0 that showing lies in
    // the future and doesn't count, so it comes. The second asking at day 0 falls into the new
    // pause, and day 1 is just after it.
    for (std::int64_t days : {365, 0, 0, 1}) {
        engine::Time->SetWallTime(now + days * Day);
        Answer(R"("e": {"type": "x", "data": {}, "cooldown": 86400000})");
        auto event = Api().CRM().checkForEvent("t");
        answers += event ? "e" : "-";
        if (event && event->hasNext()) event->seen();
    }
    EXPECT_EQ(answers, "ee-e");
}

// A popup whose pictures come from the server.
class PopupTest : public PromotionsTest {
protected:
    void Offer(const std::string& popup) {
        // Call this before StartPromoted, which fetches the document and the pictures.
        Write("/promotions.json", R"({"events": {"e": {"type": "deep_link", "data": {}, "popup": )" + popup +
                                      R"(}}, "triggers": {"t": {"type": "seq", "events": ["e"]}}})");
    }
    // LANGUAGE stands for the player's language, so the file is looked for under "en". The button
    // has no size here and takes that of its picture.
    const std::string popup = R"({"width": 1200, "height": 800, "assets": [
        {"type": "img", "url": "LANGUAGE/news.png", "width": 1200, "height": 800},
        {"type": "btn", "id": "ok", "x": 100, "y": 200, "url": "ok.png"}]})";
};

TEST_F(PopupTest, ShowsItsPicturesAndGivesThemBack) {
    engine::Screen->SetSize(1000, 720);
    Offer(popup);
    Write("/downloads/promotions/en/news.png", Png(120, 80));
    Write("/downloads/promotions/ok.png", Png(50, 30));
    StartPromoted();
    // The screen changes between the download and the popup, whose size has to follow the screen
    // as it is now.
    engine::Screen->SetSize(1000, 700);
    auto event = Api().CRM().checkForEvent("t");
    ASSERT_TRUE(event && event->hasNext());
    // Forgets the requests of the start, so that any made for showing the popup would be noticed
    // below.
    asked.clear();
    auto shown = event->popup();
    ASSERT_TRUE(shown);
    std::string clicked;
    shown->onButtonClick.Register(this, [&](const popup::ButtonClickArgs& click) { clicked += click.id; });
    // The popup is shrunk to 0.8: 1200 by 800 becomes 960 by 640.
    EXPECT_EQ(shown->width(), 960);
    EXPECT_EQ(shown->height(), 640);
    shown->show();
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(shown->isLoaded());
    EXPECT_EQ(asked, "") << "its pictures are there";
    std::string sizes;
    for (auto& image : engine::FindComponents<engine::Image>())
        sizes += engine::ToText(image->WorldBounds().size.x) + "x" + engine::ToText(image->WorldBounds().size.y) + " ";
    // The news picture of 120 by 80 is stretched to the size in the document. The button's picture
    // of 50 by 30 keeps its own, and at 0.8 that makes 40 by 24.
    EXPECT_EQ(sizes, "960x640 960x640 40x24 ");
    shown->click("ok");
    EXPECT_EQ(clicked, "ok");
    // A weak pointer doesn't keep the picture alive, so it tells when the popup lets go of it.
    // Hiding takes the images off the screen, and Dispose gives the pictures back some frames
    // later.
    auto picture = std::weak_ptr(shown->assets().begin()->second);
    EXPECT_FALSE(picture.expired());
    shown->hide();
    engine::RunSeconds(0.2f);
    EXPECT_TRUE(engine::FindComponents<engine::Image>().empty());
    shown->Dispose();
    engine::RunFrames(2);
    EXPECT_TRUE(picture.expired());
}

TEST_F(PopupTest, EachOfARowShowsItsOwnPicture) {
    Write("/promotions.json", R"({"events": {
        "a": {"type": "deep_link", "data": {}, "popup": {"width": 50, "height": 30, "assets": [
            {"type": "img", "url": "a.png"}]}},
        "b": {"type": "deep_link", "data": {}, "popup": {"width": 50, "height": 30, "assets": [
            {"type": "img", "url": "b.png"}]}}}, "triggers": {"t": {"type": "wat", "events": ["a", "b"]}}})");
    // Each file is named after its event, so a picture shown with the wrong one would be seen in
    // the text below.
    for (auto* name : {"a", "b"}) Write("/downloads/promotions/" + std::string(name) + ".png", Png(50, 30));
    StartPromoted();
    std::string shown;
    auto event = Api().CRM().checkForEvent("t");
    while (event && event->hasNext()) {
        auto popup = event->popup();
        ASSERT_TRUE(popup);
        engine::RunSeconds(0.5f);
        // Adds the event and its file name from the last slash on, so the first one gives
        // "a/a.png".
        for (auto& [address, picture] : popup->assets()) shown += event->eventId() + address.substr(address.rfind('/'));
        popup->Dispose();
    }
    EXPECT_EQ(shown, "a/a.pngb/b.png");
}

TEST_F(PopupTest, KeepsPicturesInTheCacheWhereThereAreNoContentSets) {
    hasContentSets = false;
    Offer(popup);
    Write("/downloads/promotions/en/news.png", Png(120, 80));
    Write("/downloads/promotions/ok.png", Png(50, 30));
    StartPromoted();
    // Shows the popup once and gives it back, so that each call has to load its pictures again. It
    // tells whether that worked within half a second.
    auto show = [this] {
        auto event = Api().CRM().checkForEvent("t");
        auto shown = event && event->hasNext() ? event->popup() : nullptr;
        engine::RunSeconds(0.5f);
        bool isLoaded = shown && shown->isLoaded();
        if (shown) shown->Dispose();
        engine::RunFrames(2);
        return isLoaded;
    };
    EXPECT_TRUE(show());
    // After some minutes the cache has them, and the server is no longer needed.
    engine::RunSeconds(245);
    // From here on a picture can come from the cache alone, and after the restart from what the
    // cache keeps on disk.
    std::filesystem::remove_all(folder + "/backend/downloads");
    EXPECT_TRUE(show());
    Kill();
    StartPromoted();
    EXPECT_TRUE(show());
}

TEST_F(PopupTest, SaysWhenAPictureIsBroken) {
    Offer(popup);
    Write("/downloads/promotions/en/news.png", Png(120, 80));
    // An SVG under the name of a PNG: the download succeeds, but it can't be read as a picture.
    Write("/downloads/promotions/ok.png", "<svg width=\"10\" height=\"10\"/>");
    StartPromoted();
    auto event = Api().CRM().checkForEvent("t");
    ASSERT_TRUE(event && event->hasNext() && event->popup());
    int failures = 0;
    // Registered before any time passes, because the pictures are read while the engine runs.
    event->popup()->PopupLoadFailed.Register(this, [&](const popup::PopupEventArgs&) { failures++; });
    engine::RunSeconds(0.5f);
    EXPECT_EQ(failures, 1);
    // A promotion with a broken picture isn't offered again during this run.
    EXPECT_EQ(Next(), "-");

    // The maker mends it.
    event = nullptr;
    Write("/downloads/promotions/ok.png", Png(50, 30));
    Kill();
    StartPromoted();
    event = Api().CRM().checkForEvent("t");
    ASSERT_TRUE(event && event->hasNext() && event->popup());
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(event->popup()->isLoaded());

    // A new answer takes it away while it is read.
    event->popup()->Dispose();
    engine::RunFrames(2);
    event = Api().CRM().checkForEvent("t");
    ASSERT_TRUE(event && event->hasNext() && event->popup());
    event->popup()->PopupLoadFailed.Register(this, [&](const popup::PopupEventArgs&) { failures++; });
    // An empty list of files, as if the new promotions needed none. The popup that is still
    // loading must report its failure and not wait for ever.
    engine::FindComponent<popup::BasePopupFactory>()->updateFileCache({});
    engine::RunSeconds(0.5f);
    EXPECT_EQ(failures, 2);
}

TEST_F(PopupTest, TheSDKMayEndWhileAPromotionShows) {
    Offer(popup);
    Write("/downloads/promotions/en/news.png", Png(120, 80));
    Write("/downloads/promotions/ok.png", Png(50, 30));
    for (bool content : {true, false}) {
        hasContentSets = content;
        StartPromoted();
        // Two events from the same trigger: one has its popup before the SDK ends, the other asks
        // for it afterwards.
        auto event = Api().CRM().checkForEvent("t"), next = Api().CRM().checkForEvent("t");
        ASSERT_TRUE(event && next && event->popup());
        engine::RunSeconds(0.5f);
        gs::GS::Reset();
        // The popup made before is still handed out, and calls on it must do no harm. It is gone
        // one frame later, and `shown` then tests as false.
        auto shown = event->popup();
        shown->show();
        shown->isLoaded();
        EXPECT_FALSE(next->popup());
        engine::RunFrames(1);
        EXPECT_FALSE(shown);
    }
}

TEST_F(PopupTest, ARedirectionLeadsNoPictureElsewhere) {
    Write("/promotions.json", R"({"events": {
        "plain": {"type": "deep_link", "data": {}},
        "e": {"type": "deep_link", "data": {}, "popup": {"width": 50, "height": 30, "assets": [
            {"type": "img", "url": "asked.png"}]}}}, "triggers": {"t": {"type": "wat", "events": ["e", "plain"]}}})");
    Write("/downloads/promotions/led.png", Png(50, 30));
    // The port is cut out together with its colon, ready to be put behind another host.
    std::string target, path = "/downloads/promotions/led.png", port = Url().substr(Url().rfind(':'));
    Disturb = [&](const std::string& name, ::backend::HttpAnswer& answer) {
        // `target` is captured by reference, so each case below sets where this answer leads.
        if (name == "asked.png") answer = {.status = 302, .headers = {{"Location", target}}};
        asked += name == "led.png" ? "led " : "";
    };
    struct {
        std::string target;
        bool isFollowed;
    } cases[] = {
        {path, true},
        {Url() + path, true},
        {"file://" + folder + "/backend" + path, false},
        // The same machine, but another server by name.
        {"http://localhost" + port + path, false},
        {"http://me@127.0.0.1" + port + path, false},
    };
    for (bool content : {true, false})
        for (auto& each : cases) {
            SCOPED_TRACE(each.target + (content ? "" : " by the cache"));
            hasContentSets = content;
            target = each.target;
            // Otherwise the picture from the case before might still be there, and nothing would
            // be asked for.
            DeleteFiles();
            asked.clear();
            StartPromoted();
            EXPECT_EQ(Next(), each.isFollowed ? "eplain" : "plain");
            EXPECT_EQ(asked.find("led ") != asked.npos, each.isFollowed);
        }
}

TEST_F(PopupTest, LeavesOutWhatIsBeyondTheLimits) {
    StartPromoted();
    auto event = [](const std::string& popup) { return R"("e": {"type": "x", "data": {}, "popup": )" + popup + "}"; };
    auto with = [](const std::string& asset) { return R"({"width": 10, "height": 10, "assets": [)" + asset + "]}"; };
    std::string many;
    for (int i = 0; i < 65; i++) many += std::string(i ? "," : "") + R"({"type": "img", "url": "https://a.org/b.png"})";
    // Each of these breaks one rule: a size of 0 or above the limit, a place far outside, a
    // missing height or list, an unknown type, a button without an id, an unencrypted or
    // unreadable address, a page without one, or 65 pictures.
    const std::vector<std::string> popups = {R"({"width": 0, "height": 10, "assets": []})",
                                             R"({"width": 4097, "height": 10, "assets": []})",
                                             R"({"width": 10, "height": 10, "x": 9000, "assets": []})",
                                             R"({"height": 10, "assets": []})",
                                             R"({"width": 10, "height": 10})",
                                             with(R"({"type": "odd", "url": "https://a.org/b.png"})"),
                                             with(R"({"type": "btn", "url": "https://a.org/b.png"})"),
                                             with(R"({"type": "img", "url": "http://a.org/b.png"})"),
                                             with(R"({"type": "img", "url": 5})"),
                                             R"({"type": "interactive", "width": 10, "height": 10, "assets": [
                                                 {"type": "img", "url": "https://a.org/b.png"}]})",
                                             R"({"type": "interactive", "url": "", "width": 10, "height": 10,
                                                 "assets": []})",
                                             with(many)};
    for (auto& popup : popups) {
        Answer(event(popup));
        EXPECT_EQ(Next(), "-") << popup.substr(0, 100);
    }
    // The same frame without a fault does come, so the refusals above are due to what each one
    // changes.
    Answer(event(R"({"width": 10, "height": 10, "assets": []})"));
    EXPECT_EQ(Next(), "e");

    // A larger answer changes nothing.
    std::string deep(100'000, '[');
    std::string events;
    // Makes 201 events, numbered 0 to 200.
    for (int i = 0; i <= 200; i++) events += (i ? ",\"" : "\"") + std::to_string(i) + "\": {}";
    // Too long, nested without an end, and, as the last one, correct JSON that is nested 40 deep.
    // Each must throw before anything of the answer is taken over.
    for (auto& answer : {std::string(2'000'000, ' '), deep,
                         std::string("{\"a\": ") + std::string(40, '[') + std::string(40, ']') + "}"})
        EXPECT_THROW(Manager().parseResponse(answer), APIError);
    EXPECT_THROW(Answer(events), APIError);
    // The promotion of the last good answer is still there.
    EXPECT_EQ(Next(), "e");

    // All triggers lead to each other.
    std::string triggers, linked;
    // Each of 50 triggers names all 50 events, and each event asks for its own trigger in turn.
    // Following every path would take 2500 steps at the second level and 125,000 at the third, so
    // the search has to stop by itself. No path ends in an event without a link, hence the "-".
    for (int i = 0; i < 50; i++) {
        std::string comma = i ? "," : "", name = std::to_string(i);
        linked += comma + "\"" + name + R"(": {"type": "x", "data": {}, "linkedTrigger": ")" + name + "\"}";
        triggers += comma + "\"" + name + R"(": {"type": "seq", "events": [)";
        for (int k = 0; k < 50; k++) triggers += (k ? ",\"" : "\"") + std::to_string(k) + "\"";
        triggers += "]}";
    }
    Answer(linked, triggers);
    EXPECT_EQ(Next("7"), "-");
}

TEST(PromotionLimits, TellGoodPicturesFromBadOnes) {
    // Pictures may come without encryption from this server alone, by host and port. The case of
    // the host doesn't matter.
    constexpr const char* server = "http://localhost:8090";
    struct {
        const char *address, *name;
        bool isAllowed;
    } cases[] = {
        {"https://a.org/crm/a%20b.png", "crm/a b.png", true},
        {"http://LOCALHOST:8090/a.png", "a.png", true},
        {"http://localhost:80/a.png", "a.png", false},
        {"https://me@a.org/a.png", "a.png", false},
        {"file:///etc/passwd", "etc/passwd", false},
        {"https://a.org", "", true},
        {"https://a.org/..%2fb.png", "", true},
        {"https://a.org/..%252fb.png", "", true},
        {"https://a.org/%2fetc/passwd", "", true},
    };
    for (auto [address, name, isAllowed] : cases) {
        EXPECT_EQ(crm::IsPictureAddress(address, server), isAllowed) << address;
        EXPECT_EQ(crm::FileNameOf(address), name) << address;
    }
    std::string good = Png(30, 20), huge = good;
    // Unless the good picture can be read, the refusals below prove nothing.
    ASSERT_TRUE(crm::ReadPicture(good));
    EXPECT_EQ(crm::ReadPicture(good)->Width(), 30);
    // In a PNG the width follows 8 bytes of signature, 4 of length and 4 of type, highest byte
    // first. 0xEA60 is 60,000. The length 4 is needed because the text begins with zero bytes.
    huge.replace(16, 4, std::string("\0\0\xea\x60", 4));
    // Besides the huge one: a picture cut off after 40 bytes, another format, and nothing at all.
    for (auto& bytes : {huge, good.substr(0, 40), std::string("<svg width='9' height='9'/>"), std::string()})
        EXPECT_FALSE(crm::ReadPicture(bytes));
}

// Whatever a server sends, the game goes on.
TEST_F(PopupTest, SurvivesAnswersThatAreChangedAtRandom) {
    SDKLines lines;
    StartPromoted();
    // Uses many kinds of rules at once and is valid as it stands, so that each change hits some
    // rule.
    const std::string sample = R"({"user": {"total": {"e": 1}, "cooldowns": {"e": 5}, "completes": {}}, "events": {
        "e": {"type": "sale", "runTime": 1000, "cooldown": 0, "limits": {"total": 900000}, "delay": {"t": 0},
              "clientLimitations": ["state.coins > 5"], "overrides": {"t": [["data.a", 1]]},
              "data": {"link": "https://a.org/{{eventId}}"},
              "popup": {"width": 100, "height": 100, "x": 1, "assets": []}}},
        "triggers": {"t": {"type": "wat", "events": ["e"]}, "r": {"type": "rand", "events": [{"id": "e", "weight": 1}]}}})";
    // Values at the edges of what a number can hold, other types than expected, the beginning of a
    // placeholder, and names that exist in the sample.
    const std::string pieces[] = {
        "-1",   "1e999", "9223372036854775807", "-9223372036854775808", "null", "[]", "{}", "\"e\"", "{{", "\"\"",
        "true", "\"t\""};
    // A fixed seed, so a failure comes again in the same round.
    std::mt19937 chance(7);
    int shown = 0;
    for (int i = 0; i < 2'000; i++) {
        std::string text = sample;
        // One to three changes for each document.
        for (unsigned changes = 1 + chance() % 3; changes; changes--) {
            // From one sign to the next, so that most documents can still be read.
            std::size_t from = text.find_first_of(":[,", chance() % text.size());
            std::size_t to = from == text.npos ? from : text.find_first_of(",]}", from + 1);
            if (to != text.npos) text.replace(from + 1, to - from - 1, pieces[chance() % std::size(pieces)]);
        }
        try {
            Manager().parseResponse(text);
        } catch (const Error&) {
        }
        // Also asked after a refused document, when the promotions of an earlier one may still be
        // there.
        for (auto trigger : {"t", "r"}) {
            auto event = Api().CRM().checkForEvent(trigger);
            try {
                if (!event || !event->hasNext()) continue;
                auto popup = event->popup();
                if (!popup) continue;
                popup->show();
                event->complete();
                popup->Dispose();
                shown++;
            } catch (const Error&) {
            }
        }
        // Popups that were given back go away when frames run, so they don't pile up over all the
        // rounds.
        if (i % 100 == 0) engine::RunFrames(1);
    }
    // Makes sure that enough changed documents came as far as a popup. If nearly all were refused
    // at once, the test would say little.
    EXPECT_GT(shown, 200);
}
}
