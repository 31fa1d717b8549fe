/*
 * Decides whether a present is due, gives it, shows it, and chooses the place that has the coin.
 * ClaimRewards changes the player's state first and shows the present afterwards, so leaving the
 * world during the flight loses nothing. The coin goes round in a circle: PlaceCoin chooses a
 * place, its present is taken, and the place calls ResetLocationPetting for the next choice.
 * PlayTutorial starts the first present of each kind under its own conditions. The times of the
 * last presents live in PettingDripsExtensions::cooldowns, which is cleared here whenever the
 * player's state changes.
 */
#include "world/petting/petting_drips_system.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/player_timers.h"
#include "app/player/player_tutorials.h"
#include "app/player/story_progress.h"
#include "app/store/booster_definitions.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/tutorials.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/time.h"
#include "services/time_manager.h"
#include "ui/novelty.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"
#include "ui/tutorials.h"
#include "ui/world_buttons.h"
#include "world/petting/ftue_petting_drips.h"
#include "world/petting/petting_drip_controller.h"
#include "world/petting/petting_drip_location.h"
#include "world/petting/petting_drips_extensions.h"
#include "world/petting/petting_drips_reward_effect.h"

static const Register<PettingDripsSystem> registered("PettingDripsSystem");
static constinit Global<Ref<PettingDripsSystem>> current;

Ref<PettingDripsSystem> PettingDripsSystem::instance() { return *current; }

void PettingDripsSystem::OnCreated() {
    *current = this;
    // The list is global and outlives the world, so it may still hold times from the one before.
    ForgetCooldowns();
    PlayerState::PlayerStateChanged().Register(this, &PettingDripsSystem::ForgetCooldowns);
}
void PettingDripsSystem::OnDestroyed() {
    PlayerState::PlayerStateChanged().UnRegister(this, &PettingDripsSystem::ForgetCooldowns);
    // The next world's system may already have put itself here, and must not be wiped out by the
    // old one.
    if (*current == this) *current = nullptr;
}

// Another device, or another player, may have had one.
void PettingDripsSystem::ForgetCooldowns() { PettingDripsExtensions::cooldowns->clear(); }

// ---------------------------------------------------------------------- Whether there is a present

static const PettingDripReward* RewardOf(PettingDripType type) {
    auto config = PettingDripsConfig::instance();
    auto* reward = config ? config->GetReward(type) : nullptr;
    if (!reward) Log::Warning("PettingDripsSystem", "There is no petting reward for {0}", engine::NameOf(type));
    return reward;
}

bool PettingDripsSystem::CheckPercentage(PettingDripType type) {
    auto* reward = RewardOf(type);
    // Range leaves out its upper end: a chance of 25 wins with 0 to 24, which is 25 draws of 100,
    // and a chance of 0 can't win.
    return reward && (reward->chance == 100 || engine::Random->Range(0, 100) < reward->chance);
}

bool PettingDripsSystem::CheckCooldown(gs::data::DateTime start, PettingDripType type) {
    constexpr std::int64_t hour = 3600;
    auto* reward = RewardOf(type);
    // Without the server's time there is nothing to measure the pause with, so it counts as not
    // over.
    if (!reward || !DefaultServerTime::IsKnown()) return false;
    auto now = CGUtil::GetUTCSecondsFromDateTime(DefaultServerTime::GetServerDate());
    // A pause of 4 hours is 14400 seconds. The 64-bit hour keeps the product from overflowing.
    auto rest = reward->cooldownInHours * hour;
    auto due = CGUtil::GetUTCSecondsFromDateTime(start) + rest;
    // The comparison is strict, so in the very second that DueTime answers the pause still runs.
    return now > PlayerState::DueTime(PettingDripsExtensions::KeyOf(type), due, now + rest);
}

void PettingDripsSystem::ResetCooldowns() {
    for (auto type : {PettingDripType::Characters, PettingDripType::Locations})
        PlayerState::Remove(PettingDripsExtensions::KeyOf(type));
    // Without this LastPresent would go on answering the removed times from memory.
    PettingDripsExtensions::cooldowns->clear();
    Log::Info("PettingDripsSystem", "All petting drips timers were reset");
}

