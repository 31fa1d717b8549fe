#pragma once
#include "animals/animal_base.h"

// An animal that walks about in the world. It answers a tap.
class AnimalLowRes : public AnimalBase {
public:
    void Describe(Fields& fields) override { fields("OnTouchUp", &AnimalLowRes::OnTouchUp); }
    void OnTouchUp();

private:
    static bool canTouch();
};
