#pragma once
#include "engine/base/math.h"
#include <string>
#include <vector>

namespace engine {
class Fields;
}

// The smaller sections of the game's configuration. Names are stored keys. Durations are seconds.
//     if (GameConfig::instance().Mode->EnglishOnly) ...

struct ModeConfig {
    // The game speaks English, whatever the device's language.
    bool EnglishOnly = true;

    // Downloads the bundles that the player's chapter needs.
    bool DownloadOnLaunch = false;

    // Whoever enters a name is offered one.
    bool RandomName = false;

    // A state of another configuration's version may be reset.
    bool EnableGameConfigVersionPatching = false;

    bool NewSwipingLogic = false;
    bool AnimalInteractSkipEnabled = false;
    int AnimalInteractTimeUntilSkipEnabled = 30;
    void Describe(engine::Fields& fields);
};

// The camera over the world.
struct CameraConfig {
    float FOVLandscape = 37.5f;
    float ScrollSpeed = 50;
    float SmoothPower = 25;
    float ZoomSpeed = 3.2f;
    float DampingTime = 0.8f;

    // Degrees by which it leans over the path of levels.
    float LevelAngleOffset = 5;

    void Describe(engine::Fields& fields);
};

struct UIConfig {
    bool ProfilePicInDialogScene = false;

    // How long transitions take that have no length of their own.
    float TransitionIntroDuration = 0.5f, TransitionOutroDuration = 0.5f;
    float CloudTransitionIntroDuration = 0.5f, CloudTransitionOutroDuration = 0.5f;
    float LeavesTransitionIntroDuration = 0.5f, LeavesTransitionOutroDuration = 0.5f;
    engine::Color CloudTransitionColorPrimary{1, 1, 1, 1};
    engine::Color CloudTransitionColorSecondary{0.1654058f, 0.4095485f, 0.5943396f, 1};
    engine::Color FogTransitionColorPrimary{0.2156863f, 0.08627451f, 0.2862745f, 1};
    engine::Color FogTransitionColorSecondary{0.1072845f, 0, 0.1698113f, 1};

    // Time between icons that fly to their buttons.
    float BoosterIconEmissionInterval = 0.2f;

    float BoosterPurchaseIconMoveDuration = 0.65f;

    // How long a won booster is shown before it flies.
    float BoosterIconFreezeDuration = 3;

    float ExtraRewardPlayOnIconMoveDuration = 0.3f, ExtraRewardBoosterIconMoveDuration = 0.5f;
    float OutOfMovesPurchaseMovesDuration = 1.2f;

    // Time between such flights.
    float ExtraRewardPlayOnRewardCascade = 0.1f, ExtraRewardBoosterRewardCascade = 0.3f;

    // Time between leaves that fly to their counter.
    float WorldLeafFlySpawnRate = 0.2f;

    void Describe(engine::Fields& fields);
};

// The sky and the fog of the world.
struct EnvironmentConfig {
    float Cloud1RotateSpeed = 0.75f, Cloud2RotateSpeed = 1.5f, Cloud3RotateSpeed = 3;
    engine::Color DialogSceneEnvAmbientColor{1, 1, 1, 1}, DialogSceneCharacterAmbientColor{1, 1, 1, 1};
    float FogTileUnlockDuration = 1, FogTileUnlockCascadeDelay = 0.5f;
    engine::Color DistanceFogColor{0.574f, 0.552f, 0.792f, 1};
    void Describe(engine::Fields& fields);
};

// Experiments, of which players see different sides.
struct AbTestConfig {
    bool ClanTutorialForceJoin = false;
    bool HideStorageSupportLink = false;
    bool HidePreviousVersionAnimals = false;
    bool ShowIntroVideo = true;

    // More moves in every level.
    int AdditionalMovesOffset = 0;

    bool TasksCostOneLeaf = false;
    void Describe(engine::Fields& fields);
};

// Pages of the game. An empty address opens nothing.
struct SocialLinksConfig {
    std::string Instagram, Twitter, YouTube;

    // Goes along with shared pictures.
    std::string InviteURL;

    void Describe(engine::Fields& fields);
};

// The button that skips the celebration of a won level.
struct SkipConfig {
    bool Enabled = false;

    // The highest completed level from which on it shows.
    int MinLevel = 0;

    float Delay = 0;
    void Describe(engine::Fields& fields);
};

// The event at the end of all levels, EOC. Tickets let players in.
struct MatchMarathonConfig {
    bool Enabled = false, TicketsEnabled = false;
    int MaxTickets = 0, MaxTicketsEOC = 0;

    // The time until there is one more ticket.
    int TicketTimerSeconds = 0, TicketTimerSecondsEOC = 0;

    void Describe(engine::Fields& fields);
};

struct CurrencyFormat {
    std::string Code, Symbol;
    bool IsPrefix = false;
    void Describe(engine::Fields& fields);
};
struct CurrencyConfig {
    std::vector<CurrencyFormat> Formats;
    void Describe(engine::Fields& fields);
};

// A caption of the film at the very start. The times are seconds of the film.
struct IntroTextEntry {
    float start = 0, end = 0;
    std::string locKey;
    void Describe(engine::Fields& fields);
};
