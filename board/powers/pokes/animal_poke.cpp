/*
 * Answers a tap on the animal beside the board with a speech bubble: a tutorial line, a cooldown
 * line, a failed poke, or a reward of coins or a booster. OnTouchDown filters the tap, Poke picks
 * the answer, and the bubble gets a config whose onCollect callback leads back here when the line
 * has faded or the reward has landed. A reward is paid in that callback, not when it is drawn. The
 * fail count and the time of the last outcome outlive the session in the device preferences.
 */
#include "board/powers/pokes/animal_poke.h"
#include "app/config/animal_poke_config.h"
#include "app/config/animals/animal_sfx.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/level_rewards.h"
#include "app/player/player_state.h"
#include "app/player/player_timers.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/boosters/booster_game_model.h"
#include "board/powers/boosters/powerup_menu_object.h"
#include "board/view/board_startup_manager.h"
#include "board/view/level_menu.h"
#include "core/util/board_cameras.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "engine/platform/preferences.h"
#include "engine/render/camera.h"
#include "gs/data/date_text.h"

static const Register<AnimalPoke> registered("AnimalPoke");

// When the last reward was taken or the last poke failed, in seconds. All animals share it. 0 is never.
static constinit Global<std::int64_t> lastRewardCollectTime;

static constexpr auto PokeKey = "poke", TimeKey = "lastCollectTime", FailsKey = "fails";

void AnimalPoke::Describe(Fields& fields) {
    fields("UpdateCoinsChance", &AnimalPoke::UpdateCoinsChance);
    fields("UpdateBoosterChance", &AnimalPoke::UpdateBoosterChance);
    fields("UpdateCoinsAmount", &AnimalPoke::UpdateCoinsAmount);
    fields("UpdateBoosterAmount", &AnimalPoke::UpdateBoosterAmount);
    fields("UpdateCooldownPeriod", &AnimalPoke::UpdateCooldownPeriod);
    fields("ResetCooldown", &AnimalPoke::ResetCooldown);
    fields("OnTouchDown", &AnimalPoke::OnTouchDown);
    fields("OnTouchDown_NonInteractive", &AnimalPoke::OnTouchDown);
}

void AnimalPoke::OnStart() {
    GetDefaultConfig();
    GetSavedData();
}
// Its bubble stands beside it, and would ask it for a reward that nobody has taken yet.
void AnimalPoke::OnDestroyed() {
    if (!speechBubbleInstace) return;
    // The callbacks of the bubble capture this component, so a reward in flight has to be paid
    // while the component still exists. The bubble lands its reward again when it is destroyed,
    // but by then the callback is used up and nothing is paid twice.
    speechBubbleInstace->LandReward();
    engine::Destroy(&speechBubbleInstace->Object());
}

void AnimalPoke::GetDefaultConfig() {
    // The config replaces the defaults of the header at each start. Values set through the Update
    // methods hold for this animal alone, until it starts anew.
    auto& config = *GameConfig::instance().AnimalPoke;
    coinsAmount = config.CoinsAmount;
    boosterAmount = config.BoosterAmount;
    defaultBoosterChance = config.BoosterChance;
    defaultCoinsChance = config.CoinsChance;
    cooldownPeriod = config.CooldownPeriod;
    unlockLevel = config.UnlockLevel;
}

void AnimalPoke::GetSavedData() {
    auto& device = *engine::Preferences;
    // Stays true until OnTutorialComplete has written 1 under this key. A tutorial line that was
    // cut short before it faded is therefore shown again.
    isTutorial = device.Number(PokeKey) == 0;
    amountOfFails = int(device.Number(FailsKey));
    // With no time stored, the shared value stays as it is.
    if (auto time = device.Text(TimeKey); !time.empty())
        *lastRewardCollectTime = CGUtil::GetUTCSecondsFromDateTime(CGUtil::ParseDateTime(time));
}
void AnimalPoke::Save() const {
    // The same on every device, whatever its language.
    std::string time;
    gs::data::AppendDate(time, CGUtil::GetDateTimeFromSeconds(*lastRewardCollectTime));
    engine::Preferences->SetText(TimeKey, time);
    engine::Preferences->SetNumber(FailsKey, amountOfFails);
}

// ---------------------------------------------------------------------- Whether it answers

