#include "gs/core/di/injector_builder.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs {

using data::Data;

namespace {

struct Binding {
    const char* service;
    const char* className;
};

// A class with a "*" is made anew at each request. An interface in place of a class means that both share one service.
constexpr Binding defaults[] = {
    {"gs.Client", "gs.api.ConcreteAPI"},
    {"gs.async.AsyncOpManager", "gs.async.DefaultAsyncOpManager"},
    {"gs.debug.Debug", "gs.debug.DefaultDebug"},
    {"gs.environment.Environment", "gs.environment.DefaultEnvironment"},
    {"gs.configuration.Configuration", "gs.configuration.DefaultConfiguration"},
    {"gs.persist.Persistence", "gs.persist.StorePersistence"},
    {"gs.persist.DeviceOnlyPersistence", "gs.persist.Persistence"},
    {"gs.persist.MandatoryPersistence", "gs.persist.Persistence"},
    {"gs.bootstrap.Bootstrap", "gs.bootstrap.NullBootstrap"},
    {"gs.connection.Connection", "gs.connection.BackendConnection"},
    {"gs.oob.OOBManager", "gs.oob.SimpleOOBManager"},
    {"gs.log.LogManager", "gs.log.DefaultLogManager"},
    {"gs.backend.Backend", "gs.backend.HttpBackend"},
    {"gs.store.Store", "gs.store.FileStore"},
    {"gs.worker.Worker", "*gs.worker.TimerWorker"},
    {"gs.system.SystemServices", "gs.system.KivoSystemServices"},
    {"gs.system.SystemAdapter", "gs.system.KivoSystemAdapter"},
    {"gs.services.ClientInformation", "gs.services.ClientInformationService"},
    {"gs.services.ServerInformation", "gs.services.ServerInformationService"},
    {"gs.inbox.Inbox", "gs.inbox.DefaultInbox"},
    {"gs.net.Network", "gs.net.KivoNetwork"},
    {"gs.analytics.Analytics", "gs.analytics.DefaultAnalytics"},
    {"gs.analytics.AnalyticsInnerTracker", "gs.analytics.LegacyAnalyticsInnerTracker"},
    {"gs.crm.CustomerRelationshipManager", "gs.crm.KivoCustomerRelationshipManager"},
    {"gs.file.FileSystem", "gs.file.KivoFileSystem"},
    {"gs.cache.CacheManager", "gs.cache.LocalCacheManager"},
    {"gs.dlc.DLC", "gs.dlc.KivoDLC"},
    {"gs.util.GSGameObjectFactory", "gs.util.KivoDLCGameObjectFactory"},
    {"gs.servertime.ServerTime", "gs.servertime.DefaultServerTime"},
    {"gs.expr.Parser", "gs.expr.EngineParser"},
    {"gs.quest.QuestManager", "gs.quest.DefaultQuestManager"},
    {"gs.id.IdentityManager", "gs.id.AsyncOpIdentityManager"},
    {"gs.events.ServerEvents", "gs.events.OOBServerEvents"},
    {"gs.clan.ClanManager", "gs.clan.NullClanManager"},
    {"gs.friend.FriendManager", "gs.friend.AsyncOpFriendManager"},
    {"gs.companion.CompanionService", "gs.companion.NullCompanionService"},
    {"gs.metrics.MetricsService", "gs.metrics.NullMetricsService"},
    {"gs.companion.CompanionTimeoutService", "gs.companion.DefaultCompanionTimeoutService"},
    {"gs.chat.ChatManager", "gs.chat.DefaultChatManager"},
    {"gs.gifting.Gifting", "gs.gifting.DefaultGifting"},
    {"gs.trading.Trading", "gs.trading.DefaultTrading"},
    {"gs.currency.Wallet", "gs.currency.PersistableWallet"},
    {"gs.pvp.PVPEventManager", "gs.pvp.AsyncOpPVPEventManager"},
    {"gs.rating.Rating", "gs.rating.DefaultRating"},
    {"gs.security.Authentication", "gs.security.NullAuthentication"},
    {"gs.companion.CompanionMessagesNotifier", "gs.companion.DefaultCompanionMessagesNotifier"},
    {"gs.leaderboard.LeaderboardManager", "gs.leaderboard.AsyncOpLeaderboardManager"},
    {"gs.skirmish.SkirmishManager", "gs.skirmish.AsyncOpSkirmishManager"},
    {"gs.reward.RewardManager", "gs.reward.AsyncOpRewardManager"},
    {"gs.configurationv2.ConfigurationV2", "gs.configurationv2.DelegatingConfigurationV2"},
    {"gs.connection.checker.ConnectionChecker", "gs.connection.checker.DefaultConnectionChecker"},
    {"gs.display.DisplayManager", "gs.display.AsyncOpDisplayManager"},
    {"gs.crm.v3.actions.mappers.CustomerRelationshipActionsMapper",
     "gs.crm.v3.actions.mappers.DefaultCustomerRelationshipActionsMapper"},
    {"gs.mtx.StorekitHandler", "gs.mtx.NullStorekitHandler"},
    {"gs.idmapper.IdMapper", "gs.idmapper.AsyncOpIdMapper"},
};

constexpr Binding onWeb[] = {
    {"gs.persist.Persistence", "gs.persist.NullPersistence"},
    {"gs.persist.DeviceOnlyPersistence", "gs.persist.NullPersistence"},
    {"gs.persist.MandatoryPersistence", "gs.persist.StorePersistence"},
    {"gs.bootstrap.Bootstrap", "gs.bootstrap.ServerBootstrap"},
    {"gs.store.Store", "gs.store.RemoteStore"},
    {"gs.util.GSGameObjectFactory", "gs.util.KivoGameObjectFactory"},
    {"gs.dlc.DLC", "gs.dlc.NullDLC"},
    {"gs.dlc.DLCAdapter", "gs.dlc.NullDLCAdapter"},
    {"gs.crm.CRMAdapter", "gs.crm.NullCRMAdapter"},
    {"gs.companion.CompanionService", "gs.companion.NullCompanionService"},
    {"gs.file.FileSystem", "gs.file.NullFileSystem"},
};

constexpr Binding onDevices[] = {
    {"gs.dlc.DLCAdapter", "gs.dlc.KivoDLCAdapter"},
    {"gs.crm.CRMAdapter", "gs.crm.MobileCRMAdapter"},
};

void Bind(const data::Dictionary& table, std::span<const Binding> bindings) {
    for (auto& [service, className] : bindings) table.Set(service, className);
}

void AddDefaults(const data::Dictionary& table, const data::Dictionary& descriptor) {
    Bind(table, defaults);
    // Without a tracking service nobody collects what will never be sent.
    if (!Data::Has(descriptor, "analytics.url")) table.Set("gs.analytics.Analytics", "gs.analytics.NullAnalytics");
    // The same goes for promotions that nobody sends.
    if (Data::Opt<std::string>(descriptor, "crm.url").empty())
        table.Set("gs.crm.CustomerRelationshipManager", "gs.crm.NullCustomerRelationshipManager");
    StateVersion version = StateVersionIn(descriptor).value_or(StateVersion::Undefined);
    if (!GSInjectorBuilder::validVersion(version)) throw APIError("Invalid API descriptor 'version' parameter");

    auto platform = Data::Opt<std::string>(descriptor, "platform");
    bool isNew = version == StateVersion::v2;
    if (platform == "web") {
        Bind(table, onWeb);
        table.Set("gs.state.StateManager", isNew ? "gs.state.WebStateManager" : "gs.state.WebLegacyStateManager");
    } else if (platform == "android" || platform == "ios" || platform == "desktop") {
        Bind(table, onDevices);
        table.Set("gs.state.StateManager", isNew ? "gs.state.DeviceStateManager" : "gs.state.DefaultStateManager");
    } else {
        throw APIError(data::Format("The provided platform is not valid. Valid platforms are: {0}, {1}, {2} and {3}.",
                                    "android", "ios", "desktop", "web"));
    }
}
}

std::unique_ptr<di::DefaultInjector> GSInjectorBuilder::Create(const data::Dictionary& descriptor,
                                                               const std::string& callingModule) {
    auto modules = Data::Opt<data::List>(descriptor, "assemblyPaths", data::List::New());
    modules.Add(callingModule);
    descriptor.Set("assemblyPaths", modules);
    auto injector = CreateInjector(descriptor);
    for (const data::Value& module : modules)
        if (module.IsText()) injector->AddAssembly(std::string(module.Text()));
    return injector;
}

std::unique_ptr<di::DefaultInjector> GSInjectorBuilder::CreateInjector(const data::Dictionary& descriptor) {
    data::Dictionary table = data::Dictionary::New();
    if (!Data::Opt<bool>(descriptor, "noInjectorDefaults")) AddDefaults(table, descriptor);
    if (auto own = Data::Opt<data::Dictionary>(descriptor, "di")) Data::AddAll(table, own);
    return std::make_unique<di::DefaultInjector>(table);
}
}
