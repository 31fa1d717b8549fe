/*
 * Keeps the game's progress in step with the profile that the partner reports. The partner's calls
 * land in the consumer, which stores the profile and raises OnNewUserLoggedIn. From there, from
 * WaitForClient and from the client's connect and disconnect events, control reaches
 * FollowProfile, which compares the client's social id with that of the profile and takes one
 * step. Enter records the resulting state and holds back play until it is Present. Along the way
 * the language of the game and the partner's button are brought up to date.
 */
#include "services/partner/orvista_integrator.h"
#include "app/game/game_manager.h"
#include "app/game/start_flow.h"
#include "app/player/device/device_state.h"
#include "app/player/player_state.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/script_localization.h"
#include "engine/base/text.h"
#include "engine/platform/services.h"
#include "engine/scene/frame.h"
#include "gs/clients/idmapper/id_mapper.h"
#include "gs/core/log/discreet.h"
#include "services/device_manager.h"
#include "services/partners.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/transition_steps.h"

static const Register<OrvistaIntegrator> registered("OrvistaIntegrator");
static constinit Global<Ref<OrvistaIntegrator>> instance;

using gs::log::EndOf;

// Set once per player: the partners for advertisements have heard of the login.
static constexpr auto loginReportedKey = "af_login";

// Stays on the device while a profile is signed in here, and until the server has let go of it.
static constexpr auto profileKey = "had_profile";
static bool HadProfile() { return DeviceState::GetValue<bool>(profileKey); }

// ---------------------------------------------------------------------- What the partner reports

void OrvistaEventConsumer::OnOrvistaUIVisible() {
    if (!_integrator) return;
    _integrator->SetProfileSwitchInProgress(true);
    LockAppInterface();
}
void OrvistaEventConsumer::OnOrvistaUIHidden() {
    UnlockAppInterface();
    if (_integrator) _integrator->SetProfileSwitchInProgress(false);
}
void OrvistaEventConsumer::OnUserStateChange(const std::optional<engine::PartnerProfile>& profile) {
    // Stored before the event is raised, because NewUserLoggedIn ignores its argument and reads
    // CurrentOrvistaProfile.
    CurrentProfile = profile;
    if (!_integrator) return;
    _integrator->OnNewUserLoggedIn.Tell(profile);
    // A sign-out also counts as the end of the overlay, so the interface is unlocked even if no
    // separate call says that it was hidden.
    if (!profile) OnOrvistaUIHidden();
}
void OrvistaEventConsumer::LockAppInterface() {
    if (_integrator) _integrator->OrvistaUIOverlay = true;
}
void OrvistaEventConsumer::UnlockAppInterface() {
    if (_integrator) _integrator->OrvistaUIOverlay = false;
}

// ---------------------------------------------------------------------- Start and end

Ref<OrvistaIntegrator> OrvistaIntegrator::Instance() { return *instance; }

void OrvistaIntegrator::OnCreated() {
    // A second component gives way before it has registered anything. OnDestroyed then sees that
    // it isn't the instance and leaves the first one's listener in place.
    if (*instance) return engine::Destroy(Object());
    // CurrentOrvistaProfile dereferences the consumer without a check, so it has to exist before
    // any handler or routine can run.
    _consumer = std::make_unique<OrvistaEventConsumer>(this);
    *instance = this;
    Object().SetPersistent(true);
    GlobalEvent->GameStateChanged.Register(this, &OrvistaIntegrator::TryToShowOrvistaButton);
    MenuManager->MenuPushedEvent.Register(this, &OrvistaIntegrator::OnMenuChanged);
    MenuManager->MenuKilledEvent.Register(this, &OrvistaIntegrator::OnMenuChanged);
    OnNewUserLoggedIn.Register(this, &OrvistaIntegrator::NewUserLoggedIn);
    auto& client = ServiceManager::QuboClient();
    client.SocialConnectEvent.Register(this, &OrvistaIntegrator::OnQuboClientConnectReceived);
    client.SocialDisconnectEvent.Register(this, &OrvistaIntegrator::OnQuboClientDisconnectReceived);
    Start(&OrvistaIntegrator::WaitForClient);
    // It may report a profile at once.
    engine::Services->Partner->SetListener(_consumer.get());
}

void OrvistaIntegrator::OnDestroyed() {
    if (*instance != this) return;
    *instance = nullptr;
    // The partner holds a bare pointer to the consumer, which dies with this component.
    engine::Services->Partner->SetListener(nullptr);
    GlobalEvent->GameStateChanged.UnRegister(this, &OrvistaIntegrator::TryToShowOrvistaButton);
    MenuManager->MenuPushedEvent.UnRegister(this, &OrvistaIntegrator::OnMenuChanged);
    MenuManager->MenuKilledEvent.UnRegister(this, &OrvistaIntegrator::OnMenuChanged);
    if (engine::ShuttingDown()) return;
    auto& client = ServiceManager::QuboClient();
    client.SocialConnectEvent.UnRegister(this, &OrvistaIntegrator::OnQuboClientConnectReceived);
    client.SocialDisconnectEvent.UnRegister(this, &OrvistaIntegrator::OnQuboClientDisconnectReceived);
}

