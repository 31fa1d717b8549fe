#pragma once
#include <string_view>

// The tutorials that the player has been through. Names are in core/constants/tutorials.h.
namespace PlayerState {
void TutorialCompleted(std::string_view tutID, bool flag, bool fireEvent);
void TutorialFeatureUnlock(std::string_view featureId, bool flag);                 // what a tutorial explains can be used without it
bool IsTutorialCompleted(std::string_view tutID, std::string_view featureID = {}); // or its feature is unlocked

int GetTutorialCoinRefreshAmount();
void SetTutorialCoinRefreshAmount(int val);
int GetAnimalBoosterTutorialStep();
void ProgressAnimalBoosterTutorial(int byAmount);
}
