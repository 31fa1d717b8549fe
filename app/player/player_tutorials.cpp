/*
 * Keeps two kinds of flags in the player's state, one for tutorials and one for the features they
 * explain, and IsTutorialCompleted accepts either. Both kinds report through the same
 * TutorialCompleted event, which carries only a name. Two plain numbers are kept beside them.
 */
#include "app/player/player_tutorials.h"
#include "app/config/soak_test.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"

static constexpr auto coinReset = "TutorialCoinReset";
static constexpr auto boosterStep = "AnimalBoosterTutorialStep";

static std::string DoneKey(std::string_view tutorial) { return StateKey(GameConst::PLAYER_TUTORIAL_DONE, tutorial); }
static std::string UnlockKey(std::string_view feature) { return StateKey(GameConst::TUTORIAL_FEATURE_UNLOCK, feature); }

void PlayerState::TutorialCompleted(std::string_view tutID, bool flag, bool fireEvent) {
    // A flag of false takes a completion back. The event doesn't look at the flag or at whether
    // anything changed.
    SetValue(DoneKey(tutID), flag);
    if (fireEvent) PlayerChange::Raise(GlobalEvent->TutorialCompleted, std::string(tutID));
}
void PlayerState::TutorialFeatureUnlock(std::string_view featureId, bool flag) {
    SetValue(UnlockKey(featureId), flag);
    // Listeners get the feature's name here, where TutorialCompleted sends a tutorial's.
    PlayerChange::Raise(GlobalEvent->TutorialCompleted, std::string(featureId));
}
bool PlayerState::IsTutorialCompleted(std::string_view tutID, std::string_view featureID) {
    // A soak test counts any tutorial as done, whatever is stored.
    if (SoakTest::Active()) return true;
    // An empty name is skipped, so it takes no part in the answer; with both empty it is false.
    if (!featureID.empty() && GetBool(UnlockKey(featureID))) return true;
    return !tutID.empty() && GetBool(DoneKey(tutID));
}

int PlayerState::GetTutorialCoinRefreshAmount() { return GetInt(coinReset); }
void PlayerState::SetTutorialCoinRefreshAmount(int val) { SetValue(coinReset, val); }
int PlayerState::GetAnimalBoosterTutorialStep() { return GetInt(boosterStep); }
// A step that was never stored counts as 0, so the first call stores byAmount itself.
void PlayerState::ProgressAnimalBoosterTutorial(int byAmount) { IncrementInt(boosterStep, byAmount); }
