/*
 * Turns events of the game into progress of quests. Create picks the class for a quest's type,
 * draws the values of a new quest, writes its text and lets it listen. From then on
 * CountingTracker receives the event, asks Count of the derived class how much it is worth, and
 * hands anything but 0 to IncrementProgress. A criterion left open, such as color, animal or
 * booster, accepts whatever comes.
 */
#include "app/config/game_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "board/model/block_model.h"
#include "core/constants/level_kinds.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/random.h"
#include "progression/quest_tracker.h"

namespace {

// Counts one event of the game. Each class below says how much it counts.
template <auto event> class CountingTracker;
// Takes the argument types from the event itself, so Count of a derived class must match them or
// its override doesn't compile.
template <class... Args, OzmEvent<Args...> GlobalEvents::*event> class CountingTracker<event> : public QuestTracker {
public:
    CountingTracker(DailyQuest quest, int progress) : QuestTracker(std::move(quest), progress) {}

protected:
    virtual int Count(const Args&... args) const = 0;
    void RegisterForEvents() override { ((*GlobalEvent).*event).Register(this, &CountingTracker::OnEvent); }
    void UnRegisterForEvents() override { ((*GlobalEvent).*event).UnRegister(this, &CountingTracker::OnEvent); }

private:
    void OnEvent(const Args&... args) {
        // Many of the classes return a condition from Count, which becomes 1 or 0; 0 leaves the
        // player's state untouched.
        if (int counted = Count(args...)) IncrementProgress(counted);
    }
};

bool IsColor(const QuestCriteria& wanted, BlockColors color) {
    return wanted.BlockColor == BlockColors::NONE || wanted.BlockColor == color;
}

// The event with that level isn't there yet.
struct QuestBalloonPlatformAttempts : CountingTracker<&GlobalEvents::StartLevel> {
    using CountingTracker::CountingTracker;
    // When the quests of a day are selected, a locked tracker is shut down again and left out.
    bool IsUnlocked() const override { return false; }
    int Count(const LevelLocation& location) const override { return location == LevelLocation::ENDOFCONTENT; }
};

struct QuestCollectLeaves : CountingTracker<&GlobalEvents::LeavesCollected> {
    using CountingTracker::CountingTracker;

