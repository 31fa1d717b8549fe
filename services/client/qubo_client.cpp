/*
 * Starts the SDK and links it to the game. The first InitService runs init, which hands the
 * Descriptor to the SDK; OnStarted then hooks the SDK's events, makes the helpers for clans, chat,
 * gifts and links, and tells those who waited. From then on changes of state, config and server
 * time arrive through HookEvents and go out as the game's own events. The way back is UpdateServer
 * or a change of the device's map: both start the Upload routine, which calls Commit at the end of
 * the frame.
 */
#include "services/client/qubo_client.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/soak_test.h"
#include "app/player/state_branch.h"
#include "core/constants/state_keys.h"
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "core/util/json.h"
#include "core/util/text.h"
#include "engine/base/clock.h"
#include "engine/base/scheduler.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "gs/core/client.h"
#include "gs/core/events/server_events.h"
#include "gs/core/gs.h"
#include "gs/core/log/discreet.h"
#include "gs/core/modules.h"
#include "gs/core/servertime/server_time.h"
#include "gs/core/system/kivo_system_services.h"
#include "gs/core/util/platform_utils.h"
#include "gs/data/json.h"
#include "services/analytics.h"
#include "services/client/persistable_state.h"
#include "services/client/zk_api.h"
#include "services/deeplink_manager.h"
#include "services/device_manager.h"
#include "services/environment.h"
#include "services/service_factory.h"
#include "services/social/challenge_service.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/local_picture_loader.h"
#include "services/social/player_display_data_tracker.h"
#include "social/challenges/async_op_challenge_manager.h"
#include "social/chat/chat_manager_access.h"
#include "social/chat/gifting_access.h"
#include "social/clans/clan_manager_access.h"
#include "social/friends/player_identity_access.h"
#include "ui/menu_manager.h"

static const engine::Register<QuboClient> registered("QuboClient");
static const DefaultService<QuboClientInterface, QuboClient> usual("GSService");

using gs::data::Data, gs::data::Dictionary;

// A developer can sign in as another device.
static constexpr auto obfuscatedIdKey = "player_obfuscation_id";

QuboClient::QuboClient() = default;
QuboClient::~QuboClient() = default;

void QuboClient::OnCreated() {
    constexpr auto picture = "Textures/ProfilePictures/Admin";
    // The admin has no name yet; init fills it in.
    _admin = SocialFriend("admin", "", picture, true, std::make_shared<LocalPictureLoader>(picture));
    // When the app saves, Commit runs at once and doesn't wait for the end of the frame as Upload
    // does.
    engine::App->Saving.Register(&_listener, [this] { Commit(); });
}

// May be null, so callers test it. OnStarted needn't, as the SDK calls it when it has started.
gs::Client* QuboClient::Facade() { return gs::GS::GetAPI({}); }

// Stays null without a server, because OnStarted makes the manager only with one.
IChallengeManager* QuboClient::ChallengeManager() { return _challenges.get(); }

// ---------------------------------------------------------------------- The start

void QuboClient::InitService(engine::OwnerRef owner, std::function<void()> callback) {
    // The callback is registered before init runs. Were it the other way round and the SDK started
    // within GS::Init, OnStarted would have told the list already and this callback would wait in
    // vain. A null callback just asks for the start.
    if (callback && _isGSInitialized)
        callback();
    else if (callback)
        OnInitCallbacks.Register(owner, [callback = std::move(callback)] { callback(); });
    if (!std::exchange(_isInitialized, true)) init();
}

void QuboClient::init() {
    // The language is known only now.
    _admin.Name = Localizer::Key("admin_name");
    try {
        auto descriptor = Descriptor();
        // Has to follow Descriptor, as setGSEndpoint decides whether there is an address. In a
        // soak test or with an empty endpoint there is none, and OnStarted then makes no challenge
        // manager.
        _hasServer = Data::Has(descriptor, "http.url");
        Log::Debug(this, "Initializing GS w/descriptor\n{0}", gs::log::Discreet(descriptor));
        gs::GS::Init(descriptor, this, [this] { OnStarted(); });
    } catch (const std::exception& failure) {
        // This also catches what Descriptor throws, such as a missing state for new players. The
        // game goes on, but without game services.
        Log::Error(this, std::string("The game services can't start: ") + failure.what());
    }
}

