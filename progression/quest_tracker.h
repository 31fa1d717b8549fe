#pragma once
#include "app/rewards/daily_quest_config.h"
#include "engine/base/owner.h"
#include <memory>

// Follows one of today's quests: counts what happens in the game, and pays when the player claims it. How far it is
// stands in the player's state.
class QuestTracker : public engine::Owner {
public:
    // The tracker for that kind of quest, which listens from now on. A new quest first draws what it asks for. None for
    // kinds that nobody follows.
    static std::shared_ptr<QuestTracker> Create(DailyQuest quest, int progress, bool isNew);

    virtual ~QuestTracker() = default;

    // As the player has it, with what was drawn.
    const DailyQuest& Quest() const { return _quest; }

    // What players read, in the language they have now.
    std::string GetDescription();

    int Progress() const { return _progress; }

    // Whether players can have it yet.
    virtual bool IsUnlocked() const { return true; }

    bool IsComplete() const;
    bool IsCollected() const;

    // Pays the rewards of a complete quest, once.
    void CollectReward();

    // It counts no more.
    void Shutdown() { UnRegisterForEvents(); }

    // Takes the player from the journal to where the quest goes on.
    virtual void Go();

protected:
    QuestTracker(DailyQuest quest, int progress) : _quest(std::move(quest)), _progress(progress) {}
    virtual void RegisterForEvents() = 0;
    virtual void UnRegisterForEvents() = 0;
    void IncrementProgress(int val);

    // Draws the values of a new quest.
    virtual void CreateNew() {}

    // Writes what players read. Otherwise it is the text of the configuration, or the one that its term names.
    virtual void UpdateDescription() {}

    bool IsAnimal(std::string_view name) const;
    bool IsItem(std::string_view name) const;
    int DrawInRange() const;

    // Goes on to the player's next level.
    void goToLevel();

    DailyQuest _quest;

private:
    std::string ProgressKey() const;
    int _progress;
};
