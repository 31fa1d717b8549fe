#include "app/config/config_sections.h"
#include "app/config/animal_poke_config.h"
#include "app/config/world/cutscene_config.h"
#include "engine/base/registry.h"

void ModeConfig::Describe(engine::Fields& fields) {
    fields("EnglishOnly", EnglishOnly);
    fields("DownloadOnLaunch", DownloadOnLaunch);
    fields("RandomName", RandomName);
    fields("EnableGameConfigVersionPatching", EnableGameConfigVersionPatching);
    fields("NewSwipingLogic", NewSwipingLogic);
    fields("AnimalInteractSkipEnabled", AnimalInteractSkipEnabled);
    fields("AnimalInteractTimeUntilSkipEnabled", AnimalInteractTimeUntilSkipEnabled);
}

void CameraConfig::Describe(engine::Fields& fields) {
    fields("FOVLandscape", FOVLandscape);
    fields("ScrollSpeed", ScrollSpeed);
    fields("SmoothPower", SmoothPower);
    fields("ZoomSpeed", ZoomSpeed);
    fields("DampingTime", DampingTime);
    fields("LevelAngleOffset", LevelAngleOffset);
}

void UIConfig::Describe(engine::Fields& fields) {
    fields("ProfilePicInDialogScene", ProfilePicInDialogScene);
    fields("TransitionIntroDuration", TransitionIntroDuration);
    fields("TransitionOutroDuration", TransitionOutroDuration);
    fields("CloudTransitionIntroDuration", CloudTransitionIntroDuration);
    fields("CloudTransitionOutroDuration", CloudTransitionOutroDuration);
    fields("LeavesTransitionIntroDuration", LeavesTransitionIntroDuration);
    fields("LeavesTransitionOutroDuration", LeavesTransitionOutroDuration);
    fields("CloudTransitionColorPrimary", CloudTransitionColorPrimary);
    fields("CloudTransitionColorSecondary", CloudTransitionColorSecondary);
    fields("FogTransitionColorPrimary", FogTransitionColorPrimary);
    fields("FogTransitionColorSecondary", FogTransitionColorSecondary);
    fields("BoosterIconEmissionInterval", BoosterIconEmissionInterval);
    fields("BoosterPurchaseIconMoveDuration", BoosterPurchaseIconMoveDuration);
    fields("BoosterIconFreezeDuration", BoosterIconFreezeDuration);
    fields("ExtraRewardPlayOnIconMoveDuration", ExtraRewardPlayOnIconMoveDuration);
    fields("ExtraRewardBoosterIconMoveDuration", ExtraRewardBoosterIconMoveDuration);
    fields("OutOfMovesPurchaseMovesDuration", OutOfMovesPurchaseMovesDuration);
    fields("ExtraRewardPlayOnRewardCascade", ExtraRewardPlayOnRewardCascade);
    fields("ExtraRewardBoosterRewardCascade", ExtraRewardBoosterRewardCascade);
    fields("WorldLeafFlySpawnRate", WorldLeafFlySpawnRate);
}

void EnvironmentConfig::Describe(engine::Fields& fields) {
    fields("Cloud1RotateSpeed", Cloud1RotateSpeed);
    fields("Cloud2RotateSpeed", Cloud2RotateSpeed);
    fields("Cloud3RotateSpeed", Cloud3RotateSpeed);
    fields("DialogSceneEnvAmbientColor", DialogSceneEnvAmbientColor);
    fields("DialogSceneCharacterAmbientColor", DialogSceneCharacterAmbientColor);
    fields("FogTileUnlockDuration", FogTileUnlockDuration);
    fields("FogTileUnlockCascadeDelay", FogTileUnlockCascadeDelay);
    fields("DistanceFogColor", DistanceFogColor);
}

void AbTestConfig::Describe(engine::Fields& fields) {
    fields("ClanTutorialForceJoin", ClanTutorialForceJoin);
    fields("HideStorageSupportLink", HideStorageSupportLink);
    fields("HidePreviousVersionAnimals", HidePreviousVersionAnimals);
    fields("ShowIntroVideo", ShowIntroVideo);
    fields("AdditionalMovesOffset", AdditionalMovesOffset);
    fields("TasksCostOneLeaf", TasksCostOneLeaf);
}

void SocialLinksConfig::Describe(engine::Fields& fields) {
    fields("Instagram", Instagram);
    fields("Twitter", Twitter);
    fields("YouTube", YouTube);
    fields("InviteURL", InviteURL);
}

void CutsceneConfig::Describe(engine::Fields& fields) { fields("SkipButton", SkipButton); }

void SkipConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("MinLevel", MinLevel);
    fields("Delay", Delay);
}

void MatchMarathonConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("TicketsEnabled", TicketsEnabled);
    fields("MaxTickets", MaxTickets);
    fields("MaxTicketsEOC", MaxTicketsEOC);
    fields("TicketTimerSeconds", TicketTimerSeconds);
    fields("TicketTimerSecondsEOC", TicketTimerSecondsEOC);
}

void CurrencyFormat::Describe(engine::Fields& fields) {
    fields("Code", Code);
    fields("Symbol", Symbol);
    fields("IsPrefix", IsPrefix);
}
void CurrencyConfig::Describe(engine::Fields& fields) { fields("Formats", Formats); }

void IntroTextEntry::Describe(engine::Fields& fields) {
    fields("start", start);
    fields("end", end);
    fields("locKey", locKey);
}

void AnimalPokeConfig::Describe(engine::Fields& fields) {
    fields("BoosterChance", BoosterChance);
    fields("CoinsChance", CoinsChance);
    fields("BoosterAmount", BoosterAmount);
    fields("CoinsAmount", CoinsAmount);
    fields("CooldownPeriod", CooldownPeriod);
    fields("UnlockLevel", UnlockLevel);
}
