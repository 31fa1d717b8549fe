#pragma once
#include <memory>
#include <string>

// The servers that the game talks to, and what it is called at the social network. Empty where there is none.
class IEnvironment {
public:
    virtual ~IEnvironment() = default;
    virtual std::string CrmEndpoint() const { return {}; }
    virtual std::string GSEndpoint() const { return {}; }
    virtual std::string ChatEndpoint() const { return {}; }

    // Who hears how the game is played.
    virtual std::string AnalyticsEndpoint() const { return {}; }
    virtual std::string FacebookAppId() const { return {}; }
    virtual std::string FacebookAppName() const { return {}; }

    // Where pages lie that players share.
    virtual std::string OGObjectUrl() const { return {}; }

    // Tells people which environment it is.
    virtual std::string Tag() const { return {}; }

    // Whether the servers run on the device itself, and are reached without a network.
    virtual bool IsOnThisDevice() const { return false; }

    // Whether a developer's tool may find the game, and read and change its settings. Anybody in the same network could.
    virtual bool AllowsCompanion() const { return false; }

    // On which address of this device that tool can call it.
    virtual std::string CompanionEndpoint() const { return "0.0.0.0"; }
};

// The environment of the players. There are no servers for them yet, so it has no addresses.
class EnvironmentProd : public IEnvironment {
public:
    std::string FacebookAppName() const override { return "critterra"; }
    std::string Tag() const override { return "PROD"; }
};

// Where a new version is tried out.
class EnvironmentStaging : public IEnvironment {
public:
    std::string FacebookAppName() const override { return "critterra2staging"; }
    std::string Tag() const override { return "STAGING"; }
};
class EnvironmentDev : public EnvironmentStaging {
public:
    std::string Tag() const override { return "DEV"; }
};

// One whose values can be set.
class EnvironmentCustom : public IEnvironment {
public:
    std::string CrmAddress, GSAddress, ChatAddress, AnalyticsAddress, AppId, AppName, SharedPages, Name;
    std::string CompanionAddress = "0.0.0.0";
    bool IsHere = false, HasCompanion = false;

    // The shared pages stay.
    void CopyFrom(const IEnvironment& prototype);

    std::string CrmEndpoint() const override { return CrmAddress; }
    std::string GSEndpoint() const override { return GSAddress; }
    std::string ChatEndpoint() const override { return ChatAddress; }
    std::string AnalyticsEndpoint() const override { return AnalyticsAddress; }
    std::string FacebookAppId() const override { return AppId; }
    std::string FacebookAppName() const override { return AppName; }
    std::string OGObjectUrl() const override { return SharedPages; }
    std::string Tag() const override { return Name; }
    bool IsOnThisDevice() const override { return IsHere; }
    bool AllowsCompanion() const override { return HasCompanion; }
    std::string CompanionEndpoint() const override { return CompanionAddress; }
};

// For developers with servers of their own: ServiceManager::SetEnvironment(CreateLocalhostConfig()), before the client
// starts.
std::shared_ptr<EnvironmentCustom> CreateLocalhostConfig();

// For servers in containers, which know each other by the names of their services.
std::shared_ptr<EnvironmentCustom> CreateLocalDockerConfig();
