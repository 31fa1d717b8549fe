/*
 * Builds the one GameConfig from layers and keeps it. CreateInstance starts from the defaults and
 * the asset, lays the texts over them in the order of the table, and the server's configuration
 * last. ReadTexts parses the texts once and keeps them in two forms: as layers wrapped to their
 * place in the whole, which are written into the object, and as one tree, which LoadJsonToObj
 * hands out. Both stand beside the object in one static state. Some of the server's numbers are
 * held back, so that the shipped values stay in their place.
 */
#include "app/config/game_config.h"
#include "app/config/animal_poke_config.h"
#include "app/config/animals/animal_level_config.h"
#include "app/config/bundle_config.h"
#include "app/config/config_files.h"
#include "app/config/config_sections.h"
#include "app/config/content_loader.h"
#include "app/config/events/collection_config.h"
#include "app/config/google_achievement_config.h"
#include "app/config/level_config.h"
#include "app/config/notification_config.h"
#include "app/config/world/choice_task_costs.h"
#include "app/config/world/cutscene_config.h"
#include "app/game/difficulty_aids.h"
#include "app/game/level_rewards.h"
#include "app/game/postgame_proceed_config.h"
#include "app/rewards/daily_quest_config.h"
#include "app/rewards/login_calendar.h"
#include "app/rewards/spirit_chest.h"
#include "app/store/booster_definitions.h"
#include "app/store/offers/player_behavior_config.h"
#include "app/store/offers/promotion.h"
#include "app/store/product_config.h"
#include "app/store/store_daily_gift.h"
#include "board/model/board_config.h"
#include "core/constants/resource_names.h"
#include "core/constants/state_keys.h"
#include "core/records/prices.h"
#include "core/util/json.h"
#include "engine/base/log.h"
#include "gs/data/data.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include <cmath>

// Shows a section to the engine as a list of at most one T. View gives a count of 0 or 1, so a
// section without content looks like an empty list.
template <class T> struct engine::KindOf<Section<T>> {
    static Items::View View(void* section) {
        auto& content = static_cast<Section<T>*>(section)->Content();
        return {content.get(), content != nullptr};
    }
    static void Reset(void* section, std::size_t count) {
        // A count of 0 empties the section. Another count puts in a new T with its defaults, and
        // what was there is let go.
        static_cast<Section<T>*>(section)->SetContent(count ? std::make_shared<T>() : nullptr);
    }
    static constexpr Items items{View, sizeof(T), Reset};
    static constexpr Kind kind{
        .group = Kind::Optional, .size = sizeof(Section<T>), .element = &KindOf<T>::kind, .items = &items};
};

static const engine::Register<GameConfig> registered("GameConfig");

// Content that is there stays, so FillSections can run in the constructor and once more after the
// asset has been copied in.
template <class T> static void FillIfMissing(Section<T>& section) {
    if (!section) section.SetContent(std::make_shared<T>());
}

GameConfig::GameConfig() { FillSections(); }
void GameConfig::FillSections() {
    auto fill = [](auto&... sections) { (FillIfMissing(sections), ...); };
    fill(Mode, Cam, Environment, Board, UI, Product, Currency, AnimalLevel, Events, AbTests, DesperationTiers,
         NotificationOptIn, SocialLinksConfig);
}
// Stands here because the header only declares the element types of several vectors, and
// destroying those takes the full types.
GameConfig::~GameConfig() = default;

