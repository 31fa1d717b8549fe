#pragma once
#include "core/constants/piece_kinds.h"
#include "core/engine.h"

struct AnimalData;
struct OutfitData;
struct PassiveData;
namespace engine {
class Image;
class Label;
}

// The hat that each player gets with the first page of the album.
constexpr int STARTER_HAT = 32;

// Something that an animal can wear, on its page. One without an outfit takes off what the animal wears.
class AnimalProfileOutfitSelect : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Init(const OutfitData* outfit, const AnimalData* animal);
    const OutfitData* GetOutfitdata() const { return _data; }
    void Pressed();

    Ref<engine::Image> Icon, AnimalEquipped;

    // Marks: this animal wears it, another one does, it is new, it is still locked.
    Ref<SceneObject> Check, Equipped, New, Lock;

    Ref<SceneObject> TutorialArrow;
    bool IsEmpty = false;

private:
    void OutfitUpdated(int animalId, int outfitId);
    void handleTutorialPlayed(const std::string& menu);
    void ShowState();
    void TakeOff();
    void PutOn();

    const OutfitData* _data = nullptr;
    const AnimalData* _animalData = nullptr;

    // Another animal that wears it. None otherwise.
    const AnimalData* _otherAnimal = nullptr;

    bool _isUnlocked = false;
};

// What a power throws: the first kind of piece, and the second where there are two. Answers the second, or NONE.
std::optional<BlockTypes> ShowPowerOutput(const std::vector<BlockTypes>& output, const Ref<engine::Image>& first,
                                          const Ref<engine::Image>& second);

// The same with counts, for any screen that names an animal.
class AnimalPowerupSprite : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    std::string AnimalName = "Lion";
    Ref<engine::Image> PowerIconReward, PowerIcon2Reward;
    Ref<engine::Label> PowerRewardLabel, ExtraPowerRewardLabel;
};

// A row in a list of what an animal is able to do.
class AnimalAbilityFields : public Component {
public:
    void Describe(Fields& fields) override;
    void UpdateData(const PassiveData* data, bool unlocked, bool rewardScrollPanel);
    Ref<engine::Image> Icon;
    Ref<engine::Label> Title, Rank;
};
