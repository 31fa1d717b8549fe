/*
 * Keeps the count of one quest and pays for it. The events of a derived class end in
 * IncrementProgress, which writes the count to the player's state and tells once when the goal is
 * reached. CollectReward then replaces the stored count with a mark, which IsCollected reads back.
 */
#include "progression/quest_tracker.h"
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "board/screens/board_steps.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "engine/base/random.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"

// Stands in the place of the count. Counting never goes below 0, so the two can't be confused.
constexpr int collected = -1;

std::string QuestTracker::GetDescription() {
    // Renewed on each call, so the text follows a change of language.
    UpdateDescription();
    auto& text = _quest.Description;
    return Localizer::HasKey(text) ? Localizer::Key(text) : text;
}

std::string QuestTracker::ProgressKey() const { return StateKey("daily_quests.quests", _quest.GetQuestId(), "p"); }

bool QuestTracker::IsCollected() const { return PlayerState::GetInt(ProgressKey()) == collected; }
// After a restart a claimed quest has the mark as its progress, and -1 reaches no quantity; hence
// the second test.
bool QuestTracker::IsComplete() const { return _progress >= _quest.Criteria.Quantity || IsCollected(); }

void QuestTracker::IncrementProgress(int val) {
    if (IsComplete()) return;
    // At 3 of 5, adding 4 gives 5. The sum is made in 64 bits so that it can't overflow.
    _progress = int(std::clamp<std::int64_t>(std::int64_t(_progress) + val, 0, _quest.Criteria.Quantity));
    PlayerState::SetValue(ProgressKey(), _progress);
    if (!IsComplete()) return;
    // Comes before telling, since the quest that counts finished quests listens to that very
    // event.
    UnRegisterForEvents();
    GlobalEvent->DailyQuestCompletedEvent.Tell(_quest.Name);
}

void QuestTracker::CollectReward() {
    if (!IsComplete() || IsCollected()) return;
    PlayerChange claim;
    // Marked before paying, so whatever the payment sets off already finds the quest collected.
    PlayerState::SetValue(ProgressKey(), collected);
    PlayerState::AddGameBonus(RedeemableItem::Create(_quest.Rewards), _quest.Name, false);
}

bool QuestTracker::IsAnimal(std::string_view name) const {
    return _quest.Criteria.Animal.empty() || _quest.Criteria.MeetsAnimalRequirement(name);
}
bool QuestTracker::IsItem(std::string_view name) const {
    auto& wanted = _quest.Criteria;
    return (wanted.Food.empty() && wanted.Toy.empty()) || wanted.MeetsFoodRequirement(name) ||
           wanted.MeetsToyRequirement(name);
}
int QuestTracker::DrawInRange() const {
    auto& range = _quest.Criteria.Range;
    // The 1 makes the upper end possible: 2 to 4 draws 2, 3 or 4.
    return engine::Random->Range(range.x, range.y + 1);
}

// Without a next step the player stays in the world.
static void LeaveJournal(FSM::State next) {
    SoundManager::PlaySFX("popup_close");
    auto& chain = *GameManager->ActionFSM;
    chain.Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    chain.Chain(std::make_shared<ActionShowResourcesHUD>(true));
    chain.Chain(std::make_shared<ActionSetGameState>(GameState::WORLD));
    if (next) chain.Chain(next);
    chain.PushChainLast();
    MenuManager->PopMenu(GameConst::Menu_AdventureMenu, 0);
}
void QuestTracker::Go() { LeaveJournal(nullptr); }
void QuestTracker::goToLevel() { LeaveJournal(std::make_shared<ActionStartLatestLevel>(false)); }