Dictionary QuboClient::Descriptor() const {
    // The quest manager knows the quests that ship.
    auto classes =
        Data::Obj("gs.quest.QuestManager", "RozidezedodQuestManager", "gs.metrics.MetricsService",
                  "gs.metrics.NullMetricsService", "gs.store.Store", "gs.store.FileStore", "gs.security.Authentication",
                  "gs.security.HMACAuthentication", "gs.configurationv2.ConfigurationV2",
                  "gs.configurationv2.NullConfigurationV2", "gs.Client", "gs.api.ZkAPI");
    auto descriptor =
        Data::Obj("gameId", "critterra2", "version", 2, "serverTime", Data::Obj("tolerance", 300000), "di", classes);
    // Needs the "di" entry from above, since it fetches those classes from the descriptor and sets
    // further ones among them.
    setGSEndpoint(descriptor);
    if (auto crm = ServiceManager::Environment().CrmEndpoint(); !crm.empty()) {
        Log::Info(this, "CRM is connecting at {0}", crm);
        Data::Set(descriptor, "crm.url", crm);
    }
    descriptor.Set("config0", GameConfig::LoadJsonToObj());
    constexpr auto newPlayer = "GameServices/state0";
    auto state0 = engine::Resources->Load<engine::Text>(newPlayer);
    if (!state0) throw std::runtime_error("There is no state for new players");
    descriptor.Set("state0", CGUtil::ToTree(engine::Json::Parse(state0->Content, newPlayer)));
    descriptor.Set("reset", false);
    descriptor.Set("appVersion", engine::Device->AppVersion);
    descriptor.Set("appId", AppId());
    Log::Info(this, "Using appId " + AppId());
    descriptor.Set("locale", Locale::GetLocale());
    // What servers write is read beside the game's own texts, whose language need not be that of the device.
    engine::Preferences->SetText(gs::system::KivoSystemServices::GAME_LOCALE_PREF,
                                 ScriptLocalization::Get("language_code"));
    descriptor.Set("store", "REMOVED");
    descriptor.Set("platform", gs::util::PlatformUtils::GetPlatform());
    setDeviceIdentifier(descriptor);
    descriptor.Set("assemblyPaths", Data::Arr(gs::Modules::GamePlugins, gs::Modules::Game));
    return descriptor;
}

// Ends in one of three ways: a soak test gets the backend that does nothing, an environment
// without an address gets no URL, and any other gets the addresses of the server and the chat and
// the class for clans.
void QuboClient::setGSEndpoint(const Dictionary& descriptor) const {
    if (SoakTest::Active()) {
        auto classes = Data::Get<Dictionary>(descriptor, "di");
        classes.Set("gs.backend.Backend", "gs.backend.NullBackend");
        return;
    }
    auto& environment = ServiceManager::Environment();
    auto address = environment.GSEndpoint();
    // There are no servers for players yet.
    if (address.empty()) return Log::Info(this, "GS Endpoint is not defined!");
    Log::Info(this, "GS is connecting to {0} server at {1}", environment.Tag(), address);
    Data::Set(descriptor, "http.url", address);
    Data::Set(descriptor, "chat.url", environment.ChatEndpoint());
    // Without it nobody is told how the game is played.
    if (auto tracking = environment.AnalyticsEndpoint(); !tracking.empty())
        Data::Set(descriptor, "analytics.url", tracking);
    // Clans are for players who can meet.
    auto classes = Data::Get<Dictionary>(descriptor, "di");
    classes.Set("gs.clan.ClanManager", "gs.clan.AsyncOpClanManager");
    // What follows is for the companion alone. Settings for other environments belong above this
    // line.
    if (!environment.AllowsCompanion()) return;
    classes.Set("gs.companion.CompanionService", "gs.companion.UDPCompanionService");
    Data::Set(descriptor, "companion.address", environment.CompanionEndpoint());
}

