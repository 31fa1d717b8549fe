#pragma once
#include "core/constants/item_kinds.h"
#include "core/constants/level_kinds.h"
#include "core/util/vector2_int.h"
#include "gs/data/value.h"
#include <string_view>
#include <vector>

// How a level went.
struct RoundReport {
    std::string levelName, version;
    RoundResultType result = RoundResultType::win;
    int score = 0, movesLeft = 0, pathStepsRemaining = 0, attempts = 0;
    bool firstTime = false;
};

// What the makers of the game learn about how it is played.
class IAnalytics {
public:
    virtual ~IAnalytics() = default;

    // The game services have started; the start has come to its end; how long something took, in seconds; a setting of the device.
    virtual void AppInitStart() {}
    virtual void AppInitEnd() {}
    virtual void AppTimeSpan(std::string_view /*name*/, double /*seconds*/) {}
    virtual void AppConfig(std::string_view /*kind*/, std::string_view /*value*/) {}
    virtual void AppPopupShowed(std::string_view /*popupCode*/, std::string_view /*popupSource*/) {}

    // What the player pressed on a screen, such as "play" or "close".
    virtual void AppPopupClicked(std::string_view /*popupCode*/, std::string_view /*click*/) {}

    // The player is so far in what is explained.
    virtual void TutorialStep(std::string_view /*step*/, std::string_view /*source*/ = {}) {}

    // The player has touched something else, with what there is to say about it.
    virtual void AppItemClickedWithData(std::string_view /*item*/, const gs::data::Dictionary& /*data*/) {}

    // A level, from its loading to its end.
    virtual void AppItemLoadStart(std::string_view /*level*/) {}
    virtual void AppItemLoadEnd(int /*levelNumber*/) {}
    virtual void RoundStart(std::string_view /*levelName*/, std::string_view /*signature*/, int /*moves*/,
                            const std::vector<Vector2Int>& /*objectivePositions*/, std::string_view /*animal*/) {}
    virtual void RoundEnd(const RoundReport& /*round*/) {}

    // The moves that are left go off.
    virtual void BonusTime(int /*movesLeft*/) {}

    // More moves in a level, bought or given.
    virtual void MovesPurchased(int /*moves*/) {}
    virtual void LevelUp(int /*level*/) {}

    // A story has been told, or skipped so many times.
    virtual void ProceduralEnded(std::string_view /*storyName*/, int /*numSkips*/) {}

    // A look of a place was tried out, or kept. The first choice for a place can be changed later.
    virtual void ChoiceSelected(std::string_view /*taskId*/, int /*index*/, bool /*firstTime*/) {}
    virtual void ChoiceSaved(std::string_view /*taskId*/, int /*index*/, bool /*firstTime*/) {}

    // How much of a cutscene was seen, from 0 to 1.
    virtual void CutsceneEnded(std::string_view /*cutscene*/, bool /*skipped*/, double /*completion*/) {}

    // What the player owns, and what was earned and used so far.
    virtual void GameBalance(const gs::data::Dictionary& /*balance*/) {}
    virtual void GameUserState(const gs::data::Dictionary& /*state*/) {}

    virtual void AppError(std::string_view /*errorCode*/, std::string_view /*errorDescription*/) {}

    // What players get, and what they pay for it. Balances are those afterwards.
    virtual void GameBonusWithCurrency(std::string_view /*addReason*/, ResourceType /*currency*/, int /*amount*/) {}
    virtual void GameBonusWithoutCurrency(std::string_view /*bundleId*/, std::string_view /*itemId*/,
                                          int /*itemAmount*/) {}
    virtual void GameBonusWithoutCurrency(std::string_view /*bundleId*/, std::string_view /*itemId*/,
                                          int /*itemAmount*/, int /*balance*/) {}
    virtual void GameBonusFromCalendar(std::string_view /*bundleId*/, std::string_view /*itemId*/, int /*itemAmount*/,
                                       int /*balance*/, int /*day*/) {}
    virtual void SocialReceiveGift(std::string_view /*senderId*/, std::string_view /*itemId*/, int /*amount*/) {}
    virtual void GameSpendResource(std::string_view /*exchangeId*/, std::string_view /*type*/, int /*amount*/,
                                   int /*balance*/) {}
    virtual void GameItemBuy(ResourceType /*type*/, int /*currencyCost*/, std::string_view /*itemId*/,
                             int /*itemAmount*/, int /*itemBalance*/, std::string_view /*bundleId*/) {}

    // The player has used a booster.
    virtual void GamePowerup(BoosterType /*type*/) {}
    virtual void BoosterPurchased(int /*amount*/) {}

    // A reminder of it shows in a level.
    virtual void SetInGameBoosterReminder(BoosterType /*type*/) {}

    // The animal's meter: the moves that it took to fill, and how full it is at the end of the level, from 0 to 1.
    virtual void IncrementRoarburstMeterFilled(int /*moves*/) {}
    virtual void SetEndingRoarburstMeter(float /*share*/) {}

    // The animal has put a special piece onto the board.
    virtual void BreakerCreatedByAnimal() {}

    virtual void PregameBooster(PregameItemType /*pregameItem*/) {}
    virtual void UnlockOutfit(int /*id*/) {}

    virtual void AnimalUnlocked(std::string_view /*animal*/) {}
    virtual void AnimalFavorited(std::string_view /*animal*/, std::string_view /*before*/) {}
};
