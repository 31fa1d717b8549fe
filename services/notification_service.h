#pragma once

// Notices that the device shows while the game is away.
class INotificationService {
public:
    virtual ~INotificationService() = default;
    virtual void Init() {}
};
