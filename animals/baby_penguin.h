#pragma once
#include "animals/animal_base.h"

// A baby penguin celebrates as soon as it is there. Of several, each does so in its own way and time.
class BabyPenguin : public AnimalBase {
public:
    void OnStart() override;

private:
    static constexpr const char* anims[] = {"CS_Celebration_01", "CS_Celebration_02", "CS_Celebration_03"};
};
