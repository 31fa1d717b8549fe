#pragma once

namespace engine {
class Fields;
}

// Sections of the game's configuration, and entries of its lists, of which nobody reads anything yet. The texts keep what they hold.
// Whoever needs one gives it a header in its own folder, and its fields.

struct ConfigToCome {
    void Describe(engine::Fields&);
};

struct AnimalLevelConfig : ConfigToCome {};
struct AnimalPokeConfig : ConfigToCome {};
struct BoosterReminderConfig : ConfigToCome {};
struct CalendarConfig : ConfigToCome {};
struct ChoiceTaskCosts : ConfigToCome {};
struct CutsceneConfig : ConfigToCome {};
struct DailyQuestConfig : ConfigToCome {};
struct DesperationTiersConfig : ConfigToCome {};
struct EventConfig : ConfigToCome {};
struct FirstWinEventListConfig : ConfigToCome {};
struct GoogleAchievementConfig : ConfigToCome {};
struct LevelRewardConfig : ConfigToCome {};
struct LostLoreEventListConfig : ConfigToCome {};
struct NotificationConfig : ConfigToCome {};
struct NotificationOptInConfig : ConfigToCome {};
struct OutOfLevelsEventConfig : ConfigToCome {};
struct OutOfMovesOfferConfig : ConfigToCome {};
struct PlayerBehaviorConfig : ConfigToCome {};
struct PostgameProceedConfig : ConfigToCome {};
struct ProductConfig : ConfigToCome {};
struct ProgressionEventListConfig : ConfigToCome {};
struct PromotionConfig : ConfigToCome {};
struct SlowAndSteadyEventListConfig : ConfigToCome {};
struct SpiritChestConfig : ConfigToCome {};
struct WinStreakEventListConfig : ConfigToCome {};

struct BoosterDefinition : ConfigToCome {};
struct BundleOTA : ConfigToCome {};
struct IntroTextEntry : ConfigToCome {};
struct LevelTuningConfig : ConfigToCome {};
struct PregameBoosterDefinition : ConfigToCome {};
struct ProductCoinData : ConfigToCome {};
struct RewardContainer : ConfigToCome {};
