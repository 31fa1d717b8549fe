#include "core/util/time.h"
#include "engine/input/input.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/environment.h"
#include "services/notifications/kivo_notification_service.h"
#include "services/notifications/notice_stand_in.h"
#include "services/notifications/push_analytics.h"
#include "services/service_factory.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

using gs::data::Data, gs::data::JSON;

namespace {

// Writes down how the phone's plugin is called.
struct RecordingClasses : engine::PlatformClasses {
    // Every method but getDeviceToken answers 7, which a test can recognise as the id of a notice.
    // The object keeps a reference to its maker, so the maker must live longer.
    struct Object : engine::PlatformObject {
        explicit Object(RecordingClasses& all) : all(all) {}
        engine::PlatformValue Call(std::string_view method, const engine::PlatformValues& arguments) override {
            all.Note(method, arguments);
            if (method == "getDeviceToken") return all.token;
            return std::int64_t(7);
        }
        RecordingClasses& all;
    };
    std::shared_ptr<engine::PlatformObject> Make(std::string_view name,
                                                 const engine::PlatformValues& arguments) override {
        // Only the making of the notification manager is noted. Other classes get a working object
        // without leaving a line.
        if (name.ends_with("KivoNotificationManager")) Note("new", arguments);
        return std::make_shared<Object>(*this);
    }
    engine::PlatformValue CallStatic(std::string_view, std::string_view, const engine::PlatformValues&) override {
        return {};
    }
    // Joins the method and its arguments with bars, as in "cancelPendingNotification|3". Whatever
    // is neither text nor a 64-bit integer becomes "object".
    void Note(std::string_view method, const engine::PlatformValues& arguments) {
        std::string call(method);
        for (auto& argument : arguments) {
            auto* text = std::get_if<std::string>(&argument);
            auto* number = std::get_if<std::int64_t>(&argument);
            call += "|" + (text ? *text : number ? std::to_string(*number) : "object");
        }
        calls.push_back(call);
    }
    // Empties the list, so the next check sees only later calls.
    std::vector<std::string> Take() { return std::exchange(calls, {}); }
    std::vector<std::string> calls;
    std::string token;
};

class NoticePluginTest : public FolderTest, public engine::Owner {
protected:
    // With stepped time the tests can run through more than a minute of notices without waiting
    // for it.
    NoticePluginTest() { engine::Time->SetStepped(true); }
    static NotificationWrapper Notice(std::int64_t seconds) {
        return {"Title", "Text", CGUtil::LocalFromTimeStamp(CGUtil::GetEpochMilliseconds() + seconds * 1000)};
    }
    using Lines = std::vector<std::string>;
};

TEST_F(NoticePluginTest, ThePhoneGetsItsArgumentsInOrder) {
    auto made = std::make_unique<RecordingClasses>();
    // The reference stays good after the move below, because only the pointer changes hands and
    // the object stays in place.
    auto& phone = *made;
    engine::Services->Classes = std::move(made);
    Notifications plain(1);
    // The first 11 characters are the method, one object and the bar after it.
    EXPECT_EQ(phone.Take().at(0).substr(0, 11), "new|object|");
    Notifications notifications(1, FirebaseOptions{"key", "app", "sender", "url", "project", "bucket"});
    EXPECT_TRUE(phone.Take().at(0).ends_with("|key|app|sender|url|project|bucket"));

    auto notice = Notice(90);
    // The id is the plugin's own answer, passed on unchanged.
    EXPECT_EQ(notifications.SendNotification(notice), 7);
    notice.AddAndroidImage("i.png").AddAndroidLargeIcon("l.png").AddAndroidChannelId("default");
    notice.UserInfo["link"] = "play";
    notifications.SendNotification(notice);
    notifications.SendRepeatingNotification(notice, RepeatInterval::Month);
    notifications.CancelNotification(3);
    notifications.AndroidService->CreateDefaultChannel("default", "All");
    // The delay of 90 seconds goes out as 90000 milliseconds, but the interval goes out in
    // seconds: a month is 30 * 24 * 3600 = 2592000. A notice without user info sends "null", and
    // one without a badge sends -1. A repeating notice passes image, badge and large icon as
    // arguments of their own, where a single one packs them into JSON.
    EXPECT_EQ(phone.Take(),
              (Lines{R"(setNotification|90000|Title|Text||null|leafboard|{"badgeCount":"-1"}|{})",
                     R"(setNotification|90000|Title|Text|default|{"link":"play"}|leafboard|)"
                     R"({"badgeCount":"-1","largeIcon":"l.png","largeImage":"i.png"}|{})",
                     R"(setRepeatingNotification|90000|Title|Text|default|2592000|{"link":"play"}|leafboard|i.png|-1|)"
                     "l.png",
                     "cancelPendingNotification|3",
                     R"(setDefaultChannelGroup|{"channelId":"","channelName":"default","channelDescription":"All",)"
                     R"("channelGroupId":"","channelGroupName":""})"}));
    // 9 is not an interval of the enum, and it is refused with an error instead of being sent.
    EXPECT_THROW(notifications.SendRepeatingNotification(notice, RepeatInterval(9)), gs::APIError);
}

TEST_F(NoticePluginTest, TheTokenIsToldWhenThePhoneHasIt) {
    auto made = std::make_unique<RecordingClasses>();
    auto& phone = *made;
    engine::Services->Classes = std::move(made);
    Notifications notifications(1);
    // Drops the line of the constructor, so that only the registration is compared.
    phone.Take();
    Lines told;
    notifications.RegisterForRemoteNotifications(this, [&](const std::string& token) { told.push_back(token); });
    // The token is asked for before and after registering. It is still empty both times, so nobody
    // is told yet.
    EXPECT_EQ(phone.Take(), (Lines{"getDeviceToken", "registerForRemoteNotifications", "getDeviceToken"}));
    EXPECT_EQ(told, Lines());
    // The token is set before the event, since the event itself carries none and the plugin has to
    // be asked again.
    phone.token = "abc";
    engine::TellObject("GsNotifications", "OnEventReceived", R"({"Event": "REGISTERED"})");
    engine::RunFrames(2);
    EXPECT_EQ(told, Lines{"abc"});
    notifications.RegisterForRemoteNotifications(this, [&](const std::string& token) { told.push_back(token + "!"); });
    // The second listener hears the known token without a frame in between, and the first one
    // isn't told again.
    EXPECT_EQ(told, (Lines{"abc", "abc!"})) << "at once";
}

TEST_F(NoticePluginTest, ATapThatStartsTheAppIsToldOnce) {
    // The sender is a temporary and gone after this line, so the notice has to outlast it for the
    // tap to find it by its id.
    int id = Notifications(1).SendNotification(Notice(60));
    BeginAnew();
    NoticeStandIn::Tap(id);
    EXPECT_TRUE(NoticeStandIn::Read().Waiting.empty());
    // The first Notifications takes the tapped notice, and the next one finds none left.
    for (std::size_t count : {1, 0}) {
        Notifications notifications(1);
        engine::RunFrames(2);
        EXPECT_EQ(notifications.GetOpeningNotifications().size(), count);
    }
}

TEST_F(NoticePluginTest, OnADesktopDueNoticesAreButtons) {
    engine::Device->Platform = engine::Platform::Linux;
    Notifications notifications(1);
    engine::RunFrames(1);
    auto notice = Notice(10);
    notice.UserInfo["link"] = "play";
    EXPECT_EQ(notifications.SendNotification(notice), 1);
    EXPECT_EQ(notifications.SendRepeatingNotification(Notice(10), RepeatInterval::Minute), 2);
    EXPECT_EQ(notifications.SendNotification(Notice(11)), 3);
    notifications.CancelNotification(3);
    EXPECT_EQ(notifications.SendNotification(Notice(1000)), 4);
    // The ids count up from 1 and 4 was the last, so 5 names no notice.
    EXPECT_THROW(notifications.CancelNotification(5), gs::IndexOutOfRangeError);

    // Counts the labels that show the title, one for each notice on the screen.
    auto buttons = [] {
        int count = 0;
        for (auto& label : engine::FindComponents<engine::Label>()) count += label->Text() == "Title";
        return count;
    };
    engine::RunSeconds(9.5f);
    EXPECT_EQ(buttons(), 0);
    engine::RunSeconds(2);
    // At 11.5 seconds only the first notice is there. The repeating one waits another interval,
    // the one due at 11 was cancelled, and the last is far off.
    EXPECT_EQ(buttons(), 1);
    engine::Input->Play("click 50 " + std::to_string(engine::Screen->Height() - 45));
    engine::RunSeconds(1);
    EXPECT_EQ(buttons(), 0);
    // The second round makes sure that the clicked notice isn't added to the list again.
    for (int resume = 0; resume < 2; resume++) {
        engine::App->SetPaused(true);
        engine::App->SetPaused(false);
    }
    ASSERT_EQ(notifications.GetOpeningNotifications().size(), 1u);
    EXPECT_EQ(JSON::Stringify(notifications.GetOpeningNotifications()[0]->UserInfo), R"({"link":"play"})");
    // 9.5 + 2 + 1 + 56 = 68.5 seconds have passed, just short of the repeating notice's 10 + 60 =
    // 70. The three seconds after that lead past it.
    engine::RunSeconds(56);
    EXPECT_EQ(buttons(), 0);
    engine::RunSeconds(3);
    EXPECT_EQ(buttons(), 1) << "one interval after its time";
}

TEST_F(NoticePluginTest, NoticesOfTheServerAreTracked) {
    using Info = ApplePushServiceNotificationInfo;
    // Texts that hold JSON themselves are opened into trees, at the top as well as deep inside,
    // while the plain "a&b=c" stays text.
    auto tree = Info::ParseNSJson(
        R"({"tracking": "{\"a\": 1}", "aps": {"alert": {"data": "{\"pushid\": \"a&b=c\", \"type\": \"t\"}"}}})");
    EXPECT_EQ(JSON::Stringify(tree), R"({"tracking":{"a":1},"aps":{"alert":{"data":{"pushid":"a&b=c","type":"t"}}}})");
    Info info(tree);
    // The id is escaped so that its & and = can't split the query. Values that are not known stay
    // in it as empty parameters.
    EXPECT_EQ(PushAnalytics(5, nullptr).GenerateGet(info, PushAnalytics::EventCd::OPEN_PUSH),
              "?pushid=a%26b%3Dc&typeid=t&idfv=&event_cd=OPEN_PUSH&appid=5&idfa=");
    // The path runs into a text where a dictionary is expected, and that gives null and not an
    // error.
    EXPECT_TRUE(
        Info::FindDictionary(JSON::Parse<gs::data::Dictionary>(R"({"aps": {"alert": "text"}})"), "aps.alert.data")
            .IsNull());

    struct Server : ServerNotification {
        // Keeps the address up to the question mark, as the query is checked above.
        void Load(const std::string& url) override { urls.push_back(url.substr(0, url.find('?'))); }
        Lines urls;
    };
    auto server = std::make_shared<Server>();
    PushAnalytics(5, server).Notify(info);
    EXPECT_EQ(server->urls, Lines()) << "players have no tracking service";
    auto environment = CreateLocalhostConfig();
    environment->AnalyticsAddress = "http://example.org";
    ServiceManager::SetEnvironment(environment);
    PushAnalytics(5, server).Notify(info);
    PushAnalytics(5, server).Notify(Info(Data::Obj("aps", 1)));
    // The tracking address was given with http and is called with https. The notice whose aps is a
    // number adds no call.
    EXPECT_EQ(server->urls, Lines{"https://example.org/lorvex_tracking/save_pushes.php"});
}
}
