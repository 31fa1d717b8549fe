/*
 * Hands the members of each small configuration section to an engine::Fields, which sees them by
 * name. Those names are the stored keys, so renaming a member here and in its struct also changes
 * the key under which texts hold it. A member that isn't listed is not passed on. Lists and
 * records nest: a section passes a member as a whole, and the Describe of the member's own type
 * names what is inside.
 */
#include "app/config/config_sections.h"
#include "app/config/animal_poke_config.h"
#include "app/config/world/cutscene_config.h"
#include "engine/base/registry.h"

void ModeConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(EnglishOnly, DownloadOnLaunch, RandomName, EnableGameConfigVersionPatching, NewSwipingLogic,
                  AnimalInteractSkipEnabled, AnimalInteractTimeUntilSkipEnabled);
}

void CameraConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(FOVLandscape, ScrollSpeed, SmoothPower, ZoomSpeed, DampingTime, LevelAngleOffset);
}

// Colours are passed as whole members, like the numbers. The defaults stand in the struct.
void UIConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(ProfilePicInDialogScene, TransitionIntroDuration, TransitionOutroDuration,
                  CloudTransitionIntroDuration, CloudTransitionOutroDuration, LeavesTransitionIntroDuration,
                  LeavesTransitionOutroDuration, CloudTransitionColorPrimary, CloudTransitionColorSecondary,
                  FogTransitionColorPrimary, FogTransitionColorSecondary, BoosterIconEmissionInterval,
                  BoosterPurchaseIconMoveDuration, BoosterIconFreezeDuration, ExtraRewardPlayOnIconMoveDuration,
                  ExtraRewardBoosterIconMoveDuration, OutOfMovesPurchaseMovesDuration, ExtraRewardPlayOnRewardCascade,
                  ExtraRewardBoosterRewardCascade, WorldLeafFlySpawnRate);
}

void EnvironmentConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Cloud1RotateSpeed, Cloud2RotateSpeed, Cloud3RotateSpeed, DialogSceneEnvAmbientColor,
                  DialogSceneCharacterAmbientColor, FogTileUnlockDuration, FogTileUnlockCascadeDelay, DistanceFogColor);
}

void AbTestConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(ClanTutorialForceJoin, HideStorageSupportLink, HidePreviousVersionAnimals, ShowIntroVideo,
                  AdditionalMovesOffset, TasksCostOneLeaf);
}

void SocialLinksConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Instagram, Twitter, YouTube, InviteURL); }

// This struct and AnimalPokeConfig are declared in headers of their own, though their fields are
// listed here.
void CutsceneConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(SkipButton); }

void SkipConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Enabled, MinLevel, Delay); }

// The values with EOC are keys of their own. Nothing here fills one from its counterpart, so a
// text has to set both.
void MatchMarathonConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, TicketsEnabled, MaxTickets, MaxTicketsEOC, TicketTimerSeconds, TicketTimerSecondsEOC);
}

void CurrencyFormat::Describe(engine::Fields& fields) { ENGINE_FIELDS(Code, Symbol, IsPrefix); }
// Formats is a list whose entries are described by CurrencyFormat above, so a new property of a
// currency belongs there.
void CurrencyConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Formats); }

// These keys begin with small letters, unlike those of the other sections, and have to keep that
// spelling.
void IntroTextEntry::Describe(engine::Fields& fields) { ENGINE_FIELDS(start, end, locKey); }

void AnimalPokeConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(BoosterChance, CoinsChance, BoosterAmount, CoinsAmount, CooldownPeriod, UnlockLevel);
}
