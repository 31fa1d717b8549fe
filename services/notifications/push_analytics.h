#pragma once
#include "services/notifications/notification_records.h"

// Hears which notices have opened the app.
class IAnalyticsTracker {
public:
    virtual ~IAnalyticsTracker() = default;
    virtual void TrackOpeningNotification(const NotificationInfo& info) = 0;
};

// A notice of the server on the other mobile platform. It can be told which one it was.
class ApplePushServiceNotificationInfo : public NotificationInfo {
public:
    explicit ApplePushServiceNotificationInfo(const gs::data::Dictionary& userInfo);

    // Reads what the platform hands over. Parts of it are JSON texts once more. Null for anything but an object.
    static gs::data::Dictionary ParseNSJson(std::string_view json);

    // The value at a dotted path. What is no dictionary is passed over.
    static gs::data::Value FindDictionary(const gs::data::Dictionary& tree, std::string_view path);

    // Empty for none.
    std::string PushId, TypeId;
};

// Asks a server for an address, and for nothing else.
class ServerNotification {
public:
    virtual ~ServerNotification() = default;
    virtual void Load(const std::string& url);
};

// Tells the tracking service that a notice of the server has opened the app.
class PushAnalytics {
public:
    ENGINE_INNER_ENUM(EventCd, OPEN_PUSH, SEND_PUSH)
    PushAnalytics(int appId, std::shared_ptr<ServerNotification> server) : _appId(appId), _server(std::move(server)) {}
    void Notify(const ApplePushServiceNotificationInfo& info) const;
    std::string GenerateGet(const ApplePushServiceNotificationInfo& info, EventCd code) const;

private:
    const int _appId;
    const std::shared_ptr<ServerNotification> _server;
};

class AnalyticsTracker : public IAnalyticsTracker {
public:
    explicit AnalyticsTracker(int appId) : _ozmAppId(appId) {}

    // Only notices of the other mobile platform are told.
    void TrackOpeningNotification(const NotificationInfo& info) override;

private:
    const int _ozmAppId;
};
