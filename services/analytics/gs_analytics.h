#pragma once
#include "core/engine.h"
#include "gs/data/data.h"
#include "services/analytics.h"
#include <memory>

class RoundInfo;

// Turns each moment of the game into an event with a name and values, and hands it to the game services. What happens in
// a level is counted, and goes into one event at its end.
class GSAnalytics : public Component, public IAnalytics {
public:
    GSAnalytics();
    ~GSAnalytics() override;

    // Keys and values take turns. A list that is no such list is an error in the log, and nothing is sent.
    void trackEventInternal(std::string_view eventId, const gs::data::List& parameters);

    void AppInitStart() override;
    void AppInitEnd() override;
    void AppTimeSpan(Text name, double seconds) override;
    void AppConfig(Text kind, Text value) override;
    void SessionData(SessionType type, Text clientId, Text locale, Text tokenId, Text advertiserId) override;
    void AppError(Text errorCode, Text errorDescription) override;
    void AppPopupShowed(Text popupCode, Text popupSource) override;
    void AppPopupClicked(Text popupCode, Text click) override;
    void AppPopupClicked(Text popupCode, Text product, ClickType click) override;
    void AppItemShowed(Text item) override;
    void AppItemClicked(Text item) override;
    void AppItemClickedWithData(Text item, const gs::data::Dictionary& data) override;
    void AppItemLoadStart(Text item) override;
    void AppItemLoadEnd(int levelNumber) override;
    void AppItemLoadEnd(Text item, bool didLoad) override;

    void TutorialStep(Text step, Text source) override;
    void ProceduralEnded(Text storyName, int numSkips) override;
    void ChoiceSelected(Text taskId, int index, bool firstTime) override;
    void ChoiceSaved(Text taskId, int index, bool firstTime) override;
    void CutsceneEnded(Text cutscene, bool skipped, double completion) override;
    void TaskUpgradeButtonPressed(int parkIndex, Text task, Text animal, int index) override;

    void AnimalUnlocked(Text animal) override;
    void AnimalFavorited(Text animal, Text before) override;
    void AnimalRankAchievement(Text animal, int rank) override;
    void AnimalDecorationAchievement(Text animal, int decoration) override;
    void AnimalCollectionSelected(Text animal) override;
    void InteractEnded(Text interaction, bool skipped) override;
    void HatSelected(Text animal, Text hat, bool on) override;
    void UnlockOutfit(int id) override;

    void GameBalance(const gs::data::Dictionary& balance) override;
    void GameUserState(const gs::data::Dictionary& state) override;
    void SoftLaunchTransition(const gs::data::Dictionary& previous) override;
    void GameBonusWithCurrency(Text addReason, ResourceType currency, int amount) override;
    void GameBonusWithoutCurrency(Text bundleId, Text itemId, int itemAmount) override;
    void GameBonusWithoutCurrency(Text bundleId, Text itemId, int itemAmount, int balance) override;
    void GameBonusWithDuration(Text bundleId, Text itemId, int itemAmount, int duration) override;
    void GameBonusFromCalendar(Text bundleId, Text itemId, int itemAmount, int balance, int day) override;
    void RevealTile(int index) override;
    void GameAchievement(Text achievementId, Text itemId, Text amount) override;
    void GameSpendResource(Text exchangeId, Text type, int amount, int balance) override;
    void GameItemBuy(ResourceType type, int currencyCost, Text itemId, int itemAmount, int itemBalance,
                     Text bundleId) override;
    void PregameBooster(PregameItemType pregameItem) override;
    void LevelUp(int level) override;

    void SocialClick(SocialReferenceType reference) override;
    void SocialConnectStart(SocialReferenceType reference) override;
    void SocialConnect(SocialNetworkType network, Text networkId, Text userName, Text userEmail,
                       SocialReferenceType reference, Text lastInviteRequestId) override;
    void SocialInvite(const std::vector<std::string>& friendIds, Text requestId) override;
    void SocialAskGift(const std::vector<std::string>& friendIds, Text itemId, int amount, Text requestId) override;
    void SocialSendGift(const std::vector<std::string>& friendIds, Text requestId, Text itemId, int amount) override;
    void SocialReceiveGift(Text senderId, Text itemId, int amount) override;
    void SocialShare(SocialShareType type) override;

    void RoundStart(Text levelName, Text signature, int moves, const std::vector<Vector2Int>& objectivePositions,
                    Text animal) override;
    void RoundEnd(const RoundReport& round) override;
    void MatchMarathonRoundStart() override;
    void MatchMarathonRoundEnd(int score, int boardsCleared) override;
    void BonusTime(int movesLeft) override;
    void MovesPurchased(int moves) override;
    void GamePowerup(BoosterType type) override;
    void BoosterPurchased(int amount) override;
    void SetInGameBoosterReminder(BoosterType type) override;
    void IncrementRoarburstMeterFilled(int moves) override;
    void IncrementRoarburstMeterUsed() override;
    void SetEndingRoarburstMeter(float share) override;
    void IncrementCascades(int numCascades) override;
    void IncrementTotalCascades(int numCascades) override;
    void IncrementBreakCount(bool fromCascade) override;
    void ComboMatch(const MatchCombo& match) override;
    void BreakerActivated(bool swipe) override;
    void BreakerCreatedByAnimal() override;
    void PowerupCombine() override;
    void Shuffle() override;
    void PopsicleCollected(Vector2Int cell) override { Collected(cell); }
    void GoldCollected(Vector2Int cell) override { Collected(cell); }
    void WaffleCollected(Vector2Int cell) override { Collected(cell); }
    void MetalRockCollected(Vector2Int cell) override { Collected(cell); }
    void CageCollected(Vector2Int cell) override { Collected(cell); }
    void HippoSpawned(Vector2Int cell) override;
    void HippoDespawned(Vector2Int cell) override;

private:
    // Values are numbers, booleans, trees and texts. A text without characters is sent as null.
    template <class... T> void Track(std::string_view eventId, const T&... keysAndValues) {
        trackEventInternal(eventId, gs::data::Data::Arr(Sent(keysAndValues)...));
    }
    static gs::data::Value Sent(Text text) { return text.data() ? gs::data::Value(text) : gs::data::Value(); }
    template <class T>
    requires(!std::convertible_to<T, Text>) static gs::data::Value Sent(const T& value) { return value; }

    // A bonus that is no money. Details come behind the item.
    template <class... T> void TrackBonus(Text bundleId, Text itemId, int itemAmount, const T&... details);

    // The context of an event: the number of the next level, the name of the one in play, at which attempt, and the coins.
    static std::string LevelCd();
    static std::string RoomId();
    static std::string RoundId();
    static std::string AttemptsAt(int levelNumber);
    static int Coins();

    void Collected(Vector2Int cell);

    // The boosters that the player has ever had, and what was shown of them before and in the level.
    static gs::data::Dictionary getBoosterBalance();
    static gs::data::Dictionary GetBoosterReminders(const RoundInfo& round);

    // None between levels.
    std::unique_ptr<RoundInfo> _round;
};
