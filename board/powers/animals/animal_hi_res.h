#pragma once
#include "animals/animal_base.h"
#include "engine/physics/colliders.h"

// An animal that is seen from near by: beside the board, before and after a level.
class AnimalHiRes : public AnimalBase {
public:
    // The player's own, beside the board. None without a level.
    static AnimalHiRes* OnBoard();

    void Describe(Fields& fields) override;
    void OnUpdate() override;

    // Beside the board it counts how often it is touched.
    void OnTouchDown() override;

    // Beside a board only.
    Ref<class BoardAnimalAnimations> BoardAnimation() const;

    // What a finger can touch where the animal is washed and stroked: its head, then its body. They move with its bones.
    std::vector<Ref<engine::Collider>> InteractionCollider;
};