bool AnimalPoke::IsFeatureUnlocked() const {
    // Only the numbers of main levels tell how far the player is.
    bool isMain = CurrentLevel::IsLocation(LevelLocation::MAIN);
    return (isMain ? GameManager->GetCurrentLevelNumber() : PlayerState::CurrentLevel()) >= unlockLevel;
}

bool AnimalPoke::CanPokeAnimal() const {
    // While a booster waits for the animal, a tap means that.
    auto* menu = LevelMenu::instance();
    bool isAwaited = menu && menu->TapAnimalArrow && menu->TapAnimalArrow->ActiveInTree();
    // The bubble is hidden and reused, not destroyed, after each answer. So its being active, and
    // not its existence, tells that an answer is still showing.
    bool isAnswering = speechBubbleInstace && speechBubbleInstace->Object().Active();
    return IsFeatureUnlocked() && !isAnswering && !isAwaited;
}

bool AnimalPoke::IsInCooldown() const {
    constexpr float hour = 3600;
    // The period is in hours and may be a fraction: 4 gives 14400 seconds, 0.5 gives 1800. The
    // comparison below includes the due second itself, so the wait ends one second after it.
    auto now = CGUtil::GetUTCSeconds(), rest = std::int64_t(cooldownPeriod * hour);
    return now <= PlayerState::DueTime(PokeKey, *lastRewardCollectTime + rest, now + rest);
}
// Changes only the value in memory. A time stored on the device is read back in when an animal
// next starts.
void AnimalPoke::ResetCooldown() { *lastRewardCollectTime = 0; }

// ---------------------------------------------------------------------- What it answers

void AnimalPoke::OnTouchDown() {
    // Too early for pokes, it at least tells what it holds its pieces up for.
    auto* meter = IsFeatureUnlocked() ? nullptr : AnimalBoosterMeter::instance();
    // If the meter does not take the tap, it runs on to CanPokeAnimal, which tests the unlock
    // level again and refuses.
    if (meter && meter->CanFill() && BoardStartupManager::IsPlayable()) return meter->Pressed();
    auto figure = Object().FindBelow<BoardAnimalAnimations>(Self::Include);
    if (!figure || !CanPokeAnimal()) return;
    figure->Poke();
    if (auto voice = Object().Find<AnimalSFX>()) voice->PlayTap(0);
    Poke();
}

void AnimalPoke::Poke() {
    using enum AnimalPokeState;
    // The bubble has to exist before it can be set up at the end. Without a prefab it stays null
    // and the answer is not shown.
    SpawnSpeechBubble();
    BoardAnimalSpeechBubbleConfig answer;
    if (isTutorial)
        answer = {.state = Tutorial, .onCollect = [this] { OnTutorialComplete(); }};
    else if (IsInCooldown())
        answer = {.state = Cooldown, .onCollect = [this] { DisableSpeechBubble(); }};
    else
        answer = Decide();
    auto figure = Object().FindBelow<BoardAnimalAnimations>(Self::Include);
    answer.isBelowFace = figure && (!figure->AdditiveBoosters.empty() || !figure->UnstuckerAdditiveBoosters.empty());
    if (speechBubbleInstace) speechBubbleInstace->SetupSpeechBubble(answer);
}

BoardAnimalSpeechBubbleConfig AnimalPoke::Decide() {
    SetRewardChances();
    float draw = engine::Random->Share();
    // One draw serves both rewards. The coins chance already includes the booster chance, so a
    // draw that wins a booster when none can be given falls through to coins. SetBoosterReward has
    // to run first, as it fills the type and position that the config reads.
    if (draw < currentBoosterChance && SetBoosterReward())
        return {.state = AnimalPokeState::Success,
                .endAnimationPosition = boosterPositionInPanel,
                .rewardIcon = LevelRewardData{.Amount = boosterAmount,
                                              .Type = LevelRewardData::LevelRewardType::Boosters,
                                              .BoosterSubType = boosterToCollect}
                                  .GetIcon(),
                .rewardAmount = boosterAmount,
                .onCollect = [this] { OnBoosterCollected(); }};
    if (draw < currentCoinsChance) return CoinsReward();

    // A fail is stored at once, unlike a reward, which is stored when it has been collected.
    // Leaving during the line thus loses neither the fail nor the cooldown, and onCollect only has
    // to hide the bubble.
    amountOfFails++;
    if (auto animations = Object().FindBelow<BoardAnimalAnimations>(Self::Include)) animations->FailPoke();
    *lastRewardCollectTime = CGUtil::GetUTCSeconds();
    Save();
    return {.state = AnimalPokeState::Fail, .onCollect = [this] { DisableSpeechBubble(); }};
}

