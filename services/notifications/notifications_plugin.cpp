#include "services/notifications/notifications_plugin.h"
#include "core/log/log.h"
#include "engine/base/record.h"
#include "engine/platform/files.h"

void NotificationWrapper::Describe(engine::Fields& fields) {
    fields("Title", Title);
    fields("Message", Message);
    fields("Time", Time);
    fields("BadgeCount", BadgeCount);
    fields("AndroidImage", AndroidImage);
    fields("UserInfo", UserInfo);
}
void NotificationInfo::Describe(engine::Fields& fields) {
    fields("UserInfo", UserInfo);
    fields("SeenBy", SeenBy);
}
void ChannelInformation::Describe(engine::Fields& fields) {
    fields("ChannelId", ChannelId);
    fields("ChannelName", ChannelName);
    fields("Description", Description);
    fields("GroupId", GroupId);
    fields("GroupName", GroupName);
}
void Notifications::Scheduled::Describe(engine::Fields& fields) {
    fields("Id", Id);
    fields("Notice", Notice);
}
void Notifications::Device::Describe(engine::Fields& fields) {
    fields("AppId", AppId);
    fields("LastId", LastId);
    fields("PushToken", PushToken);
    fields("Channels", Channels);
    fields("Waiting", Waiting);
    fields("Opening", Opening);
}

bool NotificationInfo::Seen(std::string_view reader) const { return std::ranges::find(SeenBy, reader) != SeenBy.end(); }
void NotificationInfo::MarkAsSeen(std::string_view reader) {
    if (!Seen(reader)) SeenBy.emplace_back(reader);
}

// ---------------------------------------------------------------------- The device

static std::string Path() { return engine::Files->Persistent() + "/Notices.json"; }

Notifications::Device Notifications::Read() {
    auto text = engine::Files->Read(Path());
    if (!text) return {};
    try {
        return engine::ReadRecord<Device>(engine::Json::Parse(*text, Path()), Path());
    } catch (const engine::JsonError& damage) {
        // The next notice writes the file anew.
        Log::Warning("Notifications", "The device has forgotten its notices: {0}", damage.what());
        return {};
    }
}
static bool Write(const Notifications::Device& device) {
    std::string text;
    engine::WriteValue(text, &device, engine::KindOf<Notifications::Device>::kind, 4);
    bool isWritten = engine::Files->Replace(Path(), text);
    if (!isWritten) Log::Error("Notifications", "The device keeps no notices: {0} can't be written", Path());
    return isWritten;
}

Notifications::Notifications(int appId) {
    auto device = Read();
    device.AppId = appId;
    Write(device);
}

std::string Notifications::GetPushToken() const { return Read().PushToken; }

int Notifications::SendNotification(const NotificationWrapper& notice) {
    auto device = Read();
    device.Waiting.push_back({++device.LastId, notice});
    return Write(device) ? device.LastId : -1;
}
void Notifications::CancelNotification(int id) {
    auto device = Read();
    if (std::erase_if(device.Waiting, [id](auto& waiting) { return waiting.Id == id; })) Write(device);
}

std::vector<NotificationInfo> Notifications::GetOpeningNotifications() const { return Read().Opening; }
void Notifications::MarkAsSeen(std::size_t opening, std::string_view reader) {
    auto device = Read();
    if (opening >= device.Opening.size()) return;
    device.Opening[opening].MarkAsSeen(reader);
    Write(device);
}

void Notifications::CreateChannelGroup(ChannelInformation channel) {
    auto device = Read();
    std::erase_if(device.Channels, [&](auto& each) { return each.ChannelId == channel.ChannelId; });
    device.Channels.push_back(std::move(channel));
    Write(device);
}
void Notifications::CreateDefaultChannel(std::string name, std::string description) {
    CreateChannelGroup({name, name, std::move(description), {}, {}});
}

void Notifications::Tap(int id) {
    auto device = Read();
    auto tapped = std::ranges::find(device.Waiting, id, &Scheduled::Id);
    if (tapped == device.Waiting.end()) return;
    device.Opening = {{tapped->Notice.UserInfo, {}}};
    device.Waiting.erase(tapped);
    Write(device);
}
