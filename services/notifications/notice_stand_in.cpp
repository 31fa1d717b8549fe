/*
 * Stands in for the phone's notification manager by registering a class under the same native
 * name. Its objects look up a called method by name in a table and hold no state. Whatever the
 * device remembers is in Notices.json: a call reads the file, works on that copy and writes it
 * back if it has changed something. Tap plays the player's part by moving a waiting notice's user
 * info to Opening, which getNotification then hands out once.
 */
#include "services/notifications/notice_stand_in.h"
#include "core/log/log.h"
#include "core/util/time.h"
#include "engine/base/record.h"
#include "engine/platform/files.h"
#include "engine/platform/platform_classes.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/notifications/android_notification_service.h"

using engine::PlatformValue, engine::PlatformValues;

void NoticeStandIn::Notice::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Id, Title, Message, Time, RepeatSeconds, UserInfo, Extra);
}
void NoticeStandIn::Describe(engine::Fields& fields) { ENGINE_FIELDS(LastId, PushToken, Channels, Waiting, Opening); }

static std::string Path() { return engine::Files->Persistent() + "/Notices.json"; }

NoticeStandIn NoticeStandIn::Read() {
    auto text = engine::Files->Read(Path());
    // No file is the normal state of a new device: LastId is 0 there, so the first notice gets the
    // id 1.
    if (!text) return {};
    try {
        return engine::ReadRecord<NoticeStandIn>(engine::Json::Parse(*text, Path()), Path());
    } catch (const engine::JsonError& damage) {
        // The next notice writes the file anew.
        Log::Warning("NoticeStandIn", "The device has forgotten its notices: {0}", damage.what());
        return {};
    }
}
bool NoticeStandIn::Write() const {
    std::string text;
    // The whole record becomes text first, so that it can be compared with the file. Equal text
    // counts as written and leaves the file alone.
    engine::WriteValue(text, this, engine::KindOf<NoticeStandIn>::kind, 4);
    // Each start tells the same channels.
    bool isWritten = engine::Files->Read(Path()) == text || engine::Files->Replace(Path(), text);
    if (!isWritten) Log::Error("NoticeStandIn", "The device keeps no notices: {0} can't be written", Path());
    return isWritten;
}

// An id that isn't waiting, because it was cancelled or already tapped, changes nothing.
void NoticeStandIn::Tap(int id) {
    auto device = Read();
    auto tapped = std::ranges::find(device.Waiting, id, &Notice::Id);
    if (tapped == device.Waiting.end()) return;
    // "null" is what SerializeUserInfo writes for a notice without user info. It becomes "{}", so
    // that the app reads an empty dictionary and the tap still counts, as an empty Opening means
    // that there was none.
    device.Opening = tapped->UserInfo == "null" ? "{}" : tapped->UserInfo;
    // The user info must be copied before this, as erasing invalidates the iterator. A repeating
    // notice goes away with its first tap, too.
    device.Waiting.erase(tapped);
    device.Write();
}

// ---------------------------------------------------------------------- The plugin's class