// ---------------------------------------------------------------------- What it is

std::shared_ptr<RedeemableItem> PettingDripsSystem::GetCoinReward(int amount) {
    return RedeemableItem::Create("coins", amount);
}

std::shared_ptr<RedeemableItem> PettingDripsSystem::GetBoosterReward(PettingRewardType type, int amount) {
    auto& config = GameConfig::instance();
    int won = PlayerState::MaxLevelCompleted();
    std::vector<std::string_view> names;
    // A type that is neither PregameBoosters nor InGameBoosters passes both tests, so both kinds
    // go into one draw.
    if (type != PettingRewardType::PregameBoosters)
        for (auto& booster : config.Boosters)
            if (booster.UnlockAtLevel < won) names.push_back(engine::NameOf(booster.Type));
    if (type != PettingRewardType::InGameBoosters)
        for (auto& booster : config.PregameBoosters)
            if (booster.UnlockLevel <= won) names.push_back(engine::NameOf(booster.Type));
    // A beginner who has unlocked nothing gets the first booster of the list.
    if (names.empty() && !config.Boosters.empty()) names.push_back(engine::NameOf(config.Boosters[0].Type));
    if (names.empty()) return RedeemableItem::Create("", amount);
    // Each name has the same chance, so the kind with more unlocked boosters comes up more often.
    return RedeemableItem::Create(names[std::size_t(engine::Random->Range(0, int(names.size())))], amount);
}

bool PettingDripsSystem::ClaimRewards(PettingDripController& drip, std::function<void()> callback) {
    auto* reward = RewardOf(drip.type);
    if (!reward) return false;
    bool isCoins = reward->rewardType == PettingRewardType::Coins;
    auto item = isCoins ? GetCoinReward(reward->amount) : GetBoosterReward(reward->rewardType, reward->amount);
    // The counter tells of it once it has been seen.
    ResourcesHUD::PauseCoinUpdate();
    {
        // The bonus and the new pause are both made while this PlayerChange lives, so they belong
        // to one change.
        PlayerChange claim;
        if (!PlayerState::AddGameBonus(std::vector{item}, "PettingDrips_reward", false)) {
            // Each way out has to undo PauseCoinUpdate, or the counter would stand still. The
            // callback isn't called when the answer is false.
            ResourcesHUD::ResumeCoinUpdate();
            return false;
        }
        // Comes after the bonus has been given, so a present that failed doesn't cost the player a
        // pause.
        PettingDripsExtensions::SetPettingCooldown(drip, drip.type);
    }
    Log::Info("PettingDripsSystem", "PETTING DRIPS activated for {0}", engine::NameOf(reward->rewardType));
    FTUEPettingDrips::EndTutorial();
    // The title is made now, because the controller may be gone when the pictures have landed. The
    // lambda therefore holds the title and the item, not the drip.
    std::function<void()> show = [title = PettingDripsExtensions::GetTitle(drip), item,
                                  callback = std::move(callback)] { RewardAnimation(title, {item}, callback); };
    auto effect = PettingDripsRewardEffect::Create();
    if (!effect) {
        // Even with nothing to fly, the callback must not come inside this call, so it waits for a
        // timed call of 0 seconds.
        engine::After(Nobody, 0, show);
        return true;
    }
    effect->SetCorrectStartPosition(drip);
    effect->Play(item->Type(), item->Amount(), show);
    return true;
}

void PettingDripsSystem::RewardAnimation(const std::string& title,
                                         const std::vector<std::shared_ptr<RedeemableItem>>& rewards,
                                         const std::function<void()>& callback) {
    // Who has gone into a level meanwhile, or opened something, finds it among the boosters.
    bool isFree = GameManager->State() == GameState::WORLD && !GameManager->HasAction() &&
                  !WorldButtons::IsLooksOpen() && !Tutorials::HasTutorials();
    // The counter resumes as the last step of the chain, after the menu has shown the reward. When
    // the world is busy there is no menu, and it resumes at once.
    if (auto machine = GameManager->ActionFSM; machine && isFree) {
        Chain<ActionRewardsMenu>(RewardsToShow{
            .Rewards = rewards, .Title = title, .Subtitle = Localizer::Key("congratulations"), .AreFound = true});
        Chain<ActionSetHUDState>(HUDState::ALL);
        Chain<ActionFunction>(&ResourcesHUD::ResumeCoinUpdate);
        machine->PushChainNext();
    } else {
        ResourcesHUD::ResumeCoinUpdate();
    }
    // Called on both ways, right after the chain has been pushed: the caller doesn't wait for the
    // menu to close.
    if (callback) callback();
}

