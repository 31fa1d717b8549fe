#pragma once
#include "events/progression/progression_event.h"

// Each won level brings lost books back, and the more, the fewer tries it took.
class LostLoreEvent : public ProgressionEvent {
public:
    static engine::Ref<LostLoreEvent> instance();

    std::string Name() const override;
    std::string EventKey() const override { return "lost_lore_event"; }
    OzmEvent<>& EventStatusChanged() const override;
    void Init() override;
    void Tapped() override;

    // The books of the present level.
    std::optional<PrefailData> GetPrefailData() const override;

    const char* RewardText() const override { return "lost_lore_rewards"; }
    bool HasChest(bool isLastStage) const override { return isLastStage; }

    static int GetNumForAttempts(int attempts);

    // What the present level is worth, and how the goals of the level say it.
    int GetNumForCurrentLevel() const;
    std::string GetTextForCurrentLevel() const;

    // The player has read how the event goes.
    void SetExplained();

    // What the last level has brought.
    int BooksEarnedInRound() const { return _booksEarnedInRound; }

protected:
    const char* Announcement() const override;
    void onWinLevel(const std::string& animal, int movesLeft) override;

private:
    static constexpr auto EXPLAINED = ".explained";
    int _booksEarnedInRound = 0;
};
