#pragma once
#include "core/constants/item_kinds.h"
#include "core/constants/level_kinds.h"
#include "core/util/vector2_int.h"
#include "gs/data/value.h"
#include <string_view>
#include <vector>

class MatchCombo;
enum class SocialReferenceType : int;

// Words of reports. Their names are sent: never change them.
ENGINE_ENUM(SessionType, IN, UP, NONE)
ENGINE_ENUM(AppConfigType, game_music, game_sound, game_push_notifications, orientation, game_speed, vibration)
ENGINE_ENUM(ClickType, ok, close, quit, play, park, buy, weibo, open, next, taskmenu, unlock, cancel, unlockall, tap)
ENGINE_ENUM(SocialNetworkType, FB)
ENGINE_ENUM(SocialShareType, BeatPlayer, CompleteLevel, CombineSpecialPiece, BoastScore)

// How a level went.
struct RoundReport {
    std::string levelName, version;
    RoundResultType result = RoundResultType::win;
    int score = 0, movesLeft = 0, pathStepsRemaining = 0, attempts = 0;
    bool firstTime = false;
};

// What the makers of the game learn about how it is played. A text without characters, std::string_view(), is none.
class IAnalytics {
public:
    using Text = std::string_view;

    virtual ~IAnalytics() = default;

    // ------------------------------------------------------------------ The app

    // The game services have started; the start has come to its end; how long something took, in seconds; a setting of the device.
    virtual void AppInitStart() {}
    virtual void AppInitEnd() {}
    virtual void AppTimeSpan(Text /*name*/, double /*seconds*/) {}
    virtual void AppConfig(Text /*kind*/, Text /*value*/) {}
    void AppConfig(AppConfigType kind, Text value) { AppConfig(engine::NameOf(kind), value); }

    // The client id is that at the game services, and the token the one by which the server reaches the device.
    virtual void SessionData(SessionType /*type*/, Text /*clientId*/, Text /*locale*/, Text /*tokenId*/,
                             Text /*advertiserId*/) {}

    virtual void AppError(Text /*errorCode*/, Text /*errorDescription*/) {}

    // What shows up, and what the player pressed there, such as "play" or "close". Some buttons sell a product.
    virtual void AppPopupShowed(Text /*popupCode*/, Text /*popupSource*/) {}
    virtual void AppPopupClicked(Text /*popupCode*/, Text /*click*/) {}
    void AppPopupClicked(Text popupCode, ClickType click) { AppPopupClicked(popupCode, engine::NameOf(click)); }
    virtual void AppPopupClicked(Text /*popupCode*/, Text /*product*/, ClickType /*click*/) {}

    // The player has seen or touched something else, with what there is to say about it.
    virtual void AppItemShowed(Text /*item*/) {}
    virtual void AppItemClicked(Text /*item*/) {}
    virtual void AppItemClickedWithData(Text /*item*/, const gs::data::Dictionary& /*data*/) {}

    // A level or anything else is loaded.
    virtual void AppItemLoadStart(Text /*item*/) {}
    virtual void AppItemLoadEnd(int /*levelNumber*/) {}
    virtual void AppItemLoadEnd(Text /*item*/, bool /*didLoad*/) {}

    // ------------------------------------------------------------------ The story

    // The player is so far in what is explained. Each step is told once for each player.
    virtual void TutorialStep(Text /*step*/, Text /*source*/ = {}) {}

    // A story has been told, or skipped so many times.
    virtual void ProceduralEnded(Text /*storyName*/, int /*numSkips*/) {}

    // A look of a place was tried out, or kept. The first choice for a place can be changed later.
    virtual void ChoiceSelected(Text /*taskId*/, int /*index*/, bool /*firstTime*/) {}
    virtual void ChoiceSaved(Text /*taskId*/, int /*index*/, bool /*firstTime*/) {}

    // How much of a cutscene was seen, from 0 to 1.
    virtual void CutsceneEnded(Text /*cutscene*/, bool /*skipped*/, double /*completion*/) {}

    // A task was begun from the menu of its chapter.
    virtual void TaskUpgradeButtonPressed(int /*parkIndex*/, Text /*task*/, Text /*animal*/, int /*index*/) {}

    // ------------------------------------------------------------------ Animals

    virtual void AnimalUnlocked(Text /*animal*/) {}
    virtual void AnimalFavorited(Text /*animal*/, Text /*before*/) {}
    virtual void AnimalRankAchievement(Text /*animal*/, int /*rank*/) {}
    virtual void AnimalDecorationAchievement(Text /*animal*/, int /*decoration*/) {}

    // The album shows it; a visit to it has ended; it wears something else.
    virtual void AnimalCollectionSelected(Text /*animal*/) {}
    virtual void InteractEnded(Text /*interaction*/, bool /*skipped*/) {}
    virtual void HatSelected(Text /*animal*/, Text /*hat*/, bool /*on*/) {}
    virtual void UnlockOutfit(int /*id*/) {}

    // ------------------------------------------------------------------ Belongings

    // What the player owns, and what was earned and used so far. The last one is for players of a trial, who begin anew.
    virtual void GameBalance(const gs::data::Dictionary& /*balance*/) {}
    virtual void GameUserState(const gs::data::Dictionary& /*state*/) {}
    virtual void SoftLaunchTransition(const gs::data::Dictionary& /*previous*/) {}

