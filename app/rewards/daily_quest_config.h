#pragma once
#include "core/constants/item_kinds.h"
#include "core/constants/piece_kinds.h"
#include "core/records/rewards.h"
#include "core/util/vector2_int.h"
#include "gs/data/value.h"

// What a daily quest asks for. What is empty or NONE asks for nothing.
struct QuestCriteria {
    // How many events complete it.
    int Quantity = 0;

    // From which number to which a new quest may draw what it asks for.
    Vector2Int Range;

    // Moves that must be left.
    int Moves = 0;

    BlockColors BlockColor = BlockColors::NONE;
    BlockTypes BlockType = BlockTypes::MATCH, BlockType2 = BlockTypes::MATCH;
    ::BoosterType BoosterType = ::BoosterType::NONE;

    // By their names.
    std::string Animal, Food, Toy;

    void Describe(engine::Fields& fields);

    // Whether it has to be just this one, and is it. False where none is named.
    bool MeetsAnimalRequirement(std::string_view animalName) const { return !Animal.empty() && Animal == animalName; }
    bool MeetsFoodRequirement(std::string_view foodName) const { return !Food.empty() && Food == foodName; }
    bool MeetsToyRequirement(std::string_view toyName) const { return !Toy.empty() && Toy == toyName; }

    // What was drawn for the player, as the player's state keeps it. The rest stays as the configuration says.
    gs::data::Dictionary ToObject() const;
    void FromObject(const gs::data::Dictionary& stored);
};

// A goal for one day.
struct DailyQuest {
    // The numbers are stored.
    ENGINE_INNER_ENUM(QuestType, PLAY_BALLOON_PLATFORM, COLLECT_MAGIC_LEAVES, COLLECT_PIECES, COMBINE_PIECES,
                      CREATE_PIECES, FEED_OR_PLAY_ANIMAL, MOVES_REMAINING, PET_ANIMAL, PURCHASE_ITEM, RANK_UP_ANIMAL,
                      REMOVE_FOG, USE_BOOSTER, USE_ROARBURST_ABILITY, WIN_LEVELS_WITH_ANIMAL, COMPLETE_ALL_QUESTS,
                      FIND_KEVIN)
    ENGINE_INNER_ENUM(QuestFrequency, OFF, DAILY)

    std::string Name;

    // What players read, and the name of the picture beside it. Some kinds of quests write both themselves.
    std::string Description, IconName;

    QuestType Type = QuestType::PLAY_BALLOON_PLATFORM;
    QuestFrequency Frequency = QuestFrequency::OFF;
    QuestCriteria Criteria;
    std::vector<SerializedRedeemableItem> Rewards;
    void Describe(engine::Fields& fields);

    // The player's state knows a quest by its type, so there is one of each at most.
    std::string GetQuestId() const { return std::to_string(int(Type)); }
};

// The section "DailyQuests" of the game's configuration.
struct DailyQuestConfig {
    // How many quests players have from a level on.
    struct QuestSize {
        int Level = 0, NumQuests = 0;
        void Describe(engine::Fields& fields);
    };

    bool Enabled = false;
    int UnlockLevel = 0;

    // By level, the lowest first.
    std::vector<QuestSize> QuestSizeConfig;

    // The set of a day is taken from the beginning of this list.
    std::vector<DailyQuest> Quests;

    void Describe(engine::Fields& fields);
};