    // Each new level brings one. After the last level there would be none to collect.
    bool IsUnlocked() const override {
        // Enough levels must be left for the whole quest: with 100 playable levels and a quantity
        // of 3, it can be had up to level 97 completed, but not from 98 on.
        return GameConfig::MaxPlayableLevel() - PlayerState::MaxLevelCompleted() >= _quest.Criteria.Quantity;
    }
    int Count(const int& amount) const override { return amount; }
};

struct QuestCollectPiece : CountingTracker<&GlobalEvents::CollectPiece> {
    using CountingTracker::CountingTracker;
    int Count(const std::shared_ptr<BlockModel>& block, const std::string& animal) const override {
        auto& wanted = _quest.Criteria;
        // The type has to fit exactly, while color and animal may be left open. An event without a
        // block counts nothing.
        return block && block->Type() == wanted.BlockType && IsColor(wanted, block->Color) && IsAnimal(animal);
    }
};

struct QuestCombinePieces : CountingTracker<&GlobalEvents::CombinePieces> {
    using CountingTracker::CountingTracker;
    int Count(const BlockTypes& a, const BlockTypes& b) const override {
        auto first = _quest.Criteria.BlockType, second = _quest.Criteria.BlockType2;
        // The order in which the two pieces meet doesn't matter: a quest for A with B also counts
        // B with A.
        bool fits = (a == first && b == second) || (a == second && b == first);
        // The event names no animal, so the one the player has at this moment is tested.
        return fits && IsAnimal(PlayerState::GetCurrentAnimal());
    }
};

struct QuestCreatePiece : CountingTracker<&GlobalEvents::CreatePiece> {
    using CountingTracker::CountingTracker;
    int Count(const BlockTypes& type, const BlockColors& color) const override {
        auto& wanted = _quest.Criteria;
        return type == wanted.BlockType && IsColor(wanted, color) && IsAnimal(PlayerState::GetCurrentAnimal());
    }
};

struct QuestFeedPlayAnimal : CountingTracker<&GlobalEvents::ConsumeInteractItem> {
    using CountingTracker::CountingTracker;
    int Count(const std::string& item, const std::string& animal) const override {
        return IsItem(item) && IsAnimal(animal);
    }
    // Drawn only once. The number is stored with the criteria, so after a restart the quest still
    // asks for the same.
    void CreateNew() override { _quest.Criteria.Quantity = DrawInRange(); }
    void UpdateDescription() override {
        _quest.Description = Localizer::Key("quest_feed", {std::to_string(_quest.Criteria.Quantity)});
        _quest.IconName = "icon_interact_food";
    }
};

struct QuestMovesRemaining : CountingTracker<&GlobalEvents::MovesLeftInLevel> {
    using CountingTracker::CountingTracker;
    int Count(const std::string& animal, const int& movesLeft) const override {
        // With 5 moves asked for, 5 left over count and 4 don't.
        return movesLeft >= _quest.Criteria.Moves && IsAnimal(animal);
    }
    // The drawn number is how many moves must be left, not how often: a single such level
    // completes the quest.
    void CreateNew() override {
        _quest.Criteria.Quantity = 1;
        _quest.Criteria.Moves = DrawInRange();
    }
    void UpdateDescription() override {
        _quest.Description = Localizer::Key("quest_moves", {std::to_string(_quest.Criteria.Moves)});
        _quest.IconName = "moves";
    }
    // The base version only returns to the world, while this quest goes on in a level.
    void Go() override { goToLevel(); }
};

struct QuestPetAnimal : CountingTracker<&GlobalEvents::FinishPetting> {
    using CountingTracker::CountingTracker;
    int Count(const std::string& animal) const override { return IsAnimal(animal); }
};

struct QuestPurchaseItems : CountingTracker<&GlobalEvents::PurchaseItem> {
    using CountingTracker::CountingTracker;
    int Count(const std::string& item) const override { return IsItem(item); }
};

struct QuestRankUpAnimal : CountingTracker<&GlobalEvents::RankUpAnimal> {
    using CountingTracker::CountingTracker;
    int Count(const std::string& animal) const override { return IsAnimal(animal); }
};

struct QuestRevealFog : CountingTracker<&GlobalEvents::TileRevealed> {
    using CountingTracker::CountingTracker;
    // The number that comes with the event is ignored; each event is worth 1.
    int Count(const int&) const override { return 1; }
};

struct QuestUseBooster : CountingTracker<&GlobalEvents::BoosterUsed> {
    using CountingTracker::CountingTracker;
    int Count(const BoosterType& type) const override {
        auto wanted = _quest.Criteria.BoosterType;
        return wanted == BoosterType::NONE || wanted == type;
    }
};

struct QuestUseRoarburst : CountingTracker<&GlobalEvents::RoarburstMeterTriggered> {
    using CountingTracker::CountingTracker;
    int Count() const override { return IsAnimal(PlayerState::GetCurrentAnimal()); }
    void CreateNew() override { _quest.Criteria.Quantity = DrawInRange(); }
    void UpdateDescription() override {
        _quest.Description = Localizer::Key("quest_roarburst", {std::to_string(_quest.Criteria.Quantity)});
        _quest.IconName = "Icon_Meter";
    }
    void Go() override { goToLevel(); }
};

// Hears the same event as QuestMovesRemaining, but asks neither for moves nor for an animal.
struct QuestWinLevel : CountingTracker<&GlobalEvents::MovesLeftInLevel> {
    using CountingTracker::CountingTracker;
    // Levels choose who comes along, so anybody counts.
    int Count(const std::string&, const int&) const override { return 1; }
    void CreateNew() override { _quest.Criteria.Quantity = DrawInRange(); }
    void UpdateDescription() override {
        _quest.Description = Localizer::Key("quest_wins", {std::to_string(_quest.Criteria.Quantity)});
        _quest.IconName = "Trophy";
    }
    void Go() override { goToLevel(); }
};

// Pays for each of the others.
class QuestCompleteAllQuests : public CountingTracker<&GlobalEvents::DailyQuestCompletedEvent> {
public:
    QuestCompleteAllQuests(DailyQuest quest, int progress)
        : CountingTracker(std::move(quest), progress),
          _coinsPerQuest(_quest.Rewards.empty() ? 25 : _quest.Rewards.front().Count) {}
    int Count(const std::string&) const override { return 1; }
    void UpdateDescription() override {
        // A new level may have brought goals that it doesn't ask for.
        _quest.Description = Localizer::Key("quest_complete", {std::to_string(_quest.Criteria.Quantity)});
        _quest.IconName = "adventure_guide_dailies";
        // Follows the quantity: 4 quests at 25 coins each pay 100.
        _quest.Rewards = {{"coins", _coinsPerQuest * _quest.Criteria.Quantity}};
    }

private:
    int _coinsPerQuest;
};
}