std::string OrvistaIntegrator::ExistingOrvistaId() const {
    auto& profile = CurrentOrvistaProfile();
    // All profiles that come without an id would be one player.
    bool isSomebody = profile && !profile->Id.empty();
    return isSomebody ? std::string(gs::idmapper::Network::ORVISTAID.Value) + profile->Id : "";
}

// ---------------------------------------------------------------------- A new profile

void OrvistaIntegrator::NewUserLoggedIn(const std::optional<engine::PartnerProfile>&) {
    auto& client = ServiceManager::QuboClient();
    // A profile that comes before the game services are ready isn't lost: the consumer keeps it,
    // and WaitForClient takes it up. A sign-out takes no step here, so the social id stays until
    // another profile comes.
    if (!client.IsGSInitialized() || !CurrentOrvistaProfile()) return;
    ApplyProfileLocale();
    FollowProfile();
    TryToShowOrvistaButton();
}

Routine OrvistaIntegrator::WaitForClient() {
    while (!ServiceManager::QuboClient().IsGSInitialized()) co_await engine::Seconds(RetryInterval);
    ApplyProfileLocale();
    FollowProfile();
}

// Can be called at any time, since it starts from what the client and the profile say now. Say the
// client holds A and the profile is B: A is cleared, and while the server still confirms it the
// state is Leaving. After the disconnect nothing is known or confirmed, so the state is Arriving
// and ConnectNewQuboClient sets B. Once B is confirmed, the next call ends in Present.
void OrvistaIntegrator::FollowProfile() {
    auto& client = ServiceManager::QuboClient();
    std::string known = client.SocialId(), wanted = ExistingOrvistaId();
    bool hasServer = client.HasServer();
    // Has to come before known may be cleared below, so that the profile that is leaving still
    // counts in HadProfile, even after a restart.
    if (!known.empty()) DeviceState::OnChangeSetValue(profileKey, true);
    if (hasServer && !known.empty() && !wanted.empty() && known != wanted) {
        Log::Info(this, "Leaving profile: " + EndOf(known));
        client.SetSocialId(std::nullopt);
        known.clear();
    }
    // The server has to hear of the id, or of its end.
    if (hasServer && client.IsSocialConfirmed() == known.empty()) {
        // Reached in two cases: the server confirms an id though the device has none, or the
        // device has one that isn't confirmed yet.
        client.UpdateServer();
        // Who never had a profile has none to leave, whatever a server says.
        bool isSwitching = !known.empty() || !wanted.empty() || HadProfile();
        if (isSwitching) return Enter(known.empty() ? ProfileState::Leaving : ProfileState::Arriving);
    }
    bool isNew = known.empty() && !wanted.empty();
    Enter(isNew && hasServer ? ProfileState::Arriving : ProfileState::Present);
    // Without a server play goes on as Present, but the new id is still set. A routine that is
    // already waiting is enough, as it reads the id only after its delay.
    if (isNew && _connect.Ended()) _connect = Start(&OrvistaIntegrator::ConnectNewQuboClient);
}

void OrvistaIntegrator::Enter(ProfileState state) {
    bool wasPresent = std::exchange(_state, state) == ProfileState::Present;
    MenuManager->WaitForNewPlayerState = state != ProfileState::Present;
    // Only the step out of Present interrupts the player. Going on from Leaving to Arriving
    // doesn't return to the splash a second time.
    if (!wasPresent || state == ProfileState::Present) return;
    if (GameManager->GameStarted())
        ReturnToSplash();
    else if (auto popup = MenuManager->GetMenu(GameConst::Menu_WarningPopup))
        popup->SetActive(false);
}

Routine OrvistaIntegrator::ConnectNewQuboClient() {
    co_await engine::EndOfFrame();
    co_await engine::RealSeconds(OrvistaProfileSwitchDelay);
    auto& client = ServiceManager::QuboClient();
    // Read after the wait: if the profile has changed from B to C in that half second, C is
    // connected.
    std::string id = ExistingOrvistaId();
    // The profile may have signed out meanwhile, and the server may still have confirmed the one before.
    if (id.empty() || client.IsSocialConfirmed()) {
        FollowProfile();
        co_return;
    }
    Log::Info(this, "Connecting to Profile: " + EndOf(id));
    client.SetIdentifier(ClientRecordType::fbAccessToken, id);
    try {
        client.SetSocialId(id);
    } catch (const std::exception& failure) {
        // What it says may name the whole id.
        Log::Error(this, "The social id " + EndOf(id) + " was refused");
        Log::Debug(this, "{0}", std::string_view(failure.what()).substr(0, 20));
        // Ends the hold on play that came with Arriving, so that a refused id doesn't keep the
        // player waiting.
        Enter(ProfileState::Present);
    }
    ApplyProfileLocale();
    if (Partners->Telemetry->UserId() != id) Partners->Telemetry->StartWithUser(id);
    SetProfileSwitchInProgress(false);
}