void QuboClient::setDeviceIdentifier(const Dictionary& descriptor) const {
    std::string id = engine::Device->UniqueId();
    // An id in the preferences takes the place of the device's own, and the log shows just the end
    // of it.
    if (engine::Preferences->Has(obfuscatedIdKey)) {
        id = engine::Preferences->Text(obfuscatedIdKey);
        Log::Warning(this, "Signed in with obfuscated device id '{0}'", gs::log::EndOf(id));
    }
    descriptor.Set("deviceIdentifier", id);
}

void QuboClient::OnStarted() {
    // Must come first: InitService and the UpdateServer at the end both test this flag.
    _isGSInitialized = true;
    auto& api = *Facade();
    HookEvents(api);
    _persistence = std::make_unique<PersistableState>(api.Persistence());
    // Set before the install time is written below, so that this write is noticed, too. The first
    // change starts the routine; further ones in the same frame find it running and just leave
    // their mark, so ten changes lead to one write, done by Keep.
    _persistence->OnChange = [this] {
        _isDeviceStateNew = true;
        if (_updateServerRoutine.Ended()) _updateServerRoutine = Start(&QuboClient::Upload);
    };
    // Without a server nobody else remembers when the player began.
    if (!_persistence->Has<std::int64_t>(GameConst::PERSISTENCE_INSTALL_TIME))
        _persistence->Set(GameConst::PERSISTENCE_INSTALL_TIME, engine::Time->WallTime());
    _clans = std::make_unique<ClanManagerAccess>(api.ClanManager());
    _chat = std::make_unique<ChatManagerAccess>(api.ChatManager());
    api.RegisterGameEvent(gs::GSEvent::NETWORK_AVAILABLE, _chat.get(),
                          [this](const gs::system::GSEventArgs&) { _chat->OnNetworkAvailable(); });
    _gifts = std::make_unique<class GiftingAccess>(&api.Gifting());
    _identities = std::make_unique<PlayerIdentityAccess>(api.DisplayManager());
    // Creates GameConfig before the waiting callbacks are told, so they can read it.
    HandleOnConfigChange();
    _links = std::make_unique<class DeeplinkManager>(&api);
    if (HasServer()) _challenges = std::make_unique<AsyncOpChallengeManager>(api);
    // It hears of gifts from the first line of the chat on.
    if (_hasServer) ServiceManager::ClanGiftingService();
    // Comes after _challenges is made, so ChallengeManager already has its answer if there is a
    // server.
    ServiceManager::ChallengeService().Init();
    ServiceManager::PlayerDisplayDataTracker().Init();
    OnInitCallbacks.Tell();
    // Whoever waited is told once. Clearing the list loses nobody, because InitService has been
    // calling callbacks directly since the flag was set.
    OnInitCallbacks = {};
    ServiceManager::Analytics().AppInitStart();
    // Without a server the device's clock counts, and it is known already.
    if (api.ServerTime().Initialized()) HandleServerTimeReady();
    // Somebody may have asked for it before.
    if (_updateServer) UpdateServer();
}

// The next day reads its goals when it begins. A change that names nothing may be of anything.
static bool IsOfGoalsAlone(const gs::configuration::ConfigChangedArgs& change) {
    // A list with just "DailyQuests.a" is of goals alone. "DailyQuests.a" with "Shop.b" isn't, and
    // neither is "DailyQuests" without the dot. An empty or missing list counts as a change of
    // anything and gets the full treatment.
    if (!change.KeysModified || !change.KeysModified.Count()) return false;
    for (const gs::data::Value& path : change.KeysModified)
        if (!path.IsText() || !path.Text().starts_with("DailyQuests.")) return false;
    return true;
}