    // What players get, and what they pay for it. Balances are those afterwards, and durations are in minutes.
    virtual void GameBonusWithCurrency(Text /*addReason*/, ResourceType /*currency*/, int /*amount*/) {}
    virtual void GameBonusWithoutCurrency(Text /*bundleId*/, Text /*itemId*/, int /*itemAmount*/) {}
    virtual void GameBonusWithoutCurrency(Text /*bundleId*/, Text /*itemId*/, int /*itemAmount*/, int /*balance*/) {}
    virtual void GameBonusWithDuration(Text /*bundleId*/, Text /*itemId*/, int /*itemAmount*/, int /*duration*/) {}
    virtual void GameBonusFromCalendar(Text /*bundleId*/, Text /*itemId*/, int /*itemAmount*/, int /*balance*/,
                                       int /*day*/) {}
    virtual void RevealTile(int /*index*/) {}
    virtual void GameAchievement(Text /*achievementId*/, Text /*itemId*/, Text /*amount*/) {}
    virtual void GameSpendResource(Text /*exchangeId*/, Text /*type*/, int /*amount*/, int /*balance*/) {}
    virtual void GameItemBuy(ResourceType /*type*/, int /*currencyCost*/, Text /*itemId*/, int /*itemAmount*/,
                             int /*itemBalance*/, Text /*bundleId*/) {}
    virtual void PregameBooster(PregameItemType /*pregameItem*/) {}
    virtual void LevelUp(int /*level*/) {}

    // ------------------------------------------------------------------ Friends

    virtual void SocialClick(SocialReferenceType /*reference*/) {}
    virtual void SocialConnectStart(SocialReferenceType /*reference*/) {}
    virtual void SocialConnect(SocialNetworkType /*network*/, Text /*networkId*/, Text /*userName*/, Text /*userEmail*/,
                               SocialReferenceType /*reference*/, Text /*lastInviteRequestId*/) {}
    virtual void SocialInvite(const std::vector<std::string>& /*friendIds*/, Text /*requestId*/) {}
    virtual void SocialAskGift(const std::vector<std::string>& /*friendIds*/, Text /*itemId*/, int /*amount*/,
                               Text /*requestId*/) {}
    virtual void SocialSendGift(const std::vector<std::string>& /*friendIds*/, Text /*requestId*/, Text /*itemId*/,
                                int /*amount*/) {}
    virtual void SocialReceiveGift(Text /*senderId*/, Text /*itemId*/, int /*amount*/) {}
    virtual void SocialShare(SocialShareType /*type*/) {}

    // ------------------------------------------------------------------ A level

    virtual void RoundStart(Text /*levelName*/, Text /*signature*/, int /*moves*/,
                            const std::vector<Vector2Int>& /*objectivePositions*/, Text /*animal*/) {}
    virtual void RoundEnd(const RoundReport& /*round*/) {}
    virtual void MatchMarathonRoundStart() {}
    virtual void MatchMarathonRoundEnd(int /*score*/, int /*boardsCleared*/) {}

    // The moves that are left go off.
    virtual void BonusTime(int /*movesLeft*/) {}

    // More moves in a level, bought or given.
    virtual void MovesPurchased(int /*moves*/) {}

    // The player has used a booster.
    virtual void GamePowerup(BoosterType /*type*/) {}
    virtual void BoosterPurchased(int /*amount*/) {}

    // A reminder of it shows in a level.
    virtual void SetInGameBoosterReminder(BoosterType /*type*/) {}

    // The animal's meter: the moves that it took to fill, its use, and how full it is at the end of the level, from 0 to 1.
    virtual void IncrementRoarburstMeterFilled(int /*moves*/) {}
    virtual void IncrementRoarburstMeterUsed() {}
    virtual void SetEndingRoarburstMeter(float /*share*/) {}

    // What a move has set off: how many times pieces broke until all was at rest, and how many of these came by themselves.
    virtual void IncrementCascades(int /*numCascades*/) {}
    virtual void IncrementTotalCascades(int /*numCascades*/) {}
    virtual void IncrementBreakCount(bool /*fromCascade*/) {}
    virtual void ComboMatch(const MatchCombo& /*match*/) {}

    // Special pieces: the player or the animal has made, fired or joined them.
    virtual void BreakerActivated(bool /*swipe*/) {}
    virtual void BreakerCreatedByAnimal() {}
    virtual void PowerupCombine() {}
    virtual void Shuffle() {}

    // Goals are collected where they stood when the level began. Animals of the river come and go.
    virtual void PopsicleCollected(Vector2Int /*cell*/) {}
    virtual void GoldCollected(Vector2Int /*cell*/) {}
    virtual void WaffleCollected(Vector2Int /*cell*/) {}
    virtual void MetalRockCollected(Vector2Int /*cell*/) {}
    virtual void CageCollected(Vector2Int /*cell*/) {}
    virtual void HippoSpawned(Vector2Int /*cell*/) {}
    virtual void HippoDespawned(Vector2Int /*cell*/) {}
};
