#pragma once
#include "engine/base/ordered_map.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"

// The companion is a developer's tool that talks to the running app. Without the link to it, nobody ever sends anything.

namespace gs::companion {

// Only names the link.
class CompanionService {
public:
    virtual ~CompanionService() = default;
};
inline const di::Register<CompanionService> companionServiceInterface("gs.companion.CompanionService");

class NullCompanionService : public di::Service, public CompanionService {};

// A service that takes orders of the companion.
class CompanionDataReceiver {
public:
    virtual ~CompanionDataReceiver() = default;
    virtual void OnCompanionDataReceived(const std::string& messageType, const data::Dictionary& data) = 0;
};

// Hands the companion's messages on to whoever registered for their type.
class CompanionMessagesNotifier {
public:
    virtual ~CompanionMessagesNotifier() = default;

    // A receiver hears each message once, and must unregister before it goes.
    virtual void Register(CompanionDataReceiver& receiver, const std::string& messageType) = 0;
    virtual void Unregister(CompanionDataReceiver& receiver, const std::string& messageType) = 0;

    virtual void Notify(const std::string& messageType, const data::Dictionary& data) = 0;
};
inline const di::Register<CompanionMessagesNotifier>
    companionMessagesNotifierInterface("gs.companion.CompanionMessagesNotifier");

class DefaultCompanionMessagesNotifier : public di::Service, public CompanionMessagesNotifier {
public:
    void Register(CompanionDataReceiver& receiver, const std::string& messageType) override;
    void Unregister(CompanionDataReceiver& receiver, const std::string& messageType) override;
    void Notify(const std::string& messageType, const data::Dictionary& data) override;

private:
    engine::OrderedMap<std::vector<CompanionDataReceiver*>> _receivers;
};
}
