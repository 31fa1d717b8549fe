#pragma once
#include "core/records/config.h"
#include "engine/base/ordered_map.h"
#include "gs/data/value.h"

struct BoosterDefinition;
struct BundleOTA;
struct IntroTextEntry;
struct InventoryExchange;
struct LevelTuningConfig;
struct PregameBoosterDefinition;
struct ProductCoinData;
struct RewardContainer;
struct SerializedRedeemableItem;

// A part of the configuration. Its fields stand in a header of their own, which only those include who read them.
template <class T> class Section {
public:
    Section() = default;
    Section(const Section&) = delete;
    explicit operator bool() const { return _content != nullptr; }
    T* operator->() const {
        if (!_content) [[unlikely]]
            engine::ThrowNone(__PRETTY_FUNCTION__);
        return _content.get();
    }
    T& operator*() const { return *operator->(); }
    const std::shared_ptr<T>& Content() const { return _content; }
    void SetContent(std::shared_ptr<T> content) { _content = std::move(content); }

private:
    std::shared_ptr<T> _content;
};

// How the game is tuned. The asset "GameConfig" lies below the texts in content/Configs, and these below what the
// server sends; each layer replaces what it names. Names of fields are stored keys.
//     if (level >= GameConfig::instance().LevelToShowSocial) ...
//     float speed = GameConfig::instance().Cam->ScrollSpeed; // with app/config/config_sections.h
// The object stays the same for the whole run, and may change between two frames.
class GameConfig : public CorvaneConfig {
public:
    static GameConfig& instance();

    // Writes all layers over what is there.
    static void CreateInstance();

    // The texts that ship, as one tree. The client lays the server's changes over it.
    static gs::data::Dictionary LoadJsonToObj();

    // The released content. Later levels and chapters are there, but nobody gets to them yet.
    static int MaxLevel();
    static int MaxChapter();

    // The highest level that is both released and on the device.
    static int MaxPlayableLevel();

    // The nearest level that can be played.
    static int ClampLevel(int level);

    GameConfig();
    ~GameConfig() override;
    void Describe(engine::Fields& fields) override;

    // Levels.

    // Ask MaxLevel and MaxChapter instead.
    int MaxReleaseLevel = 51, MaxReleaseChapter = 2;

    // The last level that ships with the app.
    int MaxResidentLevel = 460;

    std::vector<int> HardLevels, SuperHardLevels;
    std::vector<LevelTuningConfig> LevelTuning;

    // From which level on something is there. Where no other is named, it is the highest completed one.

    // From this level on, won leaves are counted after a level.
    int LevelRequirementForSoft = 1;

    int LevelToShowSocial = 5;
    int LevelToJoinClans = 2;

    // The level in which the meter of the animal's power is first active.
    int LevelToShowInGameMeter = 4;

    int LevelToCRM = 7;

    // Goes by the current level.
    int LevelToLocalNotifications = 3;

    // Boosters, and what they and other things cost.
    std::vector<BoosterDefinition> Boosters;
    std::vector<PregameBoosterDefinition> PregameBoosters;
    Section<struct BoosterReminderConfig> BoosterReminders;
    Section<InventoryExchange> AddMovesExchange, AddRocketsExchange, AddCrossesExchange, AddRainbowsExchange,
        AddRoarburstMeterExchange, AddSwapAnimalExchange, AddBombsExchange;
    std::vector<InventoryExchange> PregameBoosterExchange;
    std::vector<ProductCoinData> StoreCoinProducts;

    // Clans and friends.

    // How many gifts of a kind can be given a day.
    engine::OrderedMap<int> ClanGiftLimits;

    // The limit for gifts that are not named there.
    int ClanMaxGiftsDefault = 3;

    std::vector<SerializedRedeemableItem> ClanGifts;

    // The hour at which a new day begins.
    int ClanGiftResetTime = 0;

    // In seconds.
    int ClanGiftRequestCooldown = 10800;

