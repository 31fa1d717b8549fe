/*
 * Registers the environments by name, with that of the players as the default, and builds two more
 * for developers. Those two start as a copy of the development environment and then get addresses
 * that derive from a single server.
 */
#include "services/environment.h"
#include "services/service_factory.h"

static const engine::Register<EnvironmentProd> prod("EnvironmentProd");
static const engine::Register<EnvironmentStaging> staging("EnvironmentStaging");
static const engine::Register<EnvironmentDev> dev("EnvironmentDev");
static const engine::Register<EnvironmentCustom> custom("EnvironmentCustom");
static const DefaultService<IEnvironment, EnvironmentProd> usual;

// The two flags and the companion's address are not copied either, so whoever needs them sets them
// on the copy.
void EnvironmentCustom::CopyFrom(const IEnvironment& prototype) {
    CrmAddress = prototype.CrmEndpoint();
    GSAddress = prototype.GSEndpoint();
    ChatAddress = prototype.ChatEndpoint();
    AnalyticsAddress = prototype.AnalyticsEndpoint();
    AppId = prototype.FacebookAppId();
    AppName = prototype.FacebookAppName();
    Name = prototype.Tag();
}

// One server does the game services, the chat and the tracking.
static std::shared_ptr<EnvironmentCustom> DevelopmentAt(const std::string& crm, const std::string& server,
                                                        const std::string& name) {
    auto environment = std::make_shared<EnvironmentCustom>();
    // Has to come first, since it overwrites every address and the name. Of the copied values,
    // those for the social network remain.
    environment->CopyFrom(EnvironmentDev());
    environment->CrmAddress = crm;
    // The server's address must not end in a slash, because the paths begin with one.
    environment->GSAddress = server + "/gs/";
    environment->ChatAddress = server + "/chat/";
    environment->AnalyticsAddress = server;
    environment->Name = name;
    return environment;
}
std::shared_ptr<EnvironmentCustom> CreateLocalhostConfig() {
    auto environment = DevelopmentAt("http://localhost:8090", "http://localhost:8080", "LOCALHOST");
    // DeviceManager passes the first flag on when it looks for a network.
    environment->IsHere = environment->HasCompanion = true;
    return environment;
}
std::shared_ptr<EnvironmentCustom> CreateLocalDockerConfig() {
    return DevelopmentAt("http://crm:8090", "http://gameservices:8080", "DOCKER");
}