namespace {

// The texts in content/Configs, and where each of them belongs in the whole. The first is the whole itself.
struct {
    // Dots lead into nested fields. The empty place has to stay first: ReadTexts puts the whole in
    // place of the tree, which would drop what other texts had set before.
    const char* place;
    const char* name;
} constexpr files[] = {
    {"", "GameConfig"},
    {"Board", "BoardConfig"},
    {"Cam", "CameraConfig"},
    {"Product", "ProductConfig"},
    {"UI", "UIConfig"},
    {"Currency", "CurrencyConfig"},
    {"AnimalLevel", "AnimalLevelConfig"},
    {"Mode", "ModeConfig"},
    {"Events.Collection", "CollectionConfig"},
    {"Events.TeamCollection", "TeamCollectionConfig"},
    {"Events.GoldGuise", "GoldGuiseConfig"},
    {"Events.BalloonPlatform", "BalloonPlatformConfig"},
    // No field takes this one: the events that give medals are the section FirstWinEvents.
    {"Events.FirstWinEvent", "FirstWinEventConfig"},
    // The SDK reads these two.
    {GameConst::CONFIG_QUESTS_KEY, "QuestConfig"},
    {GameConst::CONFIG_CHAT_KEY, "ChatConfig"},
};

struct Layer {
    std::string file;
    // An object with the fields of GameConfig.
    engine::Json content;
};
struct State {
    // Made once and then written in place, so references from instance() stay valid when
    // CreateInstance runs again.
    std::shared_ptr<GameConfig> config;
    // Kept after parsing, so that a later CreateInstance can lay them over the object without
    // reading files again.
    std::vector<Layer> texts;
    // All texts as one tree.
    gs::data::Dictionary tree;
};
constinit engine::Global<State> state;

void WarnMalformed() { Log::Warning("GameConfig", "Malformed json file."); }

// Null for what is no JSON.
engine::Json Parse(const std::string& text, const std::string& file) {
    // A broken text costs only itself: the failure is logged, and ReadTexts goes on with the next
    // file.
    try {
        return engine::Json::Parse(text, file);
    } catch (const engine::JsonError& failure) {
        engine::Log->Error(failure.what());
        WarnMalformed();
        return {};
    }
}

void Remove(engine::Json& object, auto&& isUnwanted) {
    // Goes from the back, so that erasing an entry doesn't shift those still to be looked at. Keys
    // and items belong together by index and have to be erased in pairs.
    for (std::size_t i = object.keys.size(); i--;) {
        if (!isUnwanted(object.keys[i], object.items[i])) continue;
        object.keys.erase(object.keys.begin() + long(i));
        object.items.erase(object.items.begin() + long(i));
    }
}

// Wraps a text into objects, so that it stands at its place in the whole. "Events.Collection" is the member
// "Collection" of the member "Events".
engine::Json At(std::string_view place, engine::Json content) {
    // Works from the inside out. For "Events.Collection" the first round makes {"Collection": …}
    // and leaves "Events", the second makes {"Events": {"Collection": …}} and leaves nothing.
    while (!place.empty()) {
        auto dot = place.rfind('.');
        engine::Json outer{.kind = engine::Json::Object};
        // Without a dot, npos + 1 wraps round to 0, and the whole place is the name.
        outer.keys.emplace_back(place.substr(dot + 1));
        outer.items.push_back(std::move(content));
        content = std::move(outer);
        place = place.substr(0, dot == place.npos ? 0 : dot);
    }
    return content;
}

bool IsSection(std::string_view name) {
    auto* field = engine::MembersOf(engine::KindOf<GameConfig>::kind).FindField(name);
    // Sections are known by the group that their KindOf gives them above.
    return field && field->kind->group == engine::Kind::Optional;
}

bool HasFile(std::string_view section) {
    return std::any_of(std::begin(files), std::end(files), [&](auto& file) {
        std::string_view place = file.place;
        // Only the part before the first dot counts. "Events" thus has a file because of
        // "Events.Collection", and the whole's own "Events" is left out altogether.
        return place.substr(0, place.find('.')) == section;
    });
}

void ReadTexts() {
    state->tree = gs::data::Dictionary::New();
    for (auto& [place, name] : files) {
        std::string path = std::string(GameConst::CONFIGS_PATH) + name;
        std::string file = "content/" + path + ".json";
        auto text = JsonLoadingUtil::LoadJsonFromResources(path);
        bool isWhole = !*place;
        // Only the whole is expected to exist. The other texts may be missing without a word.
        if (!text && isWhole) Log::Warning("GameConfig", "There is no " + file);
        if (!text || text->empty()) continue;
        engine::Json content = Parse(*text, file);
        if (content.kind == engine::Json::Null) continue;
        if (!isWhole) {
            gs::data::Data::Set(state->tree, place, CGUtil::ToTree(content));
        } else if (content.kind == engine::Json::Object) {
            // A section that has a file of its own counts only from there.
            Remove(content, [](auto& key, auto&) { return IsSection(key) && HasFile(key); });
            state->tree = CGUtil::ToTree(content).AsDictionary();
        }
        // Comes last because it moves the content away, from which the tree is made above.
        state->texts.push_back({file, At(place, std::move(content))});
    }
}

// Takes the layer by value: the kept texts must not lose their entries when nulls are removed
// here.
void LayOver(GameConfig& config, Layer layer) {
    // A section that the layer sets to null stays as it is.
    Remove(layer.content, [](auto& key, auto& value) { return value.kind == engine::Json::Null && IsSection(key); });
    // A failure is only reported, and the layers that follow are still laid over.
    if (!engine::ReadOver(config, layer.content, layer.file)) WarnMalformed();
}

// Takes back the huge numbers among a section's times, speeds and sizes. With one of them a level would never end.
template <class T> void TakeBackHuge(T& section, const T& before) {
    // Some settings are switched off by a time of hours or days, such as SleepyIdleSeconds.
    constexpr float most = 1'000'000;
    // Looks at the section's own float fields, not at those inside nested objects.
    for (auto& field : engine::FieldsOf(engine::KindOf<T>::kind)) {
        if (field.kind != &engine::KindOf<float>::kind) continue;
        auto& number = *static_cast<float*>(field.In(&section));
        // Written as a negation so that NaN is caught, too, since it compares false with
        // everything. 2000000 goes back to the earlier number, 86400 stays.
        if (!(std::abs(number) <= most)) number = *static_cast<const float*>(field.In(&before));
    }
}
}