// ---------------------------------------------------------------------- The coin

void PettingDripsSystem::InitLocationPetting() {
    // Cancelling first keeps a single repeating call, however often this is called.
    CancelCalls(&PettingDripsSystem::PlaceCoin);
    if (!locationInitialized) CallEvery(1, 1, &PettingDripsSystem::PlaceCoin);
}
void PettingDripsSystem::ResetLocationPetting() {
    // Must come first: InitLocationPetting starts no search while the flag is set.
    locationInitialized = false;
    InitLocationPetting();
}

void PettingDripsSystem::PlaceCoin() {
    auto places = engine::FindComponents<PettingDripLocation>(Hidden::Include);
    // The world's parts may not be loaded yet, so the repeating call goes on until there is at
    // least one place, complete or not.
    if (places.empty()) return;
    CancelCalls(&PettingDripsSystem::PlaceCoin);
    if (!PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_PettingDripsLocationsFTUE)) return;
    std::erase_if(places, [](auto& place) { return !place->IsComplete(); });
    // False when no place is complete, so that a later InitLocationPetting can search again.
    locationInitialized = !places.empty();
    if (locationInitialized) places[std::size_t(engine::Random->Range(0, int(places.size())))]->InitPettingDrip(false);
}

// ---------------------------------------------------------------------- The first time

static Ref<PettingDripLocation> TutorialPlace() {
    for (auto& place : engine::FindComponents<PettingDripLocation>())
        if (place->isTutorialNode) return place;
    return {};
}
static Ref<PettingDripController> TutorialAnimal() {
    for (auto& drip : engine::FindComponents<PettingDripController>())
        if (drip->type == PettingDripType::Characters && drip->isTutorialNode) return drip;
    return {};
}

// Hands PlayTutorial to the novelties, through which the HUD asks for it.
static const Novelty petting(Novelty::Petting, &PettingDripsSystem::PlayTutorial);

bool PettingDripsSystem::PlayTutorial() {
    if (FTUEPettingDrips::IsRunning()) return true;
    if (!Tutorials::HelpsBeginners()) return false;
    constexpr int firstChapterOfAnimals = 2;
    // A tutorial ends with a present, so one must be due.
    auto isNew = [](const char* tutorial, PettingDripType type) {
        // Reads the config itself instead of calling RewardOf, which would log a warning at each
        // question when a kind has no reward.
        auto config = PettingDripsConfig::instance();
        auto* reward = config ? config->GetReward(type) : nullptr;
        return reward && PlayerState::MaxLevelCompleted() >= reward->tutorialAfterLevel &&
               !PlayerState::IsTutorialCompleted(tutorial) &&
               CheckCooldown(PettingDripsExtensions::LastPresent(type), type);
    };
    if (isNew(GameConst::TUTORIAL_PettingDripsLocationsFTUE, PettingDripType::Locations))
        if (auto place = TutorialPlace(); place && place->IsComplete()) {
            LocationsFTUE();
            // Asks what has really begun, because LocationsFTUE can return without starting
            // anything.
            return FTUEPettingDrips::IsRunning();
        }
    if (StoryUtil::GetPlayerChapter() >= firstChapterOfAnimals &&
        isNew(GameConst::TUTORIAL_PettingDripsCharactersFTUE, PettingDripType::Characters)) {
        CharactersFTUE();
        return FTUEPettingDrips::IsRunning();
    }
    return false;
}

void PettingDripsSystem::CharactersFTUE() { FTUEPettingDrips::PlayTutorial(TutorialAnimal()); }

void PettingDripsSystem::LocationsFTUE() {
    auto place = TutorialPlace();
    if (!place) return;
    // Makes the controller that PlayTutorial hands on, so the two calls can't change places.
    place->InitPettingDrip(true);
    place->PlayTutorial();
}