namespace {

// Arguments are told apart by position alone. A missing one or one of another type throws. The
// reference points into the arguments and lasts no longer than they do.
const std::string& TextAt(const PlatformValues& arguments, std::size_t index) {
    return std::get<std::string>(arguments.at(index));
}
std::int64_t NumberAt(const PlatformValues& arguments, std::size_t index) {
    return std::get<std::int64_t>(arguments.at(index));
}

PlatformValue Add(const PlatformValues& arguments, NoticeStandIn::Notice notice) {
    auto device = NoticeStandIn::Read();
    // The counter is saved with the notice and never goes back on a cancel, so an id kept from an
    // earlier run can't hit a newer notice.
    notice.Id = ++device.LastId;
    auto now = CGUtil::LocalFromTimeStamp(CGUtil::GetEpochMilliseconds());
    // The first argument is a delay in milliseconds. With the clock at 1,700,000,000,000 and a
    // delay of 5,000, the notice is kept for second 1,700,000,005.
    notice.Time = (DateTimeHelper::GetUnixTime(now) + NumberAt(arguments, 0)) / 1000;
    notice.Title = TextAt(arguments, 1);
    notice.Message = TextAt(arguments, 2);
    device.Waiting.push_back(notice);
    // If the file can't be written, the notice is lost with this copy of the device, and -1 says
    // so.
    return std::int64_t(device.Write() ? notice.Id : -1);
}
// Reads, changes and writes in one go. A failed write is logged in Write, but the caller gets the
// same empty value either way.
PlatformValue Change(const std::function<void(NoticeStandIn& device)>& change) {
    auto device = NoticeStandIn::Read();
    change(device);
    device.Write();
    return {};
}
PlatformValue SetChannel(const PlatformValues& arguments) {
    auto channel = PluginContext::ReadPayload<ChannelInformation>(TextAt(arguments, 0));
    // The id is what channels are matched by, so one without an id goes by its name. Setting a
    // known id again replaces that channel in its place and adds no second row.
    if (channel.channelId.empty()) channel.channelId = channel.channelName;
    return Change([&](NoticeStandIn& device) {
        auto known = std::ranges::find(device.Channels, channel.channelId, &ChannelInformation::channelId);
        if (known == device.Channels.end())
            device.Channels.push_back(channel);
        else
            *known = channel;
    });
}

using Method = PlatformValue (*)(const PlatformValues& arguments);
constexpr std::pair<std::string_view, Method> Methods[] = {
    {"setNotification",
     [](const PlatformValues& arguments) {
         return Add(arguments, {.UserInfo = TextAt(arguments, 4), .Extra = TextAt(arguments, 6)});
     }},
    {"setRepeatingNotification",
     [](const PlatformValues& arguments) {
         // The interval takes position 4 here and moves the user info to 5, whereas a single
         // notice has its user info at 4 and its extra data at 6.
         return Add(arguments, {.RepeatSeconds = NumberAt(arguments, 4), .UserInfo = TextAt(arguments, 5)});
     }},
    {"cancelPendingNotification",
     [](const PlatformValues& arguments) {
         return Change([&](NoticeStandIn& device) {
             // An unknown id removes nothing and is no error.
             std::erase_if(device.Waiting, [&](auto& each) { return each.Id == NumberAt(arguments, 0); });
         });
     }},
    {"cancelAllNotifications",
     [](const PlatformValues&) { return Change([](NoticeStandIn& device) { device.Waiting.clear(); }); }},
    {"getNotification",
     [](const PlatformValues&) -> PlatformValue {
         auto device = NoticeStandIn::Read();
         if (device.Opening.empty()) return {};
         // The user info goes in as a text, not as an object, because NotificationInfo parses it a
         // second time. The exchange empties Opening, and the write below makes that last, so the
         // next call finds nothing.
         auto told = gs::data::JSON::Stringify(
             gs::data::Data::Obj("push", false, "userInfo", std::exchange(device.Opening, {})));
         device.Write();
         return told;
     }},
    {"getDeviceToken", [](const PlatformValues&) -> PlatformValue { return NoticeStandIn::Read().PushToken; }},
    {"setChannelGroup", SetChannel},
    {"setDefaultChannelGroup", SetChannel},
    {"deleteChannelGroup",
     [](const PlatformValues& arguments) {
         return Change([&](NoticeStandIn& device) {
             // The argument is compared with channelId, which SetChannel may have filled from the
             // name.
             std::erase_if(device.Channels, [&](auto& each) { return each.channelId == TextAt(arguments, 0); });
         });
     }},
    {"getNotificationChannels",
     [](const PlatformValues&) -> PlatformValue {
         ChannelArray channels{NoticeStandIn::Read().Channels};
         std::string text;
         engine::WriteValue(text, &channels, engine::KindOf<ChannelArray>::kind, 4);
         return text;
     }},
};

// Nothing shows, and no server reaches a desktop, so all other methods do nothing.
struct NotificationManagerStandIn : engine::PlatformObject {
    PlatformValue Call(std::string_view method, const PlatformValues& arguments) override {
        for (auto& [name, call] : Methods)
            if (name == method) return call(arguments);
        return {};
    }
};
// Any number of these objects can exist side by side, since all of them work on the one file.
const engine::StandInClass standIn(AndroidNotificationService::NativeClassName,
                                   [](const PlatformValues&) -> std::shared_ptr<engine::PlatformObject> {
                                       return std::make_shared<NotificationManagerStandIn>();
                                   });
}