void OrvistaIntegrator::OnQuboClientConnectReceived() { Start(&OrvistaIntegrator::FinishConnect); }
Routine OrvistaIntegrator::FinishConnect() {
    co_await engine::EndOfFrame();
    ApplyProfileLocale();
    FollowProfile();
    TryToShowOrvistaButton();
    // FollowProfile has just renewed the state, so the bundles aren't loaded while a profile is
    // still leaving or arriving.
    if (_state == ProfileState::Present && MenuManager->PopNow(GameConst::Menu_WarningPopup))
        ServiceManager::StartFlow().LoadLaunchBundles();
    if (ServiceManager::QuboClient().SocialId().empty() || PlayerState::HasValue(loginReportedKey)) co_return;
    PlayerState::SetValue(loginReportedKey, true);
    Partners->Attribution->Login();
}

void OrvistaIntegrator::OnQuboClientDisconnectReceived() {
    auto& client = ServiceManager::QuboClient();
    // In a switch FollowProfile clears the id before the server lets go. If there still is one,
    // this is no such departure, and a reset would cost a signed-in player the progress.
    if (!client.SocialId().empty()) {
        Log::Error(this, "Disconnect trying to reset player state for: " + EndOf(client.SocialId()));
        return;
    }
    // The progress belongs to the profile that has left. Without one it stays.
    if (HadProfile()) {
        DeviceState::DeleteKey(profileKey);
        PlayerState::ResetBase();
        PlayerState::UpdateServer();
    }
    // The second half of a switch: with the old id gone and a new profile present, this starts the
    // connection.
    FollowProfile();
}

// ---------------------------------------------------------------------- Language and buttons

void OrvistaIntegrator::ApplyProfileLocale() {
    if (auto& profile = CurrentOrvistaProfile()) SetOrvistaLocale(profile->Language, profile->Country);
}

void OrvistaIntegrator::SetOrvistaLocale(const std::string& profileLanguage, const std::string& countryCode) {
    // The game has one form of Chinese.
    std::string code = engine::ToLower(profileLanguage).starts_with("zh") ? "zh-TW" : profileLanguage;
    std::string language, lookup;
    // The first code that has a language wins. For "de" and "AT" these are "de", "de-AT" and
    // "de-US". If none fits, the game speaks English, and lookup keeps the last attempt for the
    // log.
    for (auto& each : {code, code + "-" + countryCode, code + "-US"}) {
        lookup = each;
        language = ScriptLocalization::LanguageOfCode(each);
        if (!language.empty()) break;
    }
    Log::Debug("OrvistaIntegrator", "Profile Language: {0} and next: {1} for Code: {2}", code, language, lookup);
    std::string chosen = language.empty() ? "English" : language;
    // Choosing the same language again would write all texts anew.
    if (ScriptLocalization::CurrentLanguage() != chosen) ScriptLocalization::SetCurrentLanguage(chosen);

    std::string locale = Locale::GetLocale();
    auto culture = engine::Split(locale, '-');
    // Makes sure that the three parts below exist: "en-US" becomes "en", "US" and an empty text,
    // and a fourth part would be dropped.
    culture.resize(3);
    engine::Services->Partner->SetLocale(std::string(culture[0]), std::string(culture[1]), std::string(culture[2]));
}

static bool IsOrvistaButtonCapable() {
    auto state = GameManager->State();
    if (state == GameState::LIMBO || state == GameState::TITLE) return true;
    // In the world the button gives way to blocking menus and to cutscenes that can be skipped. In
    // states not named here it stays hidden.
    return state == GameState::WORLD && !MenuManager->IsOrvistaBlockingMenuOpen() && !GameManager->CutsceneCanSkip;
}
void OrvistaIntegrator::TryToShowOrvistaButton() { engine::Services->Partner->ShowButton(IsOrvistaButtonCapable()); }

void OrvistaIntegrator::SetProfileSwitchInProgress(bool inProgress) {
    // Otherwise the timer of an earlier switch could unlock the buttons in the middle of a new
    // one.
    _reset.Stop();
    if (inProgress)
        MenuManager->ProfileSwitchInProgress = true;
    else
        _reset = Start(&OrvistaIntegrator::EndProfileSwitch);
}
Routine OrvistaIntegrator::EndProfileSwitch() {
    co_await engine::Seconds(DisableButtonsDuration);
    MenuManager->ProfileSwitchInProgress = false;
}

void OrvistaIntegrator::SendAnalyticTelemetry(std::string_view eventName, const gs::data::Dictionary& parameters) {
    Partners->Telemetry->SendAnalyticTelemetry(eventName, parameters);
}
