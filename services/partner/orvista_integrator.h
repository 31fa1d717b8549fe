#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "engine/platform/partner.h"
#include "gs/data/value.h"

class OrvistaIntegrator;

// Hears the partner's games service.
class OrvistaEventConsumer : public engine::PartnerListener {
public:
    explicit OrvistaEventConsumer(Ref<OrvistaIntegrator> integrator) : _integrator(integrator) {}

    // The last one that was reported.
    std::optional<engine::PartnerProfile> CurrentProfile;

    void OnOrvistaUIVisible();
    void OnOrvistaUIHidden();
    void OnUserStateChange(const std::optional<engine::PartnerProfile>& profile);
    void LockAppInterface();
    void UnlockAppInterface();

private:
    void OverlayShown() override { OnOrvistaUIVisible(); }
    void OverlayHidden() override { OnOrvistaUIHidden(); }
    void ProfileChanged(const std::optional<engine::PartnerProfile>& profile) override { OnUserStateChange(profile); }
    Ref<OrvistaIntegrator> _integrator;
};

// How far the game is with the profile of its player.
enum class ProfileState {
    // The progress on this device is the player's own. Also without a profile, or without a server.
    Present,
    // The server still has to let go of the player before.
    Leaving,
    // The server still has to take the player in, and the progress comes along.
    Arriving
};

// Players are known by their profile with a partner. When it changes, the game lets go of the old one's progress, starts
// anew and takes up that of the new one:
//     profile B -> no social id -> the server lets go of A -> the progress is reset -> B's id -> B's progress comes
// Meanwhile nobody can play. The next step follows from what the device and the server say, so a kill in between does no
// harm. Without a server the progress on the device goes on, whoever plays.
// The language of the game follows the profile, too. It stands in the first scene and lives for the whole run.
class OrvistaIntegrator : public Component {
public:
    // Seconds: how long buttons stay locked after a switch, how long a new identity waits, and how often it looks for the
    // game services.
    static constexpr float DisableButtonsDuration = 0.8f, OrvistaProfileSwitchDelay = 0.5f, RetryInterval = 0.25f;

    // None before the first scene.
    static Ref<OrvistaIntegrator> Instance();

    void OnCreated() override;
    void OnDestroyed() override;

    const std::optional<engine::PartnerProfile>& CurrentOrvistaProfile() const { return _consumer->CurrentProfile; }

    // The social id of the present profile. Empty without one.
    std::string ExistingOrvistaId() const;

    // Raised with the present profile whenever the partner reports one.
    OzmEvent<std::optional<engine::PartnerProfile>> OnNewUserLoggedIn;

    // The buttons around the world are locked meanwhile. They stay so for a moment after the end.
    void SetProfileSwitchInProgress(bool inProgress);

    // The partner's own screen is open.
    bool OrvistaUIOverlay = false;

    // Chooses the language of the game, and tells the partner that of the device.
    static void SetOrvistaLocale(const std::string& profileLanguage, const std::string& countryCode);

    // The same by the present profile, if there is one.
    void ApplyProfileLocale();

    // Shows the partner's button where the game has room for it.
    void TryToShowOrvistaButton();

    // To those who study how far players come.
    static void SendAnalyticTelemetry(std::string_view eventName, const gs::data::Dictionary& parameters);

private:
    void NewUserLoggedIn(const std::optional<engine::PartnerProfile>& profile);
    void OnMenuChanged(const std::string&) { TryToShowOrvistaButton(); }
    void OnQuboClientConnectReceived();
    void OnQuboClientDisconnectReceived();

    // Takes the next step towards the present profile.
    void FollowProfile();
    void Enter(ProfileState state);

    Routine WaitForClient();
    Routine ConnectNewQuboClient();
    Routine FinishConnect();
    Routine EndProfileSwitch();

    std::unique_ptr<OrvistaEventConsumer> _consumer;
    engine::RoutineHandle _reset, _connect;
    ProfileState _state = ProfileState::Present;
};