    int ClanMaxMembers = 50;
    int FriendDisplayLimit = 100;

    // The time before the same friend can be asked again.
    double RequestTimeLimitHours = 24;

    std::string BenefitsTitleKey = "benefits_title", BenefitDescriptionKey = "benefits_description";
    std::vector<std::string> RandomNameKeys;

    // Gifts.
    std::vector<SerializedRedeemableItem> FirstStartupGifts, SocialLoginGifts, ResetGifts;
    std::vector<RewardContainer> NamedRewards;

    // Coaching.
    int BasicCoachingMaxLevel = 3, ButterflyCoachingLevel = 5;
    int BasicCoachingNumInvalidSwapsBeforeDisplay = 4;
    int NumBasicCoachingDisplaysBeforeForceCoachingDisplay = 3;

    // The app.

    // Seconds that the very first start waits for the server's configuration.
    float FirstPlayConfigDelay = 2;

    std::string MinimumRequiredVersion;

    // An empty address opens nothing.
    std::string PrivacyPolicyUrl, TermsUrl, SupportUrl, DefaultNoteImageUrl;

    std::vector<std::string> GdprLocales;
    std::vector<BundleOTA> BundleAdditions;

    // Counted in levels. 0 asks nobody.
    int RateAppLevel = 0, AppRaterRequestInterval = 0;

    // The next level offers itself.
    bool AutoPopupPreGame = false;

    // A hat sits on one animal at a time.
    bool UniqueHats = true;

    std::vector<IntroTextEntry> VideoText;

    // The path of the film that devices other than phones show at the start. Without a film there: the one that ships.
    std::string IntroVideoUrl;

    // Sections that are always there.
    Section<struct ModeConfig> Mode;
    Section<struct CameraConfig> Cam;
    Section<struct EnvironmentConfig> Environment;
    Section<struct BoardConfig> Board;
    Section<struct UIConfig> UI;
    Section<struct ProductConfig> Product;
    Section<struct CurrencyConfig> Currency;
    Section<struct AnimalLevelConfig> AnimalLevel;
    Section<struct EventConfig> Events;
    Section<struct AbTestConfig> AbTests;
    Section<struct DesperationTiersConfig> DesperationTiers;
    Section<struct NotificationOptInConfig> NotificationOptIn;
    Section<struct SocialLinksConfig> SocialLinksConfig;

    // Sections that are none until a layer brings them.
    Section<struct GoogleAchievementConfig> GoogleAchievements;
    Section<struct CalendarConfig> CalendarConfig;
    Section<struct SkipConfig> SkipConfig;
    Section<struct MatchMarathonConfig> MatchMarathon;
    Section<struct SpiritChestConfig> SpiritChest;
    Section<struct ProgressionEventListConfig> ProgressionEvents;
    Section<struct LostLoreEventListConfig> LostLoreEvents;
    Section<struct OutOfLevelsEventConfig> OutOfLevelsEvent;
    Section<struct FirstWinEventListConfig> FirstWinEvents;
    Section<struct WinStreakEventListConfig> WinStreakEvents;
    Section<struct SlowAndSteadyEventListConfig> SlowAndSteadyEvents;
    Section<struct LevelRewardConfig> LevelRewardConfig;
    Section<struct StoreDailyGiftConfig> StoreDailyGift;
    Section<struct DailyQuestConfig> DailyQuests;
    Section<struct PlayerBehaviorConfig> PlayerBehaviorTagConfig;
    Section<struct OutOfMovesOfferConfig> OutOfMovesOffers;
    Section<struct CutsceneConfig> Cutscenes;
    Section<struct PostgameProceedConfig> PostgameProceedConfig;
    Section<struct PromotionConfig> Promos;
    Section<struct NotificationConfig> Notifications;
    Section<struct ChoiceTaskCosts> ChoiceTaskCosts;
    Section<struct AnimalPokeConfig> AnimalPoke;

private:
    // Gives each section that is always there its defaults, unless it has content.
    void FillSections();
};