// Gives the full place: "CollectionConfig" leads to "Events.Collection". Empty for an unknown name
// and for the whole. Only the first part has to be a section, so "FirstWinEventConfig" has a place
// although no field takes it.
std::string_view SectionOfConfigFile(std::string_view name) {
    for (auto& file : files) {
        std::string_view place = file.place;
        if (name == file.name && IsSection(place.substr(0, place.find('.')))) return place;
    }
    return {};
}

GameConfig& GameConfig::instance() {
    if (!state->config) CreateInstance();
    return *state->config;
}

void GameConfig::CreateInstance() {
    // Only the first call lays the ground. Later ones write over the same object, so a field that
    // no layer names keeps what it had.
    if (!state->config) {
        // Stored before anything is loaded, so that instance() finds this object from here on and
        // doesn't start over.
        state->config = std::make_shared<GameConfig>();
        auto config = state->config;
        if (auto shipped = engine::Resources->Peek<GameConfig>("GameConfig"))
            engine::CopyValue(config.get(), shipped.get(), engine::KindOf<GameConfig>::kind);
        // The asset can set any of them to null.
        config->FillSections();
        // Has to follow FillSections, which makes sure that there is a board to hand over.
        BoardConfig::SetInstance(config->Board.Content());
    }
    auto& config = *state->config;
    // Called for its effect: the first time, it fills the texts that the loop goes through.
    LoadJsonToObj();
    for (auto& text : state->texts) LayOver(config, text);
    if (auto remote = ServiceManager::QuboClient().Config()) {
        // This holds what ships, too.
        std::string origin = "the game services' configuration";
        // Copied after the texts and before the server's layer, so that TakeBackHuge returns to
        // what ships.
        const auto board = *config.Board;
        const auto screens = *config.UI;
        // Goes through text to turn the SDK's value into the engine's Json, which LayOver needs.
        auto content = Parse(gs::data::JSON::Stringify(remote, true), origin);
        // With a negative one nobody could play on.
        constexpr std::string_view lasts[] = {"MaxReleaseLevel", "MaxReleaseChapter", "MaxResidentLevel"};
        // Dropping the key keeps the shipped value. A MaxResidentLevel of -1 would make
        // MaxPlayableLevel at most -1, and ClampLevel would answer 1 for each level.
        Remove(content, [&](auto& key, auto& value) {
            return value.number < 0 && std::ranges::find(lasts, key) != std::end(lasts);
        });
        LayOver(config, {origin, std::move(content)});
        TakeBackHuge(*config.Board, board);
        TakeBackHuge(*config.UI, screens);
    }
}

