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
    bool EnglishOnly = true;                      // whatever the device's language
    bool DownloadOnLaunch = false;                // of the bundles that the player's chapter needs
    bool RandomName = false;                      // whoever enters a name is offered one
    bool EnableGameConfigVersionPatching = false; // a state of another configuration's version may be reset
    bool NewSwipingLogic = false;
    bool AnimalInteractSkipEnabled = false;
    int AnimalInteractTimeUntilSkipEnabled = 30;
    void Describe(engine::Fields& fields);
};

struct CameraConfig { // over the world
    float FOVLandscape = 37.5f;
    float ScrollSpeed = 50;
    float SmoothPower = 25;
    float ZoomSpeed = 3.2f;
    float DampingTime = 0.8f;
    float LevelAngleOffset = 5; // degrees by which it leans over the path of levels
    void Describe(engine::Fields& fields);
};

struct UIConfig {
    bool ProfilePicInDialogScene = false;
    float TransitionIntroDuration = 0.5f, TransitionOutroDuration = 0.5f; // of those without their own
    float CloudTransitionIntroDuration = 0.5f, CloudTransitionOutroDuration = 0.5f;
    float LeavesTransitionIntroDuration = 0.5f, LeavesTransitionOutroDuration = 0.5f;
    engine::Color CloudTransitionColorPrimary{1, 1, 1, 1}, CloudTransitionColorSecondary{0.1654058f, 0.4095485f, 0.5943396f, 1};
    engine::Color FogTransitionColorPrimary{0.2156863f, 0.08627451f, 0.2862745f, 1}, FogTransitionColorSecondary{0.1072845f, 0, 0.1698113f, 1};
    float BoosterIconEmissionInterval = 0.2f; // between icons that fly to their buttons
    float BoosterPurchaseIconMoveDuration = 0.65f;
    float BoosterIconFreezeDuration = 3; // how long a won booster is shown before it flies
    float ExtraRewardPlayOnIconMoveDuration = 0.3f, ExtraRewardBoosterIconMoveDuration = 0.5f;
    float OutOfMovesPurchaseMovesDuration = 1.2f;
    float ExtraRewardPlayOnRewardCascade = 0.1f, ExtraRewardBoosterRewardCascade = 0.3f; // between such flights
    float WorldLeafFlySpawnRate = 0.2f;                                                  // between leaves that fly to their counter
    void Describe(engine::Fields& fields);
};

struct EnvironmentConfig { // the sky and the fog of the world
    float Cloud1RotateSpeed = 0.75f, Cloud2RotateSpeed = 1.5f, Cloud3RotateSpeed = 3;
    engine::Color DialogSceneEnvAmbientColor{1, 1, 1, 1}, DialogSceneCharacterAmbientColor{1, 1, 1, 1};
    float FogTileUnlockDuration = 1, FogTileUnlockCascadeDelay = 0.5f;
    engine::Color DistanceFogColor{0.574f, 0.552f, 0.792f, 1};
    void Describe(engine::Fields& fields);
};

struct AbTestConfig { // experiments
    bool ClanTutorialForceJoin = false;
    bool HideStorageSupportLink = false;
    bool HidePreviousVersionAnimals = false;
    bool ShowIntroVideo = true;
    int AdditionalMovesOffset = 0; // more moves in every level
    bool TasksCostOneLeaf = false;
    void Describe(engine::Fields& fields);
};

struct SocialLinksConfig { // pages of the game; an empty address opens nothing
    std::string Instagram, Twitter, YouTube;
    std::string InviteURL; // goes along with shared pictures
    void Describe(engine::Fields& fields);
};

struct SkipConfig { // the button that skips a level
    bool Enabled = false;
    int MinLevel = 0; // the highest completed level from which on it shows
    float Delay = 0;
    void Describe(engine::Fields& fields);
};

struct MatchMarathonConfig { // the event at the end of all levels, EOC. Tickets let players in
    bool Enabled = false, TicketsEnabled = false;
    int MaxTickets = 0, MaxTicketsEOC = 0;
    int TicketTimerSeconds = 0, TicketTimerSecondsEOC = 0; // until there is one more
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
