#pragma once
#include "core/engine.h"
#include "engine/base/enum.h"
#include <string>

// What a player can do with an animal from near by.
namespace AnimalInteractManager {
ENGINE_ENUM(OpenType, Washing, Bubbles, Ball, Feeding, Skateboard, DressUp, Drink, Collections)
}

// The menu of such a visit, for those who open it: stories, tutorials and links. They know the animal, and the menu
// (animals/care) stands above them.
class AnimalVisit : public Component {
public:
    // Once, right after the menu was opened.
    virtual void Init(const std::string& animalToShow, AnimalInteractManager::OpenType openType) = 0;
};
