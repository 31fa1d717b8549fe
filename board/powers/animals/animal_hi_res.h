#pragma once
#include "animals/animal_base.h"

// An animal that is seen from near by: beside the board, before and after a level.
class AnimalHiRes : public AnimalBase {
public:
    void OnUpdate() override;

    // Beside the board it counts how often it is touched.
    void OnTouchDown() override;
};
