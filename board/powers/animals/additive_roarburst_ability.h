#pragma once
#include "app/config/animals/additive_roarburst_config.h"
#include "board/rules/board_model.h"
#include "core/events/event.h"

class AnimalHiRes;
class BoardAnimalAnimations;

// The power that all animals share: the special pieces that it holds fly onto the board, where each takes the place of a
// plain one. Until it ends, nobody can move. It destroys itself, and that is its end.
class AdditiveRoarburstAbility : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(StartDelay); }

    // How many of its first and of its second special piece it brings at least. -1 stands for a full meter.
    void Init(int extraAmount, int extraSecondaryAmount);

    // Comes once, also when nothing was thrown or the board goes.
    OzmEvent<> AbilityFinishedEvent;
    void OnDestroyed() override;

    float StartDelay = 0.1f;

protected:
    // Throws what the animal holds.
    virtual void executeAbility();
    std::vector<Ref<SceneObject>> TakeHeld();

    Ref<BoardModel> _bm;

    // Its own copy, so that a reward never changes the animal's power.
    AdditiveRoarburstConfig _additiveData;

private:
    bool FindAll();
    void Lengthen(int amount, int secondaryAmount);
    void HoldWhatIsMissing(bool isReward);
    void animate();
    void Fly(const Ref<SceneObject>& held, Vector3 to);
    void Land(Vector2Int cell, const Ref<SceneObject>& held, const BlockPtr& piece);

    Ref<AnimalHiRes> _animal;
    Ref<BoardAnimalAnimations> _moves;
    bool _isReward = false;
};

// The ram throws snowballs, which strike like rockets.
class RamAdditiveRoarburstAbility : public AdditiveRoarburstAbility {
    void executeAbility() override;
};
