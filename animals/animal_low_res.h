#pragma once
#include "animals/animal_base.h"

class PettingDripController;

// An animal that walks about in the world. It answers a tap, and has a present for the player now and then.
class AnimalLowRes : public AnimalBase {
public:
    void Init(const AnimalData* data) override;
    void Describe(Fields& fields) override;
    void OnTouchUp();

    // Answers whether there was a present. The animal waits until it has been shown.
    bool PettingDrip();

private:
    static bool canTouch();
    void InitPettingDrip();
    void RestartAnimation();
    Ref<PettingDripController> _pettingDrip;
};