void QuboClient::HookEvents(gs::Client& api) {
    // A partner's profile may bring another language.
    ScriptLocalization::LanguageChanged().Register(this, [] {
        if (auto* client = dynamic_cast<gs::api::ZkAPI*>(Facade()))
            client->SetGameLocale(ScriptLocalization::Get("language_code"));
    });
    // Commit reads this flag for its answer. The warnings for the player have listeners of their
    // own, see RegisterForWarnings.
    api.OnStorageFailure.Register(this, [this] { _isStorageFailing = true; });
    api.OnStorageAvailable.Register(this, [this] { _isStorageFailing = false; });
    api.OnStateChange.Register(this, [this](const gs::StateEventArgs&) {
        Log::Debug(this, "gs handle state change");
        StateChangedEvent.Invoke();
    });
    api.OnStateBranch.Register(this, [](gs::StateBranchArgs& branch) {
        // The decision goes back in the argument itself, which is why it comes as a reference that
        // can be changed.
        branch.KeepsOwn = PlayerState::KeepsOwn(branch.Own, branch.Stored, branch.Common);
    });
    // For goals alone GameConfig is made anew, but ConfigChangedEvent isn't told.
    api.OnConfigChange.Register(this, [this](const gs::configuration::ConfigChangedArgs& change) {
        // Whoever leaves the game open would see the world close and open again each day.
        if (IsOfGoalsAlone(change)) return GameConfig::CreateInstance();
        HandleOnConfigChange();
    });
    api.ServerEvents().OnEvent.Register(this, [this](const gs::GSServerEvent& event) {
        Log::Debug(this, "gs handle server event");
        ServerEvent.Invoke(event.Type, event.Data);
    });
    api.OnSocialConnect.Register(this, [this] {
        Log::Debug(this, "gs handle social connect");
        SocialConnectEvent.Invoke();
    });
    api.OnSocialDisconnect.Register(this, [this] {
        Log::Debug(this, "gs handle social disconnect");
        SocialDisconnectEvent.Invoke();
    });
    api.ServerTime().OnServerTimeUpdate.Register(
        this, [this](const gs::servertime::ServerTimeEventArgs&) { HandleServerTimeReady(); });
}

void QuboClient::HandleOnConfigChange() {
    Log::Debug(this, "gs handle config change");
    // Comes before the event, so that listeners who read GameConfig find the new one.
    GameConfig::CreateInstance();
    ConfigChangedEvent.Tell();
}

void QuboClient::HandleServerTimeReady() {
    // Each update of the server's time leads here, but only the first counts. The flag is set
    // before the callbacks run: one that asks for another is served at once, and its request
    // doesn't land in the list that is cleared afterwards.
    if (std::exchange(_serverTimeReady, true)) return;
    Log::Debug(this, "gs server time available");
    _serverTimeReadyCallbacks.Tell();
    _serverTimeReadyCallbacks = {};
}
void QuboClient::ServerTimeDependentCallback(engine::OwnerRef owner, std::function<void()> callback) {
    if (!callback) return;
    if (_serverTimeReady) return callback();
    _serverTimeReadyCallbacks.Register(owner, [callback = std::move(callback)] { callback(); });
}
// Asks the SDK anew each time, whereas _serverTimeReady stays set once the time has been known.
bool QuboClient::IsClockValid() const {
    auto* api = Started();
    return api && api->ServerTime().IsClockValid();
}

// ---------------------------------------------------------------------- Warnings

void QuboClient::RegisterForWarnings() {
    auto* api = Facade();
    // Without a client nothing is registered, and nothing makes up for it later, so call this when
    // the SDK has one.
    if (!api) return;
    api->OnStorageAvailable.Register(this, &QuboClient::HandleStorageAvailable);
    api->OnStorageFailure.Register(this, &QuboClient::HandleStorageFailure);
}

