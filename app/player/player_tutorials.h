#pragma once
#include <string_view>

// The tutorials that the player has been through. Names are in core/constants/tutorials.h.
namespace PlayerState {
void TutorialCompleted(std::string_view tutID, bool flag, bool fireEvent);

// What a tutorial explains can now be used without it.
void TutorialFeatureUnlock(std::string_view featureId, bool flag);

// True also when its feature is unlocked.
bool IsTutorialCompleted(std::string_view tutID, std::string_view featureID = {});

int GetTutorialCoinRefreshAmount();
void SetTutorialCoinRefreshAmount(int val);
int GetAnimalBoosterTutorialStep();
void ProgressAnimalBoosterTutorial(int byAmount);
}
