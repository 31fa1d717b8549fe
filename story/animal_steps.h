#pragma once
#include "core/flow/fsm.h"

class StatusMenu;

// Tells the player about an animal that can be had now. It ends when that was seen.
class ActionAnimalUnlockNotification : public FSMBase {
public:
    explicit ActionAnimalUnlockNotification(std::string animalName) : _animalName(std::move(animalName)) {}
    void OnEnter() override;
    void OnUpdate() override;

private:
    std::string _animalName;
    engine::Ref<StatusMenu> _hud;
};
