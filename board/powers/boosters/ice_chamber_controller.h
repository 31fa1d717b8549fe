#pragma once
#include "board/powers/boosters/booster_sequence.h"

// The player's animal leaps onto the rival of a race, which freezes under it. The rival itself sees to the ice that stays.
class IceChamberController : public BoosterSequence {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Only x and y of the place count.
    void Init(Vector3 rival);

    void followThrough() override;
    void celebrate() override;
    void jumpAway() override;
    void end() override;

protected:
    void start() override;

private:
    // What grows around the rival while the animal rejoices. It may be missing.
    std::shared_ptr<Template> _iceEffect;
    Ref<SceneObject> iceEffect;
};
