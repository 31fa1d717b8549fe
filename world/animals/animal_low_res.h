#pragma once
#include "animals/animal_base.h"

class PettingDripController;

// An animal that walks about in the world. It answers a tap, and has a present for the player now and then.
class AnimalLowRes : public AnimalBase {
public:
    void Init(const AnimalData* data) override;
    void Describe(Fields& fields) override;
    void OnTouchUp() override;

    // Answers whether there was a present. The animal waits until it has been shown.
    bool PettingDrip();

    // It has waited long enough, and goes on with its day.
    void RestartAnimation();

private:
    static bool canTouch();
    void InitPettingDrip();
    Ref<PettingDripController> _pettingDrip;
};