gs::data::Dictionary GameConfig::LoadJsonToObj() {
    // The tree also marks that the files were read. ReadTexts makes one even when no file is
    // there, so they are read only once.
    if (!state->tree) ReadTexts();
    return state->tree;
}

int GameConfig::MaxLevel() { return ContentLoader::MaxLevel(); }
int GameConfig::MaxChapter() { return ContentLoader::MaxChapter(); }
int GameConfig::MaxPlayableLevel() { return std::min(MaxLevel(), instance().MaxResidentLevel); }
// The lower bound is applied last, so the result is at least 1 even when nothing can be played.
// With 300 as the highest, 512 gives 300 and 0 gives 1.
int GameConfig::ClampLevel(int level) { return std::max(std::min(level, MaxPlayableLevel()), 1); }

void GameConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(
        MaxReleaseLevel, MaxReleaseChapter, MaxResidentLevel, HardLevels, SuperHardLevels, LevelTuning,
        LevelRequirementForSoft, LevelToShowSocial, LevelToJoinClans, LevelToShowInGameMeter, LevelToCRM,
        LevelToLocalNotifications, Boosters, PregameBoosters, BoosterReminders, AddMovesExchange, AddRocketsExchange,
        AddCrossesExchange, AddRainbowsExchange, AddRoarburstMeterExchange, AddSwapAnimalExchange, AddBombsExchange,
        PregameBoosterExchange, StoreCoinProducts, ClanGiftLimits, ClanMaxGiftsDefault, ClanGifts, ClanGiftResetTime,
        ClanGiftRequestCooldown, ClanMaxMembers, FriendDisplayLimit, RequestTimeLimitHours, BenefitsTitleKey,
        BenefitDescriptionKey, RandomNameKeys, FirstStartupGifts, SocialLoginGifts, ResetGifts, NamedRewards,
        BasicCoachingMaxLevel, ButterflyCoachingLevel, BasicCoachingNumInvalidSwapsBeforeDisplay,
        NumBasicCoachingDisplaysBeforeForceCoachingDisplay, FirstPlayConfigDelay, MinimumRequiredVersion,
        PrivacyPolicyUrl, TermsUrl, SupportUrl, DefaultNoteImageUrl, GdprLocales, BundleAdditions, RateAppLevel,
        AppRaterRequestInterval, AutoPopupPreGame, UniqueHats, VideoText, IntroVideoUrl, Mode, Cam, Environment, Board,
        UI, Product, Currency, AnimalLevel, Events, AbTests, DesperationTiers, NotificationOptIn, SocialLinksConfig,
        GoogleAchievements, CalendarConfig, SkipConfig, MatchMarathon, SpiritChest, ProgressionEvents, LostLoreEvents,
        OutOfLevelsEvent, FirstWinEvents, WinStreakEvents, SlowAndSteadyEvents, LevelRewardConfig, StoreDailyGift,
        DailyQuests, PlayerBehaviorTagConfig, OutOfMovesOffers, Cutscenes, PostgameProceedConfig, Promos, Notifications,
        ChoiceTaskCosts, AnimalPoke);
}