BoardAnimalSpeechBubbleConfig AnimalPoke::CoinsReward() {
    // Viewport coordinates run from 0 to 1, so this is the middle of the width and 5 percent of
    // the height beyond the top edge.
    constexpr Vector2 aboveTheScreen(0.5f, 1.05f);
    auto* camera = BoardCameras::UI();
    return {
        .state = AnimalPokeState::Success,
        .endAnimationPosition = camera ? camera->ViewportToWorld({aboveTheScreen.x, aboveTheScreen.y, 0}) : Vector3(),
        .rewardIcon = LevelRewardData{.Amount = coinsAmount, .Type = LevelRewardData::LevelRewardType::Coins}.GetIcon(),
        .rewardAmount = coinsAmount,
        .onCollect = [this] { OnCoinsCollected(); }};
}

void AnimalPoke::SetRewardChances() {
    // The fails count squared. With base chances of 0.05 for a booster and 0.15 for coins, two
    // fails give a growth of 4: the booster wins below 0.2 and coins below 0.6 + 0.2 = 0.8. With
    // no fails both limits are 0, so the first draw after a reward is a fail.
    float growth = float(amountOfFails) * float(amountOfFails);
    currentBoosterChance = defaultBoosterChance * growth;
    currentCoinsChance = defaultCoinsChance * growth + currentBoosterChance;
}

// Without a booster that the player could use there are coins instead.
bool AnimalPoke::SetBoosterReward() {
    auto controller = BoosterController::instance();
    auto buttons = controller ? controller->GetCurrentAvailableBoosters() : std::vector<Ref<PowerupMenuObject>>();
    if (buttons.empty()) return false;
    auto& button = buttons[std::size_t(engine::Random->Range(0, int(buttons.size())))];
    boosterToCollect = button->model()->Type();
    boosterPositionInPanel = button->Object().Position();
    return true;
}

// ---------------------------------------------------------------------- The bubble

void AnimalPoke::SpawnSpeechBubble() {
    if (speechBubbleInstace) return speechBubbleInstace->Object().SetActive(true);
    auto* pieces = GameResourceManager::instance();
    if (!pieces || !pieces->SpeechBubblePrefab) return;
    // It hangs under the animal's parent and not under the animal, which is why OnDestroyed has to
    // remove it.
    auto bubble = engine::Instantiate(pieces->SpeechBubblePrefab, Object().Parent());
    speechBubbleInstace = bubble ? bubble->Find<BoardAnimalSpeechBubbleController>() : nullptr;
    // Done once, right after creation: it stores the usual place, which later setups may shift
    // away from.
    if (speechBubbleInstace) speechBubbleInstace->InitSpeechBubble();
}

void AnimalPoke::DisableSpeechBubble() { CGUtil::SetActive(speechBubbleInstace, false); }

// The common end of the tutorial and of both rewards. It starts the cooldown and sets the chances
// back to nothing. The cooldown line must not come through here, or each tap during the wait would
// start the wait again.
void AnimalPoke::CompleteBubbleInteraction() {
    DisableSpeechBubble();
    *lastRewardCollectTime = CGUtil::GetUTCSeconds();
    amountOfFails = 0;
    Save();
}
void AnimalPoke::OnTutorialComplete() {
    isTutorial = false;
    engine::Preferences->SetNumber(PokeKey, 1);
    // The tutorial counts as an answered poke, so the next one meets the cooldown.
    CompleteBubbleInteraction();
}
void AnimalPoke::OnBoosterCollected() {
    CompleteBubbleInteraction();
    InventoryManager::AddPowerups(boosterToCollect, boosterAmount);
}
void AnimalPoke::OnCoinsCollected() {
    CompleteBubbleInteraction();
    PlayerState::AddCoinCurrency(coinsAmount, false);
}
