#pragma once
#include "engine/base/enum.h"
#include "gs/data/value.h"
#include <string>

// How the player's leave to show notices is got: there are no notices, the device needs no leave, or the game asks.
ENGINE_ENUM(NotificationOptInStrategy, None, AlwaysEnabled, SoftRequest)

// The device's side of the notices.
class INotificationSystem {
public:
    virtual ~INotificationSystem() = default;
    virtual NotificationOptInStrategy Strategy() const = 0;

    // By which the server reaches this device. Empty where it can't.
    virtual std::string RegistrationId() const = 0;

    // The first call of all.
    virtual void OnLaunch() = 0;

    // Asks the device for its leave, and for the id.
    virtual void Init() = 0;

    // All that this app has scheduled.
    virtual void ClearAllNotifications() = 0;
    virtual void ScheduleDelayedNotification(int delayInSeconds, const std::string& messageTitle,
                                             const std::string& messageBody, const std::string& imageUrl,
                                             const std::string& context) = 0;

    // What the notice carried that has opened the app, once. None when it was opened otherwise.
    virtual gs::data::Dictionary GetNotificationUserInfo() = 0;
};

// For devices without notices. It only says so in the log.
class StubNotificationSystem : public INotificationSystem {
public:
    NotificationOptInStrategy Strategy() const override { return NotificationOptInStrategy::None; }
    std::string RegistrationId() const override;
    void OnLaunch() override { CheckAndReportNotifications(); }
    void Init() override { CheckAndReportNotifications(); }
    void ClearAllNotifications() override { CheckAndReportNotifications(); }
    void ScheduleDelayedNotification(int, const std::string&, const std::string&, const std::string&,
                                     const std::string&) override {
        CheckAndReportNotifications();
    }
    gs::data::Dictionary GetNotificationUserInfo() override { return {}; }
    void CheckAndReportNotifications() const;
};

// For running without a device: the log tells what one would do, and the game asks for leave.
class FakeEditorNotificationSystem : public INotificationSystem {
public:
    NotificationOptInStrategy Strategy() const override { return NotificationOptInStrategy::SoftRequest; }
    std::string RegistrationId() const override { return _registrationId; }
    void OnLaunch() override {}
    void Init() override;
    void ClearAllNotifications() override;
    void ScheduleDelayedNotification(int delayInSeconds, const std::string& messageTitle,
                                     const std::string& messageBody, const std::string& imageUrl,
                                     const std::string& context) override;
    gs::data::Dictionary GetNotificationUserInfo() override;

    // Set it to be opened by a notice.
    gs::data::Dictionary UserInfo;

private:
    std::string _registrationId;
};