// Does its work after construction, because the virtual methods of the derived class can't be
// reached from the base constructor. IsComplete also looks into the player's state, so a collected
// mark of an earlier day must be removed before a new quest with the same id is created.
std::shared_ptr<QuestTracker> QuestTracker::Create(DailyQuest quest, int progress, bool isNew) {
    std::shared_ptr<QuestTracker> tracker;
    // Moves the quest into the tracker, so the code after the switch must use the tracker's copy.
    // The default case, which moves nothing, may still read the parameter.
    auto make = [&]<class Tracker>(std::type_identity<Tracker>) {
        tracker = std::make_shared<Tracker>(std::move(quest), progress);
    };
    switch (quest.Type) {
        using enum DailyQuest::QuestType;
    case PLAY_BALLOON_PLATFORM: make(std::type_identity<QuestBalloonPlatformAttempts>()); break;
    case COLLECT_MAGIC_LEAVES: make(std::type_identity<QuestCollectLeaves>()); break;
    case COLLECT_PIECES: make(std::type_identity<QuestCollectPiece>()); break;
    case COMBINE_PIECES: make(std::type_identity<QuestCombinePieces>()); break;
    case CREATE_PIECES: make(std::type_identity<QuestCreatePiece>()); break;
    case FEED_OR_PLAY_ANIMAL: make(std::type_identity<QuestFeedPlayAnimal>()); break;
    case MOVES_REMAINING: make(std::type_identity<QuestMovesRemaining>()); break;
    case PET_ANIMAL: make(std::type_identity<QuestPetAnimal>()); break;
    case PURCHASE_ITEM: make(std::type_identity<QuestPurchaseItems>()); break;
    case RANK_UP_ANIMAL: make(std::type_identity<QuestRankUpAnimal>()); break;
    case REMOVE_FOG: make(std::type_identity<QuestRevealFog>()); break;
    case USE_BOOSTER: make(std::type_identity<QuestUseBooster>()); break;
    case USE_ROARBURST_ABILITY: make(std::type_identity<QuestUseRoarburst>()); break;
    case WIN_LEVELS_WITH_ANIMAL: make(std::type_identity<QuestWinLevel>()); break;
    case COMPLETE_ALL_QUESTS: make(std::type_identity<QuestCompleteAllQuests>()); break;
    default:
        Log::Warning("DailyQuestManager", "DailyQuestManager: Could not create tracker for type: " +
                                              std::string(engine::NameOf(quest.Type)));
        return nullptr;
    }
    // A stored quest comes with the values it drew when it was new; drawing again would change the
    // goal under way.
    if (isNew) tracker->CreateNew();
    // A quest that asks for nothing would be done at once.
    int& quantity = tracker->_quest.Criteria.Quantity;
    quantity = std::max(quantity, 1);
    // Needs the final quantity, which several of the texts and one of the rewards contain.
    tracker->UpdateDescription();
    // A stored quest that is already done doesn't listen, and so isn't announced a second time.
    if (!tracker->IsComplete()) tracker->RegisterForEvents();
    return tracker;
}
