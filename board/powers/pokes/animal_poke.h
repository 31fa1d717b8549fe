#pragma once
#include "board/powers/pokes/board_animal_speech_bubble.h"

enum class BoosterType : int;

// Stands on the animal beside the board and answers when the player pokes it: with a line, or every few hours with a
// chance of coins or a booster. The chance grows with each failed poke. What it remembers stays on the device.
class AnimalPoke : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // Whether the level is high enough, and whether a poke is answered just now.
    bool IsFeatureUnlocked() const;
    bool CanPokeAnimal() const;

    // A finger on the animal.
    void OnTouchDown();
    void Poke();
    bool IsInCooldown() const;

    // From now on, for those who tune it.
    void UpdateCoinsChance(float chance) { defaultCoinsChance = chance; }
    void UpdateBoosterChance(float chance) { defaultBoosterChance = chance; }
    void UpdateCoinsAmount(int amount) { coinsAmount = amount; }
    void UpdateBoosterAmount(int amount) { boosterAmount = amount; }
    void UpdateCooldownPeriod(float hours) { cooldownPeriod = hours; }
    void ResetCooldown();

    // The bubble, once there was one.
    Ref<BoardAnimalSpeechBubbleController> SpeechBubble() const { return speechBubbleInstace; }

private:
    void GetDefaultConfig();
    void GetSavedData();
    void Save() const;
    void SetRewardChances();
    bool SetBoosterReward();
    BoardAnimalSpeechBubbleConfig Decide();
    BoardAnimalSpeechBubbleConfig CoinsReward();
    void SpawnSpeechBubble();
    void DisableSpeechBubble();
    void CompleteBubbleInteraction();
    void OnTutorialComplete();
    void OnBoosterCollected();
    void OnCoinsCollected();

    int coinsAmount = 50, boosterAmount = 1;
    float defaultBoosterChance = 10, defaultCoinsChance = 0.15f, cooldownPeriod = 4;
    int unlockLevel = 6;
    float currentBoosterChance = 0, currentCoinsChance = 0;
    BoosterType boosterToCollect{};
    Vector3 boosterPositionInPanel;
    Ref<BoardAnimalSpeechBubbleController> speechBubbleInstace;
    bool isTutorial = false;
    int amountOfFails = 0;
};