void QuboClient::HandleStorageFailure() {
    // While the flag is set, further failures show no more warnings.
    if (std::exchange(_didWarnOnStorageFailure, true)) return;
    auto title = Localizer::Key("storage_failure_title"), message = Localizer::Key("storage_failure_message");
    auto& config = GameConfig::instance();
    // Without an address for support, or if a test hides it, the player gets a plain Okay.
    // Otherwise the help button opens the link.
    if (config.AbTests->HideStorageSupportLink || config.SupportUrl.empty())
        MenuManager->ShowWarning(title, message, WarningController::ButtonCategories::Okay);
    else
        MenuManager->ShowWarning(title, message, WarningController::ButtonCategories::HelpClose,
                                 [] { ServiceManager::QuboClient().SupportLink(); });
}

void QuboClient::SupportLink() { CGUtil::OpenUrl(GameConfig::instance().SupportUrl); }

// ---------------------------------------------------------------------- The player's state

Dictionary QuboClient::State() const {
    auto* api = Started();
    return api ? api->State() : nullptr;
}
// Null before the start, which OverlayDeltaFromDictionary takes as a config without deltas.
Dictionary QuboClient::Config() const {
    auto* api = Started();
    return api ? api->Config() : nullptr;
}
IPersistableMap* QuboClient::Persistence() { return Started() ? _persistence.get() : nullptr; }

void QuboClient::UpdateServer() {
    // A wish that comes before the start is remembered here, and OnStarted takes it up at its end.
    // After the start, three calls in one frame share one routine.
    _updateServer = true;
    if (_isGSInitialized && _updateServerRoutine.Ended()) _updateServerRoutine = Start(&QuboClient::Upload);
}
engine::Routine QuboClient::Upload() {
    // Waiting for the end of the frame gathers its changes into one write.
    co_await engine::EndOfFrame();
    // The store would wait for up to six seconds, and a kill would take them from the player.
    Commit();
}
void QuboClient::Keep() {
    auto* api = Started();
    if (!api) return;
    _updateServer = false;
    api->Update();
    // The device's map is stored only if OnChange has marked it since the last time, while the
    // state is handed over on each call.
    if (std::exchange(_isDeviceStateNew, false)) _persistence->Store();
}

bool QuboClient::Commit() {
    // The game may have changed the state since it was last handed over.
    Keep();
    auto* api = Facade();
    if (!api) return false;
    api->Persistence().Commit();
    // False without a client, or while the last storage event the SDK sent was a failure.
    return !_isStorageFailing;
}

// ---------------------------------------------------------------------- Who it is

std::string QuboClient::ClientId() const {
    auto* api = Started();
    // Empty if there is no client or it has no id yet. CheckFirstPlay builds on this.
    return api ? api->ClientId().value_or("") : "";
}
std::string QuboClient::SocialId() const {
    auto* api = Started();
    return api ? api->SocialId().value_or("") : "";
}
void QuboClient::SetSocialId(const std::optional<std::string>& id) {
    if (auto* api = Started()) api->SetSocialId(id);
}

bool QuboClient::IsSocialConfirmed() const {
    auto* api = Started();
    return api && api->IsSocialConfirmed();
}

void QuboClient::SetIdentifier(ClientRecordType type, std::string_view value) {
    auto* api = Started();
    // What is set before the start is dropped.
    if (!api) return;
    api->SetIdentifier(std::string(engine::NameOf(type)), value);
    // Of these two kinds the log shows just the end. A new kind that must not be readable there
    // has to be added here.
    bool isSecret = type == ClientRecordType::fbAccessToken || type == ClientRecordType::deviceToken;
    Log::Debug(this, "Client record '{0}' set to: {1}", engine::NameOf(type),
               isSecret ? gs::log::EndOf(value) : std::string(value));
}
gs::data::Value QuboClient::Identifier(std::string_view record) const {
    auto* api = Started();
    return api ? api->GetIdentifier(std::string(record)) : gs::data::Value();
}
void QuboClient::CheckFirstPlay() {
    auto record = engine::NameOf(ClientRecordType::offlineStart);
    // Written once: "True" if there is no client id at that moment, "False" if there is one. Later
    // calls find the record filled and leave it, even when an id has arrived since.
    if (GetIdentifier<std::string>(record).empty())
        SetIdentifier(ClientRecordType::offlineStart, ClientId().empty() ? "True" : "False");
}
